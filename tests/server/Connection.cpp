#include <gtest/gtest.h>
#include <httplib.h>
#include <malloc.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <sys/resource.h>

#include <atomic>
#include <cstring>
#include <future>
#include <thread>

#include "engine/base/Files.h"
#include "protocol/Endpoints.h"
#include "protocol/relay/Asio.h"
#include "server/Clock.h"
#include "server/Database.h"
#include "server/http/Certificate.h"
#include "server/http/Connection.h"
#include "server/http/Door.h"
#include "server/http/HomeOf.h"
#include "server/http/Listener.h"
#include "server/http/Workers.h"
#include "server/start/FolderCopy.h"
#include "server/start/LocalServer.h"
#include "tests/server/FromHome.h"

using engine::Files, engine::Json;
using vexa::Endpoints;

namespace {

// Sends these bytes to the server. Returns all that it answers until it hangs up.
std::string Answer(int port, const std::string& bytes) {
    asio::io_context context;
    asio::ip::tcp::socket socket(context);
    socket.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(port)});
    asio::error_code closed;
    asio::write(socket, asio::buffer(bytes), closed);
    socket.shutdown(asio::ip::tcp::socket::shutdown_send, closed);
    std::string answer;
    for (char part[4096]; !closed;) answer.append(part, socket.read_some(asio::buffer(part), closed));
    return answer;
}

// The status in an answer, which begins like "HTTP/1.1 200 OK".
std::string StatusOf(const std::string& answer) { return answer.substr(9, 3); }

TEST(Door, AcceptsOnlySoManyConnectionsFromOneHomeAtOnce) {
    asio::io_context context;
    server::Door door(context);
    ASSERT_TRUE(door.Listen({asio::ip::make_address("127.0.0.1"), 0}));
    std::map<std::string, int> accepted;  // by home
    door.Open([&](const asio::ip::tcp::socket& guest) { ++accepted[server::HomeOf(guest)]; }, /*onFull=*/[] {});
    for (int i = 0; i < server::Door::MostOfHome + 500; ++i) ConnectFrom(context, "127.0.0.2", door.Port());
    const auto other = ConnectFrom(context, "127.0.0.3", door.Port());
    context.run_for(std::chrono::milliseconds(300));
    EXPECT_EQ(accepted["127.0.0.2"], server::Door::MostOfHome);
    EXPECT_EQ(accepted["127.0.0.3"], 1);
}

// All addresses in one of the largest homes begin with the same 48 bits: the first three groups of digits. HomeOf
// compares two bits more. These have four values, so it sees four homes.
TEST(HomeOf, CountsTheLargestHomesAsFour) {
    const auto homeOf = [](const std::string& address) { return server::HomeOf(asio::ip::make_address(address)); };
    std::set<std::string> homes;
    for (int network = 0; network < 0x10000; ++network) {
        char address[40];
        std::snprintf(address, sizeof address, "2001:db8:1:%x::1", network);
        homes.insert(homeOf(address));
    }
    EXPECT_EQ(homes.size(), 4);
    EXPECT_FALSE(homes.contains(homeOf("2001:db8:2::1"))) << "an address of another home";
    EXPECT_EQ(homeOf("::ffff:1.2.3.4"), homeOf("1.2.3.4"));
    EXPECT_NE(homeOf("1.2.3.4"), homeOf("1.2.3.5"));
    EXPECT_TRUE(server::IsThisMachine(homeOf("::1")));
}

TEST(Listener, RefusesCallsThatAreAmbiguousOrTooLong) {
    int calls = 0;
    server::Listener listener([&](const server::HttpCall& call) {
        ++calls;
        return server::HttpReply{200, call.Path + "|" + call.Body};
    });
    const int port = listener.Start("127.0.0.1", 0);
    const std::string head = "POST /a HTTP/1.1\r\nHost: x\r\n";
    // Two good calls, one right behind the other.
    const std::string answers =
        Answer(port, head + "Content-Length: 2\r\n\r\n{}GET /b?c=1 HTTP/1.1\r\nHost: x\r\n\r\n");
    EXPECT_NE(answers.find("/a|{}"), answers.npos);
    EXPECT_NE(answers.find("/b|"), answers.npos);
    calls = 0;
    std::string manyFields;
    for (int i = 0; i < 1000; ++i) manyFields += "a:\r\n";
    const std::pair<std::string, const char*> faults[] = {
        {head + "Content-Length: 2\r\nContent-Length: 3\r\n\r\n{} ", "400"},
        {head + "Content-Length: 2\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n\r\n", "400"},
        {head + "Content-Length : 2\r\n\r\n{}", "400"},
        {head + "Content-Length: -2\r\n\r\n{}", "400"},
        {head + "A: b\rContent-Length: 2\r\n\r\n{}", "400"},
        {head + "Content-Length: 2000000\r\n\r\n" + std::string(2000000, ' '), "413"},
        {head + "A: " + std::string(1 << 20, 'x') + "\r\n\r\n", "431"},
        {head + manyFields + "\r\n", "431"},
        {"DELETE /a HTTP/1.1\r\nHost: x\r\n\r\n", "405"},
        {"GET http://x/a HTTP/1.1\r\nHost: x\r\n\r\n", "400"},
    };
    for (const auto& [bytes, status] : faults) EXPECT_EQ(StatusOf(Answer(port, bytes)), status) << bytes.substr(0, 100);
    EXPECT_EQ(calls, 0);
}

TEST(Workers, AnswerACallSoonHoweverManyWaitFromAnotherHome) {
    constexpr int Crowd = 1000;
    std::atomic<int> done = 0;       // calls from the crowded home
    std::promise<int> doneBefore;    // those that were done before the call from the quiet home
    std::promise<void> allAreAdded;  // no call begins before that
    const std::shared_future<void> start = allAreAdded.get_future().share();
    server::Workers workers;
    for (int i = 0; i < Crowd; ++i)
        workers.Add("crowded", [&, start] {
            start.wait();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            ++done;
        });
    workers.Add("quiet", [&] { doneBefore.set_value(done); });
    allAreAdded.set_value();
    EXPECT_LT(doneBefore.get_future().get(), Crowd / 2);
}

TEST(Workers, KeepAThreadFreeForAnotherHome) {
    std::promise<void> end;  // of all calls from the first two homes
    const std::shared_future<void> ends = end.get_future().share();
    std::promise<void> answered;
    server::Workers workers;
    for (const char* crowd : {"first", "second"})
        for (int i = 0; i < 100; ++i) workers.Add(crowd, [=] { ends.wait(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // until these calls hold all threads that they may
    workers.Add("third", [&] { answered.set_value(); });
    EXPECT_EQ(answered.get_future().wait_for(std::chrono::seconds(10)), std::future_status::ready);
    end.set_value();
}

// Players go on calling while a server ends.
TEST(Workers, IgnoreCallsThatComeAfterTheirEnd) {
    std::atomic<int> done = 0;
    server::Workers workers;
    workers.Add("early", [&] { ++done; });
    while (done == 0) std::this_thread::yield();
    workers.End();
    for (const char* home : {"early", "late"}) workers.Add(home, [&] { ++done; });
    workers.End();
    EXPECT_EQ(done, 1);
}

TEST(Listener, AnswersEachCallOfAConnectionThatStaysOpen) {
    const auto certificate = server::Certificate::In(Files::Data());
    server::Listener listener(
        [](const server::HttpCall& call) {
            return server::HttpReply{200, call.Body + call.Token + call.Query.find("q")->second, "a=b"};
        },
        &certificate);
    httplib::SSLClient client("127.0.0.1", listener.Start("127.0.0.1", 0));
    client.enable_server_certificate_verification(false);
    client.set_keep_alive(true);
    for (const std::size_t length : {1, 20, 1 << 20, 3, 300000}) {
        const std::string body(length, 'x');
        const auto answer = client.Post("/login?q=%26%20%C3%A4&r", {{"x-access-token", "t"}}, body, "application/json");
        ASSERT_TRUE(answer);
        const std::string token = "t", decodedQuery = "& ä";
        EXPECT_TRUE(answer->body == body + token + decodedQuery) << length;
        EXPECT_EQ(answer->get_header_value("Set-Cookie"), "a=b");
    }
}

// One thread has all connections, and OpenSSL notes a fault in one of them for the whole thread.
TEST(Listener, AFaultyConnectionClosesNoOther) {
    const auto certificate = server::Certificate::In(Files::Data());
    server::Listener listener([](const server::HttpCall& call) { return server::HttpReply{200, call.Body}; },
                              &certificate);
    const int port = listener.Start("127.0.0.1", 0);
    SSL_CTX* context = SSL_CTX_new(TLS_client_method());
    BIO* client = BIO_new_ssl_connect(context);
    BIO_set_conn_hostname(client, ("127.0.0.1:" + std::to_string(port)).c_str());
    ASSERT_EQ(BIO_do_handshake(client), 1);
    for (const char* part : {"POST / HTTP/1.1\r\nHost: x\r\n", "Content-Length: 4\r\n\r\n", "ab", "cd"}) {
        BIO_write(client, part, static_cast<int>(std::strlen(part)));
        Answer(port, "this isn't encrypted");
    }
    std::string answer(1000, ' ');
    answer.resize(static_cast<std::size_t>(std::max(BIO_read(client, answer.data(), 1000), 0)));
    EXPECT_TRUE(answer.ends_with("abcd")) << answer;
    BIO_free_all(client);
    SSL_CTX_free(context);
}

// Calls have a time limit, but a client may renew its keys without end.
TEST(Listener, AnswersOthersWhileAClientRenewsItsKeysAllTheTime) {
    const auto certificate = server::Certificate::In(Files::Data());
    server::Listener listener([](const server::HttpCall&) { return server::HttpReply{200, "{}"}; }, &certificate);
    const int port = listener.Start("127.0.0.1", 0);
    SSL_CTX* context = SSL_CTX_new(TLS_client_method());
    BIO* client = BIO_new_ssl_connect(context);
    BIO_set_conn_hostname(client, ("127.0.0.1:" + std::to_string(port)).c_str());
    ASSERT_EQ(BIO_do_handshake(client), 1);
    std::atomic<bool> isOver = false;
    std::thread restless([&] {
        SSL* cipher = nullptr;
        BIO_get_ssl(client, &cipher);
        while (!isOver && SSL_key_update(cipher, SSL_KEY_UPDATE_NOT_REQUESTED) == 1 && SSL_do_handshake(cipher) == 1) {
        }
    });
    httplib::SSLClient other("127.0.0.1", port);
    other.enable_server_certificate_verification(false);
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(other.Get("/"));
    isOver = true;
    restless.join();
    BIO_free_all(client);
    SSL_CTX_free(context);
}

// Half of the clients never send the rest of their call. The others never read their answer. Each client costs
// the server a megabyte of memory. The server uses a hundred at most, so about 200 of the 300 clients must go.
TEST(Listener, HoldsOnlySoMuchForSlowClients) {
    server::Listener listener(
        [](const server::HttpCall&) { return server::HttpReply{200, std::string(1 << 20, 'x')}; });
    const int port = listener.Start("0.0.0.0", 0);
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> slow;
    for (int i = 0; i < 300; ++i) {
        asio::ip::tcp::socket& socket =
            slow.emplace_back(ConnectFrom(context, "127.0.0." + std::to_string(2 + i % 10), port));
        const std::string call = i % 2 ? "GET / HTTP/1.1\r\nHost: x\r\n\r\n"
                                       : "POST / HTTP/1.1\r\nHost: x\r\nContent-Length: 1000000\r\n\r\n{";
        asio::write(socket, asio::buffer(call));
    }
    EXPECT_EQ(StatusOf(Answer(port, "GET / HTTP/1.1\r\nHost: x\r\n\r\n")), "200");
    const auto lost = std::ssize(slow) - std::ranges::count_if(slow, &IsOpen);
    // While no answer is ready yet, only the 150 unfinished calls cost memory, and only about 50 clients must go.
    EXPECT_GT(lost, 40) << "some clients must go to make room";
    EXPECT_LT(lost, 250) << "no more clients go than must";
}

TEST(Listener, FreesTheMemoryOfAnswersThatWereRead) {
    constexpr std::size_t Length = 1 << 18, Guests = 200;
    server::Listener listener(
        [=](const server::HttpCall&) { return server::HttpReply{200, std::string(Length, 'x')}; });
    const int port = listener.Start("127.0.0.1", 0);
    const auto used = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> guests;
    const std::size_t before = used();
    for (std::size_t i = 0; i < Guests; ++i) {
        asio::ip::tcp::socket& guest =
            guests.emplace_back(ConnectFrom(context, "127.0.0." + std::to_string(2 + i), port));
        asio::write(guest, asio::buffer(std::string("GET / HTTP/1.1\r\nHost: x\r\n\r\n")));
        static char bytes[1 << 16];
        for (std::size_t read = 0; read < Length;) read += guest.read_some(asio::buffer(bytes));
    }
    EXPECT_LT(used() - before, Length * Guests / 2);
}

// A client that asks for much must leave some of the host's bandwidth to others.
TEST(Listener, SendsAVeryLongAnswerSlowly) {
    constexpr std::size_t Length = 3 << 20, LongestRecord = 400 << 10;
    server::Listener listener([](const server::HttpCall&) { return server::HttpReply{200, std::string(Length, 'x')}; });
    const int port = listener.Start("0.0.0.0", 0);
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> guest;
    guest.push_back(ConnectFrom(context, "127.0.0.2", port));
    asio::write(guest[0], asio::buffer(std::string("GET / HTTP/1.1\r\nHost: x\r\n\r\n")));
    const std::size_t heard = Hear(guest);  // bytes within a fifth of a second
    EXPECT_GT(heard, LongestRecord) << "a player's own record comes at once";
    EXPECT_LT(heard, Length / 2);
}

// Each connection is an open file, and a process may have only so many. A port takes at most a third of them, and one
// home at most a quarter of that.
TEST(Listener, OneHomeTakesOnlyItsPartOfTheOpenFiles) {
    constexpr rlim_t Files = 240;
    constexpr int Crowd = 100, MostOfHome = Files / 3 / 4;
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    const rlimit few{Files, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    server::Listener listener([](const server::HttpCall&) { return server::HttpReply{200, "{}"}; });
    setrlimit(RLIMIT_NOFILE, &limit);  // the clients of this test are open files of the same process
    const int port = listener.Start("0.0.0.0", 0);
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> crowd;
    for (int i = 0; i < Crowd; ++i) crowd.push_back(ConnectFrom(context, "127.0.0.2", port));
    EXPECT_EQ(StatusOf(Answer(port, "GET / HTTP/1.1\r\nHost: x\r\n\r\n")), "200");
    EXPECT_EQ(std::ranges::count_if(crowd, &IsOpen), MostOfHome);
    EXPECT_TRUE(IsOpen(crowd.back())) << "the oldest connections are closed, not the newest one";
}

// A greeting begins an encrypted connection. As soon as it begins, it counts with the longest length that it can have.
TEST(Listener, HoldsOnlySoMuchForUnfinishedGreetings) {
    constexpr rlim_t Files = 1200;
    constexpr int Crowd = 100, MostSilentOfHome = Files / 3 / 4;  // connections that have sent nothing
    const auto certificate = server::Certificate::In(engine::Files::Data());
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    const rlimit few{Files, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    server::Listener listener([](const server::HttpCall&) { return server::HttpReply{200, "{}"}; }, &certificate);
    setrlimit(RLIMIT_NOFILE, &limit);
    const int port = listener.Start("0.0.0.0", 0);
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> crowd;
    for (int i = 0; i < Crowd; ++i) {
        crowd.push_back(ConnectFrom(context, "127.0.0.2", port));
        // A greeting that announces 131072 bytes, of which only the first two come.
        asio::write(crowd.back(), asio::buffer("\x16\x03\x01\x00\x06\x01\x02\x00\x00\x03\x03", 11));
    }
    httplib::SSLClient other("127.0.0.1", port);
    other.enable_server_certificate_verification(false);
    EXPECT_TRUE(other.Get("/"));
    // A connection with such a greeting counts as much as five silent ones, so fewer than a quarter as many may stay.
    const auto areTooMany = [&] { return std::ranges::count_if(crowd, &IsOpen) > MostSilentOfHome / 4; };
    // On a busy machine, the server may receive the greetings later.
    for (int i = 0; i < 1000 && areTooMany(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_FALSE(areTooMany());
}

// A server without room closes a connection. That may be the very one whose call needs the room.
TEST(Connection, CanBeClosedWhileItsOwnCallComesIn) {
    asio::io_context context;
    struct FullServer : server::Connection::Keeper {
        std::shared_ptr<server::Connection> Only;
        void AnswerCall(server::Connection&, server::HttpCall) override {}
        void CountHeld(const server::Connection&, std::ptrdiff_t more) override {
            if (more > 500000) Only->Close();  // for the long body of the call below
        }
    } keeper;
    asio::ip::tcp::acceptor door(context, {asio::ip::make_address("127.0.0.1"), 0});
    asio::ip::tcp::socket client(context);
    client.connect(door.local_endpoint());
    keeper.Only = std::make_shared<server::Connection>(door.accept(), nullptr, keeper);
    asio::write(client, asio::buffer(std::string("POST / HTTP/1.1\r\nHost: x\r\nContent-Length: 1000000\r\n\r\n{")));
    keeper.Only->Start();
    context.run();
    EXPECT_TRUE(keeper.Only->IsClosed());
}

// A client that never calls, but greets again and again, is sent the certificate each time.
TEST(Connection, CountsTheBytesOfTheAnswerToAGreeting) {
    struct Counting : server::Connection::Keeper {
        std::size_t Sent = 0;
        void AnswerCall(server::Connection&, server::HttpCall) override {}
        void CountHeld(const server::Connection&, std::ptrdiff_t) override {}
        void CountSent(const server::Connection&, std::size_t bytes) override { Sent += bytes; }
    } keeper;
    const auto certificate = server::Certificate::In(Files::Data());
    SSL_CTX *context = SSL_CTX_new(TLS_server_method()), *clients = SSL_CTX_new(TLS_client_method());
    SSL_CTX_use_certificate_chain_file(context, certificate.File.c_str());
    SSL_CTX_use_PrivateKey_file(context, certificate.KeyFile.c_str(), SSL_FILETYPE_PEM);
    asio::io_context turns;
    asio::ip::tcp::acceptor door(turns, {asio::ip::make_address("127.0.0.1"), 0});
    std::thread guest([&, port = door.local_endpoint().port()] {
        BIO* client = BIO_new_ssl_connect(clients);
        BIO_set_conn_hostname(client, ("127.0.0.1:" + std::to_string(port)).c_str());
        EXPECT_EQ(BIO_do_handshake(client), 1);
        BIO_free_all(client);
    });
    std::make_shared<server::Connection>(door.accept(), context, keeper)->Start();
    turns.run();
    guest.join();
    EXPECT_GT(keeper.Sent, std::filesystem::file_size(certificate.File) / 2);  // the file is text, and so longer
    SSL_CTX_free(context);
    SSL_CTX_free(clients);
}

TEST(LocalServer, FailsWhenThePortThatItsOwnerNamedIsTaken) {
    server::Listener other([](const server::HttpCall&) { return server::HttpReply{}; });
    const int port = other.Start("127.0.0.1", 0);
    const server::LocalServer running(
        {.Folder = Files::Data(), .GamePort = port, .GamePortIsNamed = true, .BackendPort = 0});
    for (int i = 0; i < 20000 && !running.HasFailed() && !running.IsReady(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ASSERT_TRUE(running.HasFailed());
    EXPECT_NE(running.Trouble().find(std::to_string(port)), std::string::npos);
}

TEST(LocalServer, RenewsTheCopyOfItsRecords) {
    const std::filesystem::path copy = Files::Data() / "players-copy.sqlite";
    const server::LocalServer running(
        {.Folder = Files::Data(), .GamePort = 0, .BackendPort = 0, .CopyEvery = std::chrono::seconds(0)});
    const auto isThere = [&] {
        for (int i = 0; i < 20000 && !std::filesystem::exists(copy); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return std::filesystem::exists(copy);
    };
    ASSERT_TRUE(isThere());
    std::filesystem::remove(copy);
    EXPECT_TRUE(isThere());
}

TEST(LocalServer, GoesOnWhenItsClockIsSetBackByAYear) {
    server::Clock::Skipped = 365 * 86400;
    const server::LocalServer running({.Folder = Files::Data(), .GamePort = 0, .BackendPort = 0});
    while (!running.HasFailed() && !running.IsReady()) std::this_thread::yield();
    httplib::SSLClient line("127.0.0.1", running.GamePort());
    line.enable_server_certificate_verification(false);
    std::string token;
    const auto ask = [&](const char* path, const Json& data) {
        const auto answer = line.Post(path, {{"x-access-token", token}}, Json::Object({{"D", data}}).Text(), "");
        return engine::ParseJson(answer ? answer->body : "").Value;
    };
    token = ask(Endpoints::LOGIN, Json::Object())["AD"]["T"].AsString();
    const Json team = ask(Endpoints::TEAM_CREATE, Json::Object({{"M", Json::Object({{"TN", "Foxes"}})}}))["_id"];
    server::Clock::Skipped = 0;
    EXPECT_GT(ask(Endpoints::RIVAL_GET, Json::Object())["newRivals"].Size(), 0u) << "there are rivals to race against";
    const Json boards = ask(Endpoints::BOARD_GET, Json::Object({{"TI", team}}));
    // The player reports an amount (A) of 1 for the first task (T) of the first board (B).
    const Json progress = Json::Object({{"ID", boards["B"][0]["T"][0]["ID"]}, {"A", 1}});
    const Json work = ask(Endpoints::BOARD_UPDATE_TASK, Json::Object({{"TI", team}, {"T", Json::Array({progress})}}));
    EXPECT_EQ(work["B"][0]["T"][0]["A"].AsNumber(), 1) << "the player's work counts now, not only in a year";
}

TEST(LocalServer, SaysWhenItsFolderCannotBeUsed) {
    Files::Write(Files::Data() / "file", "");
    for (const std::filesystem::path& folder : {Files::Data() / "file", std::filesystem::path("/proc/nothing")}) {
        const server::LocalServer running({.Folder = folder, .GamePort = 0, .BackendPort = 0});
        for (int i = 0; i < 20000 && !running.HasFailed(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ASSERT_TRUE(running.HasFailed());
        EXPECT_NE(running.Trouble().find(folder.string()), std::string::npos);
    }
}

TEST(LocalServer, SaysInPlainWordsThatItsRecordsCannotBeOpened) {
    const std::filesystem::path folder = Files::Data() / "shut";
    std::filesystem::create_directories(folder / "players.sqlite");
    const server::LocalServer running({.Folder = folder, .GamePort = 0, .BackendPort = 0});
    while (!running.HasFailed() && !running.IsReady()) std::this_thread::yield();
    EXPECT_NE(running.Trouble().find("can't be read or written"), std::string::npos) << running.Trouble();
    EXPECT_EQ(running.Trouble().find("sqlite"), std::string::npos) << running.Trouble();
}

X509* ReadCertificate(const std::filesystem::path& file) {
    const std::string text = Files::Read(file).value_or("");
    BIO* source = BIO_new_mem_buf(text.data(), static_cast<int>(text.size()));
    X509* certificate = PEM_read_bio_X509(source, nullptr, nullptr, nullptr);
    BIO_free(source);
    return certificate;
}

// Makes the certificate valid only from a later time on, like one from a server whose clock was ahead.
void DateFrom(const server::Certificate& certificate, long secondsFromNow) {
    X509* changed = ReadCertificate(certificate.File);
    const std::string keyText = Files::Read(certificate.KeyFile).value_or("");
    BIO* keySource = BIO_new_mem_buf(keyText.data(), static_cast<int>(keyText.size()));
    EVP_PKEY* key = PEM_read_bio_PrivateKey(keySource, nullptr, nullptr, nullptr);
    X509_gmtime_adj(X509_getm_notBefore(changed), secondsFromNow);
    X509_sign(changed, key, EVP_sha256());
    BIO* target = BIO_new_file(certificate.File.c_str(), "w");
    PEM_write_bio_X509(target, changed);
    BIO_free(target);
    BIO_free(keySource);
    EVP_PKEY_free(key);
    X509_free(changed);
}

TEST(Certificate, IsRenewedForAWrongDateOrANewAddressButKeepsItsKey) {
    const auto made = server::Certificate::In(Files::Data());
    const auto text = Files::Read(made.File), key = Files::Read(made.KeyFile);
    const auto trusted = Files::Read(made.ForClients);
    server::Certificate::In(Files::Data());
    EXPECT_EQ(Files::Read(made.File), text) << "a good certificate stays";

    constexpr long FiveYears = 5L * 365 * 86400;
    DateFrom(made, FiveYears);
    server::Certificate::In(Files::Data());
    EXPECT_EQ(Files::Read(made.KeyFile), key);
    X509* healed = ReadCertificate(made.File);
    ASSERT_TRUE(healed);
    EXPECT_LT(X509_cmp_current_time(X509_get0_notBefore(healed)), 0);
    EXPECT_EQ(X509_check_ip_asc(healed, "10.1.2.3", 0), 0);
    X509_free(healed);

    server::Certificate::In(Files::Data(), {"10.1.2.3"});
    X509* moved = ReadCertificate(made.File);
    EXPECT_EQ(X509_check_ip_asc(moved, "10.1.2.3", 0), 1) << "the certificate names the new address";
    EXPECT_EQ(Files::Read(made.ForClients), trusted) << "players need no new file to trust the server";
    X509_free(moved);
}

// A full disk or an interrupted copy leaves half of a file.
TEST(Certificate, IsMadeAnewWhenItsFilesAreHalfWritten) {
    const auto made = server::Certificate::In(Files::Data());
    const std::string certificate = Files::Read(made.ForClients).value(), key = Files::Read(made.KeyFile).value();
    const auto serves = [&](const std::string& certificateNow, const std::string& keyNow) {
        // `File` gets the text of `ForClients`, too. The server can't use it there, so it must always make `File` anew.
        for (const auto& file : {made.File, made.ForClients}) Files::Write(file, certificateNow);
        Files::Write(made.KeyFile, keyNow);
        server::Certificate::In(Files::Data());
        server::Listener listener([](const server::HttpCall&) { return server::HttpReply{200, "{}"}; }, &made);
        httplib::SSLClient client("127.0.0.1", listener.Start("127.0.0.1", 0));
        client.set_ca_cert_path(made.ForClients.c_str());
        return static_cast<bool>(client.Get("/"));
    };
    // The first line, "-----BEGIN CERTIFICATE-----", has 27 bytes.
    for (const std::size_t size : {0u, 1u, 26u, 27u, 28u, 100u, 300u}) {
        EXPECT_TRUE(serves(certificate.substr(0, size), key)) << size;
        EXPECT_TRUE(serves(certificate + certificate.substr(0, size), key))
            << "a whole certificate and bytes of another: " << size;
        EXPECT_EQ(Files::Read(made.KeyFile), key) << "players trust this key";
        // A whole key has 241 bytes, so one of 200 is still damaged.
        EXPECT_TRUE(serves(certificate, key.substr(0, std::min<std::size_t>(size, 200)))) << size;
    }
}

TEST(FolderCopy, HoldsWhatARunningServerKnows) {
    const std::filesystem::path folder = Files::Data() / "server", copy = Files::Data() / "copy";
    server::Database players(folder / "players.sqlite");
    players.Run("CREATE TABLE people (name TEXT)");
    players.Transaction([&] { players.Run("INSERT INTO people VALUES ('Ada')"); });
    Files::Write(folder / "key.pem", "secret", /*onlyOwnerReads=*/true);
    server::CopyFolder(folder, copy / "");  // "copy/", as a shell completes it
    EXPECT_EQ(server::DatabaseFile::FirstValue(copy / "players.sqlite", "SELECT name FROM people"), "Ada");
    EXPECT_EQ(Files::Read(copy / "key.pem"), "secret");
    EXPECT_THROW(server::CopyFolder(folder, copy), std::runtime_error) << "an earlier copy isn't overwritten";
    EXPECT_THROW(server::CopyFolder(folder, folder / "within"), std::runtime_error);
    EXPECT_THROW(server::CopyFolder(folder / "nothing", Files::Data() / "other"), std::runtime_error);
    EXPECT_FALSE(std::filesystem::exists(Files::Data() / "other"));
}

}  // namespace
