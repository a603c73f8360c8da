#include "game/Spirit/SpiritScene.h"

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/SpiritConversion.h"
#include "game/Spirit/SpiritGrowth.h"
#include "game/Spirit/SpiritGuide.h"
#include "game/Spirit/SpiritRows.h"
#include "game/Spirit/SpiritWheel.h"
#include "game/Spirit/Spirits.h"
#include "game/Spirit/SpiritsWon.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/Jumps.h"
#include "ui/RichText.h"

namespace {

using enum OPENCHECK_TYPE;

constexpr int many = 10;
constexpr float wonRises = 146;  // half as high as ten of them
constexpr int one = 1, ten = 3;  // as the server calls them
constexpr int noRoomForTen = 2300011;
constexpr int hintEnds = 50;  // the level from which nobody needs to hear of the VIPs' ten at once

List<Owned> unworn() {
    List<Owned> spirits = player().spirits().all();
    std::erase_if(spirits, [](const Owned& spirit) { return spirit.place > 0; });
    return spirits;
}

// First those that are worn, then those that could be; food comes last.
List<Owned> inOrder() {
    List<Owned> spirits = player().spirits().all();
    std::ranges::stable_sort(spirits, std::greater(), [](const Owned& spirit) {
        const bool worn = spirit.wearer > 0;
        return std::tuple(worn, !isFood(spirit), spirit.quality(), worn ? spirit.level : 0);
    });
    return spirits;
}

}  // namespace

SpiritScene::SpiritScene(int page) : BaseScene({.content = "spirit/spirits"}) {
    Node& place = ui["wheelNode"];
    const auto passes = [this](int way) {
        ui.text("spiritName", table("data_juyuan_juyuan").find(way)["name"].toString(), qualityColor(way));
    };
    wheel_ = place.add(std::make_unique<SpiritWheel>(place.size(), passes), {.from = Point{0.5f, 0.5f}});
    wheel_->set(spirits().way());

    free_.open(ui["spiritList"], {.rows = unworn,
                                  .layout = "spirit/cell",
                                  .bind = [](Ui& cell, const Owned& spirit) { bindSpiritCell(cell, spirit); },
                                  .tap = [this](const Owned& spirit) { showOwnSpirit(*this, spirit); },
                                  .empty = tr("@NoSpirits"),
                                  .columns = spiritsInLine,
                                  .gap = 4,
                                  .arrows = true});
    const auto feed = [this](const Owned& spirit) {
        if (mayGrow({{spirit.level < spiritLevels.highest(), tr("@zhenqidjzd")}})) feedSpirit(*this, spirit);
    };
    all_.open(
        ui["allSpirits"],
        {.rows = [this] { return order_.of(inOrder()); },
         .layout = "spirit/row",
         .bind = bindSpiritRow,
         .touch = {{"upgradeBtn", feed}, {"iconSprite", [this](const Owned& spirit) { showOwnSpirit(*this, spirit); }}},
         .empty = tr("@NoSpirits")});

    // What is won shows over the lower rows, where it is going to lie.
    Node &won = ui["wonNode"], &stands = *won.parent();
    const float low = stands.local(ui["spiritList"].onScreen({0, 0})).y;
    won.setY(std::min(low, stands.size().height - 2 * wonRises) + wonRises);

    const Value config = table("data_config_config").one();
    ui.text("start10CostSilverLabel", std::to_string(priceOfTen()));
    ui.get<RichText>("SpiritCondition").setWords(markup(tr("@SpiritCondition", config["juYuanGold"], 1)));
    ui.show("vip_level_10", player().level() < hintEnds && player().vip() < 1);
    onTap("startOneBtn", [this] { gather(false); });
    onTap("start10Btn", [this] {
        if (mayOpen(LianShici_Zhenqi)) gather(true);
    });
    onTap("superStartBtn", [this] { raise(); });
    onTap("convertsBtn", [this] { convert(); });
    onTap("helpBtn", [this] { openOnce<SpiritGuide>(); });
    onTap("equipSpiritBtn", [] { navigator().changeState(GAME_STATE::STATE_ZHENRONG, Value::object({{"type", 2}})); });
    tabs(
        {"tab1", "tab2"}, [this](int tab) { turnTo(tab); }, page);
    turnTo(page);
}

void SpiritScene::onEnter() {
    const auto show = [this] { refresh(); };
    spirits().renew(*this, [=, this] {
        show();
        keepAsking(*this, [] { return spirits().questions(); }, show);
    });
}

void SpiritScene::turnTo(int page) {
    ui.show("infoView", page == 0);
    ui.show("listView", page == 1);
    order_.forget();
    refresh();
}

void SpiritScene::refresh() {
    known_ = spiritsHeld();
    free_.refresh();
    all_.refresh();
    const bool isKnown = !known_.empty() || !player().spirits().outdated();  // else the server has refused the list
    for (const char* part : {"spiritList", "allSpirits", "iconCountLabel", "maxIconCountLabel"}) ui.show(part, isKnown);
    for (const char* button : {"startOneBtn", "start10Btn", "convertsBtn"}) ui.enable(button, isKnown);
    const int places = player().room(BAG_TYPE::zhenqi).places;
    ui.text("iconCountLabel", std::to_string(known_.size()), palette(int(known_.size()) < places ? "gold" : "bad"));
    ui.text("maxIconCountLabel", fmt::format("/ {}", places));
    ui.text("TokrnNum", tr("@TokrnNum", spirits().pills()));
    ui.text("startOneCostSilverLabel", std::to_string(gatheringPrice(spirits().way())));
    wheel_->turnTo(spirits().way(), hold({&ui.get<Button>("startOneBtn"), &ui.get<Button>("start10Btn"),
                                          &ui.get<Button>("superStartBtn")}));
}

void SpiritScene::gather(bool several) {
    const List<Gate> gates = {
        {spiritPlacesLeft() >= (several ? many : 1), several ? errorText(noRoomForTen) : tr("@zhenqislzd")},
        Price{Currency::Silver, several ? priceOfTen() : gatheringPrice(spirits().way())}};
    if (!mayGrow(gates)) return;
    ask(request::gatherSpirits, {{"t", several ? ten : one}}, [](const Value& reply) { spirits().gathered(reply); });
}

// The servers know what it takes, and whether it leads any higher.
void SpiritScene::raise() {
    ask(request::gatherHigher, {}, [](const Value& reply) { spirits().raised(reply); });
}

// An answer may get lost after all was done. So what has come is found among what the player has, with or without one.
void SpiritScene::ask(const Request& request, List<Value::Entry> values, std::function<void(const Value&)> keep) {
    const auto look = [this] { spirits().renew(*this, [this] { showNew(); }); };
    send(request, std::move(values),
         {.keep = std::move(keep), .then = [look](const Value&) { look(); }, .doubtful = [look] { look(); }});
}

void SpiritScene::showNew() {
    List<Owned> won = spiritsSince(known_);
    refresh();
    if (won.empty()) return;
    free_.show(free_.count() - 1);  // they come at the end
    showWon(ui["wonNode"], std::move(won));
    showEffect(*this, wheel_->front(), "spirit_won", {.z = 2});
}

void SpiritScene::convert() {
    if (mayOpen(Zhenqi_ZhuanHuan)) open<SpiritConversion>({.changed = guard([this] { refresh(); })});
}

void addSpiritScreen(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        spirits().outdate();
        List<Question> questions = spirits().questions();
        questions.front().answer.quiet = true;  // the list of spirits is optional, how far gathering has come is not
        return questions;
    };
    const auto build = [](const Value& page, const List<Value>&) {
        return std::make_unique<SpiritScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(GAME_STATE::STATE_JINGYUAN, {.rules = {ZhenQi_XiTong}, .fetch = fetch, .build = build});
}
