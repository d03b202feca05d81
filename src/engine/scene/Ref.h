#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

// What a Ref can point to: an Object or a Component.
class Entity {
public:
    Entity();
    virtual ~Entity();
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

private:
    template <class>
    friend class Ref;
    friend class Object;
    // Makes every Ref to this read as null; called as soon as it is destroyed.
    void Forget();

    static Entity* Find(std::uint32_t slot, std::uint32_t generation);
    std::uint32_t _slot;
    std::uint32_t _generation;
};

// Points to an object or component without owning it, and reads as null once that is destroyed.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) {
        if (const Entity* entity = target) {
            _slot = entity->_slot;
            _generation = entity->_generation;
        }
    }

    T* Get() const { return static_cast<T*>(Entity::Find(_slot, _generation)); }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }

    // For loaders that know the type only at run time: false when the entity is of another type.
    bool AssignFrom(Entity* entity) {
        T* target = dynamic_cast<T*>(entity);
        if (!target) return false;
        *this = Ref(target);
        return true;
    }

private:
    std::uint32_t _slot = 0;
    std::uint32_t _generation = 0;
};

}  // namespace engine
