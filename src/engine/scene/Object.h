#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

// For functions that search among objects. With this argument, they also find objects that are switched off.
inline constexpr bool InactiveToo = true;

// For SetLayer.
inline constexpr bool WithChildren = true;

// A node of the scene: a name, a place, components and children, in order.
class Object : public Entity {
public:
    // Made at the root of the active scene, or under a parent.
    static Object& Create(std::string name, Object* parent = nullptr);

    std::string Name;
    std::string Tag;

    int Layer() const { return _layer; }
    void SetLayer(int layer, bool withChildren = false);

    // The object's own flag; it counts only while all parents are active too.
    bool ActiveSelf() const { return _activeSelf; }
    bool IsActive() const { return _activeInTree; }
    void SetActive(bool active);

    // Destroys the object at the end of the frame. Only then does every Ref to it, and to anything in its tree, read
    // as null.
    void Destroy();
    void DestroyNow();
    // Moves to the root, and survives the loading of other scenes.
    void Persist();

    // The tree.
    Object* Parent() const { return _parent; }
    void SetParent(Object* parent, bool keepWorldPlace = false);
    const std::vector<Object*>& Children() const { return _children; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    // A descendant by path, as in "Frame/Buttons/Accept"; null when there is none. Inactive ones are found too. ".."
    // leads to the parent.
    Object* Find(std::string_view path) const;
    // The first descendant of that name, depth first; it may be inactive, too.
    Object* FindDeep(std::string_view name) const;

    // Components.
    template <class T, class... Args>
    T& Add(Args&&... args);
    template <class T>
    T* Get() const;
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    // GetInChildren and GetAllInChildren look at this object and its tree, depth first.
    template <class T>
    T* GetInChildren(bool inactiveToo = false) const;
    template <class T>
    std::vector<T*> GetAllInChildren(bool inactiveToo = false) const;
    // Looks at this object, then at its parents, the nearest first.
    template <class T>
    T* GetInParents() const;
    const std::vector<Component*>& Components() const { return _components; }
    void Remove(Component& component);

    // Place relative to the parent, and in the world.
    Vector3 LocalPosition() const { return _position; }
    Quaternion LocalRotation() const { return _rotation; }
    Vector3 LocalScale() const { return _scale; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    Vector3 Position() const { return World().Position(); }
    Quaternion Rotation() const {
        World();  // works out the rotation, too
        return _worldRotation;
    }
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPlace(Vector3 position, Quaternion rotation);
    // Leads from this object's own space to the world's.
    const Matrix4& World() const {
        if (!_worldKnown) WorkOutPlace();
        return _world;
    }
    Vector3 Forward() const { return Rotation() * Vector3::Forward; }
    Vector3 Right() const { return Rotation() * Vector3::Right; }
    Vector3 Up() const { return Rotation() * Vector3::Up; }
    Vector3 ToWorld(Vector3 local) const { return World().Point(local); }
    Vector3 ToLocal(Vector3 world) const { return World().Inverse().Point(world); }
    // Changes whenever an object or component anywhere is added or removed, or an object is moved in the tree or
    // switched on or off: what was collected from a tree can be kept until then.
    static std::uint32_t TreeVersion() { return _treeVersion; }
    // Grows with every change of this object's world place: what was made from it can be kept until then.
    std::uint32_t PlaceVersion() const;

    ~Object() override;

private:
    friend class World;
    friend class Component;
    explicit Object(std::string name);

    std::vector<Object*>& Siblings() const;  // this object among them
    void LeaveSiblings();
    // `hooks` says which calls the component's type overrides.
    void Attach(std::unique_ptr<Component> component, std::uint32_t hooks);
    // If the object has become active or inactive, tells its components and then its children.
    void UpdateActive();
    // Makes each Ref into this tree read as null.
    void ForgetTree();
    // The world places in this tree have changed: they are worked out anew when they are asked for.
    void ForgetPlace();
    void WorkOutPlace() const;

    inline static std::uint32_t _treeVersion = 1;

    Object* _parent = nullptr;
    std::vector<Object*> _children;
    std::vector<Component*> _components;
    Vector3 _position;
    Quaternion _rotation;
    Vector3 _scale{1, 1, 1};
    mutable Matrix4 _world;
    mutable Quaternion _worldRotation;
    mutable bool _worldKnown = false;
    std::uint32_t _placeVersion = 1;
    int _layer = 0;
    bool _activeSelf = true;
    bool _activeInTree = true;
    bool _destroyed = false;  // true from the moment at which the components are told of the destruction
    bool _persists = false;
};

namespace detail {

// The calls that a component gets only if its type overrides them.
enum Hook : std::uint32_t {
    HookFixedStep = 1,
    HookFrame = 2,
    HookLateFrame = 4,
    HookPaused = 8,
    HookFocused = 16,
    HookReceive = 32,
};

template <class Member, class Base>
constexpr bool Overrides = !std::is_same_v<Member, Base>;

// Finds the calls that T overrides, by the type of the pointer to each: `&T::OnFrame` is a `void (Component::*)()` only
// if T inherits OnFrame from Component.
template <class T>
constexpr std::uint32_t HooksOf() {
    std::uint32_t hooks = 0;
    if (Overrides<decltype(&T::OnReceive), decltype(&Component::OnReceive)>) hooks |= HookReceive;
    if (Overrides<decltype(&T::OnFixedStep), decltype(&Component::OnFixedStep)>) hooks |= HookFixedStep;
    if (Overrides<decltype(&T::OnFrame), decltype(&Component::OnFrame)>) hooks |= HookFrame;
    if (Overrides<decltype(&T::OnLateFrame), decltype(&Component::OnLateFrame)>) hooks |= HookLateFrame;
    if (Overrides<decltype(&T::OnPaused), decltype(&Component::OnPaused)>) hooks |= HookPaused;
    if (Overrides<decltype(&T::OnFocused), decltype(&Component::OnFocused)>) hooks |= HookFocused;
    return hooks;
}

}  // namespace detail

template <class T, class... Args>
T& Object::Add(Args&&... args) {
    auto made = std::make_unique<T>(std::forward<Args>(args)...);
    T& component = *made;
    Attach(std::move(made), detail::HooksOf<T>());
    return component;
}

template <class T>
T* Object::Get() const {
    for (Component* component : _components)
        if (T* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class T>
T* Object::GetInChildren(bool inactiveToo) const {
    if (!inactiveToo && !_activeInTree) return nullptr;
    if (T* found = Get<T>()) return found;
    for (Object* child : _children)
        if (T* found = child->GetInChildren<T>(inactiveToo)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> Object::GetAllInChildren(bool inactiveToo) const {
    std::vector<T*> found;
    auto visit = [&](auto& self, const Object& object) -> void {
        if (!inactiveToo && !object._activeInTree) return;
        for (Component* component : object._components)
            if (T* match = dynamic_cast<T*>(component)) found.push_back(match);
        for (Object* child : object._children) self(self, *child);
    };
    visit(visit, *this);
    return found;
}

template <class T>
T* Object::GetInParents() const {
    for (const Object* at = this; at; at = at->_parent)
        if (T* found = at->Get<T>()) return found;
    return nullptr;
}

}  // namespace engine
