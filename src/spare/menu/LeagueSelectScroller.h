#pragma once

#include "core/UseEngine.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

struct RacingLeague;

// The cards of leagues side by side; each can stand in the middle, the first and the last one too.
class LeagueSelectScroller : public Component {
public:
    using LeagueAction = std::function<void(const RacingLeague&)>;

    Ref<RecyclingList> List;
    float CardWidth = 284;
    LeagueAction OnSelectClick;
    LeagueAction OnUnlockClick;  // for a league whose first crate waits

    // An action that isn't given stays as it was.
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
