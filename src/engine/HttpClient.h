#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Context.h"

struct HttpRequest {
    using Fields = std::vector<std::pair<std::string, std::string>>;

    std::string url;
    Fields queryFields;  // They are added to the URL, with their values percent-encoded.
    Fields headers;
    std::optional<std::string> postBody;  // Without a body, the request is a GET. The default type is JSON.
    double totalTimeoutSeconds = 10;      // This is the limit for the whole request.
    std::string downloadPath;             // A reply with status 200 is saved here, and its body is left empty.
    std::function<void(double receivedBytes, double totalBytes)> onProgress;  // The total is 0 if it is unknown.
    double connectTimeoutSeconds = 15;
    int downloadStallTimeoutSeconds = 30;  // A download ends if it receives nothing for so long.
    double maxReceivedBytes = 4e6;
};

struct HttpReply {
    enum class Outcome {
        Completed,   // The server has replied, with any status.
        NoNetwork,   // The server's name or the way to it is unknown.
        ServerDown,  // The connection was refused.
        TimedOut,
        ConnectionLost,
        SaveFailed,
        TooLarge,
    };
    Outcome outcome = Outcome::NoNetwork;
    bool mayHaveReachedServer = false;  // If so, a purchase must not be sent again.
    int statusCode = 0;
    HttpRequest::Fields headers;
    std::string body;
    std::string errorText;  // This is for the log, and not for the player.

    bool hasStatus200() const { return outcome == Outcome::Completed && statusCode == 200; }
    std::string_view header(std::string_view headerName) const;  // The case of the name does not matter.
};

// Sends any number of requests at once. The frame loop calls `poll`, which calls the handlers of the replies. Redirects
// are not followed.
class HttpClient {
    struct Transfer;
    struct Pool;

public:
    // Cancels the request when it is destroyed; the reply handler is not called then.
    class ScopedRequest {
    public:
        ScopedRequest() = default;
        ScopedRequest(ScopedRequest&& other) noexcept = default;
        ScopedRequest& operator=(ScopedRequest&& other) noexcept;
        ~ScopedRequest() { cancel(); }
        void cancel();

    private:
        friend HttpClient;
        std::weak_ptr<Transfer> transfer_;
    };
    using ReplyCallback = std::function<void(const HttpReply&)>;

    HttpClient();
    ~HttpClient();

    // `onReply` is called once, during a later `poll`.
    [[nodiscard]] ScopedRequest send(HttpRequest request, ReplyCallback onReply);
    void poll(double maxWaitSeconds = 0);
    bool hasPendingRequests() const;

    // This is sent with each request to `LaunchOptions::serverUrlOverride` and to no other server. Stand-in servers
    // reply only to programs that know it. It is empty if they need none.
    std::string standInToken;

private:
    std::shared_ptr<Pool> pool_;
};

inline HttpClient& httpClient() {
    return context().service<HttpClient>();
}
