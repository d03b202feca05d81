#include "server/Names.h"

#include "engine/base/OneLine.h"

namespace server {

static constexpr std::size_t LongestName = 18;  // characters

static bool IsSign(char c) {
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'), isDigit = c >= '0' && c <= '9';
    const bool isOther = static_cast<unsigned char>(c) >= 0x80;
    return c > ' ' && c != '.' && c != '_' && !isLetter && !isDigit && !isOther;
}

std::string CleanName(std::string_view sent) {
    std::string name(sent);
    std::erase_if(name, &IsSign);
    name = engine::OneLine(name);
    std::size_t characters = 0;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const bool begins = (static_cast<unsigned char>(name[i]) & 0xC0) != 0x80;
        if (begins && ++characters > LongestName) return engine::OneLine(std::string_view(name).substr(0, i));
    }
    return name;
}

}  // namespace server
