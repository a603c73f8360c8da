#include "game/Meridian/MeridiansScene.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Meridian/MeridianView.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/GoldOffer.h"
#include "ui/ItemInfo.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int noStars = 2200005;
constexpr int priceOfStartingAnew = 50;
constexpr int pill = 57;

// The points strengthen all heroes of the line-up.
void tellLineUp(const Json&) {
    player().markStrengthOutdated();
}

}  // namespace

MeridiansScene::MeridiansScene(const Json& reply, int path)
    : BaseScene({.contentLayout = "meridian/meridians", .backgroundPicture = ""}), meridians_(reply) {
    const Rect room = contentArea();
    background_ = &makeChild<Picture>();
    background_->place({.offset = Point{room.x + room.width / 2, room.y + room.height / 2},
                        .anchor = Point{0.5f, 0.5f},
                        .zOrder = -1});
    view_ = &ui["bodyNode"].makeChild<MeridianView>(ui["bodyNode"].size());
    view_->place({.parentShare = Point{0.5f, 0.5f}, .zOrder = -1});
    tabs(
        {"jingmaiBtn_1", "jingmaiBtn_2", "jingmaiBtn_3"}, [this](int tab) { showPath(tab + 1); }, path - 1);
    onTap("upgradeBgn", [this] { raiseNextPoint(); });
    onTap("resetBtn", [this] { confirmReset(); });
    onTap("pillNode", [this] { showItemInfo(Item::byId(pill), {.ownedCount = meridians_.pillCount()}); });
    nameForGuide("tisheng_btn", "upgradeBgn");
    showPath(path);
}

void MeridiansScene::showPath(int path) {
    const Rect room = contentArea();
    const auto pictureOf = [=](int of) {
        return fmt::format("meridian/back_{}?w={}&h={}", of, room.width, room.height);
    };
    if (path != shownPath_ && isInActiveScene()) {
        Picture& old = makeChild<Picture>(pictureOf(shownPath_));
        old.place({.offset = background_->position(), .anchor = Point{0.5f, 0.5f}, .zOrder = -1});
        runAction(old, sequence(fadeTo(MeridianView::changeSeconds, 0), destroySelf()));
    }
    shownPath_ = path;
    background_->setPicture(pictureOf(path));
    refresh();
}

void MeridiansScene::refresh() {
    view_->showPath(meridians_, shownPath_);
    ui.setText("starCountLabel", fmt::format("x{}", std::max(meridians_.starBalance(), 0ll)));
    ui.setText("totalItemLabel", fmt::format("{}", meridians_.pillCount()));
    ui.setEnabled("resetBtn", meridians_.startedPath() > 0);

    const bool own = meridians_.startedPath() == shownPath_, done = own && meridians_.isComplete();
    ui.setVisible("infoNode", !done && (own || meridians_.startedPath() == 0));
    ui.setVisible("upgradeBgn", !done);
    // The grey button still works, so that a touch shows the reason.
    ui["upgradeBgn"].setGreyscale(!own && meridians_.startedPath() != 0);
    ui.setVisible("doneLabel", !ui["infoNode"].isVisible());
    ui.setText("doneLabel", done ? tr("@JingMaiMax") : tr("@MeridianBegun", meridianName(meridians_.startedPath())));
    if (done) return showToast(tr("@JingMaiMax"));

    const int next = meridians_.nextPointOn(shownPath_), level = meridians_.pointLevel(shownPath_, next) + 1;
    const MeridianPoint point(shownPath_, next);
    ui.setText("effectValueLabel",
               fmt::format("{} {}", point.effectText,
                           propertyValueText(point.propertyId, point.valueOfLevel(level), {.percentDecimals = 1})));
    const auto tellCost = [this](const char* label, long long needed, long long held) {
        ui.setText(label, fmt::format("{}", needed), paletteColor(held < needed ? "bad" : "good"));
    };
    tellCost("needStarLabel", point.starCost(level), meridians_.starBalance());
    tellCost("needSilverLabel", point.silverCost(level), player().silver());
}

// Blocks both buttons while one of them waits for its reply, because it changes the state that the other would use.
InputBlock MeridiansScene::blockButtons() {
    return blockInput({&ui.get<Button>("upgradeBgn"), &ui.get<Button>("resetBtn")});
}

void MeridiansScene::raiseNextPoint() {
    const int path = shownPath_, begun = meridians_.startedPath(), raised = meridians_.nextPointOn(path);
    const int level = meridians_.pointLevel(path, raised) + 1;
    const MeridianPoint point(path, raised);
    const List<Gate> gates{{begun == 0 || begun == path, tr("@PageSwitch", meridianName(begun))},
                           {meridians_.starBalance() >= point.starCost(level), errorText(noStars)},
                           Price{Currency::Silver, point.silverCost(level)}};
    const auto then = [=, this, held = blockButtons()](const Json& reply) {
        meridians_.loadRaisedPoint(path, reply);
        refresh();
        if (path == shownPath_) view_->playPointRaised(raised);
    };
    List<Json::Entry> values;
    if (begun == 0) values.push_back({"t", path});
    takeGrowthStep(*this, gates, request::openMeridianPoint, std::move(values),
                   {.updateModels = tellLineUp, .then = then, .onLostReply = [this] { refetchState(); }});
}

void MeridiansScene::confirmReset() {
    const auto gates = [this] {
        return checkGates(
            {{meridians_.startedPath() > 0, tr("@NoResetableJingMai")}, Price{.basePrice = priceOfStartingAnew}});
    };
    confirmPurchase(*this, {.text = tr("@ResetJingMai"),
                            .goldPrice = priceOfStartingAnew,
                            .requirement = gates,
                            .onAccepted = [this] { sendReset(); }});
}

void MeridiansScene::sendReset() {
    const auto then = [this, held = blockButtons()](const Json& reply) {
        meridians_.loadReset(reply);
        refresh();
    };
    const auto failed = [](const RequestError& refusal) { showRequestError(refusal); };
    send(request::resetMeridians, {},
         {.updateModels = tellLineUp,
          .then = then,
          .onFailure = failed,
          .onLostReply = [this] { refetchState(); },
          .showsOwnErrors = true});
}

// After a lost reply, the state is fetched before the player can pay for anything else.
void MeridiansScene::refetchState() {
    fetchWithRetries(*this, request::meridianState, {}, [this, held = blockButtons()](const Json& reply) {
        meridians_ = Meridians(reply);
        refresh();
    });
}

void registerMeridians(Navigator& navigator) {
    const auto fetch = [](const Json&) { return List<Request>{{request::meridianState}}; };
    const auto build = [](const Json& path, const List<Json>& replies) {
        return std::make_unique<MeridiansScene>(replies[0], std::clamp(path.toInt(1), 1, Meridians::pathCount));
    };
    navigator.add(ScreenId::MeridiansScreen,
                  {.unlockingFeatures = {Feature::Meridians}, .requests = fetch, .build = build});
}
