#include "server/http/Door.h"

#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace server {

std::string DoorTrouble(const std::string& address, int port) {
    const std::string name = "Port " + std::to_string(port);
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV | AI_PASSIVE;
    wanted.ai_socktype = SOCK_STREAM;
    if (getaddrinfo(address.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0)
        return address + " is no address to listen at: 0.0.0.0 stands for all that this machine has.";
    const int door = socket(found->ai_family, found->ai_socktype | SOCK_CLOEXEC, found->ai_protocol);
    const int yes = 1;  // as whoever will listen there: connections that are just ending don't count
    setsockopt(door, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const int failure = bind(door, found->ai_addr, found->ai_addrlen) == 0 ? 0 : errno;
    freeaddrinfo(found);
    close(door);
    switch (failure) {
        case 0:
            return "";
        case EADDRINUSE:
            return name + " is taken: another program on this machine listens there.";
        case EADDRNOTAVAIL:
            return address + " is not an address of this machine.";
        case EACCES:
            return name + " is only for the system's administrator; those from 1024 on are for everybody.";
        default:
            return name + " can't be used: " + std::generic_category().message(failure);
    }
}

}  // namespace server
