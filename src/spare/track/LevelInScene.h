#pragma once

#include <string>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

// Turns a curve that was drawn in a scene into a track record.
class LevelInScene : public Component {
public:
    TrackData Data;
    std::string DataTemplate;  // the shipped track that the record starts from

    // Throws std::runtime_error without an object "Track Path" that holds a curve.
    void UpdateData();
    std::string WriteLevel();

    static void Describe(auto& type) { type.Field("DataTemplate", &LevelInScene::DataTemplate); }
};

}  // namespace vexa
