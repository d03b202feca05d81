/*
 * Keeps its own copy of the two displayed amounts and moves it along with currency events.
 * OnEnabled takes a fresh start from UIUpdateManager and listens; each event then goes through
 * Change, which alters the copy and rewrites both texts.
 */
#include "spare/menu/MultipleCurrenciesPanel.h"

#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterComponent<MultipleCurrenciesPanel> registered("MultipleCurrenciesPanel");

void MultipleCurrenciesPanel::OnEnabled() {
    UIUpdateManager& shown = UIUpdateManager::Instance();
    _scCache = shown.CurrentDisplayedSoftCurrency();
    _hcCache = shown.CurrentDisplayedHardCurrency();
    RefreshCurrencyDisplay();
    // Listens once, however often this is called.
    shown.UpdateEvents().AddListener(this, &MultipleCurrenciesPanel::OnMultipleCurrenciesIncreased);
    shown.UpdateEvents().AddListener(this, &MultipleCurrenciesPanel::OnMultipleCurrenciesDecreased);
}

void MultipleCurrenciesPanel::RefreshCurrencyDisplay() {
    inspSCValueText->Value = ToMoneyFormat(_scCache) + TextIcons::Coin;
    inspHCValueText->Value = ToMoneyFormat(_hcCache) + TextIcons::Gem;
}

void MultipleCurrenciesPanel::Change(const std::vector<Currency>& currencies, int sign) {
    for (const Currency& currency : currencies) {
        // With 500 coins shown, a decrease of 120 gives 500 + -1 * 120 = 380. Several entries of
        // one currency add up, and other currencies change nothing.
        if (currency.Id == Gval::CURRENCY_SOFT) _scCache += sign * currency.Amount;
        if (currency.Id == Gval::CURRENCY_HARD) _hcCache += sign * currency.Amount;
    }
    RefreshCurrencyDisplay();
}

}  // namespace vexa
