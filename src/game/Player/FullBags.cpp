#include "game/Player/FullBags.h"

#include <set>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/Bag.h"
#include "net/Renew.h"
#include "net/Wire.h"
#include "net/requests/Bag.h"
#include "ui/Ask.h"
#include "ui/Offer.h"
#include "ui/Toast.h"

namespace {

// The screens that list what is in a bag, and the page there.
struct Place {
    BAG_TYPE bag;
    GAME_STATE screen;
    int page = 1;
};
constexpr Place places[] = {
    {BAG_TYPE::zhuangbei, GAME_STATE::STATE_EQUIPMENT},
    {BAG_TYPE::shizhuang, GAME_STATE::STATE_EQUIPMENT, 2},
    {BAG_TYPE::zhuangbei_suipian, GAME_STATE::STATE_EQUIPMENT, 3},
    {BAG_TYPE::daoju, GAME_STATE::STATE_BEIBAO},
    {BAG_TYPE::wuxue, GAME_STATE::STATE_BEIBAO, 2},
    {BAG_TYPE::lipin, GAME_STATE::STATE_BEIBAO, 3},
    {BAG_TYPE::xiake, GAME_STATE::STATE_XIAKE},
    {BAG_TYPE::canhun, GAME_STATE::STATE_XIAKE, 2},
    {BAG_TYPE::zhenqi, GAME_STATE::STATE_JINGYUAN, 2},
    {BAG_TYPE::chongwu, GAME_STATE::STATE_PET},
    {BAG_TYPE::chongwu_suipian, GAME_STATE::STATE_PET, 2},
    {BAG_TYPE::cheats, GAME_STATE::STATE_MIJI},
    {BAG_TYPE::cheats_suipian, GAME_STATE::STATE_MIJI, 2},
    {BAG_TYPE::neigong_suipian, GAME_STATE::STATE_DUOBAO},
    {BAG_TYPE::waigong_suipian, GAME_STATE::STATE_DUOBAO},
};

void tidy(BAG_TYPE bag) {
    for (const Place& place : places)
        if (place.bag == bag) navigator().setState(place.screen, place.page);
}

struct Full {
    BAG_TYPE bag;
    int held;
};

Full fullFrom(const Value& told) {
    const auto which = BAG_TYPE(told["type"].toInt());
    bag().room(which).hear({}, told["cost"], told["size"]);
    return {which, told["curCnt"].toInt()};
}

void resolve(const List<Full>& full, const std::function<void()>& done) {
    if (full.empty()) {
        if (done) done();
        return;
    }
    List<std::string> names;
    for (const Full& one : full) names.push_back(bagName(one.bag));
    const auto extendFirst = [=] {
        const Full first = full.front();
        extendBag(first.bag, [=](bool bought) {
            if (!bought) return;
            const bool hasRoom = first.held < bag().room(first.bag).places;
            resolve({full.begin() + hasRoom, full.end()}, done);
        });
    };
    openPopup<Ask>(
        {.text = fmt::format("{}{}", fmt::join(names, "、"), tr("@beibaobz")),
         .answers = {{tr("@zhenglibb"), [first = full.front().bag] { tidy(first); }}, {tr("@kuozhankj"), extendFirst}},
         .close = Ask::CloseButton::Plain});
}

void offerRoom(BAG_TYPE which, const std::function<void(bool)>& over) {
    const Room& room = bag().room(which);
    const std::string name = bagName(which);
    const bool manuals = which == BAG_TYPE::cheats;
    if (room.cost < 0) return toast(manuals ? tr("@ManualRoomFull") : name + tr("@beibaozd"));
    const auto keep = [=](const Value& reply) { bag().room(which).hear(reply["1"], reply["4"], reply["5"]); };
    const auto then = [=, more = room.more](const Value&) {
        toast(manuals ? tr("@ManualRoomExtended", more) : tr("@BagExtended", name, more));
        over(true);
    };
    const auto failed = [over](const Refusal& refusal) {
        insist(refusal);
        over(false);
    };
    const bool onPage = std::ranges::count(Bag::pages, which) > 0;  // these travel as text, as in their lists
    const auto buy = [=] {
        send(thisLogin(), request::extendBag, {{"type", onPage ? Value(std::to_string(int(which))) : Value(which)}},
             {.keep = keep, .then = then, .failed = failed, .ownWords = true});
    };
    offer(thisLogin(), {.text = markup(tr("@BagCostTips", name, room.more)),
                        .cost = room.cost,
                        .needs = Needs::nothing(),
                        .buy = buy,
                        .title = tr("@kuozhankj"),
                        .tooPoor = which == BAG_TYPE::xiake || which == BAG_TYPE::cheats ? 2300007 : 400004});
}

// Costumes do not, nor does what is only a number.
bool mayNeedPlace(const Reward& thing) {
    return player().belongings(thing.kind) ? thing.kind != ITEM_TYPE::shizhuang : thing.row()["auto"].toInt() != 1;
}

// Of what is counted he may have some already: more of it lies in the same place.
int placesFor(const List<Reward>& things, BAG_TYPE which) {
    long long needed = 0;
    std::set<int> added;
    for (const Reward& thing : things) {
        if (bagOf(thing.kind) != which || !mayNeedPlace(thing)) continue;
        if (player().belongings(thing.kind))
            needed += thing.count;
        else
            needed += player().items(which).count(thing.id) == 0 && added.insert(thing.id).second;
    }
    return int(std::min(needed, 10'000ll));
}

}  // namespace

void extendBag(BAG_TYPE which, std::function<void(bool)> over) {
    renew(thisLogin(), {kindIn(which)}, [=] { offerRoom(which, over); });
}

void resolveFullBags(const Value& bags, std::function<void()> done) {
    List<Full> full;
    for (const Value& one : bags) full.push_back(fullFrom(one));
    if (full.empty()) return void(alert(tr("@shujuyc")));
    resolve(full, done);
}

void FullBags::load(const Value& bags, const Value& any) {
    told_ = std::make_shared<List<Told>>();
    for (const Value& one : bags) {
        const Full full = fullFrom(one);
        told_->push_back({full.bag, full.held});
    }
    any_ = any.toBool(!told_->empty());
}

// As it was told, unless the player has made room since this was asked first.
bool FullBags::Told::isFull(int needed) {
    const int most = ::bag().room(bag).places, room = most - ::bag().held(bag);
    if (!before) before = room;
    const int made = room - *before;
    return made <= 0 || std::max(made, most > 0 ? room : 0) < needed;
}

void FullBags::whenRoom(Scope& asking, const List<Reward>& things, std::function<void()> then, Wins wins) const {
    if (!any_) return then();
    List<BAG_TYPE> bags;
    const auto look = [&](BAG_TYPE which) {
        if (!std::ranges::count(bags, which)) bags.push_back(which);
    };
    if (things.empty())
        for (const Told& one : *told_) look(one.bag);
    for (const Reward& thing : things) {
        const BAG_TYPE which = bagOf(thing.kind);
        if (mayNeedPlace(thing) && (told_->empty() || told_->find(which, &Told::bag))) look(which);
    }
    List<ITEM_TYPE> kinds;
    for (const BAG_TYPE which : bags) kinds.push_back(kindIn(which));
    renew(asking, outdated(kinds), [=, told = told_, &asking, then = std::move(then)] {
        List<Full> full;
        for (const BAG_TYPE which : bags) {
            const int needed = things.empty() || wins == Some ? 1 : placesFor(things, which);
            const int most = bag().room(which).places, held = bag().held(which);
            const Maybe<Told> known = told->find(which, &Told::bag);
            if (needed > 0 && (known ? known->isFull(needed) : most > 0 && most - held < needed))
                full.push_back({which, known ? known->held : held});
        }
        resolve(full, asking.guard(then));
    });
}

List<FullBags::Told> FullBags::left() const {
    List<Told> full;
    if (any_)
        for (Told& one : *told_)
            if (one.isFull(1)) full.push_back(one);
    return full;
}

// Whatever else the table of errors explains has another reason.
static bool mayMeanBags(const Refusal& refusal) {
    constexpr int ofBags[] = {2300011, 2300012, 3900030, 3900031};
    return refusal.why == Refusal::Refused && !endsSession(refusal) &&
           (std::ranges::count(ofBags, refusal.code) || table("data_error_error").find(refusal.code).isNull());
}

void FullBags::send(Scope& asking, const Request& request, const List<Value::Entry>& values,
                    const Answer& answer) const {
    Answer all = answer;
    all.failed = [=, *this, &asking, &request](Refusal refusal) {
        const bool unnamed = refusal.fullBags.size() == 0 && mayMeanBags(refusal);
        List<Full> full;
        List<Value> named;
        if (unnamed)
            for (const Told& one : left()) {
                full.push_back({one.bag, one.held});
                named.push_back(Value::object({{"type", int(one.bag)}, {"curCnt", one.held}}));
            }
        if (!full.empty()) refusal.fullBags = named;
        const auto again = asking.guard([=, *this, &asking, &request] { send(asking, request, values, answer); });
        if (answer.failed) answer.failed(refusal);
        if (!full.empty()) resolve(full, again);
    };
    ::send(asking, request, values, all);
}
