#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "data/Value.h"

// All servers of the game in one, on this machine. It answers from the files in its folder `replies`, named after the
// request and, where the answer depends on them, its values:
//     packet.list.json    packet.list@t=7.json    version.php@ac=dwurl.json
// The file that names most values wins. It may begin with lines that say how to answer: #refuse 1407 [text],
// #delay 2.5, #status 500, #cut (the connection breaks), #garbage, #once (the next time another file answers), #needs
// id num (a request without them is refused), #keep level 2 (as if a request had brought it).
// "$(name|云中客)" is what any request has brought last under that name, or else what stands behind the line. What lies
// in its folder `files` can be downloaded from /files/.
class Standin {
public:
    struct Request {
        std::string method, path;
        std::string m, a;    // of a request to a game server
        Value values;        // by name, however they travelled
        Value body;          // as it came
        bool known = false;  // there was an answer for it
    };

    explicit Standin(std::string folder = "standin");
    ~Standin();
    Standin(const Standin&) = delete;

    const std::string& url() const;  // without a slash at the end

    void remember(const std::string& file);  // keeps there from one run to the next what its answers repeat

    void answer(const std::string& name, const std::string& text);  // "packet.list@t=7": goes before every file
    void answerFrom(const std::string& folder);                     // the same with all files there
    // Answers by code, before all others; nothing leaves it to them. It runs beside the game: it must not use its
    // context.
    void onRequest(std::function<std::optional<std::string>(const Request& request)> answer);
    std::vector<Request> requests() const;
    void clear();  // forgets answers and requests

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
