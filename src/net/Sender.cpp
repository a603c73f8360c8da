#include "net/Sender.h"

#include "data/Player.h"
#include "engine/CallSoon.h"
#include "engine/Control.h"
#include "engine/HandlerErrors.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "net/PlayerRefresh.h"
#include "net/RequestFeedback.h"
#include "net/RequestNotices.h"
#include "net/Wire.h"
#include "net/requests/Account.h"

namespace {

// What came to nothing and is asked for again: after a while, or as soon as the player comes back to it.
struct Retry {
    TaskHandle later;
    std::function<void()> now;
};

struct Service {
    Service() { moments.onNotice("stage.changes", retryFailedFetches); }

    std::unique_ptr<RequestFeedback> feedback = std::make_unique<RequestFeedback>();
    FullBagsHandler handleFullBags;
    InputBlock inputBlock;  // of the answer that is being given, or of what goes on: what they send holds on
    Scope moments;
    List<Retry> retries;
};

// Forgotten at the next login, like all models: after that, late answers are nobody's things.
struct Login {
    Scope scope;
    std::weak_ptr<void> step;  // held by all that may change what he has
};

struct Exchange {
    RequestType request;
    List<Json::Entry> values;
    HttpRequest http;
    ReplyHandlers answer;
    int triesLeft;
    HttpClient::RequestHandle ticket = {};
    DecodedReply reply = {};
    bool lost = false;  // it may have been carried out all the same
    enum { Open, Ended, Told } state = Open;
};

struct Batch {
    Scope& asking;
    Scope::AliveCheck asker = asking.aliveCheck();
    List<Exchange> exchanges = {};
    std::function<void(const List<Json>&)> done = {};
    Scope::AliveCheck login = loginScope().aliveCheck();
    InputBlock hold = {};
    std::shared_ptr<void> wait = {}, step = {};
    long question = 0;
    TaskHandle moment = {};
    bool late = false;  // its moment is over
};

// The control that was touched, and those that led to it.
InputBlock held() {
    const InputBlock before = context().service<Service>().inputBlock;
    const WeakRef<Control> control = Control::ofRunningHandler();
    if (!control) return before;
    return before ? std::make_shared<std::pair<InputBlock, InputBlock>>(before, control->blockInput())
                  : control->blockInput();
}

void handleFullBags(Scope& asking, const Json& fullBags, const Exchange& exchange) {
    const FullBagsHandler& make = context().service<Service>().handleFullBags;
    const auto again = [&asking, request = exchange.request, values = exchange.values, answer = exchange.answer] {
        send(asking, request, values, answer);
    };
    if (make) make(fullBags, asking.onlyWhileAlive(again));
}

void showError(const RequestError& refusal, const ReplyHandlers& answer, bool doubtful, std::string& told) {
    if (answer.isBackground) return;
    RequestFeedback& face = *context().service<Service>().feedback;
    face.unblockScreen();
    if (refusal.fullBags.size() > 0) return;  // there is more to say
    if (answer.showsOwnErrors && !doubtful && !endsSession(refusal)) return;
    if (std::exchange(told, refusal.message) == refusal.message) return;  // one trouble of several requests
    endsSession(refusal) ? face.showSessionEnded(refusal.message) : face.showMessage(refusal.message);
}

// For developers. What would let somebody else in stays out of the log: the pages for login and payment are only named.
void logTraffic(const RequestType& request, const HttpRequest& http, const Json& reply) {
    const std::string name = requestName(request);
    if (!request.pagePath.empty()) return logInfo("{} was asked", name);
    List<Json::Entry> hidden;
    const Json body = Json::parse(http.postBody.value_or("{}"))["Body"];
    for (const char* key : {"serverKey", "SessionId", "openkey", "pay_token", "pfkey"})
        if (body.has(key)) hidden.push_back({key, "…"});
    const bool opens = name == requestName(request::logInToGameServer) || name == requestName(request::createRole);
    logInfo("{} asked {} and got {}", name, body.with(hidden).toJson(), opens ? "a session" : reply.toJson());
}

void fetchWithRetries(Scope& owner, const Request& request, const std::function<void()>& onRejected, bool again) {
    constexpr double afterLoss = 5, afterNo = 15;  // seconds
    const auto failed = [=, &owner](const RequestError& refusal) {
        const bool no = refusal.kind == RequestError::Rejected;
        if (no && onRejected) return onRejected();
        const auto after = [=, &owner](double seconds, bool inBackground) {
            return owner.runAfter(seconds, [=, &owner] { fetchWithRetries(owner, request, onRejected, inBackground); },
                                  {.usesRealTime = true});
        };
        List<Retry>& retries = context().service<Service>().retries;
        std::erase_if(retries, [](const Retry& one) { return !one.later.isRunning(); });
        retries.push_back({after(no ? afterNo : afterLoss, true), owner.onlyWhileAlive([=] { after(0, false); })});
    };
    const ReplyHandlers& answer = request.handlers;
    send(owner, request.type, request.values,
         {.updateModels = answer.updateModels,
          .then = answer.then,
          .onFailure = failed,
          .isBackground = answer.isBackground || again});
}

bool isAwaited(const Exchange& exchange) {
    return !exchange.answer.isBackground;
}

bool isOpen(const Exchange& exchange) {
    return exchange.state == Exchange::Open;
}

// Tells what has ended, once nobody waits for anything else. What nobody waits for is given a moment, so that a screen
// stands with all that it shows.
void deliver(const std::shared_ptr<Batch>& all) {
    constexpr double aMoment = 1;
    Batch& batch = *all;
    if (std::ranges::any_of(batch.exchanges, [](const auto& one) { return isOpen(one) && isAwaited(one); })) return;
    const bool awaited = std::ranges::any_of(batch.exchanges, isAwaited);
    if (awaited && !batch.late && std::ranges::any_of(batch.exchanges, isOpen)) {
        const auto goOn = [all] {
            all->late = true;
            deliver(all);
        };
        if (!batch.moment.isRunning())
            batch.moment = context().service<Service>().moments.runAfter(
                aMoment, goOn, {.runsWhileCovered = true, .usesRealTime = true});
        return;
    }
    batch.moment.stop();
    List<const Exchange*> ended;
    for (Exchange& exchange : batch.exchanges) {
        if (exchange.state != Exchange::Ended) continue;
        exchange.state = Exchange::Told;
        ended.push_back(&exchange);
    }
    Service& service = context().service<Service>();
    batch.wait.reset();
    batch.step.reset();
    const auto isLost = [](const Exchange* exchange) { return exchange->lost; };
    const auto isRefused = [](const Exchange* exchange) {  // as if things were others than the player knows
        const auto& refusal = exchange->reply.error;
        return refusal && refusal->fullBags.size() == 0 && isAwaited(*exchange);
    };
    if (std::ranges::any_of(ended, isLost)) requestClock().markAllOutdated();
    if (std::ranges::any_of(ended, isRefused)) player().markOutdated();
    std::optional<RequestClock::ReplyInProgress> answering(batch.question);
    const InputBlock before = std::exchange(service.inputBlock, std::exchange(batch.hold, {}));
    std::string told;
    for (const Exchange* const one : ended) {
        const Exchange& exchange = *one;
        const ReplyHandlers& answer = exchange.answer;
        const Json &reply = exchange.reply.content, &gold = exchange.reply.remainingGold,
                   &silver = exchange.reply.remainingSilver;
        const std::optional<RequestError>& refusal = exchange.reply.error;
        if (settings()["traffic"].toBool())
            logTraffic(exchange.request, exchange.http, refusal ? refusal->reply : reply);
        if (refusal) {
            logWarning("{} came to nothing: {} {}", requestName(exchange.request), refusal->errorCode,
                       refusal->message);
            if (!batch.asker()) continue;
            const bool doubtful = exchange.lost && answer.onLostReply;
            showError(*refusal, answer, doubtful, told);
            if (doubtful)
                callSafely(answer.onLostReply);
            else if (answer.onFailure)
                callSafely([&] { answer.onFailure(*refusal); });
            const bool full = refusal->fullBags.size() > 0;
            if (full && !answer.isBackground && batch.asker())
                handleFullBags(batch.asking, refusal->fullBags, exchange);
            if (!full) postNotice(requestFailedNotice, refusal->errorCode);
        } else {
            if (batch.login()) {
                player().loadReplyMoney({.gold = gold, .silver = silver});
                const Currency paid = answer.priceToDeduct.currency;
                const Json left = paid == Currency::Gold ? gold : paid == Currency::Silver ? silver : Json();
                if (left.isNull()) answer.priceToDeduct.deductFromPurse();
                if (answer.updateModels) callSafely([&] { answer.updateModels(reply); });
            }
            if (answer.then && batch.asker()) callSafely([&] { answer.then(reply); });
        }
    }
    const bool over = awaited || std::ranges::none_of(batch.exchanges, isOpen);
    if (const auto done = over ? std::exchange(batch.done, {}) : nullptr; done && batch.asker()) {
        List<Json> replies;
        for (const Exchange& exchange : batch.exchanges) replies.push_back(exchange.reply.content);
        callSafely([&] { done(replies); });
    }
    service.inputBlock = before;
    answering.reset();
    playerRefresh().refetchIfOutdated();
    if (!std::ranges::all_of(ended, [](const Exchange* exchange) { return exchange->request.isReadOnly; }))
        postNotice(changingRequestEndedNotice);
}

void start(const std::shared_ptr<Batch>& batch, Exchange& exchange) {
    exchange.ticket = httpClient().send(exchange.http, [batch, &exchange](const HttpReply& reply) {
        const RequestType& request = exchange.request;
        const bool changes = exchange.http.postBody && !request.isReadOnly;
        if (!exchange.reply.error) {
            DecodedReply told = decodeReply(reply, exchange.http, request);
            const bool unheard = reply.mayHaveReachedServer && told.error && told.error->kind != RequestError::Rejected;
            exchange.lost |= unheard && (request.collectsEarnings || (changes && !exchange.answer.isBackground));
            // Again, unless a purchase might be made twice.
            const bool harmless = !reply.mayHaveReachedServer || !changes;
            if (reply.outcome != HttpReply::Outcome::Completed && harmless && --exchange.triesLeft > 0)
                return start(batch, exchange);
            exchange.reply = std::move(told);
        }
        exchange.state = Exchange::Ended;
        deliver(batch);
    });
}

}  // namespace

void setRequestFeedback(std::unique_ptr<RequestFeedback> feedback) {
    context().service<Service>().feedback = std::move(feedback);
}

void setFullBagsHandler(FullBagsHandler handler) {
    context().service<Service>().handleFullBags = std::move(handler);
}

TouchedControlBlock::TouchedControlBlock() : inputBlock_(held()) {}

void TouchedControlBlock::run(const std::function<void()>& action) const {
    Service& service = context().service<Service>();
    const InputBlock before = std::exchange(service.inputBlock, inputBlock_);
    callSafely(action);
    service.inputBlock = before;
}

void send(Scope& owner, const RequestType& type, List<Json::Entry> values, ReplyHandlers handlers) {
    sendAll(owner, {{type, std::move(values), std::move(handlers)}});
}

bool isChangePending() {
    return !context().model<Login>().step.expired();
}

Scope& loginScope() {
    return context().model<Login>().scope;
}

void fetchWithRetries(Scope& owner, const Request& request, std::function<void()> onRejected) {
    fetchWithRetries(owner, request, onRejected, false);
}

void retryFailedFetches() {
    for (Retry& one : std::exchange(context().service<Service>().retries, {}))
        if (one.later.isRunning()) {
            one.later.stop();
            one.now();
        }
}

void fetchWithRetries(Scope& owner, const RequestType& type, List<Json::Entry> values,
                      std::function<void(const Json&)> then, std::function<void()> onRejected) {
    fetchWithRetries(owner, {type, std::move(values), {.then = std::move(then)}}, std::move(onRejected));
}

void poll(Scope& owner, double intervalSeconds, const Request& request, FirstPoll firstPoll) {
    const auto ask = [=, &owner] {
        const auto next = [=, &owner](const auto& told) {  // before it is told, so that whoever hears it may end it
            return [=, &owner](const auto& answer) {
                poll(owner, intervalSeconds, request);
                if (told) told(answer);
            };
        };
        const ReplyHandlers& answer = request.handlers;
        send(owner, request.type, request.values,
             {.updateModels = answer.updateModels,
              .then = next(answer.then),
              .onFailure = next(answer.onFailure),
              .isBackground = true});
    };
    firstPoll == FirstPoll::Immediately ? ask() : void(owner.runAfter(intervalSeconds, ask, {.usesRealTime = true}));
}

void sendAll(Scope& owner, List<Request> requests, std::function<void(const List<Json>&)> onAllEnded) {
    Service& service = context().service<Service>();
    if (requests.empty()) {
        if (onAllEnded)
            callSoon(owner, [onAllEnded = std::move(onAllEnded), begun = TouchedControlBlock()] {
                begun.run([&] { onAllEnded({}); });
            });
        return;
    }
    const auto batch = std::make_shared<Batch>(Batch{owner});
    batch->done = std::move(onAllEnded);
    batch->question = requestClock().nextNumber();
    bool waits = false;
    for (Request& question : requests) {
        const RequestType& request = question.type;
        waits |= !question.handlers.isBackground;
        Exchange& exchange = batch->exchanges.emplace_back(
            Exchange{request, question.values, encodeRequest(request, question.values), std::move(question.handlers),
                     retryLimits[request.protocol].maxTries});
        exchange.reply.error = rangeError(request, question.values);
        if (exchange.reply.error) exchange.http.url.clear();  // which ends at once, and nowhere
    }
    if (waits) {
        batch->hold = held();
        batch->wait = service.feedback->showWaiting();
    }
    if (std::ranges::any_of(batch->exchanges,
                            [](const Exchange& one) { return isAwaited(one) && !one.request.isReadOnly; })) {
        std::weak_ptr<void>& open = context().model<Login>().step;
        batch->step = open.lock();
        if (!batch->step) open = batch->step = std::make_shared<char>();
    }
    for (Exchange& exchange : batch->exchanges) start(batch, exchange);
}
