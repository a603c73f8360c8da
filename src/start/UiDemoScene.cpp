/*
 * Fills a menu whose buttons try out popups, requests, labels, item views, screens and battles.
 * The constructor loads the layout first, because the connecting methods then look up its nodes by
 * name. A sample player is set up locally, so that the labels, badges and stars have values to
 * show, while the buttons for the home screen first log in and replace that player with the one
 * from the reply. Handlers mostly change the player or open something, and bound labels follow the
 * changes by themselves. The item list at the end is a scene of its own, whose tab index decides
 * which records its rows are made from.
 */
#include "start/UiDemoScene.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/EffectDefinition.h"
#include "engine/Picture.h"
#include "engine/ScrollView.h"
#include "game/Battle/BattleResultPopup.h"
#include "game/Battle/BattleScene.h"
#include "game/Campaign/WorldScene.h"
#include "game/Core/BaseScene.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/HeroCard.h"
#include "game/Core/HeroHeadView.h"
#include "game/Core/Navigator.h"
#include "game/Home/HomeScene.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Campaign.h"
#include "game/Player/FullBags.h"
#include "game/Player/LevelUpPopup.h"
#include "game/Setting/NewNamePopup.h"
#include "net/ConnectionDetails.h"
#include "net/requests/Account.h"
#include "net/requests/Campaign.h"
#include "net/requests/Contest.h"
#include "start/DemoPages.h"
#include "start/GameEntry.h"
#include "start/RoleCreationScene.h"
#include "start/TestAccountPopup.h"
#include "ui/Animations.h"
#include "ui/Badges.h"
#include "ui/CountPopup.h"
#include "ui/Countdown.h"
#include "ui/FeatureLock.h"
#include "ui/GoldOffer.h"
#include "ui/InputBlocking.h"
#include "ui/RewardsView.h"
#include "ui/Stars.h"
#include "ui/Swipe.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr RequestType slow{"demo", "slow"}, refused{"demo", "refused"}, over{"demo", "over"};

// A long text with everything that markup can contain.
struct Letter : Popup {
    Letter() : Popup({.layout = "demo/letter"}) {
        auto& text = ui.get<RichText>("textLabel");
        // `fmt::format` fills the single pair of braces with the name, so any other brace in this
        // text would have to be doubled. The name passes through `escapeMarkup` because it is
        // plain text and contains a slash, which also occurs in the tags.
        text.setText(parseMarkup(fmt::format(
            "<font size=\"26\" color=\"#8f2a23\">江湖快报</font></br>"
            "昨夜三更，<font color=\"#8a35c6\">{}</font>独上华山，连胜<font size=\"30\" "
            "color=\"#c0301f\">十二</font>场，"
            "得<img src=\"coin/gold\"/><font color=\"#855400\">5000</font>，名动天下。胜场：12#8260;15。</br></br>"
            "各路英雄若有不服，可往<a href=\"http://example.com/arena?page=1\"><font "
            "color=\"#19629a\">论剑台</font></a>一试身手。",
            escapeMarkup("云/中客"))));
        // A tapped link only shows its address in a toast; nothing is opened.
        text.onLinkTap([](const std::string& address) { showToast(address); });
        // Comes after `setText`, since the length of the text decides how much there is to scroll.
        ui.get<ScrollView>("scroll").fitContent(ScrollReset::ToStart);
    }
};

// Shows that files of an installed update are used at once: each button plays or shows one of them.
struct UpdateTest : Popup {
    UpdateTest() : Popup({.layout = "demo/update_test", .closeButtonNames = {"tag_close"}}) {
        onTap("testMusic", [] { audio().play("u_testmusic"); });
        onTap("testAnim", [this] {
            // Has to come before the effect is made, so that "yanlong" is looked up among the
            // descriptions as they are now and not as they were read earlier.
            effectLibrary().reloadDescriptions();
            ui["animNode"].makeChild<Effect>("yanlong").place({.parentAnchor = Point{0.5f, 0.5f}});
        });
        onTap("testRes", [this] {
            ui["spriteNode"]
                .makeChild<Picture>("testanim/bixiejiandian1.png")
                .place({.parentAnchor = Point{0.5f, 0.5f}});
        });
    }
};

// Heroes through which the player can swipe.
struct HeroCards : Popup {
    HeroCards() : Popup({.layout = "demo/hero"}) {
        show(0);
        addSwipeArea(ui["area"], {.onSwipeToNeighbour = [this](int indexStep) { return show(indexStep); },
                                  .onTap = [this] { runAction(panel(), shake(3)); },
                                  .movedNode = &ui["heroSprite"]});
        // The result of `show` isn't needed here: on the last hero it returns false and the card
        // keeps the hero it had.
        onTap("turnBtn", [this] { runAction(ui["heroSprite"], flipCard([this] { show(1); })); });
    }
    // Moves by `indexStep` rows and redraws; a step of 0 only draws the current hero. The return
    // value tells the swipe area whether there was a neighbour. With 10 rows and the index at 9, a
    // step of 1 gives 10, so the method returns false before it changes anything.
    bool show(int indexStep) {
        const Json& all = table("data_card_card").rows();
        if (heroIndex_ + indexStep < 0 || heroIndex_ + indexStep >= int(all.listSize())) return false;
        heroIndex_ += indexStep;
        const Item hero = Item::hero(all[heroIndex_]["id"].toInt());
        ui.setText("titleLabel", hero.name());
        ui.setPicture("heroSprite", hero.largePictureName());
        ui.get<Stars>("stars").setCount(hero.quality());
        return true;
    }
    // A row of the hero table, not a hero id. Starting at 4 leaves four heroes to swipe back to,
    // but the table must have at least five rows, or the first `show(0)` draws nothing.
    int heroIndex_ = 4;
};

// The usual frame of a screen, with stamina in place of money, and all ways to show a hero.
struct Heroes : BaseScene {
    Heroes() : BaseScene({.showsStaminaInsteadOfMoney = true}) {
        const Rect box = contentArea();
        // Puts column `i` at x = 110 + 140 * i, which gives 110, 250, 390 and 530. `down` is
        // measured from the upper edge of the content area, since y grows upwards.
        const auto at = [&](int i, float down) {
            return Placement{.offset = Point{110 + 140 * float(i), box.y + box.height - down}};
        };
        // The four differ on purpose: with and without a rank, with life at a third, at zero or
        // not given, and in two selection states. The loop below counts to 4, so it has to change
        // along with this list.
        const HeroHeadView::Options looks[] = {
            {.heroId = 1, .rank = 3, .level = 38},
            {.heroId = 101, .level = 20, .life = SoftCappedAmount{300, 900}, .state = HeroSelectionState::Selected},
            {.heroId = 102, .rank = 2, .level = 31, .life = SoftCappedAmount{0, 900}},
            {.heroId = 103, .level = 7, .state = HeroSelectionState::Supporting}};
        for (int i = 0; i < 4; ++i) {
            addChild(std::make_unique<HeroHeadView>(looks[i]), at(i, 100));
            // Shows the same hero and rank as the head above it, with 0, 2, 4 and 6 stars from
            // left to right.
            addChild(std::make_unique<HeroCard>(
                         HeroCard::Options{.heroId = looks[i].heroId, .rank = looks[i].rank, .starCount = i * 2}),
                     at(i, 300));
        }
    }
};

}  // namespace

UiDemoScene::UiDemoScene() : UiController(static_cast<Widget&>(*this)) {
    makeChild<Picture>("scene/wood", size()).setPosition({size().width / 2, size().height / 2});
    addLayout("demo/menu", *this, size());
    connectMessageButtons();
    connectQuestionButtons();
    connectRequestButtons();
    connectInputBlockButtons();
    loadAndShowSamplePlayer();
    connectTextButtons();
    connectItemButtons();
    connectScreenButtons();
    connectBattleButtons();
}

void UiDemoScene::connectMessageButtons() {
    onTap("toastBtn", [] { showToast("体力不足，请稍候再战"); });
    onTap("toastsBtn", [] {
        for (const char* text : {"获得银币 3000", "获得经验 120", "张飞升到了 12 级"}) showToast(text);
    });
    onTap("longToastBtn",
          [] { showToast("恭喜柳随风在江湖奇遇中招募到六星侠客赵云，从此威震江湖，天下谁人不识君！"); });
    onTap("bannerBtn", [] { showBanner("合成成功"); });
}

void UiDemoScene::connectQuestionButtons() {
    onTap("noticeBtn", [this] { open<QuestionPopup>({.text = "服务器将于今夜子时维护，请少侠提前下线歇息。"}); });
    onTap("questionBtn", [this] {
        open<QuestionPopup>({.text = "确定要离开帮派吗？", .onConfirmed = [] { showToast("江湖路远，后会有期"); }});
    });
    onTap("threeBtn", [this] {
        open<QuestionPopup>({.text = "前方三条岔路，走哪一条？",
                             .answers = {{"左", [] { showToast("左边是客栈"); }},
                                         {"中", [] { showToast("中间是山门"); }},
                                         {"右", [] { showToast("右边是渡口"); }}},
                             .closeButton = QuestionPopup::CloseButton::OnlyCloses});
    });
    onTap("costBtn", [this] {
        offerPurchase(*this, {.questionWithoutPrice = "为背包增加10个位置？",
                              .goldPrice = 50,
                              .requirement = Requirement::none(),
                              .onAccepted = [] { showToast("背包已扩展"); }});
    });
    onTap("piecesBtn", [this] {
        open<QuestionPopup>({.text = {"解除与 ",
                                      {"<柳随风>", rgb(0x855400)},
                                      " 的好友关系？\n双方将失去 ",
                                      TextRun::image("coin/jade"),
                                      {" 300", rgb(0x1e8a48)},
                                      " 点默契"},
                             .onConfirmed = [] { showToast("已解除"); },
                             .title = "好友"});
    });
    onTap("stayingBtn", [this] {
        // The `false` of the second answer keeps the popup open after the tap, so that the reply
        // can close it. The weak reference is kept for `sendSlowRequestThenClosePopup`, which has
        // no other way to reach this popup.
        popupOpenUntilReply_ = open<QuestionPopup>(
            {.text = "等服务器答复之后，这一问才会关闭。",
             .answers = {{tr("@quxiao")}, {"去问", [this] { sendSlowRequestThenClosePopup(); }, false}}});
    });
    onTap("alertBtn", [] { showAlert("数据异常，请重新打开界面"); });
    onTap("fullBtn", [this] { showFullBagsPopup(); });
    // The note is worked out from the chosen count at 500 experience for each pill, so the full 36
    // show 18000.
    onTap("countBtn", [this] {
        open<CountPopup>({.title = tr("@Use"),
                          .text = {{"大经验丹", rgb(0x8a35c6)}, "，现有 36 颗"},
                          .maxCount = 36,
                          .noteFor =
                              [](int count) {
                                  return RichString{"共得经验 ", {std::to_string(count * 500), rgb(0x1e7d43)}};
                              },
                          .onConfirmed = [](int count) { showToast(fmt::format("用掉了 {} 颗", count)); }});
    });
}

void UiDemoScene::showFullBagsPopup() {
    askToMakeSpace(Json::parse(R"([{"type": 7, "curCnt": 50, "cost": 50, "size": 5}])"),
                   onlyWhileAlive([] { showToast("装得下了"); }));
}

void UiDemoScene::sendSlowRequestThenClosePopup() {
    send(slow, {}, {.then = [this](const Json&) {
             // The player can close the popup with the first answer while the request is still
             // under way. The weak reference is then empty and there is nothing left to close.
             if (popupOpenUntilReply_) popupOpenUntilReply_->close();
         }});
}

void UiDemoScene::connectRequestButtons() {
    onTap("slowBtn", [this] { send(slow, {}, {.then = [](const Json&) { showToast("终于等到了"); }}); });
    // This request and the next are sent without handlers, so whatever the player sees of their
    // outcome comes from the common handling of requests.
    onTap("refusedBtn", [this] { send(refused); });
    onTap("overBtn", [this] { send(over); });
}

void UiDemoScene::connectInputBlockButtons() {
    onTap("coverBtn", [this] {
        showToast("两秒之内，什么也按不动");
        // The lambda does nothing but own the cover. Input stays blocked as long as the timer
        // holds the lambda, and is released with it after two seconds. Without the capture the
        // cover would be gone at once.
        runAfter(2, [cover = blockScreenInput()] {});
    });
    onTap("maskBtn", [this] {
        Spotlight& light = makeChild<Spotlight>(List<WeakRef<Node>>{ui["maskBtn"]});
        // Makes the button a switch: the first tap puts the spotlight on the button itself, and
        // this handler takes over for the second tap. It holds the spotlight weakly, as that may
        // have been destroyed in the meantime.
        onTap("maskBtn", [this, light = WeakRef<Spotlight>(light)] {
            if (light) light->destroy();
            // Gives the button its first handler back, so that the next tap lights it again. This
            // stays the last step, because it sets a new handler while this one is still running.
            connectInputBlockButtons();
        });
    });
}

void UiDemoScene::loadAndShowSamplePlayer() {
    player().loginDetails.account = "yunzhong";
    // Comes before the updates below, because it clears the models and would take their values
    // with it.
    player().clearModelsAndLoadRole(Json::parse(R"({"1": {"name": "云中客", "resId": 1}, "open": {"appstore": 1}})"));
    player().updateStats({.level = 8, .power = 12864, .stamina = 86, .energy = 45});
    // Counts level 8 as already announced. Otherwise the rise to it would be among the gains that
    // "levelBtn" celebrates later.
    player().markLevelAnnouncedAndGainsIncluded();
    player().updateMoney({.gold = 5280, .silver = 836000});
    player().setBadgeCount(Badge::SystemMail, 3);
    player().setBadgeCount(Badge::SignIn, 1);

    bindWalletLabels(*this, ui);
    onTap("earnBtn", [] { player().updateMoney({.gold = player().gold() + 100}); });
    // The label is written anew at each `playerChanged` notice, so handlers such as that of
    // "growBtn" change only the player and never touch the label.
    bindLabel(*this, ui["levelLabel"], NoticeKey::playerChanged, [] { return fmt::format("{}级", player().level()); });
    onTap("growBtn", [this] {
        player().updateStats({.level = player().level() + 5});
        // Integer division gives one star for every five levels, and the remainder brings the
        // count back to 0 after 6. The first tap goes from level 8 to 13 and shows 2 stars; level
        // 33 shows 6, and level 38 shows none.
        ui.get<Stars>("stars").setCount(player().level() / 5 % 7, 5);
    });
    // The remaining time takes the place of `#v1#` in the template.
    startCountdown(ui["timeLabel"], TimePoint::in(90), [] { showToast("体力已恢复"); },
                   {.textTemplate = "#v1#后恢复体力"});

    // The mail button stands for three kinds of mail in one number, of which only the system mail
    // is given a count above. The sign button keeps the default style. The tap handlers below
    // change just the counts and leave the drawing to this binding.
    bindBadges(*this, ui,
               {{"mailBtn", {Badge::BattleMail, Badge::FriendMail, Badge::SystemMail}, BadgeStyle::Number},
                {"signBtn", {Badge::SignIn}}});
    onTap("mailBtn", [] { player().setBadgeCount(Badge::SystemMail, player().badgeCount(Badge::SystemMail) - 1); });
    onTap("signBtn", [] { player().setBadgeCount(Badge::SignIn, 0); });
    onTap("arenaBtn", [] {
        if (checkAccess(Feature::Arena)) showToast("擂台已开，请");
    });
}

void UiDemoScene::connectTextButtons() {
    onTap("richBtn", [this] { open<Letter>(); });
    onTap("nameBtn",
          [this] { open<NewNamePopup>({.onConfirm = [](const std::string& name) { showToast("幸会，" + name); }}); });
}

void UiDemoScene::connectItemButtons() {
    // Heroes and pets are described directly, while the ids in the loop are looked up in the item
    // table and come in stacks of 12. That makes nine stacks in all.
    List<ItemStack> items = {{Item::hero(107)}, {{.kind = ItemKind::Pet, .id = 10012}}};
    for (const int id : {1033, 2005, 107, 1101, 4088, 331, 9003}) items.push_back({Item::fromItemTable(id), 12});
    ui.get<RewardsView>("rewards").setRewards(items);
    // Copies the list, since the local one is gone by the time of a tap.
    onTap("rewardsBtn", [items] { showRewards(items); });
    onTap("iconsBtn", [this] { scenes().push(*this, std::make_unique<DemoIconsScene>()); });
    onTap("saleBtn", [this] { scenes().push(*this, std::make_unique<DemoSaleScene>()); });
    onTap("cardsBtn", [this] { open<HeroCards>(); });
    onTap("listBtn", [this] { scenes().push(*this, std::make_unique<DemoItemsScene>()); });
    onTap("boughtBtn", [] { showPurchasedItem({Item::fromItemTable(4011), 50}); });
}

void UiDemoScene::connectScreenButtons() {
    // Logs in before a screen that needs a real role. If the reply has no role, role creation
    // replaces all scenes and `then` is never called. Otherwise the role takes the place of the
    // sample player and the heartbeat starts, both before `then` opens the screen, so that it
    // finds the player's data loaded.
    const auto enter = [this](std::function<void()> then) {
        send(request::logInToGameServer, {}, {.then = [then](const Json& reply) {
                 if (hasNoRole(reply)) return scenes().replaceAll(std::make_unique<RoleCreationScene>());
                 player().clearModelsAndLoadRole(reply);
                 heartbeat().startAndFetchNews();
                 then();
             }});
    };
    // Copies `enter` into the handler, because the local is gone once this method returns. Going
    // through the navigator also means using the builder that `watchFirstScreenAfterLogin` has
    // wrapped.
    onTap("homeBtn", [=] { enter([] { navigator().goToScreen(ScreenId::HomeScreen); }); });
    // Pushes the scene on top of the menu and not through the navigator, since the old look is
    // chosen by an option of the scene.
    onTap("oldHomeBtn", [=, this] {
        enter(
            [this] { scenes().push(*this, std::make_unique<HomeScene>(HomeScene::Options{.isOldHomeScreen = true})); });
    });
    onTap("updateBtn", [this] { open<UpdateTest>(); });
    onTap("accountBtn", [this] { open<TestAccountPopup>(); });
    onTap("levelBtn", [this] {
        // The level has to rise first, because the celebration is about what has been gained since
        // the last announced level. On the sample player the first tap goes from 8 to 12.
        player().updateStats({.level = player().level() + 4});
        addLevelUpGainsAndCelebrate(*this, [] { showToast("庆贺完毕"); });
    });
    onTap("newsBtn", [this] { scenes().push(*this, std::make_unique<DemoBroadcastsScene>()); });
    onTap("heroesBtn", [this] { scenes().push(*this, std::make_unique<Heroes>()); });
    onTap("pickerBtn", [this] {
        // Runs on the reply, as the heroes to pick from are read from its "cards". Until then the
        // menu stays in front.
        const auto choose = [this](const Json& reply) {
            scenes().push(*this, std::make_unique<HeroPickerScene>(
                                     HeroPickerScene::Options{.mode = SquadMode::ActivityDungeonSquad,
                                                              .candidates = candidatesFrom(reply["cards"]),
                                                              .dungeonId = 2}));
        };
        send(request::activityDungeonDetails, {{"aid", 2}, {"sysId", 2}}, {.then = choose});
    });
    onTap("mapBtn", [this] {
        // Asks just for what the campaign still lacks of world 0, and opens the map after the
        // replies.
        sendAll(*this, campaign().requestsForMissingWorld(0), [this](const List<Json>&) {
            // A `worldId` of 0 for the furthest open stage leaves the player on the menu.
            if (campaign().furthestOpenStage().worldId) scenes().push(*this, std::make_unique<WorldScene>(0, false));
        });
    });
}

void UiDemoScene::connectBattleButtons() {
    // Gives every battle pushed from here the same result popup and leaves the rest of the options
    // to the caller. It takes them by value, so it can add to them and move them into the scene.
    const auto fight = [this](BattleOptions battle) {
        battle.showResult = [](BattleScene& host, const Json& reply) {
            // The popup is opened by the battle scene itself, which is why its answer may hold
            // `host` by reference. The reply keeps currencies under "4" and items under "3".
            host.open<BattleResultPopup>({.isWon = host.isWon(),
                                          .stageName = "演武",
                                          .currencies = itemStacksFrom(reply["4"]),
                                          .items = itemStacksFrom(reply["3"]),
                                          .leaveBattle = [&host] { host.leaveBattle(); }});
        };
        scenes().push(*this, std::make_unique<BattleScene>(std::move(battle)));
    };
    // Builds the options for a fight on one stage. The request ignores the wave number and is the
    // same each time. `stage` is captured by value, as the request is made long after this call
    // has returned.
    const auto stageFight = [](int stage) {
        return BattleOptions{.stageOrDungeonId = stage,
                             .requestForEachWave =
                                 [stage](int) {
                                     return Request{request::fightStage, {{"id", stage}, {"type", 1}}};
                                 },
                             .canSkipAtAnyLevel = true};
    };
    // Opened by way of the navigator, with its stage and grade passed as JSON, and not through
    // `fight`. The result popup set there therefore doesn't apply to this battle.
    onTap("firstBattleBtn", [] {
        navigator().goToScreen(ScreenId::OpeningBattleScreen,
                               Json::object({{"levelData", Json::object({{"id", 110101}})}, {"grade", 1}}));
    });
    onTap("wavesBtn", [=] {
        fight({.kind = BattleKind::EliteDungeonBattle,
               .stageOrDungeonId = 1,
               .requestForEachWave =
                   [](int wave) {
                       // Here the wave number goes into the request as "npc", so each wave asks
                       // for a different opponent, unlike in `stageFight`.
                       return Request{request::fightEliteDungeon, {{"id", 1}, {"npc", wave}}};
                   },
               .canSkipAtAnyLevel = true});
    });
    onTap("lossBtn", [=] { fight(stageFight(2)); });
    onTap("bossBtn", [=] {
        fight({.kind = BattleKind::WorldBossBattle,
               .requestForEachWave = [](int) { return Request{request::fightWorldBoss}; }});
    });
    onTap("storyBattleBtn", [=] {
        BattleOptions battle = stageFight(1);
        // Takes the options of stage 1 and changes only the kind, so the request stays that of an
        // ordinary stage fight.
        battle.kind = BattleKind::StoryBattle;
        fight(battle);
    });
}

DemoItemsScene::DemoItemsScene() : UiController(static_cast<Widget&>(*this)) {
    makeChild<Picture>("scene/wood", size()).setPosition({size().width / 2, size().height / 2});
    addLayout("demo/list", *this, size());
    // In the order of the three tabs, as `tabIndex_` is used as the index: tab 1 shows books. A
    // further tab needs a further kind here, or the index would run past the end. Being static,
    // the array can be used in the lambda without a capture.
    static constexpr ItemKind kinds[] = {ItemKind::Prop, ItemKind::Book, ItemKind::Gift};
    itemRows_.attachTo(
        ui["listView"],
        {
            .records =
                [this] {
                    List<Item> items;
                    // Goes through the whole item table each time the records are asked for and
                    // keeps the items of the current tab's kind. The list may therefore be empty,
                    // if the table has none of that kind.
                    for (const Json row : table("data_item_item").rows())
                        if (const Item item = Item::fromItemTable(row["id"].toInt()); item.kind == kinds[tabIndex_])
                            items.push_back(item);
                    return items;
                },
            .layout = "demo/list_row",
            .fillRow =
                [](Ui& row, const Item& item) {
                    row.setPicture("iconSprite", item.iconName());
                    row.setText("nameLabel", item.name(), item.color());
                    row.setText("infoLabel", item.description());
                },
            .onPartTap = {{"useBtn", [](const Item& item) { showToast(tr("@Use") + item.name()); }}},
            .onRowTap =
                [this](const Item& item) { open<QuestionPopup>({.text = item.description(), .title = item.name()}); },
            .lastVisitOffsetKey = "demo",
        });
    setUpTabs({"tab1", "tab2", "tab3"}, [this](int tab) {
        // Must be set before the refresh, which collects the records by this index. The list goes
        // back to its start, because the old offset belonged to the rows of another kind.
        tabIndex_ = tab;
        itemRows_.refresh(ScrollReset::ToStart);
    });
    onTap("backBtn", [this] { scenes().pop(*this); }, {.soundName = sfx::close});
}
