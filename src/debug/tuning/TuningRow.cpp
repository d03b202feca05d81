/*
 * Connects sliders and switches to values of the running game. A row reads its value once, when it
 * is bound; after that, control runs only from the widget to the value, so a change made elsewhere
 * doesn't move the slider.
 */
#include "debug/tuning/TuningRow.h"

#include <fmt/format.h>

#include "engine/scene/Make.h"

namespace vexa {

static RegisterComponent<TuningRow> registered("TuningRow");
static RegisterComponent<TuningSwitch> switches("TuningSwitch");

void TuningRow::Show(float value) { Number->Value = _value.Print ? _value.Print(value) : fmt::format("{:g}", value); }

void TuningRow::Bind(Value value) {
    _value = std::move(value);
    if (Label) Label->Value = _value.Name;
    Slider->Min = _value.Min;
    Slider->Max = _value.Max;
    // Listeners aren't told, so showing a value doesn't write it back. The text then comes from
    // the slider, and so matches what it really holds.
    Slider->Set(_value.Get(), /*tellsListeners=*/false);
    Show(Slider->Value);
    Slider->Changed.Add(this, [this](float changed) {
        _value.Set(changed);
        Show(changed);
    });
}

void TuningRow::Fill(Object& list, const std::vector<Value>& values) {
    // Taken before the loop, since destroying a row changes the list's children.
    const auto before = list.Children();
    for (Object* row : before) row->DestroyNow();
    for (const Value& value : values) Make<TuningRow>("widgets/race/tuning-row", &list).Bind(value);
}

void TuningSwitch::Add(Object& list, const std::string& name, bool& value) {
    auto& row = Make<TuningSwitch>("widgets/race/tuning-switch", &list);
    row.Label->Value = name;
    row.Switch->Set(value, /*tellsListeners=*/false);
    row.Switch->Changed.Add(&row, [&value](bool on) { value = on; });
}

}  // namespace vexa
