#pragma once

#include "core/widgets/BackKey.h"

namespace vexa {

// A page that covers the menu. The back key closes the page.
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
