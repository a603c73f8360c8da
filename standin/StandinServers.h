#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

#include "data/Json.h"
#include "standin/ReplyDamage.h"

class Account;

// All servers of the game in one, for playing and testing on one machine. Requests that change or list what a player
// owns are answered by features, which register their handlers (see Account.h). Other replies are files in the folder
// `replies`, named after the request and, if the reply depends on them, its parameters or values of the account:
//     help.getGuide.json    version.php@ac=dwurl.json    usr.heart@new=1.json
// The file with the most conditions wins. It may begin with directives:
//     #refuse 1407 [text]    refuses the request with this error code
//     #delay 2.5             waits so many seconds
//     #status 500            sets the HTTP status
//     #cut                   breaks the connection before the request is carried out
//     #lost                  breaks the connection afterwards
//     #garbage               sends a reply that cannot be read
//     #once                  counts once; the next time another file answers
//     #needs id num          refuses requests without these parameters
// The text "$(name|云中客)" is replaced by the last parameter `name` of any request, or else by the part after
// "|". Files in the folder `files` can be downloaded from /files/. The clock begins at `now` and then follows the
// game, which sends its time with each request.
class StandinServers {
public:
    struct Request {
        std::string method, path;
        // Empty if the request was not for a game server.
        std::string module, action;
        // The parameters, from the body or the query.
        Json values;
        Json body;
        // Whether there was a handler or a file for it.
        bool isAnswered = false;
        // The error code and text, if the request was refused.
        std::string refusal;
    };

    explicit StandinServers(std::string folder = "standin", const std::string& assets = "assets", double now = 0);
    ~StandinServers();
    StandinServers(const StandinServers&) = delete;

    const std::string& url() const;  // without a slash at the end
    // From now on, refuses requests without this value in the header "Token". Other programs on the machine, and pages
    // in its browsers, can reach the address as well.
    std::string requireToken();

    // Loads the accounts from a file and saves them there from now on. On an error they stay as they are.
    std::error_code loadAndKeepAccounts(const std::string& file);
    // Tells the servers that the player closes the game, and was online until then.
    void endPlayerSession(double dateSeconds);
    // Used when the file belongs to another program by now.
    void stopSaving();
    // A text for the player about damage to the file, once.
    std::string takeSaveFileProblem();
    // A text for the player if progress cannot be saved at the moment, or "".
    std::string reasonNotSaved() const;
    // Reads or changes an account. An empty name stands for the account `yunzhong`.
    void withAccount(const std::function<void(Account& account)>& use, const std::string& name = "");
    // Changes the account that is playing, with a command of a script: "gold 5", "give {"t": 7, "id": 4007, "n": 5}",
    // "grow 60", or "pay 1_3" for a purchase with real money.
    void withAccount(std::string_view change);

    // `name` is a request with conditions, such as "packet.list@t=7". This reply comes before all files.
    void setReply(const std::string& name, const std::string& replyText);
    // The same with all files of a folder.
    void setRepliesFrom(const std::string& folder);
    // Answers requests by code, before all other replies. The function returns nothing for requests that it leaves to
    // them. It runs on a thread of the servers, and must not use the game's context.
    void setRequestHandler(std::function<std::optional<std::string>(const Request& request)> answer);
    // `share` of all replies are damaged.
    void damageReplies(double share, unsigned seed = 1, ReplyDamage damage = ReplyDamage::Parts);
    // All requests since the start or the last `reset`.
    std::vector<Request> receivedRequests() const;
    // Used for long games, in which the records would fill the memory.
    void stopRecordingRequests();
    // Removes replies and recorded requests, and restores all accounts.
    void reset();

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
