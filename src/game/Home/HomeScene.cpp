#include "game/Home/HomeScene.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "data/Thing.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/ScrollView.h"
#include "engine/Sound.h"
#include "game/Core/ActStatus.h"
#include "game/Core/Daytime.h"
#include "game/Core/Heart.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Core/UrgencyBroadcast.h"
#include "game/Home/AnnouncementBoard.h"
#include "game/Home/CheatMenu.h"
#include "game/Home/Offers.h"
#include "game/Home/PlayerBox.h"
#include "game/Home/RedPacket.h"
#include "game/Player/Campaign.h"
#include "game/Player/Guild.h"
#include "game/Player/LevelUp.h"
#include "game/Player/OwnLineUp.h"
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

using enum GAME_STATE;

struct Way {
    const char* button;
    Destination to;
    List<Badge> badges = {};
    const char* guide = nullptr;
};
const Way ways[] = {
    {"tag_xiake", STATE_XIAKE, {Badge::Heroes}, "zhujiemian_xiake_btn"},
    {"tag_zhuangbei", STATE_EQUIPMENT, {Badge::Equipment}},
    {"tag_tiaozhan", STATE_TIAOZHAN, {}, "zhujiemian_tiaozhan_btn"},
    {"tag_jingmai", STATE_JINGMAI, {}, "zhujiemian_jingmai"},
    {"tag_zhenqi", STATE_JINGYUAN, {}, "zhujiemian_zhenqi"},
    {"tag_pet", STATE_PET, {Badge::Pets}},
    {"tag_miji", STATE_MIJI, {Badge::Manuals}},
    {"tag_lianhualu", STATE_LIANHUALU, {}, "zhujiemian_lianhualu"},
    {"tag_jianghulu", STATE_JIANGHULU, {}, "zhujiemian_qunxialu"},
    {"tag_bangpai", STATE_GUILD, {Badge::GuildApplications}},
    {"tag_friend", STATE_FRIENDS, {Badge::Friends}},
    {"tag_mail_bottom", STATE_MAIL, {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail}},
    {"tag_liaotian", RewardLayerMgrType::chat, {Badge::WorldChat}},
    {"tag_rank_list", STATE_RANK_SCENE},
    {"tag_gonggao", STATE_HANDBOOK},
    {"tag_shezhi", RewardLayerMgrType::settings},
};

struct Means {
    const char *bar, *label, *notice;
    Amount (Player::*much)() const;
};
constexpr Means means[] = {
    {"tag_tili_bar", "label_tili", NoticeKey::CommonUpdate_Label_Tili, &Player::stamina},
    {"tag_naili_bar", "label_naili", NoticeKey::CommonUpdate_Label_Naili, &Player::energy},
    {"tag_exp_bar", "label_exp", NoticeKey::MainMenuScene_Update, &Player::exp},
};

constexpr int bossAwake = 2;  // of the guild

bool calls(const Shortcut& shortcut) {
    if (shortcut.key == shortcut::inn && !player().feature("kezhan")) return false;
    return player().shortcut(shortcut.key) == 1 ||
           (shortcut.means == Shortcut::Runs && actStatus().isOpen(shortcut.page));
}

Question unread() {
    const auto keep = [](const Value& reply) {
        player().loadShortcuts(reply);
        if (reply["unionBossState"].toInt() == bossAwake) ownGuild().set({.id = reply["unionId"]});
        redPacket().setRunning(reply["redPacketState"].toInt() == 1);
    };
    return {request::unreadLines, {{"type", 1}, {"name", player().name()}}, {.keep = keep, .quiet = true}};
}

Question runningActivities() {
    const auto keep = [](const Value& reply) { actStatus().load(reply); };
    return {request::activities, {}, {.keep = keep, .quiet = true}};
}

bool advertises() {
    return player().inReview() && platform().hasAdvertisement();
}

constexpr float shortcutHeight = 84;
constexpr float shortcutColumns = 5;       // above those of the ways below, whose last one is for "more"
constexpr float closest = 78;              // before some of them have to wait outside
constexpr float leastRoomForFigure = 300;  // only tall phones have so much between the offers and the buttons
constexpr double period = 60, aMoment = 0.5;
constexpr int notYet = 2800001;

}  // namespace

HomeScene::HomeScene(Options options)
    : BaseScene({.subTop = "home/news",
                 .content = "home/home",
                 .top = "home/board",
                 .background = isNight() ? "scene/home_night" : "scene/home_day"}),
      older_(options.older),
      offers_(ui["offers"].make<Offers>(ui["offers"].size().height, older_)),
      atNight_(isNight()) {
    offers_.place({.from = Point{0.5f, 0.5f}});
    make<Effect>(isNight() ? "home_night" : "home_day").place({.from = Point{0.5f, 0.5f}});
    ui["urgency"].make<UrgencyBand>().place({.from = Point{0.5f, 0.5f}});
    fillBoard();
    ui.show("ownFigure", ui["urgency"].size().height >= leastRoomForFigure);
    openWays();
    if (CheatMenu::wanted()) make<CheatMenu>().setZ(10000);

    on(NoticeKey::MainMenuScene_Music, [] { sound().music(titleMusic()); });
    on(NoticeKey::APP_ENTER_FOREGROUND_EVENT_IN_GAME, [this] { refresh(); });
    every(period, [this] { askForNews(); }, {.real = true});
    every(aMoment, [this] { keepUp(); }, {.real = true});
    askAhead();
    if (options.justLoggedIn && player().announcements().size() > 0)
        open<AnnouncementBoard>({player().announcements()});
}

void HomeScene::onEnter() {
    platform().showToolbar(true);
    sound().music(titleMusic());
    refresh();
    askForNews();
}

// A new level may have come of an item or a gift, and night falls while he looks on. Both wait until he has time.
void HomeScene::keepUp() {
    if (navigator().isBusy()) return;
    if (player().celebratedLevel() < player().level()) return celebrateLevel(*this);
    if (isNight() != atNight_) navigator().setState(STATE_MAIN_MENU);
}

void HomeScene::onExit() {
    platform().showToolbar(false);
}

void HomeScene::fillBoard() {
    onTap("head_icon", [this] { openOnce<PlayerBox>(); });
    const auto show = [this] {
        ui.picture("head_icon", player().avatar() + "?w=84&h=84");
        ui.picture("ownFigure", Thing::hero(player().card()).large());
        ui.picture("label_vip", fmt::format("vip?w=64&h=28&level={}", player().vip()));
    };
    show();
    on(NoticeKey::MainMenuScene_Update, show);

    for (const Means& own : means) {
        follow(*this, ui[own.label], own.notice, [&own] {
            const Amount amount = (player().*own.much)();
            return fmt::format("{}/{}", amount.now, amount.full);
        });
        const auto fill = [this, &own] {
            const Amount amount = (player().*own.much)();
            ui.share(own.bar, std::min(1.f, float(amount.now) / float(std::max(amount.full, 1))));
        };
        fill();
        on(own.notice, fill);
    }
}

void HomeScene::openWays() {
    List<BadgePlace> badges;
    for (const Way& way : ways) {
        onTap(way.button, [this, &way] {
            if (way.to == Destination(STATE_PET) && advertises()) return platform().openAdvertisement();
            if (older_ && way.to == Destination(STATE_PET)) return toast(errorText(notYet));
            navigator().open(way.to);
        });
        if (way.guide) guide(way.guide, way.button);
        const auto* screen = std::get_if<GAME_STATE>(&way.to);
        const auto isOpen = [screen] { return !screen || navigator().isOpen(*screen); };
        badges.push_back({way.button, way.badges, BadgeLook::Dot, isOpen});
    }
    showBadges(*this, ui, badges);
    if (advertises()) ui["tag_pet"].make<Picture>("logo/logo_ad").place({.from = Point{0.5f, 0.62f}});
    for (const Shortcut& shortcut : shortcuts) addShortcut(shortcut);
    onTap("moreFunc_btn", [this] { fold(ui["moreFunc_node"].visible()); });
    if (older_) onTap("urgency", [this] { fold(true); });  // beside them
    fold(!older_);
    for (const char* newer : {"tag_miji", "tag_gonggao"}) ui.show(newer, !older_);
    ui.show("noticesBtn", older_);
    setBadge(ui["noticesBtn"], 1);
    onTap("noticesBtn", [this] { showNotices(); });

    using namespace NoticeKey;
    for (const char* notice : {MainMenuScene_Update, MainMenuScene_challenge, MainMenuScene_chatNewNum, MAIL_TIP_UPDATE,
                               UP_FRIEND_ICON_ACT, CHECK_GUILD_APPLY_NUM})
        on(notice, [this] { showWays(); });
}

void HomeScene::addShortcut(const Shortcut& shortcut) {
    Ui look;
    Node& button = ui.get<ScrollView>("quickAccessNode").content().add(loadLayout("home/shortcut", look));
    look.picture("shortcut", fmt::format("seal/red?w=60&h=86&tint=amber&label=　&glyph={}", shortcut.glyph));
    look.text("nameLabel", tr(shortcut.label));
    button.setName(std::string(shortcut.key));
    ui.add(button.name(), button);
    onTap(button, [&shortcut] { navigator().changeState(shortcut.screen, int(shortcut.page)); });
}

void HomeScene::showWays() {
    for (const Way& way : ways) {
        Node& button = ui[way.button];
        const auto* screen = std::get_if<GAME_STATE>(&way.to);
        button.setGrey(screen && !navigator().isOpen(*screen));
    }
    ui.show("tag_pet", player().feature("chongwu"));
    setBadge(ui["tag_tiaozhan"], player().hasChallenge());
    glow(ui["tag_liaotian"], player().badge(Badge::WorldChat));

    const auto isWanted = [this](const Shortcut& one) { return calls(one) && (!older_ || one.old); };
    for (const Shortcut& shortcut : shortcuts) ui.show(shortcut.key, isWanted(shortcut));
    auto& strip = ui.get<ScrollView>("quickAccessNode");
    const auto count = float(std::max<long>(std::ranges::count_if(shortcuts, isWanted), 1));
    const float widest = std::max(strip.size().width / shortcutColumns, closest);
    const Size cell{std::clamp(strip.size().width / count, closest, widest), shortcutHeight};
    lineUp(strip.content(), {.columns = int(std::size(shortcuts)), .cell = cell});
    // A few of them keep to the right, so that the view stays open.
    const float length = count * cell.width, spare = std::max(0.f, strip.size().width - length);
    for (const auto& button : strip.content().children())
        if (button->visible()) button->setX(button->position().x + spare);
    strip.setContentSize({length + spare, cell.height}, Keep::Place);
}

void HomeScene::fold(bool folded) {
    ui.show("moreFunc_node", !folded);
    ui.show("quickAccessNode", folded);  // in whose place they come
    Node& shown = ui[folded ? "quickAccessNode" : "moreFunc_node"];
    shown.setOpacity(1);
    run(shown, fadeTo(0.1, 255));
    ui.picture("moreFunc_btn", folded ? "button/plus" : "button/minus");
    showWays();
}

void HomeScene::refresh() {
    heart().askForPlayer([](const Refusal& no) {
        if (no.why == Refusal::Refused) toast(no.text);
    });
}

// What nearly every other screen needs at once.
void HomeScene::askAhead() {
    const auto show = [this](const Value&) { showWays(); };
    ownLineUp().outdate();
    player().outdate(ITEM_TYPE::zhuangbei);
    List<Question> questions = ownLineUp().questions({ITEM_TYPE::zhuangbei});
    questions.push_back(runningActivities());
    questions.back().answer.then = show;
    const auto keepWorld = [](const Value& reply) { campaign().loadWorld(reply["1"].toInt(), reply); };
    if (!campaign().furthest().world) questions.push_back({request::worldState, {}, {.keep = keepWorld}});
    for (Question& question : questions) question.answer.quiet = true;
    sendAll(*this, std::move(questions));
}

void HomeScene::askForNews() {
    Question news = unread();
    news.answer.then = [this](const Value&) { offers_.askForRedPacket(); };
    sendAll(*this, {std::move(news)});
}

// The board of the login, as it is by now.
void HomeScene::showNotices() {
    send(request::noticeBoard, {}, {.then = [this](const Value& reply) {
             setBadge(ui["noticesBtn"], 0);
             openOnce<AnnouncementBoard>({reply});
         }});
}

List<Question> newsOfHome() {
    const auto keep = [](const Value& reply) { player().loadInfo(reply); };
    const bool isLevelKnown = player().level() > 0;  // otherwise the first screen, which depends on it, has to wait
    return {{request::playerInfo, {}, {.keep = keep, .quiet = isLevelKnown}}, unread(), runningActivities()};
}

void addHomeScreen(Navigator& navigator) {
    navigator.add(STATE_MAIN_MENU, {.build = [](const Value& arg, const List<Value>&) {
                      return std::make_unique<HomeScene>(HomeScene::Options{arg["showNote"].toBool()});
                  }});
}
