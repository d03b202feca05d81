#pragma once

#include <string>
#include <vector>

#include "engine/base/text/Describe.h"

// What stands in a team's chat: TeamChatDTO holds all of it.
namespace vexa {

enum class ChatEventType { LEAVE, KICK, BAN, JOIN };

struct ChatSenderDTO {
    std::string SenderName;
    std::string SenderAvatar;
    int SenderTrophies = 0;
    std::string SenderId;
    bool VIP = false;

    static void Describe(auto& type) {
        type.Field("SenderName", "SN", &ChatSenderDTO::SenderName);
        type.Field("SenderAvatar", "SA", &ChatSenderDTO::SenderAvatar);
        type.Field("SenderTrophies", "ST", &ChatSenderDTO::SenderTrophies);
        type.Field("SenderId", "SID", &ChatSenderDTO::SenderId);
        type.Field("VIP", "VIP", &ChatSenderDTO::VIP);
    }
};

struct ChatItemDTO {
    std::int64_t TimeStamp = 0;  // unix seconds
    std::string Id;

    static void Describe(auto& type) {
        type.Field("TimeStamp", "TS", &ChatItemDTO::TimeStamp);
        type.Field("Id", "_id", &ChatItemDTO::Id);
    }
};

struct ChatMessageDTO : ChatItemDTO {
    ChatSenderDTO Sender;
    std::string Message;

    static void Describe(auto& type) {
        ChatItemDTO::Describe(type);
        type.Field("Sender", "S", &ChatMessageDTO::Sender);
        type.Field("Message", "M", &ChatMessageDTO::Message);
    }
};

// A note that a member came or went.
struct ChatEventDTO : ChatItemDTO {
    ChatEventType Type{};
    ChatSenderDTO Sender;  // the member who came or went
    std::string Message;   // unused: the game makes the text from Type

    static void Describe(auto& type) {
        ChatItemDTO::Describe(type);
        type.Field("Type", "T", &ChatEventDTO::Type);
        type.Field("Sender", "S", &ChatEventDTO::Sender);
        type.Field("Message", "M", &ChatEventDTO::Message);
    }
};

// The structs from ChatAnnouncementDTO to FriendlyRaceDTO are unused: a chat has no announcements, donations or
// friendly races yet, and their lists in TeamChatDTO stay empty.
struct ChatAnnouncementDTO : ChatItemDTO {
    ChatSenderDTO Sender;
    std::string ExpiresIn;

    static void Describe(auto& type) {
        ChatItemDTO::Describe(type);
        type.Field("Sender", "S", &ChatAnnouncementDTO::Sender);
        type.Field("ExpiresIn", "EI", &ChatAnnouncementDTO::ExpiresIn);
    }
};

struct TeamDonationDataDTO {
    std::string Id;
    int Amount = 0;
    int Goal = 0;
    std::vector<std::string> DonatorIds;

    static void Describe(auto& type) {
        type.Field("Id", "ID", &TeamDonationDataDTO::Id);
        type.Field("Amount", "A", &TeamDonationDataDTO::Amount);
        type.Field("Goal", "G", &TeamDonationDataDTO::Goal);
        type.Field("DonatorIds", "DI", &TeamDonationDataDTO::DonatorIds);
    }
};

struct TeamDonationDTO : ChatItemDTO {
    ChatSenderDTO Sender;
    std::string ExpiresIn;
    TeamDonationDataDTO DonationData;

    static void Describe(auto& type) {
        ChatItemDTO::Describe(type);
        type.Field("Sender", "S", &TeamDonationDTO::Sender);
        type.Field("ExpiresIn", "EI", &TeamDonationDTO::ExpiresIn);
        type.Field("DonationData", "TD", &TeamDonationDTO::DonationData);
    }
};

struct FriendlyRaceChallengeDTO {
    std::string TrackId;
    std::string GhostId;

    static void Describe(auto& type) {
        type.Field("TrackId", "TI", &FriendlyRaceChallengeDTO::TrackId);
        type.Field("GhostId", "GI", &FriendlyRaceChallengeDTO::GhostId);
    }
};

struct FriendlyRaceDTO : ChatItemDTO {
    ChatSenderDTO Sender;
    FriendlyRaceChallengeDTO Challenge;
    std::string ExpiresIn;

    static void Describe(auto& type) {
        ChatItemDTO::Describe(type);
        type.Field("Sender", "S", &FriendlyRaceDTO::Sender);
        type.Field("Challenge", "C", &FriendlyRaceDTO::Challenge);
        type.Field("ExpiresIn", "EI", &FriendlyRaceDTO::ExpiresIn);
    }
};

struct TeamChatDTO {
    std::vector<ChatMessageDTO> ChatMessages;
    std::vector<ChatEventDTO> ChatEvents;
    std::vector<ChatAnnouncementDTO> ChatAnnouncements;
    std::vector<TeamDonationDTO> TeamDonations;
    std::vector<FriendlyRaceDTO> FriendlyRaces;

    static void Describe(auto& type) {
        type.Field("ChatMessages", "CM", &TeamChatDTO::ChatMessages);
        type.Field("ChatEvents", "CE", &TeamChatDTO::ChatEvents);
        type.Field("ChatAnnouncements", "CA", &TeamChatDTO::ChatAnnouncements);
        type.Field("TeamDonations", "TD", &TeamChatDTO::TeamDonations);
        type.Field("FriendlyRaces", "FR", &TeamChatDTO::FriendlyRaces);
    }
};

// The body of a call about a team's chat: the player who calls, the team, and the record to store.
template <class T>
struct ChatMessageToSend {
    std::string PlayerId;
    std::string TeamId;
    T Data;

    static void Describe(auto& type) {
        type.Field("PlayerId", "PI", &ChatMessageToSend::PlayerId);
        type.Field("TeamId", "TI", &ChatMessageToSend::TeamId);
        type.Field("Data", "MD", &ChatMessageToSend::Data);
    }
};

}  // namespace vexa
