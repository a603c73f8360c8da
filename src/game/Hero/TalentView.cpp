/*
 * Shows a hero's talents as a column of rows below a header with the points left, and sends the
 * requests to raise one talent or reset them all. The view keeps only the hero's id and reads the
 * record from the player's data whenever it needs it. A successful reply therefore first updates
 * that data, then the rows are refreshed, and then the owner is told through the callback. If a
 * reply is lost, the hero is fetched again and the same refresh follows.
 */
#include "game/Hero/TalentView.h"

#include "data/FighterDefinition.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Utf8.h"
#include "game/Owned/Growth.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/FeatureLock.h"
#include "ui/GoldOffer.h"
#include "ui/Toast.h"

namespace {

// Used both for the price in the question and for the gold deducted after a reset, so the two stay
// equal.
constexpr int resetPriceGold = 50;
constexpr float headerHeight = 52, gap = 6;

// A snapshot of one talent, built anew from the hero's record for each use. The row must stay
// declared before the row of levels, because members are initialised in that order and the second
// is looked up through the first.
struct Talent {
    // The table rows of the present level and of all levels together.
    Json row, levelsRow;
    // Level 0 means that the talent is not unlocked yet.
    int level;

    Talent(const Json& hero, int talentIndex)
        : row(table("data_talent_talent").find(hero["shenIDAry"][talentIndex])),
          levelsRow(table("data_shentong_shentong").find(row["shentong"])),
          level(talentLevel(hero, talentIndex)) {}

    int levelCount() const { return int(levelsRow["arr_cond"].listSize()); }
    bool isMaxLevel() const { return level >= levelCount(); }
    // A talent that is not unlocked yet is shown as level 1.
    int shownLevel() const { return std::max(level, 1); }
    // Entry 0 is the price of leaving level 1, so level 3 reads index 2. A level of 0 also reads
    // index 0.
    int pointsToRaise() const { return levelsRow["arr_point"][shownLevel() - 1].toInt(); }
    // The entry at the present level is the rank needed for the next one: at level 2, index 2
    // belongs to level 3. At the highest level the index is past the end of the list.
    int rankToRaise() const { return levelsRow["arr_cond"][level].toInt(); }
};

float heightFor(const std::string& text) {
    // Counts characters and not bytes, since one character can take several bytes in UTF-8. A text
    // of 18 characters gets a height of 80, one of 19 gets 96 and one of 39 gets 125.
    const std::size_t length = utf8::characterCount(text);
    return length > 38 ? 125 : length > 18 ? 96 : 80;
}

void applyTalents(const InstanceId& heroInstanceId, const Json& ids, const Json& levels, const Json& points) {
    applyGrowth(ItemKind::Hero, heroInstanceId,
                {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", points.toInt()}});
}

}  // namespace

AdaptiveColor talentKindColor(const Json& talentLevelsRow) {
    constexpr const char* colors[] = {"quality6", "quality2", "quality3", "quality5"};
    // Kinds outside 1 to 4 take the nearest colour: 0 is treated as 1 and 7 as 4. This keeps the
    // index inside the array.
    return paletteColor(colors[std::clamp(talentLevelsRow["type"].toInt(), 1, 4) - 1]);
}

TalentView::TalentView(float width, InstanceId heroInstanceId, bool canReset, std::function<void()> onChanged)
    : Widget({width, 0}),
      UiController(static_cast<Widget&>(*this)),
      heroInstanceId_(std::move(heroInstanceId)),
      onChanged_(std::move(onChanged)) {
    // The heights are measured before anything is placed, because the rows are positioned
    // downwards from the total height. Rows of 80 and 96 give 52 + 86 + 102 = 240.
    List<float> heights;
    const Json record = heroRecord();
    for (int talentIndex = 0; talentIndex < int(record["shenIDAry"].listSize()); ++talentIndex)
        heights.push_back(heightFor(Talent(record, talentIndex).row["type"].toString()));
    float top = headerHeight;
    for (const float rowHeight : heights) top += rowHeight + gap;
    setSize({width, top});

    addLayout("hero/talents", *this, {width, headerHeight})
        .place({.offset = Point{width / 2, top}, .anchor = Point{0.5f, 1}});
    onTap("resetBtn", [this] { confirmReset(); });
    ui.setEnabled("resetBtn", canReset);
    updateFeatureLock(ui["resetBtn"], Feature::HeroTalents);
    nameForGuide("heroinfo_shentong_num", "stPointLabel");
    top -= headerHeight;
    for (int talentIndex = 0; talentIndex < int(heights.size()); ++talentIndex) {
        const float rowHeight = heights[std::size_t(talentIndex)];
        Ui& row = *rows_.emplace_back(std::make_unique<Ui>());
        addChild(loadLayout("hero/talent_row", row, {.sizeOverride = {width, rowHeight}}),
                 {.offset = Point{width / 2, top}, .anchor = Point{0.5f, 1}});
        top -= rowHeight + gap;
        onTap(row["upgradeBtn"], [this, talentIndex] { raiseTalent(talentIndex); }, {.minIntervalSeconds = 0.5});
    }
    // Must run before the search below, because it decides which buttons are enabled.
    refresh();
    // The guide points at a talent that can be raised, if there is one.
    const auto isOpen = [](const std::unique_ptr<Ui>& row) { return row->get<Button>("upgradeBtn").isEnabled(); };
    const auto open = std::ranges::find_if(rows_, isOpen);
    // Falls back to the first row if no talent can be raised. Without rows there is nothing to
    // name.
    if (!rows_.empty())
        nameForGuide("heroinfo_shentong_plus", (**(open == rows_.end() ? rows_.begin() : open))["upgradeBtn"]);
}

Json TalentView::heroRecord() const {
    const CheckedPointer<const OwnedItem> hero = player().heroes().find(heroInstanceId_);
    // If the hero is no longer found, callers get an empty record instead of a null pointer.
    return hero ? hero->record : Json();
}

void TalentView::refresh() {
    ui.setText("stPointLabel", heroRecord()["shenPt"].toString("0"));
    for (int talentIndex = 0; talentIndex < int(rows_.size()); ++talentIndex) refreshTalentRow(talentIndex);
}

void TalentView::refreshTalentRow(int talentIndex) {
    Ui& row = *rows_[std::size_t(talentIndex)];
    const Talent talent(heroRecord(), talentIndex);
    const int rank = heroRecord()["cls"].toInt();
    // Rank 0 locks every talent. Otherwise the next level must not need a higher rank: if it needs
    // 5, a hero of rank 4 is locked out and one of rank 5 is not. The test for the highest level
    // comes first so that no rank is read past the list.
    const bool isLocked = rank == 0 || (!talent.isMaxLevel() && talent.rankToRaise() > rank);
    // A talent at level 0 out of 5 reads 0/5 while it is locked and 1/5 once the rank suffices.
    const std::string name = fmt::format("{}({}/{})", talent.row["name"].toString(),
                                         isLocked ? talent.level : talent.shownLevel(), talent.levelCount());
    row.setText("nameItemName", name, rank == 0 ? paletteColor("grey") : talentKindColor(talent.levelsRow));
    row.setText("descLabel", talent.row["type"].toString(), paletteColor(rank == 0 ? "grey" : "text"));
    row.setEnabled("upgradeBtn", !isLocked && !talent.isMaxLevel());
    const FeatureAccess feature = accessTo(Feature::HeroTalents);
    // A closed feature only greys the button and does not disable it, so a tap can still reach the
    // access check in raiseTalent.
    row["upgradeBtn"].setGreyscale(!feature.isOpen);
    // Only the first reason that applies is shown: closed feature, missing rank, highest level,
    // and last the price in points.
    if (!feature.isOpen)
        row.setText("costLabel", feature.lockedText, paletteColor("grey"));
    else if (isLocked)
        row.setText("costLabel", tr("@UpgradeToUnlock", talent.rankToRaise()), paletteColor("grey"));
    else if (talent.isMaxLevel())
        row.setText("costLabel", tr("@SuperSkillLevelMax"), paletteColor("bad"));
    else
        row.setText("costLabel",
                    fmt::format("{}{}{}", tr("@CosumeSuperSkillPoint_1"), talent.pointsToRaise(),
                                tr("@CosumeSuperSkillPoint_2")),
                    paletteColor("good"));
}

void TalentView::raiseTalent(int talentIndex) {
    if (!checkAccess(Feature::HeroTalents)) return;
    const Talent talent(heroRecord(), talentIndex);
    // A talent at level 0 passes the second condition whatever points are left.
    const List<Condition> conditions = {
        {!talent.isMaxLevel(), tr("@LevelMax")},
        {talent.level == 0 || heroRecord()["shenPt"].toInt() >= talent.pointsToRaise(), tr("@shenPt")},
    };
    // Captures the id and not the view, so it changes only the player's data. The rows are left to
    // the next callback.
    const auto updateModels = [talentIndex, heroInstanceId = heroInstanceId_](const Json& reply) {
        const CheckedPointer<const OwnedItem> hero = player().heroes().find(heroInstanceId);
        if (!hero) return;
        // Copies the list with one entry exchanged. A list that is too short is extended first:
        // for index 2, a list of one entry grows to three.
        const auto replaced = [talentIndex](const Json& all, const Json& value) {
            List<Json> list(all.begin(), all.end());
            list.resize(std::max(list.size(), std::size_t(talentIndex) + 1));
            list[std::size_t(talentIndex)] = value;
            return list;
        };
        const Json currentRecord = hero->record;  // Another talent may have changed meanwhile.
        // Here the reply holds one id and one level, which are merged into the lists. The points
        // are the new total.
        applyTalents(heroInstanceId, replaced(currentRecord["shenIDAry"], reply["1"]),
                     replaced(currentRecord["shenLvAry"], reply["2"]), reply["3"]);
    };
    const auto then = [this, talentIndex](const Json&) {
        refresh();
        playBlockingCelebration(*this, (*rows_[std::size_t(talentIndex)])["upgradeBtn"], "zhuangbeiqianghua",
                                "u_xiakeqianghua");
        onChanged_();
    };
    confirmLargeCostAndSend(*this, conditions, request::upgradeTalent, {{"id", heroInstanceId_}, {"ind", talentIndex}},
                            {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetchTalents(); }});
}

// The server may have carried out a request whose reply was lost.
void TalentView::refetchTalents() {
    fetchUntilSuccessful(*this, request::heroDetails, {{"cid", heroInstanceId_}}, [this](const Json& reply) {
        // The data must be updated before the refresh, which reads it again.
        player().heroes().addOrUpdate(reply["1"]);
        refresh();
        onChanged_();
    });
}

void TalentView::confirmReset() {
    if (!checkAccess(Feature::HeroTalents)) return;
    const Json record = heroRecord();
    // Without points left, the player may have spent them on the first level of a talent.
    const int unraisedLevel = record["shenPt"].toInt() > 0 ? 1 : 0;
    bool wasRaised = false;
    for (int talentIndex = 0; talentIndex < int(rows_.size()); ++talentIndex)
        wasRaised |= talentLevel(record, talentIndex) > unraisedLevel;
    if (!wasRaised) return showToast(tr("@ResetSuperSkillFail"));
    const auto updateModels = [heroInstanceId = heroInstanceId_](const Json& reply) {
        // Unlike the reply to raising a talent, this one holds the complete lists, so nothing is
        // merged.
        applyTalents(heroInstanceId, reply["1"], reply["2"], reply["3"]);
    };
    const auto sendReset = [=, this] {
        confirmLargeCostAndSend(*this, {}, request::resetTalents, {{"id", heroInstanceId_}},
                                {.updateModels = updateModels,
                                 .then =
                                     [this](const Json&) {
                                         refresh();
                                         onChanged_();
                                     },
                                 .onLostReply = [this] { refetchTalents(); },
                                 .priceToDeduct = {.basePrice = resetPriceGold}});
    };
    // The request is sent only from the callback for an accepted offer.
    offerPurchase(*this, {.questionWithoutPrice = tr("@ResetSuperSkillConfirm"),
                          .goldPrice = resetPriceGold,
                          .requirement = Requirement::none(),
                          .onAccepted = sendReset,
                          .onlyServerChecksFunds = true});
}
