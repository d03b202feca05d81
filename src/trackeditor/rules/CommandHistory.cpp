#include "trackeditor/rules/CommandHistory.h"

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
    // The undone commands stand before the cursor. After a new step they can't be done again.
    if (_iCmdIndex > 0) RemoveCommands(0, _iCmdIndex);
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

// The list begins with the newest command: an undo moves the cursor on, a redo moves it back, and both only once the
// step has worked. So a failure leaves the history as it was.
void CommandHistory::Undo(int numCommands) {
    do {
        if (!IsUndoAvailable()) break;
        CommandBase& command = *CommandList[static_cast<std::size_t>(_iCmdIndex)];
        if (Debugging) Log("Undo " + command.Description());
        command.Unexecute();
        ++_iCmdIndex;
    } while (--numCommands > 0);
    UpdateDescriptions();
    FireCommandHistoryChanged();
}

void CommandHistory::Redo(int numCommands) {
    do {
        if (!IsRedoAvailable()) break;
        CommandBase& command = *CommandList[static_cast<std::size_t>(_iCmdIndex - 1)];
        if (Debugging) Log("Redo " + command.Description());
        command.Execute();
        --_iCmdIndex;
    } while (--numCommands > 0);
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

void CommandHistory::UpdateDescriptions() {
    const auto at = [this](int index) { return CommandList[static_cast<std::size_t>(index)]->Description(); };
    UndoDescription = IsUndoAvailable() ? at(_iCmdIndex) : "";
    RedoDescription = IsRedoAvailable() ? at(_iCmdIndex - 1) : "";
}

void CommandHistory::AddCommandHistoryChangedListener(Component& owner, Listener listener) {
    for (const Registered& other : _onCommandHistoryChanged)
        if (other.Owner == &owner) LogError("Already contains this listener");  // it will be called twice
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

// Goes through a copy, because a listener may end states, which then take their own listeners away.
void CommandHistory::FireCommandHistoryChanged() {
    const std::vector<Registered> listeners = _onCommandHistoryChanged;
    for (const Registered& listener : listeners)
        if (listener.Owner) listener.Call(*this);
}

// The same track was built anew in another scene.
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
    if (!change(track.Data)) return false;
    command->SetNewData(track.Data);
    history.ExecuteAndStoreCommand(std::move(command));
    return true;
}

}  // namespace vexa
