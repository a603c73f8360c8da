#pragma once
#include <functional>
#include <string>

#include "engine/Http.h"
#include "net/Sender.h"

// Fetches one large file, such as an update. It ends with its owner, and a file that came only in part is never seen.
class Download {
public:
    struct Plan {
        std::string url, saveTo;
        std::function<void(double done, double total)> progress = {};  // bytes; a total of 0 is unknown
        double most = 1e8;                                             // bytes; whoever expects more says so
        std::function<void()> done;
        std::function<void(const Refusal& refusal)> failed;  // nothing has been said yet
    };

    Download() = default;
    Download(const Download&) = delete;
    void start(Plan plan);

private:
    void ask(const std::string& url, int redirects);

    Plan plan_;
    Http::Ticket ticket_;
};
