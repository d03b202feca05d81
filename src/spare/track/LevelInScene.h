#pragma once

#include <string>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

// Turns a curve that was drawn in a scene into a track record.
class LevelInScene : public Component {
public:
    TrackData Data;
    std::string DataTemplate;  // the shipped track that the record starts from

    // Makes `Data` anew from the curve of the object "Track Path". Throws std::runtime_error without such a curve.
    void UpdateData();
    // Does the same, and returns the record as a text.
    std::string WriteLevel();

    static void Describe(auto& type) { type.Field("DataTemplate", &LevelInScene::DataTemplate); }
};

}  // namespace vexa
