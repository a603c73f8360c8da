/*
 * Sends a group of questions and goes on to `then` or `otherwise` once the replies are in. The
 * `quiet` flag marks a question as optional until `askFirst` reads it. Failures are recorded in a
 * shared value by the handlers of the questions, and the final callback reads that value together
 * with the replies to decide which way to go.
 */
#include "ui/AskFirst.h"

#include <algorithm>
#include <optional>

#include "data/Texts.h"
#include "net/Wire.h"
#include "ui/Toast.h"

namespace {

// Asking changes nothing, so that there is no need to look whether it did.
void tellWhy(const Refusal& refusal) {
    if (!endsSession(refusal)) toast(refusal.why < Refusal::TimedOut ? refusal.text : tr("@wangluoyc"));
}

}  // namespace

Question optional(Question question) {
    question.answer.quiet = true;
    return question;
}

List<Question> optional(List<Question> questions) {
    for (Question& question : questions) question.answer.quiet = true;
    return questions;
}

void askFirst(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> then,
              std::function<void(const Refusal& why)> otherwise) {
    // Shared, because the handlers that write it and the callback that reads it run after this
    // function has returned.
    const auto why = std::make_shared<std::optional<Refusal>>();
    const auto isOptional = [](const Question& question) { return question.answer.quiet; };
    const bool areAllOptional = std::ranges::all_of(questions, isOptional);
    List<std::size_t> needed;  // by their place in the list
    for (std::size_t i = 0; i < questions.size(); ++i) {
        Answer& answer = questions[i].answer;
        if (answer.quiet && !areAllOptional) continue;
        // Has to read `quiet` before the next line clears it. With three questions of which the
        // second is optional, `needed` is {0, 2}, and an empty reply at 1 does not matter. If all
        // are optional it stays empty.
        if (!answer.quiet) needed.push_back(i);
        answer.quiet = false;
        answer.ownWords = true;
        answer.failed = [=, tell = answer.failed ? answer.failed : tellWhy](const Refusal& refusal) {
            // A plain refusal is not recorded here, so that `then` still runs. A timeout or the
            // end of the session is.
            if (areAllOptional && refusal.why == Refusal::Refused && !endsSession(refusal)) return;
            *why = refusal;
            tell(refusal);
        };
    }
    sendAll(asking, std::move(questions),
            [=, then = std::move(then), otherwise = std::move(otherwise)](const List<Value>& replies) {
                if (!*why && std::ranges::none_of(needed, [&](std::size_t i) { return replies[i].isNull(); }))
                    then(replies);
                else if (otherwise)
                    otherwise(why->value_or(Refusal()));
            });
}
