#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

// Stands beside a Button component, whose touch opens a page over the main screen.
class OpensPage : public Component {
public:
    Ref<StateBase> Page;

    void Open();

    static void Describe(auto& type) { type.Field("Page", &OpensPage::Page); }
};

}  // namespace vexa
