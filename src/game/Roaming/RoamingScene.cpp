/*
 * Runs the screen on which heroes are sent through provinces and their finds are collected. The
 * scene keeps little data of its own: it reads the journey of the shown province from the shared
 * `journeys()` model at each use, and refresh() picks the plan view or the travel view by its
 * state. Taps change the model directly or send requests whose replies update it. A timer compares
 * the states with those last shown, so that events and endings appear without a reply. Failed
 * requests and lost replies lead to a refetch of the journeys.
 */
#include "game/Roaming/RoamingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Owned/StaminaOrEnergyPillPopup.h"
#include "game/Player/Gains.h"
#include "game/Roaming/TravellerChoiceScene.h"
#include "net/Refetch.h"
#include "net/requests/Roaming.h"
#include "ui/Badges.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/Prefetch.h"
#include "ui/RewardsView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int maxDots = 6;

// Returns a text such as "闯荡4小时".
std::string lengthText(int seconds) {
    std::string text = tr("@ChuangDangTitle");
    // Parts that are zero are left out: 14400 seconds give only the hours, 5400 give one hour and
    // 30 minutes.
    if (const int hours = seconds / 3600) text += fmt::format("{}{}", hours, tr("@TimeHourLbl"));
    if (const int minutes = seconds % 3600 / 60) text += fmt::format("{}{}", minutes, tr("@ChuangMinuteTime"));
    return text;
}

std::string timeText(double timestamp) {
    // Rounding up moves a time with a fraction to the next whole second, so 10:59:59.5 appears as
    // [11:00].
    const std::tm localTime = serverClock().timeInPhoneZone(std::ceil(timestamp));
    return fmt::format("[{:02}:{:02}]", localTime.tm_hour, localTime.tm_min);
}

Request statesRequest() {
    return {request::journeyStates, {}, {.updateModels = [](const Json& reply) { journeys().load(reply); }}};
}

}  // namespace

RoamingScene::RoamingScene(int provinceIdOrZeroForFirst)
    : BaseScene({.contentLayout = "roaming/roaming"}), shownProvinceId_(provinceIdOrZeroForFirst) {
    // Without journeys the id stays 0, and shownJourneyOrPlan() then returns null until a province
    // is shown.
    if (!shownProvinceId_ && !journeys().journeyOfEachProvince().empty())
        shownProvinceId_ = journeys().journeyOfEachProvince().front().provinceId;
    setUpProvinceList();
    setUpTravelView();
    setUpPlanView();
    onTap("start_btn", [this] { departOrCollect(); });
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::Roaming}); });
    runEvery(1, [this] { updateEachSecond(); }, {.usesRealTime = true});
}

void RoamingScene::setUpProvinceList() {
    const auto fillProvinceRow = [this](Ui& row, const Journey& journey) {
        const Json provinceRow = journey.provinceRow();
        const int unlockLevel = provinceRow["lockLv"].toInt();
        const bool isLocked = player().level() < unlockLevel, isAway = journey.state() != Journey::AtHome;
        row.setPicture("landSprite", fmt::format("lvl/{}.png", provinceRow["icon"].toString()));
        // A traveller who is still out keeps the picture in colour, even if the player's level is
        // too low.
        row["landSprite"].setGreyscale(isLocked && !isAway);
        row.setText("nameLabel", provinceRow["name"].toString());
        row.setText("levelLabel", isLocked ? tr("@LevelOpen", unlockLevel) : "");
        row.setVisible("runing_node", journey.state() == Journey::Travelling);
        row.setVisible("roamerSprite", isAway);
        if (isAway) row.setIcon("roamerSprite", journey.currentOrLastTraveller);
        row.setVisible("high_light_node", journey.provinceId == shownProvinceId_);
        setBadge(row["badgePlace"], journey.state() == Journey::Finished);
    };
    provinces_.attachTo(ui["headList"], {.records = [] { return journeys().journeyOfEachProvince(); },
                                         .layout = "roaming/province",
                                         .fillRow = fillProvinceRow,
                                         .onRowTap = [this](const Journey& journey) { checkThenShowProvince(journey); },
                                         .gap = 4});
}

void RoamingScene::setUpTravelView() {
    log_.attachTo(
        ui["event_list_node"],
        {.records =
             [this] { return shownJourneyOrPlan() ? journeyLog(*shownJourneyOrPlan()) : List<JourneyLogLine>(); },
         .layout = "roaming/log_line",
         .fillRow =
             [this](Ui& row, const JourneyLogLine& line) {
                 // A line without its own time shows the current one and gets the dots.
                 // updateEachSecond() redraws the last line to keep both moving.
                 const double time = line.unixSecondsOrZeroForNow ? line.unixSecondsOrZeroForNow : serverClock().now();
                 row.setText("timeLabel", timeText(time));
                 RichString text = line.text;
                 if (!line.unixSecondsOrZeroForNow) text.runs.push_back(std::string(dotCount_, '.'));
                 row.get<RichText>("textLabel").setText(text);
             },
         .gap = 4});
}

// The player chooses the length and difficulty of the journey and the hero.
void RoamingScene::setUpPlanView() {
    possibleFindsList_.attachTo(ui["previewList"], {.records =
                                                        [this] {
                                                            // The previewed difficulty is separate from the
                                                            // planned one, so the player can look at the finds
                                                            // of a hard journey without changing the plan.
                                                            return shownJourneyOrPlan()
                                                                       ? possibleFindsByFinder(*shownJourneyOrPlan(),
                                                                                               previewedDifficulty_)
                                                                       : List<PossibleFinds>();
                                                        },
                                                    .layout = "roaming/finds",
                                                    .fillRow =
                                                        [](Ui& row, const PossibleFinds& finds) {
                                                            row.get<RichText>("whoseLabel").setText(finds.heading);
                                                            row.get<RewardsView>("rewards").setRewards(finds.items);
                                                        },
                                                    .gap = 6});
    const auto buttons = [this](const char* name, int count) {
        List<Button*> buttonList;
        // The buttons are numbered from 1 in the layout, while the tab handlers count from 0: the
        // third length tab passes 2, which is stored as option 3.
        for (int i = 1; i <= count; ++i) buttonList.push_back(&ui.get<Button>(fmt::format("{}{}", name, i)));
        return buttonList;
    };
    lengthTabs_.setButtons(buttons("timeSelectBtn_", 3), [this](int option) {
        shownJourneyOrPlan()->lengthOptionNumber = option + 1;
        refreshPlanView();
        return true;
    });
    difficultyTabs_.setButtons(buttons("levelSelectBtn_", 2), [this](int option) {
        shownJourneyOrPlan()->difficulty = option + 1;
        // The difficulty changes the price and the affinity mark, and the preview follows it. This
        // works in one direction only, as the preview tabs below leave the plan alone.
        refreshPlanView();
        showPossibleFinds(option + 1);
        return true;
    });
    previewDifficultyTabs_.setButtons(buttons("drop_preshow_btn_", 2), [this](int tab) {
        showPossibleFinds(tab + 1);
        return true;
    });
    onTap("add_hero_btn", [this] { openTravellerChoice(); });
}

void RoamingScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
    refresh();
}

void RoamingScene::goBack() {
    navigator().goToScreen(ScreenId::ChallengesScreen);
}

Journey* RoamingScene::shownJourneyOrPlan() const {
    // The pointer stays valid until the next load at the latest, so callers ask again instead of
    // keeping it across replies. A province without an entry gets one here.
    return shownProvinceId_ ? &journeys().findOrAddJourney(shownProvinceId_) : nullptr;
}

void RoamingScene::checkThenShowProvince(const Journey& journey) {
    if (journey.provinceId == shownProvinceId_) return;
    const int level = journey.provinceRow()["lockLv"].toInt();
    if (player().level() < level) return showToast(tr("@LevelOpen", level));
    shownProvinceId_ = journey.provinceId;
    refresh();
}

void RoamingScene::goToLocationInScreen(const Json& provinceId) {
    for (const Journey& journey : journeys().journeyOfEachProvince())
        if (journey.provinceId == provinceId.toInt()) return checkThenShowProvince(journey);
}

void RoamingScene::refresh() {
    // The snapshot is taken anew at each refresh and in the order of the model's list, as
    // updateEachSecond() compares the two by index.
    shownStatesAndEventCounts_.clear();
    for (const Journey& journey : journeys().journeyOfEachProvince())
        shownStatesAndEventCounts_.emplace_back(journey.state(), journey.pastEventCount());
    provinces_.refresh();
    // If no province is shown, both flags are false, so the parts of the plan and of the travel
    // view are all hidden.
    const bool isFree = shownJourneyOrPlan() && shownJourneyOrPlan()->state() == Journey::AtHome,
               isAway = shownJourneyOrPlan() && !isFree;
    ui.setEnabled("start_btn", isFree || (isAway && shownJourneyOrPlan()->state() == Journey::Finished));
    // `findsPanel` serves both views: it is hidden here for a traveller, and refreshTravelView()
    // shows it again if something has been found.
    for (const char* part : {"select_node", "drop_preshow_btn_1", "drop_preshow_btn_2", "previewList", "findsPanel"})
        ui.setVisible(part, isFree);
    for (const char* part : {"event_node", "foundLabel", "items_list_node"}) ui.setVisible(part, isAway);
    if (isAway) return refreshTravelView();
    if (!isFree) return;
    refreshPlanView();
    showPossibleFinds(shownJourneyOrPlan()->difficulty);
}

void RoamingScene::refreshPlanView() {
    const Journey& journey = *shownJourneyOrPlan();
    const Json lengths = journey.provinceRow()["waitTime"];
    for (int i = 0; i < int(lengths.listSize()); ++i)
        ui.setText(fmt::format("timeSelectBtn_{}", i + 1), lengthText(lengths[i].toInt()));
    // The handlers of these tabs call this method, so running them from here would lead to an
    // endless recursion.
    lengthTabs_.selectWithoutHandler(journey.lengthOptionNumber - 1);
    difficultyTabs_.selectWithoutHandler(journey.difficulty - 1);
    const auto& hero = journey.chosenTraveller;
    ui.setVisible("iconPos", hero.has_value());
    ui.setVisible("add_hero_lbl", !hero);
    ui.setVisible("special_sign", hero && journey.hasAffinityWith(*hero));
    if (hero) ui.setIcon("iconPos", *hero, {.countTextOverride = gradeSuffix(hero->rank)});
    ui.setText("heroNameLabel", hero ? hero->name() : tr("@SelectHero1"), hero ? hero->color() : paletteColor("note"));
    // The travel view runs its countdown in the same label, where it would otherwise go on over
    // the price.
    stopCountdown(ui["start_lbl"]);
    ui.setText("start_btn", tr("@ChuangDangTitle"));
    ui.setText("start_lbl", fmt::format("{}{}{}", tr("@Expend"), journey.departurePrice().basePrice,
                                        tr(journey.difficulty == Journey::Normal ? "@PhysicalPower" : "@Goldlabel")));
}

void RoamingScene::refreshTravelView() {
    const Journey& journey = *shownJourneyOrPlan();
    const bool isFinished = journey.state() == Journey::Finished;
    const List<ItemStack> foundItems = journey.rewardsSoFar();
    ui.setText("foundLabel", tr(foundItems.empty() ? "@NothingFound" : "@RoamFound"));
    ui.setVisible("findsPanel", !foundItems.empty());
    auto& foundItemsView = ui.get<RewardsView>("items_list_node");
    foundItemsView.setRewards(foundItems);
    log_.refresh(ScrollReset::ToStart);
    // The newest entries are at the end.
    if (!foundItems.empty()) foundItemsView.scrollToRow(foundItemsView.rowCount() - 1, ScrollMotion::Instant);
    log_.scrollToRow(log_.rowCount() - 1, ScrollMotion::Instant);
    ui.setText("start_btn", tr(isFinished ? "@lingjiang" : "@ChuangDangIng"));
    if (isFinished) {
        stopCountdown(ui["start_lbl"]);
        return ui.setText("start_lbl", "");
    }
    // When the time is up, state() turns to Finished by itself, so a refresh is enough to offer
    // the collection without asking the server.
    startCountdown(ui["start_lbl"], TimePoint(journey.endUnixSeconds()), [this] { refresh(); },
                   {.textTemplate = tr("@LeftTime") + ":#v1#"});
}

void RoamingScene::showPossibleFinds(int difficulty) {
    // The `records` callback of the list reads this field, so it has to be set before the refresh.
    previewedDifficulty_ = difficulty;
    previewDifficultyTabs_.selectWithoutHandler(difficulty - 1);
    possibleFindsList_.refresh(ScrollReset::ToStart);
}

// Journeys continue while the scene is open, so new events appear by themselves.
void RoamingScene::updateEachSecond() {
    const auto& journeyList = journeys().journeyOfEachProvince();
    // Both sizes are checked, because findOrAddJourney() can append a journey after the snapshot
    // was taken.
    for (std::size_t i = 0; i < journeyList.size() && i < shownStatesAndEventCounts_.size(); ++i) {
        const std::pair state(journeyList[i].state(), journeyList[i].pastEventCount());
        // The exchange stores the new pair and returns the old one. When the third event happens,
        // (Travelling, 2) becomes (Travelling, 3) and the journey counts as changed.
        if (std::exchange(shownStatesAndEventCounts_[i], state) == state) continue;
        if (journeyList[i].provinceId == shownProvinceId_) return refresh();
        provinces_.refreshRecord(int(i));
    }
    if (!shownJourneyOrPlan() || shownJourneyOrPlan()->state() != Journey::Travelling) return;
    dotCount_ = dotCount_ < maxDots ? dotCount_ + 1 : 0;
    log_.refreshRecord(log_.rowCount() - 1);
}

void RoamingScene::openTravellerChoice() {
    // The choice goes only into the model. It arrives from another scene, so the guard keeps the
    // handler from using this one after its end.
    const auto onChosen =
        onlyWhileAlive([this](const OwnedItem& hero) { journeys().chooseTraveller(shownProvinceId_, hero); });
    const auto openChoice = [this, onChosen] {
        scenes().push(*this, std::make_unique<TravellerChoiceScene>(shownProvinceId_, onChosen));
    };
    // The choice opens as the follow-up of the refetch, so that its list starts from current
    // heroes.
    refetchOutdatedItems(*this, {ItemKind::Hero}, openChoice);
}

void RoamingScene::departOrCollect() {
    // The state is read at the tap. refresh() disables the button during a journey, so anything
    // but AtHome stands for a finished one here.
    shownJourneyOrPlan()->state() == Journey::AtHome ? checkThenDepart() : collectFinds();
}

void RoamingScene::checkThenDepart() {
    const Journey& journey = *shownJourneyOrPlan();
    const bool isHard = journey.difficulty == Journey::Hard;
    const Price price = journey.departurePrice();
    if (!journey.chosenTraveller) return showToast(tr("@ChuangStartTip1"));
    // Only stamina is checked here, with the pill popup as the answer to a shortage. The gold
    // price of a hard journey goes straight on to confirmLargeSpending().
    if (!isHard && !price.canTryToPay())
        return void(open<StaminaOrEnergyPillPopup>({.pill = StaminaOrEnergyPillPopup::Stamina}));
    const auto updateModels = [](const Json& reply) { journeys().loadDeparture(reply); };
    // The values are copied before the confirmation, so the request carries the plan as it was at
    // the tap.
    const List<Json::Entry> values = {{"mapId", journey.provinceId},
                                      {"cardId", journey.chosenTraveller->instanceId},
                                      {"duration", journey.lengthOptionNumber},
                                      {"level", journey.difficulty}};
    confirmLargeSpending(*this, price, [=, this] {
        // The reply replaces the province's entry through loadDeparture(). A failure brings a
        // refetch, since the shown state may no longer match the server's.
        send(request::startJourney, values,
             {.updateModels = updateModels,
              .then = [this](const Json&) { refresh(); },
              .onFailure = [this](const RequestError&) { refetchJourneys(); },
              .priceToDeduct = price});
    });
}

void RoamingScene::collectFinds() {
    // The id is copied, because the shown province can change before the reply comes.
    const int province = shownProvinceId_;
    const auto rewardsIn = [](const Json& reply) { return mergedStacks(itemStacksFrom(reply["rtnAry"])); };
    const auto updateModels = [=](const Json& reply) {
        journeys().markCollected(province);
        applyGains(rewardsIn(reply));
    };
    const auto then = [=, this](const Json& reply) {
        refresh();
        showRewards(rewardsIn(reply), tr("@GetRewards"));
    };
    // The finds are remembered before the request goes out, since a lost reply cannot list them.
    // If the refetch then reports the hero at home, the collection did reach the server and the
    // remembered finds are shown. Otherwise no rewards appear, and a journey that is still
    // finished can be collected again.
    const auto onLostReply = [=, this, foundItems = shownJourneyOrPlan()->rewardsSoFar()] {
        refetchJourneys([=] {
            if (journeys().findOrAddJourney(province).state() == Journey::AtHome)
                showRewards(foundItems, tr("@GetRewards"));
        });
    };
    send(request::endJourney, {{"mapId", province}},
         {.updateModels = updateModels,
          .then = then,
          .onFailure = [this](const RequestError&) { refetchJourneys(); },
          .onLostReply = onLostReply});
}

void RoamingScene::refetchJourneys(const Handler& onEnded) {
    ::refetch(*this, {statesRequest()}, [=, this] {
        // The screen is redrawn first, so `onEnded` can show rewards over the new state.
        refresh();
        if (onEnded) onEnded();
    });
}

void registerRoaming(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        // The hero requests are marked as optional, but the journey states are not, as the scene
        // is built from them.
        List<Request> requests = asOptional(outdatedListRequests({ItemKind::Hero}));
        requests.push_back(statesRequest());
        return requests;
    };
    const auto build = [](const Json& province, const List<Json>&) {
        return std::make_unique<RoamingScene>(province.toInt());
    };
    navigator.add(ScreenId::RoamingScreen,
                  {.sufficientFeatures = {Feature::Roaming}, .requests = fetch, .build = build});
}
