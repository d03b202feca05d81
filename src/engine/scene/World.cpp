#include "engine/scene/World.h"

#include <algorithm>

#include "engine/scene/Guarded.h"

namespace engine {

World& World::Instance() {
    static auto& world = *new World;
    return world;
}

void World::Register(Component& component) {
    const std::pair<std::uint32_t, HookList*> lists[] = {
        {detail::HookReceive, &_receive},     {detail::HookFixedStep, &_fixedStep}, {detail::HookFrame, &_frame},
        {detail::HookLateFrame, &_lateFrame}, {detail::HookPaused, &_paused},       {detail::HookFocused, &_focused}};
    for (const auto& [hook, list] : lists)
        if (component._hooks & hook) list->Components.push_back(&component);
}

void World::Unregister(Component& component) {
    for (HookList* list : {&_receive, &_fixedStep, &_frame, &_lateFrame, &_paused, &_focused}) {
        const auto found = std::find(list->Components.begin(), list->Components.end(), &component);
        if (found == list->Components.end()) continue;
        *found = nullptr;  // `Call` may be on its way through the list: EmptyGraveyard shortens it later
        list->HasHoles = true;
    }
    std::replace(_waitingForCreation.begin(), _waitingForCreation.end(), &component, static_cast<Component*>(nullptr));
}

void World::Call(HookList& list, const std::function<void(Component&)>& hook) {
    const std::size_t count = list.Components.size();
    for (std::size_t i = 0; i < count; ++i) {
        Component* component = list.Components[i];
        if (component && component->_running && component->_started) Guarded(*component, hook);
    }
}

void World::StartNew() {
    while (!_new.empty()) {
        const std::vector<Ref<Component>> fresh = std::exchange(_new, {});
        for (const Ref<Component>& ref : fresh) {
            Component* component = ref;
            // A component that was disabled meanwhile doesn't start yet. It comes back into `_new` when it is enabled.
            if (!component || component->_started || !component->_running) continue;
            component->_started = true;
            Guarded(*component, [](Component& self) { self.OnStart(); });
        }
    }
}

void World::LoadScene(std::string name, std::function<void()> loaded) {
    _nextScene = std::move(name);
    _loaded = std::move(loaded);
}

void World::DestroyMarked() {
    while (!_marked.empty()) {
        for (const Ref<Object>& marked : std::exchange(_marked, {}))
            if (Object* object = marked) Bury(*object);
    }
}

// The object comes before its children, so that a manager's OnDestroyed still finds them.
void World::EndTree(Object& object) {
    if (std::exchange(object._destroyed, true)) return;
    for (std::size_t i = 0; i < object._components.size(); ++i) {
        Component& component = *object._components[i];
        component.StopAllRoutines();
        if (component._running) {
            component._running = false;
            Guarded(component, [](Component& gone) { gone.OnDisabled(); });
        }
        if (component._created) Guarded(component, [](Component& gone) { gone.OnDestroyed(); });
        Unregister(component);
    }
    object._activeInTree = false;
    for (std::size_t i = 0; i < object._children.size(); ++i) EndTree(*object._children[i]);
}

void World::Bury(Object& object) {
    if (object._destroyed) return;
    EndTree(object);
    object.ForgetTree();  // from now on, every Ref to these objects and components reads as null
    object.LeaveSiblings();
    object._parent = nullptr;
    _graveyard.push_back(&object);
}

void World::EmptyGraveyard() {
    for (Object* object : std::exchange(_graveyard, {})) delete object;
    for (HookList* list : {&_receive, &_fixedStep, &_frame, &_lateFrame, &_paused, &_focused}) {
        if (list->HasHoles) std::erase(list->Components, nullptr);
        list->HasHoles = false;
    }
}

void World::SetPaused(bool paused) {
    Call(_paused, [paused](Component& component) { component.OnPaused(paused); });
}

void World::SetFocused(bool focused) {
    Call(_focused, [focused](Component& component) { component.OnFocused(focused); });
}

CreationBatch::CreationBatch() { ++World::Instance()._batches; }

CreationBatch::~CreationBatch() {
    World& world = World::Instance();
    if (--world._batches > 0) return;
    // The list has a null for each component that was destroyed while it waited.
    std::vector<Ref<Component>> waiting;
    for (Component* component : std::exchange(world._waitingForCreation, {}))
        if (component) waiting.push_back(component);
    // When one component is created, its OnCreated may destroy another one that still waits. The Ref to that one then
    // reads as null.
    for (const Ref<Component>& component : waiting)
        if (component) component->Create();
}

}  // namespace engine
