/*
 * Runs the HTTP client against servers that the tests start themselves and checks the outcome,
 * status, body and saved file of each request. The fixture sets up a data folder, a scripted
 * server and a program context, in that order, since the later two use the folder. Most tests go
 * through wait(), which sends one request and polls the shared client until nothing is pending;
 * the tests on cancelling and parallel requests poll it themselves. Replies are delivered from
 * poll(), and a request lives as long as its ScopedRequest handle. RawServer handlers speak HTTP
 * by hand where a connection has to misbehave.
 */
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
#include "tests/RawServer.h"
#include "tests/TemporaryFolder.h"

using Outcome = HttpReply::Outcome;

class HttpTest : public testing::Test {
protected:
    // Returns the reply of one request. It polls until the whole client is idle, so requests still
    // pending from elsewhere would be waited for too. If no reply came, value() throws and the
    // test fails.
    HttpReply wait(HttpRequest request) {
        std::optional<HttpReply> got;
        // The handle needs a name: a discarded temporary would cancel the request at once. It is
        // declared after the optional, so it is destroyed before the variable the handler writes
        // to.
        const HttpClient::ScopedRequest handle =
            httpClient().send(std::move(request), [&](const HttpReply& reply) { got = reply; });
        EXPECT_FALSE(got) << "the handler was called inside send";
        while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
        return got.value();
    }

    // Declared first because the server and the context are built from it; members are destroyed
    // in reverse, so the folder outlasts both.
    const TemporaryFolder own;
    StandinServers server{own};
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
};

// Connects and sends nothing.
class RawClient {
public:
    // Non-blocking, so that connect returns at once even when the server's queue is full; a
    // blocking connect would hang the test here.
    explicit RawClient(int port) : socket_(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0)) {
        const sockaddr_in address{
            .sin_family = AF_INET, .sin_port = htons(std::uint16_t(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        (void)!::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }
    ~RawClient() { ::close(socket_); }

private:
    // Owned by this object and closed in its destructor. The test holds clients by unique_ptr, so
    // a growing vector moves pointers and the descriptor is not closed early.
    int socket_;
};

TEST_F(HttpTest, HttpRequestsSendTheirFieldsAndReturnTheReply) {
    server.setReply("version.php@ac=dwurl", R"({"st": 0})");
    // Unescaped, the & in the name would split it into a second field "a", and the + could be read
    // as a space. The server must get the text back unchanged.
    const HttpReply reply =
        wait({.url = server.url() + "/version.php?", .queryFields = {{"ac", "dwurl"}, {"name", "刀 &a=+%"}}});
    EXPECT_TRUE(reply.hasStatus200());
    EXPECT_TRUE(reply.mayHaveReachedServer);
    EXPECT_EQ(reply.body, R"({"st": 0})");
    // Header names are matched without regard to case. The body {"st": 0} is 9 bytes long.
    EXPECT_EQ(reply.header("content-LENGTH"), "9");
    EXPECT_EQ(server.receivedRequests().at(0).values.toJson(), R"({"ac":"dwurl","name":"刀 &a=+%"})");
    EXPECT_EQ(server.receivedRequests().at(0).method, "GET");

    wait({.url = server.url(),
          .headers = {{"Content-Type", "application/json"}},
          .postBody = R"({"Body": {"m": "x"}})"});
    EXPECT_EQ(server.receivedRequests().at(1).module, "x");
    // An empty body still makes a POST, while the first request, with no body at all, was a GET.
    // The URL already has a query, so y must be joined to x=1 and not replace it.
    wait({.url = server.url() + "/b?x=1", .queryFields = {{"y", "2"}}, .postBody = ""});
    EXPECT_EQ(server.receivedRequests().at(2).method, "POST");
    EXPECT_EQ(server.receivedRequests().at(2).values.toJson(), R"({"x":"1","y":"2"})");
}

TEST_F(HttpTest, EachHttpRequestReportsItsOutcome) {
    server.setReply("slow", "#delay 5\n{}");
    server.setReply("cut", "#cut\n{}");
    server.setReply("error", "#status 500\n{}");
    // Reads one byte and returns without answering, so the client loses the connection before any
    // status arrives. The odd (void)! drops the result of read without a warning about an unused
    // value.
    const RawServer mute([](int connection) {
        char byte;
        (void)!::read(connection, &byte, 1);
    });
    std::string closedUrl;
    {
        // This server is gone at the end of the block, so nothing listens at its URL any more and
        // the connection is refused.
        const RawServer gone(nullptr);
        closedUrl = gone.url;
    }
    struct {
        std::string url;
        Outcome outcome;
        // Tells whether the server may have acted on the request. False means that repeating it
        // cannot do the work twice.
        bool sent;
        // Stays 0 until a status line arrives. The cut reply has 200 because its connection breaks
        // after the status.
        int status;
    } const cases[] = {
        {server.url() + "/error", Outcome::Completed, true, 500},
        {server.url() + "/slow", Outcome::TimedOut, true, 0},
        {server.url() + "/cut", Outcome::ConnectionLost, true, 200},
        {mute.url, Outcome::ConnectionLost, true, 0},
        {closedUrl, Outcome::ServerDown, false, 0},
        {"http://unknown.invalid/", Outcome::NoNetwork, false, 0},
        {"ftp://127.0.0.1/", Outcome::NoNetwork, false, 0},
        {"file:///etc/passwd", Outcome::NoNetwork, false, 0},
        {"", Outcome::NoNetwork, false, 0},
    };
    for (const auto& c : cases) {
        const HttpReply reply = wait({.url = c.url, .postBody = "{}", .totalTimeoutSeconds = 0.5});
        EXPECT_EQ(int(reply.outcome), int(c.outcome)) << c.url << ": " << reply.errorText;
        EXPECT_EQ(reply.mayHaveReachedServer, c.sent) << c.url;
        EXPECT_EQ(reply.statusCode, c.status) << c.url;
        // A status of 500 still counts as Completed: the outcome describes the transport and not
        // the server's verdict.
        EXPECT_EQ(reply.errorText.empty(), c.outcome == Outcome::Completed) << c.url;
        EXPECT_TRUE(theLog().recentLinesContain(reply.errorText) || reply.errorText.empty()) << c.url;
    }
}

TEST_F(HttpTest, StalledConnectionsAndDownloadsTimeOutEarly) {
    // The clock starts when the lambda is created, so the limit of 20 seconds below covers both
    // halves of the test, far less than the 60 seconds each request is allowed in total.
    const auto seconds = [begin = std::chrono::steady_clock::now()] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    };
    const RawServer full(nullptr);  // Its queue for new connections gets full.
    // Kept to the end of the test, so that the connections hold their places in the server's
    // queue.
    std::vector<std::unique_ptr<RawClient>> queue;
    for (int i = 0; i < 12; ++i) queue.push_back(std::make_unique<RawClient>(full.port));
    const HttpReply reply =
        wait({.url = full.url, .postBody = "buy", .totalTimeoutSeconds = 60, .connectTimeoutSeconds = 0.4});
    EXPECT_EQ(int(reply.outcome), int(Outcome::TimedOut));
    // A timeout while connecting differs from the slow reply in the test above, which also times
    // out but may have reached the server.
    EXPECT_FALSE(reply.mayHaveReachedServer) << "the request cannot have been received";

    const RawServer stops([](int connection) {
        char data[4096];
        if (::read(connection, data, sizeof data) <= 0) return;
        // Announces 9 bytes and sends 4, so the client goes on waiting for the other 5.
        const std::string_view half = "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf";
        (void)!::write(connection, half.data(), half.size());
        // Waits until the client closes its end. Returning earlier would turn the stall into a
        // lost connection.
        while (::read(connection, data, sizeof data) != 0) {
        }
    });
    const std::string path = own / "update.zip";
    EXPECT_EQ(
        int(wait({.url = stops.url, .totalTimeoutSeconds = 60, .downloadPath = path, .downloadStallTimeoutSeconds = 1})
                .outcome),
        int(Outcome::TimedOut));
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_LT(seconds(), 20);
}

TEST_F(HttpTest, APostRequestIsNeverSentTwice) {
    // Atomic because the server's handler counts while the test's own thread is polling.
    std::atomic<int> received = 0;
    // This server replies to the first request of a connection and closes it after the second.
    const RawServer shop([&](int connection) {
        char data[4096];
        if (::read(connection, data, sizeof data) <= 0) return;
        ++received;
        const std::string_view answer = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}";
        (void)!::write(connection, answer.data(), answer.size());
        if (::read(connection, data, sizeof data) > 0) ++received;
    });
    EXPECT_TRUE(wait({.url = shop.url, .postBody = "{}"}).hasStatus200());
    // Travels on the connection kept open by the first request, which the server closes
    // unanswered. A silent retry on a new connection would be answered with 200 and raise the
    // count to 3.
    const HttpReply reply = wait({.url = shop.url, .postBody = "buy"});
    EXPECT_EQ(int(reply.outcome), int(Outcome::ConnectionLost));
    EXPECT_TRUE(reply.mayHaveReachedServer);
    EXPECT_EQ(received, 2);
}

TEST_F(HttpTest, RepliesBeyondTheLimitAreCutOff) {
    const RawServer talks([](int connection) {
        char data[4096] = {};
        if (::read(connection, data, sizeof data) <= 0) return;
        // Without a Content-Length the client cannot refuse the reply in advance; it has to count
        // the bytes as they come in.
        const std::string_view start = "HTTP/1.1 200 OK\r\n\r\n";
        (void)!::write(connection, start.data(), start.size());
        // Sends until the client hangs up. MSG_NOSIGNAL makes send fail then, where a SIGPIPE
        // would end the whole test program.
        while (::send(connection, data, sizeof data, MSG_NOSIGNAL) > 0) {
        }
    });
    // The empty path collects the reply in memory, the other one writes it to a file; the limit
    // holds for both.
    for (const std::string& path : {std::string(), own / "update.zip"}) {
        const HttpReply reply =
            wait({.url = talks.url, .totalTimeoutSeconds = 60, .downloadPath = path, .maxReceivedBytes = 1e6});
        EXPECT_EQ(int(reply.outcome), int(Outcome::TooLarge));
        EXPECT_LE(reply.body.size(), 1e6);
        EXPECT_FALSE(std::filesystem::exists(own / "update.zip"));
    }
}

TEST_F(HttpTest, HttpHandlersCanSendAndCancelRequests) {
    server.setReply("a", "{}");
    const HttpRequest request{.url = server.url() + "/a"};
    int replyCount = 0;
    struct Screen {
        HttpClient::ScopedRequest first, second;
    };
    auto screen = std::make_unique<Screen>();
    std::optional<HttpClient::ScopedRequest> next;
    // Runs inside poll. The reset destroys the handle of the very request being answered, yet
    // request and next are used afterwards, so the client must keep a running handler alive
    // without its handle.
    const auto close = [&](const HttpReply&) {  // The first reply cancels the other request.
        ++replyCount;
        screen.reset();
        next = httpClient().send(request, [&](const HttpReply&) { ++replyCount; });
    };
    screen->first = httpClient().send(request, close);
    screen->second = httpClient().send(request, close);
    {
        // Destroyed at the end of the block, before the first poll, which cancels the request.
        const HttpClient::ScopedRequest dropped =
            httpClient().send(request, [&](const HttpReply&) { ADD_FAILURE() << "a cancelled request got its reply"; });
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
    // One reply from the first pair plus one for the request sent inside the handler. A third
    // would mean that the cancelled one was still delivered.
    EXPECT_EQ(replyCount, 2);
}

TEST_F(HttpTest, HttpRequestsRunInParallel) {
    server.setReply("a", "#delay 0.5\n{}");
    std::vector<HttpClient::ScopedRequest> handles;
    int replyCount = 0;
    for (int i = 0; i < 8; ++i)
        handles.push_back(httpClient().send({.url = server.url() + "/a"},
                                            [&](const HttpReply& reply) { replyCount += reply.hasStatus200(); }));
    const auto start = std::chrono::steady_clock::now();
    while (httpClient().hasPendingRequests()) httpClient().poll(0.1);
    EXPECT_EQ(replyCount, 8);
    // One after another, eight replies of 0.5 seconds would take 4 seconds. The limit leaves room
    // for two rounds but not for three.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(1400));
}

TEST_F(HttpTest, OnlyCompleteDownloadsAreSaved) {
    const std::string large(3'000'000, 'x'), path = own / "update.zip";
    own.put("files/v5.zip", large);
    server.setReply("moved", "#status 302\nelsewhere");
    server.setReply("cut", "#cut\nhalf");
    std::vector<double> progress;
    double total = 0;
    const auto onProgress = [&](double done, double all) { progress.push_back(done), total = all; };

    EXPECT_TRUE(
        wait({.url = server.url() + "/files/v5.zip", .downloadPath = path, .onProgress = onProgress}).hasStatus200());
    EXPECT_EQ(Files::readFileAt(path), large);
    EXPECT_EQ(total, 3e6);
    EXPECT_EQ(progress.back(), 3e6);
    // Progress may repeat a value but must not go backwards.
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));

    // Removes the good download, so that the final loop sees just what the failed ones leave
    // behind.
    std::filesystem::remove(path);
    // A reply without status 200 goes to the body even when a download path is given, so an error
    // page cannot pass for the update.
    EXPECT_EQ(wait({.url = server.url() + "/moved", .downloadPath = path}).body, "elsewhere");
    EXPECT_EQ(int(wait({.url = server.url() + "/cut", .downloadPath = path}).outcome), int(Outcome::ConnectionLost));
    EXPECT_FALSE(wait({.url = server.url() + "/files/none.zip", .downloadPath = path}).hasStatus200());
    EXPECT_EQ(int(wait({.url = server.url() + "/files/v5.zip", .downloadPath = own / "no/folder"}).outcome),
              int(Outcome::SaveFailed));
    // Looks at the whole folder and not just at the path, which also catches partial files under
    // other names.
    for (const auto& entry : std::filesystem::directory_iterator(std::string(own)))
        EXPECT_EQ(entry.path().filename(), "files");
}
