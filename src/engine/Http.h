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

    std::string url;  // http or https
    Fields query;     // added to the address, its values percent-encoded
    Fields headers;
    std::optional<std::string> post;  // the body, usually JSON; a request without one is a GET
    double timeout = 10;              // seconds, for all of it
    std::string saveTo;               // a path: what comes with status 200 goes there and not into the reply
    std::function<void(double done, double total)> progress;  // bytes received; a total of 0 is unknown
    double connecting = 15;                                   // seconds, after which nobody is there
    int silence = 30;   // seconds, after which a download that brings nothing is given up
    double most = 4e6;  // bytes; whoever sends more is not heard to the end
};

// How a request ended, and what came back.
struct HttpReply {
    enum class End {
        Answered,   // whatever the status
        NoNetwork,  // no name or no way to the server
        NoAnswer,   // nobody listens there
        TimedOut,
        Cut,       // the connection broke
        NotSaved,  // the disk took no more
        TooLong,   // more than was wanted
    };
    End end = End::NoNetwork;
    bool sent = false;  // the server may have seen the request; only without it a purchase may be sent again
    int status = 0;
    HttpRequest::Fields headers;
    std::string body;
    std::string error;  // for the log

    bool ok() const { return end == End::Answered && status == 200; }
    std::string_view header(std::string_view name) const;  // in any spelling; "" without it
};

// Requests to servers, any number at once, moved on by the frame loop. Redirects are the caller's business.
class Http {
    struct Transfer;
    struct Pool;

public:
    // Who asked holds it: when it goes, the request ends and nobody hears of it.
    class Ticket {
    public:
        Ticket() = default;
        Ticket(Ticket&& other) noexcept = default;
        Ticket& operator=(Ticket&& other) noexcept;
        ~Ticket() { cancel(); }
        void cancel();

    private:
        friend Http;
        std::weak_ptr<Transfer> transfer_;
    };
    using Done = std::function<void(const HttpReply&)>;

    Http();
    ~Http();

    [[nodiscard]] Ticket send(HttpRequest request, Done done);  // `done` comes once, from a later `pump`
    void pump(double waitSeconds = 0);                          // waits at most so long for something to happen
    bool busy() const;

    // Goes with each request to `options.servers`, and nowhere else: stand-in servers answer only the program that
    // knows it. "": they ask for none.
    std::string serversToken;

private:
    std::shared_ptr<Pool> pool_;
};

inline Http& http() {
    return context().service<Http>();
}
