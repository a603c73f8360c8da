#pragma once
#include <functional>
#include <memory>
#include <string>

#include "data/Json.h"
#include "data/Price.h"
#include "engine/List.h"
#include "net/RequestType.h"

class Scope;

// Why a request has no usable reply.
struct RequestError {
    enum Kind {
        Rejected,  // by the server
        NoNetwork,
        ServerDown,
        TimedOut,
        ConnectionLost,
        InvalidReply,
    } kind = Rejected;
    int errorCode = 0;    // a row of the error table, or 0
    std::string message;  // tells the player what happened; may be empty
    Json reply;           // the server's reply if it rejected the request
    Json fullBags;        // the bags that are too full, if this is why the request was rejected
};

// What to do with the reply to a request. For a successful one `updateModels` and `then` are called, and otherwise
// either `onLostReply` or `onFailure`. All of them are optional.
struct ReplyHandlers {
    // Takes over changes of the player's data. It is called even if the owner of the request has ended.
    std::function<void(const Json& reply)> updateModels;
    std::function<void(const Json& reply)> then;
    // The player has read the error already.
    std::function<void(const RequestError& error)> onFailure;
    // The server may have carried out the request, but the reply got lost. Without this handler `onFailure` is called.
    std::function<void()> onLostReply;
    Price priceToDeduct = {};        // is deducted unless the reply tells how much money is left
    bool isBackground = false;       // shows neither that the request is under way nor that it failed
    bool callerShowsErrors = false;  // leaves it to `onFailure` to tell the player about errors
};

// Blocks the control that the player has just touched until this object is gone. Use it when the control's action goes
// on later, for example after a question to the player. Requests that are sent within `runExtendingBlock` keep the
// control blocked until they have a reply.
class TouchedControlBlocker {
public:
    TouchedControlBlocker();
    void runExtendingBlock(const std::function<void()>& action) const;

private:
    std::shared_ptr<void> inputBlock_;
};

// Called when a request was rejected because bags are full. The handler lets the player make room and then calls
// `again`, which repeats the request.
using FullBagsHandler = std::function<void(const Json& fullBags, std::function<void()> again)>;
void setFullBagsHandler(FullBagsHandler handler);

// Unless the request runs in the background, the control that the player has touched is blocked until the reply.
void send(Scope& owner, const RequestType& type, List<Json::Entry> values = {}, ReplyHandlers handlers = {});

// Whether a request that may change the player's data is still without a reply.
bool isChangingRequestPending();

// Owns requests that belong to no screen. It ends with the player's session.
Scope& sessionScope();

struct Request {
    const RequestType& type;
    List<Json::Entry> values = {};
    ReplyHandlers handlers = {};
};

// For data without which a page can't be shown. After a failure the player reads why, and the request is repeated in
// the background until it succeeds, and at once when the player returns to the page. `onRejected` ends this if the
// server rejects the request. Of a request's handlers, only `updateModels`, `then` and `isBackground` are used.
void fetchUntilSuccessful(Scope& owner, const RequestType& type, List<Json::Entry> values,
                          std::function<void(const Json& reply)> then, std::function<void()> onRejected = {});
void fetchUntilSuccessful(Scope& owner, const Request& request, std::function<void()> onRejected = {});
// Repeats all failed requests of `fetchUntilSuccessful` now.
void retryFailedFetches();

// Repeats a request in the background, each time some seconds after the reply or failure. It pauses while another
// screen covers that of the owner.
enum class FirstPoll { AfterInterval, Immediately };
void poll(Scope& owner, double intervalSeconds, const Request& request, FirstPoll firstPoll = FirstPoll::AfterInterval);

// Sends several requests at once. Their handlers are called in the order of the list when all have ended, then
// `onAllEnded` with the replies; that of a failed request is null. Background requests that take more than a second
// longer than the others are handled when they end. If all are background requests, each is handled when it ends.
void sendAll(Scope& owner, List<Request> requests, std::function<void(const List<Json>& replies)> onAllEnded = {});
