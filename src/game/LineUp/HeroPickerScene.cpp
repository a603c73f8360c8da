#include "game/LineUp/HeroPickerScene.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "game/Core/HeroHeadView.h"
#include "game/LineUp/FormationPopup.h"
#include "game/Player/SupportLineUp.h"
#include "net/requests/Campaign.h"
#include "net/requests/Contest.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum SquadMode;

struct Rules {
    SquadMode mode;
    bool wounds = false;
    bool supporters = false;
    bool doubles = false;
    bool once = false;
    int hint = 14;
    const char* dungeons = nullptr;
};
constexpr Rules allRules[] = {
    {.mode = TowerSquad, .wounds = true, .supporters = true},
    {.mode = CrossContestSquad},
    {.mode = GuildBattleSquad, .wounds = true, .supporters = true, .doubles = true, .once = true},
    {.mode = GuildDungeonSquad, .supporters = true, .doubles = true, .once = true, .hint = 12},
    {.mode = ActivityDungeonSquad, .dungeons = "data_huodongfuben_huodongfuben"},
    {.mode = TrueBodyDungeonSquad, .dungeons = "data_zhenshenfuben_zhenshenfuben"},
};

const Rules& rulesOf(SquadMode mode) {
    return *std::ranges::find(allRules, mode, &Rules::mode);
}

constexpr double betweenLooks = 10;
constexpr int leadMissing = 2900088, nobodyChosen = 2900097;

HeroHeadView::Options lookOf(const Candidate& hero, bool wounds) {
    return {.cardId = hero.id, .rank = hero.rank, .level = hero.level, .life = wounds ? hero.health : std::nullopt};
}

// Updates the head in this slot, or creates it if the slot is still empty.
HeroHeadView& headOn(Node& place, const HeroHeadView::Options& look) {
    for (const auto& child : place.children())
        if (auto* head = dynamic_cast<HeroHeadView*>(child.get())) return head->update(look), *head;
    return place.addChild(std::make_unique<HeroHeadView>(look), {.parentShare = Point{0.5f, 0.5f}});
}

}  // namespace

HeroPickerScene::HeroPickerScene(Options options)
    : BaseScene({.contentLayout = "lineup/picker", .bottomLayout = "lineup/picker_bar"}), options_(std::move(options)) {
    const Rules& rules = rulesOf(options_.mode);
    const Json dungeon = rules.dungeons ? table(rules.dungeons).find(options_.dungeonId) : Json();
    if (options_.mode == TrueBodyDungeonSquad) requiredHeroId_ = dungeon["cardId"].toInt();
    std::string hint = dungeon["recommend"].toString(options_.hintText);
    if (hint.empty()) hint = table("data_ui_ui").find(rules.hint)["content"].toString();
    ui.setText("hintLabel", hint);

    if (!rules.doubles) removeSupporters();
    openWithSavedSquad();

    const bool saves = options_.mode == ActivityDungeonSquad;
    ui.setVisible("startBtn", !saves);
    ui.setVisible("saveFormBtn", saves);
    if (!options_.startTitle.empty()) ui.setText("startBtn", options_.startTitle);
    onTap("returnBtn", [this] { goBack(); }, {.soundName = sfx::close});
    onTap("setFormBtn", [this] { openFormation(); });
    onTap("startBtn", [this] { confirmStart(); });
    onTap("saveFormBtn", [this] {
        if (squad_.empty()) return showToast(errorText(nobodyChosen));
        open<QuestionPopup>({.text = tr("@IsSaveUp"), .onConfirmed = [this] { saveSquad(); }});
    });
    ui.forEach("pick", 1, maxSquadSize, [this](Node& place, int number) {
        onTap(place, [this, number] { removeHero(number - 1); }, {.soundName = sfx::none});
    });

    list_.attachTo(ui["listView"], {.records =
                                        [this] {
                                            List<Candidate> shown = options_.candidates;
                                            std::erase_if(shown, [this](const Candidate& hero) {
                                                return groupIndex_ && hero.row()["job"].toInt() != groupIndex_;
                                            });
                                            return shown;
                                        },
                                    .layout = "lineup/picker_hero",
                                    .fillRow =
                                        [this](Ui& row, const Candidate& hero) {
                                            HeroHeadView::Options look = lookOf(hero, rulesOf(options_.mode).wounds);
                                            look.state = stateOf(hero);
                                            headOn(row["head"], look);
                                            row.setVisible("wantedSprite", requiredHeroId_ == hero.id);
                                        },
                                    .onRowTap = [this](const Candidate& hero) { addHero(hero); },
                                    .emptyText = tr("@NothingHere"),
                                    .columnCount = 5,
                                    .gap = 4});
    tabs({"tab1", "tab2", "tab3", "tab4"}, [this](int group) { showGroup(group); });
    refresh();
    if (!options_.refetchRequest) return;
    const auto risen = [this](const Json& reply) {
        options_.candidates = candidatesFrom(reply);
        std::erase_if(squad_, [this](const SquadMember& one) { return !candidate(one.heroInstanceId); });
        refresh();
    };
    poll(*this, betweenLooks, {options_.refetchRequest->type, options_.refetchRequest->values, {.then = risen}});
}

std::unique_ptr<BaseScene> HeroPickerScene::makeResizedCopy() const {
    auto scene = std::make_unique<HeroPickerScene>(options_);
    scene->squad_ = squad_;
    scene->savedSquad_ = savedSquad_;
    scene->goToLocation(location());
    scene->refresh();
    return scene;
}

// The support line-up decides who can be chosen, and may not have been loaded yet.
void HeroPickerScene::onEnter() {
    BaseScene::onEnter();
    if (rulesOf(options_.mode).doubles || !supportLineUp().isOutdated()) return;
    sendAll(*this, {supportLineUp().stateRequest()}, [this](const auto&) {
        removeSupporters();
        refresh();
    });
}

// Of several heroes with the same card, only the one who supports stays in the list. If the mode excludes supporters,
// that hero is marked as one and cannot be chosen.
void HeroPickerScene::removeSupporters() {
    std::erase_if(options_.candidates, [](const Candidate& hero) {
        const CheckedPointer<const SupportSlot> place = supportLineUp().slotOfHero(hero.id);
        return place && place->heroInstanceId != hero.instanceId;
    });
    const bool mayFight = rulesOf(options_.mode).supporters;
    removeUnavailable(squad_, options_.candidates, mayFight ? SupporterRule::Allowed : SupporterRule::Excluded);
}

// Starts with the squad of the options, else with the last one from the settings, else with the heroes who already have
// a cell. Guild dungeons skip the last step, because every battle there needs other heroes.
void HeroPickerScene::openWithSavedSquad() {
    Squad first = options_.initialSquad.value_or(squadFromText(settings()[options_.settingsKey].toString()));
    if (!options_.initialSquad && first.empty() && options_.mode != GuildDungeonSquad)
        for (const Candidate& hero : options_.candidates)
            if (hero.cell > 0) first.push_back({hero.instanceId, hero.cell});
    for (SquadMember one : first) {
        const CheckedPointer<const Candidate> hero = candidate(one.heroInstanceId);
        if (!hero || !obstacleText(*hero).empty()) continue;
        const bool stands = one.cell >= 1 && one.cell <= maxSquadSize;
        if (!stands || std::ranges::count(squad_, one.cell, &SquadMember::cell)) one.cell = firstFreeCell(squad_);
        squad_.push_back(one);
    }
    if (options_.needsPlayerFigure) addPlayerFigure(squad_, options_.candidates);
    savedSquad_ = squad_;
}

CheckedPointer<const Candidate> HeroPickerScene::candidate(const std::string& instanceId) const {
    return options_.candidates.find(instanceId, &Candidate::instanceId);
}

HeroSelectionState HeroPickerScene::stateOf(const Candidate& hero) const {
    const Rules& rules = rulesOf(options_.mode);
    if (rules.wounds && hero.isDead()) return HeroSelectionState::Dead;
    if (std::ranges::count(squad_, hero.instanceId, &SquadMember::heroInstanceId)) return HeroSelectionState::Selected;
    const bool always = options_.needsPlayerFigure && hero.isPlayerCharacter();
    if (hero.hasFought && rules.once && !always) return HeroSelectionState::AlreadyFought;
    if (!rules.supporters && supportLineUp().slotOfHero(hero.id)) return HeroSelectionState::Supporting;
    return HeroSelectionState::Unselected;
}

// Returns why the hero cannot join the squad, or "".
std::string HeroPickerScene::obstacleText(const Candidate& hero) const {
    switch (stateOf(hero)) {
        case HeroSelectionState::Dead:
            return tr("@HeroDead");
        case HeroSelectionState::Selected:
        case HeroSelectionState::AlreadyFought:
            return tr("@HeroAlreadyInBattle");
        case HeroSelectionState::Supporting:
            return tr("@zhuzhen_InBattle");
        case HeroSelectionState::Unselected:
            break;
    }
    if (int(squad_.size()) >= maxSquadSize) return tr("@MaxBattleMember");
    const auto isTwin = [&](const SquadMember& one) { return candidate(one.heroInstanceId)->id == hero.id; };
    return std::ranges::any_of(squad_, isTwin) ? tr("@RefuseSameHero") : "";
}

void HeroPickerScene::showGroup(int groupIndex) {
    groupIndex_ = groupIndex;
    list_.refresh();
    list_.scrollToRow(0, false);
}

void HeroPickerScene::refresh() {
    list_.refresh();
    ui.setText("numLabel", fmt::format("{}/{}", squad_.size(), maxSquadSize));
    ui.forEach("pick", 1, maxSquadSize, [this](Node& place, int number) {
        const bool taken = number <= int(squad_.size());
        HeroHeadView& head =
            headOn(place, taken ? lookOf(*candidate(squad_[std::size_t(number) - 1].heroInstanceId), false)
                                : HeroHeadView::Options{});
        head.setScale(0.78f);
        head.setVisible(taken);
    });
}

void HeroPickerScene::addHero(const Candidate& hero) {
    if (const std::string why = obstacleText(hero); !why.empty()) return showToast(why);
    squad_.push_back({hero.instanceId, firstFreeCell(squad_)});
    refresh();
}

void HeroPickerScene::removeHero(int squadIndex) {
    if (squadIndex >= int(squad_.size())) return;
    if (options_.needsPlayerFigure && candidate(squad_[std::size_t(squadIndex)].heroInstanceId)->isPlayerCharacter())
        return showToast(errorText(leadMissing));
    squad_.erase(squad_.begin() + squadIndex);
    refresh();
}

// The server calculates the power of the squad.
void HeroPickerScene::openFormation() {
    if (squad_.empty()) return showToast(tr("@HintSelectHero"));
    const auto then = [this](const Json& reply) {
        List<FormationPopup::Figure> figures;
        for (const SquadMember& one : squad_) {
            const Candidate& hero = *candidate(one.heroInstanceId);
            figures.push_back({hero.instanceId, one.cell, hero, hero.level, hero.stars});
        }
        open<FormationPopup>(
            {.figures = figures, .lineUpPower = reply["zdl"].toLong(), .onClosedAfterChange = [this](const auto& now) {
                 for (SquadMember& one : squad_)
                     one.cell = std::ranges::find(now, one.heroInstanceId, &FormationPopup::Figure::instanceId)->cell;
             }});
    };
    send(request::lineUpPower, {{"fmt", squadToText(squad_)}}, {.then = then});
}

void HeroPickerScene::confirmStart() {
    if (squad_.empty()) return showToast(tr("@HintSelectHero"));
    const auto isWanted = [this](const SquadMember& one) {
        return candidate(one.heroInstanceId)->id == requiredHeroId_;
    };
    if (options_.mode == TrueBodyDungeonSquad && std::ranges::none_of(squad_, isWanted))
        return showToast(tr("@zhenshenerror3"));
    if (!options_.initialSquad && !options_.settingsKey.empty())
        settings().set(options_.settingsKey, squadToText(squad_));
    if (options_.onStart) options_.onStart(*this, squad_);
}

void HeroPickerScene::saveSquad() {
    const auto then = [this, squad = squad_](const Json& reply) {
        savedSquad_ = squad;
        if (options_.onSaved) options_.onSaved(squad, reply["zhandouLi"].toLong());
        scenes().pop(*this);
    };
    send(request::saveActivityDungeonLineUp,
         {{"aid", options_.dungeonId}, {"fmt", squadToText(squad_)}, {"sysId", options_.dungeonKind}}, {.then = then});
}

// Offers to save the changed line-up of an activity dungeon. An empty one cannot be saved.
void HeroPickerScene::confirmLeaving(const Handler& go) {
    if (options_.mode != ActivityDungeonSquad || squad_ == savedSquad_ || squad_.empty()) return go();
    open<QuestionPopup>({.text = tr("@IsSave") + tr("@IsSaveUp"),
                         .answers = {{tr("@DontSave"), go}, {tr("@Save"), [this] { saveSquad(); }}},
                         .closeButton = QuestionPopup::CloseButton::OnlyCloses});
}
