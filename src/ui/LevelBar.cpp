#include "ui/LevelBar.h"

#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/Motions.h"

namespace {

constexpr double turnSeconds = 1;  // the level now and the next one take turns
constexpr double shortest = 0.6, eachLevel = 0.35, longest = 2;

std::string shareText(const Progress& at) {
    return at.needed > 0 ? fmt::format("{:.0f}/{:.0f}", at.exp, at.needed) : tr("@HighestLevel");
}

}  // namespace

void LevelBar::build() {
    if (children().empty()) add(loadLayout("growth/level_bar", ui_, {.size = size()}), {.from = Point{0.5f, 0.5f}});
}

void LevelBar::onSize() {
    if (children().empty()) return;
    removeChildren();
    set(now_, next_);
}

void LevelBar::showNow(const Progress& now) {
    ui_.text("levelLabel", levelText(now.level));
    ui_.share("nowBar", now.share());
    ui_.text("shareLabel", shareText(now));
}

void LevelBar::set(const Progress& now, const Progress& next) {
    build();
    now_ = now;
    next_ = next;
    Node &bar = ui_["nowBar"], &preview = ui_["previewBar"];
    const std::array present = {&ui_["levelLabel"], &ui_["shareLabel"]};
    const std::array coming = {&ui_["nextLabel"], &ui_["nextShareLabel"]};
    for (Node* node : {&bar, &preview, present[0], present[1], coming[0], coming[1]}) {
        stop(*node);
        node->setOpacity(255);
    }
    showNow(now);
    const bool rises = next.level > now.level, grows = rises || next.exp > now.exp;
    ui_.share("previewBar", rises ? 1 : next.share());
    ui_.show("previewBar", grows);
    if (grows) run(preview, pulse());

    if (grows && !rises)
        ui_.text("shareLabel", fmt::format("{:.0f} +{:.0f} / {:.0f}", now.exp, next.exp - now.exp, now.needed));

    ui_.text("nextLabel", levelText(next.level));
    ui_.text("nextShareLabel", shareText(next));
    for (Node* node : coming) node->setVisible(rises);
    if (!rises) return;
    const Action come = fadeTo(turnSeconds, 255), go = fadeTo(turnSeconds, 0);
    for (Node* node : present) run(*node, forever(sequence(go, wait(2 * turnSeconds), come)));
    for (Node* node : coming) {
        node->setOpacity(0);
        run(*node, forever(sequence(wait(turnSeconds), come, go, wait(turnSeconds))));
    }
}

void LevelBar::grow(const Progress& now) {
    const Progress before = now_;
    set(now);
    const double from = before.level + double(before.share()), way = now.level + double(now.share()) - from;
    if (way <= 0 || before.needed == 0) return;
    showNow(before);
    const auto climb = [=, this](Node&, float share) {
        if (share >= 1) return showNow(now);
        const double reached = from + way * double(share);
        ui_.text("levelLabel", levelText(int(reached)));
        ui_.share("nowBar", float(reached - std::floor(reached)));
    };
    run(ui_["nowBar"], tween(std::clamp(eachLevel * way, shortest, longest), climb, Ease::InOut));
}
