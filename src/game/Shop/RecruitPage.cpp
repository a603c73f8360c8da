#include "game/Shop/RecruitPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Heart.h"
#include "game/Player/Bag.h"
#include "game/Player/FullBags.h"
#include "game/Shop/NewHeroes.h"
#include "game/Shop/RecruitChoice.h"
#include "net/Renew.h"
#include "net/requests/Shop.h"
#include "ui/Ask.h"
#include "ui/CostView.h"
#include "ui/Countdown.h"
#include "ui/Paying.h"
#include "ui/Scenery.h"
#include "ui/Toast.h"

namespace {

constexpr int token = 4001, greatToken = 4015;
constexpr int noToken = 400006, fewPlaces = 3900031;
constexpr int several = 10, announced = 5;  // heroes at once; the quality of those whom all players hear of

struct Way {
    const char *button, *wait, *promise;
    int price, priceOfTen;
    double pause;  // the longest, in seconds
};
constexpr Way ways[] = {{},
                        {"commonHero", nullptr, nullptr, 1, 0, 0},
                        {"nbHero", "bCardDelayTimeLabel", "tag_first_4", 500, 0, 86400},
                        {"superNBHero", "aCardDelayTimeLabel", "tag_first_5", 1500, 13888, 172800}};

// While the game is under review, gold is not sold and heroes take silver.
Reward money(long long amount) {
    return {Thing::item(player().inReview() ? Cost::silver : Cost::gold), amount};
}

}  // namespace

RecruitPage::RecruitPage(Size size)
    : Page(size, "shop/recruit"),
      draws_(*this, {ITEM_TYPE::xiake}, [this](const List<Brought>& heroes) { welcome(heroes); }) {
    onTap("commonHeroBtn", [this] { recruit(Token); });
    onTap("nbHeroBtn", [this] { recruit(Adept); });
    onTap("superNBHeroBtn", [this] { choose(); });
    guide("shangcheng_zhaomu", "nbHeroBtn");
    for (const Kind kind : {Token, Adept, Master}) {
        showScenery(ui, fmt::format("way{}", int(kind)), fmt::format("shop/way_{}", int(kind)));
        ui.text(std::string(ways[kind].button) + "Btn", tr("@recruit"));
        showPrice(ui, ways[kind].button, {});
        ui.enable(std::string(ways[kind].button) + "Btn", false);
    }
    renew();
}

void RecruitPage::renew() {
    fetch(*this, request::tavern, {}, [this](const Value& reply) { load(reply); });
}

void RecruitPage::load(const Value& reply) {
    tokens_ = reply["1"]["n"].toInt();
    greatTokens_ = reply["1"]["count"].toInt();
    untilSure_ = reply["3"].toInt();
    for (const Kind kind : {Adept, Master}) {
        wait(kind, reply["2"][kind - Adept]);
        first_[kind] = reply["4"].size() > 0 && !reply["4"][kind - 1].toBool();
    }
    for (const Kind kind : {Token, Adept, Master}) ui.enable(std::string(ways[kind].button) + "Btn", true);
    show();
}

void RecruitPage::wait(Kind kind, const Value& seconds) {
    const double told = seconds.toDouble(), longest = ways[kind].pause;
    const bool possible = told >= 0 && told <= longest;
    if (!possible) toast(tr("@fuwuqidjs"));
    freeAt_[kind] = Moment::in(possible ? told : longest);
}

void RecruitPage::show() {
    ui.text("zhaomulingNumLabel", tr("@tokensHeld", tokens_));
    player().setBadge(Badge::Recruiting, int(freeAt_[Adept].over()) + int(freeAt_[Master].over()));
    for (const Kind kind : {Token, Adept, Master}) {
        const Way& way = ways[kind];
        showPrice(ui, way.button, price(kind, 1));
        if (!way.wait) continue;
        ui.get<RichText>(way.promise).setWords(promise(kind));
        const bool waits = !freeAt_[kind].over();
        ui.show(way.wait, waits);
        if (waits) countDown(ui[way.wait], freeAt_[kind], guard([this] { show(); }), {.text = tr("@freeIn")});
    }
    if (shown_) shown_->offer(again(last_));
}

DrawPrice RecruitPage::price(Kind kind, int heroes) const {
    if (kind == Token) return {.cost = {Thing::item(token), 1}};
    if (heroes == several && greatTokens_ > 0) return {.cost = {Thing::item(greatToken), 1}};
    if (heroes == several) return {.cost = money(ways[kind].priceOfTen)};
    return {.cost = money(ways[kind].price), .free = freeAt_[kind].over() ? tr("@mianfei") : ""};
}

Words RecruitPage::promise(Kind kind) const {
    if (kind == Token) return tr("@tokensHeld", tokens_);
    if (first_[kind]) return tr(kind == Adept ? "@firstAdept" : "@firstMaster");
    if (kind == Adept) return {};
    return untilSure_ > 0 ? tr("@zhaomubd1", untilSure_) : tr("@zhaomubd");
}

void RecruitPage::choose() {
    open<RecruitChoice>({.one = price(Master, 1),
                         .ten = price(Master, several),
                         .promise = promise(Master),
                         .greatTokens = greatTokens_,
                         .choose = [this](int heroes) { recruit(Master, heroes, true); }});
}

void RecruitPage::recruit(Kind kind, int heroes, bool agreed) {
    const DrawPrice price = this->price(kind, heroes);
    const bool pays = price.free.empty();
    if (kind == Token && tokens_ <= 0) return toast(errorText(noToken));
    if (!mayPay(price.money())) return;

    last_ = kind;
    ::renew(*this, {ITEM_TYPE::xiake}, [=, this] {
        const Room room = player().room(BAG_TYPE::xiake);
        const int held = int(player().heroes().all().size());
        if (heroes == several && room.places > 0 && held + heroes > room.places) return toast(errorText(fewPlaces));
        const auto keep = [=](const Value&) {
            player().outdate(ITEM_TYPE::xiake);
            heart().askForPlayer();
            if (kind == Token || heroes == several) player().outdate(ITEM_TYPE::daoju);
            if (!pays) player().setBadge(Badge::Recruiting, std::max(0, player().badge(Badge::Recruiting) - 1));
        };
        const auto then = [=, this](const Value& reply) { joined(kind, heroes, reply); };
        const auto draw = [=, this] {
            draws_.draw(request::recruit, {{"t", int(kind)}, {"n", heroes}},
                        {.keep = keep, .then = then, .doubtful = [this] { renew(); }}, Needs::nothing());
        };
        // The servers choose whether they take the token.
        const Reward ten = money(ways[kind].priceOfTen);
        if (heroes == several && greatTokens_ > 0 && DrawPrice{ten}.money().payable())
            open<Ask>({.text = tr("@greatTokenOrMoney", ten.count, ten.name()), .yes = draw});
        else
            agreed ? draw() : spend(*this, price.money(), draw);
    });
}

void RecruitPage::joined(Kind kind, int heroes, const Value& reply) {
    if (kind == Token) --tokens_;
    if (kind != Token) {
        wait(kind, reply["2"]);
        first_[kind] = false;
    }
    if (kind == Master) untilSure_ = reply["4"].toInt();
    show();

    List<Brought> all;
    for (const Value& hero : reply["1"]) {
        all.push_back({{Thing::hero(hero["id"].toInt()), 1}, hero["objId"]});
        if (all.back().quality() >= announced) broadcast().announce(Broadcast::Luck::Hero, all.back());
    }
    const auto show = [=, this, luck = reply["6"].toInt()](const List<Value>&) { unveil(kind, all, luck); };
    if (heroes < several) return show({});
    // The servers have chosen whether they took a great token.
    sendAll(*this, {{request::tavern, {}, {.then = [this](const Value& now) { load(now); }}}}, show);
}

// Those who came although the answer got lost. What the next ones take is known by the servers alone.
void RecruitPage::welcome(const List<Brought>& heroes) {
    fetch(*this, request::tavern, {}, [=, this](const Value& reply) {
        load(reply);
        unveil(last_, heroes);
    });
}

void RecruitPage::unveil(Kind kind, const List<Brought>& heroes, int luck) {
    if (shown_) shown_->close();
    Unveiling::Options options = newHeroes(*this, heroes);
    options.news = promise(kind);
    if (kind == Master && greatTokens_ > 0)
        options.news.pieces.emplace_back("\n" + tr("@greatTokensHeld", greatTokens_));
    if (luck > 0) options.news.pieces.emplace_back("\n" + tr("@LuckyPlus") + std::to_string(luck));
    options.again = again(kind);
    shown_ = open<Unveiling>(std::move(options));
}

List<Unveiling::Again> RecruitPage::again(Kind kind) {
    List<Unveiling::Again> ways = {{tr("@recruitAgain"), price(kind, 1), [this, kind] { recruit(kind); }}};
    if (kind == Master)
        ways.push_back({tr("@recruitTen"), price(kind, several), [this, kind] { recruit(kind, several); }});
    return ways;
}
