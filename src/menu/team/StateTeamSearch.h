#pragma once

#include "engine/ui/text/InputField.h"
#include "menu/team/StateTeamViewBase.h"
#include "social/list/UIListScroller.h"

namespace vexa {

// Finds teams by a part of their name.
class StateTeamSearch : public StateTeamViewBase {
public:
    Ref<UIListScroller> inspTeamSearchScroller;
    Ref<InputField> inspTeamSearchInputField;
    Ref<Text> inspNoResultsLabel;

    void OnCreated() override;
    void OnStateActivated() override;
    void EndState() override;
    void OnSearchButtonClicked();

    static void Describe(auto& type) {
        StateTeamViewBase::Describe(type);
        type.Field("inspTeamSearchScroller", &StateTeamSearch::inspTeamSearchScroller);
        type.Field("inspTeamSearchInputField", &StateTeamSearch::inspTeamSearchInputField);
        type.Field("inspNoResultsLabel", &StateTeamSearch::inspNoResultsLabel);
    }

private:
    int _search = 0;  // the search that is waited for; answers to others are ignored
};

}  // namespace vexa
