#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Context.h"

// What to ask a server for, and how long to wait for it.
struct HttpRequest {
    using Fields = std::vector<std::pair<std::string, std::string>>;

    std::string url;     // http or https
    Fields queryFields;  // added to the address, its values percent-encoded
    Fields headers;
    std::optional<std::string> postBody;  // the body, usually JSON; a request without one is a GET
    double timeoutSeconds = 10;           // seconds, for all of it
    std::string downloadPath;             // a path: what comes with status 200 goes there and not into the reply
    std::function<void(double done, double total)> onProgress;  // bytes received; a total of 0 is unknown
    double connectTimeoutSeconds = 15;                          // seconds, after which nobody is there
    int stallTimeoutSeconds = 30;  // seconds, after which a download that brings nothing is given up
    double maxBodyBytes = 4e6;     // bytes; whoever sends more is not heard to the end
};

// How a request ended, and what came back.
struct HttpReply {
    enum class Outcome {
        Completed,   // whatever the status
        NoNetwork,   // no name or no way to the server
        ServerDown,  // nobody listens there
        TimedOut,
        ConnectionLost,  // the connection broke
        SaveFailed,      // the disk took no more
        TooLarge,        // more than was wanted
    };
    Outcome outcome = Outcome::NoNetwork;
    bool mayHaveReachedServer =
        false;  // the server may have seen the request; only without it a purchase may be sent again
    int statusCode = 0;
    HttpRequest::Fields headers;
    std::string body;
    std::string errorText;  // for the log

    bool isOk() const { return outcome == Outcome::Completed && statusCode == 200; }
    std::string_view header(std::string_view headerName) const;  // in any spelling; "" without it
};

// Requests to servers, any number at once, moved on by the frame loop. Redirects are the caller's business.
class HttpClient {
    struct Transfer;
    struct Pool;

public:
    // Who asked holds it: when it goes, the request ends and nobody hears of it.
    class RequestHandle {
    public:
        RequestHandle() = default;
        RequestHandle(RequestHandle&& other) noexcept = default;
        RequestHandle& operator=(RequestHandle&& other) noexcept;
        ~RequestHandle() { cancel(); }
        void cancel();

    private:
        friend HttpClient;
        std::weak_ptr<Transfer> transfer_;
    };
    using ReplyCallback = std::function<void(const HttpReply&)>;

    HttpClient();
    ~HttpClient();

    [[nodiscard]] RequestHandle send(HttpRequest request,
                                     ReplyCallback onReply);  // `done` comes once, from a later `poll`
    void poll(double maxWaitSeconds = 0);                     // waits at most so long for something to happen
    bool hasPendingRequests() const;

    // Goes with each request to `options.servers`, and nowhere else: stand-in servers answer only the program that
    // knows it. "": they ask for none.
    std::string standInToken;

private:
    std::shared_ptr<Pool> pool_;
};

inline HttpClient& httpClient() {
    return context().service<HttpClient>();
}
