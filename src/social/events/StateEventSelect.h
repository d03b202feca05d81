#pragma once

#include "career/events/EventRaceManager.h"
#include "core/flow/StateWithView.h"
#include "engine/ui/text/Text.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

// The daily hot laps: one card for each event, also for those of earlier days whose reward waits.
class StateEventSelect : public StateFullView {
public:
    Ref<RecyclingList> EventSelectScroller;
    Ref<Text> Notice;
    Ref<Text> Car;  // the car that the player drives in all events

    void OnCreated() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        StateFullView::Describe(type);
        type.Field("EventSelectScroller", &StateEventSelect::EventSelectScroller);
        type.Field("Notice", &StateEventSelect::Notice);
        type.Field("Car", &StateEventSelect::Car);
    }

private:
    void SetItems();
    void OnEventButtonClicked(const std::shared_ptr<RaceEventData>& event);

    std::vector<std::shared_ptr<RaceEventData>> _events;
};

}  // namespace vexa
