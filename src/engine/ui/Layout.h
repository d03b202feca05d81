#pragma once

#include <array>
#include <vector>

#include "engine/ui/Rect.h"

namespace engine {

// What an object asks of the layout group that it stands in. Where a value is negative, the object's content says what
// the object wants.
class LayoutElement : public Component {
public:
    bool Ignore = false;        // true: the layout group leaves the object where the object's Rect puts it
    Vector2 Min{-1, -1};        // the least size
    Vector2 Preferred{-1, -1};  // the size when there is room for it
    Vector2 Flexible{-1, -1};   // how many shares the object gets of the room that is left over

    static void Describe(auto& type) {
        type.Field("Ignore", &LayoutElement::Ignore);
        type.Field("Min", &LayoutElement::Min);
        type.Field("Preferred", &LayoutElement::Preferred);
        type.Field("Flexible", &LayoutElement::Flexible);
    }
};

struct LayoutPadding {
    float Left = 0, Right = 0, Top = 0, Bottom = 0;

    Vector2 Size() const { return {Left + Right, Top + Bottom}; }
    bool operator==(const LayoutPadding&) const = default;
    static void Describe(auto& type) {
        type.Field("Left", &LayoutPadding::Left);
        type.Field("Right", &LayoutPadding::Right);
        type.Field("Top", &LayoutPadding::Top);
        type.Field("Bottom", &LayoutPadding::Bottom);
    }
};

// Arranges the active children of its object, in order. They are arranged again whenever a setting of the group or the
// size of a child has changed.
class LayoutGroup : public Component {
public:
    LayoutPadding Padding;
    // Where the children stand when there is space left: Center, Left, TopRight and so on.
    Anchor Align = Anchor::TopLeft;

    // What an object wants of the group around it.
    struct Wish {
        Vector2 Min;        // the least size
        Vector2 Preferred;  // the size when there is room for it
        Vector2 Flexible;   // how many shares the object gets of the room that is left over
    };
    // What the group itself wants, so that its children and its padding have room. It can't get more than `available`.
    virtual Wish Measure(Vector2 available) = 0;
    // Gives the children their places and sizes. `size` is the size of the group.
    virtual void Arrange(Vector2 size) = 0;
    // A number that changes whenever a setting changes: then the group must be arranged again.
    virtual std::size_t Key() const;

    static void Describe(auto& type) {
        type.Field("Padding", &LayoutGroup::Padding);
        type.Field("Align", &LayoutGroup::Align);
    }

protected:
    // The children that this group arranges.
    std::vector<Rect*> Items() const;
    // Where `Align` puts a row or block of children: its upper left corner, counted from the group's upper left corner.
    Vector2 CornerOfBlock(Vector2 groupSize, Vector2 blockSize) const;
};

// Children in one row or column.
class LineLayout : public LayoutGroup {
public:
    float Spacing = 0;
    // Whether the group sets the width and the height of its children. Otherwise each child keeps its own.
    bool ControlWidth = true;
    bool ControlHeight = true;
    // Whether all children share the width and the height that are left over.
    bool ExpandWidth = false;
    bool ExpandHeight = false;

    Wish Measure(Vector2 available) override;
    void Arrange(Vector2 size) override;
    std::size_t Key() const override;

    static void Describe(auto& type) {
        LayoutGroup::Describe(type);
        type.Field("Spacing", &LineLayout::Spacing);
        type.Field("ControlWidth", &LineLayout::ControlWidth);
        type.Field("ControlHeight", &LineLayout::ControlHeight);
        type.Field("ExpandWidth", &LineLayout::ExpandWidth);
        type.Field("ExpandHeight", &LineLayout::ExpandHeight);
    }

protected:
    explicit LineLayout(int axis) : _axis(axis) {}

private:
    bool Controls(int axis) const;
    bool Expands(int axis) const;
    // The size of a controlled item along the line. `sum` is what all items want together, and `room` what they have.
    float LengthOf(const Wish& wish, const Wish& sum, float room) const;
    // The size of a controlled item across the line, once its length is known. `inner` is the group without its
    // padding.
    float SizeAcross(Rect& item, const Wish& wish, float length, Vector2 inner) const;

    int _axis;  // along the line: 0 for a row, 1 for a column
};

class HorizontalLayout : public LineLayout {
public:
    HorizontalLayout() : LineLayout(0) {}
    static void Describe(auto& type) { LineLayout::Describe(type); }
};

class VerticalLayout : public LineLayout {
public:
    VerticalLayout() : LineLayout(1) {}
    static void Describe(auto& type) { LineLayout::Describe(type); }
};

// Cells of one size, row after row.
class GridLayout : public LayoutGroup {
public:
    Vector2 CellSize{100, 100};
    Vector2 Spacing;
    int Columns = 0;  // cells in a row; 0: as many as fit

    Wish Measure(Vector2 available) override;
    void Arrange(Vector2 size) override;
    std::size_t Key() const override;

    static void Describe(auto& type) {
        LayoutGroup::Describe(type);
        type.Field("CellSize", &GridLayout::CellSize);
        type.Field("Spacing", &GridLayout::Spacing);
        type.Field("Columns", &GridLayout::Columns);
    }

private:
    int ColumnsIn(float width) const;
};

// Children of different sizes in rows, like words in a text: when a row is full, the next one begins.
class FlowLayout : public LayoutGroup {
public:
    Vector2 Spacing;

    Wish Measure(Vector2 available) override;
    void Arrange(Vector2 size) override;
    std::size_t Key() const override;

    static void Describe(auto& type) {
        LayoutGroup::Describe(type);
        type.Field("Spacing", &FlowLayout::Spacing);
    }
};

// Makes the object as large as its content (a layout group, text or image) prefers.
class ContentSizeFitter : public Component {
public:
    bool FitWidth = false;
    bool FitHeight = true;

    static void Describe(auto& type) {
        type.Field("FitWidth", &ContentSizeFitter::FitWidth);
        type.Field("FitHeight", &ContentSizeFitter::FitHeight);
    }
};

// Makes the object just cover its parent at this ratio of width to height: along one axis it may reach beyond.
class AspectFitter : public Component {
public:
    float Ratio = 1;

    static void Describe(auto& type) { type.Field("Ratio", &AspectFitter::Ratio); }
};

}  // namespace engine
