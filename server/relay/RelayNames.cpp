#include "server/relay/RelayNames.h"

#include <set>
#include <string>

#include "engine/base/text/OneLine.h"
#include "engine/base/text/Utf8.h"

namespace server {

using engine::Json;

static constexpr const char* User = "User";
static constexpr const char* Name = "PublicUsername";
// When somebody has written a chat line, guests from other addresses can't have his name for this many seconds. After
// that the name is free again, because the writer himself may come back from another address.
static constexpr double Remembered = 3600;

std::string ShownName(const std::string& name, std::size_t characters) {
    return engine::OneLine(engine::FirstCharacters(name, characters));
}

// `told` is what the guest says of himself. When somebody else has the same name, the name in `told` gets a number, and
// the function returns true.
bool TellApart(const RelayRoom& room, const RelayGuest& guest, Json& told) {
    std::set<std::string> taken;
    for (const RelayGuest* member : room.Members) {
        // The guest may be among the members already. For example, he may have lost his connection and come back before
        // the relay has noticed the loss.
        const bool isGuestHimself = member->Account == guest.Account && member->Address == guest.Address;
        if (!isGuestHimself) taken.insert(ShownName(member->Name()));
    }
    for (const RelayRoom::Line& line : room.Log)
        if (line.Address != guest.Address && RelayRole::Clock() - line.Said < Remembered)
            taken.insert(ShownName(line.Writer));

    const std::string wanted = ShownName(told[User][Name].AsString());
    if (wanted.empty() || !taken.contains(wanted)) return false;
    std::string name = wanted;
    for (int i = 2; taken.contains(name); ++i) {
        const std::string number = " " + std::to_string(i);
        name = ShownName(wanted, vexa::Limits::NameCharacters - number.size()) + number;
    }
    Json user = told[User];
    user.Set(Name, name);
    told.Set(User, std::move(user));
    return true;
}

}  // namespace server
