#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

#include "data/Json.h"
#include "standin/Spoil.h"

class Account;

// All servers of the game in one, on this machine. What changes or lists what a player has is answered from his account
// (see Account.h), the rest from the files in its folder `replies`, named after the request and, where the answer
// depends on them, its values:
//     contestKind.field.replyJson    contestKind.field@id=1101.replyJson    version.php@ac=dwurl.replyJson
// or after what his account holds: usr.heart@new=1.json.
// The file that names most values wins. It may begin with lines that say how to answer: #refuse 1407 [text],
// #delay 2.5, #status 500, #cut (the connection breaks before anything is done), #lost (it is done, but the answer does
// not arrive), #garbage, #once (the next time another file answers), #needs id num (a request without them is refused).
// "$(name|云中客)" is what any request has brought last under that name, or else what stands behind the line. What lies
// in its folder `files` can be downloaded from /files/. Its clock begins with `now` and goes as the game's does,
// which tells the time with each request.
class StandinServers {
public:
    struct Request {
        std::string method, path;
        std::string module, action;  // of a request to a game server
        Json values;                 // by name, however they travelled
        Json body;                   // as it came
        bool isAnswered = false;     // there was an answer for it
        std::string refusal;         // if it was turned down: with which code and text
    };

    explicit StandinServers(std::string folder = "standin", const std::string& assets = "assets", double now = 0);
    ~StandinServers();
    StandinServers(const StandinServers&) = delete;

    const std::string& url() const;  // without a slash at the end
    // From now on only requests with this header "Token" are answered: other programs on the machine, and pages in its
    // browsers, can reach the address as well.
    std::string requireToken();

    // Keeps the accounts there from one run to the next. An error: they cannot be read, and stay as they are.
    std::error_code loadAndKeepAccounts(const std::string& file);
    void savePlayerLeaving(double dateSeconds);  // he closes the game, and has played until then
    void stopSaving();                           // what comes now is not kept: the file belongs to somebody else
    std::string takeSaveFileProblem();           // what the player has to hear of that file; once
    std::string reasonNotSaved();                // why what he does now is not kept; "": it is
    // Reads or changes what the servers know of a player; "": of the one who has come far.
    void withAccount(const std::function<void(Account& account)>& use, const std::string& name = "");
    // As scripts write it, of whoever plays: "gold 5", "give {"t": 7, "id": 4007, "n": 5}", "grow 60", or
    // "pay 1_3" with real money.
    void withAccount(std::string_view change);

    void setReply(const std::string& name, const std::string& replyText);  // "packet.list@t=7": goes before every file
    void setRepliesFrom(const std::string& folder);                        // the same with all files there
    // Answers by code, before all others; nothing leaves it to them. It runs beside the game: it must not use its
    // context.
    void setRequestHandler(std::function<std::optional<std::string>(const Request& request)> answer);
    void damageReplies(double share, unsigned seed = 1, ReplyDamage damage = ReplyDamage::Parts);  // of all answers
    std::vector<Request> receivedRequests() const;  // all since the start, or since `reset`
    void stopRecordingRequests();  // those that come from now on, too: a long game would fill the memory
    void reset();                  // forgets answers, requests and what became of the accounts

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
