/*
 * Turns the typed text into an accepted name, or hands the reason for refusing it to Refuse, which
 * shows it.
 */
#include "core/popups/NameEntry.h"

#include "core/popups/Deny.h"
#include "core/values/InputValidation.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/InputField.h"
#include "engine/ui/text/Text.h"

namespace vexa {

std::string NameEntry::ReadOrRefuse(InputField& field, Text& error) {
    const auto checked = InputValidation::ValidateInput(field.Value, InputValidation::characterLimit);
    std::string name = checked.sanitizedInput.value_or("");
    if (!name.empty()) return name;
    // The name is empty here, so OK means that no rule was broken but nothing was typed that could
    // serve as a name.
    const bool isBlank = checked.result == InputValidation::SanitizationResult::OK;
    Refuse(field, error,
           isBlank ? Localization::Translate("Popup/Name/Missing") : InputValidation::Explain(checked.result));
    return "";
}

void NameEntry::Refuse(InputField& field, Text& error, const std::string& reason) {
    error.Value = reason;
    field.Focus();  // so that the player can type another name at once
    // Passes no reason, since the error line already shows it: only sound and shake follow.
    Deny(field.Owner());
}

}  // namespace vexa
