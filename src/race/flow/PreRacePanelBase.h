#pragma once

#include "career/RaceObject.h"

namespace vexa {

// The panel that is shown over the grid until the player starts the race.
class PreRacePanelBase : public Component {
public:
    using RaceCallback = std::function<void(const std::shared_ptr<RaceObject>&)>;

    RaceCallback OnPanelClose;
    std::function<void()> OnRestart;  // nothing calls it yet

    virtual void Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) = 0;
    virtual void ButtonCloseClicked();

protected:
    std::shared_ptr<RaceObject> _race;
};

}  // namespace vexa
