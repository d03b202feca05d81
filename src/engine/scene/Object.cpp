#include "engine/scene/Object.h"

#include <algorithm>

#include "engine/base/Require.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/ObjectChanges.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/World.h"

namespace engine {

// The canvas and the physics keep what they have worked out from the objects. Three counters tell them when to work it
// out again. _treeVersion changes when objects come, go, change their order or are switched on or off, and when
// components come or go. _placeVersion counts the moves of one object. ObjectChanges counts the moves and the changes
// of layer of all objects.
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
    for (Object* child : _children) child->SetLayer(layer, withChildren);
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
    // A component that is told of the change runs code of its own, which may do two things. It may add or remove
    // components and children, so the lists can change during the loop. And it may switch this object back. Then
    // nothing has changed for the components and children that haven't been told yet, and the loop ends.
    const auto tellAll = [&](const auto& list, auto tell) {
        std::size_t next = 0;
        while (next < list.size() && _activeInTree == active) {
            auto* const told = list[next];
            tell(*told);
            const bool isStillThere = next < list.size() && list[next] == told;
            if (isStillThere) ++next;  // else the next one has moved up into its place
        }
    };
    tellAll(_components, [active](Component& component) {
        if (!active) component.StopAllRoutines();
        component.UpdateRunning();
    });
    tellAll(_children, [](Object& child) { child.UpdateActive(); });
}

// From now on, each Ref to this object, its components and its children reads as null.
void Object::ForgetTree() {
    Forget();
    for (Component* component : _components) component->Forget();
    for (Object* child : _children) child->ForgetTree();
}

void Object::Destroy() { engine::World::Instance()._marked.push_back(this); }

void Object::DestroyNow() { engine::World::Instance().Bury(*this); }

void Object::Persist() {
    constexpr bool keepWorldPlace = true;
    SetParent(nullptr, keepWorldPlace);
    _persists = true;
}

std::vector<Object*>& Object::Siblings() const {
    if (_parent) return _parent->_children;
    return engine::World::Instance()._roots;
}

void Object::LeaveSiblings() {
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
    LeaveSiblings();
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

static Object* ChildNamed(std::string_view name, const Object& parent) {
    const auto found = std::ranges::find(parent.Children(), name, &Object::Name);
    return found == parent.Children().end() ? nullptr : *found;
}

Object* Object::Find(std::string_view path) const {
    auto* at = const_cast<Object*>(this);
    while (at && !path.empty()) {
        const std::size_t end = std::min(path.find('/'), path.size());
        const std::string_view name = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (name == "..")
            at = at->_parent;
        else if (!name.empty() && name != ".")
            at = ChildNamed(name, *at);
    }
    return at;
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
    // When a template's tree is being built, OnCreated comes as soon as the tree is complete.
    const bool isBuildingTree = world._batches > 0;
    if (isBuildingTree)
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
    // The component's own code may be running right now, so the component can't be deleted yet. The world deletes the
    // objects in its graveyard at the end of the frame. So the component is put on a new object there.
    Object* grave = new Object("removed");
    grave->_components.push_back(&component);
    world._graveyard.push_back(grave);
}

void Object::ForgetPlace() {
    // The children's places are worked out from this one. When this one is forgotten already, theirs are forgotten,
    // too.
    if (!_worldKnown) return;
    _worldKnown = false;
    ++_placeVersion;
    ++ObjectChanges;
    for (Object* child : _children) child->ForgetPlace();
}

std::uint32_t Object::PlaceVersion() const {
    World();  // without a known place, ForgetPlace wouldn't count the next move
    return _placeVersion;
}

void Object::WorkOutPlace() const {
    _world = Matrix4::Transform(_position, _rotation, _scale);
    _worldRotation = _rotation;
    if (_parent) {
        _world = _parent->World() * _world;
        _worldRotation = _parent->_worldRotation * _rotation;
    }
    _worldKnown = true;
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
