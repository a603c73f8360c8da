/*
 * Puts the home screen together from the player's bars, the buttons for other screens, the offers
 * and a strip of shortcuts, and keeps them current. Server replies change the shared models, and
 * notices and reply handlers then call refreshButtons, which reads the models anew. One timer
 * fetches the shortcuts and the red packets each minute, another looks twice a second for a new
 * level or a change of daytime. The constructor already reads the player's data, so the player's
 * info from homeDataRequests has to be loaded before a HomeScene is built.
 */
#include "game/Home/HomeScene.h"

#include "data/Item.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/ScrollView.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Core/RunningActivities.h"
#include "game/Core/UrgentBroadcast.h"
#include "game/Home/AnnouncementsPopup.h"
#include "game/Home/CheatMenu.h"
#include "game/Home/HomeOffers.h"
#include "game/Home/PlayerInfoPopup.h"
#include "game/Home/RedPacketRounds.h"
#include "game/Player/Campaign.h"
#include "game/Player/Guild.h"
#include "game/Player/LevelUpPopup.h"
#include "game/Player/OwnLineUp.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Account.h"
#include "net/requests/Activity.h"
#include "net/requests/Bag.h"
#include "net/requests/Campaign.h"
#include "net/requests/LineUp.h"
#include "net/requests/Social.h"
#include "ui/Badges.h"
#include "ui/Grid.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

using enum ScreenId;

struct ScreenButton {
    const char* buttonName;
    // Either a screen or a popup. Only a screen can be locked, so the buttons for chat and
    // settings never turn grey.
    Destination destination;
    List<Badge> badges = {};
    const char* guideKey = nullptr;
};
const ScreenButton screenButtons[] = {
    {"tag_xiake", HeroesScreen, {Badge::Heroes}, "zhujiemian_xiake_btn"},
    {"tag_zhuangbei", EquipmentScreen, {Badge::Equipment}},
    {"tag_tiaozhan", DungeonsScreen, {}, "zhujiemian_tiaozhan_btn"},
    {"tag_jingmai", MeridiansScreen, {}, "zhujiemian_jingmai"},
    {"tag_zhenqi", SpiritsScreen, {}, "zhujiemian_zhenqi"},
    {"tag_pet", PetsScreen, {Badge::Pets}},
    {"tag_miji", ManualsScreen, {Badge::Manuals}},
    {"tag_lianhualu", FurnaceScreen, {}, "zhujiemian_lianhualu"},
    {"tag_jianghulu", FavourScreen, {}, "zhujiemian_qunxialu"},
    {"tag_bangpai", GuildScreen, {Badge::GuildApplications}},
    {"tag_friend", FriendsScreen, {Badge::Friends}},
    {"tag_mail_bottom", MailScreen, {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail}},
    {"tag_liaotian", PopupId::Chat, {Badge::WorldChat}},
    {"tag_rank_list", RankingsScreen},
    {"tag_gonggao", CollectionScreen},
    {"tag_shezhi", PopupId::Settings},
};

struct PlayerBar {
    const char *barName, *labelName, *notice;
    SoftCappedAmount (Player::*amount)() const;
};
constexpr PlayerBar playerBars[] = {
    {"tag_tili_bar", "label_tili", NoticeKey::staminaChanged, &Player::stamina},
    {"tag_naili_bar", "label_naili", NoticeKey::energyChanged, &Player::energy},
    {"tag_exp_bar", "label_exp", NoticeKey::playerChanged, &Player::experience},
};

// The inn's server switch comes first and hides it even if an event is waiting. After that a
// shortcut needs a waiting event, or a running activity if it is meant to be shown for one.
bool isShortcutActive(const HomeShortcut& shortcut) {
    if (shortcut.statusKey == shortcut::innStatusKey && !player().serverSwitchOrDefault("kezhan")) return false;
    return player().hasWaitingEvent(shortcut.statusKey) ||
           (shortcut.shownWhile == HomeShortcut::ActivityRunning && runningActivities().isOpen(shortcut.hubPageId));
}

// Has no `then` handler of its own, so that refetchShortcutsAndRedPacket can add one while
// homeDataRequests uses it as it is.
Request newsRequest() {
    const auto updateModels = [](const Json& reply) {
        player().loadShortcutStatuses(reply);
        // Must follow the load, so that the status tested is the one after this reply. The guild's
        // id is taken only while its boss is open.
        if (player().guildBossStatus() == GuildBossStatus::Open) ownGuild().applyUpdate({.id = reply["unionId"]});
        redPacketRounds().setActivityRunning(reply["redPacketState"].toInt() == 1);
    };
    return {request::homeShortcutStatuses,
            {{"type", 1}, {"name", player().name()}},
            {.updateModels = updateModels, .isBackground = true}};
}

Request activityStatusRequest() {
    const auto updateModels = [](const Json& reply) { runningActivities().load(reply); };
    return {request::activityStatuses, {}, {.updateModels = updateModels, .isBackground = true}};
}

bool showsAdvertisement() {
    return player().isInStoreReview() && platform().hasAdvertisementForReviewers();
}

constexpr float shortcutHeight = 84;
// The shortcuts stand above the first five columns of buttons. The sixth column belongs to the button for more.
constexpr float shortcutColumns = 5;
// With less room for each shortcut the strip scrolls.
constexpr float minShortcutWidth = 78;
// The player's figure is shown only if there is this much room between the offers and the buttons.
constexpr float minHeightForFigure = 300;
constexpr double newsIntervalSeconds = 60, checkIntervalSeconds = 0.5;
constexpr int notAvailableError = 2800001;

}  // namespace

HomeScene::HomeScene(Options options)
    : BaseScene({.secondBarLayout = "home/news",
                 .contentLayout = "home/home",
                 .topLayout = "home/board",
                 .backgroundPicture = isNightInPhoneZone() ? "scene/home_night" : "scene/home_day"}),
      isOldHomeScreen_(options.isOldHomeScreen),
      offers_(ui["offers"].makeChild<HomeOffers>(ui["offers"].size().height, isOldHomeScreen_)),
      showsNight_(isNightInPhoneZone()) {
    offers_.place({.parentAnchor = Point{0.5f, 0.5f}});
    makeChild<Effect>(isNightInPhoneZone() ? "home_night" : "home_day").place({.parentAnchor = Point{0.5f, 0.5f}});
    ui["urgency"].makeChild<UrgentBroadcastBand>().place({.parentAnchor = Point{0.5f, 0.5f}});
    setUpAvatarAndBars();
    ui.setVisible("ownFigure", ui["urgency"].size().height >= minHeightForFigure);
    connectButtons();
    if (CheatMenu::isEnabled()) makeChild<CheatMenu>().setZOrder(10000);

    onNotice(NoticeKey::playHomeMusic, [] { playThemeMusic(); });
    onNotice("app.foreground", [this] { refetchPlayerStats(); });
    runEvery(newsIntervalSeconds, [this] { refetchShortcutsAndRedPacket(); }, {.usesRealTime = true});
    runEvery(checkIntervalSeconds, [this] { showLevelUpOrDaytimeChange(); }, {.usesRealTime = true});
    prefetchCommonData();
    // The scene that opens at nightfall or daybreak is built without this option, so the
    // announcements do not appear again.
    if (options.justLoggedIn && player().announcements().listSize() > 0)
        open<AnnouncementsPopup>(player().announcements());
}

void HomeScene::onEnterActiveScene() {
    platform().setToolbarVisible(true);
    playThemeMusic();
    refetchPlayerStats();
    refetchShortcutsAndRedPacket();
}

// Shows a new level, or opens the scene anew at nightfall and daybreak, as soon as the player is not busy.
void HomeScene::showLevelUpOrDaytimeChange() {
    // Nothing is lost by waiting: both conditions below are tested again half a second later,
    // until the player is free.
    if (navigator().isPlayerBusy()) return;
    if (player().announcedLevel() < player().level()) return addLevelUpGainsAndCelebrate(*this);
    // `showsNight_` keeps the state from when the scene was built. The new scene sets its own, so
    // this happens once for each change.
    if (isNightInPhoneZone() != showsNight_) navigator().openNewScreen(HomeScreen);
}

void HomeScene::onExitActiveScene() {
    platform().setToolbarVisible(false);
}

void HomeScene::setUpAvatarAndBars() {
    onTap("head_icon", [this] { findOrOpen<PlayerInfoPopup>(); });
    const auto show = [this] {
        ui.setPicture("head_icon", player().avatarPictureName() + "?w=84&h=84");
        ui.setPicture("ownFigure", Item::hero(player().characterCardId()).largePictureName());
        ui.setPicture("label_vip", fmt::format("vip?w=64&h=28&level={}", player().vipLevel()));
    };
    show();
    onNotice(NoticeKey::playerChanged, show);

    for (const PlayerBar& playerBar : playerBars) {
        bindLabel(*this, ui[playerBar.labelName], playerBar.notice, [&playerBar] {
            const SoftCappedAmount amount = (player().*playerBar.amount)();
            return fmt::format("{}/{}", amount.current, amount.softMax);
        });
        const auto fill = [this, &playerBar] {
            const SoftCappedAmount amount = (player().*playerBar.amount)();
            // The amount may exceed its soft maximum: 130 of 100 shows a full bar, while the label
            // says 130/100. The lower limit of 1 avoids a division by zero.
            ui.setShare(playerBar.barName, std::min(1.f, float(amount.current) / float(std::max(amount.softMax, 1))));
        };
        fill();
        onNotice(playerBar.notice, fill);
    }
}

void HomeScene::connectButtons() {
    List<ButtonBadges> badges;
    for (const ScreenButton& screenButton : screenButtons) {
        onTap(screenButton.buttonName, [this, &screenButton] {
            // In this case the advertisement replaces the pets on both home screens, as it is
            // tested before the old screen's refusal.
            if (screenButton.destination == Destination(PetsScreen) && showsAdvertisement())
                return platform().openAdvertisement();
            if (isOldHomeScreen_ && screenButton.destination == Destination(PetsScreen))
                return showToast(errorText(notAvailableError));
            navigator().open(screenButton.destination);
        });
        if (screenButton.guideKey) nameForGuide(screenButton.guideKey, screenButton.buttonName);
        // Null for a popup, which counts as open. The pointer leads into the static table, so the
        // handler may keep it.
        const auto* screen = std::get_if<ScreenId>(&screenButton.destination);
        const auto isOpen = [screen] { return !screen || navigator().isUnlocked(*screen); };
        badges.push_back({screenButton.buttonName, screenButton.badges, BadgeStyle::Dot, isOpen});
    }
    bindBadges(*this, ui, badges);
    if (showsAdvertisement())
        ui["tag_pet"].makeChild<Picture>("logo/logo_ad").place({.parentAnchor = Point{0.5f, 0.62f}});
    for (const HomeShortcut& shortcut : homeShortcuts) addShortcut(shortcut);
    onTap("moreFunc_btn", [this] { setMoreButtonsFolded(ui["moreFunc_node"].isVisible()); });
    if (isOldHomeScreen_)
        onTap("urgency", [this] { setMoreButtonsFolded(true); });  // A tap beside the buttons folds them.
    // Has to come after the shortcuts are added, because it ends in refreshButtons, which looks up
    // each of them by name.
    setMoreButtonsFolded(!isOldHomeScreen_);
    for (const char* buttonName : {"tag_miji", "tag_gonggao"}) ui.setVisible(buttonName, !isOldHomeScreen_);
    ui.setVisible("noticesBtn", isOldHomeScreen_);
    setBadge(ui["noticesBtn"], 1);
    onTap("noticesBtn", [this] { fetchAndShowAnnouncements(); });

    using namespace NoticeKey;
    for (const char* notice : {playerChanged, dungeonTriesChanged, unreadChatChanged, unreadMailChanged,
                               friendBadgeChanged, guildApplicationsChanged})
        onNotice(notice, [this] { refreshButtons(); });
}

void HomeScene::addShortcut(const HomeShortcut& shortcut) {
    // All shortcuts come from the same layout with the same names inside, so those names stay in a
    // Ui of their own. Only the button joins the scene's `ui`.
    Ui shortcutUi;
    Node& button = ui.get<ScrollView>("quickAccessNode").content().addChild(loadLayout("home/shortcut", shortcutUi));
    shortcutUi.setPicture("shortcut",
                          fmt::format("seal/red?w=60&h=86&tint=amber&label=　&glyph={}", shortcut.sealGlyph));
    shortcutUi.setText("nameLabel", tr(shortcut.labelTextKey));
    // The status key doubles as the node's name, by which refreshButtons finds the button, so no
    // two shortcuts may share one.
    button.setName(std::string(shortcut.statusKey));
    ui.add(button.name(), button);
    onTap(button, [&shortcut] { navigator().goToScreen(shortcut.screenId, int(shortcut.hubPageId)); });
}

void HomeScene::refreshButtons() {
    for (const ScreenButton& screenButton : screenButtons) {
        Node& button = ui[screenButton.buttonName];
        const auto* screen = std::get_if<ScreenId>(&screenButton.destination);
        button.setGreyscale(screen && !navigator().isUnlocked(*screen));
    }
    ui.setVisible("tag_pet", player().serverSwitchOrDefault("chongwu"));
    setBadge(ui["tag_tiaozhan"], player().hasTriesInAnyDungeon());
    setGlowing(ui["tag_liaotian"], player().badgeCount(Badge::WorldChat));

    const auto isWanted = [this](const HomeShortcut& shortcut) {
        return isShortcutActive(shortcut) && (!isOldHomeScreen_ || shortcut.isAlsoOnOldHomeScreen);
    };
    for (const HomeShortcut& shortcut : homeShortcuts) ui.setVisible(shortcut.statusKey, isWanted(shortcut));
    auto& strip = ui.get<ScrollView>("quickAccessNode");
    const auto count = float(std::max<long>(std::ranges::count_if(homeShortcuts, isWanted), 1));
    // The strip shows only whole shortcuts until it is scrolled.
    const float maxColumns = std::max(std::floor(strip.size().width / minShortcutWidth), 1.f);
    // The strip is divided into at least five columns, or as many as fit if that is fewer. At a
    // width of 640 up to 8 fit: 3 shortcuts get 640 / 5 = 128 each, 7 get about 91, and 12 get 640
    // / 8 = 80 and scroll. At 300 only 3 fit; the inner minimum then reduces the lower bound to 3,
    // as std::clamp needs it no higher than the upper one.
    const Size cell{strip.size().width / std::clamp(count, std::min(shortcutColumns, maxColumns), maxColumns),
                    shortcutHeight};
    // With as many columns as there are shortcuts in all, the visible ones form a single row.
    arrangeAndCountVisibleChildren(strip.content(), {.columnCount = int(std::size(homeShortcuts)), .cellSize = cell});
    // A few shortcuts are aligned to the right.
    const float length = count * cell.width, spare = std::max(0.f, strip.size().width - length);
    // At a width of 640, 3 shortcuts of 128 take 384, so each moves right by 256. The arranging
    // above sets the positions anew each time, so the shifts do not add up.
    for (const auto& button : strip.content().children())
        if (button->isVisible()) button->setX(button->position().x + spare);
    // Keeps the scroll position, because this runs after many notices and would otherwise disturb
    // a player who is scrolling.
    strip.setContentSize({length + spare, cell.height}, ScrollReset::None);
}

void HomeScene::setMoreButtonsFolded(bool isFolded) {
    ui.setVisible("moreFunc_node", !isFolded);
    ui.setVisible("quickAccessNode", isFolded);  // Both share the same place.
    Node& shown = ui[isFolded ? "quickAccessNode" : "moreFunc_node"];
    // Starts almost transparent on the scale up to 255, so that the part just shown fades in
    // within 0.1 seconds.
    shown.setOpacity(1);
    runAction(shown, fadeTo(0.1, 255));
    ui.setPicture("moreFunc_btn", isFolded ? "button/plus" : "button/minus");
    refreshButtons();
}

void HomeScene::refetchPlayerStats() {
    // Only a refusal by the server is reported. Other errors pass silently, and the next entry
    // into the scene or return of the app asks again.
    playerStatsRefetch().refetch([](const RequestError& error) {
        if (error.kind == RequestError::Rejected) showToast(error.message);
    });
}

// Fetches data that most other screens need.
void HomeScene::prefetchCommonData() {
    const auto refresh = [this](const Json&) { refreshButtons(); };
    // The line-up and the equipment are marked first, because the call below makes requests only
    // for what is outdated.
    ownLineUp().markOutdated();
    player().markItemsOutdated(ItemKind::Equipment);
    List<Request> requests = ownLineUp().outdatedLineUpAndItemRequests({ItemKind::Equipment});
    requests.push_back(activityStatusRequest());
    // Applies to the request just added, so it has to stay right behind it.
    requests.back().handlers.then = refresh;
    const auto loadWorld = [](const Json& reply) { campaign().loadWorld(reply["1"].toInt(), reply); };
    if (!campaign().furthestOpenStage().worldId)
        requests.push_back({request::worldState, {}, {.updateModels = loadWorld}});
    for (Request& request : requests) request.handlers.isBackground = true;
    sendAll(*this, std::move(requests));
}

void HomeScene::refetchShortcutsAndRedPacket() {
    Request news = newsRequest();
    // The rounds wait for this reply, since its `updateModels` sets the flag that
    // refetchRedPacketRounds tests first.
    news.handlers.then = [this](const Json&) { offers_.refetchRedPacketRounds(); };
    sendAll(*this, {std::move(news)});
}

// Shows the present announcements. The badge disappears then.
void HomeScene::fetchAndShowAnnouncements() {
    // Badge and popup change only when the reply is there. A second tap finds the popup that is
    // already open.
    send(request::announcements, {}, {.then = [this](const Json& reply) {
             setBadge(ui["noticesBtn"], 0);
             findOrOpen<AnnouncementsPopup>(reply);
         }});
}

List<Request> homeDataRequests() {
    const auto updateModels = [](const Json& reply) { player().loadPlayerInfo(reply); };
    // At level 0 the player's info is the only one of these requests that is not sent in the
    // background.
    const bool isLevelKnown = player().level() > 0;  // The first screen depends on the level.
    return {{request::playerInfo, {}, {.updateModels = updateModels, .isBackground = isLevelKnown}},
            newsRequest(),
            activityStatusRequest()};
}

void registerHomeScreen(Navigator& navigator) {
    navigator.add(HomeScreen, {.build = [](const Json& argument, const List<Json>&) {
                      return std::make_unique<HomeScene>(HomeScene::Options{argument["showNote"].toBool()});
                  }});
}
