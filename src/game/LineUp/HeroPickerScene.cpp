/*
 * Lets the player put together a squad for one battle mode and hands it to the start handler or to
 * the server. The mode's row in allRules and the options decide which candidates can join and how
 * the squad is filled at first. Taps then go through addHero() and removeHero(), which change
 * squad_ and redraw with refresh(). squad_ holds just instance ids and cells, and the hero data
 * comes from options_.candidates through candidate(). Several methods dereference that lookup, so
 * a member must not outlast his candidate: whoever shortens or replaces the candidates has to
 * clean squad_ before refresh() runs.
 */
#include "game/LineUp/HeroPickerScene.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "game/Core/HeroHeadView.h"
#include "game/LineUp/FormationPopup.h"
#include "game/Player/SupportLineUp.h"
#include "net/requests/Campaign.h"
#include "net/requests/Contest.h"
#include "ui/HelpPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum SquadMode;

// The defaults describe a mode without special rules, so a row in allRules names just what
// differs. Designated initializers must keep the order of these fields, so moving a field here
// means reordering the rows as well.
struct ModeRules {
    SquadMode mode;
    bool hasLastingWounds = false;
    bool allowsSupporters = false;
    bool allowsCardsOfSupporters = false;
    bool heroesFightOnce = false;
    int hintId = 14;
    const char* dungeonTable = nullptr;
};
// A mode needs a row here before the picker can be opened with it, even if it has no special
// rules, because rulesOf() dereferences the search result directly.
constexpr ModeRules allRules[] = {
    {.mode = TowerSquad, .hasLastingWounds = true, .allowsSupporters = true},
    {.mode = CrossContestSquad},
    {.mode = GuildBattleSquad,
     .hasLastingWounds = true,
     .allowsSupporters = true,
     .allowsCardsOfSupporters = true,
     .heroesFightOnce = true},
    {.mode = GuildDungeonSquad,
     .allowsSupporters = true,
     .allowsCardsOfSupporters = true,
     .heroesFightOnce = true,
     .hintId = 12},
    {.mode = ActivityDungeonSquad, .dungeonTable = "data_huodongfuben_huodongfuben"},
    {.mode = TrueBodyDungeonSquad, .dungeonTable = "data_zhenshenfuben_zhenshenfuben"},
};

const ModeRules& rulesOf(SquadMode mode) {
    return *std::ranges::find(allRules, mode, &ModeRules::mode);
}

constexpr double refetchIntervalSeconds = 10;
constexpr int playerFigureRequiredError = 2900088, emptySquadError = 2900097;

// Life and state keep their defaults here. The list rows add them afterwards, while the heads of
// the chosen squad go without.
HeroHeadView::Options headOptionsFor(const Candidate& hero) {
    return {.heroId = hero.id, .rank = hero.rank, .level = hero.level};
}

// Updates the head in this slot, or creates it if the slot is still empty.
HeroHeadView& showHead(Node& slot, const HeroHeadView::Options& options) {
    // Slots are filled again on later refreshes, so an existing head is reused; adding one each
    // time would stack heads on top of each other. The comma expression updates the head first and
    // then yields it as the result.
    for (const auto& child : slot.children())
        if (auto* head = dynamic_cast<HeroHeadView*>(child.get())) return head->update(options), *head;
    return slot.addChild(std::make_unique<HeroHeadView>(options), {.parentAnchor = Point{0.5f, 0.5f}});
}

}  // namespace

// The body reads options_ throughout, because the parameter has already been moved from.
HeroPickerScene::HeroPickerScene(Options options)
    : BaseScene({.contentLayout = "lineup/picker", .bottomLayout = "lineup/picker_bar"}), options_(std::move(options)) {
    const ModeRules& rules = rulesOf(options_.mode);
    // Modes without a dungeon table get an empty value here, which lets the hint below be looked
    // up in the same way for them.
    const Json dungeon = rules.dungeonTable ? table(rules.dungeonTable).find(options_.dungeonId) : Json();
    if (options_.mode == TrueBodyDungeonSquad) requiredCardId_ = dungeon["cardId"].toInt();
    // The recommendation of the dungeon comes first and the override is its fallback. If the
    // result is empty, the usual text of the mode is shown.
    std::string hint = dungeon["recommend"].toString(options_.hintTextOverride);
    if (hint.empty()) hint = ::interfaceText(rules.hintId);
    ui.setText("hintLabel", hint);

    // This has to come before loadInitialSquad(), which accepts just those heroes it finds among
    // the candidates. In the other order, a copy that is about to be erased could still take a
    // place.
    if (!rules.allowsCardsOfSupporters) removeOtherCopiesOfSupporters();
    loadInitialSquad();

    // One of the two buttons is visible: activity dungeons store the squad on the server, and the
    // other modes pass it to onStart.
    const bool savesSquad = options_.mode == ActivityDungeonSquad;
    ui.setVisible("startBtn", !savesSquad);
    ui.setVisible("saveFormBtn", savesSquad);
    if (!options_.startButtonTitleOverride.empty()) ui.setText("startBtn", options_.startButtonTitleOverride);
    onTap("returnBtn", [this] { goBack(); }, {.soundName = sfx::close});
    onTap("setFormBtn", [this] { openFormation(); });
    onTap("startBtn", [this] { startWithSquad(); });
    onTap("saveFormBtn", [this] {
        if (squad_.empty()) return showToast(errorText(emptySquadError));
        open<QuestionPopup>({.text = tr("@IsSaveUp"), .onConfirmed = [this] { sendSquadAndClose(); }});
    });
    // The slots count from 1 and squad_ from 0, so slot 3 removes index 2. Empty slots can be
    // tapped too; removeHero() ignores their index.
    ui.forEach("pick", 1, maxSquadSize, [this](Node& node, int number) {
        onTap(node, [this, number] { removeHero(number - 1); }, {.soundName = sfx::none});
    });

    // The records come from a function, so that refreshing the list picks up new candidates and a
    // changed job filter. It works on a copy, since options_.candidates must keep the filtered-out
    // heroes for the squad and the other tabs.
    list_.attachTo(ui["listView"], {.records =
                                        [this] {
                                            List<Candidate> candidates = options_.candidates;
                                            std::erase_if(candidates, [this](const Candidate& hero) {
                                                // A filter of 0 makes the condition false, so nobody
                                                // is erased. With filter 2, a hero of job 3 goes and
                                                // one of job 2 stays.
                                                return jobFilterOrZero_ &&
                                                       hero.row()["job"].toInt() != jobFilterOrZero_;
                                            });
                                            return candidates;
                                        },
                                    .layout = "lineup/picker_hero",
                                    .fillRow =
                                        [this](Ui& row, const Candidate& hero) {
                                            HeroHeadView::Options headOptions = headOptionsFor(hero);
                                            // Health is shown just where wounds carry over between
                                            // battles; elsewhere the head keeps its default.
                                            if (rulesOf(options_.mode).hasLastingWounds) headOptions.life = hero.health;
                                            headOptions.state = stateOf(hero);
                                            showHead(row["head"], headOptions);
                                            row.setVisible("wantedSprite", requiredCardId_ == hero.id);
                                        },
                                    .onRowTap = [this](const Candidate& hero) { addHero(hero); },
                                    .emptyText = tr("@NothingHere"),
                                    .columnCount = 5,
                                    .gap = 4});
    // The index of a tab is used unchanged as the job number, with 0 for everybody, so the order
    // of the tabs must match the job numbers.
    setUpTabs({"tab1", "tab2", "tab3", "tab4"}, [this](int groupIndex) { filterByJob(groupIndex); });
    refresh();
    if (!options_.candidatePollRequest) return;
    const auto loadCandidates = [this](const Json& reply) {
        // The order matters: the new candidates replace the old ones, then members who are no
        // longer among them leave the squad, and then the screen is drawn. refresh() dereferences
        // the candidate of each member, so it cannot run before the squad is cleaned.
        options_.candidates = candidatesFrom(reply);
        std::erase_if(squad_, [this](const SquadMember& member) { return !candidate(member.heroInstanceId); });
        refresh();
    };
    poll(*this, refetchIntervalSeconds,
         {options_.candidatePollRequest->type, options_.candidatePollRequest->values, {.then = loadCandidates}});
}

// The copy starts from options_, which already contains the latest polled candidates. Its
// constructor loads the initial squad and draws it, so the current squad is put in afterwards and
// drawn once more. savedSquad_ moves along too, or confirmLeaving() would compare with the wrong
// squad.
std::unique_ptr<BaseScene> HeroPickerScene::makeResizedCopy() const {
    auto scene = std::make_unique<HeroPickerScene>(options_);
    scene->squad_ = squad_;
    scene->savedSquad_ = savedSquad_;
    scene->goToLocationInScreen(locationInScreen());
    scene->refresh();
    return scene;
}

// The support line-up decides who can be chosen, and may not have been loaded yet.
void HeroPickerScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    // Modes that allow the cards of supporters do not filter the candidates, so they need not wait
    // for the support line-up. For the others, the filter of the constructor is repeated once the
    // reply is there.
    if (rulesOf(options_.mode).allowsCardsOfSupporters || !supportLineUp().isOutdated()) return;
    sendAll(*this, {supportLineUp().stateRequest()}, [this](const auto&) {
        removeOtherCopiesOfSupporters();
        refresh();
    });
}

// Of several heroes with the same card, only the one who supports stays in the list. If the mode excludes supporters,
// that hero is marked as one and cannot be chosen.
void HeroPickerScene::removeOtherCopiesOfSupporters() {
    // A card without a support slot gives a null slot and stays. If card 7 supports as instance
    // "a", a candidate "b" of card 7 is erased and "a" is kept.
    std::erase_if(options_.candidates, [](const Candidate& hero) {
        const CheckedPointer<const SupportSlot> slot = supportLineUp().slotOfHero(hero.id);
        return slot && slot->heroInstanceId != hero.instanceId;
    });
    const bool allowsSupporters = rulesOf(options_.mode).allowsSupporters;
    // squad_ is passed along because one of its members may have just lost his candidate. The
    // supporter rule matches the one that stateOf() applies.
    removeUnavailable(squad_, options_.candidates, allowsSupporters ? SupporterRule::Allowed : SupporterRule::Excluded);
}

// Starts with the squad of the options, else with the last one from the settings, else with the heroes who already have
// a cell. Guild dungeons skip the last step, because every battle there needs other heroes.
void HeroPickerScene::loadInitialSquad() {
    // An initial squad in the options counts even if it is empty: it keeps out both the squad from
    // the settings and the default cells below.
    Squad initialSquad =
        options_.initialSquad.value_or(squadFromText(settings()[options_.savedSquadSettingsKey].toString()));
    if (!options_.initialSquad && initialSquad.empty() && options_.mode != GuildDungeonSquad)
        for (const Candidate& hero : options_.candidates)
            if (hero.cellInDefaultSquad > 0) initialSquad.push_back({hero.instanceId, hero.cellInDefaultSquad});
    // Members are checked one by one against the squad built so far, since obstacleText() reads
    // squad_. Of two copies of one card the first wins, and whoever comes after the squad is full
    // is dropped. The loop variable is a copy, so its cell can be corrected.
    for (SquadMember member : initialSquad) {
        const CheckedPointer<const Candidate> hero = candidate(member.heroInstanceId);
        if (!hero || !obstacleText(*hero).empty()) continue;
        const bool hasValidCell = member.cell >= 1 && member.cell <= maxSquadSize;
        // Cells must be in range and unique. If two members both claim cell 2, the first keeps it
        // and the second moves to a free one.
        if (!hasValidCell || std::ranges::count(squad_, member.cell, &SquadMember::cell))
            member.cell = firstFreeCell(squad_);
        squad_.push_back(member);
    }
    if (options_.mustIncludePlayerCharacter) ensurePlayerCharacter(squad_, options_.candidates);
    // This is the state that confirmLeaving() compares with, taken after the corrections above, so
    // that these do not count as changes by the player.
    savedSquad_ = squad_;
}

// The result is null for an unknown id. It points into options_.candidates, so it must not be kept
// across a change of that list.
CheckedPointer<const Candidate> HeroPickerScene::candidate(const std::string& instanceId) const {
    return options_.candidates.find(instanceId, &Candidate::instanceId);
}

// The order of the checks decides which state wins. A chosen hero who turns out dead after a poll
// is shown as dead, and a chosen one is shown as selected even if he has already fought.
HeroSelectionState HeroPickerScene::stateOf(const Candidate& hero) const {
    const ModeRules& rules = rulesOf(options_.mode);
    if (rules.hasLastingWounds && hero.isDead()) return HeroSelectionState::Dead;
    if (std::ranges::count(squad_, hero.instanceId, &SquadMember::heroInstanceId)) return HeroSelectionState::Selected;
    // Where the player's character must take part, it is exempt from fighting once; otherwise no
    // squad could meet both rules after its first battle.
    const bool canAlwaysFight = options_.mustIncludePlayerCharacter && hero.isAnyPlayersCharacter();
    if (hero.hasFought && rules.heroesFightOnce && !canAlwaysFight) return HeroSelectionState::AlreadyFought;
    if (!rules.allowsSupporters && supportLineUp().slotOfHero(hero.id)) return HeroSelectionState::Supporting;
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
    // Just unselected heroes get this far. A full squad is reported before a duplicate card.
    if (int(squad_.size()) >= maxSquadSize) return tr("@MaxBattleMember");
    // Twins are different instances of one card: with instance "a" of card 7 in the squad,
    // instance "b" of card 7 is refused. The state check above does not catch them, as it compares
    // instance ids.
    const auto isTwin = [&](const SquadMember& member) { return candidate(member.heroInstanceId)->id == hero.id; };
    return std::ranges::any_of(squad_, isTwin) ? tr("@RefuseSameHero") : "";
}

void HeroPickerScene::filterByJob(int jobOrZeroForAll) {
    jobFilterOrZero_ = jobOrZeroForAll;
    list_.refresh();
    list_.scrollToRow(0, ScrollMotion::Instant);
}

void HeroPickerScene::refresh() {
    list_.refresh();
    ui.setText("numLabel", fmt::format("{}/{}", squad_.size(), maxSquadSize));
    // Members fill the slots in squad order, regardless of their cells. With two members, slots 1
    // and 2 show them, and the later slots get a head with empty options, which clears what was
    // there before.
    ui.forEach("pick", 1, maxSquadSize, [this](Node& node, int number) {
        const bool isTaken = number <= int(squad_.size());
        HeroHeadView& head =
            showHead(node, isTaken ? headOptionsFor(*candidate(squad_[std::size_t(number) - 1].heroInstanceId))
                                   : HeroHeadView::Options{});
        head.setScale(0.78f);
    });
}

// An empty obstacle also means that the squad is not full, so there is a free cell to give.
// Tapping a chosen hero does not remove him but shows why he cannot join again.
void HeroPickerScene::addHero(const Candidate& hero) {
    if (const std::string obstacle = obstacleText(hero); !obstacle.empty()) return showToast(obstacle);
    squad_.push_back({hero.instanceId, firstFreeCell(squad_)});
    refresh();
}

void HeroPickerScene::removeHero(int squadIndex) {
    if (squadIndex >= int(squad_.size())) return;
    if (options_.mustIncludePlayerCharacter &&
        candidate(squad_[std::size_t(squadIndex)].heroInstanceId)->isAnyPlayersCharacter())
        return showToast(errorText(playerFigureRequiredError));
    // Later members move up one slot on the screen but keep their cells in the formation.
    squad_.erase(squad_.begin() + squadIndex);
    refresh();
}

// The server calculates the power of the squad.
void HeroPickerScene::openFormation() {
    if (squad_.empty()) return showToast(tr("@HintSelectHero"));
    const auto then = [this](const Json& reply) {
        List<FormationPopup::PlacedHero> placedHeroes;
        for (const SquadMember& member : squad_) {
            const Candidate& hero = *candidate(member.heroInstanceId);
            placedHeroes.push_back({hero.instanceId, member.cell, hero, hero.level, hero.stars});
        }
        open<FormationPopup>({.placedHeroes = placedHeroes,
                              .lineUpPower = reply["zdl"].toLong(),
                              .onClosedAfterChange = [this](const auto& movedHeroes) {
                                  // The new cells are matched by instance id, so the order of the
                                  // squad does not change. The popup must return every member,
                                  // because the search result is dereferenced. No redraw is
                                  // needed, as the picker does not show cells.
                                  for (SquadMember& member : squad_)
                                      member.cell = std::ranges::find(movedHeroes, member.heroInstanceId,
                                                                      &FormationPopup::PlacedHero::instanceId)
                                                        ->cell;
                              }});
    };
    send(request::lineUpPower, {{"fmt", squadToText(squad_)}}, {.then = then});
}

void HeroPickerScene::startWithSquad() {
    if (squad_.empty()) return showToast(tr("@HintSelectHero"));
    const auto isRequiredHero = [this](const SquadMember& member) {
        return candidate(member.heroInstanceId)->id == requiredCardId_;
    };
    // The card is compared, not the instance, so any copy of the required hero will do.
    if (options_.mode == TrueBodyDungeonSquad && std::ranges::none_of(squad_, isRequiredHero))
        return showToast(tr("@zhenshenerror3"));
    // A squad given by the caller is not remembered. The squad is written before onStart runs,
    // because that handler may pop this scene and nothing may touch it afterwards.
    if (!options_.initialSquad && !options_.savedSquadSettingsKey.empty())
        settings().set(options_.savedSquadSettingsKey, squadToText(squad_));
    if (options_.onStart) options_.onStart(*this, squad_);
}

void HeroPickerScene::sendSquadAndClose() {
    // The squad is captured as it was sent. If the player changes squad_ before the reply comes,
    // savedSquad_ still matches what the server was given. Popping comes last, because it destroys
    // this scene.
    const auto then = [this, squad = squad_](const Json& reply) {
        savedSquad_ = squad;
        if (options_.onActivityDungeonSquadSaved)
            options_.onActivityDungeonSquadSaved(squad, reply["zhandouLi"].toLong());
        scenes().pop(*this);
    };
    // Just activity dungeons get here: the save button is hidden in other modes, and
    // confirmLeaving() lets those go early. So the table name is set.
    const Json dungeon = table(rulesOf(options_.mode).dungeonTable).find(options_.dungeonId);
    send(request::saveActivityDungeonLineUp,
         {{"aid", options_.dungeonId}, {"fmt", squadToText(squad_)}, {"sysId", dungeon["sys_id"]}}, {.then = then});
}

// Offers to save the changed line-up of an activity dungeon. An empty one cannot be saved.
void HeroPickerScene::confirmLeaving(const Handler& leave) {
    // Saving does not call `leave`; sendSquadAndClose() pops the scene itself once the reply is
    // there.
    if (options_.mode != ActivityDungeonSquad || squad_ == savedSquad_ || squad_.empty()) return leave();
    open<QuestionPopup>({.text = tr("@IsSave") + tr("@IsSaveUp"),
                         .answers = {{tr("@DontSave"), leave}, {tr("@Save"), [this] { sendSquadAndClose(); }}},
                         .closeButton = QuestionPopup::CloseButton::OnlyCloses});
}
