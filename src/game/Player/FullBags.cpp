#include "game/Player/FullBags.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/Bag.h"
#include "net/Renew.h"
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
    const auto keep = [=](const Value& reply) {
        bag().room(which) = {.places = reply["1"].toInt(), .cost = reply["4"].toInt(), .more = reply["5"].toInt()};
    };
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

// Costumes do not, nor does what is only a number, or more of something that he has.
bool needsPlace(const Reward& thing) {
    if (player().belongings(thing.kind)) return thing.kind != ITEM_TYPE::shizhuang;
    return thing.row()["auto"].toInt() != 1 && player().items(bagOf(thing.kind)).count(thing.id) == 0;
}

bool isFull(BAG_TYPE which) {
    const Room& room = bag().room(which);
    return room.places > 0 && bag().held(which) >= room.places;
}

}  // namespace

void extendBag(BAG_TYPE which, std::function<void(bool)> over) {
    renew(thisLogin(), {kindIn(which)}, [=] { offerRoom(which, over); });
}

void resolveFullBag(BAG_TYPE which, std::function<void()> done) {
    resolve({{which, bag().held(which)}}, done);
}

void resolveFullBags(const Value& bags, std::function<void()> done) {
    List<Full> full;
    for (const Value& one : bags) {
        full.push_back({BAG_TYPE(one["type"].toInt()), one["curCnt"].toInt()});
        Room& room = bag().room(full.back().bag);
        room.cost = one["cost"].toInt();
        room.more = one["size"].toInt();
    }
    if (full.empty()) return void(alert(tr("@shujuyc")));
    resolve(full, done);
}

void FullBags::load(const Value& told) {
    bags_.clear();
    if (told.isList())
        for (const Value& one : told) bags_.push_back(BAG_TYPE(one["type"].toInt()));
    any_ = told.isList() ? !bags_.empty() : told.toBool();
}

void FullBags::whenRoom(Scope& asking, const List<Reward>& things, std::function<void()> then) const {
    if (!any_) return then();
    List<BAG_TYPE> needed = things.empty() ? bags_ : List<BAG_TYPE>();
    for (const Reward& thing : things) {
        const BAG_TYPE bag = bagOf(thing.kind);
        const bool told = bags_.empty() || std::ranges::count(bags_, bag) > 0;
        if (told && needsPlace(thing) && !std::ranges::count(needed, bag)) needed.push_back(bag);
    }
    List<ITEM_TYPE> kinds;
    for (const BAG_TYPE bag : needed) kinds.push_back(kindIn(bag));
    renew(asking, outdated(kinds), [=, &asking, then = std::move(then)] {
        List<Full> full;
        for (const BAG_TYPE one : needed)
            if (isFull(one)) full.push_back({one, bag().held(one)});
        resolve(full, asking.guard(then));
    });
}
