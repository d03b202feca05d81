#pragma once

#include "core/UseEngine.h"
#include "engine/physics/Physics.h"

namespace vexa {

// Where the weight of the body on this object sits.
class CenterOfMass : public Component {
public:
    Vector3 centerOfMassOffset() const { return _offset; }
    // The offset counts from the object's origin, and isn't added to the body's own centre.
    void SetCenterOfMassOffset(Vector3 offset);

private:
    Vector3 _offset;
};

}  // namespace vexa
