#include "net/Download.h"

#include "net/Wire.h"

namespace {
constexpr double longest = 1200;  // seconds
constexpr int mostRedirects = 5;
}  // namespace

void Download::start(Plan plan) {
    plan_ = std::move(plan);
    ask(locate(plan_.url), 0);
}

void Download::ask(const std::string& url, int redirects) {
    const HttpRequest request{
        .url = url, .timeout = longest, .saveTo = plan_.saveTo, .progress = plan_.progress, .most = plan_.most};
    ticket_ = http().send(request, [this, request, redirects](const HttpReply& reply) {
        const std::string_view next = reply.header("Location");
        const std::string to = next.empty() ? "" : redirected(request.url, std::string(next));
        if (reply.status / 100 == 3 && !to.empty() && redirects < mostRedirects) return ask(to, redirects + 1);
        const Plan plan = std::exchange(plan_, {});  // the handler may end this download
        if (reply.ok()) {
            if (plan.done) plan.done();
        } else if (plan.failed) {
            plan.failed(refusalOf(reply, request));
        }
    });
}
