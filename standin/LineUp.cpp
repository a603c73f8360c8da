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

// The line-up and what its heroes wear. Heroes and items store the slot of the line-up as `pos`, and items their slot
// on the hero as `subpos`.
namespace {

constexpr int places = 6, noSuchPlace = 300001;
enum Slot { Hero = 0, Book = 5, Spirit = 7, Pet = 15, Costume = 16, Manual = 16 };

int manualType(const Json& thing) {
    return designTable("data_miji_miji").find(thing["resId"])["type"].toInt();
}

bool fits(BagKind bag, const Json& thing, int slot) {
    switch (bag) {
        case BagKind::Equipment:
            return thing["subpos"].toInt() == slot;
        case BagKind::Book:
            return thing["subpos"].toInt() == slot;
        case BagKind::Spirit:
            return slot >= Spirit && slot < Pet && itemRow(thing)["arr_nature"].size() > 0;
        case BagKind::Pet:
            return slot == Pet &&
                   designTable("data_pet_pet").find(thing["resId"])["isItem"].toInt() != 1;  // no pet food
        default:
            return manualType(thing) == (slot < Manual + 2 ? 1 : 2);
    }
}

// Rates an item by the power that it would add to an average hero. Quality and level decide between equal ones.
double promiseOf(Account& account, BagKind bag, const Json& thing) {
    const Json somebody = Json::array({10000, 1600, 400, 400});
    BonusSum worth;
    worth.add(itemBonuses(account, bag, thing.with({{"pos", 0}})));
    const int quality = bag == BagKind::Manual ? designTable("data_miji_miji").find(thing["resId"])["quality"].toInt()
                                               : thing["star"].toInt();
    return double(FighterValues(worth, somebody).power()) + quality / 10.0 + thing["level"].toInt() / 10000.0;
}

std::optional<Json> heroAt(const Account& account, int place) {
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (place > 0 && hero["pos"].toInt() == place) return hero;
    return {};
}

void undress(Account& account, BagKind bag, const Json& thing) {
    const bool fitsOneSlot = bag == BagKind::Equipment || bag == BagKind::Book;
    account.changeItem(bag, thing["_id"],
                       {{"pos", 0}, {"cid", 0}, {"subpos", fitsOneSlot ? thing["subpos"] : Json(0)}});
}

// Pets have only one slot, which their records do not name.
bool isWorn(BagKind bag, const Json& thing, int at, int slot) {
    return thing["pos"].toInt() == at && (bag == BagKind::Pet || thing["subpos"].toInt() == slot);
}

void dress(Account& account, BagKind bag, int at, int slot, const std::optional<Json>& thing) {
    const auto hero = heroAt(account, at);
    if (!hero || (thing && !fits(bag, *thing, slot))) throw RequestRefused{noSuchPlace};
    for (const Json& worn : account.itemsIn(bag))
        if (isWorn(bag, worn, at, slot)) undress(account, bag, worn);
    if (thing) account.changeItem(bag, (*thing)["_id"], {{"pos", at}, {"cid", (*hero)["resId"]}, {"subpos", slot}});
}

// Returns the result of a change to a bag, and then undoes the change.
template <class F>
auto tried(Account& account, BagKind bag, const F& what) {
    Account::StoredValue list = account.storedValueFor("bag", int(bag));
    const Json before = list;
    const auto result = what();
    list = before;
    return result;
}

long long powerAt(Account& account, int at) {
    const auto hero = heroAt(account, at);
    if (!hero) throw RequestRefused{noSuchPlace};
    return FighterValues(BonusSum(account, *hero), (*hero)["base"]).power();
}

bool isSame(const std::optional<Json>& one, const Json& other) {
    return one && (*one)["_id"].toString() == other["_id"].toString();
}

using Promised = std::vector<std::pair<double, Json>>;

void sort(Promised& all) {
    std::ranges::stable_sort(all, std::greater(), &std::pair<double, Json>::first);
}

// The best item for a slot that does not weaken the hero: fates can make the worn item the better one.
std::optional<Json> bestFor(Account& account, BagKind bag, int at, int slot) {
    std::optional<Json> worn;
    Promised all;
    const auto sortOf = [bag](const Json& thing) {
        return bag == BagKind::Manual ? thing["resId"].toInt() : itemRow(thing)["pos"].toInt();
    };
    std::vector<int> sorts;  // Spirits and manuals of the same sort cannot be worn twice.
    for (const Json& thing : account.itemsIn(bag))
        if ((bag == BagKind::Spirit || bag == BagKind::Manual) && thing["pos"].toInt() == at &&
            thing["subpos"].toInt() != slot)
            sorts.push_back(sortOf(thing));
    for (const Json& thing : account.itemsIn(bag)) {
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

using Pieces = std::array<std::optional<Json>, Book - 1>;  // by slot, from 1

void wear(Account& account, int at, const Pieces& pieces) {
    for (int slot = 1; slot < Book; ++slot) dress(account, BagKind::Equipment, at, slot, pieces[std::size_t(slot) - 1]);
}

// The best set of pieces. Suits give bonuses as a whole, so each suit is tried, completed with the best other pieces.
// If nothing is stronger, the worn pieces stay.
Pieces bestPieces(Account& account, int at) {
    Pieces best;
    Promised all;
    std::set<int> suits{0};  // no suit
    const auto place = [](Pieces& pieces, const Json& piece) -> std::optional<Json>& {
        return pieces[std::size_t(piece["subpos"].toInt()) - 1];
    };
    for (const Json& piece : account.itemsIn(BagKind::Equipment)) {
        const int slot = piece["subpos"].toInt(), worn = piece["pos"].toInt();
        if (slot < 1 || slot >= Book || (worn > 0 && worn != at)) continue;
        if (worn == at) place(best, piece) = piece;
        all.emplace_back(promiseOf(account, BagKind::Equipment, piece), piece);
        suits.insert(itemRow(piece)["Suit"].toInt());
    }
    sort(all);
    long long most = powerAt(account, at);
    for (const int suit : suits) {
        Pieces pieces;
        for (const bool belongs : {true, false})
            for (const auto& [promise, piece] : all)
                if (!place(pieces, piece) && (!belongs || (suit > 0 && itemRow(piece)["Suit"].toInt() == suit)))
                    place(pieces, piece) = piece;
        const long long power = tried(account, BagKind::Equipment, [&] {
            wear(account, at, pieces);
            return powerAt(account, at);
        });
        if (power <= most) continue;
        most = power;
        best = pieces;
    }
    return best;
}

// The ids of worn items for which the player owns a better one. Spirits and pets are never compared.
std::set<std::string> outdoneAt(Account& account, BagKind bag, int at) {
    std::set<std::string> all;
    if (bag == BagKind::Spirit || bag == BagKind::Pet || !heroAt(account, at)) return all;
    std::optional<Pieces> pieces;
    const Json things = account.itemsIn(bag);
    for (const Json& worn : things) {
        const int slot = worn["subpos"].toInt();
        if (worn["pos"].toInt() != at || (bag == BagKind::Equipment && slot >= Book)) continue;
        const double promise = promiseOf(account, bag, worn);
        const bool mayBe = std::any_of(things.begin(), things.end(), [&](const Json& other) {
            return other["pos"].toInt() == 0 && fits(bag, other, slot) && promiseOf(account, bag, other) > promise;
        });
        if (!mayBe) continue;
        if (bag == BagKind::Equipment && !pieces) pieces = bestPieces(account, at);
        if (!isSame(pieces ? (*pieces)[std::size_t(slot) - 1] : bestFor(account, bag, at, slot), worn))
            all.insert(worn["_id"].toString());
    }
    return all;
}

Json list(Account& account, const Json& asked) {
    Account& player = asked.has("acc2") ? account.accounts.account(accountWithoutServer(asked["acc2"])) : account;
    if (&player != &account) dressNpcForShow(player);
    std::vector<Json> heroes(places), worn(places), spirits(places), tempered(places), pets(places), manuals(places);
    std::size_t fighting = 0;
    for (const Json& hero : player.itemsIn(BagKind::Hero)) {
        const std::size_t place = std::size_t(hero["pos"].toInt());
        if (place < 1 || place > places) continue;
        fighting = std::max(fighting, place);
        Json& told = heroes[place - 1];
        told = hero.with({{"objId", hero["_id"]},
                          {"pos", hero["cell"].toInt(int(place))},
                          {"base", heroPageValues(player, hero)},
                          {"relation", activeFates(player, hero)}});
        if (isOwnFigure(hero))
            told = told.with({{"level", player["level"]},
                              {"cls", player["cls"]},
                              {"star", player["star"]},
                              {"name", player["name"]},
                              {"fashionId", player["fashionId"]}});
    }
    const auto collect = [&](std::vector<Json>& into, BagKind bag) {
        std::array<std::set<std::string>, places> outdone;
        for (int at = 1; at <= places && &player == &account; ++at)
            outdone[std::size_t(at) - 1] = outdoneAt(player, bag, at);
        for (const Json& thing : player.itemsIn(bag)) {
            const int place = thing["pos"].toInt();
            if (place < 1 || place > places) continue;
            std::vector<Json> there(into[std::size_t(place) - 1].begin(), into[std::size_t(place) - 1].end());
            // In this reply `cid` says whether there is a better item.
            const Json told = bag == BagKind::Equipment ? thing.with({{"base", pieceValues(thing)}})
                              : bag == BagKind::Manual  ? thing.with({{"props", manualBonuses(thing)}})
                                                        : thing;
            there.push_back(
                told.with({{"objId", thing["_id"]},
                           {"cid", int(outdone[std::size_t(place) - 1].contains(thing["_id"].toString()))}}));
            into[std::size_t(place) - 1] = there;
        }
    };
    collect(worn, BagKind::Equipment);
    collect(worn, BagKind::Book);
    collect(spirits, BagKind::Spirit);
    collect(pets, BagKind::Pet);
    collect(manuals, BagKind::Manual);
    for (int place = 1; place <= places; ++place) tempered[std::size_t(place) - 1] = temperingReply(player, place);
    for (auto* lists : {&heroes, &worn, &spirits, &tempered, &pets, &manuals}) {
        lists->resize(fighting);
        for (Json& one : *lists)
            if (one.isNull()) one = Json::array({});
    }
    return Json::object({{"0", ""},
                         {"1", heroes},
                         {"2", worn},
                         {"3", spirits},
                         {"4", player["guildName"]},
                         {"5", tempered},
                         {"6", pets},
                         {"7", manuals}});
}

// Moves a hero of the line-up to another cell. A hero who stood there takes the old cell.
void move(Account& account, const Json& hero, int cell) {
    for (const Json& other : account.itemsIn(BagKind::Hero))
        if (other["pos"].toInt() > 0 && battleCellOf(other) == cell)
            account.changeItem(BagKind::Hero, other["_id"], {{"cell", battleCellOf(hero)}});
    account.changeItem(BagKind::Hero, hero["_id"], {{"cell", cell}});
}

// The wanted cell, or another one if it is taken.
int freeCell(const Account& account, int wanted) {
    std::vector<int> taken;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) taken.push_back(battleCellOf(hero));
    for (int cell = 1; std::ranges::count(taken, wanted) && cell <= places; ++cell) wanted = cell;
    return wanted;
}

void place(Account& account, const Json& hero, int at) {
    if (hero["supportPos"].toInt() > 0) throw RequestRefused{noSuchPlace};
    int fighting = 0;
    for (const Json& other : account.itemsIn(BagKind::Hero)) {
        const int there = other["pos"].toInt();
        fighting = std::max(fighting, there);
        if (there > 0 && there != at && other["resId"].toInt() == hero["resId"].toInt())
            throw RequestRefused{noSuchPlace};
    }
    const int to = at > 0 ? at : fighting + 1;
    if (to > fighting + 1 || to > openLineUpSlots(account)) throw RequestRefused{noSuchPlace};
    int cell = freeCell(account, to);
    if (const auto before = heroAt(account, to)) {
        if (isOwnFigure(*before)) throw RequestRefused{noSuchPlace};
        cell = battleCellOf(*before);
        account.changeItem(BagKind::Hero, (*before)["_id"], {{"pos", 0}, {"cell", 0}});
    }
    account.changeItem(BagKind::Hero, hero["_id"], {{"pos", to}, {"cell", cell}});
    for (const BagKind bag : wornItemBags)  // The new hero takes over what the previous one wore.
        for (const Json& thing : account.itemsIn(bag))
            if (thing["pos"].toInt() == to) account.changeItem(bag, thing["_id"], {{"cid", hero["resId"]}});
}

// Slot 16 is that of the first manual and also that of the costume, for which there is another request.
BagKind bagFor(int slot) {
    return slot < Book     ? BagKind::Equipment
           : slot < Spirit ? BagKind::Book
           : slot < Pet    ? BagKind::Spirit
           : slot == Pet   ? BagKind::Pet
                           : BagKind::Manual;
}

template <class F>
Json changed(Account& account, const F& change) {
    changeLineUp(account, change);
    return list(account, {});
}

Json embattle(Account& account, const Json& asked) {
    return changed(account, [&] {
        const int slot = asked["subpos"].toInt(), at = asked["pos"].toInt();
        if (slot == Hero) {
            const Json hero = account.findItem(BagKind::Hero, asked["id"]);
            return hero["pos"].toInt() > 0 ? move(account, hero, at) : place(account, hero, at);
        }
        const BagKind bag = bagFor(slot);
        dress(account, bag, at, slot,
              asked.has("id") ? std::optional(account.findItem(bag, asked["id"])) : std::nullopt);
    });
}

// The hero's items stay in the slot for the next hero.
Json takeOff(Account& account, const Json& asked) {
    return changed(account, [&] {
        const auto hero = heroAt(account, asked["pos"].toInt());
        if (!hero || isOwnFigure(*hero)) throw RequestRefused{noSuchPlace};
        account.changeItem(BagKind::Hero, (*hero)["_id"], {{"pos", 0}, {"cell", 0}});
    });
}

void wearCostume(Account& account, const Json& costume) {
    dress(account, BagKind::Equipment, 1, Costume, costume);
    account["fashionId"] = costume["resId"];
}

Json installFashion(Account& account, const Json& asked) {
    changed(account, [&] {
        for (const Json& piece : account.itemsIn(BagKind::Equipment))
            if (piece["subpos"].toInt() == Costume && piece["pos"].toInt() > 0)
                undress(account, BagKind::Equipment, piece);
        account["fashionId"] = 0;
        if (asked["id"].toString() != "0") wearCostume(account, account.findItem(BagKind::Equipment, asked["id"]));
    });
    return Json::object({{"0", ""}});
}

// The best costume, if the player has not chosen one yet.
std::optional<Json> firstCostume(Account& account) {
    if (account["fashionId"].toInt() > 0 || !isFeatureOpen(account, Feature::Costumes)) return {};
    Promised all;
    for (const Json& piece : account.itemsIn(BagKind::Equipment))
        if (piece["subpos"].toInt() == Costume) all.emplace_back(promiseOf(account, BagKind::Equipment, piece), piece);
    sort(all);
    return all.empty() ? std::nullopt : std::optional(all.front().second);
}

Json dressInBest(Account& account, const Json& asked) {
    enum { Outfit, Spirits, Pets, Manuals };
    constexpr int booksOpen = 10;
    constexpr struct {
        int first, last;
        Feature opens = {};  // Its slots open one after the other.
    } slots[] = {{Book, Spirit - 1},
                 {Spirit, Pet - 1, Feature::SpiritSlots},
                 {Pet, Pet},
                 {Manual, Manual + 2, Feature::ManualSlots}};
    const int kind = std::clamp(asked["type"].toInt(), int(Outfit), int(Manuals));
    const auto& [first, last, feature] = slots[kind];
    const int at = asked["pos"].toInt(), level = account["level"].toInt();
    const std::optional<Json> costume = kind == Outfit && at == 1 ? firstCostume(account) : std::nullopt;
    const Json told = changed(account, [&] {
        const Json levels = openingLevels(feature);
        if (costume) wearCostume(account, *costume);
        long long before = 0;
        do {  // A new book may make another piece the best one.
            before = powerAt(account, at);
            if (kind == Outfit) wear(account, at, bestPieces(account, at));
            for (int slot = first; slot <= last; ++slot) {
                const int opens = kind == Outfit ? booksOpen : levels[slot - first].toInt();
                if (opens <= level) dress(account, bagFor(slot), at, slot, bestFor(account, bagFor(slot), at, slot));
            }
        } while (powerAt(account, at) > before);
    });
    if (!costume) return told;
    return told.with({{"7", Json::object({{"fashionId", (*costume)["resId"]}, {"id", (*costume)["_id"]}})}});
}

}  // namespace

// Fates need other heroes that the player owns, or items that the hero wears.
std::vector<Json> activeFates(const Account& account, const Json& hero) {
    enum { Heroes = 1, Equipment, Books };
    const auto has = [&](const Json& which) {
        return which.toInt() == 0 || account.itemCount(ItemKind::Hero, which.toInt()) > 0;
    };
    const auto wears = [&](BagKind bag, const Json& which) {
        const Json things = account.itemsIn(bag);
        return std::any_of(things.begin(), things.end(), [&](const Json& thing) {
            return hero["pos"].toInt() > 0 && thing["pos"].toInt() == hero["pos"].toInt() &&
                   (which.isList() ? isAmong(which, thing["resId"]) : which.toInt() == thing["resId"].toInt());
        });
    };
    std::vector<Json> all;
    for (const Json& id : designTable("data_card_card").find(hero["resId"])["fate1"]) {
        const Json fate = designTable("data_jiban_jiban").find(id);
        const int kind = fate["type"].toInt();
        if (kind == Heroes ? has(fate["cond1"]) && has(fate["cond2"])
                           : wears(kind == Equipment ? BagKind::Equipment : BagKind::Book, fate["cond1"]))
            all.push_back(id);
    }
    return all;
}

std::vector<Json> heroPageValues(Account& account, const Json& hero) {
    constexpr int others[] = {61, 62, 63, 64, 65, 66, 75, 76};
    const BonusSum worth(account, hero);
    const FighterValues values(worth, hero["base"]);
    std::vector<Json> all = {values.health, values.attack, values.physicalDefence, values.magicDefence};
    for (const int property : others) all.push_back((long long)worth[property]);
    return all;
}

BattleFighter battleFighterOf(Account& account, const Json& hero) {
    const bool own = isOwnFigure(hero);
    BattleFighter warrior{
        hero["resId"].toInt(), (own ? account["cls"] : hero["cls"]).toInt(), {BonusSum(account, hero), hero["base"]}};
    if (own) warrior.costumeId = account["fashionId"].toInt();
    std::tie(warrior.skillId, warrior.rageSkillId) = taughtSkills(account, hero);
    return warrior;
}

int battleCellOf(const Json& hero) {
    const int place = hero["pos"].toInt();
    return place > 0 ? hero["cell"].toInt(place) : 0;
}

std::vector<BattleFighter> lineUpFighters(Account& account) {
    std::vector<BattleFighter> team(places, 0);
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (const int cell = battleCellOf(hero); cell > 0 && cell <= places)
            team[std::size_t(cell) - 1] = battleFighterOf(account, hero);
    return team;
}

std::vector<std::pair<std::string, int>> squadCells(const std::string& squadText) {
    std::vector<std::pair<std::string, int>> all;
    for (std::size_t at = squadText.find('[', 1); at != squadText.npos; at = squadText.find('[', at + 1)) {
        const std::size_t comma = squadText.find(',', at), end = squadText.find(']', at);
        if (comma > end || end == squadText.npos) break;
        all.emplace_back(squadText.substr(at + 1, comma - at - 1),
                         Json(squadText.substr(comma + 1, end - comma - 1)).toInt());
    }
    return all;
}

std::vector<BattleFighter> squadFighters(Account& account, const std::string& squadText) {
    constexpr int nobodyFights = 800016;
    std::vector<BattleFighter> team(places, 0);
    const auto told = squadCells(squadText);
    for (const auto& [hero, cell] : told) {
        if (cell < 1 || cell > places) throw RequestRefused{noSuchPlace};
        team[std::size_t(cell) - 1] = battleFighterOf(account, account.findItem(BagKind::Hero, hero));
    }
    if (told.empty()) throw RequestRefused{nobodyFights};
    return team;
}

int openLineUpSlots(Account& account) {
    const Json levels = openingLevels(Feature::LineUpSlots);
    return int(std::count_if(levels.begin(), levels.end(),
                             [&](const Json& level) { return level.toInt() <= account["level"].toInt(); }));
}

long long totalPower(Account& account) {
    return totalPower(lineUpFighters(account));
}

void scaleLineUpToPower(Account& account, long long power) {
    constexpr int steps =
        12;  // Several steps are needed, because bonuses of worn items grow with the heroes only in part.
    for (int step = 0; step < steps; ++step) {
        const double times = double(power) / double(std::max(totalPower(account), 1ll));
        bool changed = false;
        for (const Json& hero : account.itemsIn(BagKind::Hero)) {
            if (hero["pos"].toInt() == 0) continue;
            std::vector<Json> base;
            for (const Json& value : hero["base"])
                base.push_back(std::max(1ll, std::llround(value.toDouble() * times)));
            if (Json(base).toJson() == hero["base"].toJson()) continue;
            account.changeItem(BagKind::Hero, hero["_id"], {{"base", base}});
            changed = true;
        }
        if (!changed) break;
    }
    account["attack"] = totalPower(account);
}

int replaceableItemCount(Account& account) {
    std::size_t better = 0;
    for (const BagKind bag : {BagKind::Equipment, BagKind::Book})
        for (int at = 1; at <= places; ++at) better += outdoneAt(account, bag, at).size();
    return int(better);
}

const HandlerRegistration lineUpAnswers = {{"fmt.list", list},
                                           {"fmt.embattle", embattle},
                                           {"fmt.unload", takeOff},
                                           {"fmt.fastChangeEquip", dressInBest},
                                           {"fashion.installFashion", installFashion}};
