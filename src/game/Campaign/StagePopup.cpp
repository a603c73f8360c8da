/*
 * Runs the popup from which one campaign stage is fought, swept or given more tries. The table row
 * supplies names, drops and costs, while stars, tries and cooldown are looked up in the campaign's
 * data at each refresh. A tap goes through a chain of checks, and one that fails offers the player
 * a way past it or stops there. Replies are booked in `updateModels`, and `then` relies on that
 * when it redraws, sweeps or opens the results. After a failed request the chapter is fetched
 * again, as the popup's numbers may be out of date.
 */
#include "game/Campaign/StagePopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Campaign/SweepResultPopup.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/LineUp/FormationPopup.h"
#include "game/Owned/StaminaOrEnergyPillPopup.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "game/Player/LevelUpPopup.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Campaign.h"
#include "ui/Countdown.h"
#include "ui/ExtraTries.h"
#include "ui/FeatureLock.h"
#include "ui/GoldOffer.h"
#include "ui/ItemIcon.h"
#include "ui/RewardsView.h"
#include "ui/Stars.h"

namespace {

// `refreshDifficulty` indexes arrays of three glyphs and tints with the difficulty, so this
// maximum cannot grow without them.
constexpr int maxDifficulties = 3, resetTokenId = 4005;
// Further taps on the buttons are ignored for this many seconds.
constexpr double tapIntervalSeconds = 1.5;
// In the request `skipSweepCooldown`, this number stands for the stages of the campaign.
enum { CooldownOfStages = 2 };

// The result is from 1 to 3 whatever the table says, because it chooses the layout and bounds the
// loops over the buttons. A value of 0 becomes 1, and 4 becomes 3.
int difficultyCount(const Json& stage) {
    return std::clamp(stage["star"].toInt(), 1, maxDifficulties);
}

// Widgets are numbered from 1 in the layout: difficulty 3 and "Goal" give "grade3Goal".
std::string partName(int difficulty, const char* name) {
    return fmt::format("grade{}{}", difficulty, name);
}

// Returns a copy. For a chapter that the campaign does not know, it is a default one, which lets
// the functions below work without a null check.
Campaign::ChapterProgress chapterOf(const Json& stage) {
    const CheckedPointer<const Campaign::ChapterProgress> chapter = campaign().chapter(stage["field"].toInt());
    return chapter ? *chapter : Campaign::ChapterProgress();
}

// The lookup works on the copy from `chapterOf`, so asking for a stage does not touch the
// campaign's own entries.
Campaign::StageProgress stageProgressOf(const Json& stage) {
    return chapterOf(stage).stagesById[stage["id"].toInt()];
}

// A sweep can't use more tries than are left today: with a table limit of 5 and 2 tries it has 2
// fights, and with none left it has 0, which hides the button.
int sweepCount(const Json& stage) {
    return std::min(stage["lianzhan"].toInt(), stageProgressOf(stage).remainingTriesToday);
}

// Callers only compare the result with 0: anything above it means that sweeping still has to wait.
double cooldownSeconds(const Json& stage) {
    return chapterOf(stage).sweepCooldownEndsAt.secondsFromNow();
}

}  // namespace

// The order matters here. The layout is chosen from `options` before it is moved, and `stageRow_`
// reads `options_`, so that member has to be declared before it.
StagePopup::StagePopup(Options options)
    : Popup({.layout = fmt::format("campaign/stage_{}", difficultyCount(stageRow(options.stageId)))}),
      options_(std::move(options)),
      stageRow_(stageRow(options_.stageId)) {
    ui.setText("nameLabel", stageRow_["name"].toString());
    ui.setPicture("bossSprite", bossPictureName(stageRow_["icon"].toString(), stageRow_["type"].toInt()));
    ui.setText("staminaLabel", stageRow_["power"].toString());
    for (const Json& id : stageRow_["arr_dropid"]) {
        // A drop that is missing from the item table is logged, yet it stays in the list that is
        // shown and later checked against the bags.
        if (table("data_item_item").find(id).isNull()) logDataError(tr("@ServerItemTable") + id.toString());
        possibleDrops_.push_back({Item::fromItemTable(id.toInt())});
    }
    ui.get<RewardsView>("drops").setRewards(possibleDrops_);
    onTap("lineUpBtn", [this] { openOwnFormation(*this); });
    for (int difficulty = 1; difficulty <= difficultyCount(stageRow_); ++difficulty) {
        // The difficulty is captured by value, so each button keeps its own number after the loop.
        // The loop ends at the same count that chose the layout.
        onTap(partName(difficulty, "Fight"), [this, difficulty] { checkThenOpenBattle(difficulty); },
              {.minIntervalSeconds = tapIntervalSeconds});
        onTap(partName(difficulty, "Sweep"), [this, difficulty] { checkThenSweep(difficulty); },
              {.minIntervalSeconds = tapIntervalSeconds});
    }
    refresh();
}

// Safe to call repeatedly: it takes nothing from an earlier call and reads the campaign's data
// anew. It sends no request, so the data has to be updated first.
void StagePopup::refresh() {
    const Campaign::StageProgress stage = stageProgressOf(stageRow_);
    ui.get<Stars>("stars").setCount(stage.bestStars, difficultyCount(stageRow_));
    ui.setText("triesLabel", fmt::format("{}/{}", stage.remainingTriesToday, stageRow_["number"].toInt()));
    for (int difficulty = 1; difficulty <= difficultyCount(stageRow_); ++difficulty) refreshDifficulty(difficulty);
}

void StagePopup::refreshDifficulty(int difficultyNumber) {
    const int stars = stageProgressOf(stageRow_).bestStars, sweepFights = sweepCount(stageRow_);
    // Passing a difficulty opens the next one. With 2 stars, 1 and 2 are passed and 3 is open;
    // with 0 stars, only 1 is open.
    const bool isPassed = difficultyNumber <= stars, isOpen = difficultyNumber <= stars + 1,
               isCoolingDown = cooldownSeconds(stageRow_) > 0;
    // An unknown cooldown hides the sweep button, as the popup could not tell whether sweeping is
    // possible now or what skipping the wait costs.
    const bool canSweep = isPassed && sweepFights > 0 && chapterOf(stageRow_).isCooldownKnown;
    static constexpr const char *glyphs[] = {"易", "中", "难"}, *tints[] = {"jade", "indigo", "lacquer"};
    ui.setPicture(
        partName(difficultyNumber, "Icon"),
        fmt::format("seal/red?w=58&h=60&tint={}&glyph={}", tints[difficultyNumber - 1], glyphs[difficultyNumber - 1]));
    ui[partName(difficultyNumber, "Icon")].setGreyscale(!isOpen);
    ui.setText(partName(difficultyNumber, "Goal"), stageRow_[fmt::format("describe{}", difficultyNumber)].toString());

    List<std::string> gains;
    // The columns run in parallel: entry i of `coin1` is the item, and entry i of `num1`, `num2`
    // or `num3` is its amount at that difficulty.
    const Json amounts = stageRow_[fmt::format("num{}", difficultyNumber)];
    for (int i = 0; i < int(stageRow_["coin1"].listSize()); ++i)
        gains.push_back(
            fmt::format("{} {}", Item::fromItemTable(stageRow_["coin1"][i].toInt()).name(), amounts[i].toInt()));
    ui.setText(partName(difficultyNumber, "Gain"), fmt::format("{}", fmt::join(gains, "　")));

    ui.setEnabled(partName(difficultyNumber, "Fight"), isOpen);
    // The guide's name belongs to one fight button, the hardest that is open. With 1 star of 3
    // this is difficulty 2; with all 3 stars the minimum keeps it at 3 instead of 4.
    if (difficultyNumber == std::min(stars + 1, difficultyCount(stageRow_)))
        nameForGuide("niujiacunliebiao1_btn_guankaxinxi1", partName(difficultyNumber, "Fight"));
    ui.setVisible(partName(difficultyNumber, "Sweep"), canSweep);
    updateFeatureLock(ui[partName(difficultyNumber, "Sweep")], Feature::StageSweep);
    ui.setVisible(partName(difficultyNumber, "Rest"), canSweep && isCoolingDown);
    ui.setText(partName(difficultyNumber, "RestCost"), std::to_string(chapterOf(stageRow_).skipCooldownGold));
    Node& title = ui.get<Button>(partName(difficultyNumber, "Sweep")).title();
    // A countdown from an earlier refresh may still own this title. It is stopped first, so that
    // it does not write over the text set next.
    stopCountdown(title);
    ui.setText(partName(difficultyNumber, "Sweep"), tr("@FightTime", sweepFights));
    // The countdown takes the place of the number of fights. When it ends, the refresh restores
    // that number and hides the cooldown.
    if (isPassed && isCoolingDown)
        startCountdown(title, chapterOf(stageRow_).sweepCooldownEndsAt, onlyWhileAlive([this] { refresh(); }),
                       {.timeFormat = DurationFormat::MinutesSeconds});
}

void StagePopup::refetch() {
    // The campaign supplies the request, and only its `then` handler is set here. The opener hears
    // of the change after this popup has been redrawn.
    Request chapterRequest = campaign().chapterRequest(stageRow_["field"].toInt());
    chapterRequest.handlers.then = [this](const Json&) {
        refresh();
        notifyOpener(options_.onStageChanged);
    };
    sendAll(*this, {std::move(chapterRequest)});
}

bool StagePopup::checkStamina(int fightCount) {
    // The whole series has to be affordable at once: 5 fights at 6 stamina need 30, and 29 open
    // the pill popup instead.
    if (player().stamina().current >= fightCount * stageRow_["power"].toInt()) return true;
    findOrOpen<StaminaOrEnergyPillPopup>();
    return false;
}

void StagePopup::checkStaminaAndBagsThen(int fightCount, std::function<void()> then) {
    if (!checkStamina(fightCount)) return;
    // Without possible drops there is nothing to make room for. In the other case `then` is handed
    // over and may run later, so callers capture values instead of references to their locals.
    if (possibleDrops_.empty())
        then();
    else
        campaign().fullBags.resolveFullBagsThen(*this, possibleDrops_, std::move(then), FullBagsReport::AnyItem);
}

void StagePopup::checkThenOpenBattle(int difficultyNumber) {
    const Campaign::StageProgress stage = stageProgressOf(stageRow_);
    // This comes ahead of the checks for stamina and bags, as neither matters while no try is
    // left.
    if (stage.remainingTriesToday <= 0) return offerMoreTries();
    // `star` and `isPassed` describe the stage before this fight. The battle uses them to tell a
    // first win and to decide whether it can be skipped.
    const Json battle = Json::object({{"levelData", stageRow_},
                                      {"grade", difficultyNumber},
                                      {"star", stage.bestStars},
                                      {"needPower", stageRow_["power"]},
                                      {"isPassed", difficultyNumber <= stage.bestStars}});
    checkStaminaAndBagsThen(1, [battle] { navigator().goToScreen(ScreenId::CampaignBattleScreen, battle); });
}

void StagePopup::checkThenSweep(int difficultyNumber) {
    if (!checkAccess(Feature::StageSweep)) return;
    // After a paid skip this method runs again from the top and gets past this line, because the
    // cooldown has been ended in the campaign by then.
    if (cooldownSeconds(stageRow_) > 0) return confirmSkipCooldownThenSweep(difficultyNumber);
    // Counted once and captured, so that the request, the recorded sweep and the stamina use the
    // same number. Counting again after `recordSweep` could give less, since fewer tries may be
    // left.
    const int stageId = options_.stageId, fightCount = sweepCount(stageRow_),
              stamina = fightCount * stageRow_["power"].toInt();
    // Captures plain values and not the popup, so booking the reply does not depend on any of its
    // members.
    const auto updateModels = [=](const Json& reply) {
        campaign().recordSweep(stageId, difficultyNumber, fightCount);
        player().updateStats({.level = reply["4"], .experience = reply["5"]});
        Price{Currency::Stamina, stamina}.deductFromPurse();
        List<ItemStack> gains;
        // Each entry is the loot of one fight. The lists are joined, so that the gains of the
        // whole sweep are applied in a single call.
        for (const Json& fight : reply["2"])
            for (const ItemStack& gain : itemStacksFrom(fight)) gains.push_back(gain);
        applyGains(gains);
    };
    const auto then = [=, this](const Json& reply) {
        // The popup stays open below the results and closes together with them. The opener is
        // notified first, as the handler is kept in this popup's `options_`.
        open<SweepResultPopup>({.stageId = stageId, .sweepReply = reply, .onClosed = [this] {
                                    notifyOpener(options_.onStageChanged);
                                    close();
                                }});
        addLevelUpGainsAndCelebrate(*this);
    };
    // A refusal can mean that stamina, tries or cooldown differ from what is shown, so both the
    // player's stats and the chapter are fetched anew.
    const auto onFailure = [this](const RequestError&) {
        playerStatsRefetch().refetch();
        refetch();
    };
    checkStaminaAndBagsThen(fightCount, [=, this] {
        campaign().fullBags.sendAndRetryAfterBagExtension(
            *this, request::sweepStage,
            {{"id", std::to_string(stageId)},
             {"type", std::to_string(difficultyNumber)},
             {"n", std::to_string(fightCount)}},
            {.updateModels = updateModels, .then = then, .onFailure = onFailure});
    });
}

void StagePopup::confirmSkipCooldownThenSweep(int difficultyNumber) {
    const int chapterId = stageRow_["field"].toInt();
    // Needed before `then`: with the old cooldown still in place, `checkThenSweep` would come back
    // here and ask for gold again.
    const auto updateModels = [chapterId](const Json&) { campaign().endSweepCooldown(chapterId); };
    const auto then = [this, difficultyNumber](const Json&) {
        refresh();
        checkThenSweep(difficultyNumber);
    };
    const auto onFailure = [this](const RequestError&) {
        playerStatsRefetch().refetch();
        refetch();
        checkStamina(sweepCount(stageRow_));
    };
    const auto pay = [=, this] {
        send(request::skipSweepCooldown, {{"id", options_.stageId}, {"t", CooldownOfStages}},
             {.updateModels = updateModels, .then = then, .onFailure = onFailure});
    };
    // The offer closes when the cooldown ends, because from then on a sweep needs no payment.
    offerPurchase(*this, {.questionWithoutPrice = tr("@SkipRest"),
                          .goldPrice = chapterOf(stageRow_).skipCooldownGold,
                          .requirement = Requirement::none(),
                          .onAccepted = pay,
                          .closesAt = chapterOf(stageRow_).sweepCooldownEndsAt});
}

// The server takes a reset token if the player has one, and otherwise gold.
void StagePopup::offerMoreTries() {
    const auto showOffer = [this](const Json& price) {
        // The reply gives the price in gold and the number of tokens owned. At 20 gold with 1
        // token the base price becomes 0, and without a token it stays 20, so gold is asked for
        // only if no token can pay.
        const long long cost = price["spend"].toLong(), tokens = price["num"].toLong();
        const auto buyRequest = [this](int) {
            // The purchase may have used up a token, so the props are marked for fetching. The new
            // number of tries comes from the refetch in `then`.
            const auto updateModels = [](const Json&) { player().markItemsOutdated(ItemKind::Prop); };
            const ReplyHandlers handlers{.updateModels = updateModels,
                                         .then = [this](const Json&) { refetch(); },
                                         .onFailure = [this](const RequestError&) { refetch(); }};
            return Request{request::buyStageTries, {{"id", options_.stageId}}, handlers};
        };
        confirmBuyingTries(*this,
                           {.questionInsteadOfCount = {tr("@Cost") + " ",
                                                       TextRun::image("coin/gold"),
                                                       {tr("@Gold", cost), paletteColor("gold")},
                                                       " " + tr("@orConsume") + " 1" + tr("@GuildShopItemUnit") + " ",
                                                       {Item::fromItemTable(resetTokenId).name(), paletteColor("good")},
                                                       fmt::format("\n{}{}{}）\n", tr("@CurrentOwn"), tokens,
                                                                   tr("@GuildShopItemUnit")),
                                                       tr("@CurrentStageResetTime")},
                            .price = {.basePrice = tokens > 0 ? 0 : cost},
                            .requirement = Requirement::none(),
                            .buyRequest = buyRequest});
    };
    // The price is requested first, and the offer opens only with the reply. If that fails, the
    // chapter is fetched again and nothing is offered.
    send(request::stageTriesPrice, {{"id", options_.stageId}},
         {.then = showOffer, .onFailure = [this](const RequestError&) { refetch(); }});
}
