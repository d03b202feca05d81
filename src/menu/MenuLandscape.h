#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shows the scenery pieces below it without a track, in the colours of the theme on its object.
class MenuLandscape : public Component {
public:
    void OnCreated() override;
};

}  // namespace vexa
