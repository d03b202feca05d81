#pragma once

#include "core/widgets/BackKey.h"

namespace vexa {

// A page that covers the menu. While it is open, the back key closes it and does nothing else.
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
