/*
 * Checks what travels between players through the relay. A Message packs its data as Base64 with a
 * byte for its type, and PacketStream puts the arriving pieces together until whole messages can
 * be read. KeepNewestCarStates shortens what waits for a slow link, and JsonDelta sends changes of
 * a JSON tree instead of the tree. The random tests use fixed seeds, so a failure comes again in
 * the next run.
 */
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/Message.h"
#include "protocol/relay/PacketStream.h"

using namespace vexa;
using engine::Json;

// Returns the bytes as they are sent. The message is taken by value, so packing it doesn't change
// the caller's.
static std::string Framed(Message message) {
    message.CompressData();
    message.CompressData();  // a second time changes nothing
    return message.Data;
}

// The owner's number comes first, then the state, then the mark that tells a car's state from
// other relay packets such as the chats below.
static Message CarState(std::uint32_t owner, std::string_view state) {
    std::string bytes;
    AddBytes(bytes, owner);
    return {bytes + std::string(state) + std::string(Message::CarStateEnd), Message::RelayPacket};
}

TEST(RelayPackets, ArriveWholeHoweverTheyAreCut) {
    std::string time;
    AddBytes(time, 12.5);
    const std::string ping = Framed({time, Message::PingPacket});
    // Base64 turns every 3 bytes, or what is left of them, into 4 characters: 8 bytes make three
    // groups, so 12.
    EXPECT_EQ(ping.size(), 12u + 1u) << "8 bytes as Base64, and one for the type";
    constexpr int UnknownType = 200;
    // Four cases in a row: a number, a packet without data, a type that nobody knows, and a JSON
    // tree. The odd ones stand in the middle, so an error in them would also spoil the last.
    const std::string sent = ping + Framed(Message(Message::RelayPacket)) + Framed({std::string("odd"), UnknownType}) +
                             Framed({Json::Object({{"Room", "lobby"}}), Message::CommandPacket});

    // Goes from single bytes up to all packets in one piece, so that every packet is cut at every
    // place.
    for (std::size_t cut = 1; cut <= sent.size(); ++cut) {
        PacketStream stream;
        std::vector<Message> all;
        for (std::size_t at = 0; at < sent.size(); at += cut) {
            stream.Add(std::string_view(sent).substr(at, cut));
            // Read after each piece, so the stream has to keep the beginning of a cut packet until
            // the rest arrives.
            for (Message& message : Message::GetMultiplayerPackets(stream)) all.push_back(std::move(message));
        }
        EXPECT_EQ(stream.Unfinished(), 0u);
        ASSERT_EQ(all.size(), 4u);
        EXPECT_EQ(ByteReader(all[0].Data).Read<double>(), 12.5);
        EXPECT_EQ(all[1].Data, "");
        EXPECT_STREQ(all[2].GetTypeName(), "unknown");
        EXPECT_EQ(all[3].Json()["Room"].AsString(), "lobby");
    }
}

TEST(RelayPackets, ASlowLinkGetsOnlyTheNewestStateOfEachCar) {
    std::string waiting;
    for (const char* frame : {"1", "2", "3"})
        waiting += Framed({std::string("chat") + frame, Message::RelayPacket}) + Framed(CarState(7, frame));
    waiting += Framed(CarState(5, "x")) + Framed(CarState(7, "4"));

    // Eight packets wait: three chats, four states of car 7 and one of car 5. Every chat must
    // arrive, but a newer state replaces the older ones of its car, so 8 - 3 = 5 are left.
    const Backlog backlog = KeepNewestCarStates(waiting);
    std::string kept;
    for (const char* chat : {"chat1", "chat2", "chat3"}) kept += Framed({std::string(chat), Message::RelayPacket});
    // The cars' states come last, in the order in which the cars were first heard of.
    kept += Framed(CarState(7, "4")) + Framed(CarState(5, "x"));
    EXPECT_EQ(backlog.Bytes, kept);
    EXPECT_EQ(backlog.Packets, 5);
    EXPECT_EQ(backlog.Skipped, 3) << "older states of car 7";
}

TEST(RelayPackets, ReadersRefuseWhatIsMissingOrNotFinite) {
    std::string bytes;
    AddBytes(bytes, std::numeric_limits<float>::quiet_NaN());
    // All 4 bytes are there, but the value isn't a number. The next line asks for 8 bytes where
    // there are 4.
    EXPECT_THROW(ByteReader(bytes).Read<float>(), std::out_of_range);
    EXPECT_THROW(ByteReader(bytes).Read<double>(), std::out_of_range);
    // The offset lies beyond the end. A check that takes 99 from 4 in unsigned numbers would let
    // this pass.
    EXPECT_THROW(ByteReader(bytes, /*offset=*/99).Read<char>(), std::out_of_range);
    // This patch removes the same item twice.
    EXPECT_THROW(
        JsonDelta::Patch(Json::Array({1}), engine::ParseJson(R"({"_t":"a","_0":[1,0,0],"_00":[1,0,0]})").Value),
        std::invalid_argument);
}

// Some of these texts begin or end within a character. No game writes such texts, but a peer may send them.
TEST(RelayPackets, ThePatchOfALongTextLeadsToTheNewOne) {
    engine::Random random(3);
    const auto text = [&] {
        std::string made;
        // The fourth item is one character of two bytes, and the last is the second of these bytes
        // alone.
        for (int i = 0; i < 60; ++i) made += random.Pick(std::vector<std::string>{"a", "%", "\n", "\xC3\xA4", "\xA4"});
        return made;
    };
    for (int i = 0; i < 2000; ++i) {
        // The two cuts move independently, so a part of the old text is left out or comes twice.
        // For i = 45, the first 5 bytes stay and the text goes on at byte 45; for i = 50, it is 10
        // bytes and then the whole text again. A text has at least 60 bytes, so both cuts lie
        // within it.
        const std::string from = text(), middle = text(),
                          changedInside = from.substr(0, i % 40) + middle + from.substr(i % 50);
        for (const std::string& to : {middle, changedInside})
            EXPECT_EQ(JsonDelta::Patch(from, JsonDelta::Diff(from, to)), Json(to)) << i;
    }
}

TEST(RelayPackets, OnlyTextsOfOver50CharactersTravelAsPatches) {
    // Each character takes two bytes, so counting bytes instead of characters would fail at 50.
    // One text over the limit is enough for a patch, as 51 to 2 shows.
    const auto text = [](int characters) {
        std::string made;
        for (int i = 0; i < characters; ++i) made += "\xC3\xA4";
        return made;
    };
    // A patch is a list of three items. A whole text travels as a list of two: the old text and the new one.
    for (const auto& [from, to, isPatch] : {std::tuple{50, 49, false}, {50, 51, true}, {51, 2, true}})
        EXPECT_EQ(JsonDelta::Diff(text(from), text(to)).Size() == 3, isPatch) << from << " to " << to;
}

// A hostile or broken peer may send damaged packets. Whatever length they claim, nothing may be read beyond their end.
TEST(RelayPackets, MutatedBytesAreHarmless) {
    constexpr int AboveErrors = 3;  // then nothing is logged
    engine::SetLogLevel(static_cast<engine::LogLevel>(AboveErrors));
    engine::Random random(5);
    const Json tree =
        engine::ParseJson(
            R"({"a":[1,2,3],"b":{"c":"d"},"t":"0123456789012345678901234567890123456789012345678901234567890"})")
            .Value;
    const Json other =
        engine::ParseJson(
            R"({"a":[2,3,4],"b":{"e":1.5},"t":"0123456789012345678901234567890123456789x12345678901234567890"})")
            .Value;
    // The trees differ in a list, in the keys of an object and in a text of over 50 characters, so
    // the delta holds all these kinds of change.
    const Json delta = JsonDelta::Diff(tree, other);
    constexpr std::size_t StateSize = 74;  // bytes of a car's state
    // The bare delta reaches the JSON reader and Patch, the other two the packet readers.
    const std::string seeds[] = {delta.Text(), Framed({delta, Message::CommandPacket}),
                                 Framed(CarState(3, std::string(StateSize, 'x')))};
    int understood = 0;
    for (int i = 0; i < 40000; ++i) {
        std::string bytes = seeds[i % 3];
        // Range leaves out its upper end, so there are 1 to 4 changes. An empty text ends them
        // early, because it has no place left to change.
        for (int change = random.Range(1, 5); change > 0 && !bytes.empty(); --change) {
            const auto at = static_cast<std::size_t>(random.Range(0, static_cast<int>(bytes.size())));
            // A third of the changes erase, two ninths repeat up to 5 earlier bytes, and the rest
            // overwrite one byte.
            if (random.Range(0, 3) == 0)
                bytes.erase(at, static_cast<std::size_t>(random.Range(1, 4)));
            else if (random.Range(0, 3) == 0)
                bytes.insert(at, bytes.substr(static_cast<std::size_t>(random.Range(0, static_cast<int>(at) + 1)), 5));
            else
                bytes[at] = static_cast<char>(random.Range(0, 2) ? "0129_[]{}\",:a"[random.Range(0, 13)]
                                                                 : random.Range(0, 256));
        }
        PacketStream stream;
        stream.Add(bytes);
        for (const Message& message : Message::GetMultiplayerPackets(stream)) understood += message.Json().IsObject();
        // The result doesn't matter here, only that the call comes to an end without an exception.
        KeepNewestCarStates(bytes);
        // A patch that doesn't fit the tree may be refused with this exception. Any other one
        // fails the test.
        try {
            if (const auto parsed = engine::ParseJson(bytes))
                understood += !JsonDelta::Patch(tree, parsed.Value).IsNull();
        } catch (const std::invalid_argument&) {
        }
    }
    EXPECT_GT(understood, 1000) << "the changes are so rough that hardly any bytes reach the readers";
    // The level holds for the whole program, so the tests that follow need it back.
    engine::SetLogLevel(engine::LogLevel::Info);
}
