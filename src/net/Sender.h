#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/Json.h"
#include "data/Price.h"
#include "engine/List.h"
#include "net/RequestType.h"

class Scope;

// Why a request came to nothing.
struct RequestError {
    enum Kind {
        Rejected,    // the server said no
        NoNetwork,   // no way out
        ServerDown,  // nobody listens there
        TimedOut,
        ConnectionLost,  // the connection broke
        InvalidReply,    // what came is no answer
    } kind = Rejected;
    int errorCode = 0;    // of the error table, where the server names one
    std::string message;  // for the player: what happened and what to do; "" when there is nothing to say
    Json reply;           // of a server that said no
    Json fullBags;        // which is why: the player is asked about them, and it is tried again once there is room
};

// What becomes of a request: either `keep` and `onRead`, or `onFailure`, once. Everything may be left out.
struct ReplyHandlers {
    std::function<void(const Json& reply)> updateModels;         // the player's things: also when the screen is gone
    std::function<void(const Json& reply)> then;                 // what is shown: while the asking scope is there
    std::function<void(const RequestError& refusal)> onFailure;  // the same; the player has read the text already
    std::function<void()> onLostReply;  // in its place when the answer got lost, and all may have been done
    Price priceToDeduct = {};           // what it takes: it is paid with the answer, unless that tells what is left
    bool isBackground = false;          // in the background: nothing waits and nothing is said
    bool showsOwnErrors = false;        // `onFailure` tells the player itself
};

// For those who go on later with what a control has begun, as a question does with its yes: until then, and until what
// is sent then has its answer, that control takes no other touch.
class TouchedControlBlock {
public:
    TouchedControlBlock();
    void run(const std::function<void()>& action) const;

private:
    std::shared_ptr<void> inputBlock_;
};

// What was refused because bags are full goes on with `again` once this has seen to it that there is room.
using FullBagsHandler = std::function<void(const Json& fullBags, std::function<void()> again)>;
void setFullBagsHandler(FullBagsHandler handler);

// Sends a request of the catalogue. Unless it is quiet, the control that was touched is held until the answer.
void send(Scope& owner, const RequestType& type, List<Json::Entry> values = {}, ReplyHandlers handlers = {});

bool isChangePending();  // something that may change what the player has is still without an answer

// For what no screen asks, but the player who is logged in: it ends when he leaves the game or logs in anew.
Scope& loginScope();

struct Request {
    const RequestType& type;
    List<Json::Entry> values = {};
    ReplyHandlers handlers = {};
};

// What a page shows. Once the player has read why there is no answer, further tries go on in the background, also after
// a no, which may be another one soon, unless `refused` sees to that; and at once when he comes back to the page. Of a
// whole question `keep` and `onRead` are told.
void fetchWithRetries(Scope& owner, const RequestType& type, List<Json::Entry> values,
                      std::function<void(const Json& reply)> then, std::function<void()> onRejected = {});
void fetchWithRetries(Scope& owner, const Request& request, std::function<void()> onRejected = {});
void retryFailedFetches();  // whatever waits for its next try: the player has come back

// The same question again and again, in the background: each time so many seconds after the answer before, also after a
// failed one. It ends with the scope, and stands still with its screen.
enum class FirstPoll { AfterInterval, Immediately };
void poll(Scope& owner, double intervalSeconds, const Request& request, FirstPoll firstPoll = FirstPoll::AfterInterval);

// Several at once. When the last that somebody waits for has ended, the answers come in the order of the list, then
// `done` with the replies; that of a failed one is empty. Quiet ones that take much longer are answered as they come.
// Where all are quiet each is, and `done` comes last.
void sendAll(Scope& owner, List<Request> requests, std::function<void(const List<Json>& replies)> onAllEnded = {});
