#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Says whose shadow this is.
class CarShadow : public Component {
public:
    Ref<Object> target;

    void SetCarShadow(Object& car) { target = &car; }
};

}  // namespace vexa
