#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

namespace engine {

// A list of any length in a ScrollView on the same object. Only the rows in sight exist: a row that is scrolled out of
// sight is used again for another item.
//
//     list.KindOf = [this](int index) { return _items[index].IsHeader ? 1 : 0; };
//     list.Bind = [this](Object& row, int index) { row.Get<RankRow>()->Show(_items[index]); };
//     list.Reset(_items.size());
class RecyclingList : public Component {
public:
    // The templates of the rows, by kind. Their Rects give the usual size.
    std::vector<std::string> Templates;
    // How many items stand side by side; more than one make the list a grid. 0 stands for as many as fit, spread from
    // edge to edge. In a horizontal list, this is how many items stand on top of each other.
    int Columns = 1;
    Vector2 Spacing;
    LayoutPadding Padding;
    bool IsHorizontal = false;
    // How far beyond the edges rows are kept ready, in units.
    float Margin = 40;

    // The kind of an item's row; 0 for every item when not set.
    std::function<int(int index)> KindOf;
    // Makes a row. When this isn't set, rows are made from Templates.
    std::function<Object*(int kind, Object* parent)> Create;
    // Shows an item in a row.
    std::function<void(Object& row, int index)> Bind;
    // The length of an item's row along the list. When this isn't set, each row is as long as its template.
    std::function<float(int index)> SizeOf;

    int Count() const { return static_cast<int>(_items.size()); }
    // Starts anew with `count` items. The list goes back to its beginning, unless `keepPosition` is true.
    void Reset(int count, bool keepPosition = false);
    void Insert(int index, int count = 1);
    void Remove(int index, int count = 1);
    // Calls Bind again for the items in sight. This is enough when the content of items has changed, but neither their
    // number nor their length.
    void RefreshVisible();
    // Changes the length of one row. When `endFixed` is true, the end of the row stays where the player sees it, and
    // its start moves.
    void RequestSize(int index, float size, bool endFixed = false);

    // Scrolls until the point `itemPart` of the item lies at the point `viewPart` of the view. For both, 0 is the start
    // and 1 the end.
    void ScrollTo(int index, float viewPart = 0, float itemPart = 0);
    void SmoothScrollTo(int index, float seconds = 0.5f, float viewPart = 0, float itemPart = 0);

    // Null while the item is out of sight.
    Object* RowAt(int index) const;
    // -1 for an object that is no row.
    int IndexOf(const Object& row) const;

    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("Templates", &RecyclingList::Templates);
        type.Field("Columns", &RecyclingList::Columns);
        type.Field("Spacing", &RecyclingList::Spacing);
        type.Field("Padding", &RecyclingList::Padding);
        type.Field("IsHorizontal", &RecyclingList::IsHorizontal);
        type.Field("Margin", &RecyclingList::Margin);
    }

private:
    struct Item {
        float Size = -1;  // not known yet when negative
        float Start = 0;  // along the list
        int Kind = 0;
    };
    struct Row {
        Ref<Object> View;
        int Index = -1;  // of the item that it shows; -1 for a spare row
        int Kind = 0;
    };
    ScrollView& Scroller() const;
    int ColumnCount() const;
    Vector2 TemplateSize(int kind);
    Object* Make(int kind);
    // Works out where each item stands along the list.
    void PlaceItems();
    void PlaceRow(const Row& row);
    // Shows a row for each item in sight, and hides all other rows.
    void ShowRows();
    // Called in frames in which the list doesn't move. Makes one spare row, unless there are enough for the items that
    // come into sight next.
    void PrepareRow();
    // Hides the object and keeps it as a spare row.
    void KeepSpare(Object& view, int kind);
    // Turns a row in sight into a spare row.
    void Hide(Row& row);
    // Returns a row for the item: a spare row of the right kind, or a new one.
    Row& Take(int index);
    float ViewLength() const;  // of the part of the list that is in sight
    float Offset() const;      // how far the list is scrolled
    void SetOffset(float offset);
    float OffsetFor(int index, float viewPart, float itemPart) const;

    std::vector<Item> _items;
    std::vector<Row> _rows;    // in sight
    std::vector<Row> _spares;  // hidden, to be used again
    std::vector<Vector2> _templateSizes;
    float _length = 0;  // of the whole list
    // The three values below tell OnLateFrame whether ShowRows must be called again.
    float _shownOffset = -1;  // the Offset at the last ShowRows
    Vector2 _shownSize;       // the size of the view at the last ShowRows
    bool _changed = true;     // items have been placed anew since the last ShowRows
};

}  // namespace engine
