/*
 * Shows the dungeons on three pages, for elite dungeons, activities and true bodies, which share
 * one list view. `addDungeonScreens` asks for a page's data before it builds the scene, and `turn`
 * does the same before it changes the page, so `show` can draw from `dungeons()` at once. After
 * that, `renew` asks for the current page again and `refresh` redraws it from the data at hand.
 * The `visit` methods check whether a tapped dungeon can be entered and open its popup or start
 * the choice of heroes.
 */
#include "game/Dungeon/DungeonScene.h"

#include "data/Levels.h"
#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/ActivityBox.h"
#include "game/Dungeon/DungeonBattles.h"
#include "game/Dungeon/DungeonTries.h"
#include "game/Dungeon/EliteBox.h"
#include "game/Dungeon/RichBoxes.h"
#include "game/Owned/OwnedScene.h"
#include "game/Player/Supporters.h"
#include "net/requests/Campaign.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

using enum CHALLENGE_TYPE;

// Sent as `sysId` for a true body. Activities take that value from their table row instead.
constexpr int trueBodySystem = 7;
constexpr int leastLevelForBodies = 60;
constexpr const char* eliteTable = "data_jingyingfuben_jingyingfuben";

// Ties a page to the rule that unlocks it, its badge, its tab in the layout and the text key of
// its name.
struct Sort {
    CHALLENGE_TYPE page;
    OPENCHECK_TYPE rule;
    Badge badge;
    const char *tab, *name;
};
// The order is fixed by the page numbers, which count from 1 while tabs count from 0. The page
// with number n must stand at index n - 1, because the tab handler looks up `sorts[tab]`.
constexpr Sort sorts[] = {
    {JINGYING_VIEW, OPENCHECK_TYPE::JiYing_FuBen, Badge::EliteDungeon, "tab1", "@Elite"},
    {HUODONG_VIEW, OPENCHECK_TYPE::HuoDong_FuBen, Badge::ActivityDungeon, "tab2", "@ActivityDungeons"},
    {ZHENSHEN_VIEW, OPENCHECK_TYPE::ZhenShen_FuBen, Badge::TrueBodyDungeon, "tab3", "@zhenshenfuben"},
};
// A page needs a row in `sorts`, because the result of the search is used without a test for the
// end.
const Sort& sortOf(CHALLENGE_TYPE page) {
    return *std::ranges::find(sorts, page, &Sort::page);
}

// Those that were won, the next one, and the one after it.
List<int> eliteDungeons() {
    // With 5 dungeons cleared, the ids up to 7 are listed: 6 can be fought and 7 is shown locked
    // as a preview.
    List<int> ids;
    for (const Value& row : table(eliteTable).rows())
        if (const int id = row["id"].toInt(); id <= dungeons().cleared() + 2) ids.push_back(id);
    return ids;
}

// Elite dungeons are won in the order of their ids. With 5 cleared, those up to 6 may be fought,
// which includes the ones already won.
bool mayFight(int elite) {
    return elite <= dungeons().cleared() + 1;
}

void showBanner(Ui& row, const std::string& picture, const std::string& name, bool open) {
    row.picture("bannerSprite", picture);
    row["bannerSprite"].setGrey(!open);
    row.text("nameLabel", name);
    row.show("lockSprite", !open);
}

void bindElite(Ui& row, int id) {
    const Value dungeon = table(eliteTable).find(id);
    const bool open = mayFight(id), isNext = id == dungeons().cleared() + 1;
    showBanner(row, fmt::format("ui/ui_jingying_fb/{}.png", dungeon["icon"].toString()), dungeon["name"].toString(),
               open);
    row.picture("bossSprite", bossPicture(dungeon["boss"].toString(), 3));
    row["bossSprite"].setGrey(!open);
    // There are three states: the next dungeon is gold, a won one has the colour for good, and one
    // that cannot be fought yet is grey. The text `@Unlocked` belongs to that last state, and
    // `visitElite` shows it for the same case.
    row.text("stateLabel", open ? isNext ? tr("@NextDungeon") : tr("@Cleared") : tr("@Unlocked"),
             palette(isNext ? "gold"
                     : open ? "good"
                            : "grey"));
    row.show("nextSprite", isNext);
}

void bindActivity(Ui& row, const Dungeons::Activity& activity) {
    const Value dungeon = table("data_huodongfuben_huodongfuben").find(activity.id);
    const bool open = mayFight(activity);
    // Passing true keeps the banner in colour even for a closed activity. It also hides the lock,
    // so the line that sets the lock has to come afterwards.
    showBanner(row, fmt::format("ui/ui_huodong_fb/{}.png", dungeon["icon"].toString()), dungeon["name"].toString(),
               true);
    row.show("lockSprite", !open);
    row.text("daysLabel", dungeon["index"].toString());
    row.text("triesLabel", open ? tr("@ToDayNumber", activity.tries.left) : "");
    row.show("plusBtn", open && dungeon["isbuy"].toInt() == 1);
    const Thing pass = Thing::item(activity.pass);
    // The line about passes needs an open activity that has a pass item; an item id of 0 means
    // that it has none.
    row.text("passLabel",
             open && activity.pass ? tr("@Use") + pass.name() + tr("@ChallengeHave", activity.passes) : "");
}

void bindTrueBody(Ui& tile, const Dungeons::TrueBody& body) {
    const Value dungeon = table("data_zhenshenfuben_zhenshenfuben").find(body.id);
    tile.picture("heroSprite", fmt::format("hero/large/{}.png", dungeon["icon"].toString()));
    Node& hero = tile["heroSprite"];
    const Size room = hero.parent()->size();
    // The picture is centred in its parent and then shifted by the table's offsets, which choose
    // the part that shows. In a parent 200 wide with a `cutX` of 15, the picture stands at x =
    // 115.
    hero.setPosition(
        {room.width / 2 + float(dungeon["cutX"].toInt()), room.height / 2 + float(dungeon["cutY"].toInt())});
    hero.setGrey(!body.isOpen);
    tile.text("nameLabel", dungeon["name"].toString());
    tile.text("powerLabel", dungeon.has("battle_point")
                                ? tr("@SuggestionFighting") + countText(dungeon["battle_point"].toLong())
                                : "");
    tile.show("lockSprite", !body.isOpen);
}

}  // namespace

// Expects the data of `page` to be loaded already, because it ends by showing that page.
DungeonScene::DungeonScene(CHALLENGE_TYPE page)
    : BaseScene({.content = "dungeon/dungeons", .stamina = true}), page_(page) {
    nameTabs(ui, {tr(sorts[0].name), tr(sorts[1].name), tr(sorts[2].name)});
    const bool review = player().inReview();
    ui.show("tab2", !review);
    // The third tab needs three things: no store review, a level of at least 60, and the feature
    // switched on for this player.
    ui.show("tab3", !review && player().level() >= leastLevelForBodies && player().feature("zhenshen"));
    tabs(
        {"tab1", "tab2", "tab3"}, [this](int tab) { return turn(sorts[tab].page); }, int(page) - 1);
    // A page that is still locked gets no badge, so the player is not sent to a tab that refuses
    // to open.
    for (const Sort& one : sorts)
        if (unlock(one.rule).open) showBadges(*this, ui, {{one.tab, {one.badge}, BadgeLook::Number}});
    guide("huodongfuben_tab", "tab2");
    onTap("plusBtn", [this] { buyTries(); });
    on(NoticeKey::MainMenuScene_challenge, [this] { refresh(); });  // some were bought or used in a popup
    show(page);
}

void DungeonScene::onEnter() {
    // The first entry comes right after the data was fetched, so asking again would be wasted.
    // Later entries may follow a battle that used up tries, and they fetch the page anew.
    if (!std::exchange(fresh_, false)) renew();
}

// The page is turned when it is there.
bool DungeonScene::turn(CHALLENGE_TYPE page) {
    // Returns false even when the page may open, so that the tab is not marked at once. The reply
    // marks it and shows the page, and if no good reply comes, the old page and its tab stay as
    // they are.
    if (!mayOpen(sortOf(page).rule)) return false;
    Question question = dungeons().ask(page);
    question.answer.then = [this, page](const Value&) {
        tabs().mark(int(page) - 1);
        show(page);
    };
    sendAll(*this, {std::move(question)});
    return false;
}

// Redraws the rows with `refresh` and does not call `show`, which would open the list from the
// start.
void DungeonScene::renew() {
    Question question = dungeons().ask(page_);
    question.answer.then = [this](const Value&) { refresh(); };
    sendAll(*this, {std::move(question)});
}

void DungeonScene::show(CHALLENGE_TYPE page) {
    // Has to be set before `refresh` at the end, which uses it to pick the list and the tries to
    // draw.
    page_ = page;
    if (page == JINGYING_VIEW)
        elite_.open(ui["listView"], {.rows = eliteDungeons,
                                     .layout = "dungeon/elite_row",
                                     .bind = bindElite,
                                     .tap = [this](int id) { visitElite(id); },
                                     .place = Dungeons::elitePlace});
    else if (page == HUODONG_VIEW)
        activities_.open(ui["listView"],
                         {.rows = [] { return dungeons().activities(); },
                          .layout = "dungeon/activity_row",
                          .bind = bindActivity,
                          .touch = {{"plusBtn",
                                     [this](const Dungeons::Activity& activity) {
                                         // Activities have tries of their own, so the button in a
                                         // row names its activity. The button below the list sells
                                         // tries for a whole page.
                                         sellTry(*this, {.page = HUODONG_VIEW,
                                                         .activity = activity.id,
                                                         .name = activityName(activity.id),
                                                         .over = [this] { renew(); }});
                                     }}},
                          .tap = [this](const Dungeons::Activity& activity) { visitActivity(activity.id); }});
    else
        trueBodies_.open(ui["listView"], {.rows = [] { return dungeons().trueBodies(); },
                                          .layout = "dungeon/body_tile",
                                          .bind = bindTrueBody,
                                          .tap = [this](const Dungeons::TrueBody& body) { visitTrueBody(body.id); },
                                          .columns = 2});
    // Without a remembered scroll position, the list jumps to its last row, where the furthest
    // dungeon stands. Otherwise the remembered place is left alone.
    if (page == JINGYING_VIEW && !player().places().contains(Dungeons::elitePlace))
        elite_.show(elite_.count() - 1, false);
    refresh();
}

void DungeonScene::refresh() {
    if (page_ == JINGYING_VIEW) {
        elite_.refresh();
        // Rows count from 0, so the number of cleared dungeons is also the index of the next one:
        // after 5 wins it is the sixth row. Once the whole table is won there is no such row, and
        // the last one is taken.
        const int next = std::min(dungeons().cleared(), elite_.count() - 1);
        // A row may have no view at the moment, and the guide is then not attached.
        if (Ui* row = elite_.rowUi(next)) guide("jingying_fuben_chuchumaolu", (*row)["bannerSprite"]);
    } else if (page_ == HUODONG_VIEW) {
        activities_.refresh();
    } else {
        trueBodies_.refresh();
    }
    showTries();
}

// On the page of activities a general note replaces the count and the button is hidden, because
// the rows show their own tries.
void DungeonScene::showTries() {
    const bool each = page_ == HUODONG_VIEW;  // has its own
    const Dungeons::Tries& tries = page_ == JINGYING_VIEW ? dungeons().elite() : dungeons().bodies();
    ui.text("triesLabel", each ? tr("@hs_mianfeicsyjh") : tr("@ToDayNumber", tries.left),
            palette(each ? "note" : "good"));
    ui.show("plusBtn", !each);
}

void DungeonScene::buyTries() {
    sellTry(*this, {.page = page_, .name = tr(sortOf(page_).name), .over = [this] { renew(); }});
}

// The lock is checked before the tries, so a player without tries still learns that a dungeon is
// locked.
void DungeonScene::visitElite(int dungeon) {
    if (!mayFight(dungeon)) return toast(tr("@Unlocked"));
    if (dungeons().elite().left <= 0) return toast(tr("@ToDayChallengeRunOut"));
    openOnce<EliteBox>({.dungeon = dungeon});
}

void DungeonScene::visitActivity(int dungeon) {
    const Dungeons::Activity activity = dungeons().activity(dungeon);
    const Value row = table("data_huodongfuben_huodongfuben").find(dungeon);
    // The robbery has rules of its own and asks the server for no details here. With no tries
    // left, a pass still lets the player in, but not while the activity is closed.
    if (dungeon == robTheRich) {
        if (!mayFight(activity)) return toast(row["tips"].toString());
        if (activity.tries.left <= 0 && !activity.isOpen) return toast(tr("@ActivityOpen"));
        if (activity.tries.left <= 0 && activity.passes <= 0) return toast(tr("@ToDayChallengeRunOut"));
        openOnce<RichRules>();
        return;
    }
    // The details must stay the first question, because `replies[0]` is handed to the popup. The
    // supporters are added behind them, and just when the known ones are outdated.
    List<Question> questions = {{request::activityDungeon, {{"aid", dungeon}, {"sysId", row["sys_id"]}}}};
    if (supporters().outdated()) questions.push_back(optional(supporters().question()));  // they may not fight here
    askFirst(*this, std::move(questions), [dungeon, this](const List<Value>& replies) {
        openOnce<ActivityBox>({.dungeon = dungeon, .reply = replies[0]});
    });
}

void DungeonScene::visitTrueBody(int dungeon) {
    const auto& all = dungeons().trueBodies();
    const auto body = std::ranges::find(all, dungeon, &Dungeons::TrueBody::id);
    // An id that is not in the loaded list is treated like a locked one.
    if (body == all.end() || !body->isOpen) return toast(tr("@zhenshenerror1"));
    if (dungeons().bodies().left <= 0) return toast(tr("@zhenshenerror2"));
    send(request::activityDungeon, {{"aid", dungeon}, {"sysId", trueBodySystem}},
         {.then = [dungeon, this](const Value& reply) { chooseForTrueBody(*this, dungeon, reply); }});
}

void addDungeonScreens(Navigator& navigator) {
    // The page that was asked for, or else one that is open.
    const auto pageFrom = [](const Value& arg) {
        // A missing argument means page 1, and numbers out of range go to the nearest page, so 9
        // becomes 3.
        const auto wanted = CHALLENGE_TYPE(std::clamp(arg.toInt(1), 1, 3));
        if (unlock(sortOf(wanted).rule).open) return wanted;
        return unlock(sorts[0].rule).open ? JINGYING_VIEW : HUODONG_VIEW;
    };
    // `fetch` and `build` both work out the page with `pageFrom`, so that the data asked for
    // belongs to the page that is shown.
    navigator.add(
        GAME_STATE::STATE_TIAOZHAN,
        {.rules = {OPENCHECK_TYPE::JiYing_FuBen, OPENCHECK_TYPE::HuoDong_FuBen},
         .fetch = [=](const Value& arg) { return List<Question>{dungeons().ask(pageFrom(arg))}; },
         .build = [=](const Value& arg, const List<Value>&) { return std::make_unique<DungeonScene>(pageFrom(arg)); }});
    addDungeonBattles(navigator);
}
