#include "game/Meridian/MeridiansScene.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Meridian/MeridianView.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/Ask.h"
#include "ui/ItemInfo.h"
#include "ui/Offer.h"
#include "ui/Toast.h"

namespace {

constexpr int noStars = 2200005;
constexpr int priceOfStartingAnew = 50;
constexpr int pill = 57;

// What the points give counts for everybody in the line-up.
void tellLineUp(const Value&) {
    player().outdateStrength();
}

}  // namespace

MeridiansScene::MeridiansScene(const Value& reply, int path)
    : BaseScene({.content = "meridian/meridians", .background = ""}), meridians_(reply) {
    const Rect room = contentBox();
    background_ = &make<Picture>();
    background_->place(
        {.at = Point{room.x + room.width / 2, room.y + room.height / 2}, .anchor = Point{0.5f, 0.5f}, .z = -1});
    view_ = &ui["bodyNode"].make<MeridianView>(ui["bodyNode"].size());
    view_->place({.from = Point{0.5f, 0.5f}, .z = -1});
    tabs(
        {"jingmaiBtn_1", "jingmaiBtn_2", "jingmaiBtn_3"}, [this](int tab) { turnTo(tab + 1); }, path - 1);
    onTap("upgradeBgn", [this] { raise(); });
    onTap("resetBtn", [this] { askToStartAnew(); });
    onTap("pillNode", [this] { showInfo(Thing::item(pill), {.held = meridians_.pills()}); });
    guide("tisheng_btn", "upgradeBgn");
    turnTo(path);
}

void MeridiansScene::turnTo(int path) {
    const Rect room = contentBox();
    const auto pictureOf = [=](int of) {
        return fmt::format("meridian/back_{}?w={}&h={}", of, room.width, room.height);
    };
    if (path != path_ && entered()) {
        Picture& old = make<Picture>(pictureOf(path_));
        old.place({.at = background_->position(), .anchor = Point{0.5f, 0.5f}, .z = -1});
        run(old, sequence(fadeTo(MeridianView::changeSeconds, 0), removeSelf()));
    }
    path_ = path;
    background_->setPicture(pictureOf(path));
    refresh();
}

void MeridiansScene::refresh() {
    view_->show(meridians_, path_);
    ui.text("starCountLabel", fmt::format("x{}", std::max(meridians_.stars(), 0ll)));
    ui.text("totalItemLabel", fmt::format("{}", meridians_.pills()));
    ui.enable("resetBtn", meridians_.path() > 0);

    const bool own = meridians_.path() == path_, done = own && meridians_.isComplete();
    ui.show("infoNode", !done && (own || meridians_.path() == 0));
    ui.show("upgradeBgn", !done);
    ui["upgradeBgn"].setGrey(!own && meridians_.path() != 0);  // a touch still tells why
    ui.show("doneLabel", !ui["infoNode"].visible());
    ui.text("doneLabel", done ? tr("@JingMaiMax") : tr("@MeridianBegun", meridianName(meridians_.path())));
    if (done) return toast(tr("@JingMaiMax"));

    const int next = meridians_.nextOn(path_), level = meridians_.levelOf(path_, next) + 1;
    const MeridianPoint point(path_, next);
    ui.text("effectValueLabel",
            fmt::format("{} {}", point.effect, propertyValue(point.property, point.adds(level), {.decimals = 1})));
    const auto tellCost = [this](const char* label, long long needed, long long held) {
        ui.text(label, fmt::format("{}", needed), palette(held < needed ? "bad" : "good"));
    };
    tellCost("needStarLabel", point.stars(level), meridians_.stars());
    tellCost("needSilverLabel", point.silver(level), player().silver());
}

// While one of them waits for its answer the other one would ask from what is no longer true.
Hold MeridiansScene::holdBoth() {
    return hold({&ui.get<Button>("upgradeBgn"), &ui.get<Button>("resetBtn")});
}

void MeridiansScene::raise() {
    const int path = path_, begun = meridians_.path(), raised = meridians_.nextOn(path);
    const int level = meridians_.levelOf(path, raised) + 1;
    const MeridianPoint point(path, raised);
    const List<Gate> gates{{begun == 0 || begun == path, tr("@PageSwitch", meridianName(begun))},
                           {meridians_.stars() >= point.stars(level), errorText(noStars)},
                           Price{Currency::Silver, point.silver(level)}};
    const auto then = [=, this, held = holdBoth()](const Value& reply) {
        meridians_.raised(path, reply);
        refresh();
        if (path == path_) view_->light(raised);
    };
    List<Value::Entry> values;
    if (begun == 0) values.push_back({"t", path});
    grow(*this, gates, request::openMeridian, std::move(values),
         {.keep = tellLineUp, .then = then, .doubtful = [this] { ask(); }});
}

void MeridiansScene::askToStartAnew() {
    const auto gates = [this] {
        return mayGrow({{meridians_.path() > 0, tr("@NoResetableJingMai")}, Price{.first = priceOfStartingAnew}});
    };
    offer(*this,
          {.text = tr("@ResetJingMai"), .cost = priceOfStartingAnew, .needs = gates, .buy = [this] { startAnew(); }});
}

void MeridiansScene::startAnew() {
    const auto then = [this, held = holdBoth()](const Value& reply) {
        meridians_.startAnew(reply);
        refresh();
    };
    const auto failed = [](const Refusal& refusal) { insist(refusal); };
    send(request::resetMeridians, {},
         {.keep = tellLineUp, .then = then, .failed = failed, .doubtful = [this] { ask(); }, .ownWords = true});
}

// An answer got lost: how far is he? Nothing is paid before that is known.
void MeridiansScene::ask() {
    fetch(*this, request::meridians, {}, [this, held = holdBoth()](const Value& reply) {
        meridians_ = Meridians(reply);
        refresh();
    });
}

void addMeridians(Navigator& navigator) {
    const auto fetch = [](const Value&) { return List<Question>{{request::meridians}}; };
    const auto build = [](const Value& path, const List<Value>& replies) {
        return std::make_unique<MeridiansScene>(replies[0], std::clamp(path.toInt(1), 1, Meridians::paths));
    };
    navigator.add(GAME_STATE::STATE_JINGMAI, {.rules = {OPENCHECK_TYPE::JingMai}, .fetch = fetch, .build = build});
}
