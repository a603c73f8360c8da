#include "net/Sender.h"

#include "data/Player.h"
#include "engine/Carefully.h"
#include "engine/Control.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Soon.h"
#include "net/NetFace.h"
#include "net/Refused.h"
#include "net/Standing.h"
#include "net/Wire.h"
#include "net/requests/Account.h"

namespace {

// What came to nothing and is asked for again: after a while, or as soon as the player comes back to it.
struct Retry {
    Running later;
    std::function<void()> now;
};

struct Service {
    Service() { moments.on("stage.changes", fetchAgain); }

    std::unique_ptr<NetFace> face = std::make_unique<NetFace>();
    MakeRoom makeRoom;
    Hold hold;  // of the answer that is being given, or of what goes on: what they send holds on
    Scope moments;
    List<Retry> retries;
};

// Forgotten at the next login, like all models: after that, late answers are nobody's things.
struct Login {
    Scope scope;
    std::weak_ptr<void> step;  // held by all that may change what he has
};

struct Exchange {
    Request request;
    List<Value::Entry> values;
    HttpRequest http;
    Answer answer;
    int triesLeft;
    Http::Ticket ticket = {};
    Reply reply = {};
    bool lost = false;  // it may have been carried out all the same
    enum { Open, Ended, Told } state = Open;
};

struct Batch {
    Scope& asking;
    Scope::Watch asker = asking.watch();
    List<Exchange> exchanges = {};
    std::function<void(const List<Value>&)> done = {};
    Scope::Watch login = thisLogin().watch();
    Hold hold = {};
    std::shared_ptr<void> wait = {}, step = {};
    long question = 0;
    Running moment = {};
    bool late = false;  // its moment is over
};

// The control that was touched, and those that led to it.
Hold held() {
    const Hold before = context().service<Service>().hold;
    const Ref<Control> control = Control::inUse();
    if (!control) return before;
    return before ? std::make_shared<std::pair<Hold, Hold>>(before, control->hold()) : control->hold();
}

void makeRoom(Scope& asking, const Value& fullBags, const Exchange& exchange) {
    const MakeRoom& make = context().service<Service>().makeRoom;
    const auto again = [&asking, request = exchange.request, values = exchange.values, answer = exchange.answer] {
        send(asking, request, values, answer);
    };
    if (make) make(fullBags, asking.guard(again));
}

void tell(const Refusal& refusal, const Answer& answer, bool doubtful, std::string& told) {
    if (answer.quiet) return;
    NetFace& face = *context().service<Service>().face;
    face.uncover();
    if (refusal.fullBags.size() > 0) return;  // there is more to say
    if (answer.ownWords && !doubtful && !endsSession(refusal)) return;
    if (std::exchange(told, refusal.text) == refusal.text) return;  // one trouble of several requests
    endsSession(refusal) ? face.sessionOver(refusal.text) : face.tip(refusal.text);
}

// For developers. What would let somebody else in stays out of the log: the pages for login and payment are only named.
void logTraffic(const Request& request, const HttpRequest& http, const Value& reply) {
    const std::string name = nameOf(request);
    if (!request.page.empty()) return logInfo("{} was asked", name);
    List<Value::Entry> hidden;
    const Value body = Value::parse(http.post.value_or("{}"))["Body"];
    for (const char* key : {"serverKey", "SessionId", "openkey", "pay_token", "pfkey"})
        if (body.has(key)) hidden.push_back({key, "…"});
    const bool opens = name == nameOf(request::login) || name == nameOf(request::createRole);
    logInfo("{} asked {} and got {}", name, body.with(hidden).toJson(), opens ? "a session" : reply.toJson());
}

void fetch(Scope& asking, const Question& question, const std::function<void()>& refused, bool again) {
    constexpr double afterLoss = 5, afterNo = 15;  // seconds
    const auto failed = [=, &asking](const Refusal& refusal) {
        const bool no = refusal.why == Refusal::Refused;
        if (no && refused) return refused();
        const auto after = [=, &asking](double seconds, bool inBackground) {
            return asking.after(seconds, [=, &asking] { fetch(asking, question, refused, inBackground); },
                                {.real = true});
        };
        List<Retry>& retries = context().service<Service>().retries;
        std::erase_if(retries, [](const Retry& one) { return !one.later.going(); });
        retries.push_back({after(no ? afterNo : afterLoss, true), asking.guard([=] { after(0, false); })});
    };
    const Answer& answer = question.answer;
    send(asking, question.request, question.values,
         {.keep = answer.keep, .then = answer.then, .failed = failed, .quiet = answer.quiet || again});
}

bool isAwaited(const Exchange& exchange) {
    return !exchange.answer.quiet;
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
        if (!batch.moment.going())
            batch.moment =
                context().service<Service>().moments.after(aMoment, goOn, {.whileCovered = true, .real = true});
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
        const auto& refusal = exchange->reply.refusal;
        return refusal && refusal->fullBags.size() == 0 && isAwaited(*exchange);
    };
    if (std::ranges::any_of(ended, isLost)) questions().lose();
    if (std::ranges::any_of(ended, isRefused)) player().outdate();
    std::optional<Questions::Answering> answering(batch.question);
    const Hold before = std::exchange(service.hold, std::exchange(batch.hold, {}));
    std::string told;
    for (const Exchange* const one : ended) {
        const Exchange& exchange = *one;
        const Answer& answer = exchange.answer;
        const Value &reply = exchange.reply.value, &gold = exchange.reply.gold, &silver = exchange.reply.silver;
        const std::optional<Refusal>& refusal = exchange.reply.refusal;
        if (settings()["traffic"].toBool())
            logTraffic(exchange.request, exchange.http, refusal ? refusal->reply : reply);
        if (refusal) {
            logWarning("{} came to nothing: {} {}", nameOf(exchange.request), refusal->code, refusal->text);
            if (!batch.asker()) continue;
            const bool doubtful = exchange.lost && answer.doubtful;
            tell(*refusal, answer, doubtful, told);
            if (doubtful)
                carefully(answer.doubtful);
            else if (answer.failed)
                carefully([&] { answer.failed(*refusal); });
            const bool full = refusal->fullBags.size() > 0;
            if (full && !answer.quiet && batch.asker()) makeRoom(batch.asking, refusal->fullBags, exchange);
            if (!full) post(requestFailed, refusal->code);
        } else {
            if (batch.login()) {
                player().hear({.gold = gold, .silver = silver});
                const Currency paid = answer.price.currency;
                const Value left = paid == Currency::Gold ? gold : paid == Currency::Silver ? silver : Value();
                if (left.isNull()) answer.price.take();
                if (answer.keep) carefully([&] { answer.keep(reply); });
            }
            if (answer.then && batch.asker()) carefully([&] { answer.then(reply); });
        }
    }
    const bool over = awaited || std::ranges::none_of(batch.exchanges, isOpen);
    if (const auto done = over ? std::exchange(batch.done, {}) : nullptr; done && batch.asker()) {
        List<Value> replies;
        for (const Exchange& exchange : batch.exchanges) replies.push_back(exchange.reply.value);
        carefully([&] { done(replies); });
    }
    service.hold = before;
    answering.reset();
    standing().renew();
    if (!std::ranges::all_of(ended, [](const Exchange* exchange) { return exchange->request.asks; }))
        post(somethingDone);
}

void start(const std::shared_ptr<Batch>& batch, Exchange& exchange) {
    exchange.ticket = http().send(exchange.http, [batch, &exchange](const HttpReply& reply) {
        const Request& request = exchange.request;
        const bool changes = exchange.http.post && !request.asks;
        if (!exchange.reply.refusal) {
            Reply told = unpacked(reply, exchange.http, request);
            const bool unheard = reply.sent && told.refusal && told.refusal->why != Refusal::Refused;
            exchange.lost |= unheard && (request.collects || (changes && !exchange.answer.quiet));
            // Again, unless a purchase might be made twice.
            const bool harmless = !reply.sent || !changes;
            if (reply.end != HttpReply::End::Answered && harmless && --exchange.triesLeft > 0)
                return start(batch, exchange);
            exchange.reply = std::move(told);
        }
        exchange.state = Exchange::Ended;
        deliver(batch);
    });
}

}  // namespace

void setNetFace(std::unique_ptr<NetFace> face) {
    context().service<Service>().face = std::move(face);
}

void setMakeRoom(MakeRoom makeRoom) {
    context().service<Service>().makeRoom = std::move(makeRoom);
}

Begun::Begun() : hold_(held()) {}

void Begun::goOn(const std::function<void()>& what) const {
    Service& service = context().service<Service>();
    const Hold before = std::exchange(service.hold, hold_);
    carefully(what);
    service.hold = before;
}

void send(Scope& asking, const Request& request, List<Value::Entry> values, Answer answer) {
    sendAll(asking, {{request, std::move(values), std::move(answer)}});
}

bool isStepOpen() {
    return !context().model<Login>().step.expired();
}

Scope& thisLogin() {
    return context().model<Login>().scope;
}

void fetch(Scope& asking, const Question& question, std::function<void()> refused) {
    fetch(asking, question, refused, false);
}

void fetchAgain() {
    for (Retry& one : std::exchange(context().service<Service>().retries, {}))
        if (one.later.going()) {
            one.later.stop();
            one.now();
        }
}

void fetch(Scope& asking, const Request& request, List<Value::Entry> values, std::function<void(const Value&)> show,
           std::function<void()> refused) {
    fetch(asking, {request, std::move(values), {.then = std::move(show)}}, std::move(refused));
}

void poll(Scope& asking, double seconds, const Question& question, Begin begin) {
    const auto ask = [=, &asking] {
        const auto next = [=, &asking](const auto& told) {  // before it is told, so that whoever hears it may end it
            return [=, &asking](const auto& answer) {
                poll(asking, seconds, question);
                if (told) told(answer);
            };
        };
        const Answer& answer = question.answer;
        send(asking, question.request, question.values,
             {.keep = answer.keep, .then = next(answer.then), .failed = next(answer.failed), .quiet = true});
    };
    begin == Begin::Now ? ask() : void(asking.after(seconds, ask, {.real = true}));
}

void sendAll(Scope& asking, List<Question> all, std::function<void(const List<Value>&)> done) {
    Service& service = context().service<Service>();
    if (all.empty()) {
        if (done) soon(asking, [done = std::move(done), begun = Begun()] { begun.goOn([&] { done({}); }); });
        return;
    }
    const auto batch = std::make_shared<Batch>(Batch{asking});
    batch->done = std::move(done);
    batch->question = questions().next();
    bool waits = false;
    for (Question& question : all) {
        const Request& request = question.request;
        waits |= !question.answer.quiet;
        Exchange& exchange =
            batch->exchanges.emplace_back(Exchange{request, question.values, packed(request, question.values),
                                                   std::move(question.answer), patience[request.road].tries});
        exchange.reply.refusal = misplaced(request, question.values);
        if (exchange.reply.refusal) exchange.http.url.clear();  // which ends at once, and nowhere
    }
    if (waits) {
        batch->hold = held();
        batch->wait = service.face->wait();
    }
    if (std::ranges::any_of(batch->exchanges,
                            [](const Exchange& one) { return isAwaited(one) && !one.request.asks; })) {
        std::weak_ptr<void>& open = context().model<Login>().step;
        batch->step = open.lock();
        if (!batch->step) open = batch->step = std::make_shared<char>();
    }
    for (Exchange& exchange : batch->exchanges) start(batch, exchange);
}
