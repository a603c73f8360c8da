/*
 * Downloads a file to its target path and follows redirects itself. Each redirect sends a new
 * request with the same options, and the last reply leads to either onDone or onFailure.
 */
#include "net/Download.h"

#include "net/Wire.h"

namespace {
constexpr double timeoutSeconds = 1200;
constexpr int maxRedirects = 5;
}  // namespace

void Download::start(Options options) {
    options_ = std::move(options);
    sendRequest(resolveLoginServerUrl(options_.url), 0);
}

void Download::sendRequest(const std::string& url, int redirectCount) {
    const HttpRequest request{.url = url,
                              .totalTimeoutSeconds = timeoutSeconds,
                              .downloadPath = options_.targetPath,
                              .onProgress = options_.onProgress,
                              .maxReceivedBytes = options_.maxBytes};
    httpHandle_ = httpClient().send(request, [this, request, redirectCount](const HttpReply& reply) {
        const std::string_view location = reply.header("Location");
        const std::string target = location.empty() ? "" : resolveUnlessLessSecure(request.url, std::string(location));
        // The count starts at 0, so five redirects are followed with six requests at most. A sixth
        // redirect falls through and is reported as a failure, as is one without a usable target.
        if (reply.statusCode / 100 == 3 && !target.empty() && redirectCount < maxRedirects)
            return sendRequest(target, redirectCount + 1);
        // Moving the options to a local variable keeps the handler alive while it runs.
        const Options options = std::exchange(options_, {});  // The handlers may destroy this object.
        if (reply.hasStatus200()) {
            if (options.onDone) options.onDone();
        } else if (options.onFailure) {
            options.onFailure(transportError(reply, request));
        }
    });
}
