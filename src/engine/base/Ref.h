#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <typeinfo>
#include <vector>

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
    // Makes every Ref to this entity read as null. Called as soon as the entity is destroyed: its memory is freed
    // later.
    void Forget();

    // Each entity has a slot, and each Ref names one. The slot of a destroyed entity serves another one later.
    struct Slot {
        Entity* Target = nullptr;
        std::uint32_t Generation = 1;  // tells the entity in this slot from earlier ones; 0 stands for none
    };
    static std::vector<Slot>& Slots();
    static std::uint32_t AddSlot();
    // The first slot's address, kept apart for speed: a race looks up millions of slots. Before any slot is added,
    // `_nothing` stands for the first one.
    static const Slot* _firstSlot;
    static const Slot _nothing;
    static Entity* Find(std::uint32_t slot, std::uint32_t generation) {
        const Slot& found = _firstSlot[slot];
        return found.Generation == generation ? found.Target : nullptr;
    }
    // Returns a slot that stays empty. When a Ref to this slot is used, ThrowNothing names `reason` in its message.
    static std::uint32_t EmptySlot(const std::string& reason);
    // Throws the exception for a Ref that is used although it reads as null.
    [[noreturn]] static void ThrowNothing(const std::type_info& wanted, std::uint32_t slot);
    std::uint32_t _slot;
    std::uint32_t _generation;
};

// Points to an object or component without owning it. Once the object or component is destroyed, the Ref reads as null.
// Using a null Ref throws an exception that names what is missing. The engine logs it with the component that failed.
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
    T& operator*() const {
        if (T* target = Get()) return *target;
        Entity::ThrowNothing(typeid(T), _slot);
    }
    T* operator->() const { return &**this; }

    // For loaders that know the type only at run time: false when the entity is of another type.
    bool AssignFrom(Entity* entity) {
        T* target = dynamic_cast<T*>(entity);
        if (!target) return false;
        *this = Ref(target);
        return true;
    }
    // The Ref reads as null, and says why when somebody uses it.
    void SetMissing(const std::string& reason) {
        _slot = Entity::EmptySlot(reason);
        _generation = 0;
    }

private:
    std::uint32_t _slot = 0;
    std::uint32_t _generation = 0;
};

}  // namespace engine
