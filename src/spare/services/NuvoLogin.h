#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Thrown by each function of the login plug-in that the present device doesn't offer.
struct NotImplemented : std::logic_error {
    explicit NotImplemented(const std::string& what) : std::logic_error(what + " is not implemented") {}
};

// What a device's own login plug-in can do: it logs the player in to his accounts, and stores data for them in numbered
// slots. A binding overrides the functions that its device offers. All other functions throw NotImplemented.
struct NuvoInterface {
    virtual ~NuvoInterface() = default;
    virtual void LoginToFacebook() { throw NotImplemented("LoginToFacebook"); }
    virtual bool IsFacebookConnected() { throw NotImplemented("IsFacebookConnected"); }
    virtual void DisconnectFromFacebook() { throw NotImplemented("DisconnectFromFacebook"); }
    virtual void UpdatePublicData(int /*slot*/, const std::string& /*data*/) {
        throw NotImplemented("UpdatePublicData");
    }
    virtual void UpdatePrivateData(int /*slot*/, const std::string& /*data*/) {
        throw NotImplemented("UpdatePrivateData");
    }
    virtual void CommitData() { throw NotImplemented("CommitData"); }
    virtual void DeletePrivateData(int /*slot*/) { throw NotImplemented("DeletePrivateData"); }
    virtual void DeletePublicData(int /*slot*/) { throw NotImplemented("DeletePublicData"); }
    virtual void FetchPublicDataForSlot(int) { throw NotImplemented("FetchPublicDataForSlot"); }
    virtual void FetchPrivateDataForSlot(int) { throw NotImplemented("FetchPrivateDataForSlot"); }
    // The plug-in calls these to answer. The game can't use any answer yet, so these functions throw, too.
    virtual void OnLoginSuccess(const std::string& /*account*/, int /*code*/) {
        throw NotImplemented("OnLoginSuccess");
    }
    virtual void OnLoginCancelled(const std::string& /*account*/) { throw NotImplemented("OnLoginCancelled"); }
    virtual void OnLoginError(const std::string& /*account*/, int /*code*/) { throw NotImplemented("OnLoginError"); }
    virtual void OnDataWrite(bool /*success*/) { throw NotImplemented("OnDataWrite"); }
    virtual void OnDataRead(bool /*publicData*/, int /*slot*/, const std::string& /*player*/,
                            const std::string& /*data*/, int /*status*/) {
        throw NotImplemented("OnDataRead");
    }
    virtual void OnFriendDataRead(bool /*publicData*/, int /*slot*/, const std::vector<std::string>& /*data*/) {
        throw NotImplemented("OnFriendDataRead");
    }
};

struct NuvoInterfaceAndroid {
    virtual ~NuvoInterfaceAndroid() = default;
    virtual void LoginToGoogle() { throw NotImplemented("LoginToGoogle"); }
    virtual bool IsGoogleConnected() { throw NotImplemented("IsGoogleConnected"); }
    virtual void LogOut(const std::string& /*id*/) { throw NotImplemented("LogOut"); }
};

struct NuvoInterfaceiOS {
    virtual ~NuvoInterfaceiOS() = default;
    virtual void ConfigureWith(const std::string& /*application*/, const std::string& /*key*/, bool /*isProduction*/) {
        throw NotImplemented("ConfigureWith");
    }
    virtual bool IsGameCenterConnected() { throw NotImplemented("IsGameCenterConnected"); }
};

// The plug-in as the game sees it, whatever the device. A native plug-in sends its answers to an object by name: so the
// object of this component is always called "NuvoLogin".
class NuvoLogin : public Component, public NuvoInterface, public NuvoInterfaceAndroid, public NuvoInterfaceiOS {
public:
    static NuvoLogin& Instance();
    void Bind(NuvoInterface& binding) { _binding = &binding; }

    void OnCreated() override;

    void LoginToFacebook() override { _binding->LoginToFacebook(); }
    bool IsFacebookConnected() override { return _binding->IsFacebookConnected(); }
    void DisconnectFromFacebook() override { _binding->DisconnectFromFacebook(); }
    void UpdatePublicData(int slot, const std::string& data) override { _binding->UpdatePublicData(slot, data); }
    void UpdatePrivateData(int slot, const std::string& data) override { _binding->UpdatePrivateData(slot, data); }
    void CommitData() override { _binding->CommitData(); }
    void DeletePrivateData(int slot) override { _binding->DeletePrivateData(slot); }
    void DeletePublicData(int slot) override { _binding->DeletePublicData(slot); }
    void FetchPublicDataForSlot(int slot) override { _binding->FetchPublicDataForSlot(slot); }
    void FetchPrivateDataForSlot(int slot) override { _binding->FetchPrivateDataForSlot(slot); }

    void LoginToGoogle() override { As<NuvoInterfaceAndroid>().LoginToGoogle(); }
    bool IsGoogleConnected() override { return As<NuvoInterfaceAndroid>().IsGoogleConnected(); }
    void LogOut(const std::string& id) override { As<NuvoInterfaceAndroid>().LogOut(id); }
    void ConfigureWith(const std::string& application, const std::string& key, bool isProduction) override {
        As<NuvoInterfaceiOS>().ConfigureWith(application, key, isProduction);
    }
    bool IsGameCenterConnected() override { return As<NuvoInterfaceiOS>().IsGameCenterConnected(); }

private:
    // Returns the binding as a `Face`, which is the interface for one kind of device. When the binding is for another
    // kind, returns an object whose functions all throw NotImplemented.
    template <class Face>
    Face& As() {
        static Face none;
        auto* face = dynamic_cast<Face*>(_binding);
        return face ? *face : none;
    }

    static inline NuvoInterface _none;
    NuvoInterface* _binding = &_none;
};

// The binding for iOS. It hands the plug-in's answers on to `NuvoLogin`, where they throw NotImplemented until the game
// can use them. It can't ask the plug-in for anything yet.
class NuvoLoginiOS : public NuvoInterface, public NuvoInterfaceiOS {
public:
    void OnLoginSuccess(const std::string& account, int code) override;
    void OnLoginCancelled(const std::string& account) override;
    void OnLoginError(const std::string& account, int code) override;
    void OnDataWrite(bool success) override;
    void OnDataRead(bool publicData, int slot, const std::string& player, const std::string& data, int status) override;
    void OnFriendDataRead(bool publicData, int slot, const std::vector<std::string>& data) override;
};

}  // namespace vexa
