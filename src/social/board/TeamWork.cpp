#include "social/board/TeamWork.h"

#include "career/CupStorage.h"
#include "core/UseEngine.h"

namespace vexa {

static constexpr const char* Stored = "TeamWork";  // enciphered like the cup, so that nobody changes it by hand

TeamWork TeamWork::Read() {
    if (!Preferences::Has(Stored)) return {};
    try {
        return CupStorage::Read<TeamWork>(Stored);
    } catch (const std::exception& unreadable) {
        LogError(std::string("What was done for the team is lost: ") + unreadable.what());
        return {};
    }
}

void TeamWork::Keep() const {
    if (!IsNone())
        CupStorage::Write(Stored, ToJson(*this));
    else if (Preferences::Has(Stored))
        Preferences::Delete(Stored);
}

}  // namespace vexa
