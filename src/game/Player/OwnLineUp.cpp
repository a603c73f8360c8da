#include "game/Player/OwnLineUp.h"

#include "data/Pets.h"
#include "data/Player.h"
#include "net/Renew.h"
#include "net/requests/LineUp.h"

int manualTypeIn(int slot) {
    return slot < LineUp::Manual + 2 ? 1 : 2;
}

int sortOfSpirit(const Thing& spirit) {
    return spirit.row()["pos"].toInt();
}

void OwnLineUp::install(const Value& reply) {
    if (!player().lineUp().acceptWhole()) return outdate();
    // What an answer leaves out is as before: pets and manuals, or all but the heroes who have changed places.
    List<Value::Entry> kept;
    const Value costume = reply["7"]["fashionId"];  // the best of all things may tell of it in place of the manuals
    for (const char* key : {"1", "2", "3", "5", "6", "7"})
        if (!reply.has(key) || (*key == '7' && !costume.isNull())) kept.push_back({key, this->reply()[key]});
    static_cast<LineUp&>(*this) = LineUp(reply.with(kept));

    using enum ITEM_TYPE;
    List<Belongings::Worn> heroes;
    std::map<ITEM_TYPE, List<Belongings::Worn>> worn;
    int better = 0;
    for (const LineUpHero& hero : fighters()) {
        heroes.push_back({hero.object, hero.place, 0, 0});
        for (const ::Worn& one : hero.wears) {
            worn[one.kind].push_back({one.object, one.place, one.slot, one.wearer});
            better += one.better && (one.kind == zhuangbei || one.kind == wuxue);
        }
    }
    player().heroes().wear(heroes);
    for (const ITEM_TYPE kind : {zhuangbei, wuxue, zhenqi, chongwu, cheats})
        player().belongings(kind)->wear(worn[kind]);
    // A costume is also put on and taken off without the line-up.
    if (!worn[shizhuang].empty()) player().costumes().wear(worn[shizhuang]);
    if (!costume.isNull()) wearCostume(reply["7"]["id"].toString());
    player().setBadge(Badge::BetterEquipment, better);
}

List<Question> OwnLineUp::questions(std::initializer_list<ITEM_TYPE> with) const {
    List<Question> questions = ::outdated(with);
    if (!outdated()) return questions;
    const auto keep = [](const Value& reply) { ownLineUp().install(reply); };
    questions.push_back({request::lineUp, {}, {.keep = keep}});
    return questions;
}

void OwnLineUp::renew(Scope& asking, std::initializer_list<ITEM_TYPE> with, std::function<void()> then) {
    ::renew(asking, questions(with), std::move(then));
}

void OwnLineUp::wearCostume(const ObjectId& object) {
    const Maybe<const Owned> costume = player().costumes().find(object);
    player().set({.costume = costume ? costume->id : 0});
    player().costumes().wear({{object, 1, Costume, player().card()}});
}

void OwnLineUp::change(Scope& asking, const Request& request, List<Value::Entry> values,
                       std::function<void(bool)> over) {
    const auto keep = [this](const Value& reply) {
        install(reply);
        player().outdate();  // the power is another one
    };
    const auto then = [over](const Value&) {
        if (over) over(true);
    };
    const auto failed = [=, this, &asking](const Refusal&) {
        renew(asking, {}, [over] {
            if (over) over(false);
        });
    };
    send(asking, request, std::move(values), {.keep = keep, .then = then, .failed = failed});
}

void OwnLineUp::takeOff(Scope& asking, ITEM_TYPE kind, int place, int slot, std::function<void(bool)> over) {
    const auto isWorn = [=, this] {
        if (kind == ITEM_TYPE::shizhuang) return bool(player().costumes().at(place));
        const Maybe<const LineUpHero> hero = at(place);
        return hero && hero->worn(kind, slot);
    };
    const auto isOff = [=](bool done) {  // also when only the answer got lost
        if (over) over(done || !isWorn());
    };
    if (kind != ITEM_TYPE::shizhuang) return change(asking, request::putOn, {{"pos", place}, {"subpos", slot}}, isOff);
    changeCostume(asking, {}, isOff);
}

// The answer says no more than that it was done.
void OwnLineUp::changeCostume(Scope& asking, const ObjectId& object, std::function<void(bool)> over) {
    const auto keep = [=, this](const Value&) {
        wearCostume(object);
        player().outdateStrength();
    };
    const auto then = [=, this, &asking](const Value&) {
        renew(asking, {}, [over] {
            if (over) over(true);
        });
    };
    const auto failed = [=, this, &asking](const Refusal&) {
        renew(asking, {ITEM_TYPE::shizhuang}, [over] {
            if (over) over(false);
        });
    };
    const Value id = object.empty() ? Value(0) : Value(object);
    send(asking, request::wearCostume, {{"id", id}}, {.keep = keep, .then = then, .failed = failed});
}

bool OwnLineUp::hasFree(const LineUpHero& hero, ITEM_TYPE kind, int slot) const {
    const Maybe<const Belongings> all = player().belongings(kind);
    const List<Worn> worn = hero.worn(kind);
    const auto wears = [&](auto same) { return std::ranges::any_of(worn, same); };
    return all && std::ranges::any_of(all->all(), [=](const Owned& thing) {
               if (thing.wearer > 0 || thing.place > 0) return false;
               if (kind == ITEM_TYPE::shizhuang) return true;
               if (kind == ITEM_TYPE::chongwu) return !onlyFeeds(thing);
               if (kind == ITEM_TYPE::zhenqi)
                   return thing.row()["arr_nature"].size() > 0 &&
                          !wears([&](const Worn& one) { return sortOfSpirit(one) == sortOfSpirit(thing); });
               if (kind != ITEM_TYPE::cheats) return thing.slot == slot;
               return thing.row()["type"].toInt() == manualTypeIn(slot) &&
                      !wears([&](const Worn& one) { return one.id == thing.id; });
           });
}
