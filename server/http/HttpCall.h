#pragma once

#include <map>
#include <string>

namespace server {

struct HttpCall {
    std::string Path;   // without the query
    std::string Token;  // given by the game server at the login
    std::string Body;
    std::string Cookie;  // given by the second backend at its login
    std::multimap<std::string, std::string> Query;
    std::string Address;  // the caller's net address; people in one home share it
    int User = 0;         // the caller's id at the second backend; 0 until he is known there
};
struct HttpReply {
    int Status = 200;
    std::string Body;    // JSON
    std::string Cookie;  // to be kept by the caller; none when it is empty
};

}  // namespace server
