#pragma once
#include <functional>
#include <string>

#include "engine/HttpClient.h"
#include "net/Sender.h"

// Fetches one large file, such as an update. It ends with its owner, and a file that came only in part is never seen.
class Download {
public:
    struct Options {
        std::string url, targetPath;
        std::function<void(double done, double total)> onProgress = {};  // bytes; a total of 0 is unknown
        double maxBytes = 1e8;                                           // bytes; whoever expects more says so
        std::function<void()> onDone;
        std::function<void(const RequestError& refusal)> onFailure;  // nothing has been said yet
    };

    Download() = default;
    Download(const Download&) = delete;
    void start(Options options);

private:
    void sendRequest(const std::string& url, int redirectCount);

    Options options_;
    HttpClient::RequestHandle httpTicket_;
};
