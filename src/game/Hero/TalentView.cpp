#include "game/Hero/TalentView.h"

#include "data/FighterData.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Utf8.h"
#include "game/Owned/Growth.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/GoldOffer.h"
#include "ui/NavigationButtons.h"
#include "ui/Toast.h"

namespace {

constexpr int resetCost = 50;
constexpr float header = 52, gap = 6;

struct Talent {
    // The table rows of the present level and of all levels together.
    Json row, line;
    int level;

    Talent(const Json& hero, int place)
        : row(table("data_talent_talent").find(hero["shenIDAry"][place])),
          line(table("data_shentong_shentong").find(row["shentong"])),
          level(talentLevel(hero, place)) {}

    int levels() const { return int(line["arr_cond"].size()); }
    bool isLast() const { return level >= levels(); }
    // A talent that is not unlocked yet is shown as level 1.
    int shown() const { return std::max(level, 1); }
    int pointsToRaise() const { return line["arr_point"][shown() - 1].toInt(); }
    int classToRaise() const { return line["arr_cond"][level].toInt(); }
};

float heightFor(const std::string& words) {
    const std::size_t length = utf8::characterCount(words);
    return length > 38 ? 125 : length > 18 ? 96 : 80;
}

void learn(const InstanceId& hero, const Json& ids, const Json& levels, const Json& points) {
    applyGrowth(ItemKind::Hero, hero, {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", points.toInt()}});
}

}  // namespace

AdaptiveColor talentColor(const Json& talentRow) {
    constexpr const char* colors[] = {"quality6", "quality2", "quality3", "quality5"};
    return paletteColor(colors[std::clamp(talentRow["type"].toInt(), 1, 4) - 1]);
}

TalentView::TalentView(float width, InstanceId hero, bool resets, std::function<void()> changed)
    : Widget({width, 0}), Screen(static_cast<Widget&>(*this)), hero_(std::move(hero)), onChanged_(std::move(changed)) {
    List<float> heights;
    const Json record = this->hero();
    for (int place = 0; place < int(record["shenIDAry"].size()); ++place)
        heights.push_back(heightFor(Talent(record, place).row["type"].toString()));
    float top = header;
    for (const float each : heights) top += each + gap;
    setSize({width, top});

    addLayout("hero/talents", *this, {width, header})
        .place({.offset = Point{width / 2, top}, .anchor = Point{0.5f, 1}});
    onTap("resetBtn", [this] { confirmReset(); });
    ui.setEnabled("resetBtn", resets);
    showFeatureLock(ui["resetBtn"], Feature::HeroTalents);
    nameForGuide("heroinfo_shentong_num", "stPointLabel");
    top -= header;
    for (int place = 0; place < int(heights.size()); ++place) {
        const float each = heights[std::size_t(place)];
        Ui& row = *rows_.emplace_back(std::make_unique<Ui>());
        addChild(loadLayout("hero/talent_row", row, {.sizeOverride = {width, each}}),
                 {.offset = Point{width / 2, top}, .anchor = Point{0.5f, 1}});
        top -= each + gap;
        onTap(row["upgradeBtn"], [this, place] { raiseTalent(place); }, {.minIntervalSeconds = 0.5});
    }
    refresh();
    // The guide points at a talent that can be raised, if there is one.
    const auto isOpen = [](const std::unique_ptr<Ui>& row) { return row->get<Button>("upgradeBtn").isEnabled(); };
    const auto open = std::ranges::find_if(rows_, isOpen);
    if (!rows_.empty())
        nameForGuide("heroinfo_shentong_plus", (**(open == rows_.end() ? rows_.begin() : open))["upgradeBtn"]);
}

Json TalentView::hero() const {
    const CheckedPointer<const OwnedItem> hero = player().heroes().find(hero_);
    return hero ? hero->record : Json();
}

void TalentView::refresh() {
    ui.setText("stPointLabel", hero()["shenPt"].toString("0"));
    for (int place = 0; place < int(rows_.size()); ++place) showTalent(place);
}

void TalentView::showTalent(int talentIndex) {
    Ui& row = *rows_[std::size_t(talentIndex)];
    const Talent talent(hero(), talentIndex);
    const int cls = hero()["cls"].toInt();
    const bool isLocked = cls == 0 || (!talent.isLast() && talent.classToRaise() > cls);
    const std::string name = fmt::format("{}({}/{})", talent.row["name"].toString(),
                                         isLocked ? talent.level : talent.shown(), talent.levels());
    row.setText("nameItemName", name, cls == 0 ? paletteColor("grey") : talentColor(talent.line));
    row.setText("descLabel", talent.row["type"].toString(), paletteColor(cls == 0 ? "grey" : "text"));
    row.setEnabled("upgradeBtn", !isLocked && !talent.isLast());
    const FeatureAccess feature = accessTo(Feature::HeroTalents);
    row["upgradeBtn"].setGreyscale(!feature.isOpen);
    if (!feature.isOpen)
        row.setText("costLabel", feature.lockedText, paletteColor("grey"));
    else if (isLocked)
        row.setText("costLabel", tr("@UpgradeToUnlock", talent.classToRaise()), paletteColor("grey"));
    else if (talent.isLast())
        row.setText("costLabel", tr("@SuperSkillLevelMax"), paletteColor("bad"));
    else
        row.setText("costLabel",
                    fmt::format("{}{}{}", tr("@CosumeSuperSkillPoint_1"), talent.pointsToRaise(),
                                tr("@CosumeSuperSkillPoint_2")),
                    paletteColor("good"));
}

void TalentView::raiseTalent(int talentIndex) {
    if (!checkAccess(Feature::HeroTalents)) return;
    const Talent talent(hero(), talentIndex);
    const List<Gate> gates = {
        {!talent.isLast(), tr("@LevelMax")},
        {talent.level == 0 || hero()["shenPt"].toInt() >= talent.pointsToRaise(), tr("@shenPt")},
    };
    const auto keep = [talentIndex, object = hero_](const Json& reply) {
        const CheckedPointer<const OwnedItem> hero = player().heroes().find(object);
        if (!hero) return;
        const auto replaced = [talentIndex](const Json& all, const Json& with) {
            List<Json> list(all.begin(), all.end());
            list.resize(std::max(list.size(), std::size_t(talentIndex) + 1));
            list[std::size_t(talentIndex)] = with;
            return list;
        };
        const Json before = hero->record;  // Another talent may have changed meanwhile.
        learn(object, replaced(before["shenIDAry"], reply["1"]), replaced(before["shenLvAry"], reply["2"]), reply["3"]);
    };
    const auto then = [this, talentIndex](const Json&) {
        refresh();
        playCelebration(*this, (*rows_[std::size_t(talentIndex)])["upgradeBtn"], "zhuangbeiqianghua",
                        "u_xiakeqianghua");
        onChanged_();
    };
    takeGrowthStep(*this, gates, request::upgradeTalent, {{"id", hero_}, {"ind", talentIndex}},
                   {.updateModels = keep, .then = then, .onLostReply = [this] { refetchTalents(); }});
}

// The server may have carried out a request whose reply was lost.
void TalentView::refetchTalents() {
    fetchWithRetries(*this, request::heroDetails, {{"cid", hero_}}, [this](const Json& reply) {
        player().heroes().update(reply["1"]);
        refresh();
        onChanged_();
    });
}

void TalentView::confirmReset() {
    if (!checkAccess(Feature::HeroTalents)) return;
    const Json record = hero();
    // Without points left, the player may have spent them on the first level of a talent.
    const int untouched = record["shenPt"].toInt() > 0 ? 1 : 0;
    bool wasRaised = false;
    for (int place = 0; place < int(rows_.size()); ++place) wasRaised |= talentLevel(record, place) > untouched;
    if (!wasRaised) return showToast(tr("@ResetSuperSkillFail"));
    const auto keep = [object = hero_](const Json& reply) { learn(object, reply["1"], reply["2"], reply["3"]); };
    const auto send = [=, this] {
        takeGrowthStep(*this, {}, request::resetTalents, {{"id", hero_}},
                       {.updateModels = keep,
                        .then =
                            [this](const Json&) {
                                refresh();
                                onChanged_();
                            },
                        .onLostReply = [this] { refetchTalents(); },
                        .priceToDeduct = {.basePrice = resetCost}});
    };
    confirmPurchase(*this, {.text = tr("@ResetSuperSkillConfirm"),
                            .goldPrice = resetCost,
                            .requirement = Requirement::none(),
                            .onAccepted = send,
                            .serverDecides = true});
}
