#pragma once

#include <string>

#include "track/build/GeneratorBase.h"

namespace vexa {

// Gives the cars of a race the theme's shading ramps, once they stand in the scene.
class ProcessCars : public GeneratorBase {
public:
    std::string DiffuseRamp, SpecularRamp;  // textures; either may be missing

    void Execute(Track&) override {}
    void MeetCars(Track& track) override;
    void ProcessCar(Object& car) const;
    void SetTextureProperty(Object& carRoot, const std::string& shaderPropertyName, const std::string& texture) const;

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("DiffuseRamp", &ProcessCars::DiffuseRamp);
        type.Field("SpecularRamp", &ProcessCars::SpecularRamp);
    }
};

}  // namespace vexa
