#pragma once

#include "core/widgets/BackKey.h"

namespace vexa {

// Covers the menu until it is closed, by the back key too.
class DeveloperPage : public Component {
public:
    virtual void Close() { Owner().SetActive(false); }

    void OnEnabled() override { BackKey::LeaveTo(*this); }
    void OnFrame() override {
        if (!BackKey::WentDown(this)) return;
        BackKey::Take();
        Close();
    }
};

}  // namespace vexa
