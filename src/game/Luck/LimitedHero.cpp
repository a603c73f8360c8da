/*
 * Runs the page on which heroes are drawn for a limited time, as a view of the model that
 * limitHeroes() returns. renew() fetches the state into the model and then redraws the page
 * through showHero() and show(). A tap on a draw button goes through recruit(), which lets the
 * reply change the model, to unveil(), which reads the drawn hero back from there. Closing that
 * popup redraws the page.
 */
#include "game/Luck/LimitedHero.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Activity/ActivityPages.h"
#include "game/Gift/Claim.h"
#include "game/Player/FullBags.h"
#include "game/Shop/NewHeroes.h"
#include "net/Renew.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/CostView.h"
#include "ui/Countdown.h"
#include "ui/HelpBox.h"
#include "ui/ItemInfo.h"
#include "ui/PointsBox.h"
#include "ui/Scenery.h"
#include "ui/Stars.h"
#include "ui/Sweep.h"
#include "ui/Toast.h"

namespace {

constexpr int rules = 17, notYetFree = 18, fullOfLuck = 19, drawnFree = 20;  // messages
constexpr float belowFigure = 70, widestFigure = 240, figureShape = 500.f / 460;
const ActivityPage limitedHero{nbActivityShowType::LimitHero,
                               {.build = makePage<LimitedHero>(), .rule = OPENCHECK_TYPE::LimitHero}};

}  // namespace

LimitedHero::LimitedHero(Size size)
    : Page(size, "luck/limited"), draws_(*this, {ITEM_TYPE::xiake}, [this](const List<Brought>& heroes) {
          openPopup<Unveiling>(newHeroes(*this, heroes));
          renew();
      }) {
    showScenery(ui, "sceneSprite", "luck/heroes");
    // With limit_bg 300 high, 230 remain for the figure, which becomes about 212 wide; from about
    // 331 on, the limit of 240 holds.
    const float figure = std::min(widestFigure, (ui["limit_bg"].size().height - belowFigure) / figureShape);
    ui["heroSprite"].setSize({figure, figure * figureShape});
    showEffect(*this, ui["goldBtn"], "xianshihaojie_yuanbaochouqu", {.z = -1, .loop = true});  // below its words
    fullLuck_ = showEffect(*this, ui["luckBar"], "xianshihaojie_xingyunzhiman", {.loop = true});
    onTap("helpBtn", [this] { openOnce<HelpBox>({.text = messageText(rules)}); });
    onTap("left_arrow", [this] { showHero(hero_ - 1); });
    onTap("right_arrow", [this] { showHero(hero_ + 1); });
    ui.text("freeBtn", tr("@drawFree"));
    ui.text("goldBtn", tr("@drawGold"));
    onTap("freeBtn", [this] { recruit(true); });
    onTap("goldBtn", [this] { recruit(false); });
    // A sweep must report whether there is a neighbour to turn to, hence the check here although
    // showHero() would clamp the index: with three heroes, a step on from index 2 gives 3 and is
    // refused.
    onSweep(ui["limit_bg"], {.turn =
                                 [this](int way) {
                                     const int next = hero_ + way;
                                     if (next < 0 || next >= int(limitHeroes().heroes().size())) return false;
                                     showHero(next);
                                     return true;
                                 },
                             .tap =
                                 [this] {
                                     const List<Thing> heroes = limitHeroes().heroes();
                                     if (hero_ < int(heroes.size())) showInfo(heroes[std::size_t(hero_)]);
                                 },
                             .figure = &ui["heroSprite"]});
    ranks_.open(ui["table_bg"], {.rows = [] { return limitHeroes().ranks(); },
                                 .layout = "luck/limited_rank",
                                 .bind =
                                     [](Ui& row, const LimitHeroModel::Rank& rank) {
                                         row.text("nameLabel", fmt::format("{}.{}", rank.place, rank.name));
                                         row.text("scoreLabel", std::to_string(rank.score));
                                     },
                                 .gap = 2});
    ui.show("all", false);
    renew();
}

// Can be called again while the page is open: hero_ is passed back to showHero(), so the chosen
// hero stays, or the last one is taken if the list has become shorter. The model is loaded first
// because the end time, the heroes and show() are read from it.
void LimitedHero::renew() {
    fetch(*this, request::limitedHero, {}, [this](const Value& reply) {
        limitHeroes().load(reply);
        ui.text("datesLabel", tr("@ActivityTime", dateText(reply["act_start_time"]), dateText(reply["act_end_time"])));
        period_.show(ui["rest_time_ttf"], limitHeroes().end());
        ui.show("all", true);
        showHero(hero_);
        show();
    });
}

void LimitedHero::show() {
    const LimitHeroModel& heroes = limitHeroes();
    const bool free = heroes.freeAt().over();
    showPrice(ui, "free", free ? DrawPrice{.free = tr("@DrawCardFree")} : DrawPrice{.text = "00:00:00"});
    // The countdown runs where the zeros stand; when it ends, show() runs again and looks anew
    // whether the draw is free.
    if (!free) countDown(ui["freePrice"], heroes.freeAt(), guard([this] { show(); }));
    showPrice(ui, "gold", {.cost = {Thing::item(Cost::gold), heroes.cost()}});
    ui.text("tag_vip", heroes.vip() > 0 ? tr("@vipNeeded", heroes.vip()) : "");

    // A maximum of 0 counts as 1, which avoids a division by zero and keeps the effect for full
    // luck hidden while luck is 0. Luck 30 of 120 fills a quarter of the bar.
    const int most = heroes["max_luck_num"].toInt();
    ui.share("luckBar", std::clamp(float(heroes.luck()) / float(std::max(most, 1)), 0.f, 1.f));
    ui.text("luckLabel", fmt::format("{}/{}", heroes.luck(), most));
    fullLuck_->setVisible(heroes.luck() >= std::max(most, 1));
    ui.text("rank", heroes.rank());
    ui.text("score", std::to_string(heroes.score()));
    ui.get<RichText>("ttf_node").setWords(promise());
    ui.get<RichText>("prizes").setWords(prizes());
    ranks_.refresh();
    showChests();
}

// An empty list leaves hero_ and the view as they are. Otherwise the index is clamped: of three
// heroes, 3 becomes 2, and then only the left arrow shows.
void LimitedHero::showHero(int which) {
    const List<Thing> heroes = limitHeroes().heroes();
    if (heroes.empty()) return;
    hero_ = std::clamp(which, 0, int(heroes.size()) - 1);
    const Thing& hero = heroes[std::size_t(hero_)];
    ui.picture("heroSprite", hero.large());
    ui.text("cur_hero_name", hero.name(), hero.color());
    ui.get<Stars>("stars").set(hero.quality());
    ui.show("left_arrow", hero_ > 0);
    ui.show("right_arrow", hero_ + 1 < int(heroes.size()));
}

Words LimitedHero::promise() const {
    const int left = limitHeroes()["rest_luck_num"].toInt();
    return left > 0 ? tr("@DrawCardForHero", left) : tr("@DrawCardForHero2");
}

// Writes one line per band of ranks. bands and heroesByRank() are matched by index, so the model
// may give at most as many lists as bands has entries.
Words LimitedHero::prizes() const {
    const char* const bands[] = {"1", "2-3", "4-20"};
    Words words;
    const List<List<Thing>> all = limitHeroes().heroesByRank();
    for (std::size_t band = 0; band < all.size(); ++band) {
        words.pieces.push_back(tr("@Rank") + bands[band] + tr("@kehuode"));
        for (std::size_t i = 0; i < all[band].size(); ++i) {
            if (i > 0) words.pieces.push_back("、");
            words.pieces.push_back({all[band][i].name(), all[band][i].color()});
        }
        words.pieces.push_back("\n");
    }
    // Ranks 21 to 50 get no heroes' names: the entry of the record goes as a value into the text.
    const Value heroes = limitHeroes()["lcb"]["reward4"][0];
    words.pieces.push_back(tr("@Rank") + "21-50" + tr("@kehuode"));
    words.pieces.push_back({tr("@fiveStars", heroes.toString()), qualityColor(5)});
    return words;
}

// They stand in equal steps, however many points lie between them.
void LimitedHero::showChests() {
    const List<LimitHeroModel::Chest> chests = limitHeroes().chests();
    const float score = float(limitHeroes().score());
    float steps = 0, before = 0;
    // Each chest adds the reached part, from 0 to 1, of the way from the chest before it. With
    // chests at 100, 300 and 600 and a score of 200, the parts are 1, 0.5 and 0, so the bar is
    // half full. The lower limit of 1 avoids dividing by zero when two chests need the same
    // points. The chests must come in order of rising points.
    for (const LimitHeroModel::Chest& chest : chests) {
        steps += std::clamp((score - before) / std::max(float(chest.needed) - before, 1.f), 0.f, 1.f);
        before = float(chest.needed);
    }
    ui.share("progressNode", steps / std::max(1.f, float(chests.size())));
    ui["chestsNode"].removeChildren();
    for (std::size_t i = 0; i < chests.size(); ++i) {
        Ui chest;
        ui["chestsNode"].add(loadLayout("luck/limited_chest", chest),
                             {.from = Point{float(i + 1) / float(chests.size()), 0.5f}});
        Node& button = chest["chest"];
        button.setName(fmt::format("chest{}", i + 1));
        chest.text("chestLabel", std::to_string(chests[i].needed));
        chest.picture("chest", chests[i].taken ? "chest/open" : "chest");
        beckon(button, !chests[i].taken && score >= float(chests[i].needed));
        onTap(button, [this, i] { openChest(i); });
    }
}

// The chest is a copy, so later changes to the model do not reach the open box. Taking it marks it
// in the model, from which showChests() then draws it open; in the doubtful case renew() fetches
// the state again.
void LimitedHero::openChest(std::size_t which) {
    const LimitHeroModel::Chest chest = limitHeroes().chests().at(which);
    const auto take = [=, this] {
        claim(*this, request::openLimitedChest, {{"index", int(which)}},
              {.things = chest.things,
               .taken = [which](const Value&) { limitHeroes().take(which); },
               .show = [this](const Value&) { showChests(); },
               .doubtful = [this] { renew(); }});
    };
    open<PointsBox>({.title = tr("@xianshihaojiejianglitishi"),
                     .needed = chest.needed,
                     .points = limitHeroes().score(),
                     .taken = chest.taken,
                     .things = chest.things,
                     .take = take});
}

// Nothing is sent unless the period is on and the kind of draw is open to the player: a free one
// needs the wait to be over, a gold one needs both a payable price and the VIP level.
void LimitedHero::recruit(bool free) {
    const LimitHeroModel& heroes = limitHeroes();
    if (!period_.isOn()) return;
    if (free && !heroes.freeAt().over()) return toast(messageText(notYetFree));
    if (!free && (!Price{.first = heroes.cost()}.payable() || player().vip() < heroes.vip()))
        return toast(tr("@PriceEnough") + tr("@orVip"));
    // keep must have changed the model before then runs, because unveil() takes the hero, points
    // and luck from the model and not from the reply.
    const auto keep = [](const Value& reply) {
        player().outdate(ITEM_TYPE::xiake);
        limitHeroes().update(reply);
    };
    const auto then = [=, this](const Value&) { unveil(free); };
    draws_.draw(request::drawLimitedHero, {{"isFree", int(free)}},
                {.keep = keep,
                 .then = then,
                 .doubtful = [this] { renew(); },
                 .price = {.first = free ? 0 : limitHeroes().cost()}},
                [this] { return period_.isOn(); });
}

void LimitedHero::unveil(bool free) {
    const LimitHeroModel& heroes = limitHeroes();
    // A repeated draw starts from the popup of the last one, so that one may still be open here.
    if (shown_) shown_->close();
    const Thing hero = Thing::hero(heroes["probItem"]["id"].toInt());
    const bool isOneOfThem = std::ranges::count(heroes.heroes(), hero.id, &Thing::id) > 0;
    Unveiling::Options options = newHeroes(*this, {{{hero, 1}, heroes["probItem"]["objId"]}});
    options.news = promise();
    options.news.pieces.push_back("\n" +
                                  tr("@pointsNow", heroes["get_score"].toString(), heroes.score(), heroes.rank()));
    // Full luck is only mentioned when one of the limited heroes came; otherwise the luck gained
    // is named, if there is any.
    if (heroes.isFull() && isOneOfThem)
        options.news.pieces.push_back("\n" + messageText(fullOfLuck) + hero.name());
    else if (heroes.gainedLuck() > 0)
        options.news.pieces.push_back("\n" + tr("@LuckyPlus") + std::to_string(heroes.gainedLuck()));
    if (free) options.news.pieces.push_back("\n" + messageText(drawnFree));
    options.again = {
        {tr("@recruitAgain"), {.cost = {Thing::item(Cost::gold), heroes.cost()}}, [this] { recruit(false); }}};
    Unveiling& popup = open<Unveiling>(std::move(options));
    popup.onClosed([this] { limitHeroes().isFull() ? renew() : show(); });  // full luck begins anew on the servers
    shown_ = popup;
}
