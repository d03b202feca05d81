#pragma once

#include "core/popups/PopupBase.h"
#include "protocol/ServiceRecords.h"

namespace engine {
class RecyclingList;
class Text;
}  // namespace engine

namespace vexa {

// The board of the device's game service: the players with the most trophies of all time.
class PopupLeaderboards : public PopupBase {
public:
    Ref<RecyclingList> List;
    Ref<Text> Notice;

    void OnCreated() override;
    void Initialize(PopupBaseContent& content) override;

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("List", &PopupLeaderboards::List);
        type.Field("Notice", &PopupLeaderboards::Notice);
    }

private:
    void Show(std::vector<TrophyScoreDTO> scores);

    std::vector<TrophyScoreDTO> _scores;
};

// Opens the board over the current popup, which comes back afterwards.
void ShowLeaderboards();

}  // namespace vexa
