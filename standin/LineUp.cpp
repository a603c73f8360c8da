/*
 * Keeps the line-up: which heroes stand in its slots and battle cells, and what they wear. The
 * handlers make their changes inside changeLineUp and mostly reply with the whole list from
 * lineUpListReply. Heroes and items are joined only by the slot number in `pos`, where 0 means
 * unused, so items stay behind when a hero leaves. The search for the best items rates candidates
 * by an estimate, tries them on for real, measures the hero's power and then restores the bag. The
 * functions after the namespace turn the same records into page values and fighters for battles.
 */
#include "standin/LineUp.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <set>
#include <tuple>

#include "standin/DesignTables.h"
#include "standin/Equipment.h"
#include "standin/Manuals.h"
#include "standin/Opponents.h"
#include "standin/Social.h"
#include "standin/Unlocks.h"

// The line-up and what its heroes wear. Heroes and items store the slot of the line-up as `pos`, and items their slot
// on the hero as `subpos`.
namespace {

// The line-up has as many battle cells as slots, so this is the limit for both.
constexpr int slotCount = 6;
// Slots on a hero: 0 stands for the hero himself, 1 to 4 for pieces of equipment, 5 and 6 for
// books, 7 to 14 for spirits, 15 for the pet and 16 to 18 for manuals. The costume shares number
// 16 but lies in the equipment bag.
enum Slot { Hero = 0, Book = 5, Spirit = 7, Pet = 15, Costume = 16, Manual = 16 };

int manualType(const Json& item) {
    return designTable("data_miji_miji").find(item["resId"])["type"].toInt();
}

bool canBeWornIn(BagKind bag, const Json& item, int slot) {
    switch (bag) {
        case BagKind::Equipment:
        case BagKind::Book:
            // These items carry their slot in `subpos` even when nobody wears them, so it must not
            // be cleared when they are taken off.
            return item["subpos"].toInt() == slot;
        case BagKind::Spirit:
            return slot >= Spirit && slot < Pet && itemRow(item)["arr_nature"].listSize() > 0;
        case BagKind::Pet:
            return slot == Pet &&
                   designTable("data_pet_pet").find(item["resId"])["isItem"].toInt() != 1;  // no pet food
        default:
            // Slots 16 and 17 take manuals of type 1, and slot 18 takes the others, of type 2.
            return manualType(item) == (slot < Manual + 2 ? 1 : 2);
    }
}

// Rates an item by the power that it would add to an average hero. Quality and level decide between equal ones.
double estimatedPower(const Account& account, BagKind bag, const Json& item) {
    // Health, attack and the two defences of the hero on whom all items are compared.
    const Json somebody = Json::array({10000, 1600, 400, 400});
    BonusSum worth;
    // `pos` is set to 0 in the copy, so that a worn item is rated under the same terms as a spare
    // one.
    worth.add(itemBonuses(account, bag, item.with({{"pos", 0}})));
    const int quality = bag == BagKind::Manual ? designTable("data_miji_miji").find(item["resId"])["quality"].toInt()
                                               : item["star"].toInt();
    // A quality below 10 adds less than one point of power, and levels weigh far less still: power
    // 1200 with 5 stars and level 80 gives 1200.508.
    return double(FighterValues(worth, somebody).power()) + quality / 10.0 + item["level"].toInt() / 10000.0;
}

// Place 0 finds nobody, although every hero outside the line-up has that `pos`.
std::optional<Json> heroAt(const Account& account, int place) {
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (place > 0 && hero["pos"].toInt() == place) return hero;
    return {};
}

void takeOffItem(Account& account, BagKind bag, const Json& item) {
    // Equipment and books keep `subpos`, as canBeWornIn needs it to find their slot again. For
    // other items it only tells where they were worn, so it goes back to 0.
    const bool fitsOneSlot = bag == BagKind::Equipment || bag == BagKind::Book;
    account.changeItem(bag, item["_id"], {{"pos", 0}, {"cid", 0}, {"subpos", fitsOneSlot ? item["subpos"] : Json(0)}});
}

// Pets have only one slot, which their records do not name.
bool isWorn(BagKind bag, const Json& item, int at, int slot) {
    return item["pos"].toInt() == at && (bag == BagKind::Pet || item["subpos"].toInt() == slot);
}

void wearItem(Account& account, BagKind bag, int at, int slot, const std::optional<Json>& item) {
    // Hero and fit are checked before anything is taken off, so a refusal leaves the slot as it
    // was.
    const auto hero = heroAt(account, at);
    if (!hero || (item && !canBeWornIn(bag, *item, slot))) throw RequestRefused{};
    // Whatever is in the slot comes off first, even if it is the item that is put on again below.
    // Without an item, the slot is just emptied. An item from another hero moves here, because its
    // `pos` is overwritten.
    for (const Json& worn : account.itemsIn(bag))
        if (isWorn(bag, worn, at, slot)) takeOffItem(account, bag, worn);
    if (item) account.changeItem(bag, (*item)["_id"], {{"pos", at}, {"cid", (*hero)["resId"]}, {"subpos", slot}});
}

// Returns the result of a change to a bag, and then undoes the change.
template <class F>
auto resultWithoutChange(Account& account, BagKind bag, const F& what) {
    // `list` stands for the stored bag itself, while `before` keeps its old content. Only this one
    // bag is restored, so `what` must not change anything else, and it has to return a value.
    Account::StoredValue list = account.storedValueFor("bag", int(bag));
    const Json before = list;
    const auto result = what();
    list = before;
    return result;
}

long long heroPowerAt(const Account& account, int at) {
    const auto hero = heroAt(account, at);
    // An empty slot is refused, so callers that must not fail have to look for a hero first.
    if (!hero) throw RequestRefused{};
    return FighterValues(BonusSum(account, *hero), (*hero)["base"]).power();
}

bool isSameItem(const std::optional<Json>& one, const Json& other) {
    return one && (*one)["_id"].toString() == other["_id"].toString();
}

using RatedItems = std::vector<std::pair<double, Json>>;

// Best first. Items with equal ratings keep their order in the bag, so repeated searches give the
// same choice.
void sortByRating(RatedItems& all) {
    std::ranges::stable_sort(all, std::greater(), &std::pair<double, Json>::first);
}

// The best item for a slot that does not weaken the hero: fates can make the worn item the better one.
std::optional<Json> bestItemFor(Account& account, BagKind bag, int at, int slot) {
    std::optional<Json> worn;
    RatedItems all;
    // Manuals are of the same sort if they share `resId`, spirits if their design rows share
    // `pos`.
    const auto sortOf = [bag](const Json& item) {
        return bag == BagKind::Manual ? item["resId"].toInt() : itemRow(item)["pos"].toInt();
    };
    std::vector<int> sorts;  // Spirits and manuals of the same sort cannot be worn twice.
    // Collects the sorts from the hero's other slots. The slot being filled is left out, since its
    // item would be replaced.
    for (const Json& item : account.itemsIn(bag))
        if ((bag == BagKind::Spirit || bag == BagKind::Manual) && item["pos"].toInt() == at &&
            item["subpos"].toInt() != slot)
            sorts.push_back(sortOf(item));
    for (const Json& item : account.itemsIn(bag)) {
        const bool there = isWorn(bag, item, at, slot);
        // Candidates are spare items and the one worn here. What is worn in other places is not
        // taken away.
        if ((item["pos"].toInt() > 0 && !there) || !canBeWornIn(bag, item, slot)) continue;
        if (std::ranges::count(sorts, sortOf(item))) continue;
        if (there) worn = item;
        all.emplace_back(estimatedPower(account, bag, item), item);
    }
    sortByRating(all);
    const long long before = heroPowerAt(account, at);
    for (const auto& [rating, item] : all) {
        // From here on the list has only items rated no better than the worn one, so the search
        // ends and the worn one stays.
        if (isSameItem(worn, item)) break;
        // The first item that does not weaken the hero wins, even at equal power. If the best
        // rated item lowers 5000 to 4950 and the second gives 5010, the second is returned.
        const bool weaker = resultWithoutChange(account, bag, [&] {
            wearItem(account, bag, at, slot, item);
            return heroPowerAt(account, at) < before;
        });
        if (!weaker) return item;
    }
    // Without a worn item this is empty, and wearItem then leaves the slot free.
    return worn;
}

using Pieces = std::array<std::optional<Json>, Book - 1>;  // by slot, from 1

// An empty entry takes off the piece in that slot, so the four entries must describe the complete
// set.
void wearPieces(Account& account, int at, const Pieces& pieces) {
    for (int slot = 1; slot < Book; ++slot)
        wearItem(account, BagKind::Equipment, at, slot, pieces[std::size_t(slot) - 1]);
}

// The best set of pieces. Suits give bonuses as a whole, so each suit is tried, completed with the best other pieces.
// If nothing is stronger, the worn pieces stay.
Pieces bestPieces(Account& account, int at) {
    Pieces best;
    RatedItems all;
    // Suit 0 is always tried: it places nothing in the first pass below, so the second simply
    // picks the best rated piece for each slot.
    std::set<int> suits{0};  // no suit
    const auto place = [](Pieces& pieces, const Json& piece) -> std::optional<Json>& {
        return pieces[std::size_t(piece["subpos"].toInt()) - 1];
    };
    for (const Json& piece : account.itemsIn(BagKind::Equipment)) {
        const int slot = piece["subpos"].toInt(), worn = piece["pos"].toInt();
        // Leaves out costumes, whose slot is 16, and pieces that heroes in other slots wear.
        if (slot < 1 || slot >= Book || (worn > 0 && worn != at)) continue;
        // The result starts as the set that is worn now, and its power is the mark to beat.
        if (worn == at) place(best, piece) = piece;
        all.emplace_back(estimatedPower(account, BagKind::Equipment, piece), piece);
        suits.insert(itemRow(piece)["Suit"].toInt());
    }
    sortByRating(all);
    long long most = heroPowerAt(account, at);
    for (const int suit : suits) {
        Pieces pieces;
        // The first pass places pieces of the suit, the second fills the slots that are still
        // empty. As the list is sorted, the first piece for a slot is its best one. A suit with
        // pieces for slots 1 and 2 gets the best others in 3 and 4.
        for (const bool belongs : {true, false})
            for (const auto& [rating, piece] : all)
                if (!place(pieces, piece) && (!belongs || (suit > 0 && itemRow(piece)["Suit"].toInt() == suit)))
                    place(pieces, piece) = piece;
        const long long power = resultWithoutChange(account, BagKind::Equipment, [&] {
            wearPieces(account, at, pieces);
            return heroPowerAt(account, at);
        });
        // Only a truly stronger set replaces the present one; equal power changes nothing.
        if (power <= most) continue;
        most = power;
        best = pieces;
    }
    return best;
}

// The ids of worn items for which the player owns a better one. Spirits and pets are never compared.
std::set<std::string> replaceableItemsAt(Account& account, BagKind bag, int at) {
    std::set<std::string> all;
    // A slot without a hero must end here, because the power measured further down would be
    // refused.
    if (bag == BagKind::Spirit || bag == BagKind::Pet || !heroAt(account, at)) return all;
    std::optional<Pieces> pieces;
    // The list is fetched once, before the trials below change the bag and restore it.
    const Json items = account.itemsIn(bag);
    for (const Json& worn : items) {
        const int slot = worn["subpos"].toInt();
        if (worn["pos"].toInt() != at || (bag == BagKind::Equipment && slot >= Book)) continue;
        const double rating = estimatedPower(account, bag, worn);
        // A cheap test that spares most of the trials: only if some spare item has a higher
        // estimate is the real search worth its time.
        const bool mayBe = std::any_of(items.begin(), items.end(), [&](const Json& other) {
            return other["pos"].toInt() == 0 && canBeWornIn(bag, other, slot) &&
                   estimatedPower(account, bag, other) > rating;
        });
        if (!mayBe) continue;
        // One search covers all four pieces, so it is made at most once in a call, and only when
        // needed.
        if (bag == BagKind::Equipment && !pieces) pieces = bestPieces(account, at);
        if (!isSameItem(pieces ? (*pieces)[std::size_t(slot) - 1] : bestItemFor(account, bag, at, slot), worn))
            all.insert(worn["_id"].toString());
    }
    return all;
}

// The heroes by slot, up to the last one. Free slots between them are empty lists.
std::vector<Json> heroesBySlot(const Account& player) {
    std::vector<Json> heroes;
    for (const Json& hero : player.itemsIn(BagKind::Hero)) {
        const std::size_t place = std::size_t(hero["pos"].toInt());
        if (place < 1 || place > slotCount) continue;
        // The list grows to the highest slot met so far. Heroes in slots 1 and 3 give a hero, an
        // empty list and a hero.
        if (heroes.size() < place) heroes.resize(place, Json::array({}));
        Json& record = heroes[place - 1];
        // In the reply, `pos` is the battle cell; the slot follows from the place in the list.
        record = hero.with({{"objId", hero["_id"]},
                            {"pos", hero["cell"].toInt(int(place))},
                            {"base", heroPageValues(player, hero)},
                            {"relation", activeFates(player, hero)}});
        // These values of the player's own figure are kept on the account, so they replace those
        // of the bag record.
        if (isOwnFigure(hero))
            record = record.with({{"level", player["level"]},
                                  {"cls", player["cls"]},
                                  {"star", player["star"]},
                                  {"name", player["name"]},
                                  {"fashionId", player["fashionId"]}});
    }
    return heroes;
}

// The items from some bags that are worn in one slot of the line-up. In these records `cid` says whether the player
// owns a better item. Other players do not learn that.
std::vector<Json> wornItemRecords(Account& player, const std::vector<BagKind>& bags, int place, bool isOwnLineUp) {
    std::vector<Json> records;
    for (const BagKind bag : bags) {
        const std::set<std::string> replaceable =
            isOwnLineUp ? replaceableItemsAt(player, bag, place) : std::set<std::string>();
        for (const Json& item : player.itemsIn(bag)) {
            if (item["pos"].toInt() != place) continue;
            const Json record = bag == BagKind::Equipment ? item.with({{"base", pieceValues(item)}})
                                : bag == BagKind::Manual  ? item.with({{"props", manualBonuses(item)}})
                                                          : item;
            records.push_back(
                record.with({{"objId", item["_id"]}, {"cid", int(replaceable.contains(item["_id"].toString()))}}));
        }
    }
    return records;
}

Json lineUpListReply(Account& account, const Json& parameters) {
    // With `acc2` the line-up of that account is shown, otherwise the player's own. changeAndList
    // passes no parameters and so gets the own one.
    Account& player =
        parameters.has("acc2") ? account.accounts().account(accountWithoutServer(parameters["acc2"])) : account;
    const bool isOwn = &player == &account;
    if (!isOwn) dressNpcForShow(player);
    const std::vector<Json> heroes = heroesBySlot(player);
    std::vector<Json> worn, spirits, tempered, pets, manuals;
    // Free slots get entries too, so that the same index means the same slot in all the lists of
    // the reply.
    for (int place = 1; place <= int(heroes.size()); ++place) {
        worn.push_back(wornItemRecords(player, {BagKind::Equipment, BagKind::Book}, place, isOwn));
        spirits.push_back(wornItemRecords(player, {BagKind::Spirit}, place, isOwn));
        tempered.push_back(temperingReply(player, place));
        pets.push_back(wornItemRecords(player, {BagKind::Pet}, place, isOwn));
        manuals.push_back(wornItemRecords(player, {BagKind::Manual}, place, isOwn));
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
void moveToCell(Account& account, const Json& hero, int cell) {
    // The other hero is moved first and gets the cell from the old record of the one who moves. If
    // a hero goes from cell 2 to 5, whoever stood in 5 goes to 2.
    for (const Json& other : account.itemsIn(BagKind::Hero))
        if (other["pos"].toInt() > 0 && battleCellOf(other) == cell)
            account.changeItem(BagKind::Hero, other["_id"], {{"cell", battleCellOf(hero)}});
    account.changeItem(BagKind::Hero, hero["_id"], {{"cell", cell}});
}

// The wanted cell, or another one if it is taken.
int freeCell(const Account& account, int wanted) {
    std::vector<int> taken;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) taken.push_back(battleCellOf(hero));
    // Tries the cells from 1 upwards until one is free. If cells 1 and 3 are taken and 3 is
    // wanted, it tries 1 and then returns 2.
    for (int cell = 1; std::ranges::count(taken, wanted) && cell <= slotCount; ++cell) wanted = cell;
    return wanted;
}

void placeHero(Account& account, const Json& hero, int at) {
    if (hero["supportPos"].toInt() > 0) throw RequestRefused{};
    int fighting = 0;
    for (const Json& other : account.itemsIn(BagKind::Hero)) {
        const int there = other["pos"].toInt();
        // This is the highest slot in use, not the number of heroes.
        fighting = std::max(fighting, there);
        // The same hero cannot stand in two slots, but a copy may replace the one in the wanted
        // slot.
        if (there > 0 && there != at && other["resId"].toInt() == hero["resId"].toInt()) throw RequestRefused{};
    }
    // Without a slot the hero goes behind the last one. With slots 1 to 3 in use that is slot 4,
    // while slot 5 would leave a gap and is refused.
    const int to = at > 0 ? at : fighting + 1;
    if (to > fighting + 1 || to > openLineUpSlots(account)) throw RequestRefused{};
    int cell = freeCell(account, to);
    // The new hero takes over the cell of the one he replaces. The player's own figure cannot be
    // replaced.
    if (const auto before = heroAt(account, to)) {
        if (isOwnFigure(*before)) throw RequestRefused{};
        cell = battleCellOf(*before);
        account.changeItem(BagKind::Hero, (*before)["_id"], {{"pos", 0}, {"cell", 0}});
    }
    account.changeItem(BagKind::Hero, hero["_id"], {{"pos", to}, {"cell", cell}});
    for (const BagKind bag : wornItemBags)  // The new hero takes over what the previous one wore.
        for (const Json& item : account.itemsIn(bag))
            if (item["pos"].toInt() == to) account.changeItem(bag, item["_id"], {{"cid", hero["resId"]}});
}

// Slot 16 is that of the first manual and also that of the costume, for which there is another request.
BagKind bagForSlot(int slot) {
    return slot < Book     ? BagKind::Equipment
           : slot < Spirit ? BagKind::Book
           : slot < Pet    ? BagKind::Spirit
           : slot == Pet   ? BagKind::Pet
                           : BagKind::Manual;
}

template <class F>
Json changeAndList(Account& account, const F& change) {
    // The reply is built after the change is complete, so it shows the new state of the whole
    // line-up.
    changeLineUp(account, change);
    return lineUpListReply(account, {});
}

Json changeSlot(Account& account, const Json& parameters) {
    return changeAndList(account, [&] {
        const int slot = parameters["subpos"].toInt(), at = parameters["pos"].toInt();
        if (slot == Hero) {
            const Json hero = account.findItem(BagKind::Hero, parameters["id"]);
            // Here `pos` has two meanings: for a hero already in the line-up it is the battle cell
            // to move to, for another one the slot to fill.
            return hero["pos"].toInt() > 0 ? moveToCell(account, hero, at) : placeHero(account, hero, at);
        }
        const BagKind bag = bagForSlot(slot);
        // A request without `id` empties the slot.
        wearItem(account, bag, at, slot,
                 parameters.has("id") ? std::optional(account.findItem(bag, parameters["id"])) : std::nullopt);
    });
}

// The hero's items stay in the slot for the next hero.
Json removeHero(Account& account, const Json& parameters) {
    return changeAndList(account, [&] {
        const auto hero = heroAt(account, parameters["pos"].toInt());
        if (!hero || isOwnFigure(*hero)) throw RequestRefused{};
        // The slots behind are not moved up, so a gap can arise, which heroesBySlot shows as an
        // empty list.
        account.changeItem(BagKind::Hero, (*hero)["_id"], {{"pos", 0}, {"cell", 0}});
    });
}

// Costumes are worn in line-up slot 1. `fashionId` has to follow, because the own figure's record
// and fighter read the costume from there and not from the bag.
void wearCostume(Account& account, const Json& costume) {
    wearItem(account, BagKind::Equipment, 1, Costume, costume);
    account["fashionId"] = costume["resId"];
}

Json changeCostume(Account& account, const Json& parameters) {
    changeAndList(account, [&] {
        for (const Json& piece : account.itemsIn(BagKind::Equipment))
            if (piece["subpos"].toInt() == Costume && piece["pos"].toInt() > 0)
                takeOffItem(account, BagKind::Equipment, piece);
        // Set to 0 first, so that the id "0", which means no costume, needs nothing more.
        account["fashionId"] = 0;
        if (parameters["id"].toString() != "0")
            wearCostume(account, account.findItem(BagKind::Equipment, parameters["id"]));
    });
    return Json::object({{"0", ""}});
}

// The best costume, if the player has not chosen one yet.
std::optional<Json> firstCostumeToWear(const Account& account) {
    // A costume that was already chosen is not replaced, even by a better one.
    if (account["fashionId"].toInt() > 0 || !isFeatureOpen(account, Feature::Costumes)) return {};
    RatedItems all;
    for (const Json& piece : account.itemsIn(BagKind::Equipment))
        if (piece["subpos"].toInt() == Costume)
            all.emplace_back(estimatedPower(account, BagKind::Equipment, piece), piece);
    sortByRating(all);
    return all.empty() ? std::nullopt : std::optional(all.front().second);
}

Json wearBest(Account& account, const Json& parameters) {
    enum { Outfit, Spirits, Pets, Manuals };
    constexpr int booksOpen = 10;
    // Kinds of items in the order of `type`, each with its first and last slot. Pieces of
    // equipment are missing here, because they are chosen as a set.
    constexpr struct {
        int first, last;
        Feature opens = {};  // Its slots open one after the other.
    } slots[] = {{Book, Spirit - 1},
                 {Spirit, Pet - 1, Feature::SpiritSlots},
                 {Pet, Pet},
                 {Manual, Manual + 2, Feature::ManualSlots}};
    const int kind = std::clamp(parameters["type"].toInt(), int(Outfit), int(Manuals));
    const auto& [first, last, feature] = slots[kind];
    const int at = parameters["pos"].toInt(), level = account["level"].toInt();
    // Chosen before the change, since wearing it sets `fashionId` and a later search would find
    // nothing.
    const std::optional<Json> costume = kind == Outfit && at == 1 ? firstCostumeToWear(account) : std::nullopt;
    const Json reply = changeAndList(account, [&] {
        const Json levels = openingLevels(feature);
        if (costume) wearCostume(account, *costume);
        long long before = 0;
        // Rounds go on only while the power still rises, so the loop ends with the first round
        // that gains nothing.
        do {  // A new book may make another piece the best one.
            before = heroPowerAt(account, at);
            if (kind == Outfit) wearPieces(account, at, bestPieces(account, at));
            for (int slot = first; slot <= last; ++slot) {
                // Both book slots open at one level. For other kinds the list has one level per
                // slot, so spirit slot 9 reads entry 2.
                const int opens = kind == Outfit ? booksOpen : levels[slot - first].toInt();
                if (opens <= level)
                    wearItem(account, bagForSlot(slot), at, slot, bestItemFor(account, bagForSlot(slot), at, slot));
            }
        } while (heroPowerAt(account, at) > before);
    });
    if (!costume) return reply;
    // Field 7 otherwise holds the manuals; here it is replaced by the costume that was put on.
    return reply.with({{"7", Json::object({{"fashionId", (*costume)["resId"]}, {"id", (*costume)["_id"]}})}});
}

}  // namespace

// Fates need other heroes that the player owns, or items that the hero wears.
std::vector<Json> activeFates(const Account& account, const Json& hero) {
    enum { Heroes = 1, Equipment, Books };
    // Owning the hero is enough, he need not stand in the line-up. A condition of 0 is met at
    // once, so a fate can ask for one hero only.
    const auto has = [&](const Json& which) {
        return which.toInt() == 0 || account.itemCount(ItemKind::Hero, which.toInt()) > 0;
    };
    // Needs a hero in the line-up, as spare items and heroes outside it share `pos` 0. If the
    // condition is a list, any one of its items will do.
    const auto wears = [&](BagKind bag, const Json& which) {
        const Json items = account.itemsIn(bag);
        return std::any_of(items.begin(), items.end(), [&](const Json& item) {
            return hero["pos"].toInt() > 0 && item["pos"].toInt() == hero["pos"].toInt() &&
                   (which.isList() ? isAmong(which, item["resId"]) : which.toInt() == item["resId"].toInt());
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

std::vector<Json> heroPageValues(const Account& account, const Json& hero) {
    constexpr int others[] = {61, 62, 63, 64, 65, 66, 75, 76};
    const BonusSum worth(account, hero);
    const FighterValues values(worth, hero["base"]);
    // The first four entries must stay in this order, as callers add and compare them by index.
    // The eight further properties follow them.
    std::vector<Json> all = {values.health, values.attack, values.physicalDefence, values.magicDefence};
    for (const int property : others) all.push_back((long long)worth[property]);
    return all;
}

BattleFighter battleFighterOf(const Account& account, const Json& hero) {
    const bool own = isOwnFigure(hero);
    // The rank of the player's own figure comes from the account, that of other heroes from their
    // record.
    BattleFighter fighter{
        hero["resId"].toInt(), (own ? account["cls"] : hero["cls"]).toInt(), {BonusSum(account, hero), hero["base"]}};
    if (own) fighter.costumeId = account["fashionId"].toInt();
    std::tie(fighter.skillId, fighter.rageSkillId) = taughtSkills(account, hero);
    return fighter;
}

int battleCellOf(const Json& hero) {
    const int place = hero["pos"].toInt();
    // 0 means outside the line-up. A hero without a stored cell stands in the cell with the number
    // of his slot.
    return place > 0 ? hero["cell"].toInt(place) : 0;
}

std::vector<BattleFighter> lineUpFighters(const Account& account) {
    // One entry for each cell, with cell 1 at index 0. Free cells keep the fighter made from 0.
    std::vector<BattleFighter> team(slotCount, 0);
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (const int cell = battleCellOf(hero); cell > 0 && cell <= slotCount)
            team[std::size_t(cell) - 1] = battleFighterOf(account, hero);
    return team;
}

std::vector<std::pair<std::string, int>> squadCells(const std::string& squadText) {
    std::vector<std::pair<std::string, int>> all;
    // Starts at index 1 to skip the outer bracket: "[[a7,2],[b3,5]]" gives a7 in cell 2 and b3 in
    // cell 5.
    for (std::size_t at = squadText.find('[', 1); at != squadText.npos; at = squadText.find('[', at + 1)) {
        const std::size_t comma = squadText.find(',', at), end = squadText.find(']', at);
        // A missing comma gives npos, which is larger than any `end`, so it also stops here. Pairs
        // read before that are kept.
        if (comma > end || end == squadText.npos) break;
        all.emplace_back(squadText.substr(at + 1, comma - at - 1),
                         Json(squadText.substr(comma + 1, end - comma - 1)).toInt());
    }
    return all;
}

// The heroes are looked up in the whole bag, so they need not stand in the line-up. A cell outside
// 1 to 6 or a text without any pair is refused.
std::vector<BattleFighter> squadFighters(const Account& account, const std::string& squadText) {
    std::vector<BattleFighter> team(slotCount, 0);
    const auto cells = squadCells(squadText);
    for (const auto& [hero, cell] : cells) {
        if (cell < 1 || cell > slotCount) throw RequestRefused{};
        team[std::size_t(cell) - 1] = battleFighterOf(account, account.findItem(BagKind::Hero, hero));
    }
    if (cells.empty()) throw RequestRefused{ErrorCode::NoHeroChosen};
    return team;
}

int openLineUpSlots(const Account& account) {
    const Json levels = openingLevels(Feature::LineUpSlots);
    // Each slot has its opening level. With 1, 1, 5 and 10, a player at level 7 has three slots.
    return int(std::count_if(levels.begin(), levels.end(),
                             [&](const Json& level) { return level.toInt() <= account["level"].toInt(); }));
}

long long totalPower(const Account& account) {
    return totalPower(lineUpFighters(account));
}

void scaleLineUpToPower(Account& account, long long power) {
    // Several steps are needed, because bonuses of worn items grow with the heroes only in part.
    constexpr int steps = 12;
    for (int step = 0; step < steps; ++step) {
        // If 6000 is wanted and the team has 4000, base values grow by 1.5. The lower limit of 1
        // avoids a division by zero for a team without power.
        const double times = double(power) / double(std::max(totalPower(account), 1ll));
        bool changed = false;
        for (const Json& hero : account.itemsIn(BagKind::Hero)) {
            if (hero["pos"].toInt() == 0) continue;
            std::vector<Json> base;
            for (const Json& value : hero["base"])
                base.push_back(std::max(1ll, std::llround(value.toDouble() * times)));
            // When rounding gives the same values again, the hero is left alone; a step that
            // changes no hero ends the loop.
            if (Json(base).toJson() == hero["base"].toJson()) continue;
            account.changeItem(BagKind::Hero, hero["_id"], {{"base", base}});
            changed = true;
        }
        if (!changed) break;
    }
    // Stores the power that was really reached, which can differ a little from the wanted one.
    account["attack"] = totalPower(account);
}

int replaceableItemCount(Account& account) {
    std::size_t better = 0;
    // Slots without a hero add nothing. The account cannot be const, because the search tries
    // items on.
    for (const BagKind bag : {BagKind::Equipment, BagKind::Book})
        for (int at = 1; at <= slotCount; ++at) better += replaceableItemsAt(account, bag, at).size();
    return int(better);
}

// The names of the requests with the handlers that answer them.
const HandlerRegistration lineUpHandlers = {{"fmt.list", lineUpListReply},
                                            {"fmt.embattle", changeSlot},
                                            {"fmt.unload", removeHero},
                                            {"fmt.fastChangeEquip", wearBest},
                                            {"fashion.installFashion", changeCostume}};
