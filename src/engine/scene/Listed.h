#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace engine {

// Keeps a list of the active components of a type, in the order in which they became active:
// `class Light : public Listed<Light>`.
template <class T>
class Listed : public Component {
public:
    static const std::vector<T*>& Active() { return List(); }

    void OnEnabled() override { List().push_back(static_cast<T*>(this)); }
    void OnDisabled() override { std::erase(List(), static_cast<T*>(this)); }

private:
    static std::vector<T*>& List() {
        static std::vector<T*> list;
        return list;
    }
};

}  // namespace engine
