#include "server/Names.h"

#include "engine/base/text/OneLine.h"
#include "engine/base/text/Utf8.h"
#include "protocol/Limits.h"

namespace server {

static bool IsSign(char c) {
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'), isDigit = c >= '0' && c <= '9';
    const bool isOther = static_cast<unsigned char>(c) >= 0x80;
    return c > ' ' && c != '.' && c != '_' && !isLetter && !isDigit && !isOther;
}

std::string CleanName(std::string_view sent) {
    std::string name(sent);
    std::erase_if(name, &IsSign);
    return engine::OneLine(engine::FirstCharacters(engine::OneLine(name), vexa::Limits::NameCharacters));
}

std::string LowerCase(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return text;
}

}  // namespace server
