#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

// Beside a button of the main screen: opens a page over it.
class OpensPage : public Component {
public:
    Ref<StateBase> Page;

    void Open();

    static void Describe(auto& type) { type.Field("Page", &OpensPage::Page); }
};

}  // namespace vexa
