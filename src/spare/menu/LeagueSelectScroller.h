#pragma once

#include "core/UseEngine.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

struct RacingLeague;

// A row of cards, one for each league. Each card can be scrolled to the middle, even the first and the last one.
class LeagueSelectScroller : public Component {
public:
    using LeagueAction = std::function<void(const RacingLeague&)>;

    Ref<RecyclingList> List;
    float CardWidth = 284;
    LeagueAction OnSelectClick;
    LeagueAction OnUnlockClick;  // called instead for a league whose first crate the player hasn't opened yet

    // Sets OnSelectClick and OnUnlockClick. An empty function leaves the earlier action in place.
    void Initialize(LeagueAction onSelect, LeagueAction onUnlock);
    void SetItems(std::vector<const RacingLeague*> leagues);
    void AddItemsAt(int index, const std::vector<const RacingLeague*>& leagues);
    void RemoveItemFrom(int index, int count);
    void ClearScroller() { SetItems({}); }
    void ScrollToLeague(std::string_view id);

    static void Describe(auto& type) {
        type.Field("List", &LeagueSelectScroller::List);
        type.Field("CardWidth", &LeagueSelectScroller::CardWidth);
    }

private:
    void ShowLeague(Object& card, int index);

    std::vector<const RacingLeague*> _leagues;
};

}  // namespace vexa
