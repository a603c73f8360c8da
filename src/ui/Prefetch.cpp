/*
 * Sends a group of requests and decides from all outcomes together whether a screen can open. The
 * isBackground flag doubles as the mark for optional requests: asOptional() sets it, and
 * prefetchOrShowError() reads it before changing it. Failure handlers record errors in a shared
 * variable, which the final callback checks once the replies are there.
 */
#include "ui/Prefetch.h"

#include <algorithm>
#include <optional>

#include "data/Texts.h"
#include "net/Wire.h"
#include "ui/Toast.h"

namespace {

// Reading data changes nothing on the server, so that a lost reply needs no further requests.
void showError(const RequestError& error) {
    // This relies on the order of the error kinds: those before TimedOut show their own message,
    // the others a general text. Errors that end the session show nothing here.
    if (!endsSession(error)) showToast(error.kind < RequestError::TimedOut ? error.message : tr("@wangluoyc"));
}

}  // namespace

Request asOptional(Request request) {
    request.handlers.isBackground = true;
    return request;
}

List<Request> asOptional(List<Request> requests) {
    for (Request& request : requests) request.handlers.isBackground = true;
    return requests;
}

void prefetchOrShowError(Scope& owner, List<Request> requests, std::function<void(const List<Json>& replies)> then,
                         std::function<void(const RequestError& error)> onFailure) {
    // Shared because the failure handlers and the final callback outlive this call and must see
    // the same value.
    const auto lastError = std::make_shared<std::optional<RequestError>>();
    const auto isOptional = [](const Request& request) { return request.handlers.isBackground; };
    const bool areAllOptional = std::ranges::all_of(requests, isOptional);
    List<std::size_t> neededIndexes;
    for (std::size_t i = 0; i < requests.size(); ++i) {
        ReplyHandlers& handlers = requests[i].handlers;
        // Beside required requests, optional ones keep their own handlers, so their failure is
        // never recorded and cannot stop the screen. If all are optional, they get the handler
        // below too, so that a lost connection is noticed.
        if (handlers.isBackground && !areAllOptional) continue;
        if (!handlers.isBackground) neededIndexes.push_back(i);
        handlers.isBackground = false;
        handlers.callerShowsErrors = true;
        handlers.onFailure = [=,
                              report = handlers.onFailure ? handlers.onFailure : showError](const RequestError& error) {
            // The server's refusal of an optional request is neither recorded nor shown, and its
            // reply is simply passed on. Other errors still count.
            if (areAllOptional && error.kind == RequestError::Rejected && !endsSession(error)) return;
            *lastError = error;
            report(error);
        };
    }
    sendAll(
        owner, std::move(requests),
        [=, then = std::move(then), onFailure = std::move(onFailure)](const List<Json>& replies) {
            // A required reply that is null counts as a failure even if no error was recorded. In
            // that case onFailure receives a default RequestError.
            if (!*lastError && std::ranges::none_of(neededIndexes, [&](std::size_t i) { return replies[i].isNull(); }))
                then(replies);
            else if (onFailure)
                onFailure(lastError->value_or(RequestError()));
        });
}
