/*
 * Shows the event for limited heroes, with the player's luck and points, the chests, the ranking
 * and the two kinds of draw. The page itself keeps the index of the hero on view and reads heroes,
 * luck and points from limitedHeroes() whenever it redraws. refetch() fills that model, after
 * which showHero() and showState() draw it. A draw runs from confirmHeroDraw() through draws_ to
 * openDrawnHeroPopup(), and the reply has to be merged into the model in between, since the popup
 * reads its result there.
 */
#include "game/Luck/LimitedHeroPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Activity/HubPages.h"
#include "game/Gift/ClaimGift.h"
#include "game/Player/FullBags.h"
#include "game/Shop/NewHeroes.h"
#include "net/Refetch.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/CostView.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"
#include "ui/ItemInfo.h"
#include "ui/Landscape.h"
#include "ui/PointsChestPopup.h"
#include "ui/Stars.h"
#include "ui/Swipe.h"
#include "ui/Toast.h"

namespace {

constexpr int rulesMessage = 17, notYetFreeMessage = 18, fullLuckMessage = 19, freeDrawMessage = 20;
constexpr float spaceBelowFigure = 70, maxFigureWidth = 240, figureHeightPerWidth = 500.f / 460;
const HubPageRegistrar limitedHero{HubPageId::LimitedHero,
                                   {.build = pageBuilder<LimitedHeroPage>(), .requiredFeature = Feature::LimitedHero}};

}  // namespace

LimitedHeroPage::LimitedHeroPage(Size size)
    : Page(size, "luck/limited"), draws_(*this, {ItemKind::Hero}, [this](const List<DrawnItem>& heroes) {
          // This handler gets the heroes but no reply to merge, so the model is brought up to date
          // by a full refetch.
          openPopup<DrawResultPopup>(newHeroesOptions(*this, heroes));
          refetch();
      }) {
    showLandscape(ui, "sceneSprite", "luck/heroes");
    // The width follows from the free height, so that the figure keeps its shape. With limit_bg
    // 300 high, (300 - 70) * 460 / 500 gives about 212; from about 331 on, maxFigureWidth decides.
    const float figureWidth =
        std::min(maxFigureWidth, (ui["limit_bg"].size().height - spaceBelowFigure) / figureHeightPerWidth);
    ui["heroSprite"].setSize({figureWidth, figureWidth * figureHeightPerWidth});
    loopEffect(*this, ui["goldBtn"], "xianshihaojie_yuanbaochouqu",
               // The effect lies below the button's text.
               {.zOrder = -1});
    fullLuckEffect_ = loopEffect(*this, ui["luckBar"], "xianshihaojie_xingyunzhiman");
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.text = messageText(rulesMessage)}); });
    onTap("left_arrow", [this] { showHero(shownHeroIndex_ - 1); });
    onTap("right_arrow", [this] { showHero(shownHeroIndex_ + 1); });
    ui.setText("freeBtn", tr("@drawFree"));
    ui.setText("goldBtn", tr("@drawGold"));
    onTap("freeBtn", [this] { confirmHeroDraw(FreeDraw); });
    onTap("goldBtn", [this] { confirmHeroDraw(GoldDraw); });
    // The swipe handler returns whether there is a neighbour, so it checks the range itself rather
    // than relying on the clamping in showHero(). Of three heroes, a step of 1 from index 2 gives
    // 3 and is refused.
    addSwipeArea(ui["limit_bg"], {.onSwipeToNeighbour =
                                      [this](int indexStep) {
                                          const int next = shownHeroIndex_ + indexStep;
                                          if (next < 0 || next >= int(limitedHeroes().featuredHeroes().size()))
                                              return false;
                                          showHero(next);
                                          return true;
                                      },
                                  .onTap =
                                      [this] {
                                          const List<Item> heroes = limitedHeroes().featuredHeroes();
                                          if (shownHeroIndex_ < int(heroes.size()))
                                              showItemInfo(heroes[std::size_t(shownHeroIndex_)]);
                                      },
                                  .movedNode = &ui["heroSprite"]});
    ranking_.attachTo(ui["table_bg"], {.records = [] { return limitedHeroes().ranking(); },
                                       .layout = "luck/limited_rank",
                                       .fillRow =
                                           [](Ui& row, const LimitedHeroes::RankingEntry& rank) {
                                               row.setText("nameLabel", fmt::format("{}.{}", rank.position, rank.name));
                                               row.setText("scoreLabel", std::to_string(rank.points));
                                           },
                                       .gap = 2});
    ui.setVisible("all", false);
    refetch();
}

// Loads the model first, because the end time, the heroes and showState() are read from it.
// Passing the index back to showHero() keeps the hero on view, or picks the last one if the list
// has become shorter.
void LimitedHeroPage::refetch() {
    fetchUntilSuccessful(*this, request::limitedHeroState, {}, [this](const Json& reply) {
        limitedHeroes().load(reply);
        ui.setText("datesLabel",
                   tr("@ActivityTime", dateText(reply["act_start_time"]), dateText(reply["act_end_time"])));
        endCountdown_.showCountdownAndReportEnd(ui["rest_time_ttf"], limitedHeroes().endsAt());
        ui.setVisible("all", true);
        showHero(shownHeroIndex_);
        showState();
    });
}

// Redraws what depends on the model, apart from the hero on view. It sends no request, so it can
// also serve when the wait for a free draw is over or a popup closes.
void LimitedHeroPage::showState() {
    const LimitedHeroes& heroes = limitedHeroes();
    const bool isFree = heroes.nextFreeDrawAt().hasPassed();
    showDrawPrice(ui, "free",
                  isFree ? DrawPrice{.textIfFreeNow = tr("@DrawCardFree")} : DrawPrice{.otherPriceText = "00:00:00"});
    // An earlier call may have started a countdown in this label. It has to be stopped once the
    // draw is free, or it would write over the text for a free draw.
    if (isFree)
        stopCountdown(ui["freePrice"]);
    else
        startCountdown(ui["freePrice"], heroes.nextFreeDrawAt(), onlyWhileAlive([this] { showState(); }));
    showDrawPrice(ui, "gold", {.cost = {Item::fromItemTable(ItemCost::goldId), heroes.costGoldPerDraw()}});
    ui.setText("tag_vip", heroes.minVipLevelForGoldDraw() > 0 ? tr("@vipNeeded", heroes.minVipLevelForGoldDraw()) : "");

    // The maximum is raised to at least 1 for the division and for the effect, which therefore
    // stays hidden at 0 of 0. Luck 45 of 60 fills three quarters of the bar.
    const int maxLuck = heroes["max_luck_num"].toInt();
    ui.setShare("luckBar", std::clamp(float(heroes.luck()) / float(std::max(maxLuck, 1)), 0.f, 1.f));
    ui.setText("luckLabel", fmt::format("{}/{}", heroes.luck(), maxLuck));
    fullLuckEffect_->setVisible(heroes.luck() >= std::max(maxLuck, 1));
    ui.setText("rank", heroes.ownPositionText());
    ui.setText("score", std::to_string(heroes.ownPoints()));
    ui.get<RichText>("ttf_node").setText(guaranteeText());
    ui.get<RichText>("prizes").setText(rankingRewardsText());
    ranking_.refresh();
    showChests();
}

// With no heroes, index and view stay as they are. Otherwise the index is clamped, and an arrow
// shows only where a neighbour exists: at index 0 of three, only the right one.
void LimitedHeroPage::showHero(int heroIndex) {
    const List<Item> heroes = limitedHeroes().featuredHeroes();
    if (heroes.empty()) return;
    shownHeroIndex_ = std::clamp(heroIndex, 0, int(heroes.size()) - 1);
    const Item& hero = heroes[std::size_t(shownHeroIndex_)];
    ui.setPicture("heroSprite", hero.largePictureName());
    ui.setText("cur_hero_name", hero.name(), hero.color());
    ui.get<Stars>("stars").setCount(hero.quality());
    ui.setVisible("left_arrow", shownHeroIndex_ > 0);
    ui.setVisible("right_arrow", shownHeroIndex_ + 1 < int(heroes.size()));
}

RichString LimitedHeroPage::guaranteeText() const {
    const int remainingDraws = limitedHeroes()["rest_luck_num"].toInt();
    return remainingDraws > 0 ? tr("@DrawCardForHero", remainingDraws) : tr("@DrawCardForHero2");
}

// positions matches the three lists of rewardHeroesByPositionBand() by index, so a further band
// needs an entry in both. A band without heroes still gets its line.
RichString LimitedHeroPage::rankingRewardsText() const {
    const char* const positions[] = {"1", "2-3", "4-20"};
    RichString text;
    const List<List<Item>> heroesByPosition = limitedHeroes().rewardHeroesByPositionBand();
    for (std::size_t band = 0; band < heroesByPosition.size(); ++band) {
        text.runs.push_back(tr("@Rank") + positions[band] + tr("@kehuode"));
        for (std::size_t i = 0; i < heroesByPosition[band].size(); ++i) {
            if (i > 0) text.runs.push_back("、");
            text.runs.push_back({heroesByPosition[band][i].name(), heroesByPosition[band][i].color()});
        }
        text.runs.push_back("\n");
    }
    const Json heroCount = limitedHeroes()["lcb"]["reward4"][0];
    text.runs.push_back(tr("@Rank") + "21-50" + tr("@kehuode"));
    text.runs.push_back({tr("@fiveStars", heroCount.toString()), qualityColor(5)});
    return text;
}

// The chests stand at equal distances, so each part of the bar has its own scale.
void LimitedHeroPage::showChests() {
    const List<LimitedHeroes::Chest> chests = limitedHeroes().chests();
    const float points = float(limitedHeroes().ownPoints());
    float reachedChests = 0, previousPoints = 0;
    // Adds up how much of each stretch between chests is covered, each counting from 0 to 1.
    // Chests at 50, 150 and 350 with 100 points give 1 + 0.5 + 0, so the bar is filled to 1.5 / 3,
    // midway between the first and the second chest. The divisor is at least 1, as two chests may
    // need equally many points. The chests must come in order of rising points.
    for (const LimitedHeroes::Chest& chest : chests) {
        reachedChests +=
            std::clamp((points - previousPoints) / std::max(float(chest.neededPoints) - previousPoints, 1.f), 0.f, 1.f);
        previousPoints = float(chest.neededPoints);
    }
    ui.setShare("progressNode", reachedChests / std::max(1.f, float(chests.size())));
    ui["chestsNode"].destroyChildren();
    for (std::size_t i = 0; i < chests.size(); ++i) {
        Ui chest;
        // With three chests the anchors are 1/3, 2/3 and 1, the same shares that the bar reaches
        // at their points.
        ui["chestsNode"].addChild(loadLayout("luck/limited_chest", chest),
                                  {.parentAnchor = Point{float(i + 1) / float(chests.size()), 0.5f}});
        Node& button = chest["chest"];
        button.setName(fmt::format("chest{}", i + 1));
        chest.setText("chestLabel", std::to_string(chests[i].neededPoints));
        chest.setPicture("chest", chests[i].isClaimed ? "chest/open" : "chest");
        attractAttention(button, !chests[i].isClaimed && points >= float(chests[i].neededPoints));
        onTap(button, [this, i] { openChestPopup(i); });
    }
}

// The chest is copied, so the popup and the claim keep its items while the model changes.
// showChests() must find the chest marked as claimed, or it would draw it closed and still calling
// for attention.
void LimitedHeroPage::openChestPopup(std::size_t chestIndex) {
    const LimitedHeroes::Chest chest = limitedHeroes().chests().at(chestIndex);
    const auto claim = [=, this] {
        claimGift(*this, request::openLimitedChest, {{"index", int(chestIndex)}},
                  {.items = chest.items,
                   .updateModels = [chestIndex](const Json&) { limitedHeroes().markChestClaimed(chestIndex); },
                   .onBeforeRewards = [this](const Json&) { showChests(); },
                   .refetchAfterFailure = [this] { refetch(); }});
    };
    open<PointsChestPopup>({.title = tr("@xianshihaojiejianglitishi"),
                            .neededPoints = chest.neededPoints,
                            .ownedPoints = limitedHeroes().ownPoints(),
                            .isClaimed = chest.isClaimed,
                            .items = chest.items,
                            .onClaim = claim});
}

// The checks come before any request: the event must be running, a free draw must be due, and a
// gold draw needs both the price and the VIP level, which share one message.
void LimitedHeroPage::confirmHeroDraw(DrawKind drawKind) {
    const bool isFree = drawKind == FreeDraw;
    const LimitedHeroes& heroes = limitedHeroes();
    if (!endCountdown_.checkRunning()) return;
    if (isFree && !heroes.nextFreeDrawAt().hasPassed()) return showToast(messageText(notYetFreeMessage));
    if (!isFree && (!Price{.basePrice = heroes.costGoldPerDraw()}.canTryToPay() ||
                    player().vipLevel() < heroes.minVipLevelForGoldDraw()))
        return showToast(tr("@PriceEnough") + tr("@orVip"));
    // loadDraw() has to run before the popup opens, since the drawn hero, the points and
    // luckFromLastDraw() come from the merged record.
    const auto updateModels = [](const Json& reply) {
        player().markItemsOutdated(ItemKind::Hero);
        limitedHeroes().loadDraw(reply);
    };
    const auto then = [=, this](const Json&) { openDrawnHeroPopup(drawKind); };
    // drawKind is sent as a number, 0 for gold and 1 for free. The event is asked about through a
    // function, so that it can be checked again later than the check above.
    draws_.confirmDraw(request::drawLimitedHero, {{"isFree", int(drawKind)}},
                       {.updateModels = updateModels,
                        .then = then,
                        .onLostReply = [this] { refetch(); },
                        .priceToDeduct = {.basePrice = isFree ? 0 : limitedHeroes().costGoldPerDraw()}},
                       [this] { return endCountdown_.checkRunning(); });
}

void LimitedHeroPage::openDrawnHeroPopup(DrawKind drawKind) {
    const LimitedHeroes& heroes = limitedHeroes();
    if (drawnPopup_) drawnPopup_->close();
    const Item hero = Item::hero(heroes["probItem"]["id"].toInt());
    const bool isLimitedHero = std::ranges::count(heroes.featuredHeroes(), hero.id, &Item::id) > 0;
    DrawResultPopup::Options options = newHeroesOptions(*this, {{{hero, 1}, heroes["probItem"]["objId"]}});
    options.message = guaranteeText();
    options.message.runs.push_back(
        "\n" + tr("@pointsNow", heroes["get_score"].toString(), heroes.ownPoints(), heroes.ownPositionText()));
    // The message for full luck needs both luck at its maximum and a featured hero. In other cases
    // the luck gained is named, if there is any: from 20 to 30 it is 10.
    if (heroes.isLuckFull() && isLimitedHero)
        options.message.runs.push_back("\n" + messageText(fullLuckMessage) + hero.name());
    else if (heroes.luckFromLastDraw() > 0)
        options.message.runs.push_back("\n" + tr("@LuckyPlus") + std::to_string(heroes.luckFromLastDraw()));
    if (drawKind == FreeDraw) options.message.runs.push_back("\n" + messageText(freeDrawMessage));
    options.nextDraws = {{tr("@recruitAgain"),
                          {.cost = {Item::fromItemTable(ItemCost::goldId), heroes.costGoldPerDraw()}},
                          [this] { confirmHeroDraw(GoldDraw); }}};
    DrawResultPopup& popup = open<DrawResultPopup>(std::move(options));
    // isLuckFull() is asked when the popup closes, not when it opens. Full luck calls for a fresh
    // state from the server; otherwise the merged reply is enough and the page is only redrawn.
    popup.setCloseHandler([this] { limitedHeroes().isLuckFull() ? refetch() : showState(); });
    drawnPopup_ = popup;
}
