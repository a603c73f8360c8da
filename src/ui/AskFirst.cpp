#include "ui/AskFirst.h"

#include <algorithm>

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

void askFirst(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> then,
              std::function<void(const Refusal& why)> otherwise) {
    const auto why = std::make_shared<Refusal>();
    List<std::size_t> needed;  // by their place in the list
    for (std::size_t i = 0; i < questions.size(); ++i) {
        Question& question = questions[i];
        if (question.answer.quiet) continue;
        needed.push_back(i);
        question.answer.ownWords = true;
        question.answer.failed = [why, tell = question.answer.failed ? question.answer.failed
                                                                     : tellWhy](const Refusal& refusal) {
            *why = refusal;
            tell(refusal);
        };
    }
    sendAll(asking, std::move(questions),
            [=, then = std::move(then), otherwise = std::move(otherwise)](const List<Value>& replies) {
                if (std::ranges::none_of(needed, [&](std::size_t i) { return replies[i].isNull(); }))
                    then(replies);
                else if (otherwise)
                    otherwise(*why);
            });
}
