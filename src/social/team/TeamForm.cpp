/*
 * Holds what the player picks for a team: both texts stay in their input fields, the emblem is an
 * index into the catalog's list, and the trophies are a plain number. Set loads all four, the
 * buttons then step emblem or trophies, and ShowChoices puts these two on the screen and fires
 * Changed. CheckedName does more than read: it either writes the cleaned name back into its field
 * or opens a popup.
 */
#include "social/team/TeamForm.h"

#include <algorithm>

#include "core/popups/PopupNotification.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/InputValidation.h"
#include "engine/base/Localization.h"
#include "engine/base/text/Utf8.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "social/list/TeamRules.h"

namespace vexa {

static const RegisterComponent<TeamForm> registered("TeamForm");
static const RegisterCall<&TeamForm::OnPreviousEmblemClick> previous("TeamForm.PreviousEmblem");
static const RegisterCall<&TeamForm::OnNextEmblemClick> next("TeamForm.NextEmblem");
static const RegisterCall<&TeamForm::LessTrophies> less("TeamForm.LessTrophies");
static const RegisterCall<&TeamForm::MoreTrophies> more("TeamForm.MoreTrophies");

static constexpr int TrophyStep = 100;

static const std::vector<std::string>& Emblems() { return MasterCatalog::SpriteCatalog().TeamEmblems; }

void TeamForm::OnCreated() {
    // Typing in either field thus fires the same signal as a step of emblem or trophies.
    for (const Ref<InputField>& field : {inspTeamNameInputField, inspTeamDescField})
        field->Changed.Add([this](const std::string&) { Changed(); });
}

void TeamForm::Set(const std::string& name, const std::string& description, const std::string& emblem, int trophies) {
    // ShowChoices tells of all changes at once.
    inspTeamNameInputField->Set(name, /*tell=*/false);
    inspTeamDescField->Set(description, /*tell=*/false);
    // A negative index becomes 0, the first emblem, because Emblem uses the index unchecked.
    _emblemIndex = std::max(0, MasterCatalog::SpriteCatalog().GetTeamEmblemIndex(emblem));
    _selectedTrophyReq = trophies;
    ShowChoices();
}

std::string TeamForm::Emblem() const { return Emblems()[static_cast<std::size_t>(_emblemIndex)]; }

void TeamForm::ShowChoices() {
    inspEmblemPreview->Sprite = Emblem();
    inspRequiredTrophies->Value = ToTrophiesFormat(_selectedTrophyReq);
    Changed();
}

void TeamForm::StepEmblem(int step) {
    const int count = static_cast<int>(Emblems().size());
    // In C++ the remainder of a negative number is negative, so count is added first. With 5
    // emblems, a step back from 0 gives (0 - 1 + 5) % 5 = 4, and a step on from 4 gives 10 % 5 =
    // 0.
    _emblemIndex = (_emblemIndex + step + count) % count;
    ShowChoices();
}

void TeamForm::LessTrophies() { StepTrophies(-TrophyStep); }
void TeamForm::MoreTrophies() { StepTrophies(TrophyStep); }

void TeamForm::StepTrophies(int step) {
    // A step that would end below zero is dropped, not shortened: 250 goes to 150, then 50, and
    // stays there. At the upper end the step is shortened to the limit instead.
    if (_selectedTrophyReq + step < 0) return;
    _selectedTrophyReq = std::min(_selectedTrophyReq + step, HighestTrophyRequirement());
    ShowChoices();
}

std::string TeamForm::CheckedName() {
    using enum InputValidation::SanitizationResult;
    const auto checked =
        InputValidation::ValidateInput(inspTeamNameInputField->Value, inspTeamNameInputField->CharacterLimit);
    std::string name = checked.sanitizedInput.value_or("");
    // A name can pass the validation and still be too short. The result is OK then, and by this
    // the popup's text tells the two cases apart.
    if (checked.result == OK && CountCharacters(name) >= ShortestName) {
        inspTeamNameInputField->Set(name, /*tell=*/false);
        return name;
    }
    PopupNotificationContent error;
    error.Type = PopupNotifications::Error;
    error.Message = checked.result == OK ? Localization::Translate("Popup/Name/Too Short")
                                         : InputValidation::Explain(checked.result);
    ShowPopupNotification(std::move(error));
    return "";
}

}  // namespace vexa
