#include "server/Names.h"

#include "engine/base/text/OneLine.h"
#include "engine/base/text/Utf8.h"
#include "protocol/Limits.h"

namespace server {

// Signs are left out of names, except "." and "_". Spaces and line breaks stay here: OneLine takes care of them.
static bool IsForbiddenSign(char c) {
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'), isDigit = c >= '0' && c <= '9';
    const bool isOfOtherAlphabet = static_cast<unsigned char>(c) >= 0x80;
    return c > ' ' && c != '.' && c != '_' && !isLetter && !isDigit && !isOfOtherAlphabet;
}

std::string CleanName(std::string_view sent) {
    std::string name(sent);
    std::erase_if(name, &IsForbiddenSign);
    const std::string cut(engine::FirstCharacters(engine::OneLine(name), vexa::Limits::NameCharacters));
    return engine::OneLine(cut);  // the cut may have left a space at the end
}

std::string LowerCase(std::string text) {
    for (char& c : text)  // other alphabets stay as they are, as in the database's own comparisons
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return text;
}

}  // namespace server
