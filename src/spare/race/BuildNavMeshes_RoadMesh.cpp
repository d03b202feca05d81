/*
 * Searches the track's object tree by name and makes a navigation source of the first match. The
 * walk takes a parent before its children, so of two nested matches the outer one wins.
 */
#include "spare/race/BuildNavMeshes_RoadMesh.h"

#include <algorithm>
#include <cctype>

#include "track/build/Track.h"

namespace vexa {

static RegisterComponent<BuildNavMeshes_RoadMesh> registered("BuildNavMeshes_RoadMesh");

static void CollectNamed(const Object& object, const std::string& lowerCasePart, std::vector<const Object*>& found) {
    std::string name = object.Name;
    // Only the object's name is lowered, so a capital letter in StringInRoadMeshName would match
    // nothing.
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    if (name.find(lowerCasePart) != std::string::npos) found.push_back(&object);
    for (const Object* child : object.Children()) CollectNamed(*child, lowerCasePart, found);
}

std::vector<NavMesh::Source> BuildNavMeshes_RoadMesh::GetSources(Track& track) {
    std::vector<const Object*> roads;
    CollectNamed(track.Owner(), StringInRoadMeshName, roads);
    // Several matches are logged too, but the first is still used.
    if (roads.size() != 1) LogError("One road shape should exist under track prefab");
    if (roads.empty()) return {};
    return {CreateSource(*roads.front())};
}

}  // namespace vexa
