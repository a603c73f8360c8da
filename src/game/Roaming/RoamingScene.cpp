#include "game/Roaming/RoamingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Owned/PillPopup.h"
#include "game/Player/Gains.h"
#include "game/Roaming/TravellerChoiceScene.h"
#include "net/Refetch.h"
#include "net/requests/Roaming.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/Prefetch.h"
#include "ui/RewardView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int mostDots = 6;

// Returns a text such as "闯荡4小时".
std::string lengthText(int seconds) {
    std::string text = tr("@ChuangDangTitle");
    if (const int hours = seconds / 3600) text += fmt::format("{}{}", hours, tr("@TimeHourLbl"));
    if (const int minutes = seconds % 3600 / 60) text += fmt::format("{}{}", minutes, tr("@ChuangMinuteTime"));
    return text;
}

std::string stamp(double time) {
    const std::tm at = gameTime().localTime(std::ceil(time));
    return fmt::format("[{:02}:{:02}]", at.tm_hour, at.tm_min);
}

Request question() {
    return {request::journeyStates, {}, {.updateModels = [](const Json& reply) { journeys().load(reply); }}};
}

}  // namespace

RoamingScene::RoamingScene(int province) : BaseScene({.contentLayout = "roaming/roaming"}), shownProvince_(province) {
    if (!shownProvince_ && !journeys().all().empty()) shownProvince_ = journeys().all().front().province;
    openProvinceList();
    openTravelView();
    openPlanView();
    onTap("start_btn", [this] { departOrCollect(); });
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::Roaming}); });
    runEvery(1, [this] { updateEachSecond(); }, {.usesRealTime = true});
}

void RoamingScene::openProvinceList() {
    const auto bindProvince = [this](Ui& row, const Journey& one) {
        const Json place = one.provinceRow();
        const int level = place["lockLv"].toInt();
        const bool locked = player().level() < level, away = one.state() != Journey::AtHome;
        row.setPicture("landSprite", fmt::format("lvl/{}.png", place["icon"].toString()));
        row["landSprite"].setGreyscale(locked && !away);
        row.setText("nameLabel", place["name"].toString());
        row.setText("levelLabel", locked ? tr("@LevelOpen", level) : "");
        row.setVisible("runing_node", one.state() == Journey::Travelling);
        row.setVisible("roamerSprite", away);
        if (away) row.setIcon("roamerSprite", one.hero);
        row.setVisible("high_light_node", one.province == shownProvince_);
        setBadge(row["badgePlace"], one.state() == Journey::Finished);
    };
    provinces_.attachTo(ui["headList"], {.records = [] { return journeys().all(); },
                                         .layout = "roaming/province",
                                         .fillRow = bindProvince,
                                         .onRowTap = [this](const Journey& one) { showProvince(one); },
                                         .gap = 4});
}

void RoamingScene::openTravelView() {
    log_.attachTo(ui["event_list_node"],
                  {.records = [this] { return shownJourney() ? journeyLog(*shownJourney()) : List<JourneyLogLine>(); },
                   .layout = "roaming/log_line",
                   .fillRow =
                       [this](Ui& row, const JourneyLogLine& line) {
                           const double time = line.timestamp ? line.timestamp : gameTime().now();
                           row.setText("timeLabel", stamp(time));
                           RichString words = line.text;
                           if (!line.timestamp) words.runs.push_back(std::string(dotCount_, '.'));
                           row.get<RichText>("textLabel").setText(words);
                       },
                   .gap = 4});
}

// The player chooses the length and difficulty of the journey and the hero.
void RoamingScene::openPlanView() {
    findsPreviews_.attachTo(ui["previewList"], {.records =
                                                    [this] {
                                                        return shownJourney() ? findsPreviews(*shownJourney(),
                                                                                              previewedDifficulty_)
                                                                              : List<FindsPreview>();
                                                    },
                                                .layout = "roaming/finds",
                                                .fillRow =
                                                    [](Ui& row, const FindsPreview& finds) {
                                                        row.get<RichText>("whoseLabel").setText(finds.source);
                                                        row.get<RewardView>("rewards").setRewards(finds.items);
                                                    },
                                                .gap = 6});
    const auto buttons = [this](const char* name, int count) {
        List<Button*> all;
        for (int i = 1; i <= count; ++i) all.push_back(&ui.get<Button>(fmt::format("{}{}", name, i)));
        return all;
    };
    lengthTabs_.setButtons(buttons("timeSelectBtn_", 3), [this](int option) {
        shownJourney()->lengthOption = option + 1;
        showPlanView();
        return true;
    });
    difficultyTabs_.setButtons(buttons("levelSelectBtn_", 2), [this](int option) {
        shownJourney()->difficulty = option + 1;
        showPlanView();
        showFindsPreview(option + 1);
        return true;
    });
    previewTabs_.setButtons(buttons("drop_preshow_btn_", 2), [this](int tab) {
        showFindsPreview(tab + 1);
        return true;
    });
    onTap("add_hero_btn", [this] { chooseHero(); });
}

void RoamingScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    refresh();
}

void RoamingScene::goBack() {
    navigator().goToScreen(ScreenId::ContestsScreen);
}

Journey* RoamingScene::shownJourney() const {
    return shownProvince_ ? &journeys().journeyIn(shownProvince_) : nullptr;
}

void RoamingScene::showProvince(const Journey& journey) {
    if (journey.province == shownProvince_) return;
    const int level = journey.provinceRow()["lockLv"].toInt();
    if (player().level() < level) return showToast(tr("@LevelOpen", level));
    shownProvince_ = journey.province;
    refresh();
}

void RoamingScene::goToLocation(const Json& province) {
    for (const Journey& one : journeys().all())
        if (one.province == province.toInt()) return showProvince(one);
}

void RoamingScene::refresh() {
    shownStates_.clear();
    for (const Journey& one : journeys().all()) shownStates_.emplace_back(one.state(), one.pastEventCount());
    provinces_.refresh();
    const bool free = shownJourney() && shownJourney()->state() == Journey::AtHome, away = shownJourney() && !free;
    ui.setEnabled("start_btn", free || (away && shownJourney()->state() == Journey::Finished));
    for (const char* part : {"select_node", "drop_preshow_btn_1", "drop_preshow_btn_2", "previewList", "findsPanel"})
        ui.setVisible(part, free);
    for (const char* part : {"event_node", "foundLabel", "items_list_node"}) ui.setVisible(part, away);
    if (away) return showTravelView();
    if (!free) return;
    showPlanView();
    showFindsPreview(shownJourney()->difficulty);
}

void RoamingScene::showPlanView() {
    const Journey& plan = *shownJourney();
    const Json lengths = plan.provinceRow()["waitTime"];
    for (int i = 0; i < int(lengths.size()); ++i)
        ui.setText(fmt::format("timeSelectBtn_{}", i + 1), lengthText(lengths[i].toInt()));
    lengthTabs_.markSelected(plan.lengthOption - 1);
    difficultyTabs_.markSelected(plan.difficulty - 1);
    const auto& hero = plan.chosenTraveller;
    ui.setVisible("iconPos", hero.has_value());
    ui.setVisible("add_hero_lbl", !hero);
    ui.setVisible("special_sign", hero && plan.hasAffinityWith(*hero));
    if (hero) ui.setIcon("iconPos", *hero, {.cornerText = gradeSuffix(hero->rank)});
    ui.setText("heroNameLabel", hero ? hero->name() : tr("@SelectHero1"), hero ? hero->color() : paletteColor("note"));
    stopCountdown(ui["start_lbl"]);
    ui.setText("start_btn", tr("@ChuangDangTitle"));
    ui.setText("start_lbl", fmt::format("{}{}{}", tr("@Expend"), plan.departureCost(),
                                        tr(plan.difficulty == Journey::Normal ? "@PhysicalPower" : "@Goldlabel")));
}

void RoamingScene::showTravelView() {
    const Journey& travels = *shownJourney();
    const bool back = travels.state() == Journey::Finished;
    const List<ItemStack> found = travels.foundItems();
    ui.setText("foundLabel", tr(found.empty() ? "@NothingFound" : "@RoamFound"));
    ui.setVisible("findsPanel", !found.empty());
    auto& finds = ui.get<RewardView>("items_list_node");
    finds.setRewards(found);
    log_.refresh(ScrollReset::ToStart);
    // The newest entries are at the end.
    if (!found.empty()) finds.scrollToRow(finds.rowCount() - 1, false);
    log_.scrollToRow(log_.rowCount() - 1, false);
    ui.setText("start_btn", tr(back ? "@lingjiang" : "@ChuangDangIng"));
    if (back) {
        stopCountdown(ui["start_lbl"]);
        return ui.setText("start_lbl", "");
    }
    startCountdown(ui["start_lbl"], travels.endsAt(), [this] { refresh(); },
                   {.textTemplate = tr("@LeftTime") + ":#v1#"});
}

void RoamingScene::showFindsPreview(int difficulty) {
    previewedDifficulty_ = difficulty;
    previewTabs_.markSelected(difficulty - 1);
    findsPreviews_.refresh(ScrollReset::ToStart);
}

// Journeys continue while the scene is open, so new events appear by themselves.
void RoamingScene::updateEachSecond() {
    const auto& all = journeys().all();
    for (std::size_t i = 0; i < all.size() && i < shownStates_.size(); ++i) {
        const std::pair now(all[i].state(), all[i].pastEventCount());
        if (std::exchange(shownStates_[i], now) == now) continue;
        if (all[i].province == shownProvince_) return refresh();
        provinces_.refreshRow(int(i));
    }
    if (!shownJourney() || shownJourney()->state() != Journey::Travelling) return;
    dotCount_ = dotCount_ < mostDots ? dotCount_ + 1 : 0;
    log_.refreshRow(log_.rowCount() - 1);
}

void RoamingScene::chooseHero() {
    const auto chosen =
        onlyWhileAlive([this](const OwnedItem& hero) { journeys().chooseTraveller(shownProvince_, hero); });
    const auto open = [this, chosen] {
        scenes().push(*this, std::make_unique<TravellerChoiceScene>(shownProvince_, chosen));
    };
    ::refetch(*this, {ItemKind::Hero}, open);
}

void RoamingScene::departOrCollect() {
    shownJourney()->state() == Journey::AtHome ? sendHero() : collectFinds();
}

void RoamingScene::sendHero() {
    const Journey& plan = *shownJourney();
    const bool hard = plan.difficulty == Journey::Hard;
    const Price price{hard ? Currency::Gold : Currency::Stamina, plan.departureCost()};
    if (!plan.chosenTraveller) return showToast(tr("@ChuangStartTip1"));
    if (!hard && !price.isPayable()) return void(open<PillPopup>({.pill = PillPopup::Stamina}));
    const auto keep = [](const Json& reply) { journeys().loadDeparture(reply); };
    const List<Json::Entry> values = {{"mapId", plan.province},
                                      {"cardId", plan.chosenTraveller->instanceId},
                                      {"duration", plan.lengthOption},
                                      {"level", plan.difficulty}};
    confirmSpending(*this, price, [=, this] {
        send(request::startJourney, values,
             {.updateModels = keep,
              .then = [this](const Json&) { refresh(); },
              .onFailure = [this](const RequestError&) { refetchJourneys(); },
              .priceToDeduct = price});
    });
}

void RoamingScene::collectFinds() {
    const int province = shownProvince_;
    const auto gains = [](const Json& reply) { return mergedStacks(itemStacksFrom(reply["rtnAry"])); };
    const auto keep = [=](const Json& reply) {
        journeys().markCollected(province);
        addGains(gains(reply));
    };
    const auto then = [=, this](const Json& reply) {
        refresh();
        showRewards(gains(reply), tr("@GetRewards"));
    };
    const auto doubtful = [=, this, found = shownJourney()->foundItems()] {
        refetchJourneys([=] {
            if (journeys().journeyIn(province).state() == Journey::AtHome) showRewards(found, tr("@GetRewards"));
        });
    };
    send(request::endJourney, {{"mapId", province}},
         {.updateModels = keep,
          .then = then,
          .onFailure = [this](const RequestError&) { refetchJourneys(); },
          .onLostReply = doubtful});
}

void RoamingScene::refetchJourneys(const Handler& then) {
    ::refetch(*this, {question()}, [=, this] {
        refresh();
        if (then) then();
    });
}

void registerRoaming(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        List<Request> questions = asOptional(outdatedListRequests({ItemKind::Hero}));
        questions.push_back(question());
        return questions;
    };
    const auto build = [](const Json& province, const List<Json>&) {
        return std::make_unique<RoamingScene>(province.toInt());
    };
    navigator.add(ScreenId::RoamingScreen,
                  {.unlockingFeatures = {Feature::Roaming}, .requests = fetch, .build = build});
}
