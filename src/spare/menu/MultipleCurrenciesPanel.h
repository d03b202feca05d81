#pragma once

#include "player/record/UIUpdateManager.h"

namespace engine {
class Text;
}

namespace vexa {

// Shows coins and gems. New amounts appear at once, without counting up.
class MultipleCurrenciesPanel : public Component {
public:
    Ref<Text> inspSCValueText, inspHCValueText;

    void RefreshCurrencyDisplay();
    void OnMultipleCurrenciesIncreased(const MultipleCurrenciesIncreasedEvent& event) {
        Change(event.UpdatedCurrencies, 1);
    }
    void OnMultipleCurrenciesDecreased(const MultipleCurrenciesDecreasedEvent& event) {
        Change(event.UpdatedCurrencies, -1);
    }

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("inspSCValueText", &MultipleCurrenciesPanel::inspSCValueText);
        type.Field("inspHCValueText", &MultipleCurrenciesPanel::inspHCValueText);
    }

private:
    // Adds the amounts to what is shown, or takes them away.
    void Change(const std::vector<Currency>& currencies, int sign);

    int _scCache = 0, _hcCache = 0;  // the shown amounts of coins and of gems
};

}  // namespace vexa
