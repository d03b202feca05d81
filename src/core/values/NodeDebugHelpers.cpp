/*
 * Shows lines of debug text on the screen. GuiDump hands its lines one by one to a single
 * persistent DebugLabels component, which takes labels from a growing pool in the order of the
 * calls. OnLateFrame closes the round by hiding the labels that got no line and counting from zero
 * again, so a text has to be dumped anew in each frame to stay visible.
 */
#include "core/values/NodeDebugHelpers.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static constexpr float LineHeight = 20;

// The labels that show the lines of one frame; labels without a line are hidden.
class DebugLabels : public Component {
public:
    void Show(float x, float y, const std::string& line) {
        // `_used` can't exceed the pool's size, so equality means that all labels are taken in
        // this round.
        if (_used == _labels.size()) _labels.push_back(&MakeLabel());
        Text& label = *_labels[_used++];
        label.Owner().SetActive(true);
        // Callers count `y` downwards, Rect upwards: a line at 40 gets the position -40.
        label.Owner().Get<Rect>()->Position = {x, -y};
        label.Value = line;
    }

    void OnLateFrame() override {
        for (std::size_t i = _used; i < _labels.size(); ++i) _labels[i]->Owner().SetActive(false);
        _used = 0;
    }

    static DebugLabels& Instance() {
        static Ref<DebugLabels> instance;
        if (!instance) {
            Object& object = Object::Create("Debug Labels");
            object.Persist();
            object.Add<Canvas>().SortingOrder = 9000;
            instance = &object.Add<DebugLabels>();
        }
        return *instance.Get();
    }

private:
    Text& MakeLabel() {
        Object& object = Object::Create("Line", &Owner());
        auto& rect = object.Add<Rect>();
        rect.Anchor = Anchor::TopLeft;
        rect.Size = {1000, 50};
        auto& label = object.Add<Text>();
        label.FontSize = 14;
        label.Align = TextAlign::Left;
        label.Vertical = TextVertical::Top;
        label.Plain = true;
        return label;
    }

    std::vector<Text*> _labels;  // children of this object, as long-lived as it is
    std::size_t _used = 0;
};

void NodeDebugHelpers::GuiDump(float x, float y, const std::vector<std::string>& lines) {
    for (const std::string& line : lines) {
        DebugLabels::Instance().Show(x, y, line);
        y += LineHeight;
    }
}

}  // namespace vexa
