#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// A component of the sky's object. It tells SkyboxController which object that is.
class SkyboxContainer : public Component {
public:
    void OnCreated() override;
};

// Brings a scene its sky.
class SkyboxLoader : public Component {
public:
    std::string SkyboxPrefab;  // a template
    Ref<Object> SkyboxGO;      // the sky, made from it when the loader is created

    void OnCreated() override;

    static void Describe(auto& type) { type.Field("SkyboxPrefab", &SkyboxLoader::SkyboxPrefab); }
};

}  // namespace vexa
