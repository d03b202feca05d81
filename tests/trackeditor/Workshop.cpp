/*
 * Edits a track in code, so that tests can draw roads and change them without the editor's screen.
 * The constructor builds a track in edit mode, with a grid, a history and the rules for new cells.
 * Changes to the road go through ChangeTrack, together with that history and a name. Extend by
 * columns and rows asks the rules first, whereas Extend to a node trusts its caller to have done
 * so. Draw, DrawLoop and EditAtRandom build on these steps.
 */
#include "tests/trackeditor/Workshop.h"

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "track/build/TrackObjectGenerator.h"
#include "track/land/ThemeManager.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentEdits.h"

namespace vexa {

Workshop::Workshop() {
    Application::SetHeadless(true);
    TrackData record;
    FromJson(Files::ReadJson(Files::Content() / "trackeditor/new-track.json"), record);
    record.SetThemeId("desertvalley");
    _track = Track::CreateTrack(
        record, *ThemeManager::Instance().InstantiateBuilderByThemeId("desertvalley", ObjectMode::Edit));
    // Cells are 60 apart, so a road that goes three columns to the side ends up at x = 180.
    _track->TrackGrid = std::make_shared<GridGraph>(21, 21, 60.0f);
    Object& tools = Object::Create("Tools");
    _history = &tools.Add<CommandHistory>();
    _rules = &tools.Add<SegmentConstraints>();
    _rules->AllowedAngles = {0, 45, 90};
}

// Looked up afresh at each call, because every edit can move the road's end. The track needs at
// least one segment.
GridNode& Workshop::End() { return Grid().Nearest(_track->TrackSegments().back().GridPosition); }

std::string Workshop::Fault() {
    return RoadRules::FindFault(_track->Data,
                                *_track->TrackBuilder->Owner().GetInChildren<TrackPathGenerator2>(InactiveToo));
}

void Workshop::Extend(const GridNode& node) {
    ChangeTrack(*_track, *_history, "Add segment", [&](TrackData& data) {
        KeepObjectsInPlace(*_track, [&] { RoadRules::Extend(data, node.Position); });
        return true;
    });
}

bool Workshop::Extend(int columns, int rows) {
    GridNode& end = End();
    GridNode* node = Grid().At(end.Column + columns, end.Row + rows);
    // The rules must accept the node before it is dereferenced below.
    if (!_rules->IsAddNodeValid(*_track, &end, node)) return false;
    Extend(*node);
    return true;
}

// Stops at the first step that the rules forbid. The steps before it stay on the track.
bool Workshop::Draw(std::string_view way) {
    // The keys of a number pad are 1 2 3 in the lowest row, 4 5 6 above it, and 7 8 9 at the top.
    return std::ranges::all_of(way, [this](char key) {
        // For example, '9' gives column 2 and row 2, which is a step of (1, 1), and '4' gives a
        // step of (-1, 0). Only the digits 1 to 9 fit this sum, and '5' stays on the same cell.
        const int column = (key - '1') % 3, row = (key - '1') / 3;
        return Extend(column - 1, row - 1);
    });
}

void Workshop::Shorten() {
    ChangeTrack(*_track, *_history, "Remove segment", [&](TrackData& data) {
        KeepObjectsInPlace(*_track, [&] { RoadRules::Shorten(data); });
        return true;
    });
}

std::string Workshop::EditAtRandom(Random& random) {
    const SegmentEdits edits(*_track);
    const auto& segments = _track->TrackSegments();
    // Both picks can be the same segment.
    const std::vector<std::string> ids{random.Pick(segments).Id, random.Pick(segments).Id};
    // Returns the name even when the edit itself reports false.
    const auto change = [&](const char* name, const std::function<bool()>& made) {
        ChangeTrack(*_track, *_history, name, [&](TrackData&) { return made(); });
        return std::string(name);
    };
    switch (random.Range(0, 14)) {
        case 0:
            // Shorten has no lower limit of its own here, so the check comes first.
            if (segments.size() <= RoadRules::FewestSegments) return "nothing";
            Shorten();
            return "shorten";
        case 1:
            return change("lift", [&] { return edits.ChangeElevationBy(ids, RoadRules::LiftStep); });
        case 2:
            return change("lower", [&] { return edits.ChangeElevationBy(ids, -RoadRules::LiftStep); });
        case 3:
            return change("bank", [&] { return edits.SetTwist(ids, 1); });
        case 4:
            return change("level", [&] { return edits.SetTwist(ids, 0); });
        case 5:
            // Only the end of the road can be deleted: the last segment goes, and the random one mostly stays.
            return change("delete", [&] { return edits.Delete({segments.back().Id, ids.front()}); });
        case 6:
            return change("open", [&] { return edits.SetClosed(false); });
        case 7:
            return change("element", [&] { return edits.SetElement(ids, "ice"); });
        case 8: {
            const auto blocks = edits.GetAvailableBlockSources(ids.front());
            if (blocks.empty()) return "nothing";
            return change("block", [&] {
                _track->GetTrackSegmentById(ids.front())->SetBlockTypeId(blocks.front()->TypeId);
                return true;
            });
        }
        // Several numbers end up here, so the road is extended more often than any other single
        // edit is tried.
        default: {
            const std::vector<GridNode*> allowed = _rules->GetAllowedNodes(*_track, End());
            if (allowed.empty()) return "nothing";
            Extend(*random.Pick(allowed));
            return "extend";
        }
    }
}

bool Workshop::DrawLoop(Random& random, int steps) {
    const Vector3 home = _track->TrackSegments().front().GridPosition;
    // With 10 steps, up to 10 cells are random and up to 40 more lead home. The loop ends early
    // once the road closes.
    for (int i = 0; i < steps * 5 && !_track->Closed(); ++i) {
        std::vector<GridNode*> allowed = _rules->GetAllowedNodes(*_track, End());
        if (allowed.empty()) return false;
        const auto fromHome = [&](const GridNode* node) { return Distance(node->Position, home); };
        // On the way home, takes the allowed cell nearest to the first segment. The list can't be
        // empty at this point.
        Extend(i < steps ? *random.Pick(allowed) : **std::ranges::min_element(allowed, {}, fromHome));
    }
    return _track->Closed();
}

}  // namespace vexa
