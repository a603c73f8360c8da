/*
 * Answers the game's HTTP requests on a local port, from texts set by code, from reply files and
 * from registered handlers that change accounts. `serve` names a request, lets `answer` find or
 * compute the reply, may translate, delay or damage it, and then sends it. Handlers run as
 * transactions on an account, and the accounts are written to the save file before the reply
 * leaves. The threads of the HTTP library and the public methods share `Server` behind `mutex`. A
 * second mutex is held while the request handler runs, and whoever holds `mutex` must not wait for
 * that one.
 */
#include "standin/StandinServers.h"

#ifndef CPPHTTPLIB_OPENSSL_SUPPORT
#define CPPHTTPLIB_OPENSSL_SUPPORT  // The installed library was built with it, which changes its types.
#endif
#include <httplib.h>
#include <spdlog/spdlog.h>

#include <condition_variable>
#include <cstdio>
#include <filesystem>
#include <iterator>
#include <map>
#include <mutex>
#include <random>
#include <set>
#include <sstream>
#include <thread>

#include "engine/AssetJson.h"
#include "engine/BackedUpJson.h"
#include "engine/Codec.h"
#include "engine/Files.h"
#include "standin/Account.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/Payments.h"
#include "standin/ReplyDamage.h"
#include "standin/ServerDialect.h"
#include "standin/Social.h"

namespace {
// A reply with its conditions, such as "packet.list@t=7&pos=1".
struct ConditionalReply {
    std::string name;
    std::vector<std::pair<std::string, std::string>> conditions;
    std::string text;

    // "packet.list@t=7&pos=1" gives the name "packet.list" and the conditions t=7 and pos=1.
    // Without "@" there are no conditions, and the reply fits every request of that name. The
    // calls of `std::min` keep `substr` from throwing when nothing follows the name or the sign.
    explicit ConditionalReply(const std::string& nameWithConditions)
        : name(nameWithConditions.substr(0, nameWithConditions.find('@'))) {
        std::istringstream values(nameWithConditions.substr(std::min(name.size() + 1, nameWithConditions.size())));
        for (std::string value; std::getline(values, value, '&');) {
            const std::size_t sign = std::min(value.find('='), value.size());
            conditions.emplace_back(value.substr(0, sign), value.substr(std::min(sign + 1, value.size())));
        }
    }
    // Conditions are compared as text, because they come from a file name; lists and objects are
    // compared by their JSON text.
    bool matches(const std::string& request, const Json& values) const {
        return name == request && std::all_of(conditions.begin(), conditions.end(), [&](const auto& condition) {
                   const Json value = values[condition.first];
                   return (value.isList() || value.isObject() ? value.toJson() : value.toString()) == condition.second;
               });
    }
};

// `serve` recognises a refusal by "errCode" and "err", so these two names must stay as they are
// there.
Json refusalReply(int code, const std::string& text) {
    return Json::object({{"err", text}, {"errCode", code}, {"0", text}});
}

// The directives of a reply file and the JSON text after them.
struct ReplyDirectives {
    double delaySeconds = 0;
    int status = 200;
    bool isCut = false, isLost = false, isGarbage = false;
    std::vector<std::string> neededParameters;
    std::string json;

    // Adds to what earlier texts have set: a delay stays unless this text has its own, and `json`
    // is only replaced if this text brings something for it.
    void read(const std::string& text) {
        std::istringstream lines(text);
        std::string word, rest;
        while (lines >> std::ws && lines.peek() == '#' && lines >> word) {
            // If the text ends right after the word, `getline` fails without touching `rest`,
            // which would still hold the argument of the line before.
            if (!std::getline(lines, rest)) rest.clear();
            if (word == "#delay") delaySeconds = Json(rest).toDouble();
            if (word == "#status") status = Json(rest).toInt();
            if (word == "#cut") isCut = true;
            if (word == "#lost") isLost = true;
            if (word == "#garbage") isGarbage = true;
            if (word == "#needs") {
                std::istringstream words(rest);
                neededParameters.assign(std::istream_iterator<std::string>(words), {});
            }
            // "#refuse 1407 bag is full" gives the code 1407 and the text "bag is full"; without a
            // text it is "refused".
            if (word == "#refuse") {
                std::istringstream words(rest);
                int error = 0;
                words >> error >> std::ws;
                json = refusalReply(error, std::getline(words, rest) ? rest : "refused").toJson();
            }
        }
        // The loop can leave the stream at its end or failed, and then nothing more could be read.
        // The check for EOF keeps the JSON that "#refuse" has made when no text follows the
        // directives.
        lines.clear();
        if (lines.peek() != EOF) json.assign(std::istreambuf_iterator<char>(lines), {});
    }
    // A delay, "#needs" or "#lost" alone is no answer, so `answer` goes on to the next text or to
    // the handler. For "#lost" this matters because its request is still carried out.
    bool isComplete() const { return !json.empty() || isCut || isGarbage || status != 200; }
};

// For the log only: the entries are removed from a copy, and the request keeps them.
std::string withoutSecrets(const Json& values) {
    std::vector<Json::Entry> shown = values.entries();
    std::erase_if(shown, [](const Json::Entry& entry) {
        const std::string key = entry.key.toString();
        return key == "password" || key == "serverKey" || key == "token" || key == "SessionId";
    });
    return Json::object(shown).toJson();
}

// Replaces "$(name|default)" by the parameter `name` of an earlier request.
std::string withFilledGaps(std::string text, const Json& said) {
    // For "$(name|云中客)" the hole is "name|云中客", the name is "name" and the default is what follows
    // the bar. Without a bar the default is empty. A gap that is never closed ends the loop and
    // stays in the text.
    for (std::size_t at = 0; (at = text.find("$(", at)) != text.npos;) {
        const std::size_t end = text.find(')', at);
        if (end == text.npos) break;
        const std::string hole = text.substr(at + 2, end - at - 2), name = hole.substr(0, hole.find('|'));
        const std::string word = said[name].toString(hole.substr(std::min(name.size() + 1, hole.size())));
        // Writing the word as JSON escapes what would break the string around it: a"b is inserted
        // as a\"b.
        std::string json = Json(word).toJson();
        json = json.substr(1, json.size() - 2);  // The file has the quotes already.
        text.replace(at, end + 1 - at, json);
        // Continues behind the inserted text, so that a value which contains "$(" itself is not
        // filled again.
        at += json.size();
    }
    return text;
}
}  // namespace

struct StandinServers::Server {
    // Both are set by the constructor before the thread starts and do not change later, so they
    // are read without the mutex.
    std::string folder, url;
    ServerDialect dialect;
    httplib::Server http;
    std::thread thread;

    mutable std::mutex mutex;  // Protects all following members.
    // If it is empty, all requests are answered.
    std::string token;
    // Delayed replies wait on this, so that the destructor can wake them before their time is
    // over.
    std::condition_variable stop;
    bool isStopping = false;
    std::vector<ConditionalReply> replies;
    std::vector<Request> requests;
    bool recordsRequests = true;
    // The latest value of each parameter, from all requests.
    Json lastParameters = Json::object({});
    // Replies with "#once" that were used.
    std::set<std::string> usedOnce;
    // The file in which accounts are saved; empty if they are not.
    std::string saveFile;
    std::unique_ptr<Accounts> accounts;
    // The content of that file.
    std::string savedText;
    // The text for `takeSaveFileProblem`.
    std::string saveFileProblem;
    // The text for `reasonNotSaved`.
    std::string notSavedReason;
    // The time of day since which progress is not saved.
    std::string notSavedSince;
    std::function<std::optional<std::string>(const Request&)> requestHandler;
    // The share of replies that are damaged.
    double damagedShare = 0;
    ReplyDamage damage = ReplyDamage::Parts;
    // `damageReplies` seeds it, so the same seed and the same order of requests damage the same
    // replies again.
    std::mt19937 random;
    // The name of the account that is playing; empty while the game shows its title.
    std::string playingAccount;

    // Held while the request handler runs, because that may use this object.
    std::recursive_mutex handlerMutex;

    void serve(const httplib::Request& httpRequest, httplib::Response& response);
    // Takes the caller's lock because it has to release it while the request handler runs. It
    // holds the lock again when it returns.
    ReplyDirectives answer(const std::string& name, Request& request, std::unique_lock<std::mutex>& lock);
    // This method and those below use protected members without locking: the caller must hold
    // `mutex`. Only the destructor calls `save` without it, when the thread has ended.
    std::vector<std::string> repliesSetByCode(const std::string& name, const Request& request) const;
    std::vector<std::string> repliesFromFiles(const std::string& name, const Request& request) const;
    std::string handleWithFeature(const std::string& name, const Request& request, const std::string& file);
    void damageSome(ReplyDirectives& directives);
    void endSession();
    void save();
};

namespace {

// The texts of replies, those with the most conditions first.
std::vector<std::string> sortedTexts(std::vector<ConditionalReply> replies) {
    // The sort is stable, so replies with equally many conditions keep their order: those set by
    // code stay in the order in which they were set.
    std::stable_sort(replies.begin(), replies.end(), [](const ConditionalReply& a, const ConditionalReply& b) {
        return a.conditions.size() > b.conditions.size();
    });
    std::vector<std::string> texts;
    for (const ConditionalReply& reply : replies) texts.push_back(reply.text);
    return texts;
}

// The map is created by the first call. Registrations in other files may run during static
// initialization, in an order that is not defined, and still find it ready.
std::map<std::string, RequestHandler>& handlers() {
    static std::map<std::string, RequestHandler> all;
    return all;
}

}  // namespace

HandlerRegistration::HandlerRegistration(
    std::initializer_list<std::pair<const std::string, RequestHandler>> newHandlers) {
    // `insert` does not overwrite: if two registrations name the same request, the first one
    // stays.
    handlers().insert(newHandlers);
}

// Unlike a refusal, this carries neither "errCode" nor "err"; the full bags stand under
// "checkBag".
Json fullBagsReply(const Json& full) {
    return Json::object({{"0", ""}, {"checkBag", full}});
}

bool hasHandler(const std::string& request) {
    return handlers().contains(request);
}

// Throws `std::out_of_range` for a request without a handler, so ask `hasHandler` first. Nothing
// is undone here if the handler fails; `handleAsTransaction` does that.
Json handleRequest(Account& account, const std::string& request, const Json& parameters, const Json& fileReply) {
    return handlers().at(request)(account, parameters, fileReply);
}

// Runs the handler so that it either succeeds or leaves no trace in the account and the shared
// account. Both records are copied first and restored on any standard exception. Deadlines are
// settled before the copies are made, so what they changed remains even if the request is refused.
Json handleAsTransaction(Account& account, const std::string& request, const Json& parameters, const Json& fileReply) {
    settlePassedDeadlines(account);
    Account& shared = account.accounts().shared();
    const Json before = account.record(), sharedBefore = shared.record();
    const auto undo = [&] {
        account.restore(before);
        shared.restore(sharedBefore);
    };
    // The login compares with the last visit.
    const bool begins = request.starts_with("login.") || request == "usr.login";
    try {
        if (!begins) account["seen"] = nowSeconds();
        const Json reply = handleRequest(account, request, parameters, fileReply);
        // This value is derived from the rest of the account, so it is computed again after each
        // change, here as in both `withAccount` methods.
        account["attack"] = totalPower(account);
        return reply;
    } catch (const RequestRefused& refused) {
        undo();
        // Full bags are no ordinary refusal: the handler's own description of them becomes the
        // reply, without the code of the exception.
        if (!refused.fullBags.empty()) return handlers().at(request).describeFullBags(refused.fullBags);
        return refusalReply(refused.code, refused.text);
    } catch (const std::exception& slip) {
        spdlog::error("request {} failed: {}", request, slip.what());
        undo();
        // The exception passes through `serve`, whose lock is released on the way, and the HTTP
        // library then answers with an error status.
        throw;
    }
}

// Compares conditions with the parameters of the request only, while those of files may also name
// values of the account.
std::vector<std::string> StandinServers::Server::repliesSetByCode(const std::string& name,
                                                                  const Request& request) const {
    std::vector<ConditionalReply> fitting = replies;
    std::erase_if(fitting, [&](const ConditionalReply& reply) { return !reply.matches(name, request.values); });
    return sortedTexts(std::move(fitting));
}

std::vector<std::string> StandinServers::Server::repliesFromFiles(const std::string& name,
                                                                  const Request& request) const {
    // The parameters are laid over the account's record, so a parameter counts before a stored
    // value of the same name.
    const Json known = accounts->account(request.values["acc"].toString()).record().with(request.values.entries());
    std::vector<ConditionalReply> fitting;
    // With an error code, a folder that does not exist counts as empty instead of throwing.
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder + "/replies", error)) {
        const std::string file = entry.path().filename().string();
        // Only a quick check that saves work: "packet.listAll.json" also begins with
        // "packet.list", and `matches` rejects it below.
        if (!file.starts_with(name) || !file.ends_with(".json")) continue;
        ConditionalReply reply(file.substr(0, file.size() - 5));
        if (!reply.matches(name, known)) continue;
        reply.text = Files::readFileAt(entry.path().string()).value_or("");
        ReplyDirectives directives;
        directives.read(reply.text);
        const Json json = Json::parse(directives.json);  // Some replies are not JSON.
        // Only well-formed JSON is checked for mistakes. A file with one is left out, so the next
        // fitting file can answer.
        if (const std::string mistake = json.isWellFormed() ? findAssetJsonError(json) : ""; !mistake.empty()) {
            spdlog::error("reply file {} is ignored: {}", entry.path().string(), mistake);
            continue;
        }
        fitting.push_back(std::move(reply));
    }
    return sortedTexts(std::move(fitting));
}

// Calls the handler of the request. Without one, the reply of the files stands.
std::string StandinServers::Server::handleWithFeature(const std::string& name, const Request& request,
                                                      const std::string& file) {
    // With a handler, the text of the file is not the reply but an input of the handler, which
    // gets an empty object if there is no file.
    if (!hasHandler(name)) return file;
    const std::string who = request.values["acc"].toString();
    if (name == "usr.login") playingAccount = who;
    return ::handleAsTransaction(accounts->account(who), name, request.values, Json::parse(file.empty() ? "{}" : file))
        .toJson();
}

// Counts the player as online until now. If the machine slept there were no heartbeats, and the earlier time stays.
void StandinServers::Server::endSession() {
    if (playingAccount.empty()) return;
    // `exchange` empties the name, so a second call changes nothing until the next "usr.login".
    Account& account = accounts->account(std::exchange(playingAccount, ""));
    if (isOnline(account)) account["seen"] = nowSeconds();
}

// Damages some of the replies. With `Parts`, some are lost or unreadable instead.
void StandinServers::Server::damageSome(ReplyDirectives& directives) {
    // The random number is at least 0 and below 1, so a share of 0 damages nothing and a share of
    // 1 damages every reply.
    if (std::uniform_real_distribution()(random) >= damagedShare) return;
    // With `Parts`, about one in ten of the chosen replies is lost, one in ten is unreadable, and
    // the others have their content damaged. For a share of 0.2, that is about 2%, 2% and 16% of
    // all replies. Other kinds get the 9 and always damage the content.
    const unsigned part = damage == ReplyDamage::Parts ? random() % 10 : 9;
    if (part == 0)
        directives.isLost = true;
    else if (part == 1)
        directives.isGarbage = true;
    else
        directives.json = damagedReply(damage, Json::parse(directives.json), random).toJson();
}

// Saves the accounts before the client receives the reply. If writing fails, the next request tries it again.
void StandinServers::Server::save() {
    if (saveFile.empty()) return;
    // Compared before the clock is renewed below, so that passing time alone does not cause a
    // write. If nothing is left to save, an earlier failure no longer matters either.
    if (accounts->saved().toJson() == savedText) return notSavedReason.clear();
    // Keeps the time of the first failure while further attempts fail. Second 3725 of the day
    // gives "01:02".
    if (notSavedReason.empty())
        notSavedSince = fmt::format("{:02}:{:02}", secondOfDay() / 3600, secondOfDay() / 60 % 60);
    accounts->shared()["clock"] = savedClock();
    std::string all = accounts->saved().toJson();
    if (const std::error_code error = writeBackedUpJson(saveFile, all)) {
        spdlog::error("save file {} cannot be written: {}", saveFile, error.message());
        // `std::errc` has no name for an exceeded disk quota, so its raw number is compared.
        const bool full =
            error == std::errc::no_space_on_device || error == std::errc::file_too_large || error.value() == EDQUOT;
        notSavedReason =
            fmt::format("{}，{}之后的进度未能保存", full ? "存储空间不足" : "存档文件夹无法写入", notSavedSince);
        return;
    }
    // Only set after a successful write; after a failure the old text still differs, which is what
    // makes the next call try again.
    savedText = std::move(all);
    notSavedReason.clear();
}

static StandinServers::Request requestFrom(const httplib::Request& httpRequest) {
    StandinServers::Request request{
        .method = httpRequest.method, .path = httpRequest.path, .body = Json::parse(httpRequest.body)};
    request.values = request.body["Body"];
    // Requests without an object "Body", such as that for "version.php", have their parameters in
    // the query.
    if (!request.values.isObject()) {
        std::vector<Json::Entry> query;
        for (const auto& [key, value] : httpRequest.params) query.push_back({key, value});
        request.values = Json::object(query);
    }
    request.module = request.values["m"].toString();
    request.action = request.values["a"].toString();
    return request;
}

// Replies come from the request handler, then from `setReply`, and then from files and features.
ReplyDirectives StandinServers::Server::answer(const std::string& name, Request& request,
                                               std::unique_lock<std::mutex>& lock) {
    ReplyDirectives directives;
    // The copy lets the handler replace or remove itself while it runs. The mutex is released
    // because the handler may call methods that lock it, so other requests can change the
    // protected members in the meantime.
    if (const auto answer = requestHandler) {
        lock.unlock();
        const std::lock_guard oneByOne(handlerMutex);
        directives.read(answer(request).value_or(""));
        lock.lock();
    }
    const auto read = [&](const std::vector<std::string>& texts) {
        for (const std::string& text : texts) {
            if (directives.isComplete()) break;  // A delay alone also applies to the next reply.
            // `insert` tells whether the text is new for this request. As the check above comes
            // first, a "#once" text is used up only when its turn has come, not when a better
            // reply has answered.
            if (!text.starts_with("#once") || usedOnce.insert(name + text).second) directives.read(text);
        }
    };
    read(repliesSetByCode(name, request));
    // If code has given the reply, the files and the feature are both skipped, so the accounts
    // stay unchanged and nothing is saved.
    const bool plain = !directives.isComplete();
    if (plain) read(repliesFromFiles(name, request));
    // What remains are the parameters that the request lacks. One is enough to replace the reply
    // by a refusal and to keep the feature from running.
    std::erase_if(directives.neededParameters, [&](const std::string& key) { return request.values.has(key); });
    if (!directives.neededParameters.empty()) {
        spdlog::warn("request {} lacks the parameters {}: {}", name, fmt::join(directives.neededParameters, ", "),
                     withoutSecrets(request.values));
        directives.json = refusalReply(-2, "parameters are missing").toJson();
    }
    // Filled before the feature runs, so that a handler never sees a gap. `serve` has already
    // added the parameters of this request, which therefore count first.
    directives.json = withFilledGaps(std::move(directives.json), lastParameters);
    // This is where "#cut" and "#lost" differ: a cut request changes no account, while a lost one
    // is carried out and only its reply is missing.
    if (plain && directives.neededParameters.empty() && !directives.isCut)
        directives.json = handleWithFeature(name, request, directives.json);
    // Also saves after a refusal, since deadlines may have been settled before it.
    if (plain && hasHandler(name)) save();
    request.isAnswered = directives.isComplete();
    if (!request.isAnswered) {
        spdlog::warn("request {} has neither a handler nor a reply file: {}", name, withoutSecrets(request.values));
        directives.json = refusalReply(-2, "the stand-in servers have no reply").toJson();
    }
    return directives;
}

void StandinServers::Server::serve(const httplib::Request& httpRequest, httplib::Response& response) {
    if (httpRequest.has_header("Now")) setMachineDate(Json(httpRequest.get_header_value("Now")).toDouble());
    Request request = requestFrom(httpRequest);
    request.values = dialect.translatedRequest(request.values);
    const bool ofGame = request.body["Body"].has("m");
    // A game request with m=packet and a=list is named "packet.list"; any other is named after the
    // last part of its path, so "/a/version.php" becomes "version.php".
    const std::string name =
        ofGame ? request.module + "." + request.action : httpRequest.path.substr(httpRequest.path.rfind('/') + 1);

    std::unique_lock lock(mutex);
    lastParameters = lastParameters.with(request.values.entries());
    if (name == "version.php") endSession();  // The title screen sends this request.
    ReplyDirectives directives = answer(name, request, lock);
    const Json reply = Json::parse(directives.json);
    // Taken from the reply before it is translated or damaged, so the records show what the
    // servers decided, not what the client received.
    if (reply["errCode"].toInt() != 0 || !reply["err"].toString().empty())
        request.refusal = fmt::format("{} {}", reply["errCode"].toInt(), reply["err"].toString());
    if (dialect.isForeign()) directives.json = dialect.translatedReply(name, request.values, reply).toJson();
    directives.delaySeconds += dialect.nextDelaySeconds();
    // The accounts are already saved here, so damage to a reply does not undo its request.
    damageSome(directives);
    // Recorded before the delay, so `receivedRequests` also shows requests whose replies are still
    // waiting.
    if (recordsRequests) requests.push_back(request);
    const bool stepped = httpRequest.has_header("Stepped");  // The game itself lets time pass.
    // With "#delay 2.5" such a client reads 2.5 in the header and gets the reply at once; for
    // others the server waits.
    if (stepped) response.set_header("Delay", fmt::format("{}", directives.delaySeconds));
    const auto delay = std::chrono::duration<double>(stepped ? 0 : directives.delaySeconds);
    // Waiting releases the mutex, so other requests are answered during the delay. When the
    // servers stop, the function returns without a reply.
    if (stop.wait_for(lock, delay, [this] { return isStopping; })) return;
    lock.unlock();

    std::string data = ofGame ? zlibCompress(directives.json) : directives.json;
    // Replaces the data after compression, so that a game request gets something it cannot even
    // decompress.
    if (directives.isGarbage) data = "<html>这不是答复</html>";
    response.status = directives.status;
    if (!directives.isCut && !directives.isLost) return response.set_content(data, "application/octet-stream");
    // Announces 1000 bytes more than it sends. Returning false then ends the transfer, so the
    // client sees the connection break in the middle of a reply.
    response.set_content_provider(data.size() + 1000, "application/octet-stream",
                                  [data](std::size_t, std::size_t, httplib::DataSink& sink) {
                                      sink.write(data.data(), data.size());
                                      return false;
                                  });
}

StandinServers::StandinServers(std::string folder, const std::string& assets, double now)
    : server_(std::make_unique<Server>()) {
    setMachineDate(now);
    resumeClock({});
    Server& s = *server_;
    s.folder = std::move(folder);
    s.dialect = ServerDialect(s.folder);
    s.accounts = std::make_unique<Accounts>(s.folder + "/accounts");
    setDesignFolder(assets);
    const auto serve = [&s](const httplib::Request& httpRequest, httplib::Response& response) {
        s.serve(httpRequest, response);
    };
    // Runs before every route, so the token is also needed for "/files/". It locks the mutex
    // because `requireToken` can change the token while requests arrive.
    s.http.set_pre_routing_handler([&s](const httplib::Request& httpRequest, httplib::Response& response) {
        const std::lock_guard lock(s.mutex);
        if (s.token.empty() || httpRequest.get_header_value("Token") == s.token)
            return httplib::Server::HandlerResponse::Unhandled;
        response.status = 403;
        return httplib::Server::HandlerResponse::Handled;
    });
    // Must be registered before ".*": the library takes the first route that fits, and that one
    // fits every path.
    s.http.Get("/files/(.*)", [&s](const httplib::Request& httpRequest, httplib::Response& response) {
        const std::string path = Files::joinInsideOrEmpty(s.folder + "/files", httpRequest.matches[1].str());
        const auto data = Files::readFileAt(path);
        response.status = data ? 200 : 404;
        response.set_content(data.value_or(""), "application/octet-stream");
    });
    s.http.Get(".*", serve);
    s.http.Post(".*", serve);
    s.http.set_keep_alive_max_count(1);    // An idle connection would delay the end.
    s.http.set_write_timeout(0, 500'000);  // And so would a client that has stopped reading.
    s.http.set_keep_alive_timeout(60);     // On a busy machine, a game may take long between connecting and sending.
    s.http.set_read_timeout(60);
    socket_t listening = INVALID_SOCKET;
    // The library passes its socket here while binding. The handle is kept because the library
    // offers it nowhere else, and the second `listen` below needs it.
    s.http.set_socket_options([&](socket_t socket) { listening = socket; });
    const int port = s.http.bind_to_any_port("127.0.0.1");
    s.url = fmt::format("http://127.0.0.1:{}", port);
    // No thread is started then, which is why the destructor checks `joinable`.
    if (port <= 0) {
        spdlog::error("the stand-in servers found no free port");
        return;
    }
    // By default only five connections can wait, and a sixth one would be delayed by a second.
    ::listen(listening, 64);
    s.thread = std::thread([&s] { s.http.listen_after_bind(); });
    while (!s.http.is_running()) std::this_thread::yield();  // It cannot be stopped before.
}

StandinServers::~StandinServers() {
    {
        // With the lock, the change cannot fall between a waiting reply's check of `isStopping`
        // and its sleep, where the wake-up would be missed.
        const std::lock_guard lock(server_->mutex);
        server_->isStopping = true;
    }
    server_->stop.notify_all();
    server_->http.stop();
    if (server_->thread.joinable()) server_->thread.join();
    // After the join no request can change the accounts any more, so this writes their last state,
    // and needs no lock.
    server_->save();
    resumeClock({});
}

std::error_code StandinServers::loadAndKeepAccounts(const std::string& file) {
    const std::lock_guard lock(server_->mutex);
    const BackedUpJson kept = readBackedUpJson(file);
    // Returns before anything is changed, so the accounts and the file for saving remain those
    // from before.
    if (kept.readError) return kept.readError;
    if (kept.wasFileOrBackupDamaged)
        server_->saveFileProblem =
            kept.content.isObject() ? "存档已损坏，已恢复到损坏前的进度。" : "存档已损坏，无法恢复，江湖重新开始。";
    server_->saveFile = file;
    const long long leftOut = resumeClock(kept.content["*"]["clock"]);
    server_->accounts->load(kept.content);
    if (leftOut > 0) server_->accounts->shared()["leftOut"] = leftOut;
    // If the file has no such value, the time at which its clock was saved takes its place.
    Account::StoredValue settled = server_->accounts->shared()["settledAt"];
    if (settled.isNull()) settled = kept.content["*"]["clock"]["at"];
    // Taken before the next line renews the clock, so that the next `save` sees the new clock as a
    // change and writes the file, even if the player has done nothing.
    server_->savedText = server_->accounts->saved().toJson();
    server_->accounts->shared()["clock"] = savedClock();  // It counts from now on, whatever happens.
    return {};
}

void StandinServers::endPlayerSession(double dateSeconds) {
    const std::lock_guard lock(server_->mutex);
    // Set first, because `endSession` stamps the account with the current time.
    setMachineDate(dateSeconds);
    server_->endSession();
}

void StandinServers::stopSaving() {
    const std::lock_guard lock(server_->mutex);
    // `save` does nothing without a file name, and that includes the call in the destructor. The
    // accounts live on in memory.
    server_->saveFile.clear();
}

std::string StandinServers::takeSaveFileProblem() {
    const std::lock_guard lock(server_->mutex);
    return std::exchange(server_->saveFileProblem, "");
}

std::string StandinServers::reasonNotSaved() const {
    const std::lock_guard lock(server_->mutex);
    return server_->notSavedReason;
}

void StandinServers::damageReplies(double share, unsigned seed, ReplyDamage damage) {
    const std::lock_guard lock(server_->mutex);
    server_->damagedShare = share;
    server_->damage = damage;
    server_->random.seed(seed);
}

// `use` runs with the mutex held, so it must not call methods of this object that lock it, such as
// `setReply`. The change reaches the save file with the next request that has a handler, or at the
// end.
void StandinServers::withAccount(const std::function<void(Account& account)>& use, const std::string& name) {
    const std::lock_guard lock(server_->mutex);
    Account& account = server_->accounts->account(name);
    use(account);
    account["attack"] = totalPower(account);
}

void StandinServers::withAccount(std::string_view change) {
    // For "gold 5" the gap is at 4, the key is "gold" and the value is 5. Without a space the
    // whole text is the key and the value is empty.
    const std::size_t gap = std::min(change.find(' '), change.size());
    const std::string key(change.substr(0, gap));
    const Json value = Json::parse(change.substr(gap));
    const std::lock_guard lock(server_->mutex);
    // The player is taken from the last "acc" that any request has sent.
    Account& account = server_->accounts->account(server_->lastParameters["acc"].toString());
    // These four words are commands, and any other names a stored value. "pay" needs the text
    // itself, since something like "1_3" is not JSON; a stored value also falls back to the text
    // if it cannot be parsed.
    if (key == "give")
        account.addRewardsIgnoringCapacity(value);
    else if (key == "pay")
        deliverPurchase(account, std::string(change.substr(std::min(gap + 1, change.size()))));
    else if (key == "grow")
        account.raiseLevel(value.toInt());
    else if (key == "attack")
        scaleLineUpToPower(account, value.toLong());
    else
        account.storedValueByName(key) =
            value.isWellFormed() ? value : Json(change.substr(std::min(gap + 1, change.size())));
    account["attack"] = totalPower(account);
}

const std::string& StandinServers::url() const {
    return server_->url;
}

std::string StandinServers::requireToken() {
    std::random_device random;
    const std::lock_guard lock(server_->mutex);
    server_->token.clear();
    // Four numbers of eight hexadecimal digits each give 32 characters. A new token replaces the
    // last one, which is refused from then on.
    for (int i = 0; i < 4; ++i) server_->token += fmt::format("{:08x}", random());
    return server_->token;
}

void StandinServers::setReply(const std::string& name, const std::string& replyText) {
    const std::lock_guard lock(server_->mutex);
    ConditionalReply reply(name);
    reply.text = replyText;
    // Replaces a reply only if its conditions are the same and in the same order; "t=7&pos=1" and
    // "pos=1&t=7" are two replies.
    std::erase_if(server_->replies, [&](const ConditionalReply& old) {
        return old.name == reply.name && old.conditions == reply.conditions;
    });
    server_->replies.push_back(std::move(reply));
}

// `stem` removes only the last extension, so "packet.list@t=7.json" sets the reply
// "packet.list@t=7". The mutex must not be held here, because `setReply` locks it for each file.
void StandinServers::setRepliesFrom(const std::string& folder) {
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(folder, none))
        if (file.path().extension() == ".json")
            setReply(file.path().stem().string(), Files::readFileAt(file.path().string()).value_or(""));
}

void StandinServers::setRequestHandler(std::function<std::optional<std::string>(const Request& request)> answer) {
    // Waits until a running handler has returned. `scoped_lock` takes both without a deadlock, and
    // as `handlerMutex` is recursive, the handler may call this itself.
    const std::scoped_lock lock(server_->handlerMutex, server_->mutex);
    server_->requestHandler = std::move(answer);
}

std::vector<StandinServers::Request> StandinServers::receivedRequests() const {
    const std::lock_guard lock(server_->mutex);
    return server_->requests;
}

void StandinServers::stopRecordingRequests() {
    const std::lock_guard lock(server_->mutex);
    server_->requests.clear();
    // Nothing sets this to true again, not even `reset`.
    server_->recordsRequests = false;
}

void StandinServers::reset() {
    // The request handler may use objects that end after this call.
    const std::scoped_lock lock(server_->handlerMutex, server_->mutex);
    server_->replies.clear();
    server_->requests.clear();
    // The token, the damage to replies and the file for saving stay as they are.
    server_->accounts->load({});
    server_->requestHandler = nullptr;
}

// The name under which `save` and `loadAndKeepAccounts` keep the time in the shared account.
const StoredNamesRegistration standinStoredNames = {"clock"};
