#include "game/Shop/RecruitPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Broadcast.h"
#include "game/Player/Bag.h"
#include "game/Player/FullBags.h"
#include "game/Shop/NewHeroes.h"
#include "game/Shop/RecruitCountChoicePopup.h"
#include "net/PlayerStatsRefetch.h"
#include "net/Refetch.h"
#include "net/requests/Shop.h"
#include "ui/CostView.h"
#include "ui/Countdown.h"
#include "ui/Landscape.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int tokenId = 4001, tenHeroTokenId = 4015;
constexpr int noTokenError = 400006, tooFewSlotsError = 3900031;
constexpr int heroesInSeries = 10, minAnnouncedQuality = 5;

struct RecruitOption {
    const char *buttonPrefix, *countdownLabel, *guaranteeLabel;
    int priceOfOne, priceOfTen;
    double maxWaitSeconds;
};
constexpr RecruitOption recruitOptions[] = {{},
                                            {"commonHero", nullptr, nullptr, 1, 0, 0},
                                            {"nbHero", "bCardDelayTimeLabel", "tag_first_4", 500, 0, 86400},
                                            {"superNBHero", "aCardDelayTimeLabel", "tag_first_5", 1500, 13888, 172800}};

// During a store review, no gold is sold, so heroes cost silver.
ItemStack priceStack(long long amount) {
    return {Item::fromItemTable(player().isInStoreReview() ? ItemCost::silverId : ItemCost::goldId), amount};
}

}  // namespace

RecruitPage::RecruitPage(Size size)
    : Page(size, "shop/recruit"),
      draws_(*this, {ItemKind::Hero}, [this](const List<DrawnItem>& heroes) { showHeroesOfLostReply(heroes); }) {
    onTap("commonHeroBtn", [this] { recruit(Novice); });
    onTap("nbHeroBtn", [this] { recruit(Adept); });
    onTap("superNBHeroBtn", [this] { offerMasterRecruits(); });
    nameForGuide("shangcheng_zhaomu", "nbHeroBtn");
    for (const RecruitKind kind : {Novice, Adept, Master}) {
        showLandscape(ui, fmt::format("way{}", int(kind)), fmt::format("shop/way_{}", int(kind)));
        ui.setText(std::string(recruitOptions[kind].buttonPrefix) + "Btn", tr("@recruit"));
        showDrawPrice(ui, recruitOptions[kind].buttonPrefix, {});
        ui.setEnabled(std::string(recruitOptions[kind].buttonPrefix) + "Btn", false);
    }
    refetch();
}

void RecruitPage::refetch() {
    fetchUntilSuccessful(*this, request::recruitingState, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void RecruitPage::loadAndShow(const Json& reply) {
    noviceTokenCount_ = reply["1"]["n"].toInt();
    tenHeroTokenCount_ = reply["1"]["count"].toInt();
    mastersUntilGuarantee_ = reply["3"].toInt();
    for (const RecruitKind kind : {Adept, Master}) {
        loadNextFreeRecruitTime(kind, reply["2"][kind - Adept]);
        hasFirstTimeGuaranteeByKind_[kind] = reply["4"].listSize() > 0 && !reply["4"][kind - 1].toBool();
    }
    for (const RecruitKind kind : {Novice, Adept, Master})
        ui.setEnabled(std::string(recruitOptions[kind].buttonPrefix) + "Btn", true);
    refreshPricesAndBadge();
}

void RecruitPage::loadNextFreeRecruitTime(RecruitKind kind, const Json& secondsUntilFree) {
    const double remainingSeconds = secondsUntilFree.toDouble(), maxSeconds = recruitOptions[kind].maxWaitSeconds;
    const bool isPossible = remainingSeconds >= 0 && remainingSeconds <= maxSeconds;
    if (!isPossible) showToast(tr("@fuwuqidjs"));
    nextFreeAtByKind_[kind] = TimePoint::in(isPossible ? remainingSeconds : maxSeconds);
}

void RecruitPage::refreshPricesAndBadge() {
    ui.setText("zhaomulingNumLabel", tr("@tokensHeld", noviceTokenCount_));
    player().setBadgeCount(Badge::Recruiting,
                           int(nextFreeAtByKind_[Adept].hasPassed()) + int(nextFreeAtByKind_[Master].hasPassed()));
    for (const RecruitKind kind : {Novice, Adept, Master}) {
        const RecruitOption& option = recruitOptions[kind];
        showDrawPrice(ui, option.buttonPrefix, price(kind, 1));
        if (!option.countdownLabel) continue;
        ui.get<RichText>(option.guaranteeLabel).setText(guaranteeOrOwnedTokensText(kind));
        const bool isWaiting = !nextFreeAtByKind_[kind].hasPassed();
        ui.setVisible(option.countdownLabel, isWaiting);
        if (isWaiting)
            startCountdown(ui[option.countdownLabel], nextFreeAtByKind_[kind],
                           onlyWhileAlive([this] { refreshPricesAndBadge(); }), {.textTemplate = tr("@freeIn")});
    }
    if (newHeroesPopup_) newHeroesPopup_->setNextDraws(recruitAgainOptions(lastRecruitKind_));
}

DrawPrice RecruitPage::price(RecruitKind kind, int heroCount) const {
    if (kind == Novice) return {.cost = {Item::fromItemTable(tokenId), 1}};
    if (heroCount == heroesInSeries && tenHeroTokenCount_ > 0)
        return {.cost = {Item::fromItemTable(tenHeroTokenId), 1}};
    if (heroCount == heroesInSeries) return {.cost = priceStack(recruitOptions[kind].priceOfTen)};
    return {.cost = priceStack(recruitOptions[kind].priceOfOne),
            .textIfFreeNow = nextFreeAtByKind_[kind].hasPassed() ? tr("@mianfei") : ""};
}

RichString RecruitPage::guaranteeOrOwnedTokensText(RecruitKind kind) const {
    if (kind == Novice) return tr("@tokensHeld", noviceTokenCount_);
    if (hasFirstTimeGuaranteeByKind_[kind]) return tr(kind == Adept ? "@firstAdept" : "@firstMaster");
    if (kind == Adept) return {};
    return mastersUntilGuarantee_ > 0 ? tr("@zhaomubd1", mastersUntilGuarantee_) : tr("@zhaomubd");
}

void RecruitPage::offerMasterRecruits() {
    open<RecruitCountChoicePopup>(
        {.priceOfOne = price(Master, 1),
         .priceOfTen = price(Master, heroesInSeries),
         .guaranteeText = guaranteeOrOwnedTokensText(Master),
         .tenHeroTokenCount = tenHeroTokenCount_,
         .onChoose = [this](int heroes) { recruit(Master, heroes, PriceConfirmation::Given); }});
}

void RecruitPage::recruit(RecruitKind kind, int heroCount, PriceConfirmation priceConfirmation) {
    const DrawPrice price = this->price(kind, heroCount);
    const bool isPaid = price.textIfFreeNow.empty();
    if (kind == Novice && noviceTokenCount_ <= 0) return showToast(errorText(noTokenError));
    if (!checkAffordable(price.moneyPrice())) return;

    lastRecruitKind_ = kind;
    refetchOutdatedItems(*this, {ItemKind::Hero}, [=, this] {
        const BagCapacityAndExtension capacity = player().bagCapacity(BagKind::Hero);
        const int heroesBefore = int(player().heroes().all().size());
        if (heroCount == heroesInSeries && capacity.slotCount > 0 && heroesBefore + heroCount > capacity.slotCount)
            return showToast(errorText(tooFewSlotsError));
        const auto updateModels = [=](const Json&) {
            player().markItemsOutdated(ItemKind::Hero);
            playerStatsRefetch().refetch();
            if (kind == Novice || heroCount == heroesInSeries) player().markItemsOutdated(ItemKind::Prop);
            if (!isPaid)
                player().setBadgeCount(Badge::Recruiting, std::max(0, player().badgeCount(Badge::Recruiting) - 1));
        };
        const auto then = [=, this](const Json& reply) { showRecruitResult(kind, heroCount, reply); };
        const auto startDraw = [=, this] {
            draws_.confirmDraw(request::recruitHeroes, {{"t", int(kind)}, {"n", heroCount}},
                               {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }},
                               Requirement::none());
        };
        // If the player has a token for ten heroes, the server decides whether it takes the token or gold.
        const ItemStack tenHeroPrice = priceStack(recruitOptions[kind].priceOfTen);
        if (heroCount == heroesInSeries && tenHeroTokenCount_ > 0 && DrawPrice{tenHeroPrice}.moneyPrice().canTryToPay())
            open<QuestionPopup>(
                {.text = tr("@greatTokenOrMoney", tenHeroPrice.count, tenHeroPrice.name()), .onConfirmed = startDraw});
        else if (priceConfirmation == PriceConfirmation::Given)
            startDraw();
        else
            confirmLargeSpending(*this, price.moneyPrice(), startDraw);
    });
}

void RecruitPage::showRecruitResult(RecruitKind kind, int heroCount, const Json& reply) {
    if (kind == Novice) --noviceTokenCount_;
    if (kind != Novice) {
        loadNextFreeRecruitTime(kind, reply["2"]);
        hasFirstTimeGuaranteeByKind_[kind] = false;
    }
    if (kind == Master) mastersUntilGuarantee_ = reply["4"].toInt();
    refreshPricesAndBadge();

    List<DrawnItem> heroes;
    for (const Json& hero : reply["1"]) {
        heroes.push_back({{Item::hero(hero["id"].toInt()), 1}, hero["objId"]});
        if (heroes.back().quality() >= minAnnouncedQuality)
            broadcast().announceLocally(Broadcast::PlayerSuccess::HeroObtained, heroes.back());
    }
    const auto showHeroes = [=, this, gainedLuckyPoolPoints = reply["6"].toInt()](const List<Json>&) {
        openNewHeroesPopup(kind, heroes, gainedLuckyPoolPoints);
    };
    if (heroCount < heroesInSeries) return showHeroes({});
    // The reply does not say whether the server has taken a token.
    sendAll(*this, {{request::recruitingState, {}, {.then = [this](const Json& state) { loadAndShow(state); }}}},
            showHeroes);
}

// Handles heroes that were recruited although the reply was lost. Their number is known, but not the new prices.
void RecruitPage::showHeroesOfLostReply(const List<DrawnItem>& heroes) {
    fetchUntilSuccessful(*this, request::recruitingState, {}, [=, this](const Json& reply) {
        loadAndShow(reply);
        openNewHeroesPopup(lastRecruitKind_, heroes);
    });
}

void RecruitPage::openNewHeroesPopup(RecruitKind kind, const List<DrawnItem>& heroes, int gainedLuckyPoolPoints) {
    if (newHeroesPopup_) newHeroesPopup_->close();
    DrawResultPopup::Options options = newHeroesOptions(*this, heroes);
    options.message = guaranteeOrOwnedTokensText(kind);
    if (kind == Master && tenHeroTokenCount_ > 0)
        options.message.runs.emplace_back("\n" + tr("@greatTokensHeld", tenHeroTokenCount_));
    if (gainedLuckyPoolPoints > 0)
        options.message.runs.emplace_back("\n" + tr("@LuckyPlus") + std::to_string(gainedLuckyPoolPoints));
    options.nextDraws = recruitAgainOptions(kind);
    newHeroesPopup_ = open<DrawResultPopup>(std::move(options));
}

List<DrawResultPopup::NextDraw> RecruitPage::recruitAgainOptions(RecruitKind kind) {
    List<DrawResultPopup::NextDraw> draws = {{tr("@recruitAgain"), price(kind, 1), [this, kind] { recruit(kind); }}};
    if (kind == Master)
        draws.push_back(
            {tr("@recruitTen"), price(kind, heroesInSeries), [this, kind] { recruit(kind, heroesInSeries); }});
    return draws;
}
