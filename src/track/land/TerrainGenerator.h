#pragma once

#include <string>
#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/land/Ground.h"
#include "track/land/LandCells.h"

namespace vexa {

class LandPaint;

// Lays the land around the road, out to the mountains that close the view. The land has finer cells near the road.
class TerrainGenerator : public GeneratorBase {
public:
    vexa::Relief Relief;
    float Margin = 900;  // metres of land outside the track
    // All colours are names in the theme's palette.
    std::vector<std::string> Colors;        // of level ground, in patches
    std::vector<std::string> RockColors;    // of slopes, one layer above the other
    std::vector<std::string> ThrownColors;  // of the clods or the dust behind tyres
    float RockLayer = 12;                   // metres of height for each of the RockColors
    std::string HighColor, ShoreColor, WaterColor;
    std::string WaterMaterial = "track-water";
    std::string VergeColor;  // of level ground beside a road
    float HighFrom = 1000;   // metres above the track from which level ground takes HighColor
    float PatchSize = 70;    // metres across a patch of one of the Colors

    void Execute(Track& track) override;
    bool IsForEditor() const override { return false; }

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("Relief", &TerrainGenerator::Relief);
        type.Field("Margin", &TerrainGenerator::Margin);
        type.Field("Colors", &TerrainGenerator::Colors);
        type.Field("RockColors", &TerrainGenerator::RockColors);
        type.Field("ThrownColors", &TerrainGenerator::ThrownColors);
        type.Field("RockLayer", &TerrainGenerator::RockLayer);
        type.Field("HighColor", &TerrainGenerator::HighColor);
        type.Field("ShoreColor", &TerrainGenerator::ShoreColor);
        type.Field("WaterColor", &TerrainGenerator::WaterColor);
        type.Field("WaterMaterial", &TerrainGenerator::WaterMaterial);
        type.Field("VergeColor", &TerrainGenerator::VergeColor);
        type.Field("HighFrom", &TerrainGenerator::HighFrom);
        type.Field("PatchSize", &TerrainGenerator::PatchSize);
    }

private:
    void AddTile(const Track& track, vexa::Ground& ground, LandCells& cells, const std::vector<LandCells::Cell>& tile,
                 const LandPaint& paint) const;
    void AddWater(const Track& track, const vexa::Ground& ground, LandCells& cells, float height) const;
};

}  // namespace vexa
