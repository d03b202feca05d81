#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Turns its object all the time, about its own axes.
class AutoRotate : public Component {
public:
    float xSpeed = 0, ySpeed = 0, zSpeed = 0;  // degrees a second

    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("xSpeed", &AutoRotate::xSpeed);
        type.Field("ySpeed", &AutoRotate::ySpeed);
        type.Field("zSpeed", &AutoRotate::zSpeed);
    }
};

}  // namespace vexa
