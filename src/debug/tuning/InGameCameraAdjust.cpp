/*
 * Fills lists in the pause menu with sliders and switches whenever their component is enabled. The
 * camera rows read and write the fields of the live camera directly, while the weight rows go
 * through the pause state, which applies each change. Both lists are built anew each time, so they
 * start from the current values. If the camera or the pause state isn't found, the list stays as
 * it was.
 */
#include "debug/tuning/InGameCameraAdjust.h"

#include <fmt/format.h>

#include "engine/physics/Physics.h"
#include "race/flow/StatePaused.h"

namespace vexa {

static RegisterComponent<InGameCameraAdjust> registered("InGameCameraAdjust");
static RegisterComponent<InGameWeight> weight("InGameWeight");

void InGameCameraAdjust::Initialize() {
    auto* camera = World::Instance().FindFirst<FollowCamera>(InactiveToo);
    if (!camera || camera->Targets.empty()) return;
    // Makes a row's description from a field. Capturing the reference `field` by reference reaches
    // the camera's own field, not the parameter, so the two functions still work after this one
    // has returned. The camera and its first target must therefore stay in place while the rows
    // are in use.
    const auto value = [](const char* name, float min, float max, float& field) {
        const auto get = [&field] { return field; };
        const auto set = [&field](float to) { field = to; };
        return TuningRow::Value{name, min, max, get, set, /*Print=*/{}};
    };
    FollowCamera::Target& target = camera->Targets.front();
    FollowCamera::Focus& focus = camera->ForwardFocus;
    TuningRow::Fill(*Rows, {
                               value("Height", 0, 12, camera->Offset.Y),
                               value("Distance", -20, 0, camera->Offset.Z),
                               value("Rotation", -30, 30, camera->Pitch),
                               value("Target height", -3, 5, target.Offset.Y),
                               value("Target ahead", -5, 10, target.Offset.Z),
                               value("Focus by speed", 0, 4, focus.SpeedMultiplier),
                               value("Smooth aside", 0, 3, focus.HorizontalSmoothness),
                               value("Smooth ahead", 0, 3, focus.VerticalSmoothness),
                               value("Focus left", 0, 10, focus.Left),
                               value("Focus right", 0, 10, focus.Right),
                               value("Focus top", 0, 10, focus.Top),
                               value("Focus down", 0, 10, focus.Bottom),
                           });
    // The switches must come after `Fill`, which destroys everything that the list holds; `Add`
    // only appends.
    TuningSwitch::Add(*Rows, "Focus grows with speed", focus.Progressive);
    TuningSwitch::Add(*Rows, "Focus stays at a stop", focus.MaintainInfluenceOnStop);
}

void InGameWeight::OnEnabled() {
    auto* pause = World::Instance().FindFirst<StatePaused>();
    if (!pause) return;
    // The text of a value, such as "Gravity: -9.81" at the slider labelled "World".
    const auto print = [](const char* name) {
        return [name](float value) { return fmt::format("{}: {:g}", name, value); };
    };
    // Gravity is read from the physics but set through the pause state, and only its vertical part
    // is shown. The functions keep the plain pointer `pause`, so the pause state must outlive the
    // rows.
    TuningRow::Fill(*Rows,
                    {
                        {"Car", 200, 3000, [pause] { return pause->GetCarMass(); },
                         [pause](float mass) { pause->OnChangeCarMassSlider(mass); }, print("CarMass")},
                        {"Chassis", 200, 3000, [pause] { return pause->GetCarChassisMass(); },
                         [pause](float mass) { pause->OnChangeCarChassisMassSlider(mass); }, print("CarChassisMass")},
                        {"World", -30, 0, [] { return Physics::Gravity().Y; },
                         [pause](float gravity) { pause->OnChangeGravitySlider(gravity); }, print("Gravity")},
                    });
}

}  // namespace vexa
