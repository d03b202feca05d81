/*
 * Checks how remote calls travel as messages and how their binary form is read back. A call built
 * by CreateRPC goes through Parse to the listeners hooked under its name, and the result of Parse
 * tells whether the message was dealt with. One test sends a call in through the session's network
 * client instead of calling Parse itself. The rest write JSON values with MessagePack and read
 * them again, whole, cut short or changed at random.
 */
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "relay/link/MessagePack.h"
#include "relay/session/GameHelper.h"

namespace vexa::relay {

TEST(RPCHelper, ReachesListenersInTheSameScene) {
    RPCHelper calls;
    Json heard;
    int failures = 0;
    // This listener throws on its call. Parse must still return true, and the listener hooked
    // after it must still get the parameters.
    const auto fail = [&](const Json&) {
        ++failures;
        throw std::runtime_error("expected by this test");
    };
    const int failing = calls.Hook(fail, "honk");
    calls.Hook([&](const Json& parameters) { heard = parameters; }, "honk");
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("honk", {0.5, "foobar", 32})));
    EXPECT_EQ(heard.Text(), R"([0.5,"foobar",32])");
    calls.UnHook(failing, "honk");
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("honk", {})));
    EXPECT_EQ(failures, 1) << "an unhooked listener hears no more calls";
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("unknown", {}))) << "a call that nobody listens to is dealt with";

    // False means that the message wasn't taken as a call for this scene, here because it is a
    // command packet without the RPC_ prefix.
    EXPECT_FALSE(calls.Parse({std::string("{}"), Message::CommandPacket}));
    const Json elsewhere = Json::Object({{"func", "honk"}, {"parameters", Json::Array()}, {"scene", "Elsewhere"}});
    EXPECT_FALSE(calls.Parse({"RPC_" + MessagePack::Write(elsewhere), Message::RelayPacket}));
    // An unreadable call counts as dealt with: no other scene could read it.
    EXPECT_TRUE(calls.Parse({std::string("RPC_\xC1"), Message::RelayPacket}));
}

TEST(RPCHelper, HearsWhatItsSessionReceives) {
    Application::SetHeadless(true);
    GameHelper& session = GameHelper::Session();
    Json heard;
    session.rpcHelper.Hook([&](const Json& parameters) { heard = parameters; }, "honk");
    Message call = RPCHelper::CreateRPC("honk", {7});
    NetClient::OnDataReceived(*session.netClient, Protocol::Tcp, call);
    EXPECT_EQ(heard.Text(), "[7]");
    World::Instance().Clear();
}

TEST(MessagePack, ValuesSurviveTheBinaryForm) {
    Json large = Json::Array();
    for (int i = 0; i < 70000; ++i) large.Add(i);
    // The lengths 40, 300 and 70000 lie just past what 5, 8 and 16 bits can count, so each text
    // needs a wider length field than the one before.
    for (const Json& value :
         {ParseJson(R"({"func":"f","parameters":[0.5,"foobar",32,-1,-33,300,null,true,
             70000,-5000000000,{"a":[]}],"scene":""})")
              .Value,
          Json(std::string(40, 'a')), Json(std::string(300, 'b')), Json(std::string(70000, 'c')), large}) {
        const std::string bytes = MessagePack::Write(value);
        EXPECT_EQ(MessagePack::Read(bytes), value);
        EXPECT_FALSE(MessagePack::Read(bytes.substr(0, bytes.size() - 1)));
    }
    EXPECT_FALSE(MessagePack::Read(std::string(100000, '\x91')));                 // lists in lists
    EXPECT_FALSE(MessagePack::Read("\xDD\xFF\xFF\xFF\xFF"));                      // claims to hold four billion items
    // The length 9 is given because the bytes contain zeros, at the first of which a plain literal
    // would end.
    EXPECT_FALSE(MessagePack::Read(std::string("\xCB\x7F\xF0\0\0\0\0\0\0", 9)));  // infinity
}

// A hostile or broken peer may send such bytes. Whatever length they claim, nothing may be read beyond their end.
TEST(MessagePack, MutatedBytesAreHarmless) {
    // The fixed seed repeats the same changes in every run, so a failure can be reproduced.
    Random random(5);
    const std::string whole = MessagePack::Write(
        ParseJson(R"({"a":[2,3,4],"b":{"e":1.5},"t":"01234567890123456789012345678901234567890"})").Value);
    int understood = 0;
    for (int i = 0; i < 20000; ++i) {
        std::string bytes = whole;
        for (int change = random.Range(1, 5); change > 0 && !bytes.empty(); --change) {
            const auto at = static_cast<std::size_t>(random.Range(0, static_cast<int>(bytes.size())));
            if (random.Range(0, 3) == 0)
                bytes.erase(at, static_cast<std::size_t>(random.Range(1, 4)));
            else
                bytes[at] = static_cast<char>(random.Range(0, 256));
        }
        understood += MessagePack::Read(bytes).has_value();
    }
    EXPECT_GT(understood, 100);  // else the changes are too rough to reach the reader
}

}  // namespace vexa::relay
