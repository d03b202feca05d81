#include "engine/ui/RecyclingList.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/ui/motion/Tween.h"

namespace engine {

static RegisterComponent<RecyclingList> registered("RecyclingList");

ScrollView& RecyclingList::Scroller() const {
    auto& view = Owner().GetOrAdd<ScrollView>();
    if (!view.Content) {
        Object& content = Object::Create("Content", &Owner());
        auto& rect = content.Add<Rect>();
        rect.Anchor = IsHorizontal ? Anchor::StretchLeft : Anchor::StretchTop;
        view.Content = &rect;
        view.Horizontal = IsHorizontal;
        view.Vertical = !IsHorizontal;
    }
    return view;
}

Object* RecyclingList::Make(int kind) {
    Object* content = &Scroller().Content->Owner();
    if (Create) return Create(kind, content);
    if (kind >= 0 && kind < static_cast<int>(Templates.size()))
        return Instantiate(Templates[static_cast<std::size_t>(kind)], content);
    LogError(Name() + ": no template for rows of kind " + std::to_string(kind));
    return nullptr;
}

Vector2 RecyclingList::TemplateSize(int kind) {
    const std::size_t index = static_cast<std::size_t>(std::max(0, kind));
    if (_templateSizes.size() <= index) _templateSizes.resize(index + 1, {-1, -1});
    const bool isKnown = _templateSizes[index].X >= 0;
    if (isKnown) return _templateSizes[index];
    // To measure the template, a first row is made from it. The row stays hidden until an item of this kind is to be
    // shown.
    Object* view = Make(kind);
    auto* rect = view ? view->Get<Rect>() : nullptr;
    _templateSizes[index] = rect ? rect->ActualSize() : Vector2{100, 100};
    if (view) KeepSpare(*view, kind);
    return _templateSizes[index];
}

int RecyclingList::ColumnCount() const {
    if (Columns > 0) return Columns;
    const Vector2 view = Owner().Get<Rect>()->ActualSize();
    const Vector2 cell = _templateSizes.empty() ? Vector2{100, 100} : _templateSizes[0];
    // `step` is the room for a cell and the spacing after it. As the last cell needs no spacing after it, `room` is one
    // spacing larger than it really is.
    const float room = IsHorizontal ? view.Y - Padding.Top - Padding.Bottom + Spacing.Y
                                    : view.X - Padding.Left - Padding.Right + Spacing.X;
    const float step = IsHorizontal ? cell.Y + Spacing.Y : cell.X + Spacing.X;
    constexpr float RoundingError = 0.01f;  // added to `room`, so that a column isn't lost when it just fits
    return std::max(1, static_cast<int>((room + RoundingError) / std::max(1.0f, step)));
}

float RecyclingList::ViewLength() const {
    const Vector2 size = Owner().Get<Rect>()->ActualSize();
    return IsHorizontal ? size.X : size.Y;
}

float RecyclingList::Offset() const { return IsHorizontal ? Scroller().Offset().X : Scroller().Offset().Y; }

void RecyclingList::SetOffset(float offset) {
    Scroller().SetOffset(IsHorizontal ? Vector2{offset, 0} : Vector2{0, offset});
}

void RecyclingList::PlaceItems() {
    for (int i = 0; i < Count(); ++i) {
        Item& item = _items[static_cast<std::size_t>(i)];
        const bool isSizeKnown = item.Size >= 0;
        if (isSizeKnown) continue;
        item.Kind = KindOf ? KindOf(i) : 0;
        const Vector2 size = TemplateSize(item.Kind);
        item.Size = SizeOf ? SizeOf(i) : IsHorizontal ? size.X : size.Y;
    }
    // Items that stand side by side form a line. It is as long as its longest item.
    const int columns = ColumnCount();
    const float gap = IsHorizontal ? Spacing.X : Spacing.Y;
    float at = IsHorizontal ? Padding.Left : Padding.Top;
    for (int first = 0; first < Count(); first += columns) {
        float longest = 0;
        for (int i = first; i < std::min(first + columns, Count()); ++i) {
            _items[static_cast<std::size_t>(i)].Start = at;
            longest = std::max(longest, _items[static_cast<std::size_t>(i)].Size);
        }
        at += longest + gap;
    }
    const float gapAfterLast = _items.empty() ? 0 : gap;  // was added above, but isn't part of the list
    _length = at - gapAfterLast + (IsHorizontal ? Padding.Right : Padding.Bottom);
    Rect& content = *Scroller().Content;
    const Vector2 size = content.ActualSize();
    const float offset = Offset();
    content.SetActualSize(IsHorizontal ? Vector2{_length, size.Y} : Vector2{size.X, _length});
    SetOffset(offset);  // a new size may move the content
    _changed = true;
}

void RecyclingList::PlaceRow(const Row& row) {
    auto* rect = row.View ? row.View->Get<Rect>() : nullptr;
    if (!rect) return;
    const Item& item = _items[static_cast<std::size_t>(row.Index)];
    const int columns = ColumnCount(), column = row.Index % columns;
    // The item already knows its place and size along the list, which are Start and Size. What is still missing is its
    // place and size across the list: from left to right, or from top to bottom in a horizontal list.
    const Vector2 list = Scroller().Content->ActualSize();
    const float room = IsHorizontal ? list.Y - Padding.Top - Padding.Bottom : list.X - Padding.Left - Padding.Right;
    const Vector2 cell = _templateSizes[static_cast<std::size_t>(row.Kind)];
    const float cellAcross = IsHorizontal ? cell.Y : cell.X;
    const float sizeAcross = columns == 1 ? room : cellAcross;  // a single column fills the room
    float gap = IsHorizontal ? Spacing.Y : Spacing.X;
    // When the list has as many columns as fit, they are spread over the whole room.
    const bool isSpread = Columns <= 0 && columns > 1;
    if (isSpread) gap = (room - sizeAcross * static_cast<float>(columns)) / static_cast<float>(columns - 1);
    // All columns together stand in the middle of the room.
    const float allColumns = sizeAcross * static_cast<float>(columns) + gap * static_cast<float>(columns - 1);
    const float firstColumn = (IsHorizontal ? Padding.Top : Padding.Left) + (room - allColumns) / 2;
    const float startAcross = firstColumn + static_cast<float>(column) * (sizeAcross + gap);
    if (IsHorizontal)
        rect->Drive({item.Start, startAcross}, {item.Size, sizeAcross});
    else
        rect->Drive({startAcross, item.Start}, {sizeAcross, item.Size});
    rect->Settle();  // moves the row to the place that Drive has only noted
}

void RecyclingList::KeepSpare(Object& view, int kind) {
    view.SetActive(false);
    _spares.push_back({.View = &view, .Kind = kind});
}

void RecyclingList::Hide(Row& row) {
    if (row.View) KeepSpare(*row.View, row.Kind);
    row.Index = -1;
}

RecyclingList::Row& RecyclingList::Take(int index) {
    const int kind = _items[static_cast<std::size_t>(index)].Kind;
    std::erase_if(_spares, [](const Row& spare) { return !spare.View; });
    const auto spare =
        std::find_if(_spares.begin(), _spares.end(), [kind](const Row& candidate) { return candidate.Kind == kind; });
    Row row{nullptr, index, kind};
    if (spare != _spares.end()) {
        row.View = spare->View;
        _spares.erase(spare);
    } else {
        row.View = Make(kind);
    }
    _rows.push_back(row);
    return _rows.back();
}

void RecyclingList::ShowRows() {
    const float from = Offset() - Margin, to = Offset() + ViewLength() + Margin;
    for (Row& row : _rows) {
        const bool exists = row.Index >= 0 && row.Index < Count() && row.View;
        const Item* item = exists ? &_items[static_cast<std::size_t>(row.Index)] : nullptr;
        const bool isInSight = item && item->Start <= to && item->Start + item->Size >= from;
        if (!isInSight || item->Kind != row.Kind) Hide(row);
    }
    std::erase_if(_rows, [](const Row& row) { return row.Index < 0; });  // those that were hidden just now
    for (const Row& row : _rows) PlaceRow(row);

    // Returns where the item's line ends. The item itself may end sooner, since a line is as long as its longest item.
    const auto endOfLine = [&, columns = static_cast<std::size_t>(ColumnCount())](const Item& item) {
        const std::size_t index = static_cast<std::size_t>(&item - _items.data());
        const std::size_t nextLine = (index / columns + 1) * columns;
        return nextLine < _items.size() ? _items[nextLine].Start : _length;
    };
    // The first item of the first line in sight.
    const auto first =
        std::partition_point(_items.begin(), _items.end(), [&](const Item& item) { return endOfLine(item) < from; });
    for (int i = static_cast<int>(first - _items.begin()); i < Count(); ++i) {
        if (_items[static_cast<std::size_t>(i)].Start > to) break;
        if (RowAt(i)) continue;
        const Row row = Take(i);  // a copy, since Bind may change the list
        if (!row.View) continue;
        row.View->SetActive(true);
        PlaceRow(row);
        if (Bind) Bind(*row.View, i);
    }
    _shownOffset = Offset();
    _shownSize = Owner().Get<Rect>()->ActualSize();
    _changed = false;
}

// Called in each frame in which the list rests. Makes one spare row, unless there are enough for the next two lines.
void RecyclingList::PrepareRow() {
    const bool hasRowForEach = Count() <= static_cast<int>(_rows.size() + _spares.size());
    const bool areLinesReady = static_cast<int>(_spares.size()) >= 2 * ColumnCount();
    if (_rows.empty() || hasRowForEach || areLinesReady) return;
    const int kind = _rows.back().Kind;
    if (Object* view = Make(kind)) KeepSpare(*view, kind);
}

void RecyclingList::OnLateFrame() {
    const Vector2 size = Owner().Get<Rect>()->ActualSize();
    if (!_changed && Offset() == _shownOffset && size == _shownSize) return PrepareRow();
    if (!(size == _shownSize) && Columns <= 0) PlaceItems();  // more or fewer columns may fit
    ShowRows();
}

void RecyclingList::Reset(int count, bool keepPosition) {
    const float offset = keepPosition ? Offset() : 0;
    Tween::KillAll(&Scroller());
    Scroller().Velocity = {};
    for (Row& row : _rows) Hide(row);
    _rows.clear();
    _items.assign(static_cast<std::size_t>(std::max(0, count)), {});
    PlaceItems();
    SetOffset(std::clamp(offset, 0.0f, std::max(0.0f, _length - ViewLength())));
    ShowRows();
}

void RecyclingList::Insert(int index, int count) {
    index = std::clamp(index, 0, Count());
    count = std::max(0, count);
    const bool isAbove = index < Count() && _items[static_cast<std::size_t>(index)].Start < Offset();
    const float lengthBefore = _length;
    _items.insert(_items.begin() + index, static_cast<std::size_t>(count), {});
    for (Row& row : _rows)
        if (row.Index >= index) row.Index += count;
    PlaceItems();
    // When items come in above the rows in sight, the list scrolls on, so that these rows stay where the player sees
    // them.
    const float growth = _length - lengthBefore;
    if (isAbove) Scroller().Shift(IsHorizontal ? Vector2{growth, 0} : Vector2{0, growth});
    ShowRows();
}

void RecyclingList::Remove(int index, int count) {
    index = std::clamp(index, 0, Count());
    count = std::clamp(count, 0, Count() - index);
    const bool isAbove = count > 0 && _items[static_cast<std::size_t>(index)].Start < Offset();
    const float lengthBefore = _length;
    for (Row& row : _rows) {
        if (row.Index >= index + count)
            row.Index -= count;
        else if (row.Index >= index)
            Hide(row);
    }
    std::erase_if(_rows, [](const Row& row) { return row.Index < 0; });  // those that were hidden just now
    _items.erase(_items.begin() + index, _items.begin() + index + count);
    PlaceItems();
    // When items above the rows in sight are gone, the list scrolls back by their length, but not beyond its start. So
    // the rows in sight stay where the player sees them.
    const float shift = std::max(-Offset(), _length - lengthBefore);  // negative
    if (isAbove) Scroller().Shift(IsHorizontal ? Vector2{shift, 0} : Vector2{0, shift});
    ShowRows();
}

void RecyclingList::RefreshVisible() {
    if (!Bind) return;
    for (const Row& row : std::vector(_rows))  // a copy: Bind may change the list
        if (row.View && row.Index >= 0 && row.Index < Count()) Bind(*row.View, row.Index);
}

void RecyclingList::RequestSize(int index, float size, bool endFixed) {
    if (index < 0 || index >= Count()) return;
    Item& item = _items[static_cast<std::size_t>(index)];
    const float change = size - item.Size;
    item.Size = size;
    PlaceItems();
    if (endFixed) SetOffset(Offset() + change);
    ShowRows();
}

float RecyclingList::OffsetFor(int index, float viewPart, float itemPart) const {
    if (_items.empty()) return 0;
    const Item& item = _items[static_cast<std::size_t>(std::clamp(index, 0, Count() - 1))];
    const float offset = item.Start + item.Size * itemPart - ViewLength() * viewPart;
    return std::clamp(offset, 0.0f, std::max(0.0f, _length - ViewLength()));
}

void RecyclingList::ScrollTo(int index, float viewPart, float itemPart) {
    Tween::KillAll(&Scroller());
    Scroller().Velocity = {};
    SetOffset(OffsetFor(index, viewPart, itemPart));
    ShowRows();
}

void RecyclingList::SmoothScrollTo(int index, float seconds, float viewPart, float itemPart) {
    const float offset = OffsetFor(index, viewPart, itemPart);
    Scroller().GlideTo(IsHorizontal ? Vector2{offset, 0} : Vector2{0, offset}, seconds);
}

Object* RecyclingList::RowAt(int index) const {
    for (const Row& row : _rows)
        if (row.Index == index) return row.View;
    return nullptr;
}

int RecyclingList::IndexOf(const Object& object) const {
    for (const Row& row : _rows)
        if (row.View.Get() == &object) return row.Index;
    return -1;
}

}  // namespace engine
