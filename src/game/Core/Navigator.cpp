#include "game/Core/Navigator.h"

#include <algorithm>

#include "data/Freshness.h"
#include "data/HeroCard.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Carefully.h"
#include "engine/Clock.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Platform.h"
#include "game/Core/Popups.h"
#include "game/Core/WayOut.h"
#include "net/Standing.h"
#include "net/Wire.h"
#include "ui/AskFirst.h"
#include "ui/Jumps.h"
#include "ui/ListPlaces.h"
#include "ui/PopupsWait.h"
#include "ui/Toast.h"
#include "ui/Writing.h"

namespace {

constexpr double resized = 0.5;  // the window keeps its size for so long
constexpr double aMoment = 1;    // between two looks at the calendar
constexpr double idle = 30;      // whoever has touched nothing for so long is not in the middle of anything
constexpr double letGo = 20;     // after so many seconds nobody is pulled away from where he went meanwhile

struct WayOut {
    bool taken = false;  // by the change that is asked for now
};

// The servers may know of newer ones. Of ours it is a slip.
void tellUnknown(const char* what, int number) {
    logMissing("there is no {} {}", what, number);
    toast(tr("@OpenSoon"));
}

// What came of the answers, unless the player has gone elsewhere meanwhile, or is another one.
auto unlessLeft(std::function<void(const List<Value>&)> then) {
    return [then = std::move(then), from = Ref<Scene>(stage().scene()), login = thisLogin().watch(),
            asked = theClock().real()](const List<Value>& replies) {
        if (login() && (theClock().real() - asked <= letGo || stage().scene() == from.get())) then(replies);
    };
}

}  // namespace

Navigator::Navigator() {
    registerScreens(*this);
    for (const char* notice : {"stage.resized", "stage.changes"})  // what was covered may have another size
        window_.on(notice, [this] {
            resizing_.stop();
            fitLater();
        });
    window_.every(aMoment, [this] { beginDay(); }, {.real = true});
    window_.on("app.mistake", [this] { recover(); });
    window_.on(HeroCard::unknown, [](const std::any& id) {  // servers may know newer ones
        toast(tr("@CardUnknown", std::any_cast<std::string>(id)));
    });
}

// Something went wrong on this screen, and the player goes on at home. If it goes wrong again before he has touched
// anything, he begins at the title; and then he is left where he is, since nothing would end it.
void Navigator::recover() {
    if (stage().touched() > recovered_) recoveries_ = 0;
    recovered_ = theClock().real();
    const bool isOut = player().id().empty();
    if (++recoveries_ == 1 && !isOut) return setState(GAME_STATE::STATE_MAIN_MENU);
    if (recoveries_ == (isOut ? 1 : 2)) setState(GAME_STATE::STATE_VERSIONCHECK);
}

void Navigator::fitLater() {
    resizing_ = window_.after(resized, [this] { fitWindow(); }, {.real = true});
}

Maybe<const Navigator::Shown> Navigator::current() const {
    for (auto shown = shown_.rbegin(); shown != shown_.rend(); ++shown)
        if (shown->scene) return &*shown;
    return nullptr;
}

GAME_STATE Navigator::currentState() const {
    const Maybe<const Shown> shown = current();
    return shown ? shown->state : GAME_STATE::STATE_LOGO;
}

ScreenEntry Navigator::entry(GAME_STATE state) const {
    const auto found = entries_.find(state);
    return found == entries_.end() ? ScreenEntry() : found->second;
}

List<Destination> Navigator::all() const {
    List<Destination> known;
    for (const auto& [state, entry] : entries_)
        if (entry.build) known.push_back(state);
    for (const auto& [kind, entry] : popups_) known.push_back(kind);
    return known;
}

bool Navigator::isOpen(GAME_STATE state, const Value& arg) const {
    const ScreenEntry entry = this->entry(state);
    const auto open = [](OPENCHECK_TYPE rule) { return unlock(rule).open; };
    return entry.rules.empty() || (entry.ruled && !entry.ruled(arg)) || std::ranges::any_of(entry.rules, open);
}

void Navigator::open(Destination to, const Value& arg) {
    std::visit([&](auto place) { go(place, arg); }, to);
}

void Navigator::go(RewardLayerMgrType kind, const Value& arg) {
    const auto found = popups_.find(kind);
    if (found == popups_.end()) return tellUnknown("popup", int(kind));
    const PopupEntry entry = found->second;
    Scene& scene = *stage().scene();
    askFirst(scene, entry.fetch ? entry.fetch(arg) : questionsFor(kind),
             unlessLeft([&scene, entry, arg](const List<Value>& replies) {
                 if (entry.screen) return stage().push(scene, entry.screen(arg, replies));
                 if (std::unique_ptr<Popup> popup = entry.build(arg, replies)) scene.add(std::move(popup));
             }));
}

void Navigator::changeState(GAME_STATE state, const Value& arg) {
    if (state != currentState()) return setState(state, arg);
    change_.end();
    comeBack();
    fetchAgain();
    auto* const open = dynamic_cast<BaseScene*>(stage().scene());
    if (open && !arg.isNull()) open->goTo(arg);
}

void Navigator::setState(GAME_STATE state, const Value& arg) {
    const ScreenEntry& entry = entries_[state];
    if (!entry.build) return tellUnknown("screen", int(state));
    const auto refused = [this, home = std::exchange(context().service<WayOut>().taken, false) &&
                                       state != GAME_STATE::STATE_MAIN_MENU] {
        if (home) setState(GAME_STATE::STATE_MAIN_MENU);
    };
    if (!isOpen(state, arg) && !mayOpen(entry.rules.front())) return refused();
    change_.end();
    const auto going = std::make_shared<char>();
    going_ = going;
    askFirst(change_, entry.fetch ? entry.fetch(arg) : List<Question>(),
             unlessLeft([=, this](const List<Value>& replies) {
                 static_cast<void>(going);  // until all has been answered
                 build(state, arg, replies);
             }),
             [refused](const Refusal& why) {
                 if (why.why == Refusal::Refused && !endsSession(why)) refused();
             });
}

void leaveBy(const std::function<void()>& way) {
    bool& taken = context().service<WayOut>().taken;
    taken = true;
    carefully(way);
    taken = false;
}

void Navigator::build(GAME_STATE state, const Value& arg, const List<Value>& replies) {
    const ScreenEntry& entry = entries_[state];
    const Scope::Watch newest = change_.watch();
    const PopupsWait wait;
    std::unique_ptr<Scene> scene = entry.build(arg, replies);
    if (!scene || !newest()) return;  // it may have led on to another one
    if (state == currentState()) takeWriting(*current()->scene, *scene);

    std::erase_if(shown_, [&](const Shown& shown) { return !shown.scene || !entry.push; });
    shown_.push_back({state, *scene});
    if (!entry.push) return stage().replace(std::move(scene));
    stage().popToRoot();
    stage().push(*stage().scene(), std::move(scene));
}

bool Navigator::isBusy() const {
    Scene* const open = stage().scene();
    if (!dynamic_cast<BaseScene*>(open) || !current()) return true;
    if (!going_.expired()) return true;                                // the next screen may be on its way
    if (current()->scene.get() != open && http().busy()) return true;  // and one over another waits for its answer
    // Popups, and what runs over the screen and ends with one.
    const auto liesOver = [](const auto& child) {
        return child->z() == above::popup || dynamic_cast<const Popup*>(child.get());
    };
    const bool writes = stage().focus() && !isDesktop();  // a phone's window changes with its keyboard
    return writes || stage().covered() || std::ranges::any_of(open->children(), liesOver);
}

// The open screen, as it would be now.
void Navigator::renew() {
    const auto [state, scene] = *current();
    auto& open = dynamic_cast<BaseScene&>(*stage().scene());
    keepListPlaces();
    if (scene.get() == &open) {
        setState(state, open.spot());
    } else if (std::unique_ptr<Scene> next = open.again()) {
        takeWriting(open, *next);
        stage().replace(open, std::move(next));
    }
}

void Navigator::fitWindow() {
    if (stage().scene()->size() == stage().size()) return;
    isBusy() ? fitLater() : renew();
}

// Tries, prices and gifts are other ones on a new day: whatever was open at midnight is asked for anew. The screen is
// built once more, as soon as nothing lies over it or is on its way; until then it renews itself, as popups do.
void Navigator::beginDay() {
    if (!isToday(std::exchange(today_, Moment::in(0)))) {
        questions().lose();
        standing().renew();
        if (!shown_.empty()) yesterdays_ = shown_.front().scene;
        told_ = false;
    }
    if (!yesterdays_) return;
    const auto waits = [] {  // nobody fights or writes
        const auto* const open = dynamic_cast<BaseScene*>(stage().scene());
        return open && !stage().focus() && !http().busy() && !isWrittenIn(*open);
    };
    if (waits() && theClock().real() - stage().touched() > idle) comeBack();
    const auto isFree = [&] { return stage().scene() == yesterdays_.get() && waits() && !isBusy(); };
    if (!isFree() && !std::exchange(told_, true)) post(offersChanged);
    if (isFree()) renew();  // also if only a question was in the way, before it is asked again as it was
}

// Whatever lies over the current screen goes.
void Navigator::comeBack() {
    const Maybe<const Shown> shown = current();
    if (!shown) return;
    for (int above = stage().depth() - 1; above > 0 && stage().scene() != shown->scene.get(); --above)
        stage().pop(stage().scene());
    List<Ref<Popup>> popups;
    for (const auto& child : shown->scene->children())
        if (auto* popup = dynamic_cast<Popup*>(child.get())) popups.emplace_back(popup);
    for (const Ref<Popup>& popup : popups)
        if (popup) popup->close();
}
