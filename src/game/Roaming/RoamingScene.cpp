#include "game/Roaming/RoamingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Owned/PillBox.h"
#include "game/Player/Gains.h"
#include "game/Roaming/RoamerChoice.h"
#include "net/Renew.h"
#include "net/requests/Roaming.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/Paying.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int mostDots = 6;

// 闯荡4小时
std::string lengthText(int seconds) {
    std::string text = tr("@ChuangDangTitle");
    if (const int hours = seconds / 3600) text += fmt::format("{}{}", hours, tr("@TimeHourLbl"));
    if (const int minutes = seconds % 3600 / 60) text += fmt::format("{}{}", minutes, tr("@ChuangMinuteTime"));
    return text;
}

std::string stamp(double time) {
    const std::tm at = gameTime().local(std::ceil(time));
    return fmt::format("[{:02}:{:02}]", at.tm_hour, at.tm_min);
}

// How they stand.
Question question() {
    return {request::journeys, {}, {.keep = [](const Value& reply) { journeys().load(reply); }}};
}

}  // namespace

RoamingScene::RoamingScene(int province) : BaseScene({.content = "roaming/roaming"}), province_(province) {
    if (!province_ && !journeys().all().empty()) province_ = journeys().all().front().province;
    openProvinces();
    openTravels();
    openPlans();
    onTap("start_btn", [this] { act(); });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::Roaming}); });
    every(1, [this] { tick(); }, {.real = true});
}

void RoamingScene::openProvinces() {
    const auto bindProvince = [this](Ui& row, const Journey& one) {
        const Value place = one.row();
        const int level = place["lockLv"].toInt();
        const bool locked = player().level() < level, away = one.state() != Journey::AtHome;
        row.picture("landSprite", fmt::format("lvl/{}.png", place["icon"].toString()));
        row["landSprite"].setGrey(locked && !away);
        row.text("nameLabel", place["name"].toString());
        row.text("levelLabel", locked ? tr("@LevelOpen", level) : "");
        row.show("runing_node", one.state() == Journey::Travelling);
        row.show("roamerSprite", away);
        if (away) row.icon("roamerSprite", one.hero);
        row.show("high_light_node", one.province == province_);
        setBadge(row["badgePlace"], one.state() == Journey::Finished);
    };
    provinces_.open(ui["headList"], {.rows = [] { return journeys().all(); },
                                     .layout = "roaming/province",
                                     .bind = bindProvince,
                                     .tap = [this](const Journey& one) { visit(one); },
                                     .gap = 4});
}

void RoamingScene::openTravels() {
    log_.open(ui["event_list_node"], {.rows = [this] { return journey() ? logOf(*journey()) : List<LogLine>(); },
                                      .layout = "roaming/log_line",
                                      .bind =
                                          [this](Ui& row, const LogLine& line) {
                                              const double time = line.time ? line.time : gameTime().now();
                                              row.text("timeLabel", stamp(time));
                                              Words words = line.words;
                                              if (!line.time) words.pieces.push_back(std::string(dots_, '.'));
                                              row.get<RichText>("textLabel").setWords(words);
                                          },
                                      .gap = 4});
}

// For how long, how hard, and who goes.
void RoamingScene::openPlans() {
    preview_.open(ui["previewList"],
                  {.rows = [this] { return journey() ? previewOf(*journey(), previewed_) : List<Finds>(); },
                   .layout = "roaming/finds",
                   .bind =
                       [](Ui& row, const Finds& finds) {
                           row.get<RichText>("whoseLabel").setWords(finds.whose);
                           row.get<RewardView>("rewards").set(finds.things);
                       },
                   .gap = 6});
    const auto buttons = [this](const char* name, int count) {
        List<Button*> all;
        for (int i = 1; i <= count; ++i) all.push_back(&ui.get<Button>(fmt::format("{}{}", name, i)));
        return all;
    };
    lengths_.set(buttons("timeSelectBtn_", 3), [this](int option) {
        journey()->length = option + 1;
        showPlans();
        return true;
    });
    hardships_.set(buttons("levelSelectBtn_", 2), [this](int option) {
        journey()->hardship = option + 1;
        showPlans();
        showFinds(option + 1);
        return true;
    });
    previews_.set(buttons("drop_preshow_btn_", 2), [this](int tab) {
        showFinds(tab + 1);
        return true;
    });
    onTap("add_hero_btn", [this] { chooseHero(); });
}

void RoamingScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    refresh();
}

void RoamingScene::back() {
    navigator().changeState(GAME_STATE::STATE_HUODONG);
}

Journey* RoamingScene::journey() const {
    return province_ ? &journeys().of(province_) : nullptr;
}

void RoamingScene::visit(const Journey& other) {
    if (other.province == province_) return;
    const int level = other.row()["lockLv"].toInt();
    if (player().level() < level) return toast(tr("@LevelOpen", level));
    province_ = other.province;
    refresh();
}

void RoamingScene::goTo(const Value& province) {
    for (const Journey& one : journeys().all())
        if (one.province == province.toInt()) return visit(one);
}

void RoamingScene::refresh() {
    shown_.clear();
    for (const Journey& one : journeys().all()) shown_.emplace_back(one.state(), one.known());
    provinces_.refresh();
    const bool free = journey() && journey()->state() == Journey::AtHome, away = journey() && !free;
    ui.enable("start_btn", free || (away && journey()->state() == Journey::Finished));
    for (const char* part : {"select_node", "drop_preshow_btn_1", "drop_preshow_btn_2", "previewList", "findsPanel"})
        ui.show(part, free);
    for (const char* part : {"event_node", "foundLabel", "items_list_node"}) ui.show(part, away);
    if (away) return showTravels();
    if (!free) return;
    showPlans();
    showFinds(journey()->hardship);
}

void RoamingScene::showPlans() {
    const Journey& plan = *journey();
    const Value lengths = plan.row()["waitTime"];
    for (int i = 0; i < int(lengths.size()); ++i)
        ui.text(fmt::format("timeSelectBtn_{}", i + 1), lengthText(lengths[i].toInt()));
    lengths_.mark(plan.length - 1);
    hardships_.mark(plan.hardship - 1);
    const auto& hero = plan.chosen;
    ui.show("iconPos", hero.has_value());
    ui.show("add_hero_lbl", !hero);
    ui.show("special_sign", hero && plan.suits(*hero));
    if (hero) ui.icon("iconPos", *hero, {.note = gradeNote(hero->cls)});
    ui.text("heroNameLabel", hero ? hero->name() : tr("@SelectHero1"), hero ? hero->color() : palette("note"));
    stopCountdown(ui["start_lbl"]);
    ui.text("start_btn", tr("@ChuangDangTitle"));
    ui.text("start_lbl", fmt::format("{}{}{}", tr("@Expend"), plan.cost(),
                                     tr(plan.hardship == Journey::Normal ? "@PhysicalPower" : "@Goldlabel")));
}

void RoamingScene::showTravels() {
    const Journey& travels = *journey();
    const bool back = travels.state() == Journey::Finished;
    const List<Reward> found = travels.found();
    ui.text("foundLabel", tr(found.empty() ? "@NothingFound" : "@RoamFound"));
    ui.show("findsPanel", !found.empty());
    auto& finds = ui.get<RewardView>("items_list_node");
    finds.set(found);
    log_.refresh(Keep::Top);
    // What is new stands last.
    if (!found.empty()) finds.showRow(finds.count() - 1, false);
    log_.show(log_.count() - 1, false);
    ui.text("start_btn", tr(back ? "@lingjiang" : "@ChuangDangIng"));
    if (back) {
        stopCountdown(ui["start_lbl"]);
        return ui.text("start_lbl", "");
    }
    countDown(ui["start_lbl"], travels.end(), [this] { refresh(); }, {.text = tr("@LeftTime") + ":#v1#"});
}

void RoamingScene::showFinds(int hardship) {
    previewed_ = hardship;
    previews_.mark(hardship - 1);
    preview_.refresh(Keep::Top);
}

// Heroes come home and write while the player looks on.
void RoamingScene::tick() {
    const auto& all = journeys().all();
    for (std::size_t i = 0; i < all.size() && i < shown_.size(); ++i) {
        const std::pair now(all[i].state(), all[i].known());
        if (std::exchange(shown_[i], now) == now) continue;
        if (all[i].province == province_) return refresh();
        provinces_.refreshRow(int(i));
    }
    if (!journey() || journey()->state() != Journey::Travelling) return;
    dots_ = dots_ < mostDots ? dots_ + 1 : 0;
    log_.refreshRow(log_.count() - 1);
}

void RoamingScene::chooseHero() {
    const auto chosen = guard([this](const Owned& hero) { journeys().choose(province_, hero); });
    const auto open = [this, chosen] { stage().push(*this, std::make_unique<RoamerChoice>(province_, chosen)); };
    ::renew(*this, {ITEM_TYPE::xiake}, open);
}

void RoamingScene::act() {
    journey()->state() == Journey::AtHome ? depart() : takeFinds();
}

void RoamingScene::depart() {
    const Journey& plan = *journey();
    const bool hard = plan.hardship == Journey::Hard;
    const Price price{hard ? Currency::Gold : Currency::Stamina, plan.cost()};
    if (!plan.chosen) return toast(tr("@ChuangStartTip1"));
    if (!hard && !price.payable()) return void(open<PillBox>({.pill = PillBox::Stamina}));
    const auto keep = [](const Value& reply) { journeys().left(reply); };
    const List<Value::Entry> values = {
        {"mapId", plan.province}, {"cardId", plan.chosen->object}, {"duration", plan.length}, {"level", plan.hardship}};
    spend(*this, price, [=, this] {
        send(request::sendOnJourney, values,
             {.keep = keep,
              .then = [this](const Value&) { refresh(); },
              .failed = [this](const Refusal&) { ask(); },
              .price = price});
    });
}

void RoamingScene::takeFinds() {
    const int province = province_;
    const auto gains = [](const Value& reply) { return summed(rewardsFrom(reply["rtnAry"])); };
    const auto keep = [=](const Value& reply) {
        journeys().ended(province);
        won(gains(reply));
    };
    const auto then = [=, this](const Value& reply) {
        refresh();
        showRewards(gains(reply), tr("@GetRewards"));
    };
    const auto doubtful = [=, this, found = journey()->found()] {
        ask([=] {
            if (journeys().of(province).state() == Journey::AtHome) showRewards(found, tr("@GetRewards"));
        });
    };
    send(request::endJourney, {{"mapId", province}},
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { ask(); }, .doubtful = doubtful});
}

void RoamingScene::ask(const Handler& then) {
    ::renew(*this, {question()}, [=, this] {
        refresh();
        if (then) then();
    });
}

void addRoaming(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        List<Question> questions = optional(outdated({ITEM_TYPE::xiake}));
        questions.push_back(question());
        return questions;
    };
    const auto build = [](const Value& province, const List<Value>&) {
        return std::make_unique<RoamingScene>(province.toInt());
    };
    navigator.add(GAME_STATE::STATE_CHUANGDANG,
                  {.rules = {OPENCHECK_TYPE::ChuangDang}, .fetch = fetch, .build = build});
}
