#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/InputField.h"

namespace vexa {

// What founder and leader write about their team: name, description, emblem and the trophies needed to join.
class TeamForm : public Component {
public:
    static constexpr std::size_t ShortestName = 3;

    Ref<InputField> inspTeamNameInputField, inspTeamDescField;
    Ref<Image> inspEmblemPreview;
    Ref<Text> inspRequiredTrophies;
    Signal<> Changed;

    void Set(const std::string& name, const std::string& description, const std::string& emblem, int trophies);
    // The name without needless spaces. When it can't be used, a popup says why, and the answer is empty.
    std::string CheckedName();
    std::string Emblem() const;
    int RequiredTrophies() const { return _selectedTrophyReq; }

    void OnCreated() override;
    void OnPreviousEmblemClick() { StepEmblem(-1); }
    void OnNextEmblemClick() { StepEmblem(1); }
    void LessTrophies();
    void MoreTrophies();

    static void Describe(auto& type) {
        type.Field("inspTeamNameInputField", &TeamForm::inspTeamNameInputField);
        type.Field("inspTeamDescField", &TeamForm::inspTeamDescField);
        type.Field("inspEmblemPreview", &TeamForm::inspEmblemPreview);
        type.Field("inspRequiredTrophies", &TeamForm::inspRequiredTrophies);
    }

private:
    void StepEmblem(int step);
    void StepTrophies(int step);
    void ShowChoices();

    int _emblemIndex = 0;
    int _selectedTrophyReq = 0;
};

}  // namespace vexa
