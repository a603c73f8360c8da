#include "game/Shop/RecruitPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Heartbeat.h"
#include "game/Player/Bag.h"
#include "game/Player/FullBags.h"
#include "game/Shop/NewHeroes.h"
#include "game/Shop/RecruitMasterPopup.h"
#include "net/Refetch.h"
#include "net/requests/Shop.h"
#include "ui/CostView.h"
#include "ui/Countdown.h"
#include "ui/Landscape.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int token = 4001, greatToken = 4015;
constexpr int noToken = 400006, fewPlaces = 3900031;
constexpr int several = 10, announced = 5;

struct Way {
    const char *button, *wait, *promise;
    int price, priceOfTen;
    double pause;
};
constexpr Way ways[] = {{},
                        {"commonHero", nullptr, nullptr, 1, 0, 0},
                        {"nbHero", "bCardDelayTimeLabel", "tag_first_4", 500, 0, 86400},
                        {"superNBHero", "aCardDelayTimeLabel", "tag_first_5", 1500, 13888, 172800}};

// During a store review, no gold is sold, so heroes cost silver.
ItemStack money(long long amount) {
    return {Item::byId(player().isInStoreReview() ? ItemCost::silverId : ItemCost::goldId), amount};
}

}  // namespace

RecruitPage::RecruitPage(Size size)
    : Page(size, "shop/recruit"),
      draws_(*this, {ItemKind::Hero}, [this](const List<DrawnItem>& heroes) { addHeroes(heroes); }) {
    onTap("commonHeroBtn", [this] { recruit(Novice); });
    onTap("nbHeroBtn", [this] { recruit(Adept); });
    onTap("superNBHeroBtn", [this] { openMasterChoice(); });
    nameForGuide("shangcheng_zhaomu", "nbHeroBtn");
    for (const RecruitKind kind : {Novice, Adept, Master}) {
        showLandscape(ui, fmt::format("way{}", int(kind)), fmt::format("shop/way_{}", int(kind)));
        ui.setText(std::string(ways[kind].button) + "Btn", tr("@recruit"));
        showDrawPrice(ui, ways[kind].button, {});
        ui.setEnabled(std::string(ways[kind].button) + "Btn", false);
    }
    refetch();
}

void RecruitPage::refetch() {
    fetchWithRetries(*this, request::recruitingState, {}, [this](const Json& reply) { load(reply); });
}

void RecruitPage::load(const Json& reply) {
    tokenCount_ = reply["1"]["n"].toInt();
    tenHeroTokenCount_ = reply["1"]["count"].toInt();
    mastersUntilGuarantee_ = reply["3"].toInt();
    for (const RecruitKind kind : {Adept, Master}) {
        scheduleFreeRecruit(kind, reply["2"][kind - Adept]);
        isFirstPending_[kind] = reply["4"].size() > 0 && !reply["4"][kind - 1].toBool();
    }
    for (const RecruitKind kind : {Novice, Adept, Master}) ui.setEnabled(std::string(ways[kind].button) + "Btn", true);
    showState();
}

void RecruitPage::scheduleFreeRecruit(RecruitKind kind, const Json& seconds) {
    const double told = seconds.toDouble(), longest = ways[kind].pause;
    const bool possible = told >= 0 && told <= longest;
    if (!possible) showToast(tr("@fuwuqidjs"));
    nextFreeAt_[kind] = TimePoint::in(possible ? told : longest);
}

void RecruitPage::showState() {
    ui.setText("zhaomulingNumLabel", tr("@tokensHeld", tokenCount_));
    player().setBadgeCount(Badge::Recruiting,
                           int(nextFreeAt_[Adept].hasPassed()) + int(nextFreeAt_[Master].hasPassed()));
    for (const RecruitKind kind : {Novice, Adept, Master}) {
        const Way& way = ways[kind];
        showDrawPrice(ui, way.button, price(kind, 1));
        if (!way.wait) continue;
        ui.get<RichText>(way.promise).setText(guaranteeText(kind));
        const bool waits = !nextFreeAt_[kind].hasPassed();
        ui.setVisible(way.wait, waits);
        if (waits)
            startCountdown(ui[way.wait], nextFreeAt_[kind], onlyWhileAlive([this] { showState(); }),
                           {.textTemplate = tr("@freeIn")});
    }
    if (newHeroesPopup_) newHeroesPopup_->setNextDraws(recruitAgainOptions(lastKind_));
}

DrawPrice RecruitPage::price(RecruitKind kind, int heroCount) const {
    if (kind == Novice) return {.cost = {Item::byId(token), 1}};
    if (heroCount == several && tenHeroTokenCount_ > 0) return {.cost = {Item::byId(greatToken), 1}};
    if (heroCount == several) return {.cost = money(ways[kind].priceOfTen)};
    return {.cost = money(ways[kind].price), .freeText = nextFreeAt_[kind].hasPassed() ? tr("@mianfei") : ""};
}

RichString RecruitPage::guaranteeText(RecruitKind kind) const {
    if (kind == Novice) return tr("@tokensHeld", tokenCount_);
    if (isFirstPending_[kind]) return tr(kind == Adept ? "@firstAdept" : "@firstMaster");
    if (kind == Adept) return {};
    return mastersUntilGuarantee_ > 0 ? tr("@zhaomubd1", mastersUntilGuarantee_) : tr("@zhaomubd");
}

void RecruitPage::openMasterChoice() {
    open<RecruitMasterPopup>({.one = price(Master, 1),
                              .ten = price(Master, several),
                              .guaranteeText = guaranteeText(Master),
                              .tenHeroTokens = tenHeroTokenCount_,
                              .onChoose = [this](int heroes) { recruit(Master, heroes, true); }});
}

void RecruitPage::recruit(RecruitKind kind, int heroCount, bool hasAcceptedPrice) {
    const DrawPrice price = this->price(kind, heroCount);
    const bool pays = price.freeText.empty();
    if (kind == Novice && tokenCount_ <= 0) return showToast(errorText(noToken));
    if (!checkAffordable(price.currencyPrice())) return;

    lastKind_ = kind;
    ::refetch(*this, {ItemKind::Hero}, [=, this] {
        const BagCapacity room = player().bagCapacity(BagKind::Hero);
        const int held = int(player().heroes().all().size());
        if (heroCount == several && room.slotCount > 0 && held + heroCount > room.slotCount)
            return showToast(errorText(fewPlaces));
        const auto keep = [=](const Json&) {
            player().markOutdated(ItemKind::Hero);
            heartbeat().refetchPlayer();
            if (kind == Novice || heroCount == several) player().markOutdated(ItemKind::Prop);
            if (!pays)
                player().setBadgeCount(Badge::Recruiting, std::max(0, player().badgeCount(Badge::Recruiting) - 1));
        };
        const auto then = [=, this](const Json& reply) { loadNewHeroes(kind, heroCount, reply); };
        const auto draw = [=, this] {
            draws_.startDraw(request::recruitHeroes, {{"t", int(kind)}, {"n", heroCount}},
                             {.updateModels = keep, .then = then, .onLostReply = [this] { refetch(); }},
                             Requirement::none());
        };
        // If the player has a token for ten heroes, the server decides whether it takes the token or gold.
        const ItemStack ten = money(ways[kind].priceOfTen);
        if (heroCount == several && tenHeroTokenCount_ > 0 && DrawPrice{ten}.currencyPrice().isPayable())
            open<QuestionPopup>({.text = tr("@greatTokenOrMoney", ten.count, ten.name()), .onConfirmed = draw});
        else
            hasAcceptedPrice ? draw() : confirmSpending(*this, price.currencyPrice(), draw);
    });
}

void RecruitPage::loadNewHeroes(RecruitKind kind, int heroCount, const Json& reply) {
    if (kind == Novice) --tokenCount_;
    if (kind != Novice) {
        scheduleFreeRecruit(kind, reply["2"]);
        isFirstPending_[kind] = false;
    }
    if (kind == Master) mastersUntilGuarantee_ = reply["4"].toInt();
    showState();

    List<DrawnItem> all;
    for (const Json& hero : reply["1"]) {
        all.push_back({{Item::hero(hero["id"].toInt()), 1}, hero["objId"]});
        if (all.back().quality() >= announced) broadcast().announce(Broadcast::PlayerSuccess::HeroObtained, all.back());
    }
    const auto show = [=, this, luck = reply["6"].toInt()](const List<Json>&) { showNewHeroes(kind, all, luck); };
    if (heroCount < several) return show({});
    // The reply does not say whether the server has taken a token.
    sendAll(*this, {{request::recruitingState, {}, {.then = [this](const Json& now) { load(now); }}}}, show);
}

// Handles heroes that were recruited although the reply was lost. Their number is known, but not the new prices.
void RecruitPage::addHeroes(const List<DrawnItem>& heroes) {
    fetchWithRetries(*this, request::recruitingState, {}, [=, this](const Json& reply) {
        load(reply);
        showNewHeroes(lastKind_, heroes);
    });
}

void RecruitPage::showNewHeroes(RecruitKind kind, const List<DrawnItem>& heroes, int luck) {
    if (newHeroesPopup_) newHeroesPopup_->close();
    DrawResultPopup::Options options = newHeroesOptions(*this, heroes);
    options.message = guaranteeText(kind);
    if (kind == Master && tenHeroTokenCount_ > 0)
        options.message.runs.emplace_back("\n" + tr("@greatTokensHeld", tenHeroTokenCount_));
    if (luck > 0) options.message.runs.emplace_back("\n" + tr("@LuckyPlus") + std::to_string(luck));
    options.nextDraws = recruitAgainOptions(kind);
    newHeroesPopup_ = open<DrawResultPopup>(std::move(options));
}

List<DrawResultPopup::NextDraw> RecruitPage::recruitAgainOptions(RecruitKind kind) {
    List<DrawResultPopup::NextDraw> ways = {{tr("@recruitAgain"), price(kind, 1), [this, kind] { recruit(kind); }}};
    if (kind == Master)
        ways.push_back({tr("@recruitTen"), price(kind, several), [this, kind] { recruit(kind, several); }});
    return ways;
}
