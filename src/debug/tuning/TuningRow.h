#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A slider that writes one value of the running game, with its name and the value beside it.
class TuningRow : public Component {
public:
    // A value that a developer may change.
    struct Value {
        std::string Name;
        float Min = 0, Max = 1;
        std::function<float()> Get;
        std::function<void(float)> Set;
        std::function<std::string(float)> Print;  // the text beside the slider; the plain number unless given
    };

    Ref<engine::Slider> Slider;
    Ref<Text> Label, Number;

    void Bind(Value value);
    // Shows a row for each value, in place of what the list held.
    static void Fill(Object& list, const std::vector<Value>& values);

    static void Describe(auto& type) {
        type.Field("Slider", &TuningRow::Slider);
        type.Field("Label", &TuningRow::Label);
        type.Field("Number", &TuningRow::Number);
    }

private:
    void Show(float value);

    Value _value;
};

// A switch for one value of the running game that is only on or off.
class TuningSwitch : public Component {
public:
    Ref<Toggle> Switch;
    Ref<Text> Label;

    // The value must outlive the list.
    static void Add(Object& list, const std::string& name, bool& value);

    static void Describe(auto& type) {
        type.Field("Switch", &TuningSwitch::Switch);
        type.Field("Label", &TuningSwitch::Label);
    }
};

}  // namespace vexa
