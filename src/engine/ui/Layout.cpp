#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/scene/Template.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutRunner.h"

namespace engine {

static RegisterComponent<LayoutElement> registeredElement("LayoutElement");
static RegisterComponent<HorizontalLayout> registeredHorizontal("HorizontalLayout");
static RegisterComponent<VerticalLayout> registeredVertical("VerticalLayout");
static RegisterComponent<GridLayout> registeredGrid("GridLayout");
static RegisterComponent<FlowLayout> registeredFlow("FlowLayout");
static RegisterComponent<ContentSizeFitter> registeredFitter("ContentSizeFitter");
static RegisterComponent<AspectFitter> registeredAspect("AspectFitter");

static constexpr float Endless = 1e6f;  // units: more than any page has

namespace {

float& Along(Vector2& v, int axis) { return axis == 0 ? v.X : v.Y; }
float Along(const Vector2& v, int axis) { return axis == 0 ? v.X : v.Y; }

std::size_t Mix(std::size_t key, std::size_t value) { return (key ^ value) * 0x9E3779B97F4A7C15ull + (key >> 29); }
std::size_t Mix(std::size_t key, Vector2 v) {
    return Mix(key,
               static_cast<std::size_t>(std::bit_cast<std::uint32_t>(v.X)) << 32 | std::bit_cast<std::uint32_t>(v.Y));
}

// The size that a child wants. Along an axis that its group doesn't control, that is its own size, or its content's if
// it has a fitter for that axis.
LayoutGroup::Wish WishOf(Rect& rect, Vector2 available, bool controlWidth = true, bool controlHeight = true) {
    const Object& object = rect.Owner();
    const auto* element = object.Get<LayoutElement>();
    const auto* fitter = object.Get<ContentSizeFitter>();
    auto* group = object.Get<LayoutGroup>();
    auto* graphic = object.Get<Graphic>();
    const Vector2 own = rect.OwnSize();
    // For x and y.
    const bool fits[] = {fitter && fitter->FitWidth, fitter && fitter->FitHeight};
    const bool isControlled[] = {controlWidth, controlHeight};

    LayoutGroup::Wish wish{{0, 0}, own, {0, 0}};
    if (group) {
        const LayoutGroup::Wish content = group->Measure(available);
        // A size that the object was given holds; any other follows from the content.
        for (int axis = 0; axis < 2; ++axis) {
            if (Along(own, axis) > 0 && !fits[axis]) continue;
            Along(wish.Min, axis) = Along(content.Min, axis);
            Along(wish.Preferred, axis) = Along(content.Preferred, axis);
            Along(wish.Flexible, axis) = Along(content.Flexible, axis);
        }
    } else if (graphic && graphic->ContentKey() != 0) {  // 0: it never asks for a size
        Vector2 size = graphic->PreferredSize();
        const bool followsContent = graphic->FollowsContent();
        if (followsContent && size.X > available.X) size = {available.X, graphic->PreferredHeight(available.X)};
        if (followsContent || own.X <= 0) wish.Preferred.X = std::max(0.0f, size.X);
        if (followsContent || own.Y <= 0) wish.Preferred.Y = std::max(0.0f, size.Y);
    }
    for (int axis = 0; axis < 2; ++axis) {
        if (!isControlled[axis]) {
            const float size = fits[axis] ? Along(wish.Preferred, axis) : Along(own, axis);
            Along(wish.Min, axis) = Along(wish.Preferred, axis) = size;
            Along(wish.Flexible, axis) = 0;
        } else if (element) {
            if (Along(element->Min, axis) >= 0) Along(wish.Min, axis) = Along(element->Min, axis);
            if (Along(element->Preferred, axis) >= 0) Along(wish.Preferred, axis) = Along(element->Preferred, axis);
            if (Along(element->Flexible, axis) >= 0) Along(wish.Flexible, axis) = Along(element->Flexible, axis);
        }
        Along(wish.Preferred, axis) = std::max(Along(wish.Preferred, axis), Along(wish.Min, axis));
    }
    return wish;
}

void FitToContent(Rect& rect) {
    const auto* fitter = rect.Owner().Get<ContentSizeFitter>();
    if (!fitter) return;
    const Vector2 size = rect.ActualSize();
    const Vector2 wanted = WishOf(rect, {fitter->FitWidth ? Endless : size.X, Endless}).Preferred;
    rect.SetActualSize({fitter->FitWidth ? wanted.X : size.X, fitter->FitHeight ? wanted.Y : size.Y});
}

void LayOutTree(Rect& rect) {
    auto* group = rect.Owner().Get<LayoutGroup>();
    if (!group || !group->Enabled()) return;  // a disabled one only measures its children
    group->Arrange(rect.ActualSize());
    for (Object* child : rect.Owner().Children()) {
        auto* place = child->Get<Rect>();
        if (!place) continue;
        place->Settle();
        LayOutTree(*place);
    }
}

// A root is as large as it wants to be: no group around it decides.
void LayOutRoot(Rect& rect) {
    FitToContent(rect);
    LayOutTree(rect);
}

void CoverParent(Rect& rect, float ratio) {
    const Rect* parent = rect.ParentRect();
    if (!parent) return;
    const Vector2 room = parent->ActualSize();
    const Vector2 size = room.X > room.Y * ratio ? Vector2{room.X, room.X / ratio} : Vector2{room.Y * ratio, room.Y};
    if (Distance(size, rect.ActualSize()) > 0.001f) rect.SetActualSize(size);
}

}  // namespace

std::vector<Rect*> LayoutGroup::Items() const {
    std::vector<Rect*> items;
    for (Object* child : Owner().Children()) {
        if (!child->ActiveSelf()) continue;
        const auto* element = child->Get<LayoutElement>();
        auto* rect = child->Get<Rect>();
        if (rect && !(element && element->Ignore)) items.push_back(rect);
    }
    return items;
}

Vector2 LayoutGroup::Start(Vector2 groupSize, Vector2 blockSize) const {
    const Vector2 part = PointOf(Align);
    const Vector2 room = groupSize - Vector2{Padding.Left + Padding.Right, Padding.Top + Padding.Bottom} - blockSize;
    return {Padding.Left + room.X * part.X, Padding.Top + room.Y * (1 - part.Y)};
}

std::size_t LayoutGroup::Key() const {
    const std::size_t key = Mix(static_cast<std::size_t>(Align) + 1, Vector2{Padding.Left, Padding.Right});
    return Mix(key, Vector2{Padding.Top, Padding.Bottom});
}

void LayoutGroup::RebuildNow() { RebuildNow(Owner().GetOrAdd<Rect>()); }

void LayoutGroup::RebuildNow(Rect& tree) {
    Rect* top = &tree;
    while (Rect* parent = top->ParentRect()) {
        if (!parent->Owner().Get<LayoutGroup>()) break;
        top = parent;
    }
    // Lays out each group or fitter below that stands in no group.
    const auto layOutBelow = [](auto& self, Rect& rect) -> void {
        for (Object* child : rect.Owner().Children()) {
            auto* place = child->Get<Rect>();
            if (!place || !child->ActiveSelf()) continue;
            const bool isInGroup = rect.Owner().Get<LayoutGroup>();
            if (!isInGroup && (child->Get<LayoutGroup>() || child->Get<ContentSizeFitter>())) LayOutRoot(*place);
            self(self, *place);
        }
    };
    // First what stands below, as its size may change the groups around it. Then once more, as these may have changed
    // the room that it has.
    layOutBelow(layOutBelow, *top);
    LayOutRoot(*top);
    layOutBelow(layOutBelow, *top);
}

std::size_t LineLayout::Key() const {
    const std::size_t flags = static_cast<std::size_t>(ControlWidth) | static_cast<std::size_t>(ControlHeight) << 1 |
                              static_cast<std::size_t>(ExpandWidth) << 2 | static_cast<std::size_t>(ExpandHeight) << 3;
    return Mix(Mix(LayoutGroup::Key(), flags), Vector2{Spacing, 0});
}

LayoutGroup::Wish LineLayout::Measure(Vector2 available) {
    const int across = 1 - _axis;
    const Vector2 padding{Padding.Left + Padding.Right, Padding.Top + Padding.Bottom};
    Wish sum{padding, padding, {0, 0}};
    const std::vector<Rect*> items = Items();
    for (Rect* item : items) {
        const Wish wish = WishOf(*item, available - padding, ControlWidth, ControlHeight);
        for (const auto part : {&Wish::Min, &Wish::Preferred}) {
            Along(sum.*part, _axis) += Along(wish.*part, _axis);
            Along(sum.*part, across) =
                std::max(Along(sum.*part, across), Along(wish.*part, across) + Along(padding, across));
        }
    }
    const float gaps = Spacing * static_cast<float>(std::max<std::size_t>(1, items.size()) - 1);
    Along(sum.Min, _axis) += gaps;
    Along(sum.Preferred, _axis) += gaps;
    return sum;
}

void LineLayout::Arrange(Vector2 size) {
    const std::vector<Rect*> items = Items();
    if (items.empty()) return;
    const int across = 1 - _axis;
    const Vector2 inner = size - Vector2{Padding.Left + Padding.Right, Padding.Top + Padding.Bottom};
    const bool expands = _axis == 0 ? ExpandWidth : ExpandHeight;
    const bool fillsAcross = _axis == 0 ? ExpandHeight : ExpandWidth;
    const bool controls = _axis == 0 ? ControlWidth : ControlHeight;
    const bool controlsAcross = _axis == 0 ? ControlHeight : ControlWidth;

    std::vector<Wish> wishes;
    Wish sum{};
    for (Rect* item : items) {
        Wish wish = WishOf(*item, _axis == 1 ? Vector2{inner.X, Endless} : Vector2{Endless, inner.Y}, ControlWidth,
                           ControlHeight);
        if (expands) Along(wish.Flexible, _axis) = std::max(1.0f, Along(wish.Flexible, _axis));
        sum.Min += wish.Min;
        sum.Preferred += wish.Preferred;
        sum.Flexible += wish.Flexible;
        wishes.push_back(wish);
    }
    const float gaps = Spacing * static_cast<float>(items.size() - 1);
    const float room = Along(inner, _axis) - gaps;
    const float least = Along(sum.Min, _axis), wanted = Along(sum.Preferred, _axis);
    const float shares = Along(sum.Flexible, _axis);
    // From 0, where all get their least size, to 1, where all get the one that they prefer.
    const float comfort = wanted > least ? Clamp01((room - least) / (wanted - least)) : 1;
    const float spare = std::max(0.0f, room - wanted);

    std::vector<Vector2> sizes;
    float length = gaps;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const Wish& wish = wishes[i];
        Vector2 item = wish.Preferred;
        if (controls) {
            Along(item, _axis) = Lerp(Along(wish.Min, _axis), Along(wish.Preferred, _axis), comfort);
            if (shares > 0) Along(item, _axis) += spare * Along(wish.Flexible, _axis) / shares;
        }
        const bool fills = controlsAcross && (fillsAcross || Along(wish.Flexible, across) > 0);
        if (controlsAcross)
            Along(item, across) = fills ? Along(inner, across) : std::min(Along(item, across), Along(inner, across));
        // In a row, the height of writing follows from the width that was left for it.
        if (_axis == 0 && controlsAcross && !fills && item.X < wish.Preferred.X)
            item.Y = std::min(inner.Y, WishOf(*items[i], {item.X, Endless}).Preferred.Y);
        sizes.push_back(item);
        length += Along(item, _axis);
    }
    // Children that keep their size are spread out instead of growing.
    const float spread = !controls && expands && spare > 0 ? spare / static_cast<float>(items.size()) : 0;
    float at = spread > 0 ? (_axis == 0 ? Padding.Left : Padding.Top) + spread / 2
                          : Along(Start(size, _axis == 0 ? Vector2{length, 0} : Vector2{0, length}), _axis);
    for (std::size_t i = 0; i < items.size(); ++i) {
        Vector2 corner = Start(size, sizes[i]);
        Along(corner, _axis) = at;
        items[i]->Drive(corner, sizes[i]);
        at += Along(sizes[i], _axis) + Spacing + spread;
    }
}

std::size_t GridLayout::Key() const {
    return Mix(Mix(Mix(LayoutGroup::Key(), CellSize), Spacing), static_cast<std::size_t>(Columns));
}

int GridLayout::ColumnsIn(float width) const {
    if (Columns > 0) return Columns;
    const float room = width - Padding.Left - Padding.Right + Spacing.X;
    return std::max(1, static_cast<int>((room + 0.01f) / std::max(1.0f, CellSize.X + Spacing.X)));
}

LayoutGroup::Wish GridLayout::Measure(Vector2 available) {
    const int count = static_cast<int>(Items().size());
    const bool hasNoLimit = available.X >= Endless / 2;  // half: groups around it have taken off their padding
    const bool isOneRow = hasNoLimit && Columns <= 0;
    const int columns = isOneRow ? std::max(1, count) : ColumnsIn(available.X);
    const int rows = (count + columns - 1) / columns;
    const Vector2 cells{static_cast<float>(columns), static_cast<float>(rows)};
    const Vector2 gaps{static_cast<float>(columns - 1), static_cast<float>(std::max(0, rows - 1))};
    const Vector2 size =
        cells * CellSize + gaps * Spacing + Vector2{Padding.Left + Padding.Right, Padding.Top + Padding.Bottom};
    return {{0, size.Y}, size, {0, 0}};
}

void GridLayout::Arrange(Vector2 size) {
    const std::vector<Rect*> items = Items();
    const int count = static_cast<int>(items.size()), columns = ColumnsIn(size.X);
    const int filled = std::min(columns, std::max(1, count)), rows = (count + columns - 1) / columns;
    const Vector2 step = CellSize + Spacing;
    const Vector2 block{static_cast<float>(filled) * step.X - Spacing.X, static_cast<float>(rows) * step.Y - Spacing.Y};
    const Vector2 start = Start(size, block);
    for (int i = 0; i < count; ++i)
        items[static_cast<std::size_t>(i)]->Drive(
            start + step * Vector2{static_cast<float>(i % columns), static_cast<float>(i / columns)}, CellSize);
}

std::size_t FlowLayout::Key() const { return Mix(LayoutGroup::Key(), Spacing); }

namespace {

struct FlowRow {
    std::size_t First = 0, End = 0;
    Vector2 Size;
};

std::vector<FlowRow> BreakRows(const std::vector<Vector2>& sizes, float width, Vector2 spacing) {
    std::vector<FlowRow> rows;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        if (rows.empty() || rows.back().Size.X + spacing.X + sizes[i].X > width + 0.01f)
            rows.push_back({i, i, {-spacing.X, 0}});  // the first item has no gap before it
        FlowRow& row = rows.back();
        row.End = i + 1;
        row.Size = {row.Size.X + spacing.X + sizes[i].X, std::max(row.Size.Y, sizes[i].Y)};
    }
    return rows;
}

std::vector<Vector2> SizesOf(const std::vector<Rect*>& items, float width) {
    std::vector<Vector2> sizes;
    for (Rect* item : items) sizes.push_back(WishOf(*item, {width, Endless}).Preferred);
    return sizes;
}

Vector2 BlockOf(const std::vector<FlowRow>& rows, Vector2 spacing) {
    Vector2 block{0, -spacing.Y};  // the first row has no gap above it
    for (const FlowRow& row : rows) block = {std::max(block.X, row.Size.X), block.Y + spacing.Y + row.Size.Y};
    return {block.X, std::max(0.0f, block.Y)};
}

}  // namespace

LayoutGroup::Wish FlowLayout::Measure(Vector2 available) {
    const Vector2 padding{Padding.Left + Padding.Right, Padding.Top + Padding.Bottom};
    const float width = available.X - padding.X;
    const Vector2 size = BlockOf(BreakRows(SizesOf(Items(), width), width, Spacing), Spacing) + padding;
    return {{0, size.Y}, size, {0, 0}};
}

void FlowLayout::Arrange(Vector2 size) {
    const std::vector<Rect*> items = Items();
    const float width = size.X - Padding.Left - Padding.Right;
    const std::vector<Vector2> sizes = SizesOf(items, width);
    const std::vector<FlowRow> rows = BreakRows(sizes, width, Spacing);
    float y = Start(size, BlockOf(rows, Spacing)).Y;
    for (const FlowRow& row : rows) {
        float x = Start(size, row.Size).X;
        for (std::size_t i = row.First; i < row.End; ++i) {
            items[i]->Drive({x, y + (row.Size.Y - sizes[i].Y) / 2}, sizes[i]);
            x += sizes[i].X + Spacing.X;
        }
        y += row.Size.Y + Spacing.Y;
    }
}

// The roots are the groups and content fitters that no other group arranges, and all that cover their parent. The parts
// are what a root's layout depends on.
void LayoutRunner::Collect(Object& root) {
    std::swap(_roots, _rootsBefore);
    _roots.clear();
    _parts.clear();
    const auto visit = [&](auto& self, Object& object, bool isInGroup) -> void {
        auto* rect = object.Get<Rect>();
        if (!rect) return;
        auto* group = object.Get<LayoutGroup>();
        if (auto* aspect = object.Get<AspectFitter>()) _roots.push_back({rect, aspect, 0, 0});
        if (!isInGroup && (group || object.Get<ContentSizeFitter>())) {
            const std::size_t first = _parts.size();
            AddParts(object);
            _roots.push_back({rect, nullptr, first, _parts.size()});
        }
        for (Object* child : object.Children())
            if (child->IsActive()) self(self, *child, group != nullptr);
    };
    constexpr bool IsInGroup = false;
    visit(visit, root, IsInGroup);
    // A group that was there before keeps its key: it is arranged again only when the key has changed.
    for (Root& now : _roots)
        for (const Root& then : _rootsBefore)
            if (then.Place == now.Place && !now.Aspect) now.Key = then.Key;
}

void LayoutRunner::AddParts(Object& object) {
    auto* group = object.Get<LayoutGroup>();
    _parts.push_back({object.Get<Rect>(), object.Get<Graphic>(), group, object.Get<LayoutElement>()});
    if (!group) return;
    for (Object* child : object.Children())
        if (child->IsActive() && child->Get<Rect>()) AddParts(*child);
}

// A number that changes whenever the root's tree has to be laid out again.
std::size_t LayoutRunner::KeyOf(const Root& root) const {
    std::size_t key = Mix(1, root.Place->ActualSize());
    for (std::size_t i = root.FirstPart; i < root.PartsEnd; ++i) {
        const Part& part = _parts[i];
        key = Mix(key, reinterpret_cast<std::size_t>(part.Place));
        key = Mix(key, part.Place->Size);
        if (part.Content) key = Mix(key, part.Content->ContentKey());
        if (part.Group) key = Mix(key, part.Group->Key());
        if (!part.Element) continue;
        key = Mix(Mix(Mix(key, part.Element->Min), part.Element->Preferred), part.Element->Flexible);
        key = Mix(key, static_cast<std::size_t>(part.Element->Ignore));
    }
    return key;
}

int LayoutRunner::Run() {
    int arranged = 0;
    for (Root& root : _roots) {
        if (root.Aspect) {
            if (root.Aspect->Enabled()) CoverParent(*root.Place, root.Aspect->Ratio);
        } else if (KeyOf(root) != root.Key) {
            LayOutRoot(*root.Place);
            root.Key = KeyOf(root);  // anew: the layout has changed sizes that count in it
            ++arranged;
        }
    }
    return arranged;
}

}  // namespace engine
