#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/HttpClient.h"
#include "engine/Log.h"
#include "standin/StandinServers.h"
#include "tests/TemporaryFolder.h"

using End = HttpReply::Outcome;

class HttpTest : public testing::Test {
protected:
    HttpReply wait(HttpRequest request) {
        std::optional<HttpReply> got;
        const HttpClient::RequestHandle ticket =
            httpClient().send(std::move(request), [&](const HttpReply& reply) { got = reply; });
        EXPECT_FALSE(got) << "never inside send";
        while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
        return got.value();
    }

    const TemporaryFolder own;
    StandinServers server{own};
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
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
    server.setReply("version.php@ac=dwurl", R"({"st": 0})");
    const HttpReply reply =
        wait({.url = server.url() + "/version.php?", .queryFields = {{"ac", "dwurl"}, {"name", "刀 &a=+%"}}});
    EXPECT_TRUE(reply.isOk());
    EXPECT_TRUE(reply.mayHaveReachedServer);
    EXPECT_EQ(reply.body, R"({"st": 0})");
    EXPECT_EQ(reply.header("content-LENGTH"), "9");
    EXPECT_EQ(server.receivedRequests().at(0).values.toJson(), R"({"ac":"dwurl","name":"刀 &a=+%"})");
    EXPECT_EQ(server.receivedRequests().at(0).method, "GET");

    wait({.url = server.url(),
          .headers = {{"Content-Type", "application/json"}},
          .postBody = R"({"Body": {"m": "x"}})"});
    EXPECT_EQ(server.receivedRequests().at(1).module, "x");
    wait({.url = server.url() + "/b?x=1", .queryFields = {{"y", "2"}}, .postBody = ""});
    EXPECT_EQ(server.receivedRequests().at(2).method, "POST");
    EXPECT_EQ(server.receivedRequests().at(2).values.toJson(), R"({"x":"1","y":"2"})");
}

TEST_F(HttpTest, TellsHowARequestEnded) {
    server.setReply("slow", "#delay 5\n{}");
    server.setReply("cut", "#cut\n{}");
    server.setReply("error", "#status 500\n{}");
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
        {server.url() + "/error", End::Completed, true, 500},
        {server.url() + "/slow", End::TimedOut, true, 0},
        {server.url() + "/cut", End::ConnectionLost, true, 200},
        {mute.url, End::ConnectionLost, true, 0},
        {nobody, End::ServerDown, false, 0},
        {"http://nobody.invalid/", End::NoNetwork, false, 0},
        {"ftp://127.0.0.1/", End::NoNetwork, false, 0},
        {"file:///etc/passwd", End::NoNetwork, false, 0},
        {"", End::NoNetwork, false, 0},
    };
    for (const auto& c : cases) {
        const HttpReply reply = wait({.url = c.url, .postBody = "{}", .timeoutSeconds = 0.5});
        EXPECT_EQ(int(reply.outcome), int(c.end)) << c.url << ": " << reply.errorText;
        EXPECT_EQ(reply.mayHaveReachedServer, c.sent) << c.url;
        EXPECT_EQ(reply.statusCode, c.status) << c.url;
        EXPECT_EQ(reply.errorText.empty(), c.end == End::Completed) << c.url;
        EXPECT_TRUE(theLog().contains(reply.errorText) || reply.errorText.empty()) << c.url;
    }
}

TEST_F(HttpTest, WhatStandsStillIsGivenUpBeforeItsTime) {
    const auto seconds = [begin = std::chrono::steady_clock::now()] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    };
    const RawServer full(nullptr);  // nobody opens, and there is no more room before the door
    std::vector<std::unique_ptr<RawClient>> queue;
    for (int i = 0; i < 12; ++i) queue.push_back(std::make_unique<RawClient>(full.port));
    const HttpReply unheard =
        wait({.url = full.url, .postBody = "buy", .timeoutSeconds = 60, .connectTimeoutSeconds = 0.4});
    EXPECT_EQ(int(unheard.outcome), int(End::TimedOut));
    EXPECT_FALSE(unheard.mayHaveReachedServer) << "it may be sent again";

    const RawServer stops([](int connection) {
        char data[4096];
        if (::read(connection, data, sizeof data) <= 0) return;
        const std::string_view half = "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf";
        (void)!::write(connection, half.data(), half.size());
        while (::read(connection, data, sizeof data) != 0) {
        }
    });
    const std::string path = own / "update.zip";
    EXPECT_EQ(
        int(wait({.url = stops.url, .timeoutSeconds = 60, .downloadPath = path, .stallTimeoutSeconds = 1}).outcome),
        int(End::TimedOut));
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
    EXPECT_TRUE(wait({.url = shop.url, .postBody = "{}"}).isOk());
    const HttpReply reply = wait({.url = shop.url, .postBody = "buy"});
    EXPECT_EQ(int(reply.outcome), int(End::ConnectionLost));
    EXPECT_TRUE(reply.mayHaveReachedServer);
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
        const HttpReply reply =
            wait({.url = talks.url, .timeoutSeconds = 60, .downloadPath = path, .maxBodyBytes = 1e6});
        EXPECT_EQ(int(reply.outcome), int(End::TooLarge));
        EXPECT_LE(reply.body.size(), 1e6);
        EXPECT_FALSE(std::filesystem::exists(own / "update.zip"));
    }
}

TEST_F(HttpTest, HandlersMayDoAnything) {
    server.setReply("a", "{}");
    const HttpRequest request{.url = server.url() + "/a"};
    int heard = 0;
    struct Screen {
        HttpClient::RequestHandle first, second;
    };
    auto screen = std::make_unique<Screen>();
    std::optional<HttpClient::RequestHandle> next;
    const auto close = [&](const HttpReply&) {  // whichever comes first takes the other with it
        ++heard;
        screen.reset();
        next = httpClient().send(request, [&](const HttpReply&) { ++heard; });
    };
    screen->first = httpClient().send(request, close);
    screen->second = httpClient().send(request, close);
    {
        const HttpClient::RequestHandle dropped =
            httpClient().send(request, [&](const HttpReply&) { ADD_FAILURE() << "nobody waits"; });
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
    EXPECT_EQ(heard, 2);
}

TEST_F(HttpTest, ManyRequestsTravelSideBySide) {
    server.setReply("a", "#delay 0.5\n{}");
    std::vector<HttpClient::RequestHandle> tickets;
    int heard = 0;
    for (int i = 0; i < 8; ++i)
        tickets.push_back(
            httpClient().send({.url = server.url() + "/a"}, [&](const HttpReply& reply) { heard += reply.isOk(); }));
    const auto start = std::chrono::steady_clock::now();
    while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
    EXPECT_EQ(heard, 8);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(1400));
}

TEST_F(HttpTest, ADownloadIsSavedWholeOrNotAtAll) {
    const std::string large(3'000'000, 'x'), path = own / "update.zip";
    own.put("files/v5.zip", large);
    server.setReply("moved", "#status 302\nelsewhere");
    server.setReply("cut", "#cut\nhalf");
    std::vector<double> progress;
    double total = 0;
    const auto told = [&](double done, double all) { progress.push_back(done), total = all; };

    EXPECT_TRUE(wait({.url = server.url() + "/files/v5.zip", .downloadPath = path, .onProgress = told}).isOk());
    EXPECT_EQ(Files::readFileAt(path), large);
    EXPECT_EQ(total, 3e6);
    EXPECT_EQ(progress.back(), 3e6);
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));

    std::filesystem::remove(path);
    EXPECT_EQ(wait({.url = server.url() + "/moved", .downloadPath = path}).body, "elsewhere");
    EXPECT_EQ(int(wait({.url = server.url() + "/cut", .downloadPath = path}).outcome), int(End::ConnectionLost));
    EXPECT_FALSE(wait({.url = server.url() + "/files/none.zip", .downloadPath = path}).isOk());
    EXPECT_EQ(int(wait({.url = server.url() + "/files/v5.zip", .downloadPath = own / "no/folder"}).outcome),
              int(End::SaveFailed));
    for (const auto& entry : std::filesystem::directory_iterator(std::string(own)))
        EXPECT_EQ(entry.path().filename(), "files");
}
