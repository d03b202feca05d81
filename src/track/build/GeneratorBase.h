#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Track;
class TrackBuilder;

// What a track is built for: the editor, a race, or only to be looked at.
enum class ObjectMode { Edit, Play, Preview };

// One step of building a track. A theme lists its steps with their settings; each adds one kind of content.
class GeneratorBase : public Component {
public:
    ObjectMode CreateFor = ObjectMode::Edit;  // set anew for each build
    bool Enable = true;                       // false when the build shall skip the step
    bool Debugging = false;                   // true: Log writes

    virtual void Execute(Track& track) = 0;
    // Does what Execute does, spread over frames where it would take too long for one.
    virtual Routine ExecuteInSteps(Track& track);
    // False for a step that only races need. The editor leaves such steps out, so that a change is seen at once.
    virtual bool IsForEditor() const { return true; }
    // Called when the cars of a race stand on the finished track.
    virtual void MeetCars(Track&) {}
    // Takes away what the step built. Most steps have nothing to do here: when a track is built anew, everything below
    // its old root is deleted anyway.
    virtual void Clear(Track&) {}

    TrackBuilder* Builder();

    static void Describe(auto& type) {
        type.Field("Enable", &GeneratorBase::Enable);
        type.Field("Debugging", &GeneratorBase::Debugging);
    }

protected:
    void Log(std::string_view message) const;
    // Hangs the component's object below the track's root.
    static void Parent(Track& track, Component& component);

private:
    Ref<TrackBuilder> _builder;
};

}  // namespace vexa
