/*
 * Feeds a recycling list with league cards and routes their clicks. Initialize gives the list its
 * padding and its Bind callback, through which ShowLeague fills a card from _leagues by index.
 * Methods that change the leagues update _leagues first and the list second, so a card bound
 * during the list's call finds the new entry.
 */
#include "spare/menu/LeagueSelectScroller.h"

#include <algorithm>

#include "career/Leagues.h"
#include "engine/ui/RecyclingList.h"
#include "menu/career/UILeagueItem.h"

namespace vexa {

static const RegisterComponent<LeagueSelectScroller> registered("LeagueSelectScroller");

void LeagueSelectScroller::Initialize(LeagueAction onSelect, LeagueAction onUnlock) {
    if (onSelect) OnSelectClick = std::move(onSelect);
    if (onUnlock) OnUnlockClick = std::move(onUnlock);
    // Beside the first and the last card there is room, so that they can stand in the middle, too.
    const float beside = std::max(0.0f, (List->Owner().Get<Rect>()->ActualSize().X - CardWidth) / 2);
    // With a list 1000 wide and cards of 284 this is (1000 - 284) / 2 = 358; a list narrower than
    // a card gets 0.
    List->Padding.Left = List->Padding.Right = beside;
    List->Bind = [this](Object& card, int index) { ShowLeague(card, index); };
}

void LeagueSelectScroller::ShowLeague(Object& card, int index) {
    const RacingLeague& league = *_leagues[static_cast<std::size_t>(index)];
    // The click captures the league itself, not its index, so it stays right after cards are added
    // or removed.
    card.Get<UILeagueItem>()->SetLeagueInfo(league, [this, &league] {
        // Asked at the click, not when the card is filled, so a crate opened since then counts.
        const bool kitWaits = Leagues::HasKit(league);  // the crate that the player gets when the league opens
        const LeagueAction& action = kitWaits ? OnUnlockClick : OnSelectClick;
        if (action) action(league);
    });
}

void LeagueSelectScroller::SetItems(std::vector<const RacingLeague*> leagues) {
    _leagues = std::move(leagues);
    List->Reset(static_cast<int>(_leagues.size()));
}

void LeagueSelectScroller::AddItemsAt(int index, const std::vector<const RacingLeague*>& leagues) {
    _leagues.insert(_leagues.begin() + index, leagues.begin(), leagues.end());
    List->Insert(index, static_cast<int>(leagues.size()));
}

void LeagueSelectScroller::RemoveItemFrom(int index, int count) {
    // index + count must not exceed the number of leagues.
    _leagues.erase(_leagues.begin() + index, _leagues.begin() + index + count);
    List->Remove(index, count);
}

void LeagueSelectScroller::ScrollToLeague(std::string_view id) {
    constexpr float Duration = 0.6f, Middle = 0.5f;
    const auto found = std::ranges::find(_leagues, id, &RacingLeague::Id);
    if (found == _leagues.end()) return;
    const int card = static_cast<int>(found - _leagues.begin());
    List->SmoothScrollTo(card, Duration, /*viewPart=*/Middle, /*itemPart=*/Middle);
}

}  // namespace vexa
