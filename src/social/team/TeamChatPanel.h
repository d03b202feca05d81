#pragma once

#include <memory>

#include "engine/ui/text/InputField.h"
#include "social/chat/ChatMessageData.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

// The chat of the player's team. While it is seen it asks the server for news.
class TeamChatPanel : public Component {
public:
    Ref<RecyclingList> Scroller;  // the first template is for messages, the second for members that came or went
    Ref<InputField> MessageInput;
    Ref<Text> Measure;  // unseen; tells how much room a text takes
    Ref<Text> Notice;   // says that the chat is loading, or that nobody has written yet
    float SecondsBetweenPolls = 15;
    Signal<> MembersChanged;  // somebody came or went

    // Shows the chat of this team. The lines of the last team vanish, if that was another one.
    void SetTeam(std::shared_ptr<TeamData> team);
    void PostMessage();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("Scroller", &TeamChatPanel::Scroller);
        type.Field("MessageInput", &TeamChatPanel::MessageInput);
        type.Field("Measure", &TeamChatPanel::Measure);
        type.Field("Notice", &TeamChatPanel::Notice);
        type.Field("SecondsBetweenPolls", &TeamChatPanel::SecondsBetweenPolls);
    }

private:
    // Calls Fetch again and again, every SecondsBetweenPolls.
    Routine FetchingChat();
    // Asks the server once for what is new in the chat.
    void Fetch();
    // The line in row `index` of the list. The oldest lines have no rows yet: row 0 shows the first line after them.
    ChatMessageData& LineAt(int index) { return _log.Lines()[_unlistedCount + static_cast<std::size_t>(index)]; }
    float HeightOf(ChatMessageData& line);
    // True when the newest line is out of sight.
    bool ReadsOlderLines() const;
    // Fills the list anew, and shows the newest line. With `keepPosition` it goes on showing the same lines.
    void ShowLines(bool keepPosition = false);
    // Goes on measuring the lines that aren't in the list yet. True when all of them are measured.
    bool MeasureOlder();
    // Adds these lines at the top of the list, once all of them are measured.
    void ShowOlder();

    std::shared_ptr<TeamData> _team;
    ChatLog _log;
    // The list lacks the oldest lines of the log until their heights are measured. This is how many it lacks.
    std::size_t _unlistedCount = 0;
    bool _isWaiting = false;    // for an answer
    bool _hasAnswered = false;  // the server has answered for this team
};

}  // namespace vexa
