#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace engine {

// A component whose kind keeps a list of its active ones, in the order in which they became so:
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
