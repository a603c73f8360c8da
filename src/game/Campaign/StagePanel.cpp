/*
 * Fills the popup of one stage and starts its fights, its sweeps and the purchase of further
 * tries. Fixed texts and costs come from the table row; stars, tries and rest are read from the
 * campaign whenever `show` runs, so the models have to change before it is called. Fights and
 * sweeps both go through `whenReady`, which checks stamina before bag room. After a refusal or
 * bought tries, `renew` asks for the field again, redraws and tells the opener.
 */
#include "game/Campaign/StagePanel.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Campaign/SweepResult.h"
#include "game/Core/Heart.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/LineUp/PlacesBox.h"
#include "game/Owned/PillBox.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "game/Player/LevelUp.h"
#include "net/requests/Campaign.h"
#include "ui/Countdown.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/MoreTries.h"
#include "ui/Offer.h"
#include "ui/RewardView.h"
#include "ui/Stars.h"

namespace {

// The marks and tints in `showGrade` have three entries each, so a higher `mostGrades` needs more
// of them, and a layout for that number too.
constexpr int mostGrades = 3, resetToken = 4005;
constexpr double between = 1.5;  // before a press counts again
enum { RestOfStages = 2 };

Value rowOf(int stage) {
    return table("data_battle_battle").find(stage);
}

// Keeps the number within 1 to 3, as it picks the layout: a row with 0 stars still gets `stage_1`,
// and one with 5 gets `stage_3`.
int gradesOf(const Value& stage) {
    return std::clamp(stage["star"].toInt(), 1, mostGrades);
}

// Gives the name of a grade's widget in the layout: 2 and "Sweep" make "grade2Sweep".
std::string part(int grade, const char* name) {
    return fmt::format("grade{}{}", grade, name);
}

// Gives a copy, or a default field while the campaign does not know it, so callers need no check
// of their own. Changes to the result do not reach the campaign.
Campaign::Field fieldOf(const Value& stage) {
    const Maybe<const Campaign::Field> field = campaign().field(stage["field"].toInt());
    return field ? *field : Campaign::Field();
}

Campaign::Stage stageOf(const Value& stage) {
    return fieldOf(stage).stages[stage["id"].toInt()];
}

// The table's limit for one sweep, cut to the tries that are left: a limit of 10 with 4 tries
// gives 4, and without tries it is 0.
int sweepsOf(const Value& stage) {
    return std::min(stage["lianzhan"].toInt(), stageOf(stage).tries);
}

double restOf(const Value& stage) {
    return fieldOf(stage).restedAt.left();
}

}  // namespace

// The base class needs the layout's name first, so it reads `options` before the move. `row_` then
// reads `options_`, which has to stay declared ahead of it.
StagePanel::StagePanel(Options options)
    : Popup({.layout = fmt::format("campaign/stage_{}", gradesOf(rowOf(options.stage)))}),
      options_(std::move(options)),
      row_(rowOf(options_.stage)) {
    ui.text("nameLabel", row_["name"].toString());
    ui.picture("bossSprite", bossPicture(row_["icon"].toString(), row_["type"].toInt()));
    ui.text("staminaLabel", row_["power"].toString());
    for (const Value& id : row_["arr_dropid"]) {
        // An id without a row in the item table is only reported; it still joins the drops.
        if (table("data_item_item").find(id).isNull()) tellTesters(tr("@ServerItemTable") + id.toString());
        drops_.push_back({Thing::item(id.toInt())});
    }
    ui.get<RewardView>("drops").set(drops_);
    onTap("lineUpBtn", [this] { arrangeOwnLineUp(*this); });
    for (int grade = 1; grade <= gradesOf(row_); ++grade) {
        onTap(part(grade, "Fight"), [this, grade] { fight(grade); }, {.guard = between});
        onTap(part(grade, "Sweep"), [this, grade] { sweep(grade); }, {.guard = between});
    }
    show();
}

void StagePanel::show() {
    const Campaign::Stage stage = stageOf(row_);
    ui.get<Stars>("stars").set(stage.stars, gradesOf(row_));
    ui.text("triesLabel", fmt::format("{}/{}", stage.tries, row_["number"].toInt()));
    for (int grade = 1; grade <= gradesOf(row_); ++grade) showGrade(grade);
}

void StagePanel::showGrade(int grade) {
    const int stars = stageOf(row_).stars, sweeps = sweepsOf(row_);
    // With 1 star, grade 1 is passed, grade 2 is open and grade 3 is shut. Thus a grade opens once
    // the one before it has been won.
    const bool passed = grade <= stars, open = grade <= stars + 1, rests = restOf(row_) > 0;
    // Without `restKnown` no sweep is offered, since the countdown and the price for ending the
    // rest both depend on it.
    const bool mayRepeat = passed && sweeps > 0 && fieldOf(row_).restKnown;
    static constexpr const char *marks[] = {"易", "中", "难"}, *tints[] = {"jade", "indigo", "lacquer"};
    ui.picture(part(grade, "Icon"),
               fmt::format("seal/red?w=58&h=60&tint={}&glyph={}", tints[grade - 1], marks[grade - 1]));
    ui[part(grade, "Icon")].setGrey(!open);
    ui.text(part(grade, "Goal"), row_[fmt::format("describe{}", grade)].toString());

    List<std::string> gains;
    const Value amounts = row_[fmt::format("num{}", grade)];
    // `coin1` names the items for all grades, and the amounts stand at the same index in the
    // grade's own `num` column.
    for (int i = 0; i < int(row_["coin1"].size()); ++i)
        gains.push_back(fmt::format("{} {}", Thing::item(row_["coin1"][i].toInt()).name(), amounts[i].toInt()));
    ui.text(part(grade, "Gain"), fmt::format("{}", fmt::join(gains, "　")));

    ui.enable(part(grade, "Fight"), open);
    // Points the guide to the hardest fight that is open: grade 1 at 0 stars, and at 3 stars of 3
    // still grade 3, as min(4, 3) is 3.
    if (grade == std::min(stars + 1, gradesOf(row_))) guide("niujiacunliebiao1_btn_guankaxinxi1", part(grade, "Fight"));
    ui.show(part(grade, "Sweep"), mayRepeat);
    showLock(ui[part(grade, "Sweep")], OPENCHECK_TYPE::ShilianZhan_FuBen);
    ui.show(part(grade, "Rest"), mayRepeat && rests);
    ui.text(part(grade, "RestCost"), std::to_string(fieldOf(row_).restCost));
    Node& title = ui.get<Button>(part(grade, "Sweep")).title();
    // `show` may run again while an earlier countdown still uses this title, so that one ends
    // before the number of fights is written.
    stopCountdown(title);
    ui.text(part(grade, "Sweep"), tr("@FightTime", sweeps));
    // At its end `show` runs once more, which hides the rest and puts the number of fights back.
    if (passed && rests)
        countDown(title, fieldOf(row_).restedAt, guard([this] { show(); }), {.style = TimeStyle::Minutes});
}

// Asks how the stage is now, after whatever may have changed it.
void StagePanel::renew() {
    // Only `then` is replaced; the rest of the question stays as the campaign made it. The opener
    // is told after the panel has been redrawn.
    Question question = campaign().ask(row_["field"].toInt());
    question.answer.then = [this](const Value&) {
        show();
        tell(options_.changed);
    };
    sendAll(*this, {std::move(question)});
}

bool StagePanel::hasStamina(int fights) {
    // Exactly enough will do: 3 fights at 5 stamina each pass with 15.
    if (player().stamina().now >= fights * row_["power"].toInt()) return true;
    openOnce<PillBox>();
    return false;
}

void StagePanel::whenReady(int fights, std::function<void()> then) {
    if (!hasStamina(fights)) return;
    // A stage without drops goes on at once. Otherwise `then` may run later, so what is passed in
    // must hold its own values.
    drops_.empty() ? then() : campaign().fullBags.whenRoom(*this, drops_, std::move(then), FullBags::Some);
}

void StagePanel::fight(int grade) {
    const Campaign::Stage stage = stageOf(row_);
    // Tries are checked before stamina and bags, so the player is not asked to make room for a
    // fight he has no try for.
    if (stage.tries <= 0) return askForTries();
    const Value battle = Value::object({{"levelData", row_},
                                        {"grade", grade},
                                        {"star", stage.stars},
                                        {"needPower", row_["power"]},
                                        {"isPassed", grade <= stage.stars}});
    // The battle's argument is captured by value and the panel not at all, so the change of scene
    // does not depend on the panel.
    whenReady(1, [battle] { navigator().changeState(GAME_STATE::STATE_NORMAL_BATTLE, battle); });
}

void StagePanel::sweep(int grade) {
    if (!mayOpen(OPENCHECK_TYPE::ShilianZhan_FuBen)) return;
    if (restOf(row_) > 0) return skipRest(grade);
    // The number of fights is fixed before sending. Once `swept` has been booked, `sweepsOf` could
    // give another number, and the request, the stamina and the booking have to agree.
    const int id = options_.stage, times = sweepsOf(row_), cost = times * row_["power"].toInt();
    const auto keep = [=](const Value& reply) {
        campaign().swept(id, grade, times);
        player().set({.level = reply["4"], .exp = reply["5"]});
        Price{Currency::Stamina, cost}.take();
        List<Reward> gains;
        // The reply holds the rewards fight by fight; they are put into one list and booked
        // together.
        for (const Value& fight : reply["2"])
            for (const Reward& gain : rewardsFrom(fight)) gains.push_back(gain);
        won(gains);
    };
    const auto then = [=, this](const Value& reply) {
        // The opener is told before `close`, while the panel that owns `options_` is still there.
        open<SweepResult>({.stage = id, .reply = reply, .done = [this] {
                               tell(options_.changed);
                               close();
                           }});
        celebrateLevel(*this);
    };
    const auto failed = [this](const Refusal&) {
        heart().askForPlayer();
        renew();
    };
    whenReady(times, [=, this] {
        campaign().fullBags.send(
            *this, request::fightStageAgain,
            {{"id", std::to_string(id)}, {"type", std::to_string(grade)}, {"n", std::to_string(times)}},
            {.keep = keep, .then = then, .failed = failed});
    });
}

// Which is paid for to go on at once.
void StagePanel::skipRest(int grade) {
    const int field = row_["field"].toInt();
    // The rest has to be over in the campaign before `then` calls `sweep`, or that would lead
    // straight back to this offer.
    const auto keep = [field](const Value&) { campaign().rest(field, 0); };
    const auto then = [this, grade](const Value&) {
        show();
        sweep(grade);
    };
    const auto failed = [this](const Refusal&) {
        heart().askForPlayer();
        renew();
        hasStamina(sweepsOf(row_));
    };
    const auto pay = [=, this] {
        send(request::skipRest, {{"id", options_.stage}, {"t", RestOfStages}},
             {.keep = keep, .then = then, .failed = failed});
    };
    offer(*this, {.text = tr("@SkipRest"),
                  .cost = fieldOf(row_).restCost,
                  .needs = Needs::nothing(),
                  .buy = pay,
                  .until = fieldOf(row_).restedAt});
}

// The server takes a token, if there is one, or else gold.
void StagePanel::askForTries() {
    const auto offer = [this](const Value& price) {
        // `spend` is the price in gold and `num` the tokens owned. With a cost of 50 and 2 tokens
        // the offer's price is 0, so a player with a token needs no gold.
        const long long cost = price["spend"].toLong(), tokens = price["num"].toLong();
        const auto buy = [this](int) {
            // A token may have been spent, so the items held here can no longer be relied on.
            const auto keep = [](const Value&) { player().outdate(ITEM_TYPE::daoju); };
            const Answer answer{
                .keep = keep, .then = [this](const Value&) { renew(); }, .failed = [this](const Refusal&) { renew(); }};
            return Question{request::buyStageTries, {{"id", options_.stage}}, answer};
        };
        sellTries(*this, {.name = row_["name"].toString(),
                          .text = {tr("@Cost") + " ",
                                   Piece::image("coin/gold"),
                                   {tr("@Gold", cost), palette("gold")},
                                   " " + tr("@orConsume") + " 1" + tr("@GuildShopItemUnit") + " ",
                                   {Thing::item(resetToken).name(), palette("good")},
                                   fmt::format("\n{}{}{}）\n", tr("@CurrentOwn"), tokens, tr("@GuildShopItemUnit")),
                                   tr("@CurrentStageResetTime")},
                          .price = {.first = tokens > 0 ? 0 : cost},
                          .needs = Needs::nothing(),
                          .buy = buy});
    };
    send(request::stageTriesPrice, {{"id", options_.stage}},
         {.then = offer, .failed = [this](const Refusal&) { renew(); }});
}
