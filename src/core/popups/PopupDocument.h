#pragma once

#include "core/popups/PopUpManager.h"

namespace engine {
class ScrollView;
}

namespace vexa {

struct PopupDocumentContent : PopupBaseContent {
    std::string Title;
    std::string Writing;
};

// A long text to scroll through, as the terms of service are.
class PopupDocument : public PopupBase {
public:
    Ref<Text> Writing;
    Ref<ScrollView> Page;

    void Initialize(PopupBaseContent& content) override;

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Writing", &PopupDocument::Writing);
        type.Field("Page", &PopupDocument::Page);
    }
};

// Opens a document, also over another popup. `name` is a file beside the texts of the player's language, as in
// "terms-of-service", `title` a term of Localization. False when there is no such file.
bool ShowDocument(const std::string& name, std::string_view title);

}  // namespace vexa
