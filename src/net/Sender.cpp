#include "net/Sender.h"

#include "data/Player.h"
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

struct Service {
    std::unique_ptr<NetFace> face = std::make_unique<NetFace>();
    Hold hold;  // of the answer that is being given: what it sends holds on
};

// Forgotten at the next login, like all models: after that, late answers are nobody's things.
struct Login {
    std::shared_ptr<void> life = std::make_shared<char>();
};

struct Exchange {
    Request request;
    HttpRequest http;
    Answer answer;
    int triesLeft;
    Http::Ticket ticket = {};
    Reply reply = {};
    bool lost = false;  // it may have been carried out all the same
};

struct Batch {
    std::vector<Exchange> exchanges;
    std::size_t open = 0;
    std::function<void(const std::vector<Value>&)> done;
    Scope::Watch asker;
    std::weak_ptr<void> session;
    Hold hold;
    std::shared_ptr<void> wait;
    long question = 0;
};

void tell(const Refusal& refusal, const Answer& answer, bool doubtful, std::string& told) {
    if (answer.quiet) return;
    NetFace& face = *context().service<Service>().face;
    face.uncover();
    if (answer.ownWords && !doubtful && !endsSession(refusal)) return;
    if (std::exchange(told, refusal.text) == refusal.text) return;  // one trouble of several requests
    endsSession(refusal) ? face.sessionOver(refusal.text) : face.tip(refusal.text);
}

// For developers. What would let somebody else in stays out of the log: the pages for login and payment are only named.
void logTraffic(const Request& request, const HttpRequest& http, const Value& reply) {
    const std::string name = nameOf(request);
    if (!request.page.empty()) return logInfo("{} was asked", name);
    std::vector<Value::Entry> hidden;
    const Value body = Value::parse(http.post.value_or("{}"))["Body"];
    for (const char* key : {"serverKey", "SessionId", "openkey", "pay_token", "pfkey"})
        if (body.has(key)) hidden.push_back({key, "…"});
    const bool opens = name == nameOf(request::login) || name == nameOf(request::createRole);
    logInfo("{} asked {} and got {}", name, body.with(hidden).toJson(), opens ? "a session" : reply.toJson());
}

void deliver(Batch& batch) {
    Service& service = context().service<Service>();
    batch.wait.reset();
    const auto isLost = [](const Exchange& exchange) { return exchange.lost; };
    const auto isRefused = [](const Exchange& exchange) { return exchange.reply.refusal && !exchange.answer.quiet; };
    if (std::ranges::any_of(batch.exchanges, isLost)) questions().lose();
    if (std::ranges::any_of(batch.exchanges, isRefused)) player().outdate();
    std::optional<Questions::Answering> answering(batch.question);
    const Hold before = std::exchange(service.hold, batch.hold);
    std::vector<Value> replies;
    std::string told;
    for (const Exchange& exchange : batch.exchanges) {
        const Answer& answer = exchange.answer;
        const auto& [reply, refusal] = exchange.reply;
        replies.push_back(reply);
        if (settings()["traffic"].toBool())
            logTraffic(exchange.request, exchange.http, refusal ? refusal->reply : reply);
        if (refusal) {
            logWarning("{} came to nothing: {} {}", nameOf(exchange.request), refusal->code, refusal->text);
            if (!batch.asker()) continue;
            const bool doubtful = exchange.lost && answer.doubtful;
            tell(*refusal, answer, doubtful, told);
            if (doubtful)
                answer.doubtful();
            else if (answer.failed)
                answer.failed(*refusal);
            if (refusal->why == Refusal::Refused) post(requestRefused, refusal->code);
        } else {
            if (answer.keep && !batch.session.expired()) answer.keep(reply);
            if (answer.then && batch.asker()) answer.then(reply);
        }
    }
    if (batch.done && batch.asker()) batch.done(replies);
    service.hold = before;
    answering.reset();
    standing().renew();
}

void start(const std::shared_ptr<Batch>& batch, Exchange& exchange) {
    exchange.ticket = http().send(exchange.http, [batch, &exchange](const HttpReply& reply) {
        const bool posted = exchange.http.post && !exchange.request.asks;
        const bool harmless = !reply.sent || !posted;  // else a purchase might be made twice
        if (reply.end != HttpReply::End::Answered && harmless && --exchange.triesLeft > 0)
            return start(batch, exchange);
        if (!exchange.reply.refusal) {
            exchange.reply = unpacked(reply, exchange.http, exchange.request);
            const auto& refusal = exchange.reply.refusal;
            exchange.lost = refusal && refusal->why != Refusal::Refused && !harmless && !exchange.answer.quiet;
        }
        if (--batch->open == 0) deliver(*batch);
    });
}

void fetch(Scope& asking, const Question& question, const std::function<void()>& refused) {
    const auto failed = [=, &asking](const Refusal& refusal) {
        if (refusal.why == Refusal::Refused) return refused ? refused() : void();
        Question again = question;
        again.answer.quiet = true;
        asking.after(5, [=, &asking] { fetch(asking, again, refused); }, {.real = true});
    };
    send(asking, question.request, question.values,
         {.then = question.answer.then, .failed = failed, .quiet = question.answer.quiet});
}

}  // namespace

void setNetFace(std::unique_ptr<NetFace> face) {
    context().service<Service>().face = std::move(face);
}

void send(Scope& asking, const Request& request, std::vector<Value::Entry> values, Answer answer) {
    sendAll(asking, {{request, std::move(values), std::move(answer)}});
}

void fetch(Scope& asking, const Request& request, std::vector<Value::Entry> values,
           std::function<void(const Value&)> show, std::function<void()> refused) {
    fetch(asking, {request, std::move(values), {.then = std::move(show)}}, refused);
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

void sendAll(Scope& asking, std::vector<Question> all, std::function<void(const std::vector<Value>&)> done) {
    Service& service = context().service<Service>();
    if (all.empty()) {
        if (done)
            soon(asking, [done = std::move(done), held = service.hold] {
                Hold& hold = context().service<Service>().hold;
                const Hold before = std::exchange(hold, held);
                done({});
                hold = before;
            });
        return;
    }
    const auto batch = std::make_shared<Batch>();
    batch->open = all.size();
    batch->done = std::move(done);
    batch->asker = asking.watch();
    batch->session = context().model<Login>().life;
    batch->question = questions().next();
    bool waits = false;
    for (Question& question : all) {
        const Request& request = question.request;
        waits |= !question.answer.quiet;
        Exchange& exchange = batch->exchanges.emplace_back(request, packed(request, question.values),
                                                           std::move(question.answer), patience[request.road].tries);
        exchange.reply.refusal = misplaced(request, question.values);
        if (exchange.reply.refusal) exchange.http.url.clear();  // which ends at once, and nowhere
    }
    if (waits) {
        const Ref<Control> control = Control::inUse();
        batch->hold = control ? control->hold() : service.hold;
        batch->wait = service.face->wait();
    }
    for (Exchange& exchange : batch->exchanges) start(batch, exchange);
}
