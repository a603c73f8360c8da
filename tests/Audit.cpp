#include "tests/Audit.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Price.h"
#include "standin/Account.h"
#include "tests/Sight.h"

namespace {

void compare(Differences& all, const std::string& what, const Value& servers, const Value& mine) {
    const std::string there = servers.toJson(), here = mine.toJson();
    const bool plain = !servers.isList() && !servers.isObject() && !mine.isList() && !mine.isObject();
    if (there == here || (plain && servers.toString() == mine.toString()) || servers.size() + mine.size() == 0) return;
    if (plain && servers.toDouble() == mine.toDouble() && servers.toString("0") == mine.toString("0")) return;
    all.emplace(what, fmt::format("{}, but {} on the server", here.substr(0, 60), there.substr(0, 60)));
}

void compareRole(Differences& all, Account& account) {
    if (player().outdated()) return;
    const Value info = answerOf(account, "usr.playerInfo", Value::object({}))["1"];
    compare(all, "gold", info["gold"], player().gold());
    compare(all, "silver", info["silver"], player().silver());
    compare(all, "power", info["attack"], player().power());
    compare(all, "level", info["level"], player().level());
    compare(all, "vip", info["vip"], player().vip());
    compare(all, "experience", info["exp"][0], player().exp().now);
    compare(all, "experience of the level", info["exp"][1], player().exp().full);
    compare(all, "most stamina", info["physVal"][1], player().stamina().full);
    compare(all, "most energy", info["resisVal"][1], player().energy().full);
    const auto regained = [&](const char* what, const Value& servers, int mine) {  // one may come at any moment
        if (std::abs(servers.toInt() - mine) > 1) compare(all, what, servers, mine);
    };
    regained("stamina", info["physVal"][0], player().stamina().now);
    regained("energy", info["resisVal"][0], player().energy().now);
    for (const Currency one : {Currency::Prestige, Currency::Contribution, Currency::SoulJade, Currency::TrialStones,
                               Currency::Honour, Currency::Fame, Currency::Exploits})
        if (purse()[one] > 0 && Sight().tells(purse()[one]))  // whatever shows it asks for it
            compare(all, nameOf(one), account.count(int(one)), purse()[one]);
}

// What any screen reads of them.
constexpr const char* fields[] = {"level", "curExp", "pos",   "subpos",   "lock",      "star",
                                  "cls",   "propsN", "floor", "baseRate", "supportPos"};

// The own figure has either of two cards.
int wearerOf(const Value& record) {
    const int card = record["cid"].toInt();
    return card == 2 ? 1 : card;
}

void compareThings(Differences& all, const Belongings& mine, const Value& list) {
    if (mine.outdated()) return;
    const std::string kind = fmt::format("things of kind {}", int(mine.kind()));
    compare(all, kind + ": number", list.size(), mine.all().size());
    for (const Value& record : list) {
        const Owned one(mine.kind(), record);
        const Owned* known = mine.find(one.object);
        if (!known) {
            all.emplace(kind + ": missing", one.name());
            continue;
        }
        for (const char* field : fields)
            if (record.has(field))
                compare(all, fmt::format("{}: {}", kind, field), record[field], known->record[field]);
        compare(all, kind + ": wearer", wearerOf(record), wearerOf(known->record));
        if (mine.kind() != ITEM_TYPE::zhuangbei) continue;
        for (const char* field : {"base", "props"})
            compare(all, fmt::format("{}: {}", kind, field), record[field], known->record[field]);
    }
}

void compareItems(Differences& all, BAG_TYPE bag, const Value& list) {
    const Items& mine = player().items(bag);
    if (mine.outdated()) return;
    Items servers;
    servers.load(list);
    for (const Items* some : {&std::as_const(servers), &mine})
        for (const Item& item : some->all())
            if (mine.count(item.id) != servers.count(item.id))
                all.emplace(fmt::format("items of bag {}", int(bag)),
                            fmt::format("{}: {}, but {} on the server", item.name(), mine.count(item.id),
                                        servers.count(item.id)));
}

constexpr std::string_view money[] = {"gold",         "silver",   "physVal",  "resisVal",    "prestige", "soul",
                                      "contribution", "vitality", "hunYuVal", "trialStones", "charm",    "honor",
                                      "credits",      "fame",     "petSoul",  "exploits",    "xiuwei"};

// Not worth paying for.
constexpr std::string_view alwaysMoves[] = {"clock", "chance", "deeds", "physValAt", "resisValAt", "attack",
                                            "seen",  "heard",  "lives", "day",       "playedDay",  "badges"};

// What lies in a bag, by its number there.
struct Held {
    long long count = 0;
    Value record;
};
std::map<std::string, Held> thingsIn(const std::string& bag) {
    std::map<std::string, Held> all;
    for (const Value& thing : Value::parse(bag))
        if (thing.has("itemId"))
            all[thing["itemId"].toString()] = {thing["itemCnt"].toLong(), thing};
        else
            all[thing["_id"].toString()] = {1, thing};
    return all;
}

// What tells of several players. `whole`: of all that there are, and so the same to everybody.
struct Listing {
    std::string request;
    Value asked = Value::object({});
    bool whole = true;
};
std::vector<Listing> listings() {
    std::vector<Listing> all = {{"friend.getFriendList", {}, false},
                                {"union.showAllMember", {}, false},  // they may be in two guilds
                                {"union.showHurtList", {}, false},
                                {"union.damageRank"},
                                {"union.medalRank"},
                                {"arena.rlist"},
                                {"tournament.rankList"},
                                {"bossbattle.top"},
                                {"activity.luckRank"},
                                {"detainDart.enterFace", {}, false}};
    for (const int type : {1, 2, 3, 4}) all.push_back({"rank.list", Value::object({{"type", type}})});
    for (const int type : {1, 2}) all.push_back({"cross.crossRankList", Value::object({{"type", type}})});
    return all;
}

// What each means to the one who asks.
constexpr std::string_view between[] = {"isChat", "isSendNaili", "isApply",     "isAdd",    "isFriend", "surplusCnt",
                                        "time",   "isOnline",    "offlineDays", "nailiNum", "prestige"};

// All that an answer tells of somebody, by the names that it has there.
void findFacts(const Value& answer, Account& of, std::map<std::string, std::string>& facts) {
    bool his = false;
    for (const char* key : {"account", "acc", "roleAcc", "roleId"})
        his = his ||
              (answer.has(key) && (answer[key].toString() == of.name || answer[key].toJson() == of["id"].toJson()));
    for (const auto& [key, value] : answer.entries())
        if (his && !value.isObject() && std::ranges::find(between, key.toString()) == std::end(between))
            facts.emplace(key.toString(), value.toJson());
    for (const auto& [key, part] : answer.entries()) findFacts(part, of, facts);
    if (answer.isList())
        for (const Value& part : answer) findFacts(part, of, facts);
}

Thing thingOf(BAG_TYPE bag, const Value& record) {
    for (const ITEM_TYPE kind : {ITEM_TYPE::xiake, ITEM_TYPE::chongwu, ITEM_TYPE::cheats})
        if (bagOf(kind) == bag) return Owned(kind, record);
    return Thing::item(record[record.has("itemId") ? "itemId" : "resId"].toInt());
}

// What others have taken from him, as a letter says.
bool isMourned(const Thing& thing, const std::string& lettersBefore, const std::string& letters) {
    const Value all = Value::parse(letters);
    const std::ptrdiff_t fresh = all.size() - Value::parse(lettersBefore).size();
    for (std::ptrdiff_t i = 0; i < fresh; ++i)  // the newest first
        for (const Value& part : all[i]["paras"])
            if (part["item_id"].toInt() == thing.id) return true;
    return false;
}

}  // namespace

Differences differences(Account& account) {
    Differences all;
    compareRole(all, account);
    for (const BAG_TYPE bag :
         {BAG_TYPE::zhuangbei, BAG_TYPE::zhuangbei_suipian, BAG_TYPE::wuxue, BAG_TYPE::canhun, BAG_TYPE::zhenqi,
          BAG_TYPE::daoju, BAG_TYPE::xiake, BAG_TYPE::chongwu, BAG_TYPE::chongwu_suipian, BAG_TYPE::lipin,
          BAG_TYPE::cheats, BAG_TYPE::cheats_suipian}) {
        const Value answer = answerOf(account, "packet.list", Value::object({{"t", int(bag)}}));
        const Value list = answer["1"];
        Freshness* known = nullptr;
        if (bag == BAG_TYPE::zhuangbei) {
            std::vector<Value> equipment, costumes;
            for (const Value& one : list)
                (one["type"].toInt() == int(ITEM_TYPE::shizhuang) ? costumes : equipment).push_back(one);
            compareThings(all, player().equipment(), equipment);
            compareThings(all, player().costumes(), costumes);
            known = &player().equipment();
        } else {
            for (Belongings* mine :
                 {&player().heroes(), &player().books(), &player().spirits(), &player().pets(), &player().manuals()})
                if (bagOf(mine->kind()) == bag) compareThings(all, *mine, list), known = mine;
            if (!known) compareItems(all, bag, list), known = &player().items(bag);
        }
        if (known->outdated()) continue;
        const Room room = player().room(bag);
        const std::string which = fmt::format("room of bag {}", int(bag));
        compare(all, which, answer["3"], room.places);
        compare(all, which + ": price", answer["4"].toInt(-1), room.cost);
        compare(all, which + ": next", answer["5"].toInt(), room.more);
    }
    return all;
}

Differences contradictions(Account& one, Account& other) {
    Differences all;
    Accounts copy("standin/accounts");  // some questions leave a trace
    copy.load(one.all.saved());
    Account* const players[] = {&copy.of(one.name), &copy.of(other.name)};
    for (Account* player : players) answerOf(*player, "usr.login", Value::object({}));  // which makes them known
    for (const Listing& list : listings()) {
        std::map<std::string, std::string> told[2][2];  // to the one of the other
        try {
            for (const int to : {0, 1, 0, 1}) {  // by asking, some have just entered
                const Value answer = answerOf(*players[to], list.request, list.asked);
                for (const int of : {0, 1}) told[to][of].clear(), findFacts(answer, *players[of], told[to][of]);
            }
        } catch (const Refused&) {
            continue;
        }
        for (const int of : {0, 1}) {
            const auto &own = told[of][of], &others = told[1 - of][of];
            const std::string what = list.request + list.asked["type"].toString();
            constexpr int shown = 10;  // by all lists
            const auto rank = own.find("rank");
            const bool leads =
                rank != own.end() && Value(rank->second).toInt() > 0 && Value(rank->second).toInt() <= shown;
            if (list.whole && leads && others.empty())
                all.emplace(what, players[of]->name + " stands there only for himself");
            for (const auto& [key, value] : own)
                if (const auto said = others.find(key); said != others.end() && said->second != value)
                    all.emplace(what + " " + key, fmt::format("{}: {}, but {} for the other one", players[of]->name,
                                                              value, said->second));
        }
    }
    return all;
}

std::map<std::string, std::string> recordOf(Account& account) {
    std::map<std::string, std::string> all;
    for (const auto& [key, value] : account.record().entries()) all[key.toString()] = value.toJson();
    for (const auto& [key, value] : account.all.shared().record().entries())
        all["shared " + key.toString()] = value.toJson();
    for (const auto& [key, amount] : account.spent) all["spent " + key] = std::to_string(amount);
    return all;
}

Dealing::Dealing(const std::map<std::string, std::string>& before, const std::map<std::string, std::string>& after) {
    for (const auto& [key, value] : after) {
        const auto old = before.find(key);
        const std::string was = old == before.end() ? "" : old->second;
        if (was == value || key.starts_with("spent ")) continue;
        const std::string_view plain = key.starts_with("shared ") ? std::string_view(key).substr(7) : key;
        if (std::ranges::find(alwaysMoves, plain.substr(0, plain.find('.'))) != std::end(alwaysMoves)) continue;
        if (std::ranges::find(money, key) != std::end(money)) {
            const auto amount = [&](const auto& record) {
                const auto spent = record.find("spent " + key);
                return spent == record.end() ? 0 : Value(spent->second).toLong();
            };
            const long long fell = Value::parse(was).toLong() - Value::parse(value).toLong();
            const long long spent = std::max(fell, amount(after) - amount(before));
            if (spent > 0) paid[key] = spent;
            came = came || spent > fell;
        } else if (key.starts_with("bag")) {
            const auto bag = BAG_TYPE(Value(key.substr(3)).toInt());
            const auto then = thingsIn(was), now = thingsIn(value);
            for (const auto& [id, thing] : now) {
                const auto earlier = then.find(id);
                came =
                    came || earlier == then.end() || thing.count > earlier->second.count ||
                    (thing.count == earlier->second.count && thing.record.toJson() != earlier->second.record.toJson());
            }
            for (const auto& [id, thing] : then) {
                const auto left = now.find(id);
                if (left == now.end() || left->second.count < thing.count) used.push_back(thingOf(bag, thing.record));
            }
        } else {
            came = true;
        }
    }
    const auto letters = [](const auto& record) {
        const auto kept = record.find("letters");
        return kept == record.end() ? std::string() : kept->second;
    };
    std::erase_if(used, [&](const Thing& thing) { return isMourned(thing, letters(before), letters(after)); });
}
