#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Files.h"

// Runs the game's own program to its end, for the player of that folder; answers the megabytes that it took.
double RunWholeGame(std::vector<std::string> options, const std::filesystem::path& player = engine::Files::Data());
