/*
 * Runs HTTP requests side by side on one curl multi handle. `send` builds a `Transfer`, sets up
 * its easy handle and enters it in both the multi handle and the pool's list; after that only
 * `pump` moves it on. There curl's callbacks fill the transfer, `finish` turns curl's result into
 * an `HttpReply`, and the handlers are called last, outside of curl. A `Ticket` holds its transfer
 * weakly and the transfer holds the pool weakly, so that between two pumps the pool's list alone
 * keeps a request alive.
 */
#include "engine/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <list>

#include "engine/Carefully.h"
#include "engine/Clock.h"
#include "engine/Codec.h"
#include "engine/Log.h"

namespace {
constexpr long idleSeconds = 15;     // phone networks forget idle connections without telling; then a reply never comes
constexpr double longestHitch = 60;  // of a busy machine, in seconds

struct EasyEnd {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct ListEnd {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
struct FileEnd {
    void operator()(std::FILE* file) const { std::fclose(file); }
};

bool sameName(std::string_view a, std::string_view b) {
    const auto small = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return small(x) == small(y); });
}

// A refusal means that the machine was reached but nothing listens there. Errors not named here,
// such as a connection lost while receiving, count as `Cut`; `finish` may replace that with a
// closer reason.
HttpReply::End endOf(CURLcode result, long systemError) {
    switch (result) {
        case CURLE_OK:
            return HttpReply::End::Answered;
        case CURLE_OPERATION_TIMEDOUT:
            return HttpReply::End::TimedOut;
        case CURLE_COULDNT_CONNECT:
            return systemError == ECONNREFUSED ? HttpReply::End::NoAnswer : HttpReply::End::NoNetwork;
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_URL_MALFORMAT:
        case CURLE_UNSUPPORTED_PROTOCOL:
            return HttpReply::End::NoNetwork;
        default:
            return HttpReply::End::Cut;
    }
}
}  // namespace

std::string_view HttpReply::header(std::string_view name) const {
    for (const auto& [key, value] : headers)
        if (sameName(key, name)) return value;
    return {};
}

// Curl keeps pointers to this object and to the body in `request.post`, so neither may move while
// the handle is in use. The pool's shared pointer keeps the object in place.
struct Http::Transfer {
    HttpRequest request;
    Done done;
    HttpReply reply;
    std::weak_ptr<Pool> pool;
    std::unique_ptr<CURL, EasyEnd> easy{curl_easy_init()};
    std::unique_ptr<curl_slist, ListEnd> headers;
    std::unique_ptr<std::FILE, FileEnd> file;
    // `taken` counts body bytes against `request.most`, while `received` and `total` are curl's
    // numbers for `progress`. `told` starts at -1, so that even 0 bytes are reported once.
    double taken = 0, received = 0, total = 0, told = -1;
    bool unsaved = false;
    bool steps = false;  // a stand-in server answers in stepped time: `pump` waits for it, however busy the machine is
    bool over = false;   // then `done` comes when it is `due`, in real time
    double due = 0;

    // Clears away a download that was cut, cancelled or not saved. After a success `finish` has
    // renamed the part and nothing is left.
    ~Transfer() {
        if (!request.saveTo.empty()) std::remove(part().c_str());
    }
    std::string part() const { return request.saveTo + ".part"; }
    void prepare();
    std::size_t take(std::string_view data);
    void takeHeader(std::string_view line);
    void finish(CURLcode result);
};

struct Http::Pool {
    CURLM* multi = curl_multi_init();
    std::list<std::shared_ptr<Transfer>> transfers;

    ~Pool() {
        for (const auto& transfer : transfers) curl_multi_remove_handle(multi, transfer->easy.get());
        curl_multi_cleanup(multi);
    }
    void remove(const std::shared_ptr<Transfer>& transfer) {
        curl_multi_remove_handle(multi, transfer->easy.get());
        transfers.remove(transfer);
    }
    bool takeWhatCame();  // false: it has to be waited for
};

void Http::Transfer::prepare() {
    std::string url = request.url;
    // For "/a" the fields x=1 and y=2 give "/a?x=1&y=2"; an address that already ends in "?" or
    // "&" gets no second separator.
    for (const auto& [key, value] : request.query) {
        if (!url.ends_with('?') && !url.ends_with('&')) url += url.find('?') == url.npos ? '?' : '&';
        url += percentEncoded(key) + "=" + percentEncoded(value);
    }
    const auto header = [&](const std::string& line) {
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    };
    for (const auto& [name, value] : request.headers) header(name + ": " + value);
    const Options& options = context().options;
    if (!options.servers.empty())  // stand-in servers go by the game's clock
        header(fmt::format("Now: {:.3f}", theClock().date()));
    // The added slashes make the end of the address count: if `servers` ends in ":80", a request
    // to ":8080" gets no token, yet one to the bare address without a path still does.
    if (const std::string& token = http().serversToken;
        !token.empty() && (url + "/").starts_with(options.servers + "/"))
        header("Token: " + token);
    steps = options.offscreen && !options.servers.empty() && url.starts_with(options.servers);
    if (steps) header("Stepped: 1");  // they tell how long the answer takes, and do not wait themselves
    CURL* const curl = easy.get();
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // not to wait for a name server when a request is cancelled
    // In stepped time `finish` holds the request's own timeout against the `Delay` header, so curl
    // gets only a generous limit. Otherwise, with the defaults, the 10 seconds for everything run
    // out before the 15 for connecting.
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long((steps ? longestHitch : request.timeout) * 1000));
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(request.connecting * 1000));
    if (!request.saveTo.empty()) {
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.silence));
    }
    curl_easy_setopt(curl, CURLOPT_MAXAGE_CONN, idleSeconds);
    if (request.post) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.post->size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.post->data());
        header("Expect:");
        const auto tells = [](const auto& field) { return sameName(field.first, "Content-Type"); };
        if (std::none_of(request.headers.begin(), request.headers.end(), tells))
            header("Content-Type: application/json");
    }
    // Set only now because the list has no head before the first append. Curl does not copy the
    // list, so `headers` must outlive the request.
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());

    // Called each time a connection is ready for the request. A second time means that the first connection broke and
    // the request would go out again: a purchase might then be made twice.
    curl_easy_setopt(curl, CURLOPT_PREREQDATA, this);
    // Only a request with a body is refused its second try; a GET may go out again. `sent` turns
    // true as soon as a connection is ready, even if nothing gets through afterwards.
    curl_easy_setopt(
        curl, CURLOPT_PREREQFUNCTION, +[](void* self, char*, char*, int, int) {
            auto& transfer = *static_cast<Transfer*>(self);
            const bool again = std::exchange(transfer.reply.sent, true);
            return again && transfer.request.post ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
        });
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(
        curl, CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
            return static_cast<Transfer*>(self)->take({data, size});
        });
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(
        curl, CURLOPT_HEADERFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
            static_cast<Transfer*>(self)->takeHeader({data, size});
            return size;
        });
    // Without this, curl does not call the progress function. That function only notes the
    // numbers, and `pump` passes them on, so no handler runs inside curl.
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
    curl_easy_setopt(
        curl, CURLOPT_XFERINFOFUNCTION, +[](void* self, curl_off_t all, curl_off_t now, curl_off_t, curl_off_t) {
            static_cast<Transfer*>(self)->received = double(now);
            static_cast<Transfer*>(self)->total = double(all);
            return 0;
        });
}

// Returning less than came makes curl end the request. With `most` at 4e6, the block that brings
// the count to 4000001 is dropped whole, and `finish` reports `TooLong`. A body with another
// status than 200 stays in the reply, so that an error page is not saved as the download.
std::size_t Http::Transfer::take(std::string_view data) {
    taken += double(data.size());
    if (taken > request.most) return 0;
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    if (request.saveTo.empty() || status != 200) {
        reply.body += data;
        return data.size();
    }
    if (!file) file.reset(std::fopen(part().c_str(), "wb"));
    unsaved = !file || std::fwrite(data.data(), 1, data.size(), file.get()) != data.size();
    return unsaved ? 0 : data.size();
}

void Http::Transfer::takeHeader(std::string_view line) {
    while (!line.empty() && std::string_view("\r\n ").find(line.back()) != line.npos) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) reply.headers.clear();  // an interim answer came before
    const std::size_t colon = line.find(':');
    if (colon == line.npos) return;
    const std::string_view value = line.substr(std::min(line.find_first_not_of(' ', colon + 1), line.size()));
    reply.headers.emplace_back(line.substr(0, colon), value);
}

void Http::Transfer::finish(CURLcode result) {
    over = true;
    if (result == CURLE_ABORTED_BY_CALLBACK) result = CURLE_RECV_ERROR;  // which it was before we refused a second try
    long status = 0, systemError = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(easy.get(), CURLINFO_OS_ERRNO, &systemError);
    reply.status = int(status);
    reply.end = endOf(result, systemError);
    if (result != CURLE_OK) reply.error = curl_easy_strerror(result);
    if (reply.ok() && !request.saveTo.empty()) {
        if (!file) take({});  // an empty file is a file too
        // Closing writes out what is still buffered, so a full disk may show only here. The rename
        // comes last, so that `saveTo` does not name a half-written file.
        const bool closed = file && std::fclose(file.release()) == 0;
        unsaved = !closed || std::rename(part().c_str(), request.saveTo.c_str()) != 0;
    }
    if (taken > request.most) reply.end = HttpReply::End::TooLong;
    if (unsaved) {
        reply.end = HttpReply::End::NotSaved;
        reply.error = "could not be saved as " + request.saveTo;
    }
    // With a `timeout` of 10, a `Delay` of 3 holds the reply back for 3 seconds; a `Delay` of 12
    // turns it into `TimedOut` after 10, without status, headers or body.
    if (const double delay = steps ? std::atof(std::string(reply.header("Delay")).c_str()) : 0; delay > 0) {
        due = theClock().real() + std::min(delay, request.timeout);
        if (delay > request.timeout) reply = {.end = HttpReply::End::TimedOut, .sent = true, .error = "took too long"};
    }
    if (reply.end != HttpReply::End::Answered) logWarning("{}: {}", request.url, reply.error);
}

Http::Ticket& Http::Ticket::operator=(Ticket&& other) noexcept {
    if (this == &other) return *this;
    cancel();
    transfer_ = std::move(other.transfer_);
    return *this;
}

// Clearing `done` matters when a handler cancels another request: `pump` still holds that transfer
// in its own copy of the list, and looks at `done` before it calls anything.
void Http::Ticket::cancel() {
    const auto transfer = transfer_.lock();
    if (!transfer) return;
    transfer->done = nullptr;
    if (const auto pool = transfer->pool.lock()) pool->remove(transfer);
}

Http::Http() : pool_(std::make_shared<Pool>()) {}

Http::~Http() = default;

Http::Ticket Http::send(HttpRequest request, Done done) {
    const auto transfer = std::make_shared<Transfer>();
    transfer->request = std::move(request);
    transfer->done = std::move(done);
    transfer->pool = pool_;
    transfer->prepare();
    curl_multi_add_handle(pool_->multi, transfer->easy.get());
    pool_->transfers.push_back(transfer);
    Ticket ticket;
    ticket.transfer_ = transfer;
    return ticket;
}

// Also true for a finished reply that waits until it is `due`.
bool Http::busy() const {
    return !pool_->transfers.empty();
}

// `send` and `remove` change the multi handle and the list together, so the transfer of a message
// is found. `finish` leaves it in the list; `pump` removes it once it is due.
bool Http::Pool::takeWhatCame() {
    int count = 0;
    curl_multi_perform(multi, &count);
    while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
        const auto at = std::ranges::find_if(
            transfers, [&](const auto& transfer) { return transfer->easy.get() == message->easy_handle; });
        (*at)->finish(message->data.result);
    }
    return std::ranges::none_of(transfers, [](const auto& transfer) { return transfer->steps && !transfer->over; });
}

// The handlers may send, cancel, and end this object.
void Http::pump(double waitSeconds) {
    const auto pool = pool_;
    const auto underWay = [](const auto& transfer) { return !transfer->over; };  // others only wait for their time
    // `curl_multi_poll` sleeps its full time even with nothing to watch, so it is skipped when no
    // request is under way.
    if (waitSeconds > 0 && std::ranges::any_of(pool->transfers, underWay))
        curl_multi_poll(pool->multi, nullptr, 0, int(waitSeconds * 1000), nullptr);
    while (!pool->takeWhatCame()) curl_multi_poll(pool->multi, nullptr, 0, 100, nullptr);

    const std::vector<std::shared_ptr<Transfer>> all(pool->transfers.begin(), pool->transfers.end());
    // The time is read once, so that the loop that removes and the loop that delivers choose the
    // same transfers. Otherwise one could fall due in between and be delivered while still in the
    // pool.
    const auto arrived = [now = theClock().real()](const auto& transfer) {
        return transfer->over && transfer->due <= now;
    };
    for (const auto& transfer : all)
        if (arrived(transfer)) pool->remove(transfer);

    for (const auto& transfer : all)
        if (transfer->done && transfer->request.progress && transfer->told != transfer->received)
            carefully([&] { transfer->request.progress(transfer->told = transfer->received, transfer->total); });
    // Taking `done` out first makes it come once, and keeps the function alive while it runs, even
    // if it cancels its own ticket and so clears the member.
    for (const auto& transfer : all)
        if (arrived(transfer))
            if (const Done done = std::exchange(transfer->done, nullptr)) carefully([&] { done(transfer->reply); });
}
