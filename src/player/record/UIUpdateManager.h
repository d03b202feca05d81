#pragma once

#include <optional>

#include "core/flow/EventManager.h"
#include "player/record/Wallet.h"

namespace vexa {

// The counters of a screen follow the true amounts with a delay. Each of these events tells a screen to move a counter
// on.
struct UIUpdateEvent : GameEvent {};

struct CurrencyIncreasedEvent : UIUpdateEvent {
    std::string Id;
    int NewTrueAmount = 0;           // to which the counter moves
    int ChangedAmount = 0;           // by how much it moves
    int CurrentDisplayedAmount = 0;  // from which it moves
    bool Explosion = false;          // icons burst out where the player touched, and fly to the counter
    CurrencyIncreasedEvent(std::string id, int currentAmount, int newAmount, bool explosion);
};

struct CurrencyDecreasedEvent : UIUpdateEvent {
    std::string Id;
    int NewTrueAmount = 0;           // to which the counter moves
    int ChangedAmount = 0;           // by how much it moves; not negative
    int CurrentDisplayedAmount = 0;  // from which it moves
    CurrencyDecreasedEvent(std::string id, int currentAmount, int newAmount);
};

struct MultipleCurrenciesIncreasedEvent : UIUpdateEvent {
    std::vector<Currency> UpdatedCurrencies;  // each with the amount that was gained
};

struct MultipleCurrenciesDecreasedEvent : UIUpdateEvent {
    std::vector<Currency> UpdatedCurrencies;  // each with the amount that was lost
};

struct LootChestGainedEvent : UIUpdateEvent {
    LootChestData Chest;
};

struct CareerTrophyUpdateEvent : UIUpdateEvent {
    int NewTrueAmount = 0;  // to which the counter moves
    int CurrentAmount = 0;  // from which it moves
    int ChangedAmount = 0;  // by how much it moves; negative for a loss
    CareerTrophyUpdateEvent(int currentAmount, int newAmount);
};

struct ExperienceUpdateEvent : UIUpdateEvent {
    int CurrentExp = 0;  // all of the player's experience, with the gain
    float ProgressToNextLvl = 0;
    int CurrentLvl = 0;
    int PreviousLvl = 0;
    bool LeveledUp = false;
    ExperienceUpdateEvent(int exp, int level, float progress, bool leveledUp, int levelsGained);
};

struct PlayerExpData {
    int Exp = 0;
    int Level = 0;
    float LvlProgress = 0;
    bool LeveledUp = false;
};

// Keeps the amounts that the screens show, which may lag behind the true ones. Gains that come while no screen listens
// have to wait. A screen asks for them when it opens.
class UIUpdateManager : public Component {
public:
    // Made on first use; it outlives scenes.
    static UIUpdateManager& Instance();
    EventManager& UpdateEvents();

    int CurrentDisplayedSoftCurrency();
    int CurrentDisplayedHardCurrency();
    int CurrentDisplayedEventTicketCurrency();
    int CurrentDisplayedTrophies();
    std::vector<LootChestData>& CurrentDisplayedChests();
    PlayerExpData CurrentDisplayedExp();

    // Shows everything as it truly is; no gain waits any more.
    void Initialize();
    void ClearListerners();

    // Called before the player is shown what he has won. From then on, gains of currencies wait, even if a screen
    // listens. CheckForAllUpdates ends this, and sends the events of these gains, with `thenBursts` as their
    // `Explosion`.
    void HoldCurrencies(bool thenBursts = false) {
        _holdsCurrencies = true;
        _heldGainsExplode = thenBursts;
    }
    void AddCurrencyIncreaseUpdate(std::string_view id, int amount, bool explosion);
    void AddCurrencyDecreaseUpdate(std::string_view id, int amount);
    void AddTrophiesUpdate(int gained);
    // `newExp` is all of the player's experience, with the gain.
    void AddExperienceUpdate(int newExp, int level, float progress, bool leveled, int levelsGained);

    // Called by a screen that shows currencies and trophies. The screen gets the events of all such gains that have
    // waited.
    void CheckForAllUpdates();
    // Called by a screen that shows the player's experience. The screen gets the event of a gain that has waited.
    void CheckExperienceUpdates();

private:
    struct Shown {
        std::optional<int> Amount;  // none until a screen asks for it
        int Waiting = 0;            // gained, not yet shown
    };
    Shown* Find(std::string_view id);  // null for a currency that no counter shows
    int ShownAmount(std::string_view id);
    void TellWaitingGains(std::string_view id);
    void TellWaitingTrophies();

    bool _holdsCurrencies = false;   // true from HoldCurrencies to CheckForAllUpdates
    bool _heldGainsExplode = false;  // the `thenBursts` of HoldCurrencies
    Shown _softCurrency, _hardCurrency, _eventTickets, _trophies;
    std::optional<PlayerExpData> _exp;         // the experience that is shown; none until a screen asks for it
    std::optional<PlayerExpData> _expWaiting;  // what is to be shown when a screen listens; none when nothing waits
};

}  // namespace vexa
