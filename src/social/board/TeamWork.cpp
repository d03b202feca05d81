/*
 * Keeps the unconfirmed work as one entry in the device's preferences, where Read finds what Keep
 * wrote last.
 */
#include "social/board/TeamWork.h"

#include "career/CupStorage.h"
#include "core/UseEngine.h"

namespace vexa {

static constexpr const char* PreferenceKey = "TeamWork";

TeamWork TeamWork::Read() {
    if (!Preferences::Has(PreferenceKey)) return {};
    try {
        // An exception here must not reach the caller: unreadable work counts as none, and the
        // next Keep replaces or deletes the entry.
        return CupStorage::Read<TeamWork>(PreferenceKey);
    } catch (const std::exception& unreadable) {
        LogError(std::string("What was done for the team is lost: ") + unreadable.what());
        return {};
    }
}

void TeamWork::Keep() const {
    if (!IsNone())
        CupStorage::Write(PreferenceKey, ToJson(*this));  // enciphered, so that nobody changes it by hand
    else if (Preferences::Has(PreferenceKey))
        Preferences::Delete(PreferenceKey);
}

}  // namespace vexa
