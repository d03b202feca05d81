#include "vehicle/drive/CenterOfMass.h"

namespace vexa {

static RegisterComponent<CenterOfMass> registered("CenterOfMass");

void CenterOfMass::SetCenterOfMassOffset(Vector3 offset) {
    _offset = offset;
    if (Body* body = Owner().Get<Body>()) body->SetCenterOfMass(offset);
}

}  // namespace vexa
