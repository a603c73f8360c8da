#include "standin/Account.h"

// Who fights, and what he wears: told from the places and slots of all that the player owns.
namespace {

constexpr int places = 6;

Value list(Account& account, const Value& asked, const Value&) {
    Account& player = asked.has("acc2") ? account.all.of(asked["acc2"].toString()) : account;
    std::vector<Value> heroes(places), worn(places), spirits(places), tempered(places), pets(places), manuals(places);
    std::size_t fighting = 0;
    for (const Value& hero : player.list(BAG_TYPE::xiake)) {
        const std::size_t place = std::size_t(hero["pos"].toInt());
        if (place < 1 || place > places) continue;
        fighting = std::max(fighting, place);
        heroes[place - 1] = hero.with({{"objId", hero["_id"]}, {"pos", hero["cell"].toInt(int(place))}});
        if (hero["resId"].toInt() <= 2)  // the player himself
            heroes[place - 1] = heroes[place - 1].with({{"level", player["level"]},
                                                        {"cls", player["cls"]},
                                                        {"star", player["star"]},
                                                        {"name", player["name"]},
                                                        {"fashionId", player["fashionId"]}});
    }
    const auto collect = [&player](std::vector<Value>& into, BAG_TYPE bag) {
        for (const Value& thing : player.list(bag)) {
            const int place = thing["pos"].toInt();
            if (place < 1 || place > places) continue;
            std::vector<Value> there(into[std::size_t(place) - 1].begin(), into[std::size_t(place) - 1].end());
            // Here `cid` tells that there is a better one.
            there.push_back(thing.with({{"objId", thing["_id"]}, {"cid", 0}}));
            into[std::size_t(place) - 1] = there;
        }
    };
    collect(worn, BAG_TYPE::zhuangbei);
    collect(worn, BAG_TYPE::wuxue);
    collect(spirits, BAG_TYPE::zhenqi);
    collect(pets, BAG_TYPE::chongwu);
    collect(manuals, BAG_TYPE::cheats);
    for (auto* lists : {&heroes, &worn, &spirits, &tempered, &pets, &manuals}) {
        lists->resize(fighting);
        for (Value& one : *lists)
            if (one.isNull()) one = Value::array({});
    }
    return Value::object(
        {{"0", ""}, {"1", heroes}, {"2", worn}, {"3", spirits}, {"5", tempered}, {"6", pets}, {"7", manuals}});
}

}  // namespace

const Answers modules::LineUp = {{"fmt.list", list}};
