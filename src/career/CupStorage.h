#pragma once

#include <stdexcept>
#include <string>

#include "backend/AES.h"
#include "core/UseEngine.h"
#include "engine/base/Preferences.h"
#include "engine/base/text/Describe.h"

namespace vexa {

// Keeps values, such as cups, on the device. They are enciphered, so that nobody changes them by hand.
struct CupStorage {
    static inline const std::string CupPassphrase = "DUSTTRAILS";

    // Throws a std::exception when the text can't be read.
    template <class T>
    static T Read(const char* key) {
        const ParsedJson text = ParseJson(AES::Decrypt(Preferences::GetString(key), CupPassphrase));
        if (!text) throw std::runtime_error(text.Error);
        return FromJson<T>(text.Value);
    }
    static void Write(const char* key, const Json& value) {
        Preferences::Set(key, AES::Encrypt(value.Text(), CupPassphrase));
    }
};

}  // namespace vexa
