#include "game/Hero/TalentView.h"

#include "data/HeroCard.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Utf8.h"
#include "game/Owned/Growth.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/Jumps.h"
#include "ui/Offer.h"
#include "ui/Toast.h"

namespace {

constexpr int resetCost = 50;  // in gold
constexpr float header = 52, gap = 6;

struct Talent {
    Value row, line;  // as it is now, and all its levels
    int level;

    Talent(const Value& hero, int place)
        : row(table("data_talent_talent").find(hero["shenIDAry"][place])),
          line(table("data_shentong_shentong").find(row["shentong"])),
          level(talentLevel(hero, place)) {}

    int levels() const { return int(line["arr_cond"].size()); }
    bool isLast() const { return level >= levels(); }
    int shown() const { return std::max(level, 1); }  // it begins there
    int pointsToRaise() const { return line["arr_point"][shown() - 1].toInt(); }
    int classToRaise() const { return line["arr_cond"][level].toInt(); }
};

float heightFor(const std::string& words) {
    const std::size_t length = utf8::count(words);
    return length > 38 ? 125 : length > 18 ? 96 : 80;
}

void learn(const ObjectId& hero, const Value& ids, const Value& levels, const Value& points) {
    hasGrown(ITEM_TYPE::xiake, hero, {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", points.toInt()}});
}

}  // namespace

Ink talentColor(const Value& line) {
    constexpr const char* colors[] = {"quality6", "quality2", "quality3", "quality5"};
    return palette(colors[std::clamp(line["type"].toInt(), 1, 4) - 1]);
}

TalentView::TalentView(float width, ObjectId hero, bool resets, std::function<void()> changed)
    : Widget({width, 0}), Screen(static_cast<Widget&>(*this)), hero_(std::move(hero)), changed_(std::move(changed)) {
    List<float> heights;
    const Value record = this->hero();
    for (int place = 0; place < int(record["shenIDAry"].size()); ++place)
        heights.push_back(heightFor(Talent(record, place).row["type"].toString()));
    float top = header;
    for (const float each : heights) top += each + gap;
    setSize({width, top});

    load("hero/talents", *this, {width, header}).place({.at = Point{width / 2, top}, .anchor = Point{0.5f, 1}});
    onTap("resetBtn", [this] { reset(); });
    ui.enable("resetBtn", resets);
    showLock(ui["resetBtn"], OPENCHECK_TYPE::ShenTong);
    guide("heroinfo_shentong_num", "stPointLabel");
    top -= header;
    for (int place = 0; place < int(heights.size()); ++place) {
        const float each = heights[std::size_t(place)];
        Ui& row = *rows_.emplace_back(std::make_unique<Ui>());
        add(loadLayout("hero/talent_row", row, {.size = {width, each}}),
            {.at = Point{width / 2, top}, .anchor = Point{0.5f, 1}});
        top -= each + gap;
        onTap(row["upgradeBtn"], [this, place] { raise(place); }, {.guard = 0.5});
    }
    refresh();
    // The lesson is about one that can be raised, if there is any.
    const auto isOpen = [](const std::unique_ptr<Ui>& row) { return row->get<Button>("upgradeBtn").enabled(); };
    const auto open = std::ranges::find_if(rows_, isOpen);
    if (!rows_.empty()) guide("heroinfo_shentong_plus", (**(open == rows_.end() ? rows_.begin() : open))["upgradeBtn"]);
}

Value TalentView::hero() const {
    const Maybe<const Owned> hero = player().heroes().find(hero_);
    return hero ? hero->record : Value();
}

void TalentView::refresh() {
    ui.text("stPointLabel", hero()["shenPt"].toString("0"));
    for (int place = 0; place < int(rows_.size()); ++place) showTalent(place);
}

void TalentView::showTalent(int place) {
    Ui& row = *rows_[std::size_t(place)];
    const Talent talent(hero(), place);
    const int cls = hero()["cls"].toInt();
    const bool isLocked = cls == 0 || (!talent.isLast() && talent.classToRaise() > cls);
    const std::string name = fmt::format("{}({}/{})", talent.row["name"].toString(),
                                         isLocked ? talent.level : talent.shown(), talent.levels());
    row.text("nameItemName", name, cls == 0 ? palette("grey") : talentColor(talent.line));
    row.text("descLabel", talent.row["type"].toString(), palette(cls == 0 ? "grey" : "text"));
    row.enable("upgradeBtn", !isLocked && !talent.isLast());
    const Unlock feature = unlock(OPENCHECK_TYPE::ShenTong);
    row["upgradeBtn"].setGrey(!feature.open);
    if (!feature.open)
        row.text("costLabel", feature.message, palette("grey"));
    else if (isLocked)
        row.text("costLabel", tr("@UpgradeToUnlock", talent.classToRaise()), palette("grey"));
    else if (talent.isLast())
        row.text("costLabel", tr("@SuperSkillLevelMax"), palette("bad"));
    else
        row.text("costLabel",
                 fmt::format("{}{}{}", tr("@CosumeSuperSkillPoint_1"), talent.pointsToRaise(),
                             tr("@CosumeSuperSkillPoint_2")),
                 palette("good"));
}

void TalentView::raise(int place) {
    if (!mayOpen(OPENCHECK_TYPE::ShenTong)) return;
    const Talent talent(hero(), place);
    const List<Gate> gates = {
        {!talent.isLast(), tr("@LevelMax")},
        {talent.level == 0 || hero()["shenPt"].toInt() >= talent.pointsToRaise(), tr("@shenPt")},
    };
    const auto keep = [place, object = hero_](const Value& reply) {
        const Maybe<const Owned> hero = player().heroes().find(object);
        if (!hero) return;
        const auto replaced = [place](const Value& all, const Value& with) {
            List<Value> list(all.begin(), all.end());
            list.resize(std::max(list.size(), std::size_t(place) + 1));
            list[std::size_t(place)] = with;
            return list;
        };
        const Value before = hero->record;  // another talent may have been raised since
        learn(object, replaced(before["shenIDAry"], reply["1"]), replaced(before["shenLvAry"], reply["2"]), reply["3"]);
    };
    const auto then = [this, place](const Value&) {
        refresh();
        celebrate(*this, (*rows_[std::size_t(place)])["upgradeBtn"], "zhuangbeiqianghua", "u_xiakeqianghua");
        changed_();
    };
    grow(*this, gates, request::upgradeTalent, {{"id", hero_}, {"ind", place}},
         {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
}

// Without an answer it may have been done all the same.
void TalentView::ask() {
    fetch(*this, request::heroInfo, {{"cid", hero_}}, [this](const Value& reply) {
        player().heroes().update(reply["1"]);
        refresh();
        changed_();
    });
}

void TalentView::reset() {
    if (!mayOpen(OPENCHECK_TYPE::ShenTong)) return;
    const Value record = hero();
    const int untouched = record["shenPt"].toInt() > 0 ? 1 : 0;  // who has no points may have paid for the first level
    bool wasRaised = false;
    for (int place = 0; place < int(rows_.size()); ++place) wasRaised |= talentLevel(record, place) > untouched;
    if (!wasRaised) return toast(tr("@ResetSuperSkillFail"));
    const auto keep = [object = hero_](const Value& reply) { learn(object, reply["1"], reply["2"], reply["3"]); };
    const auto send = [=, this] {
        grow(*this, {}, request::resetTalents, {{"id", hero_}},
             {.keep = keep,
              .then =
                  [this](const Value&) {
                      refresh();
                      changed_();
                  },
              .doubtful = [this] { ask(); },
              .price = {.first = resetCost}});
    };
    offer(*this, {.text = tr("@ResetSuperSkillConfirm"),
                  .cost = resetCost,
                  .needs = Needs::nothing(),
                  .buy = send,
                  .unjudged = true});
}
