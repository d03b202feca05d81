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

// A step that keeps the track's whole record as it was before the change, and as it was afterwards. To undo or redo the
// step, it loads one of the two.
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

    bool Debugging = false;  // each step is written to the log
    // When CommandList holds more steps than this, it is cleared before the next step is added. 0: no limit.
    int _commandHistoryLimit = 1000;
    // All steps, from the newest to the oldest. The first `_iCmdIndex` of them are undone.
    std::vector<std::shared_ptr<CommandBase>> CommandList;
    // The descriptions of the steps that Undo and Redo would take next; empty when there is none.
    std::string UndoDescription, RedoDescription;

    void ExecuteAndStoreCommand(std::shared_ptr<CommandBase> command);
    // Undo and Redo go `numCommands` steps, or as many as there are. A number below 1 counts as 1.
    void Undo(int numCommands);
    void Redo(int numCommands);
    // Takes `count` steps off CommandList, the first of them at the index `from`. Used by StoreCommand, which
    // sets _iCmdIndex afterwards.
    void RemoveCommands(int from, int count);
    void Clear();
    bool IsUndoAvailable() const;
    bool IsRedoAvailable() const;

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

// Calls `change` with the track's record, stores the change as one step, and builds the track anew. When `change`
// returns false, it has changed nothing: then ChangeTrack stores no step, and returns false, too.
bool ChangeTrack(Track& track, CommandHistory& history, const std::string& description,
                 const std::function<bool(TrackData&)>& change);

}  // namespace vexa
