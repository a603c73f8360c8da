/*
 * Sends HTTP requests in parallel on one curl multi handle, driven by `poll`. `send` creates a
 * `Transfer`, configures its easy handle in `prepare` and registers it with the multi handle and
 * the pool. During `poll`, curl's callbacks collect headers, body and progress in the transfer,
 * and `finish` converts curl's result into an `HttpReply`. Transfers that are due then leave the
 * pool before any handler is called. The pool owns the transfers; a `ScopedRequest` refers to its
 * transfer only weakly, and cancels it by clearing the callback and removing it from the pool.
 */
#include "engine/HttpClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <list>

#include "engine/Clock.h"
#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/HandlerErrors.h"
#include "engine/Log.h"

namespace {
// Mobile networks drop idle connections without closing them, and a request on such a connection gets no reply.
constexpr long maxIdleSeconds = 15;
// Stand-in servers do not use up the timeout of a request in real time, but a busy machine can keep them from replying.
constexpr double steppedTimeoutSeconds = 60;

struct CurlDeleter {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct HeaderListDeleter {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
// This folds ASCII letters only, so the result does not depend on the locale. Names of different
// lengths are unequal.
bool isSameHeaderName(std::string_view a, std::string_view b) {
    const auto toLower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return toLower(x) == toLower(y); });
}

// A refused connection proves that the machine was reached, so it is told apart from other
// connection failures. Codes without a case count as `ConnectionLost`, among them the write error
// that `receiveBody` provokes; `finish` replaces the outcome for that one.
HttpReply::Outcome outcomeOf(CURLcode result, long systemError) {
    switch (result) {
        case CURLE_OK:
            return HttpReply::Outcome::Completed;
        case CURLE_OPERATION_TIMEDOUT:
            return HttpReply::Outcome::TimedOut;
        case CURLE_COULDNT_CONNECT:
            return systemError == ECONNREFUSED ? HttpReply::Outcome::ServerDown : HttpReply::Outcome::NoNetwork;
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_URL_MALFORMAT:
        case CURLE_UNSUPPORTED_PROTOCOL:
            return HttpReply::Outcome::NoNetwork;
        default:
            return HttpReply::Outcome::ConnectionLost;
    }
}
}  // namespace

// If a header occurs more than once, the first one is returned. The view points into `headers`, so
// it must not be kept longer than the reply.
std::string_view HttpReply::header(std::string_view headerName) const {
    for (const auto& [key, value] : headers)
        if (isSameHeaderName(key, headerName)) return value;
    return {};
}

// Curl stores raw pointers to this object, to its header list and to the post body. A transfer
// must therefore keep its address until it has left the multi handle.
struct HttpClient::Transfer {
    HttpRequest request;
    ReplyCallback onReply;
    HttpReply reply;
    // This is weak because the pool owns the transfers. A shared pointer would keep both alive
    // after the client is destroyed.
    std::weak_ptr<Pool> pool;
    std::unique_ptr<CURL, CurlDeleter> easy{curl_easy_init()};
    std::unique_ptr<curl_slist, HeaderListDeleter> headers;
    FilePtr file;
    // `bodyBytes` is checked against `maxReceivedBytes`; the next two are curl's values for
    // `onProgress`. The -1 differs from any real count, so the first `poll` reports progress even
    // at 0 bytes.
    double bodyBytes = 0, receivedBytes = 0, totalBytes = 0, reportedBytes = -1;
    bool hasSaveFailed = false;
    // Offscreen, a stand-in server replies at once and names the delay. `poll` waits for the reply, however busy the
    // machine is, and delivers it when the delay is over in the program's time.
    bool usesSteppedTime = false;
    bool isFinished = false;
    double deliverAtRealSeconds = 0;

    // After a successful download the part file has been renamed, so this finds nothing. It is
    // meant for downloads that failed or were cancelled.
    ~Transfer() {
        if (!request.downloadPath.empty()) std::remove(partPath().c_str());
    }
    std::string partPath() const { return request.downloadPath + ".part"; }
    bool isDeliverable() const { return isFinished && deliverAtRealSeconds <= theClock().realSecondsSinceStart(); }
    void prepare();
    std::string urlWithQuery() const;
    void addHeaders(const std::string& url);
    void setCallbacks();
    std::size_t receiveBody(std::string_view data);
    void receiveHeader(std::string_view line);
    void finish(CURLcode result);
};

struct HttpClient::Pool {
    CURLM* multi = curl_multi_init();
    std::list<std::shared_ptr<Transfer>> transfers;

    // Easy handles must be taken out before the multi handle is cleaned up. The list itself is
    // destroyed after this body.
    ~Pool() {
        for (const auto& transfer : transfers) curl_multi_remove_handle(multi, transfer->easy.get());
        curl_multi_cleanup(multi);
    }
    void remove(const std::shared_ptr<Transfer>& transfer) {
        curl_multi_remove_handle(multi, transfer->easy.get());
        transfers.remove(transfer);
    }
    void processEvents();
    bool isWaitingForStandIn() const;
};

std::string HttpClient::Transfer::urlWithQuery() const {
    std::string url = request.url;
    // Keys are encoded as well as values. With a=1 and b=2, "/list" becomes "/list?a=1&b=2", and
    // "/list?c=3" becomes "/list?c=3&a=1&b=2".
    for (const auto& [key, value] : request.queryFields) {
        if (!url.ends_with('?') && !url.ends_with('&')) url += url.find('?') == url.npos ? '?' : '&';
        url += percentEncoded(key) + "=" + percentEncoded(value);
    }
    return url;
}

void HttpClient::Transfer::addHeaders(const std::string& url) {
    const auto addHeader = [&](const std::string& line) {
        // Appending returns the head of the list, which is usually the pointer already held.
        // Without the `release`, `reset` would free the list that it is about to store.
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    };
    for (const auto& [name, value] : request.headers) addHeader(name + ": " + value);
    const LaunchOptions& options = context().options;
    if (!options.serverUrlOverride.empty())  // Stand-in servers use the program's clock.
        addHeader(fmt::format("Now: {:.3f}", theClock().unixSeconds()));
    const std::string& token = httpClient().standInToken;
    // The slashes prevent a match in the middle of a port or host name: an override that ends in
    // ":80" does not match ":8080". The slash after `url` lets an address without a path match.
    if (!token.empty() && (url + "/").starts_with(options.serverUrlOverride + "/")) addHeader("Token: " + token);
    if (usesSteppedTime) addHeader("Stepped: 1");
    if (!request.postBody) return;
    addHeader("Expect:");  // Without this, curl would ask the server before it sends a large body.
    const auto isContentType = [](const auto& field) { return isSameHeaderName(field.first, "Content-Type"); };
    if (std::ranges::none_of(request.headers, isContentType)) addHeader("Content-Type: application/json");
}

void HttpClient::Transfer::prepare() {
    const std::string url = urlWithQuery();
    const LaunchOptions& options = context().options;
    // This must be set before `addHeaders`, which reads it to announce stepped time to the server.
    usesSteppedTime =
        options.isOffscreen && !options.serverUrlOverride.empty() && url.starts_with(options.serverUrlOverride);
    addHeaders(url);
    CURL* const curl = easy.get();
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // A cancelled request does not wait for the name server.
    // In stepped time, curl only guards against a server that does not reply at all; `finish`
    // applies the request's own timeout to the announced delay.
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS,
                     long((usesSteppedTime ? steppedTimeoutSeconds : request.totalTimeoutSeconds) * 1000));
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(request.connectTimeoutSeconds * 1000));
    if (!request.downloadPath.empty()) {
        // Less than 1 byte per second for the whole stall time ends the download as `TimedOut`.
        // The total timeout still applies, so the stall limit matters only if the total is longer;
        // with the defaults, 10 seconds come before 30.
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.downloadStallTimeoutSeconds));
    }
    curl_easy_setopt(curl, CURLOPT_MAXAGE_CONN, maxIdleSeconds);
    if (request.postBody) {
        // The size is passed because a body can contain null bytes. Curl does not copy the body,
        // but reads it from `request` while it sends. An empty body still makes a POST.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.postBody->size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.postBody->data());
    }
    setCallbacks();
}

void HttpClient::Transfer::setCallbacks() {
    CURL* const curl = easy.get();
    // This is called each time that a connection is ready for the request. A second call means that the first
    // connection broke, and that curl would send the request again; a purchase could then be made twice.
    curl_easy_setopt(curl, CURLOPT_PREREQDATA, this);
    // Requests without a body may be repeated. The flag is set when a connection is ready, before
    // anything is sent, so it can be true for a request that did not arrive.
    curl_easy_setopt(
        curl, CURLOPT_PREREQFUNCTION, +[](void* self, char*, char*, int, int) {
            auto& transfer = *static_cast<Transfer*>(self);
            const bool isRetry = std::exchange(transfer.reply.mayHaveReachedServer, true);
            return isRetry && transfer.request.postBody ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
        });
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(
        curl, CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
            return static_cast<Transfer*>(self)->receiveBody({data, size});
        });
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(
        curl, CURLOPT_HEADERFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
            static_cast<Transfer*>(self)->receiveHeader({data, size});
            return size;
        });
    // Curl calls the progress function only if this is 0. The function just stores the values;
    // `poll` reports them later, outside of curl.
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
    curl_easy_setopt(
        curl, CURLOPT_XFERINFOFUNCTION,
        +[](void* self, curl_off_t totalSize, curl_off_t receivedSize, curl_off_t, curl_off_t) {
            static_cast<Transfer*>(self)->receivedBytes = double(receivedSize);
            static_cast<Transfer*>(self)->totalBytes = double(totalSize);
            return 0;
        });
}

// Returning 0 for a non-empty block makes curl stop with a write error. At a limit of 4e6, a block
// that raises the count from 3999000 to 4001000 is discarded completely. Only a body with status
// 200 goes to the file; the text of an error reply stays in `reply.body`.
std::size_t HttpClient::Transfer::receiveBody(std::string_view data) {
    bodyBytes += double(data.size());
    if (bodyBytes > request.maxReceivedBytes) return 0;
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    if (request.downloadPath.empty() || status != 200) {
        reply.body += data;
        return data.size();
    }
    if (!file) file.reset(std::fopen(partPath().c_str(), "wb"));
    hasSaveFailed = !file || std::fwrite(data.data(), 1, data.size(), file.get()) != data.size();
    return hasSaveFailed ? 0 : data.size();
}

// Curl passes every header line, including the status line and the empty line at the end; lines
// without a colon are skipped. "Delay: 2" is stored as "Delay" and "2".
void HttpClient::Transfer::receiveHeader(std::string_view line) {
    while (!line.empty() && std::string_view("\r\n ").find(line.back()) != line.npos) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) reply.headers.clear();  // Earlier headers belong to an interim reply (1xx).
    const std::size_t colon = line.find(':');
    if (colon == line.npos) return;
    // If the value is empty, the search returns `npos`. The `min` limits it to the length of the
    // line, since `substr` throws beyond that.
    const std::string_view value = line.substr(std::min(line.find_first_not_of(' ', colon + 1), line.size()));
    reply.headers.emplace_back(line.substr(0, colon), value);
}

void HttpClient::Transfer::finish(CURLcode result) {
    isFinished = true;
    if (result == CURLE_ABORTED_BY_CALLBACK) result = CURLE_RECV_ERROR;  // Only a refused retry is aborted.
    long status = 0, systemError = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(easy.get(), CURLINFO_OS_ERRNO, &systemError);
    reply.statusCode = int(status);
    reply.outcome = outcomeOf(result, systemError);
    if (result != CURLE_OK) reply.errorText = curl_easy_strerror(result);
    if (reply.hasStatus200() && !request.downloadPath.empty()) {
        if (!file) receiveBody({});  // This creates the file for an empty body.
        // The last buffered bytes are written by `fclose`, so its result counts too. Renaming
        // afterwards means that `downloadPath` only receives a complete file.
        const bool isClosed = file && std::fclose(file.release()) == 0;
        hasSaveFailed = !isClosed || std::rename(partPath().c_str(), request.downloadPath.c_str()) != 0;
    }
    if (bodyBytes > request.maxReceivedBytes) reply.outcome = HttpReply::Outcome::TooLarge;
    if (hasSaveFailed) {
        reply.outcome = HttpReply::Outcome::SaveFailed;
        reply.errorText = "could not save " + request.downloadPath;
    }
    // Suppose the total timeout is 10. A delay of 4 delivers the reply after 4 seconds; a delay of
    // 15 delivers `TimedOut` after 10. A missing header gives 0, and the reply is not held back.
    const double delaySeconds = usesSteppedTime ? std::atof(std::string(reply.header("Delay")).c_str()) : 0;
    if (delaySeconds > 0)
        deliverAtRealSeconds = theClock().realSecondsSinceStart() + std::min(delaySeconds, request.totalTimeoutSeconds);
    if (delaySeconds > request.totalTimeoutSeconds)
        reply = {.outcome = HttpReply::Outcome::TimedOut, .mayHaveReachedServer = true, .errorText = "timed out"};
    if (reply.outcome != HttpReply::Outcome::Completed) logWarning("{}: {}", request.url, reply.errorText);
}

// The request held so far is cancelled. Without the check, assigning a handle to itself would
// cancel its own request.
HttpClient::ScopedRequest& HttpClient::ScopedRequest::operator=(ScopedRequest&& other) noexcept {
    if (this == &other) return *this;
    cancel();
    transfer_ = std::move(other.transfer_);
    return *this;
}

void HttpClient::ScopedRequest::cancel() {
    const auto transfer = transfer_.lock();
    if (!transfer) return;
    // `poll` may be running and hold this transfer in its copies, so removing it from the pool
    // would not be enough to silence it.
    transfer->onReply = nullptr;
    if (const auto pool = transfer->pool.lock()) pool->remove(transfer);
}

HttpClient::HttpClient() : pool_(std::make_shared<Pool>()) {}

HttpClient::~HttpClient() = default;

// Nothing is delivered from here, so the caller has the handle before any callback runs.
// Discarding the handle cancels the request.
HttpClient::ScopedRequest HttpClient::send(HttpRequest request, ReplyCallback onReply) {
    const auto transfer = std::make_shared<Transfer>();
    transfer->request = std::move(request);
    transfer->onReply = std::move(onReply);
    transfer->pool = pool_;
    transfer->prepare();
    curl_multi_add_handle(pool_->multi, transfer->easy.get());
    pool_->transfers.push_back(transfer);
    ScopedRequest handle;
    handle.transfer_ = transfer;
    return handle;
}

bool HttpClient::hasPendingRequests() const {
    return !pool_->transfers.empty();
}

void HttpClient::Pool::processEvents() {
    int count = 0;
    curl_multi_perform(multi, &count);
    // Every easy handle in the multi handle has its transfer in the list, because `send` and
    // `remove` keep the two in step. The search therefore succeeds.
    while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
        const auto finished = std::ranges::find_if(transfers, [&](const std::shared_ptr<Transfer>& transfer) {
            return transfer->easy.get() == message->easy_handle;
        });
        (*finished)->finish(message->data.result);
    }
}

bool HttpClient::Pool::isWaitingForStandIn() const {
    return std::ranges::any_of(transfers, [](const std::shared_ptr<Transfer>& transfer) {
        return transfer->usesSteppedTime && !transfer->isFinished;
    });
}

// Handlers can send and cancel requests and even destroy this client, so the function uses its own copies of
// everything.
void HttpClient::poll(double maxWaitSeconds) {
    const std::shared_ptr<Pool> pool = pool_;
    // `curl_multi_poll` would sleep for the full time if no connection were active, so the wait is
    // skipped when there are no requests or all of them only await delivery.
    const bool areAllFinished = std::ranges::all_of(pool->transfers, &Transfer::isFinished);
    if (maxWaitSeconds > 0 && !areAllFinished)
        curl_multi_poll(pool->multi, nullptr, 0, int(maxWaitSeconds * 1000), nullptr);
    pool->processEvents();
    // This can block even if `maxWaitSeconds` is 0. It ends at the latest when curl's own time
    // limit finishes the request.
    while (pool->isWaitingForStandIn()) {
        curl_multi_poll(pool->multi, nullptr, 0, 100, nullptr);
        pool->processEvents();
    }

    const std::vector<std::shared_ptr<Transfer>> all(pool->transfers.begin(), pool->transfers.end());
    std::vector<std::shared_ptr<Transfer>> deliverable;
    // `isDeliverable` reads the clock, so the choice is made once and kept. Both loops below then
    // work on the same transfers.
    std::ranges::copy_if(all, std::back_inserter(deliverable), &Transfer::isDeliverable);
    for (const auto& transfer : deliverable) pool->remove(transfer);

    // Progress comes before the replies, so a handler sees the last byte count before its request
    // completes. The count is stored before the call, so a handler that throws is not called again
    // for the same value.
    for (const auto& transfer : all) {
        if (!transfer->onReply || !transfer->request.onProgress) continue;
        if (transfer->reportedBytes == transfer->receivedBytes) continue;
        transfer->reportedBytes = transfer->receivedBytes;
        callAndRecordException([&] { transfer->request.onProgress(transfer->receivedBytes, transfer->totalBytes); });
    }
    // The callback is moved out before the call: it runs once, and it stays alive even if it
    // cancels its own request. It is empty if an earlier handler has cancelled this one.
    for (const auto& transfer : deliverable)
        if (const ReplyCallback onReply = std::exchange(transfer->onReply, nullptr))
            callAndRecordException([&] { onReply(transfer->reply); });
}
