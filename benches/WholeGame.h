#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Files.h"

// Runs the game's own program to its end. The folder `player` holds the player's data. Returns the most memory that the
// program held at once, in megabytes.
double RunWholeGame(std::vector<std::string> options, const std::filesystem::path& player = engine::Files::Data());
