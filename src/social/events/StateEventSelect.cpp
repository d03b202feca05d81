/*
 * Runs the page on which the player picks a daily event: it holds a list of the available events
 * and lets a recycling list show each one as a card. SetItems fetches the events and refills the
 * cards; it runs when the page opens, when a child page ends, when the calendar reports a change
 * and after a card is pressed. A press comes back from the card with its event, which leads to a
 * claimed reward or to a race.
 */
#include "social/events/StateEventSelect.h"

#include <algorithm>

#include "engine/base/Localization.h"
#include "engine/ui/RecyclingList.h"
#include "garage/RacePower.h"
#include "player/record/PlayerData.h"
#include "social/events/ClaimEventPlace.h"
#include "social/events/EventCalendar.h"
#include "social/events/UIEventSelectItem.h"

namespace vexa {

static const RegisterComponent<StateEventSelect> registered("StateEventSelect");

static constexpr float CardWidth = 356;

void StateEventSelect::OnCreated() {
    StateFullView::OnCreated();
    EventSelectScroller->Bind = [this](Object& card, int index) {
        card.Get<UIEventSelectItem>()->OnCreation(_events[static_cast<std::size_t>(index)],
                                                  [this](const auto& event) { OnEventButtonClicked(event); });
    };
    // A change that comes while the page isn't active is passed over, as SetItems runs again when
    // the page is activated or a child page ends.
    EventCalendar::OnChanged.Add(this, [this] {
        if (State == StateActive) SetItems();
    });
}

void StateEventSelect::OnStateActivated() {
    StateFullView::OnStateActivated();
    SetItems();
    if (EventCalendar* calendar = EventCalendar::Instance()) calendar->Load();
}

void StateEventSelect::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    SetItems();
}

void StateEventSelect::SetItems() {
    // The events must be replaced before the list is reset below, since Bind looks them up by
    // index.
    _events = EventRaceManager::Instance().AvailableDailyEvents();
    Notice->Owner().SetActive(_events.empty());
    Notice->Value = Localization::Translate("Events/Daily/None");
    const auto activeCar = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;
    Car->Owner().Parent()->SetActive(activeCar && !_events.empty());
    if (activeCar)
        Car->Value = Localization::Translate("Events/Daily/Car", activeCar->BaseData()->Name()) + "  ·  " +
                     PowerText(*activeCar, PlayerData::Self->PlayerBuilds.PowerOf(activeCar));
    // Cards that don't fill the list stand in its middle.
    RecyclingList& list = *EventSelectScroller;
    const auto count = static_cast<float>(_events.size());
    // Three cards with a spacing of 20 take 3 * 356 + 2 * 20 = 1108. In a list 1500 wide, that
    // leaves (1500 - 1108) / 2 = 196 on each side. Cards wider than the list get the smallest
    // padding, 24.
    const float width = count * CardWidth + (count - 1) * list.Spacing.X;
    list.Padding.Left = list.Padding.Right = std::max(24.0f, (list.Owner().Get<Rect>()->Width() - width) / 2);
    constexpr bool keepPosition = true;
    list.Reset(static_cast<int>(_events.size()), keepPosition);
}

void StateEventSelect::OnEventButtonClicked(const std::shared_ptr<RaceEventData>& event) {
    if (State != StateActive) return;
    if (event->EventState == EventState::Reward)
        ClaimEventPlace(event->EventRewardData->MessageId);
    else
        EventRaceManager::Instance().StartEventRace(event);
    // The card has switched off its button, so that it is pressed only once. If no race began and no reward came, the
    // button must work again: filling the cards anew switches it on.
    SetItems();
}

}  // namespace vexa
