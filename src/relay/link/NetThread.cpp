#include "relay/link/NetThread.h"

#include <thread>

#include "protocol/relay/Asio.h"

namespace vexa::relay {

asio::io_context& NetThread() {
    // Never destroyed: a connection may close after the end of main.
    static asio::io_context& context = []() -> asio::io_context& {
        auto* made = new asio::io_context(1);
        std::thread([made] {
            const auto work = asio::make_work_guard(*made);
            made->run();
        }).detach();
        return *made;
    }();
    return context;
}

}  // namespace vexa::relay
