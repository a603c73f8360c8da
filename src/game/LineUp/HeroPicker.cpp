/*
 * Lets the player put together a squad for one of several battle modes, whose differences lie in a
 * table of rules. The constructor thins out the candidates, builds the first squad in `begin()`
 * and fills the screen; after that `join()` and `takeOut()` change `squad_` and redraw.
 * `stateOf()` judges a candidate, and both the list and `refusal()` rest on it. The squad names
 * heroes by object, so each of them must stay among `options_.heroes`. It ends in `start()`, which
 * hands it to the opener, or in `save()`, which sends it to the server.
 */
#include "game/LineUp/HeroPicker.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "game/Core/HeroHead.h"
#include "game/LineUp/PlacesBox.h"
#include "game/Player/Supporters.h"
#include "net/requests/Campaign.h"
#include "net/requests/Contest.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

using enum FormSettingType;

// What differs between the modes.
struct Rules {
    FormSettingType mode;
    bool wounds = false;      // last, so that the dead cannot come
    bool supporters = false;  // may fight, too,
    bool doubles = false;     // and so may others of their kind
    bool once = false;        // who has fought cannot come again
    int hint = 14;            // in the table of hints
    // Names the table in which the dungeon's row is looked up; without one the row stays null.
    const char* dungeons = nullptr;
};
constexpr Rules allRules[] = {
    {.mode = HuaShanType, .wounds = true, .supporters = true},
    {.mode = KuaFuZhanType},
    {.mode = BangPaiZhanType, .wounds = true, .supporters = true, .doubles = true, .once = true},
    {.mode = BangPaiFuBenType, .supporters = true, .doubles = true, .once = true, .hint = 12},
    {.mode = HuoDongFuBenType, .dungeons = "data_huodongfuben_huodongfuben"},
    {.mode = ZhenShenFuBenType, .dungeons = "data_zhenshenfuben_zhenshenfuben"},
};

// The result of the search is used unchecked, so each mode that opens this scene needs an entry in
// `allRules`.
const Rules& rulesOf(FormSettingType mode) {
    return *std::ranges::find(allRules, mode, &Rules::mode);
}

constexpr double betweenLooks = 10;                           // at who is rested
constexpr int leadMissing = 2900088, nobodyChosen = 2900097;  // errors

// Life is passed on only where wounds count; otherwise the head gets none.
HeroHead::Look lookOf(const Candidate& hero, bool wounds) {
    return {.card = hero.id, .cls = hero.cls, .level = hero.level, .life = wounds ? hero.life : std::nullopt};
}

// The head in this place, which the layout leaves free.
HeroHead& headOn(Node& place, const HeroHead::Look& look) {
    // A head from an earlier call is reused, so that repeated refreshes do not pile up heads in
    // one place.
    for (const auto& child : place.children())
        if (auto* head = dynamic_cast<HeroHead*>(child.get())) return head->show(look), *head;
    return place.add(std::make_unique<HeroHead>(look), {.from = Point{0.5f, 0.5f}});
}

}  // namespace

HeroPicker::HeroPicker(Options options)
    : BaseScene({.content = "lineup/picker", .bottom = "lineup/picker_bar"}), options_(std::move(options)) {
    const Rules& rules = rulesOf(options_.mode);
    const Value dungeon = rules.dungeons ? table(rules.dungeons).find(options_.dungeon) : Value();
    if (options_.mode == ZhenShenFuBenType) wanted_ = dungeon["cardId"].toInt();
    // The dungeon's own recommendation comes first, then the opener's hint, and if that leaves
    // nothing, the mode's row in the table of hints.
    std::string hint = dungeon["recommend"].toString(options_.hint);
    if (hint.empty()) hint = table("data_ui_ui").find(rules.hint)["content"].toString();
    ui.text("hintLabel", hint);

    // Must come before `begin()`, so that the first squad is drawn from the thinned list.
    if (!rules.doubles) leaveOutSupporters();
    begin();

    // The two buttons exclude each other: this mode stores a squad on the server, the others hand
    // it to the opener.
    const bool saves = options_.mode == HuoDongFuBenType;
    ui.show("startBtn", !saves);
    ui.show("saveFormBtn", saves);
    if (!options_.start.empty()) ui.text("startBtn", options_.start);
    onTap("returnBtn", [this] { back(); }, {.sound = sfx::close});
    onTap("setFormBtn", [this] { arrange(); });
    onTap("startBtn", [this] { start(); });
    onTap("saveFormBtn", [this] {
        if (squad_.empty()) return toast(errorText(nobodyChosen));
        open<Ask>({.text = tr("@IsSaveUp"), .yes = [this] { save(); }});
    });
    // The places count from 1, the squad from 0.
    ui.each("pick", 1, squadSize, [this](Node& place, int number) {
        onTap(place, [this, number] { takeOut(number - 1); }, {.sound = sfx::none});
    });

    list_.open(ui["listView"], {.rows =
                                    [this] {
                                        List<Candidate> shown = options_.heroes;
                                        // Group 0 shows everyone. Only the copy is thinned out,
                                        // because the squad is looked up in the full list,
                                        // whichever tab is open.
                                        std::erase_if(shown, [this](const Candidate& hero) {
                                            return group_ && hero.row()["job"].toInt() != group_;
                                        });
                                        return shown;
                                    },
                                .layout = "lineup/picker_hero",
                                .bind =
                                    [this](Ui& row, const Candidate& hero) {
                                        HeroHead::Look look = lookOf(hero, rulesOf(options_.mode).wounds);
                                        look.state = stateOf(hero);
                                        headOn(row["head"], look);
                                        row.show("wantedSprite", wanted_ == hero.id);
                                    },
                                .tap = [this](const Candidate& hero) { join(hero); },
                                .empty = tr("@NothingHere"),
                                .columns = 5,
                                .gap = 4});
    tabs({"tab1", "tab2", "tab3", "tab4"}, [this](int group) { showGroup(group); });
    refresh();
    if (!options_.again) return;
    const auto risen = [this](const Value& reply) {
        options_.heroes = candidatesFrom(reply);
        // Whoever is missing from the new list must leave the squad before the refresh, which
        // looks up each member and uses the result unchecked.
        std::erase_if(squad_, [this](const Chosen& one) { return !find(one.hero); });
        refresh();
    };
    poll(*this, betweenLooks, {options_.again->request, options_.again->values, {.then = risen}});
}

std::unique_ptr<BaseScene> HeroPicker::again() const {
    auto scene = std::make_unique<HeroPicker>(options_);
    // The constructor has just built a first squad of its own. It is replaced by the current one,
    // and `kept_` comes along so that `leave()` still notices unsaved changes.
    scene->squad_ = squad_;
    scene->kept_ = kept_;
    scene->goTo(spot());
    scene->refresh();
    return scene;
}

// Their list may have got lost so far.
void HeroPicker::onEnter() {
    BaseScene::onEnter();
    // Where doubles are allowed the supporters' list thins out nobody, so it is not asked for
    // here.
    if (rulesOf(options_.mode).doubles || !supporters().outdated()) return;
    sendAll(*this, {supporters().question()}, [this](const auto&) {
        leaveOutSupporters();
        refresh();
    });
}

// Of two of one kind, only the one who supports stays. He may have to keep out, and then tells so.
void HeroPicker::leaveOutSupporters() {
    // A candidate goes if a supporter has the same id but is another object; the supporter himself
    // and kinds without a supporter stay.
    std::erase_if(options_.heroes, [](const Candidate& hero) {
        const Maybe<const Support> place = supporters().of(hero.id);
        return place && place->object != hero.object;
    });
    const bool mayFight = rulesOf(options_.mode).supporters;
    // Comes after the erasing, because the squad is handed over together with the thinned list.
    leaveOutAbsent(squad_, options_.heroes, mayFight ? Supporting::Fights : Supporting::KeepsOut);
}

// Who is chosen at first: as the opener says, as the last time, or as they stand already. Guild dungeons are fought
// with whoever is left, so that all begin anew there. Where the player himself is needed he is there, whatever was
// kept.
void HeroPicker::begin() {
    Squad first = options_.squad.value_or(squadFrom(settings()[options_.memory].toString()));
    // A squad from the opener counts even if it is empty. The cells where heroes stand already are
    // used only if none was given and nothing was remembered.
    if (!options_.squad && first.empty() && options_.mode != BangPaiFuBenType)
        for (const Candidate& hero : options_.heroes)
            if (hero.cell > 0) first.push_back({hero.object, hero.cell});
    for (Chosen one : first) {
        const Maybe<const Candidate> hero = find(one.hero);
        // Each one is judged against the squad built so far, which drops repeated heroes, a second
        // one of a kind and those beyond the limit.
        if (!hero || !refusal(*hero).empty()) continue;
        const bool stands = one.cell >= 1 && one.cell <= squadSize;
        // Cells stay within 1 to `squadSize` and differ from each other. If two remembered heroes
        // both claim cell 3, the second moves to a free one, which exists because `refusal()` has
        // turned him away from a full squad.
        if (!stands || std::ranges::count(squad_, one.cell, &Chosen::cell)) one.cell = freeCell(squad_);
        squad_.push_back(one);
    }
    if (options_.needsLead) addLead(squad_, options_.heroes);
    // Taken after the lead was added, so that his joining does not count as an unsaved change.
    kept_ = squad_;
}

Maybe<const Candidate> HeroPicker::find(const std::string& object) const {
    return options_.heroes.find(object, &Candidate::object);
}

// The order decides: a dead hero is shown as dead even if he is chosen, and a chosen one as chosen
// even if he has fought.
HERO_STATE HeroPicker::stateOf(const Candidate& hero) const {
    const Rules& rules = rulesOf(options_.mode);
    if (rules.wounds && hero.dead()) return HERO_STATE::dead;
    if (std::ranges::count(squad_, hero.object, &Chosen::hero)) return HERO_STATE::selected;
    // The player's own figure may come again where he is needed, even if the mode lets others
    // fight only once.
    const bool always = options_.needsLead && hero.isOwnFigure();
    if (hero.fought && rules.once && !always) return HERO_STATE::hasJoined;
    if (!rules.supporters && supporters().of(hero.id)) return HERO_STATE::zhuzhen;
    return HERO_STATE::unselected;
}

// Why he cannot join; "" if he can.
std::string HeroPicker::refusal(const Candidate& hero) const {
    switch (stateOf(hero)) {
        case HERO_STATE::dead:
            return tr("@HeroDead");
        case HERO_STATE::selected:
        case HERO_STATE::hasJoined:
            return tr("@HeroAlreadyInBattle");
        case HERO_STATE::zhuzhen:
            return tr("@zhuzhen_InBattle");
        case HERO_STATE::unselected:
            break;
    }
    if (int(squad_.size()) >= squadSize) return tr("@MaxBattleMember");
    // Compares ids, since the same object has already been caught as selected. Two of a kind are
    // refused in every mode; `doubles` only concerns those who support.
    const auto isTwin = [&](const Chosen& one) { return find(one.hero)->id == hero.id; };
    return std::ranges::any_of(squad_, isTwin) ? tr("@RefuseSameHero") : "";
}

void HeroPicker::showGroup(int group) {
    // Set before the refresh, because the list's rows are filtered by it.
    group_ = group;
    list_.refresh();
    list_.show(0, false);
}

void HeroPicker::refresh() {
    list_.refresh();
    ui.text("numLabel", fmt::format("{}/{}", squad_.size(), squadSize));
    ui.each("pick", 1, squadSize, [this](Node& place, int number) {
        // Places are filled in the order of choosing, whatever cell a hero has. With three chosen,
        // the first three places show heads and the rest hide theirs.
        const bool taken = number <= int(squad_.size());
        HeroHead& head =
            headOn(place, taken ? lookOf(*find(squad_[std::size_t(number) - 1].hero), false) : HeroHead::Look{});
        head.setScale(0.78f);
        head.setVisible(taken);
    });
}

void HeroPicker::join(const Candidate& hero) {
    if (const std::string why = refusal(hero); !why.empty()) return toast(why);
    // A full squad was refused above, so a free cell is left.
    squad_.push_back({hero.object, freeCell(squad_)});
    refresh();
}

void HeroPicker::takeOut(int place) {
    // A tap on an empty place does nothing.
    if (place >= int(squad_.size())) return;
    if (options_.needsLead && find(squad_[std::size_t(place)].hero)->isOwnFigure())
        return toast(errorText(leadMissing));
    // Those behind move up one place on the screen but keep their cells. After `takeOut(0)` the
    // second hero shows in the first place.
    squad_.erase(squad_.begin() + place);
    refresh();
}

// The server tells how strong they are together.
void HeroPicker::arrange() {
    if (squad_.empty()) return toast(tr("@HintSelectHero"));
    const auto then = [this](const Value& reply) {
        List<PlacesBox::Figure> figures;
        for (const Chosen& one : squad_) {
            const Candidate& hero = *find(one.hero);
            figures.push_back({hero.object, one.cell, hero, hero.level, hero.stars});
        }
        open<PlacesBox>({.figures = figures, .power = reply["zdl"].toLong(), .done = [this](const auto& now) {
                             // The new cells are matched by object and not by position. No refresh
                             // is needed, because the screen shows no cells.
                             for (Chosen& one : squad_)
                                 one.cell = std::ranges::find(now, one.hero, &PlacesBox::Figure::object)->cell;
                         }});
    };
    send(request::lineUpPower, {{"fmt", squadText(squad_)}}, {.then = then});
}

void HeroPicker::start() {
    if (squad_.empty()) return toast(tr("@HintSelectHero"));
    // Any hero with the wanted id will do, whichever object he is.
    const auto isWanted = [this](const Chosen& one) { return find(one.hero)->id == wanted_; };
    if (options_.mode == ZhenShenFuBenType && std::ranges::none_of(squad_, isWanted))
        return toast(tr("@zhenshenerror3"));
    // Remembered under the key that `begin()` reads. A squad given by the opener is left out, so
    // that it does not replace the player's own last choice.
    if (!options_.squad && !options_.memory.empty()) settings().set(options_.memory, squadText(squad_));
    // The scene stays open here; the opener receives it along with the squad and decides what
    // follows.
    if (options_.done) options_.done(*this, squad_);
}

void HeroPicker::save() {
    // The squad is copied when it is sent, so that `kept_` and the opener get what the server
    // received, even if the choice changes before the reply.
    const auto then = [this, squad = squad_](const Value& reply) {
        kept_ = squad;
        if (options_.saved) options_.saved(squad, reply["zhandouLi"].toLong());
        // Comes last, since nothing of this scene may be used once it has been popped.
        stage().pop(*this);
    };
    send(request::saveActivityLineUp,
         {{"aid", options_.dungeon}, {"fmt", squadText(squad_)}, {"sysId", options_.system}}, {.then = then});
}

// Whoever leaves an activity dungeon's line-up behind is asked what becomes of it. Nobody can be sent there alone.
void HeroPicker::leave(const Handler& go) {
    // Leaves without asking in the other modes, when nothing differs from the kept squad, and when
    // nobody is chosen, which could not be saved anyway.
    if (options_.mode != HuoDongFuBenType || squad_ == kept_ || squad_.empty()) return go();
    // Not saving goes on at once, whereas saving closes the scene only when the reply has come.
    open<Ask>({.text = tr("@IsSave") + tr("@IsSaveUp"),
               .answers = {{tr("@DontSave"), go}, {tr("@Save"), [this] { save(); }}},
               .close = Ask::CloseButton::Plain});
}
