#include "game/Core/Navigator.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/Texts.h"
#include "game/Core/ComingScene.h"
#include "game/Screens.h"
#include "net/Wire.h"
#include "ui/Jumps.h"
#include "ui/Popup.h"
#include "ui/Toast.h"

namespace {

// Asking changes nothing, so that there is no need to look whether it did.
void tellWhy(const Refusal& refusal) {
    if (!endsSession(refusal)) toast(refusal.why < Refusal::TimedOut ? refusal.text : tr("@wangluoyc"));
}

}  // namespace

Navigator::Navigator() {
    registerScreens(*this);
}

GAME_STATE Navigator::currentState() const {
    for (auto shown = shown_.rbegin(); shown != shown_.rend(); ++shown)
        if (shown->scene) return shown->state;
    return GAME_STATE::STATE_LOGO;
}

ScreenEntry Navigator::entry(GAME_STATE state) const {
    const auto found = entries_.find(state);
    return found == entries_.end() ? ScreenEntry() : found->second;
}

bool Navigator::isOpen(GAME_STATE state, const Value& arg) const {
    const ScreenEntry entry = this->entry(state);
    const auto open = [](OPENCHECK_TYPE rule) { return unlock(rule).open; };
    return entry.rules.empty() || (entry.ruled && !entry.ruled(arg)) || std::ranges::any_of(entry.rules, open);
}

bool Navigator::has(GAME_STATE state) const {
    return bool(entry(state).build);
}

void Navigator::changeState(GAME_STATE state, const Value& arg) {
    if (state != currentState()) return setState(state, arg);
    change_.end();
    comeBack();
}

void Navigator::setState(GAME_STATE state, const Value& arg) {
    const ScreenEntry& entry = entries_[state];
    if (!isOpen(state, arg) && !mayOpen(entry.rules.front())) return;
    change_.end();
    std::vector<Question> questions = entry.fetch ? entry.fetch(arg) : std::vector<Question>();
    if (questions.empty()) return build(state, arg, {});
    for (Question& question : questions) {
        question.answer.ownWords = true;
        question.answer.failed = tellWhy;
    }
    sendAll(change_, std::move(questions), [this, state, arg](const std::vector<Value>& replies) {
        const bool failed = std::ranges::any_of(replies, [](const Value& reply) { return reply.isNull(); });
        if (!failed) build(state, arg, replies);  // else the player has read why, and stays
    });
}

void Navigator::build(GAME_STATE state, const Value& arg, const std::vector<Value>& replies) {
    const ScreenEntry& entry = entries_[state];
    const Scope::Watch newest = change_.watch();
    std::unique_ptr<Scene> scene = entry.build ? entry.build(arg, replies) : std::make_unique<ComingScene>(state);
    if (!scene || !newest()) return;  // it may have led on to another one

    std::erase_if(shown_, [&](const Shown& shown) { return !shown.scene || !entry.push; });
    shown_.push_back({state, *scene});
    stage().popToRoot();
    if (entry.push)
        stage().push(std::move(scene));
    else
        stage().replace(std::move(scene));
}

// Whatever lies over the current screen goes.
void Navigator::comeBack() {
    const auto current =
        std::ranges::find_if(shown_.rbegin(), shown_.rend(), [](const Shown& shown) { return bool(shown.scene); });
    if (current == shown_.rend()) return;
    for (int above = stage().depth() - 1; above > 0 && stage().scene() != current->scene.get(); --above) stage().pop();
    std::vector<Ref<Popup>> popups;
    for (const auto& child : current->scene->children())
        if (auto* popup = dynamic_cast<Popup*>(child.get())) popups.emplace_back(popup);
    for (const Ref<Popup>& popup : popups)
        if (popup) popup->close();
}
