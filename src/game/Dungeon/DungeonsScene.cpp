/*
 * Shows the three dungeon pages, which share one list view, one tries label and one plus button. A
 * tap on a tab asks the server for that page first, and the reply then marks the tab and attaches
 * the page's rows. What is drawn comes from the `dungeons()` model and the tables, so a change
 * reaches the screen by updating the model and calling `refresh`. The constructor shows its page
 * at once and sends nothing, so that page's data must be loaded beforehand, which the requests
 * given to the navigator do.
 */
#include "game/Dungeon/DungeonsScene.h"

#include "data/Levels.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/ActivityDungeonPopup.h"
#include "game/Dungeon/DungeonBattles.h"
#include "game/Dungeon/DungeonTries.h"
#include "game/Dungeon/EliteDungeonPopup.h"
#include "game/Dungeon/RobberyPopups.h"
#include "game/Owned/OwnedScene.h"
#include "game/Player/SupportLineUp.h"
#include "net/requests/Campaign.h"
#include "ui/Badges.h"
#include "ui/FeatureLock.h"
#include "ui/ItemIcon.h"
#include "ui/Prefetch.h"
#include "ui/Toast.h"

namespace {

using enum DungeonKind;

constexpr int minLevelForTrueBodies = 60;
constexpr const char* eliteTable = "data_jingyingfuben_jingyingfuben";

struct DungeonTab {
    DungeonKind page;
    Feature feature;
    Badge badge;
    const char *buttonName, *titleText;
};
// The order matters. A tapped tab is looked up by its index here, while a shown page is marked as
// tab `int(page) - 1`, so the kinds must be numbered 1, 2 and 3 in this same order.
constexpr DungeonTab dungeonTabs[] = {
    {EliteDungeon, Feature::EliteDungeons, Badge::EliteDungeon, "tab1", "@Elite"},
    {ActivityDungeon, Feature::ActivityDungeons, Badge::ActivityDungeon, "tab2", "@ActivityDungeons"},
    {TrueBodyDungeon, Feature::TrueBodyDungeons, Badge::TrueBodyDungeon, "tab3", "@zhenshenfuben"},
};
// The result of the search is used without a check, so `page` must be one of the three kinds in
// the table.
const DungeonTab& tabOf(DungeonKind page) {
    return *std::ranges::find(dungeonTabs, page, &DungeonTab::page);
}

// The list shows all cleared dungeons, the next one, and the one after that, which is still locked.
List<int> eliteDungeons() {
    List<int> ids;
    // With 5 dungeons cleared, the ids up to 7 are listed: 5 is cleared, 6 is next and 7 is
    // locked. This needs ids that count up from 1 in the order of play.
    for (const Json& row : table(eliteTable).rows())
        if (const int id = row["id"].toInt(); id <= dungeons().clearedEliteCount() + 2) ids.push_back(id);
    return ids;
}

bool isEliteOpen(int dungeonId) {
    return dungeonId <= dungeons().clearedEliteCount() + 1;
}

// Grey picture and lock sprite go together here. A row that wants one without the other has to set
// the lock again afterwards.
void showBanner(Ui& row, const std::string& picture, const std::string& name, bool open) {
    row.setPicture("bannerSprite", picture);
    row["bannerSprite"].setGreyscale(!open);
    row.setText("nameLabel", name);
    row.setVisible("lockSprite", !open);
}

void fillEliteRow(Ui& row, int id) {
    const Json dungeon = table(eliteTable).find(id);
    const bool open = isEliteOpen(id), isNext = id == dungeons().clearedEliteCount() + 1;
    showBanner(row, fmt::format("ui/ui_jingying_fb/{}.png", dungeon["icon"].toString()), dungeon["name"].toString(),
               open);
    row.setPicture("bossSprite", bossPictureName(dungeon["boss"].toString(), 3));
    row["bossSprite"].setGreyscale(!open);
    // With 5 cleared, row 5 is "good", row 6 is gold and row 7 is grey. `isNext` implies `open`,
    // so the colour can be chosen by testing `isNext` first.
    row.setText("stateLabel", open ? isNext ? tr("@NextDungeon") : tr("@Cleared") : tr("@Unlocked"),
                paletteColor(isNext ? "gold"
                             : open ? "good"
                                    : "grey"));
    row.setVisible("nextSprite", isNext);
}

// "Robbing the rich" is open every day from a certain level on; the other activity dungeons are open on certain days.
bool isOpenToday(const Dungeons::ActivityDungeonState& dungeon) {
    if (dungeon.id != robTheRichDungeonId) return dungeon.isOpen;
    // Reaching the level exactly is enough. The server's `isOpen` plays no part in this answer for
    // "robbing the rich".
    return player().level() >= activityDungeonRow(dungeon.id)["prebattle"].toInt();
}

void fillActivityRow(Ui& row, const Dungeons::ActivityDungeonState& state) {
    const Json dungeon = activityDungeonRow(state.id);
    const bool open = isOpenToday(state);
    // Passing true keeps the banner in colour on closed days too. It also hides the lock, so the
    // line that sets the lock by the real state must come after this call.
    showBanner(row, fmt::format("ui/ui_huodong_fb/{}.png", dungeon["icon"].toString()), dungeon["name"].toString(),
               true);
    row.setVisible("lockSprite", !open);
    row.setText("daysLabel", dungeon["index"].toString());
    row.setText("triesLabel", open ? tr("@ToDayNumber", state.tries.remaining) : "");
    // A row has its own plus button, because each activity dungeon has its own tries. The table
    // decides whether tries can be bought at all.
    row.setVisible("plusBtn", open && dungeon["isbuy"].toInt() == 1);
    const Item pass = Item::fromItemTable(state.extraTryItemId);
    row.setText("passLabel", open && state.extraTryItemId
                                 ? tr("@Use") + pass.name() + tr("@ChallengeHave", state.ownedExtraTryItemCount)
                                 : "");
}

void fillTrueBodyTile(Ui& tile, const Dungeons::TrueBodyDungeonState& body) {
    const Json dungeon = table("data_zhenshenfuben_zhenshenfuben").find(body.id);
    tile.setPicture("heroSprite", fmt::format("hero/large/{}.png", dungeon["icon"].toString()));
    Node& hero = tile["heroSprite"];
    const Size tileSize = hero.parent()->size();
    // The offsets are counted from the centre of the tile. In a tile 200 wide, a `cutX` of -15
    // puts the hero at 85.
    hero.setPosition(
        {tileSize.width / 2 + float(dungeon["cutX"].toInt()), tileSize.height / 2 + float(dungeon["cutY"].toInt())});
    hero.setGreyscale(!body.isOpen);
    tile.setText("nameLabel", dungeon["name"].toString());
    tile.setText("powerLabel",
                 dungeon.has("battle_point")
                     ? tr("@SuggestionFighting") + abbreviateAboveFiveDigits(dungeon["battle_point"].toLong())
                     : "");
    tile.setVisible("lockSprite", !body.isOpen);
}

}  // namespace

// The handlers are set up before the page is shown, and `showPage` at the end fills the list and
// the tries from data already in the model.
DungeonsScene::DungeonsScene(DungeonKind page)
    : BaseScene({.contentLayout = "dungeon/dungeons", .showsStaminaInsteadOfMoney = true}), page_(page) {
    showTitledTabs(ui, {tr(dungeonTabs[0].titleText), tr(dungeonTabs[1].titleText), tr(dungeonTabs[2].titleText)});
    const bool isInReview = player().isInStoreReview();
    ui.setVisible("tab2", !isInReview);
    // This level and the server switch decide only whether the tab can be seen. Whether the page
    // may be opened is decided by the access to its feature, both on a tap and when the screen is
    // opened from elsewhere.
    ui.setVisible(
        "tab3", !isInReview && player().level() >= minLevelForTrueBodies && player().serverSwitchOrDefault("zhenshen"));
    setUpTabs(
        {"tab1", "tab2", "tab3"},
        [this](int tabIndex) {
            checkThenSwitchToPage(dungeonTabs[tabIndex].page);
            return false;  // The tab is marked when the page has arrived.
        },
        int(page) - 1);
    // Access is looked at once, while the scene is built. A feature that is locked at that moment
    // gets no badge on its tab in this scene.
    for (const DungeonTab& tab : dungeonTabs)
        if (accessTo(tab.feature).isOpen) bindBadges(*this, ui, {{tab.buttonName, {tab.badge}, BadgeStyle::Number}});
    nameForGuide("huodongfuben_tab", "tab2");
    onTap("plusBtn", [this] { confirmBuyingTry(); });
    // Redraws from the model without a request, so whoever posts the notice must have updated the
    // model first.
    onNotice(NoticeKey::dungeonTriesChanged, [this] { refresh(); });
    showPage(page);
}

// The first entry follows directly on the fetch that built the scene, so it only clears the flag.
// Each later entry fetches the page again, since tries and cleared dungeons may have changed in
// the meantime.
void DungeonsScene::onEnterActiveScene() {
    if (!std::exchange(isJustLoaded_, false)) refetch();
}

// `page_` and the marked tab stay as they are until the reply arrives, so a refused access leaves
// the old page fully usable.
void DungeonsScene::checkThenSwitchToPage(DungeonKind page) {
    if (!checkAccess(tabOf(page).feature)) return;
    Request request = dungeons().pageRequest(page);
    request.handlers.then = [this, page](const Json&) {
        // Selecting the tab in the usual way would run the tap handler again, which would send
        // another request for the same page.
        tabs().selectWithoutHandler(int(page) - 1);
        showPage(page);
    };
    sendAll(*this, {std::move(request)});
}

void DungeonsScene::refetch() {
    Request request = dungeons().pageRequest(page_);
    // `refresh` reads `page_` when the reply arrives, so it draws the page that is shown by then,
    // even if the player has switched since the request.
    request.handlers.then = [this](const Json&) { refresh(); };
    sendAll(*this, {std::move(request)});
}

void DungeonsScene::showPage(DungeonKind page) {
    // Must be set before `refresh` is called below, which picks the list and the tries by `page_`.
    page_ = page;
    if (page == EliteDungeon)
        eliteList_.attachTo(ui["listView"], {.records = eliteDungeons,
                                             .layout = "dungeon/elite_row",
                                             .fillRow = fillEliteRow,
                                             .onRowTap = [this](int id) { openEliteDungeon(id); },
                                             .lastVisitOffsetKey = Dungeons::eliteScrollKey});
    else if (page == ActivityDungeon)
        activityList_.attachTo(
            ui["listView"],
            {.records = [] { return dungeons().activityDungeons(); },
             .layout = "dungeon/activity_row",
             .fillRow = fillActivityRow,
             .onPartTap = {{"plusBtn",
                            [this](const Dungeons::ActivityDungeonState& dungeon) {
                                // This buys tries for the dungeon of the tapped row, while the
                                // plus button of the scene buys them for the whole page.
                                confirmBuyingDungeonTry(
                                    *this, {.dungeonKind = ActivityDungeon,
                                            .activityDungeonId = dungeon.id,
                                            .dungeonName = activityDungeonRow(dungeon.id)["name"].toString(),
                                            .onTriesMayHaveChanged = [this] { refetch(); }});
                            }}},
             .onRowTap = [this](const Dungeons::ActivityDungeonState& dungeon) { openActivityDungeon(dungeon.id); }});
    else
        trueBodyList_.attachTo(
            ui["listView"],
            {.records = [] { return dungeons().trueBodyDungeons(); },
             .layout = "dungeon/body_tile",
             .fillRow = fillTrueBodyTile,
             .onRowTap = [this](const Dungeons::TrueBodyDungeonState& body) { openTrueBodyDungeon(body.id); },
             .columnCount = 2});
    // Without a remembered position, the elite list starts at its end, where the next dungeon is.
    // The rows must be attached before this, as the row count is read from the list.
    if (page == EliteDungeon && !player().scrollOffsets().contains(Dungeons::eliteScrollKey))
        eliteList_.scrollToRow(eliteList_.rowCount() - 1, ScrollMotion::Instant);
    refresh();
}

void DungeonsScene::refresh() {
    if (page_ == EliteDungeon) {
        eliteList_.refresh();
        // Rows count from 0 and ids from 1, so the number of cleared dungeons is also the index of
        // the next one: with 5 cleared, dungeon 6 is in row 5. When all 30 of 30 are cleared, the
        // index is held at 29, the last row.
        const int next = std::min(dungeons().clearedEliteCount(), eliteList_.rowCount() - 1);
        // A row outside the visible part has no `Ui`, and then the guide gets no new target here.
        if (Ui* row = eliteList_.visibleRowUi(next)) nameForGuide("jingying_fuben_chuchumaolu", (*row)["bannerSprite"]);
    } else if (page_ == ActivityDungeon) {
        activityList_.refresh();
    } else {
        trueBodyList_.refresh();
    }
    showTries();
}

// Elite dungeons and true bodies each share one count, which is shown here. Activity dungeons show
// theirs in their rows, so that page gets a general note and no common plus button. The `tries`
// picked for it below are not displayed.
void DungeonsScene::showTries() {
    const bool hasSeparateTries = page_ == ActivityDungeon;
    const Dungeons::Tries& tries = page_ == EliteDungeon ? dungeons().eliteTries() : dungeons().trueBodyTries();
    ui.setText("triesLabel", hasSeparateTries ? tr("@hs_mianfeicsyjh") : tr("@ToDayNumber", tries.remaining),
               paletteColor(hasSeparateTries ? "note" : "good"));
    ui.setVisible("plusBtn", !hasSeparateTries);
}

// Needs no dungeon id, since the button is hidden on the activity page and the tries of the two
// other pages belong to the page as a whole.
void DungeonsScene::confirmBuyingTry() {
    confirmBuyingDungeonTry(*this, {.dungeonKind = page_,
                                    .dungeonName = tr(tabOf(page_).titleText),
                                    .onTriesMayHaveChanged = [this] { refetch(); }});
}

// The lock is checked before the tries, so a locked dungeon is reported as locked even when no
// tries are left.
void DungeonsScene::openEliteDungeon(int dungeonId) {
    if (!isEliteOpen(dungeonId)) return showToast(tr("@Unlocked"));
    if (dungeons().eliteTries().remaining <= 0) return showToast(tr("@ToDayChallengeRunOut"));
    findOrOpen<EliteDungeonPopup>(dungeonId);
}

// "Robbing the rich" opens its popup directly from the model. The other dungeons need their
// details from the server first.
void DungeonsScene::openActivityDungeon(int dungeonId) {
    const Dungeons::ActivityDungeonState dungeon = dungeons().activityDungeon(dungeonId);
    const Json row = activityDungeonRow(dungeonId);
    if (dungeonId == robTheRichDungeonId) {
        if (!isOpenToday(dungeon)) return showToast(row["tips"].toString());
        if (dungeon.tries.remaining <= 0 && !dungeon.isOpen) return showToast(tr("@ActivityOpen"));
        // An item for an extra try stands in for a missing one: with 0 tries and 1 such item, the
        // popup still opens.
        if (dungeon.tries.remaining <= 0 && dungeon.ownedExtraTryItemCount <= 0)
            return showToast(tr("@ToDayChallengeRunOut"));
        findOrOpen<RobberyDungeonPopup>();
        return;
    }
    // The details must stay the first request, because the popup is given `replies[0]`. The
    // line-up is added behind them, and only when the stored one is outdated.
    List<Request> requests = {{request::activityDungeonDetails, {{"aid", dungeonId}, {"sysId", row["sys_id"]}}}};
    if (supportLineUp().isOutdated())
        requests.push_back(asOptional(supportLineUp().stateRequest()));  // Supporting heroes cannot be chosen.
    prefetchOrShowError(*this, std::move(requests), [dungeonId, this](const List<Json>& replies) {
        findOrOpen<ActivityDungeonPopup>({.dungeonId = dungeonId, .detailsReply = replies[0]});
    });
}

void DungeonsScene::openTrueBodyDungeon(int dungeonId) {
    const auto& all = dungeons().trueBodyDungeons();
    const auto body = std::ranges::find(all, dungeonId, &Dungeons::TrueBodyDungeonState::id);
    // An id that is not in the list is treated like a closed dungeon.
    if (body == all.end() || !body->isOpen) return showToast(tr("@zhenshenerror1"));
    if (dungeons().trueBodyTries().remaining <= 0) return showToast(tr("@zhenshenerror2"));
    // `aid` names the single true body, while `sysId` is the same for all of them.
    send(request::activityDungeonDetails, {{"aid", dungeonId}, {"sysId", trueBodiesId}},
         {.then = [dungeonId, this](const Json& reply) { chooseTrueBodySquadThenFight(*this, dungeonId, reply); }});
}

void registerDungeonsScreen(Navigator& navigator) {
    // A page that is still locked is replaced by one that is open.
    const auto pageFrom = [](const Json& argument) {
        // A missing argument gives page 1, and numbers out of range are moved to the nearest page:
        // 0 becomes 1 and 5 becomes 3. This keeps `tabOf` within its table.
        const auto wanted = DungeonKind(std::clamp(argument.toInt(1), 1, 3));
        if (accessTo(tabOf(wanted).feature).isOpen) return wanted;
        return accessTo(dungeonTabs[0].feature).isOpen ? EliteDungeon : ActivityDungeon;
    };
    // The page is worked out once for the request and again for the scene. Both use `pageFrom`
    // with the same argument, so that the data fetched belongs to the page shown.
    navigator.add(
        ScreenId::DungeonsScreen,
        {.sufficientFeatures = {Feature::EliteDungeons, Feature::ActivityDungeons},
         .requests = [=](const Json& argument) { return List<Request>{dungeons().pageRequest(pageFrom(argument))}; },
         .build = [=](const Json& argument,
                      const List<Json>&) { return std::make_unique<DungeonsScene>(pageFrom(argument)); }});
    registerEliteAndRobberyBattles(navigator);
}
