#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

// Opens a page over the main screen. It stands on the object of a button, which calls Open when it is pressed.
class OpensPage : public Component {
public:
    Ref<StateBase> Page;

    void Open();

    static void Describe(auto& type) { type.Field("Page", &OpensPage::Page); }
};

}  // namespace vexa
