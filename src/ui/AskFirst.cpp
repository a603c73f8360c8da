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

void askFirst(Scope& asking, List<Question> questions, std::function<void(const List<Value>& replies)> then,
              std::function<void(const Refusal& why)> otherwise) {
    const auto why = std::make_shared<Refusal>();
    for (Question& question : questions) {
        question.answer.ownWords = true;
        question.answer.quiet = false;  // whatever is asked for first is waited for
        question.answer.failed = [why, tell = question.answer.failed ? question.answer.failed
                                                                     : tellWhy](const Refusal& refusal) {
            *why = refusal;
            tell(refusal);
        };
    }
    sendAll(asking, std::move(questions),
            [why, then = std::move(then), otherwise = std::move(otherwise)](const List<Value>& replies) {
                if (std::ranges::none_of(replies, &Value::isNull))
                    then(replies);
                else if (otherwise)
                    otherwise(*why);
            });
}
