/*
 * Shows a long text in a popup: ShowDocument reads the file and translates the title, then hands
 * both to the manager as content, from which Initialize fills the widgets.
 */
#include "core/popups/PopupDocument.h"

#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/scene/Show.h"
#include "engine/ui/ScrollView.h"

namespace vexa {

static RegisterPopup<PopupDocument> registered("PopupDocument", "popups/document");

void PopupDocument::Initialize(PopupBaseContent& content) {
    const auto& document = ContentAs<PopupDocumentContent>(content);
    inspPopUpTitle->Value = document.Title;
    Writing->Value = document.Writing;
    Page->ScrollToTop();
}

bool ShowDocument(const std::string& name, std::string_view title) {
    const std::filesystem::path texts = Files::Content() / "texts";
    auto writing = Files::Read(texts / Localization::Language() / (name + ".txt"));
    // A missing translation is no failure yet: for "terms-of-service",
    // texts/en/terms-of-service.txt is tried next. The title is translated separately, so it may
    // be in another language than the text.
    if (!writing) writing = Files::Read(texts / "en" / (name + ".txt"));
    PopUpManager* manager = PopUpManager::Instance();
    if (!writing || !manager) {
        LogError("There is no document " + name + " to show");
        return false;
    }
    auto content = std::make_shared<PopupDocumentContent>();
    content->Title = Localization::Translate(title);
    content->Writing = std::move(*writing);
    return manager->Show<PopupDocument>(std::move(content), PopupPriority::Top);
}

// `--show document/terms-of-service` opens that text on an otherwise empty screen.
static RegisterShow shown("document", [](std::string_view name) {
    // ShowDocument gives up without a manager, so one has to be there first.
    Object::Create("Popups").Add<PopUpManager>();
    return ShowDocument(std::string(name), "Popup/Terms/Title");
});

}  // namespace vexa
