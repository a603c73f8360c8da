/*
 * Builds a menu whose buttons try out popups, toasts, requests, input masks, lists, whole screens
 * and battles, largely with made-up data. Each group method attaches its taps to named nodes of
 * the loaded layout. Small examples open as popups over the menu, larger ones are pushed on the
 * stage as scenes. The global player is shared by all of this: hero() fills it with samples,
 * several buttons change it, and the home buttons first overwrite it with the reply to a login.
 */
#include "start/Demo.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Figure.h"
#include "engine/Picture.h"
#include "engine/ScrollView.h"
#include "engine/Sound.h"
#include "game/Battle/BattleHost.h"
#include "game/Battle/BattleResult.h"
#include "game/Campaign/WorldScene.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Heart.h"
#include "game/Core/HeroHead.h"
#include "game/Core/LineUpCard.h"
#include "game/Core/Navigator.h"
#include "game/Home/HomeScene.h"
#include "game/LineUp/HeroPicker.h"
#include "game/Player/Campaign.h"
#include "game/Player/FullBags.h"
#include "game/Player/LevelUp.h"
#include "game/Setting/RenameBox.h"
#include "net/Connection.h"
#include "net/requests/Account.h"
#include "net/requests/Campaign.h"
#include "net/requests/Contest.h"
#include "start/RoleScene.h"
#include "start/Showroom.h"
#include "start/UserLogin.h"
#include "ui/Badges.h"
#include "ui/CountBox.h"
#include "ui/Countdown.h"
#include "ui/Cover.h"
#include "ui/Jumps.h"
#include "ui/Motions.h"
#include "ui/Offer.h"
#include "ui/RewardView.h"
#include "ui/Stars.h"
#include "ui/Sweep.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr Request slow{"demo", "slow"}, refused{"demo", "refused"}, over{"demo", "over"};

// A long text with everything that markup can say.
struct Letter : Popup {
    struct Options {};
    explicit Letter(Options) : Popup({.layout = "demo/letter"}) {
        auto& text = ui.get<RichText>("textLabel");
        // Only the inserted name goes through escaped, so its slash is taken as text. The words
        // around it stay raw, because markup has to read their tags.
        text.setWords(markup(fmt::format(
            "<font size=\"26\" color=\"#8f2a23\">江湖快报</font></br>"
            "昨夜三更，<font color=\"#8a35c6\">{}</font>独上华山，连胜<font size=\"30\" "
            "color=\"#c0301f\">十二</font>场，"
            "得<img src=\"coin/gold\"/><font color=\"#855400\">5000</font>，名动天下。胜场：12#8260;15。</br></br>"
            "各路英雄若有不服，可往<a href=\"http://example.com/arena?page=1\"><font "
            "color=\"#19629a\">论剑台</font></a>一试身手。",
            escaped("云/中客"))));
        // A touched link just shows its address, which proves that the link was hit without
        // leaving the popup.
        text.onLink([](const std::string& address) { toast(address); });
        ui.get<ScrollView>("scroll").fitContent(Keep::Top);
    }
};

// Each touch shows one more of what an update may have brought, as it is on the disk by now.
struct UpdateTest : Popup {
    struct Options {};
    explicit UpdateTest(Options) : Popup({.layout = "demo/update_test", .closers = {"tag_close"}}) {
        onTap("testMusic", [] { sound().play("u_testmusic"); });
        onTap("testAnim", [this] {
            // Reloading comes before the effect is made, so that the effect is built from the
            // figures as they are now and not from those read earlier.
            figures().reload();
            ui["animNode"].make<Effect>("yanlong").place({.from = Point{0.5f, 0.5f}});
        });
        onTap("testRes", [this] {
            ui["spriteNode"].make<Picture>("testanim/bixiejiandian1.png").place({.from = Point{0.5f, 0.5f}});
        });
    }
};

// Turned like pages.
struct HeroCards : Popup {
    struct Options {};
    explicit HeroCards(Options) : Popup({.layout = "demo/hero"}) {
        // A step of 0 fills the card with the starting row without moving on.
        show(0);
        onSweep(ui["area"], {.turn = [this](int way) { return show(way); },
                             .tap = [this] { run(panel(), shake(3)); },
                             .figure = &ui["heroSprite"]});
        // The next hero is filled in from the callback of turnOver, so the change belongs to the
        // motion. On the last row show(1) changes nothing and the same hero turns back into view.
        onTap("turnBtn", [this] { run(ui["heroSprite"], turnOver([this] { show(1); })); });
    }
    // Moves by way rows and fills the card, or returns false and leaves everything as it was when
    // the step would leave the table. With 6 rows and place_ at 4, a step of 1 shows row 5 and a
    // further one is refused. The result also tells onSweep whether the page turned.
    bool show(int way) {
        const Value& all = table("data_card_card").rows();
        if (place_ + way < 0 || place_ + way >= int(all.size())) return false;
        place_ += way;
        const Thing hero = Thing::hero(all[place_]["id"].toInt());
        ui.text("titleLabel", hero.name());
        ui.picture("heroSprite", hero.large());
        ui.get<Stars>("stars").set(hero.quality());
        return true;
    }
    int place_ = 4;
};

// The frame of a screen, with stamina in place of money, and the ways to show a hero.
struct Heroes : BaseScene {
    Heroes() : BaseScene({.stamina = true}) {
        const Rect box = contentBox();
        // Columns start at 110 and lie 140 apart, so the fourth stands at 530. The distance down
        // is taken from the top of the content box, which keeps the rows in place on screens of
        // other heights.
        const auto at = [&](int i, float down) {
            return Place{.at = Point{110 + 140 * float(i), box.y + box.height - down}};
        };
        // Each look leaves out different fields, to show a head with and without a class, with
        // life at a third, with none left, and in two of the states.
        const HeroHead::Look looks[] = {
            {.card = 1, .cls = 3, .level = 38},
            {.card = 101, .level = 20, .life = Amount{300, 900}, .state = HERO_STATE::selected},
            {.card = 102, .cls = 2, .level = 31, .life = Amount{0, 900}},
            {.card = 103, .level = 7, .state = HERO_STATE::zhuzhen}};
        // Both rows draw on the same looks, so a head stands in one column with its card. The
        // stars run 0, 2, 4, 6 to cover an empty and a full row.
        for (int i = 0; i < 4; ++i) {
            add(std::make_unique<HeroHead>(looks[i]), at(i, 100));
            add(std::make_unique<LineUpCard>(
                    LineUpCard::Look{.card = looks[i].card, .cls = looks[i].cls, .stars = i * 2}),
                at(i, 300));
        }
    }
};

}  // namespace

// The layout must be loaded before the groups below, since they look up their buttons and labels
// by name in ui.
Demo::Demo() : Screen(static_cast<Widget&>(*this)) {
    make<Picture>("scene/wood", size()).setPosition({size().width / 2, size().height / 2});
    load("demo/menu", *this, size());
    messages();
    questions();
    network();
    masks();
    hero();
    texts();
    items();
    frame();
    battles();
}

void Demo::messages() {
    onTap("toastBtn", [] { toast("体力不足，请稍候再战"); });
    // Three toasts from a single touch, to see how they get along when they arrive at the same
    // moment.
    onTap("toastsBtn", [] {
        for (const char* text : {"获得银币 3000", "获得经验 120", "张飞升到了 12 级"}) toast(text);
    });
    onTap("longToastBtn", [] { toast("恭喜柳随风在江湖奇遇中招募到六星侠客赵云，从此威震江湖，天下谁人不识君！"); });
    onTap("bannerBtn", [] { banner("合成成功"); });
}

void Demo::questions() {
    onTap("noticeBtn", [this] { open<Ask>({.text = "服务器将于今夜子时维护，请少侠提前下线歇息。"}); });
    onTap("questionBtn",
          [this] { open<Ask>({.text = "确定要离开帮派吗？", .yes = [] { toast("江湖路远，后会有期"); }}); });
    onTap("threeBtn", [this] {
        open<Ask>({.text = "前方三条岔路，走哪一条？",
                   .answers = {{"左", [] { toast("左边是客栈"); }},
                               {"中", [] { toast("中间是山门"); }},
                               {"右", [] { toast("右边是渡口"); }}},
                   .close = Ask::CloseButton::Plain});
    });
    onTap("costBtn", [this] {
        offer(*this, {.text = "为背包增加10个位置？", .cost = 50, .needs = Needs::nothing(), .buy = [] {
                          toast("背包已扩展");
                      }});
    });
    onTap("piecesBtn", [this] {
        open<Ask>({.text = {"解除与 ",
                            {"<柳随风>", rgb(0x855400)},
                            " 的好友关系？\n双方将失去 ",
                            Piece::image("coin/jade"),
                            {" 300", rgb(0x1e8a48)},
                            " 点默契"},
                   .yes = [] { toast("已解除"); },
                   .title = "好友"});
    });
    // The false in the second answer keeps the box open after the touch. It is remembered in box_,
    // so that askServer() can close it when the reply comes.
    onTap("stayingBtn", [this] {
        box_ = open<Ask>({.text = "等服务器答复之后，这一问才会关闭。",
                          .answers = {{tr("@quxiao")}, {"去问", [this] { askServer(); }, false}}});
    });
    onTap("alertBtn", [] { alert("数据异常，请重新打开界面"); });
    onTap("fullBtn", [this] { fullBags(); });
    onTap("countBtn", [this] {
        open<CountBox>({.title = tr("@Use"),
                        .text = {{"大经验丹", rgb(0x8a35c6)}, "，现有 36 颗"},
                        .most = 36,
                        .note =
                            [](int count) {
                                // Worked out anew for the chosen count: 36 pieces, the most
                                // allowed here, give 18000.
                                return Words{"共得经验 ", {std::to_string(count * 500), rgb(0x1e7d43)}};
                            },
                        .done = [](int count) { toast(fmt::format("用掉了 {} 颗", count)); }});
    });
}

// The full bag is written out as a literal, so its box can be tried without filling a real one.
// The toast appears once resolveFullBags calls back.
void Demo::fullBags() {
    resolveFullBags(Value::parse(R"([{"type": 7, "curCnt": 50, "cost": 50, "size": 5}])"),
                    guard([] { toast("装得下了"); }));
}

void Demo::askServer() {
    send(slow, {}, {.then = [this](const Value&) {
             // The player may have cancelled the box while the request was under way, hence the
             // test before closing it.
             if (box_) box_->close();
         }});
}

void Demo::network() {
    onTap("slowBtn", [this] { send(slow, {}, {.then = [](const Value&) { toast("终于等到了"); }}); });
    onTap("refusedBtn", [this] { send(refused); });
    onTap("overBtn", [this] { send(over); });
}

void Demo::masks() {
    onTap("coverBtn", [this] {
        toast("两秒之内，什么也按不动");
        // The empty callback is there only to own the cover. Touches stay blocked while the timer
        // holds the closure, and the cover goes with it after two seconds. Without the capture the
        // cover would be gone at the end of this statement.
        after(2, [cover = cover()] {});
    });
    onTap("maskBtn", [this] {
        // The first touch lays the spotlight around the button and gives the button a new action.
        // The second removes the light and calls masks() again, which restores the first action,
        // so the button can go round any number of times. The inner action keeps a Ref and tests
        // it, since the light may have gone by other means.
        Spotlight& light = make<Spotlight>(List<Ref<Node>>{ui["maskBtn"]});
        onTap("maskBtn", [this, light = Ref<Spotlight>(light)] {
            if (light) light->remove();
            masks();
        });
    });
}

// Makes up a player, then ties labels and buttons to it. The login sample comes before the level,
// money and badges, so that these calls have the last word on what they set. The account name is
// given to both the connection and the session, which keeps the two in step.
void Demo::hero() {
    connection().account = player().session.account = "yunzhong";
    player().login(Value::parse(R"({"1": {"name": "云中客", "resId": 1}, "open": {"appstore": 1}})"));
    player().set({.level = 8, .power = 12864, .stamina = 86, .energy = 45});
    player().celebrate();
    player().setMoney({.gold = 5280, .silver = 836000});
    player().setBadge(Badge::SystemMail, 3);
    player().setBadge(Badge::SignIn, 1);

    showWallet(*this, ui);
    onTap("earnBtn", [] { player().setMoney({.gold = player().gold() + 100}); });
    // The text is a function, not a fixed string, so that it can be read afresh from the player
    // when the notice arrives.
    follow(*this, ui["levelLabel"], NoticeKey::MainMenuScene_Update,
           [] { return fmt::format("{}级", player().level()); });
    onTap("growBtn", [this] {
        player().set({.level = player().level() + 5});
        // Walks through the star counts as the level grows. From level 8 the touches give 13, 18,
        // 23, 28, 33 and 38, hence 2, 3, 4, 5, 6 and, because 38 / 5 % 7 is 0, none.
        ui.get<Stars>("stars").set(player().level() / 5 % 7, 5);
    });
    // Takes a moment in game time, not a length, so 90 seconds are added to the present.
    countDown(ui["timeLabel"], gameTime().now() + 90, [] { toast("体力已恢复"); }, {.text = "#v1#后恢复体力"});

    showBadges(*this, ui,
               {{"mailBtn", {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail}, BadgeLook::Number},
                {"signBtn", {Badge::SignIn}}});
    onTap("mailBtn", [] { player().setBadge(Badge::SystemMail, player().badge(Badge::SystemMail) - 1); });
    onTap("signBtn", [] { player().setBadge(Badge::SignIn, 0); });
    // The destination is ignored and a toast shown in its place, so the jump can be tried without
    // leaving the menu.
    setJumps(ui, {{"arenaBtn", GAME_STATE::STATE_ARENA, OPENCHECK_TYPE::JingJiChang}},
             [](Destination) { toast("擂台已开，请"); });
}

void Demo::texts() {
    onTap("richBtn", [this] { open<Letter>(); });
    onTap("cardsBtn", [this] { open<HeroCards>(); });
    onTap("listBtn", [this] { stage().push(*this, std::make_unique<DemoList>()); });
    onTap("nameBtn", [this] { open<RenameBox>({.done = [](const std::string& name) { toast("幸会，" + name); }}); });
}

void Demo::items() {
    List<Reward> things = {{Thing::hero(107)}, {{.kind = ITEM_TYPE::chongwu, .id = 10012}}};
    for (const int id : {1033, 2005, 107, 1101, 4088, 331, 9003}) things.push_back({Thing::item(id), 12});
    ui.get<RewardView>("rewards").set(things);
    // The action holds its own copy, because the local list is gone by the time the button is
    // touched.
    onTap("rewardsBtn", [things] { showRewards(things); });
    onTap("iconsBtn", [this] { stage().push(*this, std::make_unique<IconRoom>()); });
    onTap("saleBtn", [this] { stage().push(*this, std::make_unique<SaleRoom>()); });
    onTap("boughtBtn", [] { showBought({Thing::item(4011), 50}); });
}

void Demo::frame() {
    // Logs in before running then, for screens that need a real player. A reply with 1 under "3"
    // leads to RoleScene instead, and then is dropped. Otherwise the reply fills the player first
    // and the heart starts after it, so both are ready when then runs.
    const auto enter = [this](std::function<void()> then) {
        send(request::login, {}, {.then = [then](const Value& reply) {
                 if (reply["3"].toInt() == 1) return stage().replace(std::make_unique<RoleScene>());
                 player().login(reply);
                 heart().start();
                 then();
             }});
    };
    // Captures by value, since enter is a local of frame() and the touch comes long after it has
    // returned.
    onTap("homeBtn", [=] { enter([] { navigator().changeState(GAME_STATE::STATE_MAIN_MENU); }); });
    onTap("oldHomeBtn", [=, this] {
        enter([this] { stage().push(*this, std::make_unique<HomeScene>(HomeScene::Options{.older = true})); });
    });
    onTap("updateBtn", [this] { open<UpdateTest>(); });
    onTap("accountBtn", [this] { open<UserLogin>(); });
    onTap("levelBtn", [this] {
        // The level goes up before the call, so that there is a rise to celebrate.
        player().set({.level = player().level() + 4});
        celebrateLevel(*this, [] { toast("庆贺完毕"); });
    });
    onTap("newsBtn", [this] { stage().push(*this, std::make_unique<NewsRoom>()); });
    onTap("heroesBtn", [this] { stage().push(*this, std::make_unique<Heroes>()); });
    onTap("pickerBtn", [this] {
        // Runs on the reply, because the heroes to choose from come out of its cards. The dungeon
        // and system given here must match the aid and sysId sent below, both 2.
        const auto choose = [this](const Value& reply) {
            stage().push(*this,
                         std::make_unique<HeroPicker>(HeroPicker::Options{.mode = FormSettingType::HuoDongFuBenType,
                                                                          .heroes = candidatesFrom(reply["cards"]),
                                                                          .dungeon = 2,
                                                                          .system = 2}));
        };
        send(request::activityDungeon, {{"aid", 2}, {"sysId", 2}}, {.then = choose});
    });
    onTap("mapBtn", [this] {
        // The replies themselves are not looked at. Once all are in, campaign() is asked how far
        // the player has come, and with no world reached the map stays closed.
        sendAll(*this, campaign().worldQuestions(0), [this](const List<Value>&) {
            if (campaign().furthest().world) stage().push(*this, std::make_unique<WorldScene>(0, false));
        });
    });
}

void Demo::battles() {
    // Gives any battle the same ending and pushes it on the stage. An end set by the caller is
    // overwritten here. The result box takes coins from "4" and things from "3" of the reply, and
    // its leave action refers to the host that opened it.
    const auto fight = [this](Battle battle) {
        battle.end = [](BattleHost& host, const Value& reply) {
            host.open<BattleResult>({.won = host.won(),
                                     .name = "演武",
                                     .coins = rewardsFrom(reply["4"]),
                                     .things = rewardsFrom(reply["3"]),
                                     .leave = [&host] { host.leave(); }});
        };
        stage().push(*this, std::make_unique<BattleHost>(std::move(battle)));
    };
    // A battle for one stage. Its question ignores the number it is handed and asks for the same
    // stage each time, unlike the waves below.
    const auto stageFight = [](int stage) {
        return Battle{.stage = stage,
                      .ask =
                          [stage](int) {
                              return Question{request::fightStage, {{"id", stage}, {"type", 1}}};
                          },
                      .skips = true};
    };
    // Goes through the navigator with hand-made level data, so the shared ending from fight() does
    // not apply to it.
    onTap("firstBattleBtn", [] {
        navigator().changeState(GAME_STATE::STATE_BATTLE_FISRT,
                                Value::object({{"levelData", Value::object({{"id", 110101}})}, {"grade", 1}}));
    });
    onTap("wavesBtn", [=] {
        fight({.kind = BattleKind::JINGYING_FUBEN,
               .stage = 1,
               .ask =
                   [](int wave) {
                       // The wave number goes out as npc, so each wave is a question of its own:
                       // wave 2 asks for id 1 with npc 2.
                       return Question{request::fightElite, {{"id", 1}, {"npc", wave}}};
                   },
               .skips = true});
    });
    onTap("lossBtn", [=] { fight(stageFight(2)); });
    onTap("bossBtn", [=] {
        fight({.kind = BattleKind::WORLDBOSS_FUBEN, .ask = [](int) { return Question{request::fightWorldBoss}; }});
    });
    onTap("storyBattleBtn", [=] {
        // Starts from the plain battle of stage 1 and changes just the kind, so question and
        // skipping stay the same.
        Battle battle = stageFight(1);
        battle.kind = BattleKind::DRAMA_FUBEN;
        fight(battle);
    });
}

DemoList::DemoList() : Screen(static_cast<Widget&>(*this)) {
    make<Picture>("scene/wood", size()).setPosition({size().width / 2, size().height / 2});
    load("demo/list", *this, size());
    // The order must follow the tabs, since page_ is the index into it. Being static, the array
    // outlives the constructor and can be used in the row function without a capture.
    static constexpr ITEM_TYPE kinds[] = {ITEM_TYPE::daoju, ITEM_TYPE::wuxue, ITEM_TYPE::lipin};
    list_.open(ui["listView"],
               {
                   .rows =
                       [this] {
                           // Goes through the whole item table at each filling and keeps the kind
                           // of the current page. It reads page_ when called, so a refresh is
                           // enough to switch kinds.
                           List<Thing> things;
                           for (const Value row : table("data_item_item").rows())
                               if (const Thing thing = Thing::item(row["id"].toInt()); thing.kind == kinds[page_])
                                   things.push_back(thing);
                           return things;
                       },
                   .layout = "demo/list_row",
                   .bind =
                       [](Ui& row, const Thing& thing) {
                           row.picture("iconSprite", thing.icon());
                           row.text("nameLabel", thing.name(), thing.color());
                           row.text("infoLabel", thing.describe());
                       },
                   .touch = {{"useBtn", [](const Thing& thing) { toast(tr("@Use") + thing.name()); }}},
                   .tap = [this](const Thing& thing) { open<Ask>({.text = thing.describe(), .title = thing.name()}); },
                   .place = "demo",
               });
    tabs({"tab1", "tab2", "tab3"}, [this](int tab) {
        // Must be set before the refresh, which would otherwise gather the items of the tab just
        // left.
        page_ = tab;
        list_.refresh(Keep::Top);
    });
    onTap("backBtn", [this] { stage().pop(*this); }, {.sound = sfx::close});
}
