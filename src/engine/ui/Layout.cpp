#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/scene/Template.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutRunner.h"

// A layout group gives its children their places and sizes. First each child tells its Wish: its least size, its
// preferred size, and its shares of what is left over ("flexible"). Then the group shares out its own size. Groups
// among the children do the same with the sizes that they got.
//
// By itself, an object wants as much as its content: its children, its text or its image. A LayoutElement on the object
// can ask for something else. A ContentSizeFitter makes an object as large as its content where no group decides.
//
// All lengths are in units of the canvas. Axis 0 is x, axis 1 is y.
namespace engine {

static RegisterComponent<LayoutElement> registeredElement("LayoutElement");
static RegisterComponent<HorizontalLayout> registeredHorizontal("HorizontalLayout");
static RegisterComponent<VerticalLayout> registeredVertical("VerticalLayout");
static RegisterComponent<GridLayout> registeredGrid("GridLayout");
static RegisterComponent<FlowLayout> registeredFlow("FlowLayout");
static RegisterComponent<ContentSizeFitter> registeredFitter("ContentSizeFitter");
static RegisterComponent<AspectFitter> registeredAspect("AspectFitter");

namespace {

// An available length without a limit. Groups subtract their padding from it, so IsEndless also accepts a bit less.
constexpr float Endless = 1e6f;
constexpr float RoundingError = 0.01f;  // what is too wide by no more than this still fits

bool IsEndless(float length) { return length >= Endless / 2; }

float& Along(Vector2& v, int axis) { return axis == 0 ? v.X : v.Y; }
float Along(const Vector2& v, int axis) { return axis == 0 ? v.X : v.Y; }

// Adds a value to a key. A key is one number for many values: it changes when any of them does.
std::size_t Mix(std::size_t key, std::size_t value) { return (key ^ value) * 0x9E3779B97F4A7C15ull + (key >> 29); }
std::size_t Mix(std::size_t key, Vector2 v) {
    return Mix(key,
               static_cast<std::size_t>(std::bit_cast<std::uint32_t>(v.X)) << 32 | std::bit_cast<std::uint32_t>(v.Y));
}

bool FitsContent(const ContentSizeFitter* fitter, int axis) {
    return fitter && (axis == 0 ? fitter->FitWidth : fitter->FitHeight);
}

// A layout group wants its `own` size. Along an axis where it has none, or where the fitter asks for it, the group
// wants as much as its content.
LayoutGroup::Wish WishOfGroup(LayoutGroup& group, Vector2 own, const ContentSizeFitter* fitter, Vector2 available) {
    const LayoutGroup::Wish content = group.Measure(available);
    LayoutGroup::Wish wish{{0, 0}, own, {0, 0}};
    for (int axis = 0; axis < 2; ++axis) {
        const bool hasOwnSize = Along(own, axis) > 0;
        if (hasOwnSize && !FitsContent(fitter, axis)) continue;
        Along(wish.Min, axis) = Along(content.Min, axis);
        Along(wish.Preferred, axis) = Along(content.Preferred, axis);
        Along(wish.Flexible, axis) = Along(content.Flexible, axis);
    }
    return wish;
}

// The size that a text or an image prefers. A text always goes by its content, an image only where its `own` size is 0.
Vector2 PreferredBy(Graphic& graphic, Vector2 own, Vector2 available) {
    Vector2 content = graphic.PreferredSize();
    const bool followsContent = graphic.FollowsContent();
    if (followsContent && content.X > available.X)
        content = {available.X, graphic.PreferredHeight(available.X)};  // in more lines
    Vector2 preferred = own;
    if (followsContent || own.X <= 0) preferred.X = std::max(0.0f, content.X);
    if (followsContent || own.Y <= 0) preferred.Y = std::max(0.0f, content.Y);
    return preferred;
}

// Texts and images ask for a size. Other graphics don't, and their key is 0.
bool AsksForSize(Graphic& graphic) { return graphic.ContentKey() != 0; }

// What an object wants when this much is available. Where the group around it doesn't control its width or height, the
// object keeps its own, unless a ContentSizeFitter makes it as large as its content.
LayoutGroup::Wish WishOf(Rect& rect, Vector2 available, bool controlWidth = true, bool controlHeight = true) {
    const Object& object = rect.Owner();
    const auto* element = object.Get<LayoutElement>();
    const auto* fitter = object.Get<ContentSizeFitter>();
    auto* group = object.Get<LayoutGroup>();
    auto* graphic = object.Get<Graphic>();
    const Vector2 own = rect.OwnSize();

    LayoutGroup::Wish wish{{0, 0}, own, {0, 0}};
    if (group) {
        wish = WishOfGroup(*group, own, fitter, available);
    } else if (graphic && AsksForSize(*graphic)) {
        wish.Preferred = PreferredBy(*graphic, own, available);
    }
    for (int axis = 0; axis < 2; ++axis) {
        float& least = Along(wish.Min, axis);
        float& preferred = Along(wish.Preferred, axis);
        float& flexible = Along(wish.Flexible, axis);
        const bool isControlled = axis == 0 ? controlWidth : controlHeight;
        if (!isControlled) {
            if (!FitsContent(fitter, axis)) preferred = Along(own, axis);
            least = preferred;
            flexible = 0;
        } else if (element) {
            // Where the element has a negative value, it asks for nothing.
            if (Along(element->Min, axis) >= 0) least = Along(element->Min, axis);
            if (Along(element->Preferred, axis) >= 0) preferred = Along(element->Preferred, axis);
            if (Along(element->Flexible, axis) >= 0) flexible = Along(element->Flexible, axis);
        }
        preferred = std::max(preferred, least);
    }
    return wish;
}

void FitToContent(Rect& rect) {
    const auto* fitter = rect.Owner().Get<ContentSizeFitter>();
    if (!fitter) return;
    const Vector2 size = rect.ActualSize();
    const float availableWidth = fitter->FitWidth ? Endless : size.X;
    const Vector2 wanted = WishOf(rect, {availableWidth, Endless}).Preferred;
    rect.SetActualSize({fitter->FitWidth ? wanted.X : size.X, fitter->FitHeight ? wanted.Y : size.Y});
}

void LayOutTree(Rect& rect) {
    auto* group = rect.Owner().Get<LayoutGroup>();
    if (!group || !group->Enabled()) return;  // a disabled group leaves its children where they are
    group->Arrange(rect.ActualSize());
    for (Object* child : rect.Owner().Children()) {
        auto* place = child->Get<Rect>();
        if (!place) continue;
        place->Settle();  // moves the child to the place that it got
        LayOutTree(*place);
    }
}

// A root is a group, or an object with a fitter, that stands in no other group. So nothing else decides on its size.
void LayOutRoot(Rect& rect) {
    FitToContent(rect);
    LayOutTree(rect);
}

void CoverParent(Rect& rect, float ratio) {
    const Rect* parent = rect.ParentRect();
    if (!parent) return;
    const Vector2 room = parent->ActualSize();
    const bool isRoomWider = room.X > room.Y * ratio;
    const Vector2 size = isRoomWider ? Vector2{room.X, room.X / ratio} : Vector2{room.Y * ratio, room.Y};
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

Vector2 LayoutGroup::CornerOfBlock(Vector2 groupSize, Vector2 blockSize) const {
    const Vector2 spare = groupSize - Padding.Size() - blockSize;
    const Vector2 point = PointOf(Align);  // from {0, 0}, the lower left, to {1, 1}, the upper right
    return {Padding.Left + spare.X * point.X, Padding.Top + spare.Y * (1 - point.Y)};
}

std::size_t LayoutGroup::Key() const {
    const std::size_t key = Mix(static_cast<std::size_t>(Align) + 1, Vector2{Padding.Left, Padding.Right});
    return Mix(key, Vector2{Padding.Top, Padding.Bottom});
}

std::size_t LineLayout::Key() const {
    const std::size_t flags = static_cast<std::size_t>(ControlWidth) | static_cast<std::size_t>(ControlHeight) << 1 |
                              static_cast<std::size_t>(ExpandWidth) << 2 | static_cast<std::size_t>(ExpandHeight) << 3;
    return Mix(Mix(LayoutGroup::Key(), flags), Vector2{Spacing, 0});
}

bool LineLayout::Controls(int axis) const { return axis == 0 ? ControlWidth : ControlHeight; }

bool LineLayout::Expands(int axis) const { return axis == 0 ? ExpandWidth : ExpandHeight; }

// A row or column. Along it, the wishes of the items add up. Across it, the largest one counts.
LayoutGroup::Wish LineLayout::Measure(Vector2 available) {
    const int across = 1 - _axis;
    const Vector2 padding = Padding.Size();
    Wish sum{padding, padding, {0, 0}};  // by itself, a line wants no share of what is left over
    const auto add = [&](Vector2& total, Vector2 item) {
        Along(total, _axis) += Along(item, _axis);
        const float neededAcross = Along(item, across) + Along(padding, across);
        Along(total, across) = std::max(Along(total, across), neededAcross);
    };
    const std::vector<Rect*> items = Items();
    for (Rect* item : items) {
        const Wish wish = WishOf(*item, available - padding, ControlWidth, ControlHeight);
        add(sum.Min, wish.Min);
        add(sum.Preferred, wish.Preferred);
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
    const Vector2 inner = size - Padding.Size();

    // What the items want, each and together. Along the line, each item is asked as if there were no limit. LengthOf
    // then shares out the room that there really is.
    std::vector<Wish> wishes;
    Wish sum{};
    Vector2 available = inner;
    Along(available, _axis) = Endless;
    for (Rect* item : items) {
        Wish wish = WishOf(*item, available, ControlWidth, ControlHeight);
        if (Expands(_axis)) Along(wish.Flexible, _axis) = std::max(1.0f, Along(wish.Flexible, _axis));
        sum.Min += wish.Min;
        sum.Preferred += wish.Preferred;
        sum.Flexible += wish.Flexible;
        wishes.push_back(wish);
    }

    // What they get.
    const float gaps = Spacing * static_cast<float>(items.size() - 1);
    const float room = Along(inner, _axis) - gaps;
    std::vector<Vector2> sizes;
    float length = gaps;
    for (std::size_t i = 0; i < items.size(); ++i) {
        Vector2 item = wishes[i].Preferred;
        if (Controls(_axis)) Along(item, _axis) = LengthOf(wishes[i], sum, room);
        if (Controls(across)) Along(item, across) = SizeAcross(*items[i], wishes[i], Along(item, _axis), inner);
        sizes.push_back(item);
        length += Along(item, _axis);
    }

    // Where they stand, from the group's upper left corner. Items that are spread out keep their length, and each has
    // an equal part of the spare room around it.
    const float spare = std::max(0.0f, room - Along(sum.Preferred, _axis));
    const bool isSpreadOut = !Controls(_axis) && Expands(_axis) && spare > 0;
    float at = 0, extraGap = 0;
    if (isSpreadOut) {
        extraGap = spare / static_cast<float>(items.size());
        at = (_axis == 0 ? Padding.Left : Padding.Top) + extraGap / 2;
    } else {
        Vector2 line;
        Along(line, _axis) = length;
        at = Along(CornerOfBlock(size, line), _axis);
    }
    for (std::size_t i = 0; i < items.size(); ++i) {
        Vector2 corner = CornerOfBlock(size, sizes[i]);  // tells the place across the line; `at` is the place along it
        Along(corner, _axis) = at;
        items[i]->Drive(corner, sizes[i]);
        at += Along(sizes[i], _axis) + Spacing + extraGap;
    }
}

float LineLayout::LengthOf(const Wish& wish, const Wish& sum, float room) const {
    const float least = Along(sum.Min, _axis), preferred = Along(sum.Preferred, _axis);
    // From 0, where there is only room for the least sizes, to 1, where there is enough for the preferred ones.
    const float comfort = preferred > least ? Clamp01((room - least) / (preferred - least)) : 1;
    float length = Lerp(Along(wish.Min, _axis), Along(wish.Preferred, _axis), comfort);
    const float spare = std::max(0.0f, room - preferred);
    const float shares = Along(sum.Flexible, _axis);
    if (shares > 0) length += spare * Along(wish.Flexible, _axis) / shares;
    return length;
}

float LineLayout::SizeAcross(Rect& item, const Wish& wish, float length, Vector2 inner) const {
    const int across = 1 - _axis;
    const float room = Along(inner, across);
    const bool fillsRoom = Expands(across) || Along(wish.Flexible, across) > 0;
    if (fillsRoom) return room;
    // In a row, a text that got less width than it prefers needs more lines, and so more height.
    const bool isNarrowed = _axis == 0 && length < wish.Preferred.X;
    const float wanted = isNarrowed ? WishOf(item, {length, Endless}).Preferred.Y : Along(wish.Preferred, across);
    return std::min(wanted, room);
}

std::size_t GridLayout::Key() const {
    return Mix(Mix(Mix(LayoutGroup::Key(), CellSize), Spacing), static_cast<std::size_t>(Columns));
}

int GridLayout::ColumnsIn(float width) const {
    if (Columns > 0) return Columns;
    const float room = width - Padding.Left - Padding.Right + Spacing.X;  // the last column needs no gap after it
    const float step = std::max(1.0f, CellSize.X + Spacing.X);
    return std::max(1, static_cast<int>((room + RoundingError) / step));
}

LayoutGroup::Wish GridLayout::Measure(Vector2 available) {
    const int count = static_cast<int>(Items().size());
    const bool isOneRow = IsEndless(available.X) && Columns <= 0;
    const int columns = isOneRow ? std::max(1, count) : ColumnsIn(available.X);
    const int rows = (count + columns - 1) / columns;
    const Vector2 cells{static_cast<float>(columns), static_cast<float>(rows)};
    const Vector2 gaps{static_cast<float>(columns - 1), static_cast<float>(std::max(0, rows - 1))};
    const Vector2 size = cells * CellSize + gaps * Spacing + Padding.Size();
    return {{0, size.Y}, size, {0, 0}};  // the least width is 0: with fewer columns, there are more rows
}

void GridLayout::Arrange(Vector2 size) {
    const std::vector<Rect*> items = Items();
    const int count = static_cast<int>(items.size()), columns = ColumnsIn(size.X);
    const int rows = (count + columns - 1) / columns;
    const int usedColumns = std::min(columns, std::max(1, count));
    const Vector2 step = CellSize + Spacing;
    const Vector2 block = Vector2{static_cast<float>(usedColumns), static_cast<float>(rows)} * step - Spacing;
    const Vector2 corner = CornerOfBlock(size, block);
    for (int i = 0; i < count; ++i) {
        const Vector2 cell{static_cast<float>(i % columns), static_cast<float>(i / columns)};
        items[static_cast<std::size_t>(i)]->Drive(corner + step * cell, CellSize);
    }
}

// A FlowLayout fills rows with items of different sizes, like words in a text.
std::size_t FlowLayout::Key() const { return Mix(LayoutGroup::Key(), Spacing); }

namespace {

struct FlowRow {
    std::size_t First = 0, End = 0;  // its items: from the first to the one before End
    Vector2 Size;
};

std::vector<FlowRow> BreakRows(const std::vector<Vector2>& sizes, float width, Vector2 spacing) {
    std::vector<FlowRow> rows;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        if (rows.empty() || rows.back().Size.X + spacing.X + sizes[i].X > width + RoundingError)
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
    const Vector2 padding = Padding.Size();
    const float width = available.X - padding.X;
    const Vector2 size = BlockOf(BreakRows(SizesOf(Items(), width), width, Spacing), Spacing) + padding;
    return {{0, size.Y}, size, {0, 0}};
}

void FlowLayout::Arrange(Vector2 size) {
    const std::vector<Rect*> items = Items();
    const float width = size.X - Padding.Left - Padding.Right;
    const std::vector<Vector2> sizes = SizesOf(items, width);
    const std::vector<FlowRow> rows = BreakRows(sizes, width, Spacing);
    float y = CornerOfBlock(size, BlockOf(rows, Spacing)).Y;
    for (const FlowRow& row : rows) {
        float x = CornerOfBlock(size, row.Size).X;
        for (std::size_t i = row.First; i < row.End; ++i) {
            items[i]->Drive({x, y + (row.Size.Y - sizes[i].Y) / 2}, sizes[i]);
            x += sizes[i].X + Spacing.X;
        }
        y += row.Size.Y + Spacing.Y;
    }
}

// A LayoutRunner keeps a canvas laid out: Collect lists the roots, and Run lays out those that have changed. An object
// that covers its parent (AspectFitter) is listed as a root, too. The parts of a root are the objects on which its
// layout depends.
void LayoutRunner::Collect(Object& canvas) {
    std::swap(_roots, _rootsBefore);
    _roots.clear();
    _parts.clear();
    AddRoots(canvas, nullptr);
    // A root that was there before keeps its key, because Run lays it out again only when the key has changed.
    for (Root& now : _roots) {
        if (now.Aspect) continue;  // needs no key: Run fits it to its parent each time
        for (const Root& then : _rootsBefore)
            if (then.Place == now.Place) now.Key = then.Key;
    }
}

void LayoutRunner::AddRoots(Object& object, const LayoutGroup* around) {
    auto* rect = object.Get<Rect>();
    if (!rect) return;
    auto* group = object.Get<LayoutGroup>();
    if (auto* aspect = object.Get<AspectFitter>()) _roots.push_back({rect, aspect, 0, 0});
    if (!around && (group || object.Get<ContentSizeFitter>())) {
        const std::size_t first = _parts.size();
        AddParts(object);
        _roots.push_back({rect, nullptr, first, _parts.size()});
    }
    for (Object* child : object.Children())
        if (child->IsActive()) AddRoots(*child, group);
}

void LayoutRunner::AddParts(Object& object) {
    auto* group = object.Get<LayoutGroup>();
    _parts.push_back({object.Get<Rect>(), object.Get<Graphic>(), group, object.Get<LayoutElement>()});
    if (!group) return;
    for (Object* child : object.Children())
        if (child->IsActive() && child->Get<Rect>()) AddParts(*child);
}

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
            root.Key = KeyOf(root);  // once more, as the layout has changed sizes that are in the key
            ++arranged;
        }
    }
    return arranged;
}

}  // namespace engine
