#pragma once

#include <cstddef>
#include <memory>
#include <memory_resource>
#include <utility>

namespace engine {

// Memory for small things that come and go while the game runs. What one of them has left is given to the next, so that
// a running race needs no new memory.
inline std::pmr::memory_resource* RecycledMemory() {
    // Never destroyed: some of its memory is still in use when the program destroys its static objects.
    static auto& memory = *new std::pmr::synchronized_pool_resource;
    return &memory;
}

// Base of types whose `new` takes recycled memory.
struct Recycled {
    static void* operator new(std::size_t size) { return RecycledMemory()->allocate(RoundUp(size)); }
    static void operator delete(void* memory, std::size_t size) { RecycledMemory()->deallocate(memory, RoundUp(size)); }

private:
    // The pool aligns a block properly only when its size is a multiple of the alignment.
    static constexpr std::size_t RoundUp(std::size_t size) {
        constexpr std::size_t alignment = alignof(std::max_align_t);
        return (size + alignment - 1) / alignment * alignment;
    }
};

// Wraps a large lambda that is given to a std::function. The std::function then keeps it in recycled memory instead of
// new memory.
template <class Call>
struct RecycledCall : Recycled, Call {
    explicit RecycledCall(Call call) : Call(std::move(call)) {}
    using Call::operator();
};

template <class T, class... Values>
std::shared_ptr<T> MakeRecycled(Values&&... values) {
    return std::allocate_shared<T>(std::pmr::polymorphic_allocator<T>(RecycledMemory()),
                                   std::forward<Values>(values)...);
}

}  // namespace engine
