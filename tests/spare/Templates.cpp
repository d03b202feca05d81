/*
 * Runs CheckTemplate on each .json file below src/spare and adds a failure for each problem, so
 * one bad template doesn't hide the next.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/scene/TemplateCheck.h"

namespace engine {

TEST(SpareTemplates, NameOnlyWhatExists) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src/spare")) {
        if (entry.path().extension() != ".json") continue;
        for (const std::string& problem : CheckTemplate(Files::ReadJson(entry.path()), entry.path().stem().string()))
            ADD_FAILURE() << problem;
    }
}

}  // namespace engine
