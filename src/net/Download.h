#pragma once
#include <functional>
#include <string>

#include "engine/HttpClient.h"
#include "net/Sender.h"

// Downloads one large file, such as an update. Destroying this object cancels the download. The target file appears
// only when it is complete.
class Download {
public:
    struct Options {
        std::string url, targetPath;
        // The total is 0 if it is unknown.
        std::function<void(double loadedBytes, double totalBytes)> onProgress = {};
        double maxBytes = 1e8;
        std::function<void()> onDone;
        // The handler has to tell the player.
        std::function<void(const RequestError& error)> onFailure;
    };

    Download() = default;
    Download(const Download&) = delete;
    void start(Options options);

private:
    void sendRequest(const std::string& url, int redirectCount);

    Options options_;
    HttpClient::ScopedRequest httpHandle_;
};
