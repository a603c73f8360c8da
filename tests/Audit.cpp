#include "tests/Audit.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Price.h"
#include "standin/Account.h"
#include "tests/Sight.h"

namespace {

// Adds a difference unless the values agree in one of several ways. The same JSON text is enough,
// and single values may also differ in type, so the number 5 equals the text "5".
void compare(Differences& all, const std::string& what, const Json& servers, const Json& mine) {
    const std::string there = servers.toJson(), here = mine.toJson();
    const bool plain = !servers.isList() && !servers.isObject() && !mine.isList() && !mine.isObject();
    if (there == here || (plain && servers.toString() == mine.toString()) || servers.listSize() + mine.listSize() == 0)
        return;
    // Lets numbers pass that are only written differently, and a missing value that stands for 0.
    // The texts are compared as well, since two different words could both read as the number 0.
    if (plain && servers.toDouble() == mine.toDouble() && servers.toString("0") == mine.toString("0")) return;
    all.emplace(what, fmt::format("{}, but {} on the server", here.substr(0, 60), there.substr(0, 60)));
}

void compareRole(Differences& all, Account& account) {
    // Outdated stats are no error: the game knows that it has to load them again.
    if (player().hasOutdatedStats()) return;
    const Json info = handleRequest(account, "usr.playerInfo", Json::object({}))["1"];
    compare(all, "gold", info["gold"], player().gold());
    compare(all, "silver", info["silver"], player().silver());
    compare(all, "power", info["attack"], player().power());
    compare(all, "level", info["level"], player().level());
    compare(all, "vip", info["vip"], player().vipLevel());
    compare(all, "experience", info["exp"][0], player().experience().current);
    compare(all, "experience of the level", info["exp"][1], player().experience().softMax);
    compare(all, "most stamina", info["physVal"][1], player().stamina().softMax);
    compare(all, "most energy", info["resisVal"][1], player().energy().softMax);
    // A point may be regained at any moment.
    const auto regained = [&](const char* what, const Json& servers, int mine) {
        // One point of difference in either direction is accepted: 99 against 100 passes, 98
        // against 100 is reported.
        if (std::abs(servers.toInt() - mine) > 1) compare(all, what, servers, mine);
    };
    regained("stamina", info["physVal"][0], player().stamina().current);
    regained("energy", info["resisVal"][0], player().energy().current);
    for (const Currency one : {Currency::Prestige, Currency::Contribution, Currency::SoulJade, Currency::TrialStones,
                               Currency::Honour, Currency::Fame, Currency::Exploits})
        if (purse()[one] > 0 && Sight().tells(purse()[one]))  // Screens that show an amount request it.
            compare(all, currencyName(one), account.itemCount(int(one)), purse()[one]);
}

// The fields that screens read.
constexpr const char* fields[] = {"level", "curExp", "pos",   "subpos",   "lock",      "star",
                                  "cls",   "propsN", "floor", "baseRate", "supportPos"};

// The player's own hero has one of two cards.
int wearerOf(const Json& record) {
    // Cards 1 and 2 both become 1, so a record with one of them agrees with a record with the
    // other. All other cards stay as they are.
    const int card = record["cid"].toInt();
    return card == 2 ? 1 : card;
}

// Compares items that are owned one by one, such as heroes or books, matched by their instance id.
// The loop follows the servers' list, so an item that only the game knows shows in the number.
void compareThings(Differences& all, const OwnedItems& mine, const Json& list) {
    if (mine.isOutdated()) return;
    const std::string kind = fmt::format("things of kind {}", int(mine.kind()));
    compare(all, kind + ": number", list.listSize(), mine.all().size());
    for (const Json& record : list) {
        const OwnedItem one(mine.kind(), record);
        // Reads the server's record the way the game does, to get the id and a name for the
        // message.
        const OwnedItem* known = mine.find(one.instanceId);
        if (!known) {
            all.emplace(kind + ": missing", one.name());
            continue;
        }
        // A field that the servers leave out is not compared.
        for (const char* field : fields)
            if (record.has(field))
                compare(all, fmt::format("{}: {}", kind, field), record[field], known->record[field]);
        compare(all, kind + ": wearer", wearerOf(record), wearerOf(known->record));
        if (mine.kind() != ItemKind::Equipment) continue;
        for (const char* field : {"base", "props"})
            compare(all, fmt::format("{}: {}", kind, field), record[field], known->record[field]);
    }
}

void compareItems(Differences& all, BagKind bag, const Json& list) {
    const BagContents& mine = player().bagItems(bag);
    if (mine.isOutdated()) return;
    // The servers' list goes through the same class as the game's bag, so both count their items
    // alike.
    BagContents servers;
    servers.load(list);
    // Goes through both bags, because an item that one side lacks is found only in the other. Its
    // count is 0 on the side without it.
    for (const BagContents* some : {&std::as_const(servers), &mine})
        for (const BagItem& item : some->all())
            if (mine.count(item.id) != servers.count(item.id))
                all.emplace(fmt::format("items of bag {}", int(bag)),
                            fmt::format("{}: {}, but {} on the server", item.name(), mine.count(item.id),
                                        servers.count(item.id)));
}

// Changes of these keys are judged as amounts. The whole key has to match, so a value of the same
// name with the "shared " prefix is not money.
constexpr std::string_view money[] = {"gold",         "silver",   "physVal",  "resisVal",    "prestige", "soul",
                                      "contribution", "vitality", "hunYuVal", "trialStones", "charm",    "honor",
                                      "credits",      "fame",     "petSoul",  "exploits",    "xiuwei"};

// These keys change by themselves, so a change of them is not worth a payment.
constexpr std::string_view alwaysMoves[] = {"clock", "chance", "deeds", "physValAt", "resisValAt", "attack",
                                            "seen",  "heard",  "lives", "day",       "playedDay",  "badges"};

// An item of a bag, found by its id.
struct Held {
    long long count = 0;
    Json record;
};
// Stacked items are found by `itemId` and carry a count. Things without one are single, so they
// count as 1 under their own `_id`.
std::map<std::string, Held> thingsIn(const std::string& bag) {
    std::map<std::string, Held> all;
    for (const Json& thing : Json::parse(bag))
        if (thing.has("itemId"))
            all[thing["itemId"].toString()] = {thing["itemCnt"].toLong(), thing};
        else
            all[thing["_id"].toString()] = {1, thing};
    return all;
}

// A request whose reply lists several players. A `whole` list holds all of them and is the same for everybody.
struct Listing {
    std::string request;
    Json asked = Json::object({});
    // If this is false, a player who is absent from the other one's reply is no contradiction.
    bool whole = true;
};
std::vector<Listing> listings() {
    std::vector<Listing> all = {{"friend.getFriendList", {}, false},
                                {"union.showAllMember", {}, false},  // The two may be in different guilds.
                                {"union.showHurtList", {}, false},
                                {"union.damageRank"},
                                {"union.medalRank"},
                                {"arena.rlist"},
                                {"tournament.rankList"},
                                {"bossbattle.top"},
                                {"activity.luckRank"},
                                {"detainDart.enterFace", {}, false}};
    // These requests give a different list for each type, so each type is asked for separately.
    for (const int type : {1, 2, 3, 4}) all.push_back({"rank.list", Json::object({{"type", type}})});
    for (const int type : {1, 2}) all.push_back({"cross.crossRankList", Json::object({{"type", type}})});
    return all;
}

// These values depend on who asks.
constexpr std::string_view between[] = {"isChat", "isSendNaili", "isApply",     "isAdd",    "isFriend", "surplusCnt",
                                        "time",   "isOnline",    "offlineDays", "nailiNum", "prestige"};

// Collects all that a reply tells of an account, by key.
void findFacts(const Json& answer, Account& of, std::map<std::string, std::string>& facts) {
    bool his = false;
    // One matching key is enough, as replies name a player by account or by id under different
    // keys. Once found, later keys cannot undo it.
    for (const char* key : {"account", "acc", "roleAcc", "roleId"})
        his = his ||
              (answer.has(key) && (answer[key].toString() == of.name || answer[key].toJson() == of["id"].toJson()));
    // Nested objects are left to the calls below, where they must name the player themselves.
    // `emplace` keeps the first value of a key, so an outer record wins over the parts inside it.
    for (const auto& [key, value] : answer.entries())
        if (his && !value.isObject() && std::ranges::find(between, key.toString()) == std::end(between))
            facts.emplace(key.toString(), value.toJson());
    for (const auto& [key, part] : answer.entries()) findFacts(part, of, facts);
    if (answer.isList())
        for (const Json& part : answer) findFacts(part, of, facts);
}

// Heroes, pets and manuals are built from their whole record. For other bags the item table is
// enough, with the id under `itemId` for stacks and under `resId` for single things.
Item thingOf(BagKind bag, const Json& record) {
    for (const ItemKind kind : {ItemKind::Hero, ItemKind::Pet, ItemKind::Manual})
        if (bagKindFor(kind) == bag) return OwnedItem(kind, record);
    return Item::fromItemTable(record[record.has("itemId") ? "itemId" : "resId"].toInt());
}

// Returns whether a new letter says that others have taken the item.
bool isMourned(const Item& thing, const std::string& lettersBefore, const std::string& letters) {
    const Json all = Json::parse(letters);
    // Going from 12 letters to 14 makes letters 0 and 1 new. The number is signed, so that the
    // loop does not run at all if letters were deleted.
    const std::ptrdiff_t fresh = all.listSize() - Json::parse(lettersBefore).listSize();
    for (std::ptrdiff_t i = 0; i < fresh; ++i)  // The newest letters come first.
        for (const Json& part : all[i]["paras"])
            if (part["item_id"].toInt() == thing.id) return true;
    return false;
}

}  // namespace

// Returns an empty result if the game agrees with the servers. Data that the game has marked as
// outdated is passed over, because it will be loaded again before use.
Differences differences(Account& account) {
    Differences all;
    compareRole(all, account);
    for (const BagKind bag :
         {BagKind::Equipment, BagKind::EquipmentFragment, BagKind::Book, BagKind::Soul, BagKind::Spirit, BagKind::Prop,
          BagKind::Hero, BagKind::Pet, BagKind::PetFragment, BagKind::Gift, BagKind::Manual, BagKind::ManualFragment}) {
        const Json answer = handleRequest(account, "packet.list", Json::object({{"t", int(bag)}}));
        const Json list = answer["1"];
        // Points to the collection that was compared. Its freshness decides below whether the room
        // of the bag can be compared, too.
        Freshness* known = nullptr;
        if (bag == BagKind::Equipment) {
            // The servers keep costumes in the equipment bag, while the game has a collection for
            // each. Without the split, both numbers would be wrong.
            std::vector<Json> equipment, costumes;
            for (const Json& one : list)
                (one["type"].toInt() == int(ItemKind::Costume) ? costumes : equipment).push_back(one);
            compareThings(all, player().equipment(), equipment);
            compareThings(all, player().costumes(), costumes);
            known = &player().equipment();
        } else {
            for (OwnedItems* mine :
                 {&player().heroes(), &player().books(), &player().spirits(), &player().pets(), &player().manuals()})
                if (bagKindFor(mine->kind()) == bag) compareThings(all, *mine, list), known = mine;
            // No collection of single things belongs to this bag, so it holds stacks and is
            // compared by count.
            if (!known) compareItems(all, bag, list), known = &player().bagItems(bag);
        }
        // The room arrives with the same reply as the contents, so it is as old as they are.
        if (known->isOutdated()) continue;
        const BagCapacityAndExtension room = player().bagCapacity(bag);
        const std::string which = fmt::format("room of bag {}", int(bag));
        compare(all, which, answer["3"], room.slotCount);
        // A reply without a price counts as -1, so that it differs from a price of 0.
        compare(all, which + ": price", answer["4"].toInt(-1), room.nextExtensionGoldPrice);
        compare(all, which + ": next", answer["5"].toInt(), room.nextExtensionSlots);
    }
    return all;
}

Differences contradictions(Account& one, Account& other) {
    Differences all;
    Accounts copy("standin/accounts");  // Some read requests leave a trace.
    // Everything below runs on this copy, so the caller's accounts stay as they were.
    copy.load(one.accounts().saved());
    Account* const players[] = {&copy.account(one.name), &copy.account(other.name)};
    // The login makes the accounts known.
    for (Account* player : players) handleRequest(*player, "usr.login", Json::object({}));
    for (const Listing& list : listings()) {
        // Declared inside the loop, so that no fact from one list is compared with a fact from
        // another.
        std::map<std::string, std::string> told[2][2];  // By the player who was told, then by the one it is about.
        try {
            // In the first round a player may be added after the other one has already asked. The
            // second round replaces those answers with ones that were given when both were known.
            for (const int to : {0, 1, 0, 1}) {  // Asking can add a player to a list, so both ask twice.
                const Json answer = handleRequest(*players[to], list.request, list.asked);
                for (const int of : {0, 1}) told[to][of].clear(), findFacts(answer, *players[of], told[to][of]);
            }
        } catch (const RequestRefused&) {
            // A list that is refused to one of the two leaves nothing to compare.
            continue;
        }
        for (const int of : {0, 1}) {
            // What the player is told of himself, and what the other one is told of him.
            const auto &own = told[of][of], &others = told[1 - of][of];
            // The type keeps similar lists apart: "rank.list" with type 2 becomes "rank.list2".
            const std::string what = list.request + list.asked["type"].toString();
            constexpr int shown = 10;  // Every list shows at least so many positions.
            const auto rank = own.find("rank");
            // Only ranks 1 to 10 have to be visible to everybody. A player in place 30 may be
            // missing from the other one's reply.
            const bool leads =
                rank != own.end() && Json(rank->second).toInt() > 0 && Json(rank->second).toInt() <= shown;
            if (list.whole && leads && others.empty())
                all.emplace(what, players[of]->name + " is missing when the other player asks");
            // A key that only one of them is told is no contradiction, only two different values
            // are.
            for (const auto& [key, value] : own)
                if (const auto said = others.find(key); said != others.end() && said->second != value)
                    all.emplace(what + " " + key, fmt::format("{}: {}, but {} for the other one", players[of]->name,
                                                              value, said->second));
        }
    }
    return all;
}

// Values become JSON texts, so that two records can be compared as plain strings. The prefixes
// keep shared values and payment totals apart from the account's own keys, and `AccountChange`
// relies on them.
std::map<std::string, std::string> recordOf(Account& account) {
    std::map<std::string, std::string> all;
    for (const auto& [key, value] : account.record().entries()) all[key.toString()] = value.toJson();
    for (const auto& [key, value] : account.accounts().shared().record().entries())
        all["shared " + key.toString()] = value.toJson();
    for (const auto& [key, amount] : account.totalPaid) all["spent " + key] = std::to_string(amount);
    return all;
}

// Goes through the keys of the later record and sorts each change into money, bags or the rest. A
// key that is new counts as having been empty.
AccountChange::AccountChange(const std::map<std::string, std::string>& before,
                             const std::map<std::string, std::string>& after) {
    for (const auto& [key, value] : after) {
        const auto old = before.find(key);
        const std::string was = old == before.end() ? "" : old->second;
        // The payment totals are not changes of their own. They are read below, together with the
        // money they belong to.
        if (was == value || key.starts_with("spent ")) continue;
        const std::string_view plain = key.starts_with("shared ") ? std::string_view(key).substr(7) : key;
        // Only the part before the first dot counts, so "day.x" is passed over like "day".
        if (std::ranges::find(alwaysMoves, plain.substr(0, plain.find('.'))) != std::end(alwaysMoves)) continue;
        if (std::ranges::find(money, key) != std::end(money)) {
            const auto amount = [&](const auto& record) {
                const auto spent = record.find("spent " + key);
                return spent == record.end() ? 0 : Json(spent->second).toLong();
            };
            const long long fell = Json::parse(was).toLong() - Json::parse(value).toLong();
            // A balance can hide a payment if something is earned at the same time, so the larger
            // of the two numbers counts. If gold goes from 100 to 90 while the total paid grows by
            // 30, then 30 were paid and 20 gained.
            const long long spent = std::max(fell, amount(after) - amount(before));
            if (spent > 0) paid[key] = spent;
            // Also true for a plain gain: from 100 to 150 without a payment, `fell` is -50 and
            // `spent` is 0.
            hasGains = hasGains || spent > fell;
        } else if (key.starts_with("bag")) {
            // The number after "bag" is the kind of the bag, so "bag6" is kind 6.
            const auto bag = BagKind(Json(key.substr(3)).toInt());
            const auto then = thingsIn(was), now = thingsIn(value);
            for (const auto& [id, thing] : now) {
                const auto earlier = then.find(id);
                // A new item, a larger count, or the same count with a changed record is a gain,
                // as when a hero rises a level. A smaller count alone is not.
                hasGains =
                    hasGains || earlier == then.end() || thing.count > earlier->second.count ||
                    (thing.count == earlier->second.count && thing.record.toJson() != earlier->second.record.toJson());
            }
            for (const auto& [id, thing] : then) {
                const auto left = now.find(id);
                // Adds the item once, however many are gone: a stack that falls from 10 to 7 gives
                // one entry.
                if (left == now.end() || left->second.count < thing.count) used.push_back(thingOf(bag, thing.record));
            }
        } else {
            // Any other value that changed counts as something the player got for the payment.
            hasGains = true;
        }
    }
    const auto letters = [](const auto& record) {
        const auto kept = record.find("letters");
        return kept == record.end() ? std::string() : kept->second;
    };
    // Items that others took were not used by the player, so they must not count as a price. The
    // letters that arrived in between tell which ones these are.
    std::erase_if(used, [&](const Item& thing) { return isMourned(thing, letters(before), letters(after)); });
}
