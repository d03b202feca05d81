#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class MakerEmblem;

// A new car drives onto the menu's stage and shows itself. A touch anywhere ends the show.
class ContainerShowcase : public Component {
public:
    Ref<Image> inspBG;
    Ref<Image> inspLeagueBG;
    Ref<MakerEmblem> inspManufactorerLogo;
    Ref<Image> inspRarityStars;
    Ref<Text> inspCarName;
    float Patience = 4;  // seconds until the show closes by itself

    void OnCreated() override;
    Routine Show(std::string carId);  // ends when the show is over
    // Ends the show, and puts the player's own car back onto the stage.
    void Close();

    static void Describe(auto& type) {
        type.Field("inspBG", &ContainerShowcase::inspBG);
        type.Field("inspLeagueBG", &ContainerShowcase::inspLeagueBG);
        type.Field("inspManufactorerLogo", &ContainerShowcase::inspManufactorerLogo);
        type.Field("inspRarityStars", &ContainerShowcase::inspRarityStars);
        type.Field("inspCarName", &ContainerShowcase::inspCarName);
        type.Field("Patience", &ContainerShowcase::Patience);
    }

private:
    bool _isClosed = true;
};

}  // namespace vexa
