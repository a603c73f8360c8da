#include "game/Campaign/StagePopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Campaign/SweepResultPopup.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/LineUp/FormationPopup.h"
#include "game/Owned/PillPopup.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "game/Player/LevelUpPopup.h"
#include "net/requests/Campaign.h"
#include "ui/Countdown.h"
#include "ui/ExtraTries.h"
#include "ui/GoldOffer.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/RewardView.h"
#include "ui/Stars.h"

namespace {

constexpr int mostGrades = 3, resetToken = 4005;
// Further taps on the buttons are ignored for this many seconds.
constexpr double between = 1.5;
// In the request `skipSweepCooldown`, this number stands for the stages of the campaign.
enum { RestOfStages = 2 };

Json rowOf(int stage) {
    return table("data_battle_battle").find(stage);
}

int gradesOf(const Json& stage) {
    return std::clamp(stage["star"].toInt(), 1, mostGrades);
}

std::string part(int grade, const char* name) {
    return fmt::format("grade{}{}", grade, name);
}

Campaign::Chapter fieldOf(const Json& stage) {
    const CheckedPointer<const Campaign::Chapter> field = campaign().chapter(stage["field"].toInt());
    return field ? *field : Campaign::Chapter();
}

Campaign::Stage stageOf(const Json& stage) {
    return fieldOf(stage).stages[stage["id"].toInt()];
}

int sweepsOf(const Json& stage) {
    return std::min(stage["lianzhan"].toInt(), stageOf(stage).remainingTries);
}

double restOf(const Json& stage) {
    return fieldOf(stage).sweepCooldownEnd.secondsLeft();
}

}  // namespace

StagePopup::StagePopup(Options options)
    : Popup({.layout = fmt::format("campaign/stage_{}", gradesOf(rowOf(options.stage)))}),
      options_(std::move(options)),
      stageRow_(rowOf(options_.stage)) {
    ui.setText("nameLabel", stageRow_["name"].toString());
    ui.setPicture("bossSprite", bossPictureName(stageRow_["icon"].toString(), stageRow_["type"].toInt()));
    ui.setText("staminaLabel", stageRow_["power"].toString());
    for (const Json& id : stageRow_["arr_dropid"]) {
        if (table("data_item_item").find(id).isNull()) reportToTesters(tr("@ServerItemTable") + id.toString());
        possibleDrops_.push_back({Item::byId(id.toInt())});
    }
    ui.get<RewardView>("drops").setRewards(possibleDrops_);
    onTap("lineUpBtn", [this] { openOwnFormation(*this); });
    for (int grade = 1; grade <= gradesOf(stageRow_); ++grade) {
        onTap(part(grade, "Fight"), [this, grade] { fight(grade); }, {.minIntervalSeconds = between});
        onTap(part(grade, "Sweep"), [this, grade] { sweep(grade); }, {.minIntervalSeconds = between});
    }
    showStage();
}

void StagePopup::showStage() {
    const Campaign::Stage stage = stageOf(stageRow_);
    ui.get<Stars>("stars").setCount(stage.bestStars, gradesOf(stageRow_));
    ui.setText("triesLabel", fmt::format("{}/{}", stage.remainingTries, stageRow_["number"].toInt()));
    for (int grade = 1; grade <= gradesOf(stageRow_); ++grade) showDifficulty(grade);
}

void StagePopup::showDifficulty(int difficulty) {
    const int stars = stageOf(stageRow_).bestStars, sweeps = sweepsOf(stageRow_);
    const bool passed = difficulty <= stars, open = difficulty <= stars + 1, rests = restOf(stageRow_) > 0;
    const bool mayRepeat = passed && sweeps > 0 && fieldOf(stageRow_).isCooldownKnown;
    static constexpr const char *marks[] = {"易", "中", "难"}, *tints[] = {"jade", "indigo", "lacquer"};
    ui.setPicture(part(difficulty, "Icon"),
                  fmt::format("seal/red?w=58&h=60&tint={}&glyph={}", tints[difficulty - 1], marks[difficulty - 1]));
    ui[part(difficulty, "Icon")].setGreyscale(!open);
    ui.setText(part(difficulty, "Goal"), stageRow_[fmt::format("describe{}", difficulty)].toString());

    List<std::string> gains;
    const Json amounts = stageRow_[fmt::format("num{}", difficulty)];
    for (int i = 0; i < int(stageRow_["coin1"].size()); ++i)
        gains.push_back(fmt::format("{} {}", Item::byId(stageRow_["coin1"][i].toInt()).name(), amounts[i].toInt()));
    ui.setText(part(difficulty, "Gain"), fmt::format("{}", fmt::join(gains, "　")));

    ui.setEnabled(part(difficulty, "Fight"), open);
    if (difficulty == std::min(stars + 1, gradesOf(stageRow_)))
        nameForGuide("niujiacunliebiao1_btn_guankaxinxi1", part(difficulty, "Fight"));
    ui.setVisible(part(difficulty, "Sweep"), mayRepeat);
    showFeatureLock(ui[part(difficulty, "Sweep")], Feature::StageSweep);
    ui.setVisible(part(difficulty, "Rest"), mayRepeat && rests);
    ui.setText(part(difficulty, "RestCost"), std::to_string(fieldOf(stageRow_).skipCooldownGold));
    Node& title = ui.get<Button>(part(difficulty, "Sweep")).title();
    stopCountdown(title);
    ui.setText(part(difficulty, "Sweep"), tr("@FightTime", sweeps));
    if (passed && rests)
        startCountdown(title, fieldOf(stageRow_).sweepCooldownEnd, onlyWhileAlive([this] { showStage(); }),
                       {.timeFormat = DurationFormat::MinutesSeconds});
}

void StagePopup::refetch() {
    Request question = campaign().chapterRequest(stageRow_["field"].toInt());
    question.handlers.then = [this](const Json&) {
        showStage();
        notifyOpener(options_.onChanged);
    };
    sendAll(*this, {std::move(question)});
}

bool StagePopup::checkStamina(int fightCount) {
    if (player().stamina().current >= fightCount * stageRow_["power"].toInt()) return true;
    openOnce<PillPopup>();
    return false;
}

void StagePopup::checkReadyThen(int fightCount, std::function<void()> then) {
    if (!checkStamina(fightCount)) return;
    possibleDrops_.empty()
        ? then()
        : campaign().fullBags.whenThereIsSpace(*this, possibleDrops_, std::move(then), FullBags::AnyItem);
}

void StagePopup::fight(int difficulty) {
    const Campaign::Stage stage = stageOf(stageRow_);
    if (stage.remainingTries <= 0) return offerMoreTries();
    const Json battle = Json::object({{"levelData", stageRow_},
                                      {"grade", difficulty},
                                      {"star", stage.bestStars},
                                      {"needPower", stageRow_["power"]},
                                      {"isPassed", difficulty <= stage.bestStars}});
    checkReadyThen(1, [battle] { navigator().goToScreen(ScreenId::CampaignBattleScreen, battle); });
}

void StagePopup::sweep(int difficulty) {
    if (!checkAccess(Feature::StageSweep)) return;
    if (restOf(stageRow_) > 0) return confirmSkipCooldown(difficulty);
    const int id = options_.stage, times = sweepsOf(stageRow_), cost = times * stageRow_["power"].toInt();
    const auto keep = [=](const Json& reply) {
        campaign().recordSweep(id, difficulty, times);
        player().setStats({.level = reply["4"], .experience = reply["5"]});
        Price{Currency::Stamina, cost}.deductFromPurse();
        List<ItemStack> gains;
        for (const Json& fight : reply["2"])
            for (const ItemStack& gain : itemStacksFrom(fight)) gains.push_back(gain);
        addGains(gains);
    };
    const auto then = [=, this](const Json& reply) {
        open<SweepResultPopup>({.stage = id, .reply = reply, .onClosed = [this] {
                                    notifyOpener(options_.onChanged);
                                    close();
                                }});
        showLevelUp(*this);
    };
    const auto failed = [this](const RequestError&) {
        heartbeat().refetchPlayer();
        refetch();
    };
    checkReadyThen(times, [=, this] {
        campaign().fullBags.sendWhenThereIsSpace(
            *this, request::sweepStage,
            {{"id", std::to_string(id)}, {"type", std::to_string(difficulty)}, {"n", std::to_string(times)}},
            {.updateModels = keep, .then = then, .onFailure = failed});
    });
}

void StagePopup::confirmSkipCooldown(int difficulty) {
    const int field = stageRow_["field"].toInt();
    const auto keep = [field](const Json&) { campaign().startSweepCooldown(field, 0); };
    const auto then = [this, difficulty](const Json&) {
        showStage();
        sweep(difficulty);
    };
    const auto failed = [this](const RequestError&) {
        heartbeat().refetchPlayer();
        refetch();
        checkStamina(sweepsOf(stageRow_));
    };
    const auto pay = [=, this] {
        send(request::skipSweepCooldown, {{"id", options_.stage}, {"t", RestOfStages}},
             {.updateModels = keep, .then = then, .onFailure = failed});
    };
    confirmPurchase(*this, {.text = tr("@SkipRest"),
                            .goldPrice = fieldOf(stageRow_).skipCooldownGold,
                            .requirement = Requirement::none(),
                            .onAccepted = pay,
                            .closesAt = fieldOf(stageRow_).sweepCooldownEnd});
}

// The server takes a reset token if the player has one, and otherwise gold.
void StagePopup::offerMoreTries() {
    const auto offer = [this](const Json& price) {
        const long long cost = price["spend"].toLong(), tokens = price["num"].toLong();
        const auto buy = [this](int) {
            const auto keep = [](const Json&) { player().markOutdated(ItemKind::Prop); };
            const ReplyHandlers answer{.updateModels = keep,
                                       .then = [this](const Json&) { refetch(); },
                                       .onFailure = [this](const RequestError&) { refetch(); }};
            return Request{request::buyStageTries, {{"id", options_.stage}}, answer};
        };
        confirmBuyingTries(
            *this, {.name = stageRow_["name"].toString(),
                    .questionForOne = {tr("@Cost") + " ",
                                       TextRun::image("coin/gold"),
                                       {tr("@Gold", cost), paletteColor("gold")},
                                       " " + tr("@orConsume") + " 1" + tr("@GuildShopItemUnit") + " ",
                                       {Item::byId(resetToken).name(), paletteColor("good")},
                                       fmt::format("\n{}{}{}）\n", tr("@CurrentOwn"), tokens, tr("@GuildShopItemUnit")),
                                       tr("@CurrentStageResetTime")},
                    .price = {.basePrice = tokens > 0 ? 0 : cost},
                    .requirement = Requirement::none(),
                    .buyRequest = buy});
    };
    send(request::stageTriesPrice, {{"id", options_.stage}},
         {.then = offer, .onFailure = [this](const RequestError&) { refetch(); }});
}
