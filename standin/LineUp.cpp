#include "standin/LineUp.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <set>
#include <tuple>

#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/Manuals.h"
#include "standin/Opens.h"
#include "standin/Rivals.h"
#include "standin/Social.h"

// Who fights, and what he wears: told from the places and slots of all that the player owns.
namespace {

constexpr int places = 6, noSuchPlace = 300001;
enum Slot { Hero = 0, Book = 5, Spirit = 7, Pet = 15, Costume = 16, Manual = 16 };

// Things

int manualType(const Value& thing) {
    return design("data_miji_miji").find(thing["resId"])["type"].toInt();
}

bool fits(BAG_TYPE bag, const Value& thing, int slot) {
    switch (bag) {
        case BAG_TYPE::zhuangbei:
            return thing["subpos"].toInt() == slot;
        case BAG_TYPE::wuxue:
            return thing["subpos"].toInt() == slot;
        case BAG_TYPE::zhenqi:
            return slot >= Spirit && slot < Pet && itemOf(thing)["arr_nature"].size() > 0;
        case BAG_TYPE::chongwu:
            return slot == Pet && design("data_pet_pet").find(thing["resId"])["isItem"].toInt() != 1;  // but food
        default:
            return manualType(thing) == (slot < Manual + 2 ? 1 : 2);
    }
}

// What it adds to somebody as it is now. Of two that add as much the finer one is better, then the one that has grown.
double promiseOf(Account& account, BAG_TYPE bag, const Value& thing) {
    const Value somebody = Value::array({10000, 1600, 400, 400});
    Worth worth;
    worth.add(thingGives(account, bag, thing.with({{"pos", 0}})));
    const int quality = bag == BAG_TYPE::cheats ? design("data_miji_miji").find(thing["resId"])["quality"].toInt()
                                                : thing["star"].toInt();
    return double(Values(worth, somebody).power()) + quality / 10.0 + thing["level"].toInt() / 10000.0;
}

// Wearing

std::optional<Value> heroAt(const Account& account, int place) {
    for (const Value& hero : account.list(BAG_TYPE::xiake))
        if (place > 0 && hero["pos"].toInt() == place) return hero;
    return {};
}

void undress(Account& account, BAG_TYPE bag, const Value& thing) {
    const bool fitsOneSlot = bag == BAG_TYPE::zhuangbei || bag == BAG_TYPE::wuxue;
    account.change(bag, thing["_id"], {{"pos", 0}, {"cid", 0}, {"subpos", fitsOneSlot ? thing["subpos"] : Value(0)}});
}

// A pet has the only slot of its kind, and tells none.
bool isWorn(BAG_TYPE bag, const Value& thing, int at, int slot) {
    return thing["pos"].toInt() == at && (bag == BAG_TYPE::chongwu || thing["subpos"].toInt() == slot);
}

void dress(Account& account, BAG_TYPE bag, int at, int slot, const std::optional<Value>& thing) {
    const auto hero = heroAt(account, at);
    if (!hero || (thing && !fits(bag, *thing, slot))) throw Refused{noSuchPlace};
    for (const Value& worn : account.list(bag))
        if (isWorn(bag, worn, at, slot)) undress(account, bag, worn);
    if (thing) account.change(bag, (*thing)["_id"], {{"pos", at}, {"cid", (*hero)["resId"]}, {"subpos", slot}});
}

// What comes of something that is then as it was before.
template <class F>
auto tried(Account& account, BAG_TYPE bag, const F& what) {
    Account::Kept list = account.at("bag", int(bag));
    const Value before = list;
    const auto result = what();
    list = before;
    return result;
}

long long powerAt(Account& account, int at) {
    const auto hero = heroAt(account, at);
    if (!hero) throw Refused{noSuchPlace};
    return Values(Worth(account, *hero), (*hero)["base"]).power();
}

bool isSame(const std::optional<Value>& one, const Value& other) {
    return one && (*one)["_id"].toString() == other["_id"].toString();
}

using Promised = std::vector<std::pair<double, Value>>;

void sort(Promised& all) {
    std::ranges::stable_sort(all, std::greater(), &std::pair<double, Value>::first);
}

// The best for a slot that makes him no weaker: what binds him to the one that he wears may be worth more.
std::optional<Value> bestFor(Account& account, BAG_TYPE bag, int at, int slot) {
    std::optional<Value> worn;
    Promised all;
    const auto sortOf = [bag](const Value& thing) {
        return bag == BAG_TYPE::cheats ? thing["resId"].toInt() : itemOf(thing)["pos"].toInt();
    };
    std::vector<int> sorts;  // of spirits and manuals, which may not come twice
    for (const Value& thing : account.list(bag))
        if ((bag == BAG_TYPE::zhenqi || bag == BAG_TYPE::cheats) && thing["pos"].toInt() == at &&
            thing["subpos"].toInt() != slot)
            sorts.push_back(sortOf(thing));
    for (const Value& thing : account.list(bag)) {
        const bool there = isWorn(bag, thing, at, slot);
        if ((thing["pos"].toInt() > 0 && !there) || !fits(bag, thing, slot)) continue;
        if (std::ranges::count(sorts, sortOf(thing))) continue;
        if (there) worn = thing;
        all.emplace_back(promiseOf(account, bag, thing), thing);
    }
    sort(all);
    const long long before = powerAt(account, at);
    for (const auto& [promise, thing] : all) {
        if (isSame(worn, thing)) break;
        const bool weaker = tried(account, bag, [&] {
            dress(account, bag, at, slot, thing);
            return powerAt(account, at) < before;
        });
        if (!weaker) return thing;
    }
    return worn;
}

using Pieces = std::array<std::optional<Value>, Book - 1>;  // by slot, from 1

void wear(Account& account, int at, const Pieces& pieces) {
    for (int slot = 1; slot < Book; ++slot)
        dress(account, BAG_TYPE::zhuangbei, at, slot, pieces[std::size_t(slot) - 1]);
}

// Together the pieces of a suit are worth more than each shows. So whole ones are tried, filled up with the best of the
// rest, and whatever makes him strongest counts; else what he wears.
Pieces bestPieces(Account& account, int at) {
    Pieces best;
    Promised all;
    std::set<int> suits{0};  // none
    const auto place = [](Pieces& pieces, const Value& piece) -> std::optional<Value>& {
        return pieces[std::size_t(piece["subpos"].toInt()) - 1];
    };
    for (const Value& piece : account.list(BAG_TYPE::zhuangbei)) {
        const int slot = piece["subpos"].toInt(), worn = piece["pos"].toInt();
        if (slot < 1 || slot >= Book || (worn > 0 && worn != at)) continue;
        if (worn == at) place(best, piece) = piece;
        all.emplace_back(promiseOf(account, BAG_TYPE::zhuangbei, piece), piece);
        suits.insert(itemOf(piece)["Suit"].toInt());
    }
    sort(all);
    long long most = powerAt(account, at);
    for (const int suit : suits) {
        Pieces pieces;
        for (const bool belongs : {true, false})
            for (const auto& [promise, piece] : all)
                if (!place(pieces, piece) && (!belongs || (suit > 0 && itemOf(piece)["Suit"].toInt() == suit)))
                    place(pieces, piece) = piece;
        const long long power = tried(account, BAG_TYPE::zhuangbei, [&] {
            wear(account, at, pieces);
            return powerAt(account, at);
        });
        if (power <= most) continue;
        most = power;
        best = pieces;
    }
    return best;
}

// What he wears there although something that lies free would make him stronger. Of spirits and pets that is never
// told.
std::set<std::string> outdoneAt(Account& account, BAG_TYPE bag, int at) {
    std::set<std::string> all;
    if (bag == BAG_TYPE::zhenqi || bag == BAG_TYPE::chongwu || !heroAt(account, at)) return all;
    std::optional<Pieces> pieces;
    const Value things = account.list(bag);
    for (const Value& worn : things) {
        const int slot = worn["subpos"].toInt();
        if (worn["pos"].toInt() != at || (bag == BAG_TYPE::zhuangbei && slot >= Book)) continue;
        const double promise = promiseOf(account, bag, worn);
        const bool mayBe = std::any_of(things.begin(), things.end(), [&](const Value& other) {
            return other["pos"].toInt() == 0 && fits(bag, other, slot) && promiseOf(account, bag, other) > promise;
        });
        if (!mayBe) continue;
        if (bag == BAG_TYPE::zhuangbei && !pieces) pieces = bestPieces(account, at);
        if (!isSame(pieces ? (*pieces)[std::size_t(slot) - 1] : bestFor(account, bag, at, slot), worn))
            all.insert(worn["_id"].toString());
    }
    return all;
}

// Telling

Value list(Account& account, const Value& asked) {
    Account& player = asked.has("acc2") ? account.all.of(bare(asked["acc2"])) : account;
    if (&player != &account) dressUp(player);
    std::vector<Value> heroes(places), worn(places), spirits(places), tempered(places), pets(places), manuals(places);
    std::size_t fighting = 0;
    for (const Value& hero : player.list(BAG_TYPE::xiake)) {
        const std::size_t place = std::size_t(hero["pos"].toInt());
        if (place < 1 || place > places) continue;
        fighting = std::max(fighting, place);
        Value& told = heroes[place - 1];
        told = hero.with({{"objId", hero["_id"]},
                          {"pos", hero["cell"].toInt(int(place))},
                          {"base", worthOf(player, hero)},
                          {"relation", fatesOf(player, hero)}});
        if (isOwnFigure(hero))
            told = told.with({{"level", player["level"]},
                              {"cls", player["cls"]},
                              {"star", player["star"]},
                              {"name", player["name"]},
                              {"fashionId", player["fashionId"]}});
    }
    const auto collect = [&](std::vector<Value>& into, BAG_TYPE bag) {
        std::array<std::set<std::string>, places> outdone;
        for (int at = 1; at <= places && &player == &account; ++at)
            outdone[std::size_t(at) - 1] = outdoneAt(player, bag, at);
        for (const Value& thing : player.list(bag)) {
            const int place = thing["pos"].toInt();
            if (place < 1 || place > places) continue;
            std::vector<Value> there(into[std::size_t(place) - 1].begin(), into[std::size_t(place) - 1].end());
            // Here `cid` tells that there is a better one.
            const Value told = bag == BAG_TYPE::zhuangbei ? thing.with({{"base", baseOf(thing)}})
                               : bag == BAG_TYPE::cheats  ? thing.with({{"props", givenBy(thing)}})
                                                          : thing;
            there.push_back(
                told.with({{"objId", thing["_id"]},
                           {"cid", int(outdone[std::size_t(place) - 1].contains(thing["_id"].toString()))}}));
            into[std::size_t(place) - 1] = there;
        }
    };
    collect(worn, BAG_TYPE::zhuangbei);
    collect(worn, BAG_TYPE::wuxue);
    collect(spirits, BAG_TYPE::zhenqi);
    collect(pets, BAG_TYPE::chongwu);
    collect(manuals, BAG_TYPE::cheats);
    for (int place = 1; place <= places; ++place) tempered[std::size_t(place) - 1] = temperedSlots(player, place);
    for (auto* lists : {&heroes, &worn, &spirits, &tempered, &pets, &manuals}) {
        lists->resize(fighting);
        for (Value& one : *lists)
            if (one.isNull()) one = Value::array({});
    }
    return Value::object({{"0", ""},
                          {"1", heroes},
                          {"2", worn},
                          {"3", spirits},
                          {"4", player["guildName"]},
                          {"5", tempered},
                          {"6", pets},
                          {"7", manuals}});
}

// Changing

// A hero who is there already goes to another cell; whoever stood on it takes his.
void move(Account& account, const Value& hero, int cell) {
    for (const Value& other : account.list(BAG_TYPE::xiake))
        if (other["pos"].toInt() > 0 && cellOf(other) == cell)
            account.change(BAG_TYPE::xiake, other["_id"], {{"cell", cellOf(hero)}});
    account.change(BAG_TYPE::xiake, hero["_id"], {{"cell", cell}});
}

// That of his place, if nobody stands there.
int freeCell(const Account& account, int wanted) {
    std::vector<int> taken;
    for (const Value& hero : account.list(BAG_TYPE::xiake)) taken.push_back(cellOf(hero));
    for (int cell = 1; std::ranges::count(taken, wanted) && cell <= places; ++cell) wanted = cell;
    return wanted;
}

void place(Account& account, const Value& hero, int at) {
    if (hero["supportPos"].toInt() > 0) throw Refused{noSuchPlace};
    int fighting = 0;
    for (const Value& other : account.list(BAG_TYPE::xiake)) {
        const int there = other["pos"].toInt();
        fighting = std::max(fighting, there);
        if (there > 0 && there != at && other["resId"].toInt() == hero["resId"].toInt()) throw Refused{noSuchPlace};
    }
    const int to = at > 0 ? at : fighting + 1;
    if (to > fighting + 1 || to > openPlaces(account)) throw Refused{noSuchPlace};
    int cell = freeCell(account, to);
    if (const auto before = heroAt(account, to)) {
        if (isOwnFigure(*before)) throw Refused{noSuchPlace};
        cell = cellOf(*before);
        account.change(BAG_TYPE::xiake, (*before)["_id"], {{"pos", 0}, {"cell", 0}});
    }
    account.change(BAG_TYPE::xiake, hero["_id"], {{"pos", to}, {"cell", cell}});
    for (const BAG_TYPE bag : wardrobe)  // he takes over what the one before has worn
        for (const Value& thing : account.list(bag))
            if (thing["pos"].toInt() == to) account.change(bag, thing["_id"], {{"cid", hero["resId"]}});
}

// 16 is the first manual and the costume, which nobody puts on this way.
BAG_TYPE bagFor(int slot) {
    return slot < Book     ? BAG_TYPE::zhuangbei
           : slot < Spirit ? BAG_TYPE::wuxue
           : slot < Pet    ? BAG_TYPE::zhenqi
           : slot == Pet   ? BAG_TYPE::chongwu
                           : BAG_TYPE::cheats;
}

template <class F>
Value changed(Account& account, const F& change) {
    changeLineUp(account, change);
    return list(account, {});
}

Value embattle(Account& account, const Value& asked) {
    return changed(account, [&] {
        const int slot = asked["subpos"].toInt(), at = asked["pos"].toInt();
        if (slot == Hero) {
            const Value hero = account.find(BAG_TYPE::xiake, asked["id"]);
            return hero["pos"].toInt() > 0 ? move(account, hero, at) : place(account, hero, at);
        }
        const BAG_TYPE bag = bagFor(slot);
        dress(account, bag, at, slot, asked.has("id") ? std::optional(account.find(bag, asked["id"])) : std::nullopt);
    });
}

// What he wears stays for whoever comes next.
Value takeOff(Account& account, const Value& asked) {
    return changed(account, [&] {
        const auto hero = heroAt(account, asked["pos"].toInt());
        if (!hero || isOwnFigure(*hero)) throw Refused{noSuchPlace};
        account.change(BAG_TYPE::xiake, (*hero)["_id"], {{"pos", 0}, {"cell", 0}});
    });
}

// Costumes

void wearCostume(Account& account, const Value& costume) {
    dress(account, BAG_TYPE::zhuangbei, 1, Costume, costume);
    account["fashionId"] = costume["resId"];
}

Value installFashion(Account& account, const Value& asked) {
    changed(account, [&] {
        for (const Value& piece : account.list(BAG_TYPE::zhuangbei))
            if (piece["subpos"].toInt() == Costume && piece["pos"].toInt() > 0)
                undress(account, BAG_TYPE::zhuangbei, piece);
        account["fashionId"] = 0;
        if (asked["id"].toString() != "0") wearCostume(account, account.find(BAG_TYPE::zhuangbei, asked["id"]));
    });
    return Value::object({{"0", ""}});
}

// Whoever wears one has chosen how he looks.
std::optional<Value> firstCostume(Account& account) {
    if (account["fashionId"].toInt() > 0 || !isOpen(account, OPENCHECK_TYPE::Fashion)) return {};
    Promised all;
    for (const Value& piece : account.list(BAG_TYPE::zhuangbei))
        if (piece["subpos"].toInt() == Costume) all.emplace_back(promiseOf(account, BAG_TYPE::zhuangbei, piece), piece);
    sort(all);
    return all.empty() ? std::nullopt : std::optional(all.front().second);
}

// The best of all

Value dressInBest(Account& account, const Value& asked) {
    enum { Outfit, Spirits, Pets, Manuals };
    constexpr int booksOpen = 10;
    constexpr struct {
        int first, last;
        OPENCHECK_TYPE opens = {};  // one slot after the other
    } slots[] = {{Book, Spirit - 1},
                 {Spirit, Pet - 1, OPENCHECK_TYPE::ZhenQi},
                 {Pet, Pet},
                 {Manual, Manual + 2, OPENCHECK_TYPE::CheatsOpen}};
    const int kind = std::clamp(asked["type"].toInt(), int(Outfit), int(Manuals));
    const auto& [first, last, feature] = slots[kind];
    const int at = asked["pos"].toInt(), level = account["level"].toInt();
    const std::optional<Value> costume = kind == Outfit && at == 1 ? firstCostume(account) : std::nullopt;
    const Value told = changed(account, [&] {
        const Value levels = levelsOf(feature);
        if (costume) wearCostume(account, *costume);
        long long before = 0;
        do {  // a book may make another piece the best one
            before = powerAt(account, at);
            if (kind == Outfit) wear(account, at, bestPieces(account, at));
            for (int slot = first; slot <= last; ++slot) {
                const int opens = kind == Outfit ? booksOpen : levels[slot - first].toInt();
                if (opens <= level) dress(account, bagFor(slot), at, slot, bestFor(account, bagFor(slot), at, slot));
            }
        } while (powerAt(account, at) > before);
    });
    if (!costume) return told;
    return told.with({{"7", Value::object({{"fashionId", (*costume)["resId"]}, {"id", (*costume)["_id"]}})}});
}

}  // namespace

// What binds him to others whom the player has, and to what he wears.
std::vector<Value> fatesOf(const Account& account, const Value& hero) {
    enum { Heroes = 1, Equipment, Books };
    const auto has = [&](const Value& which) {
        return which.toInt() == 0 || account.count(ITEM_TYPE::xiake, which.toInt()) > 0;
    };
    const auto wears = [&](BAG_TYPE bag, const Value& which) {
        const Value things = account.list(bag);
        return std::any_of(things.begin(), things.end(), [&](const Value& thing) {
            return hero["pos"].toInt() > 0 && thing["pos"].toInt() == hero["pos"].toInt() &&
                   (which.isList() ? isAmong(which, thing["resId"]) : which.toInt() == thing["resId"].toInt());
        });
    };
    std::vector<Value> all;
    for (const Value& id : design("data_card_card").find(hero["resId"])["fate1"]) {
        const Value fate = design("data_jiban_jiban").find(id);
        const int kind = fate["type"].toInt();
        if (kind == Heroes ? has(fate["cond1"]) && has(fate["cond2"])
                           : wears(kind == Equipment ? BAG_TYPE::zhuangbei : BAG_TYPE::wuxue, fate["cond1"]))
            all.push_back(id);
    }
    return all;
}

std::vector<Value> worthOf(Account& account, const Value& hero) {
    constexpr int others[] = {61, 62, 63, 64, 65, 66, 75, 76};
    const Worth worth(account, hero);
    const Values values(worth, hero["base"]);
    std::vector<Value> all = {values.life, values.attack, values.guard, values.ward};
    for (const int property : others) all.push_back((long long)worth[property]);
    return all;
}

Warrior warriorOf(Account& account, const Value& hero) {
    const bool own = isOwnFigure(hero);
    Warrior warrior{
        hero["resId"].toInt(), (own ? account["cls"] : hero["cls"]).toInt(), {Worth(account, hero), hero["base"]}};
    if (own) warrior.costume = account["fashionId"].toInt();
    std::tie(warrior.skill, warrior.rage) = skillsTaught(account, hero);
    return warrior;
}

int cellOf(const Value& hero) {
    const int place = hero["pos"].toInt();
    return place > 0 ? hero["cell"].toInt(place) : 0;
}

std::vector<Warrior> warriorsOf(Account& account) {
    std::vector<Warrior> team(places, 0);
    for (const Value& hero : account.list(BAG_TYPE::xiake))
        if (const int cell = cellOf(hero); cell > 0 && cell <= places)
            team[std::size_t(cell) - 1] = warriorOf(account, hero);
    return team;
}

std::vector<std::pair<std::string, int>> placesIn(const std::string& squad) {
    std::vector<std::pair<std::string, int>> all;
    for (std::size_t at = squad.find('[', 1); at != squad.npos; at = squad.find('[', at + 1)) {
        const std::size_t comma = squad.find(',', at), end = squad.find(']', at);
        if (comma > end || end == squad.npos) break;
        all.emplace_back(squad.substr(at + 1, comma - at - 1), Value(squad.substr(comma + 1, end - comma - 1)).toInt());
    }
    return all;
}

std::vector<Warrior> warriorsIn(Account& account, const std::string& squad) {
    constexpr int nobodyFights = 800016;
    std::vector<Warrior> team(places, 0);
    const auto told = placesIn(squad);
    for (const auto& [hero, cell] : told) {
        if (cell < 1 || cell > places) throw Refused{noSuchPlace};
        team[std::size_t(cell) - 1] = warriorOf(account, account.find(BAG_TYPE::xiake, hero));
    }
    if (told.empty()) throw Refused{nobodyFights};
    return team;
}

int openPlaces(Account& account) {
    const Value levels = levelsOf(OPENCHECK_TYPE::ZhenRong);
    return int(std::count_if(levels.begin(), levels.end(),
                             [&](const Value& level) { return level.toInt() <= account["level"].toInt(); }));
}

long long powerOf(Account& account) {
    return powerOf(warriorsOf(account));
}

void setPower(Account& account, long long power) {
    constexpr int steps = 12;  // what they wear grows with them in part
    for (int step = 0; step < steps; ++step) {
        const double times = double(power) / double(std::max(powerOf(account), 1ll));
        bool changed = false;
        for (const Value& hero : account.list(BAG_TYPE::xiake)) {
            if (hero["pos"].toInt() == 0) continue;
            std::vector<Value> base;
            for (const Value& value : hero["base"])
                base.push_back(std::max(1ll, std::llround(value.toDouble() * times)));
            if (Value(base).toJson() == hero["base"].toJson()) continue;
            account.change(BAG_TYPE::xiake, hero["_id"], {{"base", base}});
            changed = true;
        }
        if (!changed) break;
    }
    account["attack"] = powerOf(account);
}

int outdone(Account& account) {
    std::size_t better = 0;
    for (const BAG_TYPE bag : {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue})
        for (int at = 1; at <= places; ++at) better += outdoneAt(account, bag, at).size();
    return int(better);
}

const Answers lineUpAnswers = {{"fmt.list", list},
                               {"fmt.embattle", embattle},
                               {"fmt.unload", takeOff},
                               {"fmt.fastChangeEquip", dressInBest},
                               {"fashion.installFashion", installFashion}};
