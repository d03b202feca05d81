#include "app/ObjectPath.h"

namespace vexa {

std::string PathOf(const Object& object) {
    return object.Parent() ? PathOf(*object.Parent()) + "/" + object.Name : object.Name;
}

bool StandsIn(const Object& object, const Object& tree) {
    return &object == &tree || (object.Parent() && StandsIn(*object.Parent(), tree));
}

}  // namespace vexa
