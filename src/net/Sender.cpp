/*
 * Sends requests in batches, repeats those that failed on the way, and calls the handlers once the
 * replies that the player waits for are in. `sendAll` builds a `Batch` with an `Exchange` for each
 * request, `start` sends one and stores its outcome, and `handleEnded` passes the outcomes on to
 * `handleReply` or `handleError`. The HTTP callbacks share ownership of the batch.
 * `fetchUntilSuccessful` and `poll` send themselves again from their handlers. `Login` ends with
 * the session, which tells late replies from current ones.
 */
#include "net/Sender.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "engine/Control.h"
#include "engine/HandlerErrors.h"
#include "engine/Log.h"
#include "engine/PendingCalls.h"
#include "engine/Settings.h"
#include "net/PlayerStatsRefetch.h"
#include "net/RequestFeedback.h"
#include "net/Wire.h"
#include "net/requests/Account.h"

namespace {

// A request of `fetchUntilSuccessful` that has failed. It is sent again after a while, or when the player returns.
struct Retry {
    // While this runs, the retry is still due. `retryFailedFetches` skips entries whose timer has
    // stopped.
    TaskHandle timer;
    std::function<void()> sendNow;
};

struct SenderState {
    SenderState() { scope.onNotice("scene.changes", retryFailedFetches); }

    // The base class shows nothing, so there is always an object to call, even before
    // `setRequestFeedback`.
    std::unique_ptr<RequestFeedback> feedback = std::make_unique<RequestFeedback>();
    FullBagsHandler handleFullBags;
    // Blocks the touched control while the handlers of a reply run. Requests that they send keep it blocked.
    InputBlock inputBlock;
    // Holds the grace timers of batches, which therefore don't depend on the owner of the
    // requests.
    Scope scope;
    List<Retry> retries;
};

SenderState& senderState() {
    return context().service<SenderState>();
}

// Each login destroys this with all other models, so that late replies don't change the data of the next player.
struct Login {
    Scope scope;
    // Only batches own the object. When the last of them lets go of it, `isChangingRequestPending`
    // turns false by itself.
    std::weak_ptr<void> pendingChange;  // shared by all requests that may change the player's data
};

// A request and what has become of it.
struct Exchange {
    RequestType type;
    List<Json::Entry> values;
    HttpRequest httpRequest;
    ReplyHandlers handlers;
    // Counts the first try too: with 3, a request is sent at most three times.
    int remainingTries;
    HttpClient::ScopedRequest httpHandle = {};
    DecodedReply reply = {};
    bool isReplyLost = false;  // The server may have carried out the request all the same.
    // `Ended` means that the outcome waits for the rest of the batch. `Handled` keeps its handlers
    // from running a second time.
    enum { Open, Ended, Handled } state = Open;
};

// Requests that were sent together.
struct Batch {
    // The owner may be gone when a reply arrives, so `isOwnerAlive` has to be asked before each
    // use.
    Scope& owner;
    Scope::AliveCheck isOwnerAlive = owner.aliveCheck();
    List<Exchange> exchanges = {};
    std::function<void(const List<Json>&)> onAllEnded = {};
    Scope::AliveCheck isSameLogin = sessionScope().aliveCheck();
    InputBlock inputBlock = {};
    std::shared_ptr<void> shownWaiting = {}, pendingChange = {};
    long requestNumber = 0;
    TaskHandle graceTimer = {};
    bool isGraceOver = false;
};

// Blocks the control that the player has touched, and those whose actions have led to it.
InputBlock blockTouchedControl() {
    const InputBlock outerBlock = senderState().inputBlock;
    const WeakRef<Control> control = Control::ofRunningHandler();
    if (!control) return outerBlock;
    // The pair holds both blocks, so the outer control stays blocked as long as the inner one.
    return outerBlock ? std::make_shared<std::pair<InputBlock, InputBlock>>(outerBlock, control->blockInput())
                      : control->blockInput();
}

void handleFullBags(Scope& owner, const Json& fullBags, const Exchange& exchange) {
    // Everything is copied, because the player may answer after the batch is gone. The request
    // goes out as a new batch of its own, so `onAllEnded` of the old one isn't called again.
    const auto again = [&owner, type = exchange.type, values = exchange.values, handlers = exchange.handlers] {
        send(owner, type, values, handlers);
    };
    if (const FullBagsHandler& handler = senderState().handleFullBags) handler(fullBags, owner.onlyWhileAlive(again));
}

// `lastMessage` prevents that several requests of a batch show the same error.
void showError(const RequestError& error, const ReplyHandlers& handlers, bool isDoubtful, std::string& lastMessage) {
    if (handlers.isBackground) return;
    RequestFeedback& feedback = *senderState().feedback;
    // This comes before the returns below, because timed blocks must also end when the caller or
    // the full bags handler takes over.
    feedback.endTimedInputBlocks();
    if (error.fullBags.listSize() > 0) return;  // `handleFullBags` asks the player about them.
    // A caller that shows its own errors is still overruled when the outcome is doubtful or the
    // session has ended.
    if (handlers.callerShowsErrors && !isDoubtful && !endsSession(error)) return;
    // `exchange` stores the new message and returns the previous one. Only repeats in a row are
    // dropped: A, A, B, A is shown as A, B, A.
    if (std::exchange(lastMessage, error.message) == error.message) return;
    endsSession(error) ? feedback.showSessionEnded(error.message) : feedback.showMessage(error.message);
}

// A log for developers. It leaves out everything that would let others log in or pay.
void logTraffic(const RequestType& type, const HttpRequest& httpRequest, const Json& reply) {
    const std::string name = requestName(type);
    if (!type.pagePath.empty()) return logInfo("request {}", name);
    List<Json::Entry> hidden;
    const Json body = Json::parse(httpRequest.postBody.value_or("{}"))["Body"];
    // Only keys that the body has are replaced, so the log still shows which ones were sent.
    for (const char* key : {"serverKey", "SessionId", "openkey", "pay_token", "pfkey"})
        if (body.has(key)) hidden.push_back({key, "…"});
    const bool hasSession = name == requestName(request::logInToGameServer) || name == requestName(request::createRole);
    logInfo("request {}: {}, reply: {}", name, body.with(hidden).toJson(), hasSession ? "(session)" : reply.toJson());
}

// Sends the request with an `onFailure` that schedules this function again. A rejection ends the
// chain if there is an `onRejected`; without one it is retried too, after the longer pause.
void fetchUntilSuccessful(Scope& owner, const Request& request, const std::function<void()>& onRejected, bool isRetry) {
    constexpr double secondsAfterFailure = 5, secondsAfterRejection = 15;
    const auto onFailure = [=, &owner](const RequestError& error) {
        const bool isRejected = error.kind == RequestError::Rejected;
        if (isRejected && onRejected) return onRejected();
        const auto retryAfter = [=, &owner](double seconds, bool inBackground) {
            return owner.runAfter(seconds,
                                  [=, &owner] { fetchUntilSuccessful(owner, request, onRejected, inBackground); },
                                  {.usesRealTime = true});
        };
        List<Retry>& retries = senderState().retries;
        // Entries whose timer has fired or been stopped are dropped here, so that the list doesn't
        // grow with each failure.
        std::erase_if(retries, [](const Retry& retry) { return !retry.timer.isRunning(); });
        // The timer retries in the background, so repeated failures don't disturb the player.
        // `sendNow` retries in the foreground, unless the request itself is a background one.
        retries.push_back({retryAfter(isRejected ? secondsAfterRejection : secondsAfterFailure, true),
                           owner.onlyWhileAlive([=] { retryAfter(0, false); })});
    };
    const ReplyHandlers& handlers = request.handlers;
    // Only these handlers are passed on. An `onFailure` or `priceToDeduct` of the request has no
    // effect here.
    send(owner, request.type, request.values,
         {.updateModels = handlers.updateModels,
          .then = handlers.then,
          .onFailure = onFailure,
          .isBackground = handlers.isBackground || isRetry});
}

bool isAwaited(const Exchange& exchange) {
    return !exchange.handlers.isBackground;
}

bool isOpen(const Exchange& exchange) {
    return exchange.state == Exchange::Open;
}

void handleEnded(const std::shared_ptr<Batch>& sharedBatch);

// Whether to call the handlers now. All requests that the player waits for must have ended. Background requests among
// them get another second, so that a screen opens with all that it shows.
bool isHandlingDue(const std::shared_ptr<Batch>& batch) {
    constexpr double graceSeconds = 1;
    const List<Exchange>& exchanges = batch->exchanges;
    if (std::ranges::any_of(exchanges, [](const Exchange& one) { return isOpen(one) && isAwaited(one); })) return false;
    // A batch of background requests alone handles each one as it ends. After the grace, the same
    // holds for the background requests that are left over.
    if (batch->isGraceOver || std::ranges::none_of(exchanges, isAwaited) || std::ranges::none_of(exchanges, isOpen))
        return true;
    const auto endGrace = [batch] {
        batch->isGraceOver = true;
        handleEnded(batch);
    };
    // The grace starts when the last awaited request ends, and later replies don't restart it. If
    // that is at 2 s and a background reply comes at 2.4 s as the last one, all are handled then.
    // If it takes longer, the others are handled at 3 s without it.
    if (!batch->graceTimer.isRunning())
        batch->graceTimer =
            senderState().scope.runAfter(graceSeconds, endGrace, {.runsBelowOtherScenes = true, .usesRealTime = true});
    return false;
}

void handleError(const Batch& batch, const Exchange& exchange, std::string& lastMessage) {
    const RequestError& error = *exchange.reply.error;
    const ReplyHandlers& handlers = exchange.handlers;
    logWarning("request {} failed: {} {}", requestName(exchange.type), error.errorCode, error.message);
    if (!batch.isOwnerAlive()) return;
    // A lost reply counts as doubtful only if the caller has a handler for it. Otherwise it goes
    // to `onFailure` like other errors.
    const bool isDoubtful = exchange.isReplyLost && handlers.onLostReply;
    showError(error, handlers, isDoubtful, lastMessage);
    if (isDoubtful)
        callAndRecordException(handlers.onLostReply);
    else if (handlers.onFailure)
        callAndRecordException([&] { handlers.onFailure(error); });
    // Full bags are a question to the player, not a failure, so no notice is posted. The owner is
    // checked again because the handlers above may have ended it.
    if (error.fullBags.listSize() == 0)
        postNotice(NoticeKey::requestFailed, error.errorCode);
    else if (!handlers.isBackground && batch.isOwnerAlive())
        handleFullBags(batch.owner, error.fullBags, exchange);
}

void handleReply(const Batch& batch, const Exchange& exchange) {
    const DecodedReply& reply = exchange.reply;
    const ReplyHandlers& handlers = exchange.handlers;
    // The models are updated even if the owner is gone, but not after a new login, where the reply
    // would belong to the previous player.
    if (batch.isSameLogin()) {
        player().loadReplyMoney({.gold = reply.remainingGold, .silver = reply.remainingSilver});
        const Currency currency = handlers.priceToDeduct.currency;
        const bool tellsMoney = (currency == Currency::Gold && !reply.remainingGold.isNull()) ||
                                (currency == Currency::Silver && !reply.remainingSilver.isNull());
        // The price is deducted here only if the reply doesn't tell the new amount of that
        // currency. With 100 gold, a price of 30 and a reply that says 70, deducting again would
        // leave 40.
        if (!tellsMoney) handlers.priceToDeduct.deductFromPurse();
        if (handlers.updateModels) callAndRecordException([&] { handlers.updateModels(reply.content); });
    }
    // Runs after the models are updated, so that it can show the new data.
    if (handlers.then && batch.isOwnerAlive()) callAndRecordException([&] { handlers.then(reply.content); });
    player().loadReplyMoney({});
}

// Lost replies may have changed anything. A rejection may mean that the player's data is old.
void markDoubtfulDataOutdated(const List<const Exchange*>& ended) {
    const auto isLost = [](const Exchange* exchange) { return exchange->isReplyLost; };
    // Any error of an awaited request counts, whatever its kind, except one about full bags.
    const auto isRejected = [](const Exchange* exchange) {
        const std::optional<RequestError>& error = exchange->reply.error;
        return error && error->fullBags.listSize() == 0 && isAwaited(*exchange);
    };
    if (std::ranges::any_of(ended, isLost)) requestCounter().markAllDataOutdated();
    if (std::ranges::any_of(ended, isRejected)) player().markStatsOutdated();
}

// Calls the handlers of all requests that have ended, if it is time for that.
void handleEnded(const std::shared_ptr<Batch>& sharedBatch) {
    if (!isHandlingDue(sharedBatch)) return;
    Batch& batch = *sharedBatch;
    batch.graceTimer.stop();
    List<const Exchange*> ended;
    for (Exchange& exchange : batch.exchanges) {
        if (exchange.state != Exchange::Ended) continue;
        // Set before any handler runs, so that another call for this batch can't pick up the same
        // exchange.
        exchange.state = Exchange::Handled;
        ended.push_back(&exchange);
    }
    batch.shownWaiting.reset();
    // Released before the handlers, so that this batch no longer counts in
    // `isChangingRequestPending` when they ask.
    batch.pendingChange.reset();
    markDoubtfulDataOutdated(ended);

    // It is an optional so that it can end before the refetch and the notice below, which are not
    // part of handling the reply.
    std::optional<RequestCounter::ReplyInProgress> replyInProgress(batch.requestNumber);
    SenderState& sender = senderState();
    // The batch's block becomes the current one while handlers run, and requests that they send
    // take a copy through `blockTouchedControl`. If none does, restoring `outerBlock` below drops
    // the last hold of this batch on the control.
    const InputBlock outerBlock = std::exchange(sender.inputBlock, std::exchange(batch.inputBlock, {}));
    std::string lastMessage;
    for (const Exchange* exchange : ended) {
        const std::optional<RequestError>& error = exchange->reply.error;
        if (settings()["traffic"].toBool())
            logTraffic(exchange->type, exchange->httpRequest, error ? error->reply : exchange->reply.content);
        error ? handleError(batch, *exchange, lastMessage) : handleReply(batch, *exchange);
    }
    // With awaited requests, the first handling is already the end for the caller, though
    // background ones may still be open. A batch of background requests alone has to be complete.
    const bool allEnded =
        std::ranges::any_of(batch.exchanges, isAwaited) || std::ranges::none_of(batch.exchanges, isOpen);
    // Taking the function out of the batch makes sure that it runs once, even if background
    // replies are handled later.
    if (const auto onAllEnded = allEnded ? std::exchange(batch.onAllEnded, {}) : nullptr;
        onAllEnded && batch.isOwnerAlive()) {
        // The replies keep the order of the requests. One that is still open contributes the
        // content of a default `DecodedReply`.
        List<Json> replies;
        for (const Exchange& exchange : batch.exchanges) replies.push_back(exchange.reply.content);
        callAndRecordException([&] { onAllEnded(replies); });
    }
    sender.inputBlock = outerBlock;
    replyInProgress.reset();
    playerStatsRefetch().refetchIfOutdated();
    if (!std::ranges::all_of(ended, [](const Exchange* exchange) { return exchange->type.isReadOnly; }))
        postNotice(NoticeKey::changingRequestEnded);
}

void start(const std::shared_ptr<Batch>& batch, Exchange& exchange) {
    // The callback may refer to `exchange` because it also holds the batch that contains it.
    exchange.httpHandle = httpClient().send(exchange.httpRequest, [batch, &exchange](const HttpReply& httpReply) {
        const RequestType& type = exchange.type;
        const bool mayChange = exchange.httpRequest.postBody && !type.isReadOnly;
        // An error that is already set comes from the range check in `sendAll` and must not be
        // replaced by that of the failed connection.
        if (!exchange.reply.error) {
            DecodedReply reply = decodeReply(httpReply, exchange.httpRequest, type);
            const bool isLost =
                httpReply.mayHaveReachedServer && reply.error && reply.error->kind != RequestError::Rejected;
            // A loss is remembered across tries. If the first reply of a collecting request is
            // lost and the second arrives, the earnings were told in the first, so the data is
            // still in doubt.
            exchange.isReplyLost |= isLost && (type.collectsEarnings || (mayChange && isAwaited(exchange)));
            // A purchase must not be made twice.
            const bool mayRepeat = !httpReply.mayHaveReachedServer || !mayChange;
            // A completed reply is never repeated, even if it holds an error. The count goes down
            // only when a repeat is allowed: from 3 to 2 and from 2 to 1 send again, from 1 to 0
            // gives up.
            if (httpReply.outcome != HttpReply::Outcome::Completed && mayRepeat && --exchange.remainingTries > 0)
                return start(batch, exchange);
            exchange.reply = std::move(reply);
        }
        exchange.state = Exchange::Ended;
        handleEnded(batch);
    });
}

}  // namespace

void setRequestFeedback(std::unique_ptr<RequestFeedback> feedback) {
    // It must not be null, since `showError` and `sendAll` use it without a check.
    senderState().feedback = std::move(feedback);
}

void setFullBagsHandler(FullBagsHandler handler) {
    senderState().handleFullBags = std::move(handler);
}

// Has to be constructed while the handler of the touched control runs, because that is how the
// control is found.
TouchedControlBlocker::TouchedControlBlocker() : inputBlock_(blockTouchedControl()) {}

void TouchedControlBlocker::runExtendingBlock(const std::function<void()>& action) const {
    SenderState& sender = senderState();
    const InputBlock outerBlock = std::exchange(sender.inputBlock, inputBlock_);
    callAndRecordException(action);
    sender.inputBlock = outerBlock;
}

void send(Scope& owner, const RequestType& type, List<Json::Entry> values, ReplyHandlers handlers) {
    sendAll(owner, {{type, std::move(values), std::move(handlers)}});
}

bool isChangingRequestPending() {
    return !context().model<Login>().pendingChange.expired();
}

Scope& sessionScope() {
    return context().model<Login>().scope;
}

void fetchUntilSuccessful(Scope& owner, const Request& request, std::function<void()> onRejected) {
    fetchUntilSuccessful(owner, request, onRejected, false);
}

void retryFailedFetches() {
    // The list is emptied first, so that failures from now on are entered into a new one.
    for (Retry& retry : std::exchange(senderState().retries, {}))
        if (retry.timer.isRunning()) {
            // Stopped first, or the request would be sent a second time when the timer fires.
            retry.timer.stop();
            retry.sendNow();
        }
}

void fetchUntilSuccessful(Scope& owner, const RequestType& type, List<Json::Entry> values,
                          std::function<void(const Json&)> then, std::function<void()> onRejected) {
    fetchUntilSuccessful(owner, {type, std::move(values), {.then = std::move(then)}}, std::move(onRejected));
}

void poll(Scope& owner, double intervalSeconds, const Request& request, FirstPoll firstPoll) {
    const auto sendNow = [=, &owner] {
        // The next poll is scheduled before the handler runs, so that the handler can end it.
        const auto thenPollAgain = [=, &owner](const auto& handler) {
            return [=, &owner](const auto& replyOrError) {
                poll(owner, intervalSeconds, request);
                if (handler) handler(replyOrError);
            };
        };
        const ReplyHandlers& handlers = request.handlers;
        send(owner, request.type, request.values,
             {.updateModels = handlers.updateModels,
              .then = thenPollAgain(handlers.then),
              .onFailure = thenPollAgain(handlers.onFailure),
              .isBackground = true});
    };
    if (firstPoll == FirstPoll::Immediately)
        sendNow();
    else
        owner.runAfter(intervalSeconds, sendNow, {.usesRealTime = true});
}

void sendAll(Scope& owner, List<Request> requests, std::function<void(const List<Json>&)> onAllEnded) {
    if (requests.empty()) {
        if (onAllEnded)
            callAfterCurrentHandler(owner, [onAllEnded = std::move(onAllEnded), block = TouchedControlBlocker()] {
                block.runExtendingBlock([&] { onAllEnded({}); });
            });
        return;
    }
    const auto batch = std::make_shared<Batch>(Batch{owner});
    batch->onAllEnded = std::move(onAllEnded);
    batch->requestNumber = requestCounter().takeNextNumber();
    for (Request& request : requests) {
        const RequestType& type = request.type;
        // The values are copied because the range check below still reads them.
        Exchange& exchange = batch->exchanges.emplace_back(
            Exchange{type, request.values, encodeRequest(type, request.values), std::move(request.handlers),
                     timeoutsAndTries[type.protocol].maxTries});
        exchange.reply.error = rangeError(type, request.values);
        if (exchange.reply.error) exchange.httpRequest.url.clear();  // Without an address the request fails at once.
    }
    // Background requests alone neither block the control nor show that something is under way.
    if (std::ranges::any_of(batch->exchanges, isAwaited)) {
        batch->inputBlock = blockTouchedControl();
        batch->shownWaiting = senderState().feedback->showWaitingWhileHeld();
    }
    const auto isAwaitedChange = [](const Exchange& one) { return isAwaited(one) && !one.type.isReadOnly; };
    if (std::ranges::any_of(batch->exchanges, isAwaitedChange)) {
        std::weak_ptr<void>& pendingChange = context().model<Login>().pendingChange;
        // Joins the object of other pending batches if there is one. With two such batches, a
        // change stays pending until both have released it.
        batch->pendingChange = pendingChange.lock();
        if (!batch->pendingChange) pendingChange = batch->pendingChange = std::make_shared<char>();
    }
    // Sending starts when the list is complete: the callbacks keep references to its elements, and
    // an early reply must find all exchanges of the batch.
    for (Exchange& exchange : batch->exchanges) start(batch, exchange);
}
