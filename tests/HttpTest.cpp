#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "standin/Standin.h"
#include "tests/TemporaryFolder.h"

using End = HttpReply::End;

class HttpTest : public testing::Test {
protected:
    HttpReply wait(HttpRequest request) {
        std::optional<HttpReply> got;
        const Http::Ticket ticket = http().send(std::move(request), [&](const HttpReply& reply) { got = reply; });
        EXPECT_FALSE(got) << "never inside send";
        while (http().busy()) http().pump(0.1);
        return got.value();
    }

    const TemporaryFolder own;
    Standin server{own};
    const Context run{Options{.data = own, .assets = own / "none", .offscreen = true}};
};

// Listens, and then does what it is told with each connection in turn.
class RawServer {
public:
    explicit RawServer(std::function<void(int connection)> serve) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        ::bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        ::listen(socket_, 5);
        port = ntohs(address.sin_port);
        url = fmt::format("http://127.0.0.1:{}/", port);
        if (!serve) return;
        thread_ = std::thread([this, serve = std::move(serve)] {
            for (int connection; (connection = ::accept(socket_, nullptr, nullptr)) >= 0; ::close(connection)) {
                const timeval patience{.tv_sec = 2};
                ::setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
                serve(connection);
            }
        });
    }
    ~RawServer() {
        ::shutdown(socket_, SHUT_RDWR);
        if (thread_.joinable()) thread_.join();
        ::close(socket_);
    }
    std::string url;
    int port;

private:
    int socket_;
    std::thread thread_;
};

// Knocks, and says nothing.
class RawClient {
public:
    explicit RawClient(int port) : socket_(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0)) {
        const sockaddr_in address{
            .sin_family = AF_INET, .sin_port = htons(std::uint16_t(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        (void)!::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }
    ~RawClient() { ::close(socket_); }

private:
    int socket_;
};

TEST_F(HttpTest, AsksAndHears) {
    server.answer("version.php@ac=dwurl", R"({"st": 0})");
    const HttpReply reply =
        wait({.url = server.url() + "/version.php?", .query = {{"ac", "dwurl"}, {"name", "刀 &a=+%"}}});
    EXPECT_TRUE(reply.ok());
    EXPECT_TRUE(reply.sent);
    EXPECT_EQ(reply.body, R"({"st": 0})");
    EXPECT_EQ(reply.header("content-LENGTH"), "9");
    EXPECT_EQ(server.requests().at(0).values.toJson(), R"({"ac":"dwurl","name":"刀 &a=+%"})");
    EXPECT_EQ(server.requests().at(0).method, "GET");

    wait({.url = server.url(), .headers = {{"Content-Type", "application/json"}}, .post = R"({"Body": {"m": "x"}})"});
    EXPECT_EQ(server.requests().at(1).m, "x");
    wait({.url = server.url() + "/b?x=1", .query = {{"y", "2"}}, .post = ""});
    EXPECT_EQ(server.requests().at(2).method, "POST");
    EXPECT_EQ(server.requests().at(2).values.toJson(), R"({"x":"1","y":"2"})");
}

TEST_F(HttpTest, TellsHowARequestEnded) {
    server.answer("slow", "#delay 5\n{}");
    server.answer("cut", "#cut\n{}");
    server.answer("error", "#status 500\n{}");
    const RawServer mute([](int connection) {
        char byte;
        (void)!::read(connection, &byte, 1);
    });
    std::string nobody;
    {
        const RawServer gone(nullptr);
        nobody = gone.url;
    }
    struct {
        std::string url;
        End end;
        bool sent;
        int status;
    } const cases[] = {
        {server.url() + "/error", End::Answered, true, 500},
        {server.url() + "/slow", End::TimedOut, true, 0},
        {server.url() + "/cut", End::Cut, true, 200},
        {mute.url, End::Cut, true, 0},
        {nobody, End::NoAnswer, false, 0},
        {"http://nobody.invalid/", End::NoNetwork, false, 0},
        {"ftp://127.0.0.1/", End::NoNetwork, false, 0},
        {"file:///etc/passwd", End::NoNetwork, false, 0},
        {"", End::NoNetwork, false, 0},
    };
    for (const auto& c : cases) {
        const HttpReply reply = wait({.url = c.url, .post = "{}", .timeout = 0.5});
        EXPECT_EQ(int(reply.end), int(c.end)) << c.url << ": " << reply.error;
        EXPECT_EQ(reply.sent, c.sent) << c.url;
        EXPECT_EQ(reply.status, c.status) << c.url;
        EXPECT_EQ(reply.error.empty(), c.end == End::Answered) << c.url;
        EXPECT_TRUE(theLog().has(reply.error) || reply.error.empty()) << c.url;
    }
}

TEST_F(HttpTest, WhatStandsStillIsGivenUpBeforeItsTime) {
    const auto seconds = [begin = std::chrono::steady_clock::now()] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    };
    const RawServer full(nullptr);  // nobody opens, and there is no more room before the door
    std::vector<std::unique_ptr<RawClient>> queue;
    for (int i = 0; i < 12; ++i) queue.push_back(std::make_unique<RawClient>(full.port));
    const HttpReply unheard = wait({.url = full.url, .post = "buy", .timeout = 60, .connecting = 0.4});
    EXPECT_EQ(int(unheard.end), int(End::TimedOut));
    EXPECT_FALSE(unheard.sent) << "it may be sent again";

    const RawServer stops([](int connection) {
        char data[4096];
        if (::read(connection, data, sizeof data) <= 0) return;
        const std::string_view half = "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf";
        (void)!::write(connection, half.data(), half.size());
        while (::read(connection, data, sizeof data) != 0) {
        }
    });
    const std::string path = own / "update.zip";
    EXPECT_EQ(int(wait({.url = stops.url, .timeout = 60, .saveTo = path, .silence = 1}).end), int(End::TimedOut));
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_LT(seconds(), 20);
}

TEST_F(HttpTest, APurchaseIsNeverSentTwice) {
    std::atomic<int> received = 0;
    // Answers the first request of a connection, and takes the second without a word.
    const RawServer shop([&](int connection) {
        char data[4096];
        if (::read(connection, data, sizeof data) <= 0) return;
        ++received;
        const std::string_view answer = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}";
        (void)!::write(connection, answer.data(), answer.size());
        if (::read(connection, data, sizeof data) > 0) ++received;
    });
    EXPECT_TRUE(wait({.url = shop.url, .post = "{}"}).ok());
    const HttpReply reply = wait({.url = shop.url, .post = "buy"});
    EXPECT_EQ(int(reply.end), int(End::Cut));
    EXPECT_TRUE(reply.sent);
    EXPECT_EQ(received, 2);
}

TEST_F(HttpTest, WhoeverNeverStopsIsNotHeardToTheEnd) {
    const RawServer talks([](int connection) {
        char data[4096] = {};
        if (::read(connection, data, sizeof data) <= 0) return;
        const std::string_view start = "HTTP/1.1 200 OK\r\n\r\n";
        (void)!::write(connection, start.data(), start.size());
        while (::send(connection, data, sizeof data, MSG_NOSIGNAL) > 0) {
        }
    });
    for (const std::string& path : {std::string(), own / "update.zip"}) {
        const HttpReply reply = wait({.url = talks.url, .timeout = 60, .saveTo = path, .most = 1e6});
        EXPECT_EQ(int(reply.end), int(End::TooLong));
        EXPECT_LE(reply.body.size(), 1e6);
        EXPECT_FALSE(std::filesystem::exists(own / "update.zip"));
    }
}

TEST_F(HttpTest, HandlersMayDoAnything) {
    server.answer("a", "{}");
    const HttpRequest request{.url = server.url() + "/a"};
    int heard = 0;
    struct Screen {
        Http::Ticket first, second;
    };
    auto screen = std::make_unique<Screen>();
    std::optional<Http::Ticket> next;
    const auto close = [&](const HttpReply&) {  // whichever comes first takes the other with it
        ++heard;
        screen.reset();
        next = http().send(request, [&](const HttpReply&) { ++heard; });
    };
    screen->first = http().send(request, close);
    screen->second = http().send(request, close);
    {
        const Http::Ticket dropped = http().send(request, [&](const HttpReply&) { ADD_FAILURE() << "nobody waits"; });
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    while (http().busy()) http().pump(0.1);
    EXPECT_EQ(heard, 2);
}

TEST_F(HttpTest, ManyRequestsTravelSideBySide) {
    server.answer("a", "#delay 0.5\n{}");
    std::vector<Http::Ticket> tickets;
    int heard = 0;
    for (int i = 0; i < 8; ++i)
        tickets.push_back(
            http().send({.url = server.url() + "/a"}, [&](const HttpReply& reply) { heard += reply.ok(); }));
    const auto start = std::chrono::steady_clock::now();
    while (http().busy()) http().pump(0.1);
    EXPECT_EQ(heard, 8);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(1400));
}

TEST_F(HttpTest, ADownloadIsSavedWholeOrNotAtAll) {
    const std::string large(3'000'000, 'x'), path = own / "update.zip";
    own.put("files/v5.zip", large);
    server.answer("moved", "#status 302\nelsewhere");
    server.answer("cut", "#cut\nhalf");
    std::vector<double> progress;
    double total = 0;
    const auto told = [&](double done, double all) { progress.push_back(done), total = all; };

    EXPECT_TRUE(wait({.url = server.url() + "/files/v5.zip", .saveTo = path, .progress = told}).ok());
    EXPECT_EQ(Files::readPath(path), large);
    EXPECT_EQ(total, 3e6);
    EXPECT_EQ(progress.back(), 3e6);
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));

    std::filesystem::remove(path);
    EXPECT_EQ(wait({.url = server.url() + "/moved", .saveTo = path}).body, "elsewhere");
    EXPECT_EQ(int(wait({.url = server.url() + "/cut", .saveTo = path}).end), int(End::Cut));
    EXPECT_FALSE(wait({.url = server.url() + "/files/none.zip", .saveTo = path}).ok());
    EXPECT_EQ(int(wait({.url = server.url() + "/files/v5.zip", .saveTo = own / "no/folder"}).end), int(End::NotSaved));
    for (const auto& entry : std::filesystem::directory_iterator(std::string(own)))
        EXPECT_EQ(entry.path().filename(), "files");
}
