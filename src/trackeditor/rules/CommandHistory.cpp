#include "trackeditor/rules/CommandHistory.h"

#include <algorithm>

// A command is a step of the player's work on a track. CommandList holds all steps, the newest first. Steps that were
// undone stay at the front of the list, so that they can be done again. `_iCmdIndex` is how many steps were undone. So
// it is also the index of the step that the next undo takes back. Only in an empty list it is -1.
namespace vexa {

static RegisterComponent<CommandHistory> registered("CommandHistory");

void CommandSetTrackData::Load(const std::string& data) {
    std::string reason;
    const auto record = ReadTrackData(data, &reason);
    if (!record) throw std::runtime_error("The track's earlier form can't be read: " + reason);
    _track->LoadTrackData(std::move(*record));
}

void CommandHistory::ExecuteAndStoreCommand(std::shared_ptr<CommandBase> command) {
    if (Debugging) Log("Execute " + command->Description());
    command->Execute();
    StoreCommand(command);
    for (const auto& listener : _onCommandExecuted) listener(*command);
}

void CommandHistory::StoreCommand(std::shared_ptr<CommandBase> command) {
    // After a new step, the undone steps can't be done again.
    const int undone = _iCmdIndex;
    if (undone > 0) RemoveCommands(0, undone);
    if (_commandHistoryLimit > 0 && static_cast<int>(CommandList.size()) > _commandHistoryLimit) {
        LogError("Commandhistory limit exceeded. Clearing history..");
        Clear();
    }
    CommandList.insert(CommandList.begin(), std::move(command));
    _iCmdIndex = 0;
    UpdateDescriptions();
    FireCommandHistoryChanged();
}

void CommandHistory::RemoveCommands(int from, int count) {
    const int size = static_cast<int>(CommandList.size());
    if (from < 0 || count < 0 || from >= size || from + count > size) return;
    CommandList.erase(CommandList.begin() + from, CommandList.begin() + from + count);
    FireCommandHistoryChanged();
}

void CommandHistory::Undo(int numCommands) {
    const int steps = std::max(1, numCommands);
    for (int i = 0; i < steps && IsUndoAvailable(); ++i) {
        CommandBase& command = *CommandList[static_cast<std::size_t>(_iCmdIndex)];
        if (Debugging) Log("Undo " + command.Description());
        command.Unexecute();
        ++_iCmdIndex;  // last: if the command throws, the history stays as it was
    }
    UpdateDescriptions();
    FireCommandHistoryChanged();
}

void CommandHistory::Redo(int numCommands) {
    const int steps = std::max(1, numCommands);
    for (int i = 0; i < steps && IsRedoAvailable(); ++i) {
        CommandBase& command = *CommandList[static_cast<std::size_t>(_iCmdIndex - 1)];
        if (Debugging) Log("Redo " + command.Description());
        command.Execute();
        --_iCmdIndex;
    }
    UpdateDescriptions();
    FireCommandHistoryChanged();
}

void CommandHistory::Clear() {
    CommandList.clear();
    _iCmdIndex = -1;
    UpdateDescriptions();
    FireCommandHistoryChanged();
}

bool CommandHistory::IsUndoAvailable() const {
    return !CommandList.empty() && _iCmdIndex < static_cast<int>(CommandList.size());
}

bool CommandHistory::IsRedoAvailable() const { return _iCmdIndex > 0; }

void CommandHistory::UpdateDescriptions() {
    const auto at = [this](int index) { return CommandList[static_cast<std::size_t>(index)]->Description(); };
    UndoDescription = IsUndoAvailable() ? at(_iCmdIndex) : "";
    RedoDescription = IsRedoAvailable() ? at(_iCmdIndex - 1) : "";
}

void CommandHistory::AddCommandHistoryChangedListener(Component& owner, Listener listener) {
    for (const Registered& other : _onCommandHistoryChanged)
        if (other.Owner == &owner) LogError("Already contains this listener");  // `listener` is added all the same
    _onCommandHistoryChanged.push_back({&owner, std::move(listener)});
}

void CommandHistory::RemoveCommandHistoryChangedListener(Component& owner) {
    const auto found =
        std::ranges::find_if(_onCommandHistoryChanged, [&](const Registered& other) { return other.Owner == &owner; });
    if (found == _onCommandHistoryChanged.end()) return LogError("Does not contain this listener");
    _onCommandHistoryChanged.erase(found);
}

void CommandHistory::AddCommandExecutedListener(std::function<void(CommandBase&)> listener) {
    _onCommandExecuted.push_back(std::move(listener));
}

void CommandHistory::FireCommandHistoryChanged() {
    // A listener may remove other listeners while it is called, so this loop goes through a copy of the list.
    const std::vector<Registered> listeners = _onCommandHistoryChanged;
    for (const Registered& listener : listeners)
        if (listener.Owner) listener.Call(*this);
}

// After a test drive the editor's scene is loaded anew, with the same track. The history goes on where it was.
void CommandHistory::GoOnWith(Kept kept, Track& track) {
    CommandList = std::move(kept.Commands);
    _iCmdIndex = kept.Index;
    for (const auto& command : CommandList) command->MoveTo(track);
    UpdateDescriptions();
    FireCommandHistoryChanged();
}

bool ChangeTrack(Track& track, CommandHistory& history, const std::string& description,
                 const std::function<bool(TrackData&)>& change) {
    auto command = std::make_shared<CommandSetTrackData>(track, description);
    command->SetOldData(track.Data);
    const bool hasChanged = change(track.Data);
    if (!hasChanged) return false;
    command->SetNewData(track.Data);
    // Until now only the record has changed. Executing the command builds the track anew from it.
    history.ExecuteAndStoreCommand(std::move(command));
    return true;
}

}  // namespace vexa
