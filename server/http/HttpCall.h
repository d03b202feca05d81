#pragma once

#include <map>
#include <string>

namespace server {

struct HttpCall {
    std::string Path;  // without the query
    std::string Token;
    std::string Body;
    std::string Cookie;
    std::multimap<std::string, std::string> Query;
    std::string Address;  // of the caller's home
    int User = 0;         // 0 until that backend knows the caller
};
struct HttpReply {
    int Status = 200;
    std::string Body;    // JSON
    std::string Cookie;  // to be kept by the caller; none when it is empty
};

}  // namespace server
