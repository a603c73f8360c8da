#include "net/Download.h"

#include "net/Wire.h"

namespace {
constexpr double longest = 1200;  // seconds
constexpr int mostRedirects = 5;
}  // namespace

void Download::start(Options options) {
    options_ = std::move(options);
    sendRequest(resolveUrl(options_.url), 0);
}

void Download::sendRequest(const std::string& url, int redirectCount) {
    const HttpRequest request{.url = url,
                              .timeoutSeconds = longest,
                              .downloadPath = options_.targetPath,
                              .onProgress = options_.onProgress,
                              .maxBodyBytes = options_.maxBytes};
    httpTicket_ = httpClient().send(request, [this, request, redirectCount](const HttpReply& reply) {
        const std::string_view next = reply.header("Location");
        const std::string to = next.empty() ? "" : redirectTarget(request.url, std::string(next));
        if (reply.statusCode / 100 == 3 && !to.empty() && redirectCount < mostRedirects)
            return sendRequest(to, redirectCount + 1);
        const Options plan = std::exchange(options_, {});  // the handler may end this download
        if (reply.isOk()) {
            if (plan.onDone) plan.onDone();
        } else if (plan.onFailure) {
            plan.onFailure(transportError(reply, request));
        }
    });
}
