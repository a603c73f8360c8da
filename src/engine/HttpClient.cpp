#include "engine/HttpClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <list>

#include "engine/Clock.h"
#include "engine/Codec.h"
#include "engine/HandlerErrors.h"
#include "engine/Log.h"

namespace {
constexpr long maxIdleSeconds = 15;  // phone networks forget idle connections without telling; then a reply never comes
constexpr double steppedTimeoutSeconds = 60;  // of a busy machine, in seconds

struct CurlDeleter {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct HeaderListDeleter {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
struct FileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};

bool isSameHeaderName(std::string_view a, std::string_view b) {
    const auto toLower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return toLower(x) == toLower(y); });
}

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

std::string_view HttpReply::header(std::string_view headerName) const {
    for (const auto& [key, value] : headers)
        if (isSameHeaderName(key, headerName)) return value;
    return {};
}

struct HttpClient::Transfer {
    HttpRequest request;
    ReplyCallback onReply;
    HttpReply reply;
    std::weak_ptr<Pool> pool;
    std::unique_ptr<CURL, CurlDeleter> easy{curl_easy_init()};
    std::unique_ptr<curl_slist, HeaderListDeleter> headers;
    std::unique_ptr<std::FILE, FileCloser> file;
    double bodyBytes = 0, receivedBytes = 0, totalBytes = 0, reportedBytes = -1;
    bool hasSaveFailed = false;
    bool usesSteppedTime =
        false;  // a stand-in server answers in stepped time: `poll` waits for it, however busy the machine is
    bool isFinished = false;  // then `done` comes when it is `due`, in real time
    double deliverAt = 0;

    ~Transfer() {
        if (!request.downloadPath.empty()) std::remove(partPath().c_str());
    }
    std::string partPath() const { return request.downloadPath + ".part"; }
    void prepare();
    std::size_t receiveBody(std::string_view data);
    void receiveHeader(std::string_view line);
    void finish(CURLcode result);
};

struct HttpClient::Pool {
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
    bool receiveFinished();  // false: it has to be waited for
};

void HttpClient::Transfer::prepare() {
    std::string url = request.url;
    for (const auto& [key, value] : request.queryFields) {
        if (!url.ends_with('?') && !url.ends_with('&')) url += url.find('?') == url.npos ? '?' : '&';
        url += percentEncoded(key) + "=" + percentEncoded(value);
    }
    const auto addHeader = [&](const std::string& line) {
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    };
    for (const auto& [name, value] : request.headers) addHeader(name + ": " + value);
    const LaunchOptions& options = context().options;
    if (!options.serversUrl.empty())  // stand-in servers go by the game's clock
        addHeader(fmt::format("Now: {:.3f}", theClock().unixSeconds()));
    if (const std::string& token = httpClient().standInToken;
        !token.empty() && (url + "/").starts_with(options.serversUrl + "/"))
        addHeader("Token: " + token);
    usesSteppedTime = options.isOffscreen && !options.serversUrl.empty() && url.starts_with(options.serversUrl);
    if (usesSteppedTime) addHeader("Stepped: 1");  // they tell how long the answer takes, and do not wait themselves
    CURL* const curl = easy.get();
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // not to wait for a name server when a request is cancelled
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS,
                     long((usesSteppedTime ? steppedTimeoutSeconds : request.timeoutSeconds) * 1000));
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(request.connectTimeoutSeconds * 1000));
    if (!request.downloadPath.empty()) {
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.stallTimeoutSeconds));
    }
    curl_easy_setopt(curl, CURLOPT_MAXAGE_CONN, maxIdleSeconds);
    if (request.postBody) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.postBody->size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.postBody->data());
        addHeader("Expect:");
        const auto isContentType = [](const auto& field) { return isSameHeaderName(field.first, "Content-Type"); };
        if (std::none_of(request.headers.begin(), request.headers.end(), isContentType))
            addHeader("Content-Type: application/json");
    }
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());

    // Called each time a connection is ready for the request. A second time means that the first connection broke and
    // the request would go out again: a purchase might then be made twice.
    curl_easy_setopt(curl, CURLOPT_PREREQDATA, this);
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

std::size_t HttpClient::Transfer::receiveBody(std::string_view data) {
    bodyBytes += double(data.size());
    if (bodyBytes > request.maxBodyBytes) return 0;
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

void HttpClient::Transfer::receiveHeader(std::string_view line) {
    while (!line.empty() && std::string_view("\r\n ").find(line.back()) != line.npos) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) reply.headers.clear();  // an interim answer came before
    const std::size_t colon = line.find(':');
    if (colon == line.npos) return;
    const std::string_view value = line.substr(std::min(line.find_first_not_of(' ', colon + 1), line.size()));
    reply.headers.emplace_back(line.substr(0, colon), value);
}

void HttpClient::Transfer::finish(CURLcode result) {
    isFinished = true;
    if (result == CURLE_ABORTED_BY_CALLBACK) result = CURLE_RECV_ERROR;  // which it was before we refused a second try
    long status = 0, systemError = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(easy.get(), CURLINFO_OS_ERRNO, &systemError);
    reply.statusCode = int(status);
    reply.outcome = outcomeOf(result, systemError);
    if (result != CURLE_OK) reply.errorText = curl_easy_strerror(result);
    if (reply.isOk() && !request.downloadPath.empty()) {
        if (!file) receiveBody({});  // an empty file is a file too
        const bool isClosed = file && std::fclose(file.release()) == 0;
        hasSaveFailed = !isClosed || std::rename(partPath().c_str(), request.downloadPath.c_str()) != 0;
    }
    if (bodyBytes > request.maxBodyBytes) reply.outcome = HttpReply::Outcome::TooLarge;
    if (hasSaveFailed) {
        reply.outcome = HttpReply::Outcome::SaveFailed;
        reply.errorText = "could not be saved as " + request.downloadPath;
    }
    if (const double delay = usesSteppedTime ? std::atof(std::string(reply.header("Delay")).c_str()) : 0; delay > 0) {
        deliverAt = theClock().realSeconds() + std::min(delay, request.timeoutSeconds);
        if (delay > request.timeoutSeconds)
            reply = {
                .outcome = HttpReply::Outcome::TimedOut, .mayHaveReachedServer = true, .errorText = "took too long"};
    }
    if (reply.outcome != HttpReply::Outcome::Completed) logWarning("{}: {}", request.url, reply.errorText);
}

HttpClient::RequestHandle& HttpClient::RequestHandle::operator=(RequestHandle&& other) noexcept {
    if (this == &other) return *this;
    cancel();
    transfer_ = std::move(other.transfer_);
    return *this;
}

void HttpClient::RequestHandle::cancel() {
    const auto transfer = transfer_.lock();
    if (!transfer) return;
    transfer->onReply = nullptr;
    if (const auto pool = transfer->pool.lock()) pool->remove(transfer);
}

HttpClient::HttpClient() : pool_(std::make_shared<Pool>()) {}

HttpClient::~HttpClient() = default;

HttpClient::RequestHandle HttpClient::send(HttpRequest request, ReplyCallback onReply) {
    const auto transfer = std::make_shared<Transfer>();
    transfer->request = std::move(request);
    transfer->onReply = std::move(onReply);
    transfer->pool = pool_;
    transfer->prepare();
    curl_multi_add_handle(pool_->multi, transfer->easy.get());
    pool_->transfers.push_back(transfer);
    RequestHandle ticket;
    ticket.transfer_ = transfer;
    return ticket;
}

bool HttpClient::hasPendingRequests() const {
    return !pool_->transfers.empty();
}

bool HttpClient::Pool::receiveFinished() {
    int count = 0;
    curl_multi_perform(multi, &count);
    while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
        const auto at = std::ranges::find_if(
            transfers, [&](const auto& transfer) { return transfer->easy.get() == message->easy_handle; });
        (*at)->finish(message->data.result);
    }
    return std::ranges::none_of(
        transfers, [](const auto& transfer) { return transfer->usesSteppedTime && !transfer->isFinished; });
}

// The handlers may send, cancel, and end this object.
void HttpClient::poll(double maxWaitSeconds) {
    const auto pool = pool_;
    const auto isUnderWay = [](const auto& transfer) {
        return !transfer->isFinished;
    };  // others only wait for their time
    if (maxWaitSeconds > 0 && std::ranges::any_of(pool->transfers, isUnderWay))
        curl_multi_poll(pool->multi, nullptr, 0, int(maxWaitSeconds * 1000), nullptr);
    while (!pool->receiveFinished()) curl_multi_poll(pool->multi, nullptr, 0, 100, nullptr);

    const std::vector<std::shared_ptr<Transfer>> all(pool->transfers.begin(), pool->transfers.end());
    const auto hasArrived = [now = theClock().realSeconds()](const auto& transfer) {
        return transfer->isFinished && transfer->deliverAt <= now;
    };
    for (const auto& transfer : all)
        if (hasArrived(transfer)) pool->remove(transfer);

    for (const auto& transfer : all)
        if (transfer->onReply && transfer->request.onProgress && transfer->reportedBytes != transfer->receivedBytes)
            callSafely([&] {
                transfer->request.onProgress(transfer->reportedBytes = transfer->receivedBytes, transfer->totalBytes);
            });
    for (const auto& transfer : all)
        if (hasArrived(transfer))
            if (const ReplyCallback onReply = std::exchange(transfer->onReply, nullptr))
                callSafely([&] { onReply(transfer->reply); });
}
