#include "game/Favour/FavourScene.h"

#include <map>

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "game/Core/Navigator.h"
#include "game/Favour/FavourFeats.h"
#include "game/Favour/FavourGallery.h"
#include "net/requests/Skill.h"
#include "ui/Ask.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {

constexpr int noGifts = 2100003;
constexpr int single = 2, everything = 1;
constexpr double betweenTips = 1, slideSeconds = 0.2;
constexpr float figureShape = 500.f / 460, aside = 46;  // since the properties lie on the left
constexpr int levelsAbove = 2;                          // what came before the latest level stays in view
const Point onFigure{0.5f, 0.36f};

// To the next level, if there is one.
Progress wayOf(const Favour& hero) {
    return hero.complete() ? Progress{hero.level} : hero.progress();
}

}  // namespace

FavourScene::FavourScene(int card)
    : BaseScene({.content = "favour/book", .background = "favour/scene", .stamina = true}),
      figures_(ui.get<PageView>("figures")) {
    const Size room = figures_.size();
    const float width = std::min(room.width * 0.72f, (room.height - 100) / figureShape);
    for (const Favour& favour : favours().all()) {
        auto& page = figures_.addPage(std::make_unique<Node>(room));
        page.add(std::make_unique<Picture>(favour.hero().large(), Size{width, width * figureShape}),
                 {.at = Point{room.width / 2 + aside, room.height / 2 + 20}, .anchor = Point{0.5f, 0.5f}});
    }
    figures_.onTurn([this](int hero) { turnTo(hero); });

    const auto bindGain = [this](Ui& row, const FavourGain& gain) {
        const bool reached = now() && now()->level >= gain.level;
        row.picture("heart", reached ? "favour/heart" : "favour/heart_empty");
        row.text("needHeartLabel", std::to_string(gain.level));
        row.text("valueLabel", propertyText(gain.property, gain.value, {.decimals = 0, .round = PropertyStyle::Down}),
                 palette(reached ? "gold" : "grey"));
    };
    const auto gains = [this] { return now() ? favourGains(now()->card) : List<FavourGain>(); };
    properties_.open(ui["propertyListView"], {.rows = gains, .layout = "favour/property", .bind = bindGain, .gap = 0});
    gifts_.open(ui["giftScrollView"],
                {.rows = [] { return favours().gifts(); },
                 .layout = "favour/gift",
                 .bind =
                     [](Ui& row, const Item& gift) {
                         row.icon("iconSprite", gift, {.count = gift.count, .one = true});
                         row.text("valueLabel",
                                  fmt::format("{}+{}", tr("@HeroComunicationIncrease2"), gift["price"].toLong()));
                     },
                 .tap = [this](const Item& gift) { give(gift.id); },
                 .empty = errorText(noGifts)});

    onTap("popBtn", [this] { slideProperties(); });
    onTap("heroShowBtn", [this] { chooseHero(); });
    onTap("heroTargetBtn", [this] { stage().push(*this, std::make_unique<FavourFeats>(favours().total())); });
    onTap("sendAllBtn", [this] { giveAll(); });
    onTap("onShopBtn", [] { navigator().changeState(GAME_STATE::STATE_SHOP, 2); });
    onTap("onBattleBtn", [] { navigator().changeState(GAME_STATE::STATE_ARENA); });
    turnTo(favours().indexOf(card));
}

Maybe<const Favour> FavourScene::now() const {
    return hero_ >= 0 && hero_ < int(favours().all().size()) ? &favours().all()[std::size_t(hero_)] : nullptr;
}

void FavourScene::onEnter() {
    BaseScene::onEnter();
    refresh();
}

void FavourScene::turnTo(int hero) {
    hero_ = hero;
    if (hero >= 0 && figures_.page() != hero) figures_.turnTo(hero, false);
    refresh();
    showProperties();
}

void FavourScene::refresh() {
    gifts_.refresh();
    if (Ui* firstGift = gifts_.rowUi(0)) guide("qunxialu_gift", (*firstGift)["iconSprite"]);
    ui.show("figures", now());
    ui.show("nameBoard", now());
    ui.show("levelBar", now());
    ui.show("chanceLabel", now() && !now()->complete());
    if (!now()) return;
    const Thing hero = now()->hero();
    ui.text("heroNameLabel", hero.name(), hero.color());
    ui.text("lvLabel", std::to_string(now()->level));
    ui.get<LevelBar>("levelBar").set(wayOf(*now()));
    ui.get<RichText>("chanceLabel").setWords(markup(tr("@FavorAndRisk", fmt::format("{:.2f}", now()->chance()))));
}

// What comes next is in view, below what came last.
void FavourScene::showProperties() {
    properties_.refresh(Keep::Top);
    const int past = now() ? now()->level - 1 - levelsAbove : 0;
    if (past <= 0 || properties_.count() == 0) return;
    const float each = properties_.view().content().size().height / float(properties_.count());
    properties_.view().setOffset({0, each * float(past)});
}

void FavourScene::slideProperties() {
    out_ = !out_;
    Node& panel = ui["propNode"];
    const float way = panel.size().width * 0.8f;
    run(panel, moveTo(slideSeconds, {out_ ? -way : 0, panel.position().y}, Ease::InOut),
        [this] { ui.picture("popBtn", out_ ? "arrow/right" : "arrow/left"); });
}

void FavourScene::chooseHero() {
    const auto chosen = guard([this](int card) { turnTo(favours().indexOf(card)); });
    stage().push(*this, std::make_unique<FavourGallery>(now() ? now()->group : Favour::Legends, chosen));
}

void FavourScene::giveAll() {
    if (favours().gifts().empty()) return toast(errorText(noGifts));
    open<Ask>({.text = tr("@AutoSendGift", mostFavour()), .yes = [this] { give(0); }});
}

void FavourScene::give(int item) {
    if (!now()) return toast(tr("@NoHeroToSend"));
    if (now()->complete()) return toast(tr("@HeroComunicationLevelMax"));
    showEffect(*this, figures_, "qunxialu_songli", {.from = onFigure, .z = 10});
    sound().play("u_jianghulu");

    const Favour before = *now();
    const int achievements = favoursReached(favours().total());
    List<Value::Entry> values{{"cardId", before.card}, {"multi", item ? single : everything}};
    if (item) values.push_back({"itemId", item});
    const auto keep = [=](const Value& reply) {
        favours().given(before.card, item, reply);
        if (reply["1"]["level"].toInt() > before.level) player().outdateStrength();
    };
    const auto then = [=, this](const Value& reply) { given(before, achievements, reply); };
    send(request::giveToHero, std::move(values), {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
}

// All that has come of it is told, one after the other.
void FavourScene::given(const Favour& before, int achievements, const Value& reply) {
    const int level = reply["1"]["level"].toInt();
    if (reply["2"][0].toInt() > 0) showEffect(*this, figures_, "jianghulu_songlibaoji", {.from = onFigure, .z = 10});
    List<std::string> tips{tr("@HeroComunicationIncrease", reply["1"]["addExp"])};
    if (favoursReached(favours().total()) > achievements) tips.push_back(tr("@HintAchiveFinished"));
    std::map<int, double> sums;
    for (const FavourGain& gain : favourGains(before.card))
        if (gain.level > before.level && gain.level <= level) sums[gain.property] += gain.value;
    for (const auto& [property, sum] : sums) tips.push_back(propertyText(property, sum));
    for (std::size_t i = 0; i < tips.size(); ++i) after(betweenTips * double(i), [tip = tips[i]] { toast(tip, 1); });

    if (!now() || now()->card != before.card) return gifts_.refresh();
    refresh();
    auto& bar = ui.get<LevelBar>("levelBar");
    bar.set(before.progress());
    bar.grow(wayOf(*now()));
    if (level > before.level) showProperties();
}

void FavourScene::ask() {
    fetch(*this, request::famousHeroes, {}, [this](const Value& reply) {
        favours().load(reply);
        refresh();
        showProperties();
    });
}

void addFavourScreen(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        const auto keep = [](const Value& reply) { favours().load(reply); };
        return List<Question>{{request::famousHeroes, {}, {.keep = keep}}};
    };
    const auto build = [](const Value& card, const List<Value>&) {
        return std::make_unique<FavourScene>(card.toInt(favours().first()));
    };
    navigator.add(GAME_STATE::STATE_JIANGHULU, {.rules = {OPENCHECK_TYPE::QunxiaLu}, .fetch = fetch, .build = build});
}
