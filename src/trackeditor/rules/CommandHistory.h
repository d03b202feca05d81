#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "track/build/Track.h"

namespace vexa {

// A step that can be undone and done again.
class ICommand {
public:
    virtual ~ICommand() = default;
    virtual void Execute() = 0;    // the first time, and for a redo
    virtual void Unexecute() = 0;  // for an undo
    virtual const std::string& Description() const = 0;
};

// A step that changes a track.
class CommandBase : public ICommand {
public:
    CommandBase(Track& track, std::string description) : _track(&track), _description(std::move(description)) {}

    const std::string& Description() const override { return _description; }
    // Called when the track was built anew in another scene: from then on, the step changes the new Track object.
    void MoveTo(Track& track) { _track = &track; }

protected:
    Ref<Track> _track;

private:
    std::string _description;
};

// Changes a track by its whole record, kept as it was before and after.
class CommandSetTrackData : public CommandBase {
public:
    using CommandBase::CommandBase;

    void SetOldData(const TrackData& track) { _oldData = WriteTrackData(track); }
    void SetNewData(const TrackData& track) { _newData = WriteTrackData(track); }

    void Execute() override { Load(_newData); }
    void Unexecute() override { Load(_oldData); }

private:
    void Load(const std::string& data);

    std::string _oldData, _newData;
};

class CommandDeleteObject : public CommandBase {
public:
    CommandDeleteObject(Track& track, ObjectOnTrackData object)
        : CommandBase(track, "Delete object"), _object(std::move(object)) {}

    void Execute() override {
        const auto& objects = _track->Data.TrackObjects;
        const auto found = std::ranges::find(objects, _object.InstanceId, &ObjectOnTrackData::InstanceId);
        _index = static_cast<std::size_t>(found - objects.begin());
        _track->RemoveObject(_object);
    }
    void Unexecute() override { _track->AddObject(_object, _index); }

private:
    ObjectOnTrackData _object;
    std::size_t _index = 0;  // the object's place among all objects
};

// The steps of the player's work on a track, for undo and redo.
class CommandHistory : public Component {
public:
    using Listener = std::function<void(CommandHistory&)>;

    bool Debugging = false;           // each step is written to the log
    int _commandHistoryLimit = 1000;  // when there are more steps, the next one clears them all first; 0: no limit
    std::vector<std::shared_ptr<CommandBase>> CommandList;  // the newest first, also those that were undone
    std::string UndoDescription, RedoDescription;           // of the next step; empty when there is none

    void ExecuteAndStoreCommand(std::shared_ptr<CommandBase> command);
    // Undo and Redo go `numCommands` steps, or as many as there are. A number below 1 counts as 1.
    void Undo(int numCommands);
    void Redo(int numCommands);
    // Takes steps off CommandList. StoreCommand, which calls it, sets _iCmdIndex afterwards.
    void RemoveCommands(int from, int count);
    void Clear();
    bool IsUndoAvailable() const;
    bool IsRedoAvailable() const { return _iCmdIndex > 0; }

    // The listener belongs to `owner`, and isn't called after the owner is destroyed.
    void AddCommandHistoryChangedListener(Component& owner, Listener listener);
    void RemoveCommandHistoryChangedListener(Component& owner);
    void AddCommandExecutedListener(std::function<void(CommandBase&)> listener);
    void FireCommandHistoryChanged();

    // The whole history, to go on with in another scene.
    struct Kept {
        std::vector<std::shared_ptr<CommandBase>> Commands;
        int Index = -1;  // _iCmdIndex
    };
    Kept Keep() const { return {CommandList, _iCmdIndex}; }
    void GoOnWith(Kept kept, Track& track);

    static void Describe(auto& type) { type.Field("Debugging", &CommandHistory::Debugging); }

private:
    struct Registered {
        Ref<Component> Owner;
        Listener Call;
    };
    void StoreCommand(std::shared_ptr<CommandBase> command);
    void UpdateDescriptions();

    // The index in CommandList of the step that the next Undo takes back. All steps before it in the list are undone
    // already. When every step is undone, the index is the size of the list. In an empty list it is -1.
    int _iCmdIndex = -1;
    std::vector<Registered> _onCommandHistoryChanged;
    std::vector<std::function<void(CommandBase&)>> _onCommandExecuted;
};

// Runs a change on the track's live record, stores it as one step and builds the track anew. A change that answers
// false has changed nothing: then there is no step.
bool ChangeTrack(Track& track, CommandHistory& history, const std::string& description,
                 const std::function<bool(TrackData&)>& change);

}  // namespace vexa
