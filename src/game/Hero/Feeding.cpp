/*
 * Raises a hero's level on two pages, one that uses up other heroes and one that uses up souls.
 * Each change of page or of the chosen heroes leads through ask() to a preview, which is kept in
 * reply_ or souls_; the conditions of the next step are read from there. A successful step first
 * updates the player's data, then runs the figures up through celebrateLevel(), and after a wait
 * prepares the next step. Both pages draw into the same card, changes and level bar, so they share
 * the scope asking_, and a new question ends the one before it.
 */
#include "game/Hero/Feeding.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Hero/Heroes.h"
#include "game/Owned/Filling.h"
#include "game/Owned/Growth.h"
#include "game/Owned/PickBox.h"
#include "net/Renew.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/LevelBar.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr float tall = 640;  // what the larger picture of the hero wants
constexpr double figuresRun = 2.5;
constexpr int noFood = 200021, noSouls = 200022, levelOfPlayer = 200020;

// Of the level that he is on; the answer tells only that of the level that he would reach.
double neededAt(const Value& hero, int level) {
    // The list has one entry for each star from 1 to 6, counted from 0. A star of 4 reads entry 3;
    // 0 is raised to 1 and reads entry 0, and 9 is lowered to 6 and reads entry 5.
    return table("data_carden_carden").find(level)["exp"][std::clamp(hero["star"].toInt(), 1, 6) - 1].toDouble();
}

Progress nowOf(const Value& hero) {
    const int level = hero["curLv"].toInt();
    return {level, hero["curExp"].toDouble(), neededAt(hero, level)};
}

// What he has learnt on his level stays, and is not told again.
Progress soulsNow(const ObjectId& object, const Value& hero) {
    const Maybe<const Owned> known = player().heroes().find(object);
    // The level comes from the answer but the experience from the player's own data, so that must
    // be up to date before this is called. A hero who is not found there counts with 0.
    return nowOf(hero.with({{"curLv", hero["lv"]}, {"curExp", known ? known->exp : 0}}));
}

Progress nextOf(const Value& hero) {
    return {hero["lv"].toInt(), hero["exp"].toDouble(), hero["limit"].toDouble()};
}

}  // namespace

Feeding::Feeding(ObjectId hero) : BaseScene({.content = "hero/feeding"}), hero_(std::move(hero)) {
    Node& about = ui["heroPlace"];
    load(about.size().height < tall ? "hero/fed" : "hero/fed_tall", about);
    const int first = heroesToFeed(hero_).empty() ? 1 : 0;  // who has nobody to spare begins with souls
    tabs(
        {"tab1", "tab2"}, [this](int page) { turnTo(page); }, first);
    ui.each("food", 1, int(mostFoods), [this](Node& place, int) { onTap(place, [this] { pick(); }); });
    onTap("autoBtn", [this] { pickByItself(); });
    onTap("feedBtn", [this] { feed(); });
    onTap("soulBtn", [this] { feedSouls(1); });
    onTap("soulsBtn", [this] { feedSouls(5); });
    guide("qianghua_btn_qianghua", "feedBtn");
    guide("qianghua_btn_autoadd", "autoBtn");
    // Fills the card from the data at hand, so that it is not empty until the first answer
    // arrives.
    if (const Maybe<const Owned> known = player().heroes().find(hero_))
        ui.get<ThingCard>("card").show(*known, gradeNote(known->cls));
    turnTo(first);
}

std::unique_ptr<BaseScene> Feeding::again() const {
    auto scene = std::make_unique<Feeding>(hero_);
    scene->goTo(spot());
    // The constructor has already asked for a preview without foods. choose() asks again with
    // them, after goTo() has set the page that ask() goes by.
    if (!foods_.empty()) scene->choose(foods_);
    return scene;
}

void Feeding::turnTo(int page) {
    page_ = page;
    // Drops a waiting next step of the page that is being left, which would otherwise still run on
    // the new one.
    growing_.end();
    ui.show("foodPage", page == 0);
    ui.show("soulPage", page == 1);
    ask();
}

// Both pages show in the same place what they would bring, whatever the other one has been told meanwhile.
void Feeding::ask() {
    page_ == 0 ? preview() : askForSouls();
}

void Feeding::pick() {
    ::renew(*this, {ITEM_TYPE::xiake}, [this] { showHeroes(); });
}

void Feeding::showHeroes() {
    List<Ware> heroes;
    for (const Owned& hero : heroesToFeed(hero_)) heroes.push_back(wareOf(hero, feedValue(hero)));
    open<PickBox>({.title = tr("@SelectHero1"),
                   .things = std::move(heroes),
                   .chosen = foods_,
                   .most = mostFoods,
                   .full = tr("@HeroQuantityMax"),
                   .counted = tr("@SelectHero"),
                   .done = [this](const List<ObjectId>& foods) { choose(foods); }});
}

// The weakest of those that nobody will miss; who has been trained is fed by hand alone.
void Feeding::pickByItself() {
    const List<Owned> heroes = heroesToFeed(hero_);
    // The level tested here is the one that he would reach with the foods chosen so far, while
    // feed() tests the one that he has. If he stands at 20, would reach 30 and the player is at
    // 30, nothing more is added, but he can still be fed.
    if (!mayGrow({{!heroes.empty(), tr("@NumberNotEnough", tr("@Hero"))},
                  {foods_.size() < mostFoods, tr("@HeroQuantityMax")},
                  {reply_["lv"].toInt() < player().level(), errorText(levelOfPlayer)}}))
        return;
    choose(filledUp(foods_, heroes, {.worth = feedValue, .onlyPrecious = tr("@OnlyPreciousLeft")}));
}

void Feeding::choose(List<ObjectId> foods) {
    foods_ = std::move(foods);
    showFoods();
    ask();
}

void Feeding::showFoods() {
    ::showFoods(ui, player().heroes(), foods_);
}

void Feeding::preview() {
    List<ObjectId> all = foods_;
    // The hero who gains goes first in the list, before those who are fed to him; feed() sends the
    // same order.
    all.insert(all.begin(), hero_);
    const auto show = [this](const Value& reply) { showPreview(reply["1"]); };
    // If the question fails with foods chosen, they are dropped and it is asked once more for the
    // hero alone. That second question gets an empty handler, so a further failure does not lead
    // back here.
    const Handler withoutFood = [this] {
        foods_.clear();
        showFoods();
        preview();
    };
    ui.enable("feedBtn", false);
    // A late answer about an earlier choice would show the wrong figures and put the wrong cost
    // into reply_.
    asking_.end();
    fetch(asking_, request::strengtheningPreview, {{"cids", all}}, show, foods_.empty() ? Handler() : withoutFood);
}

void Feeding::showPreview(const Value& hero) {
    reply_ = hero;
    ui.get<ThingCard>("card").show(Owned(ITEM_TYPE::xiake, hero), gradeNote(hero["cls"].toInt()));
    ui.get<ChangeView>("changes").set(baseChanges(hero["base"], hero["add"]));
    ui.get<LevelBar>("levelBar").set(nowOf(hero), nextOf(hero));
    ui.get<CostView>("foodCosts").set({{Thing::item(Cost::silver), hero["cost"].toLong()}});
    ui.enable("feedBtn");
}

void Feeding::feed() {
    const List<Gate> gates = {
        {!foods_.empty(), errorText(noFood)},
        Price{Currency::Silver, reply_["cost"].toLong()},
        {reply_["curLv"].toInt() < player().level(), errorText(levelOfPlayer)},
    };
    List<ObjectId> all = foods_;
    all.insert(all.begin(), hero_);
    // The foods are copied, because they must be the ones that were sent, while foods_ is cleared
    // in `then` and can change before the answer.
    const auto keep = [hero = hero_, foods = foods_](const Value& reply) {
        player().lose(ITEM_TYPE::xiake, foods);
        const Value now = reply["1"];
        hasGrown(ITEM_TYPE::xiake, hero,
                 {{"level", now["lv"]}, {"curExp", now["exp"]}, {"cls", now["cls"].toInt()}, {"star", now["star"]}});
    };
    const auto then = [this](const Value& reply) {
        foods_.clear();
        showFoods();
        ui.get<CostView>("foodCosts").set({{Thing::item(Cost::silver), 0}});  // it is paid
        const Value hero = reply["1"];
        celebrateLevel(nextOf(hero), hero["base"], [this] { ask(); });
    };
    const auto doubtful = [this] { choose({}); };  // they may be eaten already
    if (!mayGrow(gates)) return;
    givesUp(*this, ITEM_TYPE::xiake, foods_, [=, this] {
        send(request::strengthenHero, {{"cids", all}},
             {.keep = keep, .then = then, .failed = [this](const Refusal&) { ask(); }, .doubtful = doubtful});
    });
}

void Feeding::askForSouls() {
    const auto show = [this](const Value& reply) { showSouls(reply["1"]); };
    for (const char* button : {"soulBtn", "soulsBtn"}) ui.enable(button, false);
    asking_.end();
    fetch(asking_, request::soulsPreview, {{"id", hero_}}, show);
}

// Each step is a whole level. What he has learnt within his own goes with him.
void Feeding::showSouls(const Value& hero) {
    souls_ = hero;
    const int level = hero["lv"].toInt();
    ui.get<ThingCard>("card").show(Owned(ITEM_TYPE::xiake, hero), gradeNote(hero["cls"].toInt()));
    ui.get<ChangeView>("changes").set(baseChanges(hero["base"], hero["add"]));
    ui.get<LevelBar>("levelBar").set(soulsNow(hero_, hero), {level + 1, 0, neededAt(hero, level + 1)});
    ui.text("soulGainLabel", tr("@SoulStepExperience", hero["exp"].toLong()));
    // "hun" holds what the player has in entry 0 and what the step takes in entry 1, so the two
    // are swapped for the cost.
    ui.get<CostView>("soulCosts")
        .set({{Thing::item(Cost::souls), hero["hun"][1].toLong(), hero["hun"][0].toLong()},
              {Thing::item(Cost::silver), hero["cost"].toLong()}});
    for (const char* button : {"soulBtn", "soulsBtn"}) ui.enable(button);
}

void Feeding::feedSouls(int steps) {
    // The gates test souls_ as it stands, whether one step or five are asked for; `steps` goes
    // only into the request.
    const List<Gate> gates = {
        Price{Currency::Silver, souls_["cost"].toLong()},
        {souls_["hun"][0].toLong() >= souls_["hun"][1].toLong(), errorText(noSouls)},
        {souls_["lv"].toInt() < player().level(), errorText(levelOfPlayer)},
    };
    const auto keep = [hero = hero_](const Value& reply) {
        const Value now = reply["1"];
        // The experience is left out on purpose of the fields that change: soulsNow() reads it
        // from the player's data, where it has to stay as it was.
        hasGrown(ITEM_TYPE::xiake, hero, {{"level", now["lv"]}, {"cls", now["cls"].toInt()}, {"star", now["star"]}});
    };
    const auto then = [this](const Value& reply) {
        const Value hero = souls_ = reply["1"];  // a quick finger pays from what is left
        // If the souls are still on view, the answer itself serves as the next preview. If the
        // page was changed before the answer came, ask() fetches what the open page needs.
        celebrateLevel(soulsNow(hero_, hero), hero["base"], [=, this] { page_ == 1 ? showSouls(hero) : ask(); });
    };
    const auto failed = [this](const Refusal&) { ask(); };
    grow(*this, gates, request::feedSouls, {{"id", hero_}, {"n", steps}},
         {.keep = keep, .then = then, .failed = failed});
}

// With the blow of the effect the figures run up; then there may be a next step.
void Feeding::celebrateLevel(const Progress& now, const Value& base, Handler next) {
    celebrate(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua", [=, this] {
        ui.get<LevelBar>("levelBar").grow(now);
        ui.get<ChangeView>("changes").grow(baseChanges(base));
    });
    // A second step within the wait replaces the first one's `next`, so that an older answer is
    // not drawn over the newer one.
    growing_.end();
    growing_.after(figuresRun, next);
}

void openFeeding(const Node& over, const ObjectId& hero) {
    stage().push(over, std::make_unique<Feeding>(hero));
}
