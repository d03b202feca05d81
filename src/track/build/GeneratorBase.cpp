#include "track/build/GeneratorBase.h"

#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

TrackBuilder* GeneratorBase::Builder() {
    if (!_builder) _builder = Owner().GetInParents<TrackBuilder>();
    return _builder;
}

// Most generators do all their work in one frame. A generator that takes too long for that overrides this function.
Routine GeneratorBase::ExecuteInSteps(Track& track) {
    Execute(track);
    co_return;
}

void GeneratorBase::Log(std::string_view message) const {
    if (Debugging) engine::Log(Name() + ": " + std::string(message));
}

void GeneratorBase::Parent(Track& track, Component& component) { component.Owner().SetParent(track.RootObject); }

}  // namespace vexa
