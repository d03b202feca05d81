#include "engine/scene/Object.h"

#include <algorithm>

#include "engine/base/Require.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/ObjectChanges.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/World.h"

namespace engine {

std::uint64_t ObjectChanges = 0;

Object::Object(std::string name) : Name(std::move(name)) {}

Object::~Object() {
    for (Object* child : _children) delete child;
    for (Component* component : _components) delete component;
}

Object& Object::Create(std::string name, Object* parent) {
    Require(!parent || !parent->_destroyed, "a destroyed object gets no children");
    Object& object = *new Object(std::move(name));
    ++_treeVersion;
    if (parent) {
        object._parent = parent;
        parent->_children.push_back(&object);
        object._layer = parent->_layer;
        object._activeInTree = parent->_activeInTree;
    } else {
        engine::World::Instance()._roots.push_back(&object);
    }
    return object;
}

void Object::SetLayer(int layer, bool withChildren) {
    _layer = layer;
    ++ObjectChanges;
    if (!withChildren) return;
    for (Object* child : _children) child->SetLayer(layer, WithChildren);
}

void Object::SetActive(bool active) {
    if (_activeSelf == active) return;
    _activeSelf = active;
    UpdateActive();
}

void Object::UpdateActive() {
    const bool active = _activeSelf && (!_parent || _parent->_activeInTree);
    if (active == _activeInTree) return;
    _activeInTree = active;
    ++_treeVersion;
    // A hook may add or remove components and children, or switch this object back.
    const auto tell = [&](const auto& all, auto call) {
        for (std::size_t i = 0; i < all.size() && _activeInTree == active;) {
            auto* const told = all[i];
            call(*told);
            const bool isStillThere = i < all.size() && all[i] == told;
            if (isStillThere) ++i;
        }
    };
    tell(_components, [active](Component& component) {
        if (!active) component.StopAllRoutines();
        component.UpdateRunning();
    });
    tell(_children, [](Object& child) { child.UpdateActive(); });
}

void Object::ForgetTree() {
    Forget();  // each Ref to this object reads as null from now on
    for (Component* component : _components) component->Forget();
    for (Object* child : _children) child->ForgetTree();
}

void Object::Destroy() { engine::World::Instance()._marked.push_back(this); }

void Object::DestroyNow() { engine::World::Instance().Bury(*this); }

void Object::Persist() {
    SetParent(nullptr, true);  // it stays where it is in the world
    _persists = true;
}

std::vector<Object*>& Object::Siblings() const {
    return _parent ? _parent->_children : engine::World::Instance()._roots;
}

void Object::Detach() {
    std::erase(Siblings(), this);
    ++_treeVersion;
}

void Object::SetParent(Object* parent, bool keepWorldPlace) {
    if (parent == _parent) return;
    Require(!_destroyed && !(parent && parent->_destroyed), "destroyed objects have left the tree");
    for (const Object* at = parent; at; at = at->_parent) {
        if (at == this) {
            LogError(Name + " can't become a child of itself");
            return;
        }
    }
    const Vector3 position = Position();
    const Quaternion rotation = Rotation();
    Detach();
    _parent = parent;
    Siblings().push_back(this);
    ForgetPlace();
    if (keepWorldPlace) SetPlace(position, rotation);
    UpdateActive();
}

int Object::SiblingIndex() const {
    const std::vector<Object*>& siblings = Siblings();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Object::SetSiblingIndex(int index) {
    std::vector<Object*>& siblings = Siblings();
    std::erase(siblings, this);
    ++_treeVersion;
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
}

Object* Object::Find(std::string_view path) const {
    const Object* at = this;
    while (at && !path.empty()) {
        const std::size_t end = std::min(path.find('/'), path.size());
        const std::string_view name = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (name == "." || name.empty()) continue;
        if (name == "..") {
            at = at->_parent;
            continue;
        }
        const auto child = std::find_if(at->_children.begin(), at->_children.end(),
                                        [&](const Object* candidate) { return candidate->Name == name; });
        at = child == at->_children.end() ? nullptr : *child;
    }
    return const_cast<Object*>(at);
}

Object* Object::FindDeep(std::string_view name) const {
    for (Object* child : _children) {
        if (child->Name == name) return child;
        if (Object* found = child->FindDeep(name)) return found;
    }
    return nullptr;
}

void Object::Attach(std::unique_ptr<Component> component, std::uint32_t hooks) {
    Require(!_destroyed, "a destroyed object gets no components");
    Component& added = *component.release();
    added._owner = this;
    added._hooks = hooks;
    _components.push_back(&added);
    ++_treeVersion;
    engine::World& world = engine::World::Instance();
    world.Register(added);
    if (world._batches > 0)  // a whole tree is being built: OnCreated comes when it is complete
        world._waitingForCreation.push_back(&added);
    else
        added.Create();
}

void Object::Remove(Component& component) {
    component._enabled = false;
    component.UpdateRunning();
    if (component._created) Guarded(component, [](Component& gone) { gone.OnDestroyed(); });
    component.StopAllRoutines();
    engine::World& world = engine::World::Instance();
    world.Unregister(component);
    std::erase(_components, &component);
    ++_treeVersion;
    component.Forget();
    // The component's own code may be running, so the component is deleted only at the end of the frame.
    Object* grave = new Object("removed");
    grave->_components.push_back(&component);
    world._graveyard.push_back(grave);
}

void Object::ForgetPlace() {
    if (!_worldKnown) return;  // then no place in this tree is known
    _worldKnown = false;
    ++_placeVersion;
    ++ObjectChanges;
    for (Object* child : _children) child->ForgetPlace();
}

std::uint32_t Object::PlaceVersion() const {
    World();  // moves are counted only once the place has been worked out
    return _placeVersion;
}

const Matrix4& Object::World() const {
    if (_worldKnown) return _world;
    _world = Matrix4::Transform(_position, _rotation, _scale);
    _worldRotation = _rotation;
    if (_parent) {
        _world = _parent->World() * _world;
        _worldRotation = _parent->_worldRotation * _rotation;
    }
    _worldKnown = true;
    return _world;
}

Quaternion Object::Rotation() const {
    World();  // works out the rotation, too
    return _worldRotation;
}

void Object::SetLocalPosition(Vector3 position) {
    if (_position == position) return;
    _position = position;
    ForgetPlace();
}

void Object::SetLocalRotation(Quaternion rotation) {
    if (_rotation == rotation) return;
    _rotation = rotation;
    ForgetPlace();
}

void Object::SetLocalScale(Vector3 scale) {
    if (_scale == scale) return;
    _scale = scale;
    ForgetPlace();
}

void Object::SetPosition(Vector3 position) { SetLocalPosition(_parent ? _parent->ToLocal(position) : position); }

void Object::SetRotation(Quaternion rotation) {
    SetLocalRotation(_parent ? _parent->Rotation().Inverse() * rotation : rotation);
}

void Object::SetPlace(Vector3 position, Quaternion rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

}  // namespace engine
