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

// A long text that the player can scroll through, such as the terms of service.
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

// Opens a document, even while another popup is open. `name` is the name of a text file without its ending, such as
// "terms-of-service"; the file is looked for in the folder of the player's language, then in the English one. `title`
// is a term of Localization. Returns false when the document can't be shown.
bool ShowDocument(const std::string& name, std::string_view title);

}  // namespace vexa
