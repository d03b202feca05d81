#include "spare/services/NuvoLogin.h"

#include "core/values/TheOne.h"

namespace vexa {

static constexpr const char* NameForPlugIns = "NuvoLogin";

NuvoLogin& NuvoLogin::Instance() { return TheOne<NuvoLogin>(NameForPlugIns); }

void NuvoLogin::OnCreated() {
    // Needed only when this component is added to an object that Instance didn't make.
    Owner().Persist();
    Owner().Name = NameForPlugIns;
}

// What the plug-in of an iOS device answers is handed on to NuvoLogin.
void NuvoLoginiOS::OnLoginSuccess(const std::string& account, int code) {
    NuvoLogin::Instance().OnLoginSuccess(account, code);
}
void NuvoLoginiOS::OnLoginCancelled(const std::string& account) { NuvoLogin::Instance().OnLoginCancelled(account); }
void NuvoLoginiOS::OnLoginError(const std::string& account, int code) {
    NuvoLogin::Instance().OnLoginError(account, code);
}
void NuvoLoginiOS::OnDataWrite(bool success) { NuvoLogin::Instance().OnDataWrite(success); }
void NuvoLoginiOS::OnDataRead(bool publicData, int slot, const std::string& player, const std::string& data,
                              int status) {
    NuvoLogin::Instance().OnDataRead(publicData, slot, player, data, status);
}
void NuvoLoginiOS::OnFriendDataRead(bool publicData, int slot, const std::vector<std::string>& data) {
    NuvoLogin::Instance().OnFriendDataRead(publicData, slot, data);
}

}  // namespace vexa
