/*
 * Keeps the state of each player as a map from names to Json values and applies the rules of the
 * game to it: paying, bags, rewards, levels, and values that last for a day or a period. A bag is
 * a stored list, which is changed by building a new list and storing it under the same name. What
 * a player cannot afford, find or carry is refused by throwing RequestRefused. Accounts creates
 * each account when it is first asked for, from a file or a default, and turns them all into one
 * Json value and back.
 */
#include "standin/Account.h"

#include <spdlog/spdlog.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>
#include <sstream>

#include "data/BagItem.h"
#include "data/TrainingProgress.h"
#include "engine/AssetJson.h"
#include "engine/Files.h"
#include "standin/Books.h"
#include "standin/DesignTables.h"
#include "standin/Equipment.h"
#include "standin/Hero.h"
#include "standin/LineUp.h"
#include "standin/Pets.h"

namespace {

// An item that is only an amount, with the error for having too little of it. Some have no error text of their own.
struct Amount {
    int item;
    StoredName key;
    ErrorCode error;
};
// Searched by item number in `amountOf` and by key in `pay`, so neither may occur twice. The order
// does not matter.
constexpr Amount amounts[] = {{1, "gold", ErrorCode::NotEnoughGold},
                              {2, "silver", ErrorCode::NotEnoughSilver},
                              {3, "physVal", ErrorCode::NotEnoughItems},
                              {4, "resisVal", ErrorCode::NotEnoughEnergy},
                              {5, "prestige", ErrorCode::NotEnoughTrialStones},
                              {7, "soul", ErrorCode::NotEnoughHeroEssence},
                              {8, "contribution", ErrorCode::NotEnoughContribution},
                              {9, "vitality", ErrorCode::NotEnoughItems},
                              {10, "hunYuVal", ErrorCode::NotEnoughSoulJade},
                              {11, "trialStones", ErrorCode::NotEnoughTrialStones},
                              {12, "charm", ErrorCode::NotEnoughItems},
                              {13, "honor", ErrorCode::NotEnoughItems},
                              {14, "credits", ErrorCode::NotEnoughPoints},
                              {17, "fame", ErrorCode::NotEnoughTrialStones},
                              {16, "petSoul", ErrorCode::NotEnoughSpiritJade},
                              {18, "exploits", ErrorCode::NotEnoughTrialStones},
                              {19, "xiuwei", ErrorCode::NotEnoughInsight}};
// Has no entry above because it is not simply added up: it can raise the level, so it goes through
// `addExperience`.
constexpr int experienceItem = 6;

// Null means that the item lies in a bag and is not a plain number in the record.
const Amount* amountOf(int item) {
    const auto known = std::ranges::find(amounts, item, &Amount::item);
    return known == std::end(amounts) ? nullptr : &*known;
}

// Single items carry an `_id` of their own, while stacks are identified by their `itemId`.
std::string idOf(const Json& item) {
    return item[item.has("_id") ? "_id" : "itemId"].toString();
}

// The enum's number is part of the saved name, so renumbering BagKind would cut existing saves off
// from their bags. `itemCount` finds bags by this prefix.
std::string storedNameOf(BagKind bag) {
    return fmt::format("bag{}", int(bag));
}

// The collection still shows items that the player no longer owns.
void addToCollection(std::map<std::string, Json>& record, BagKind bag, const Json& card) {
    constexpr std::pair<BagKind, const char*> books[] = {{BagKind::Hero, "knownHeroes"},
                                                         {BagKind::Equipment, "knownEquipment"},
                                                         {BagKind::Book, "knownBooks"},
                                                         {BagKind::Manual, "knownManuals"},
                                                         {BagKind::Pet, "knownPets"}};
    // Bags without a collection match no row and change nothing. A card that is already known is
    // not added again.
    for (const auto& [of, key] : books) {
        if (of != bag) continue;
        std::vector<Json> known(record[key].begin(), record[key].end());
        const auto same = [&](const Json& one) { return one.toInt() == card.toInt(); };
        if (std::ranges::none_of(known, same)) known.push_back(card);
        record[key] = known;
    }
}

}  // namespace

Account::Account(Accounts& accounts, std::string accountName, const Json& record)
    : name(std::move(accountName)), accounts_(accounts) {
    restore(record);
}

void Account::restore(const Json& record) {
    record_.clear();
    for (const auto& [key, value] : record.entries()) record_[key.toString()] = value;
}

Json Account::record() const {
    std::vector<Json::Entry> entries;
    for (const auto& [key, value] : record_) entries.push_back({key, value});
    return Json::object(entries);
}

// Holds a copy of the value as it was at this moment. A name that is not in the record gives null
// and is not created until something is assigned. Two objects for the same name do not see each
// other's later changes.
Account::StoredValue::StoredValue(Account& account, std::string name) : account_(&account), name_(std::move(name)) {
    if (const auto held = account.record_.find(name_); held != account.record_.end()) Json::operator=(held->second);
}

// Writes to the copy and to the record, so that both stay equal. The qualified call reaches the
// assignment of the base class; a plain one would call this operator again.
Account::StoredValue& Account::StoredValue::operator=(const Json& value) {
    Json::operator=(value);
    account_->record_.insert_or_assign(name_, value);
    return *this;
}

void Account::StoredValue::append(const Json& element) {
    std::vector<Json> all(begin(), end());
    all.push_back(element);
    *this = all;
}

// Numbers and parts that begin with a dot follow directly, others after a dot: `room` and 3 give
// `room3`, `room` and `a` would give `room.a`. Saved records depend on this form, and
// `capacityReply` builds the same name by itself.
static std::string nameWithPart(StoredName kind, const Json& which) {
    const std::string part = which.toString();
    const bool follows = !part.empty() && (part[0] == '.' || (part[0] >= '0' && part[0] <= '9'));
    return fmt::format("{}{}{}", kind.text(), follows ? "" : ".", part);
}

Json Account::storedJson(const std::string& storedName) const {
    const auto value = record_.find(storedName);
    return value == record_.end() ? Json() : value->second;
}

Account::StoredValue Account::storedValueFor(StoredName kind, const Json& which) {
    return {*this, nameWithPart(kind, which)};
}

const Json Account::storedValueFor(StoredName kind, const Json& which) const {
    return storedJson(nameWithPart(kind, which));
}

Account::StoredValue Account::storedValueByName(const std::string& storedName) {
    const std::string_view daily = "today.", text = storedName;
    // Only the bare name is checked, without the daily prefix. The value is still stored under the
    // full name.
    StoredName::checkedName(text.starts_with(daily) ? text.substr(daily.size()) : text);
    return {*this, storedName};
}

// Refuses before anything is written, so a failed payment leaves the record as it was. A key
// without an entry in the table gets the general error for items.
void Account::pay(StoredName key, long long amount) {
    const long long held = (*this)[key].toLong();
    const auto known = std::ranges::find(amounts, key.text(), [](const Amount& one) { return one.key.text(); });
    if (held < amount) throw RequestRefused{known == std::end(amounts) ? ErrorCode::NotEnoughItems : known->error};
    (*this)[key] = held - amount;
    totalPaid[std::string(key.text())] += amount;
}

// Returns a view rather than the bare stored list: pets get derived values, heroes the limit of
// their level, and the own figure the values of the account. `changeItem` and
// `addRewardsIgnoringCapacity` store this view again, so the added entries of heroes get into the
// record too; the next call replaces them.
Json Account::itemsIn(BagKind bag) const {
    const auto items = record_.find(storedNameOf(bag));
    // A bag that was never filled is an empty list, so callers can loop without a test.
    if (items == record_.end()) return Json::array({});
    if (bag == BagKind::Pet) {
        std::vector<Json> pets;
        for (const Json& pet : items->second) pets.push_back(petWithDerivedValues(pet));
        return pets;
    }
    if (bag != BagKind::Hero) return items->second;
    // No hero's level exceeds the player's, and the own figure always has the player's level.
    std::vector<Json> heroes;
    for (const Json& hero : items->second) {
        std::vector<Json::Entry> own;
        if (const auto level = record_.find("level"); level != record_.end())
            own.push_back({"levelLimit", level->second});
        // These entries replace those of the own figure, but only where the account has a value.
        for (const char* key : {"level", "cls", "star", "fashionId"})
            if (const auto value = record_.find(key); isOwnFigure(hero) && value != record_.end())
                own.push_back({key, value->second});
        heroes.push_back(hero.with(own));
    }
    return heroes;
}

void Account::setItems(BagKind bag, const std::vector<Json>& items) {
    record_[storedNameOf(bag)] = items;
}

// Never returns an empty result: an unknown id is refused, which `changeItem` and `removeItems`
// rely on.
Json Account::findItem(BagKind bag, const Json& id) const {
    for (const Json& item : itemsIn(bag))
        if (idOf(item) == id.toString()) return item;
    throw RequestRefused{ErrorCode::NotEnoughItems,
                         fmt::format("{} has no {} in bag {}", name, id.toString(), int(bag))};
}

void Account::changeItem(BagKind bag, const Json& id, const std::vector<Json::Entry>& entries) {
    // Called only for its refusal. Without it an unknown id would go unnoticed and the list would
    // be stored unchanged.
    findItem(bag, id);
    std::vector<Json> items;
    for (const Json& item : itemsIn(bag)) items.push_back(idOf(item) == id.toString() ? item.with(entries) : item);
    setItems(bag, items);
}

void Account::removeItems(BagKind bag, const Json& ids) {
    for (const Json& id : ids) {
        // Comes before the removal, while the item can still be found and its `resId` read.
        addToCollection(record_, bag, findItem(bag, id)["resId"]);
        std::vector<Json> items;
        // A stack goes as a whole, since its id is the item's number. To take some of it, use
        // `takeItems`.
        for (const Json& item : itemsIn(bag))
            if (idOf(item) != id.toString()) items.push_back(item);
        setItems(bag, items);
    }
}

Json Account::capacityReply(BagKind bag) const {
    const auto room = record_.find(fmt::format("room{}", int(bag)));
    // No room is stored until a bag is extended for the first time; until then the default below
    // applies.
    if (room != record_.end() && !room->second.isNull()) return room->second;
    return Json::object({{"places", 50}, {"cost", 50}, {"more", 10}});
}

// Starting from the default, 10 places and an increase of 50 store 60 places at a cost of 100 for
// the next extension. `more` is carried over unchanged.
void Account::extendBag(BagKind bag, int places, int priceIncrease) {
    const Json now = capacityReply(bag);
    storedValueFor("room", int(bag)) =
        now.with({{"places", now["places"].toInt() + places}, {"cost", now["cost"].toInt() + priceIncrease}});
}

// Costumes, fragments, souls and amounts need no slot, nor does an item stack that only grows.
int Account::neededSlots(const Json& rewards, BagKind bag) const {
    long long places = 0;
    // Items for which the rewards would start a new stack. If the same one appears in two rewards,
    // the second insertion fails and adds no further slot. Three pieces of equipment need three
    // slots, but three of a new stackable item need one.
    std::set<int> added;
    for (const Json& reward : rewards) {
        const ItemKind kind = rewardKind(reward);
        const int id = reward["id"].toInt();
        const long long number = rewardCount(reward);
        if (bagKindFor(kind) != bag || kind == ItemKind::Costume || number <= 0) continue;
        if (!hasItemStacks(bag))
            places += number;
        else if (id != experienceItem && !amountOf(id) && itemCount(id) == 0)
            places += added.insert(id).second;
    }
    // The limit keeps the result within int, and also the sum with the used slots in
    // `fullBagsAmong`.
    return int(std::min(places, 1'000'000ll));
}

// `most` limits how many slots are asked for in each bag. With 48 of 50 places used and five
// needed, a high limit reports the bag because 53 > 50, while a limit of 1 does not, because 49
// fit. The first asks whether everything fits, the second whether a bag can take anything more.
std::vector<Json> Account::fullBagsAmong(const Json& rewards, int most) const {
    using enum BagKind;
    std::vector<Json> full;
    for (const BagKind bag : {Equipment, Prop, Book, Spirit, Hero, Pet, Gift, Manual}) {
        const int needed = std::min(neededSlots(rewards, bag), most);
        // A bag that would receive nothing is not reported, even if it is already full.
        if (needed == 0) continue;
        const Json room = this->capacityReply(bag);
        const int held = usedSlots(itemsIn(bag));
        if (held + needed > room["places"].toInt())
            full.push_back(
                Json::object({{"type", bag}, {"curCnt", held}, {"cost", room["cost"]}, {"size", room["more"]}}));
    }
    return full;
}

std::vector<Json> Account::fullBagsFor(const Json& rewards) const {
    return fullBagsAmong(rewards, std::numeric_limits<int>::max());
}

std::vector<Json> Account::fullBagsForAny(const Json& rewards) const {
    return fullBagsAmong(rewards, 1);
}

// Amounts are read from their own entry in the record. Other items are summed over the lists whose
// stored name begins with `bag`, so no other list may have such a name.
long long Account::itemCount(int item) const {
    if (const Amount* known = amountOf(item)) {
        const auto held = record_.find(std::string(known->key.text()));
        return held == record_.end() ? 0 : held->second.toLong();
    }
    long long sum = 0;
    for (const auto& [key, items] : record_)
        if (key.starts_with("bag"))
            for (const Json& thing : items)
                if (thing["itemId"].toInt() == item) sum += thing["itemCnt"].toLong();
    return sum;
}

// For stacks the number alone identifies the item. Single items are counted one by one through
// their `resId`.
long long Account::itemCount(ItemKind kind, int id) const {
    const BagKind bag = bagKindFor(kind);
    if (hasItemStacks(bag)) return itemCount(id);
    const auto items = record_.find(storedNameOf(bag));
    if (items == record_.end()) return 0;
    return std::count_if(items->second.begin(), items->second.end(),
                         [=](const Json& thing) { return thing["resId"].toInt() == id; });
}

void Account::takeItems(int item, long long count) {
    if (count <= 0) return;
    if (const Amount* known = amountOf(item)) return pay(known->key, count);
    // Checked before any bag is changed, so that a refusal takes nothing.
    if (itemCount(item) < count)
        throw RequestRefused{ErrorCode::NotEnoughItems, fmt::format("{} has too few of item {}", name, item)};
    for (const BagKind bag :
         {BagKind::Prop, BagKind::Gift, BagKind::Soul, BagKind::EquipmentFragment, BagKind::InnerBookFragment,
          BagKind::OuterBookFragment, BagKind::PetFragment, BagKind::ManualFragment}) {
        std::vector<Json> items;
        for (const Json& thing : itemsIn(bag)) {
            const long long held = thing["itemCnt"].toLong();
            // Takes as much as this stack can give and leaves the rest of `count` to the later
            // bags. If 5 are wanted and the first bag has 3, that stack disappears and 2 are still
            // open; a stack of 4 in the next bag then shrinks to 2. Once `count` is 0, the
            // remaining stacks pass through untouched.
            const long long less = thing["itemId"].toInt() == item ? std::min(held, count) : 0;
            count -= less;
            if (held > less) items.push_back(less ? thing.with({{"itemCnt", held - less}}) : thing);
        }
        setItems(bag, items);
    }
}

// All or nothing as far as space is concerned: one full bag refuses the whole list, and the
// refusal carries the details of each full bag.
void Account::addRewards(const Json& rewards) {
    if (std::vector<Json> full = fullBagsFor(rewards); !full.empty()) throw RequestRefused{std::move(full)};
    addRewardsIgnoringCapacity(rewards);
}

void Account::addRewardsIgnoringCapacity(const Json& rewards) {
    for (const Json& reward : rewards) {
        const int id = reward["id"].toInt();
        const long long number = rewardCount(reward);
        const ItemKind kind = rewardKind(reward);
        // Numbers for experience and amounts apply only to this kind. A reward of another kind may
        // have the same number and still goes to its bag.
        const bool ofTable = kind == ItemKind::Prop;
        if (ofTable && id == experienceItem) {
            addExperience(number);
            continue;
        }
        if (const Amount* known = ofTable ? amountOf(id) : nullptr) {
            (*this)[known->key] += number;
            continue;
        }
        const BagKind bag = bagKindFor(kind);
        std::vector<Json> items;
        // Tells whether a stack was found and increased in the loop. If not, a new stack is
        // started below.
        bool known = false;
        for (const Json& item : itemsIn(bag)) {
            const bool same = hasItemStacks(bag) && item["itemId"].toInt() == id;
            known |= same;
            items.push_back(same ? item.with({{"itemCnt", item["itemCnt"].toLong() + number}}) : item);
        }
        // Single items are never merged: a reward of three makes three entries, each with an id of
        // its own.
        if (!hasItemStacks(bag))
            for (long long i = 0; i < number; ++i) items.push_back(newItem(bag, id));
        else if (!known && number > 0)
            items.push_back(Json::object({{"itemId", id}, {"itemCnt", number}}));
        setItems(bag, items);
    }
}

void Account::addExperience(long long experience) {
    const int before = (*this)["level"].toInt(1);
    const auto needed = [](int level) { return designTable("data_level_level").find(level)["exp"].toLong(); };
    int level = before;
    experience += (*this)["exp"].toLong();
    // The stored experience counts from the start of the present level. If levels 1 and 2 needed
    // 100 and 200, a new player with 250 would reach level 2 with 150 left. The loop stops where
    // the table has no requirement for the next level, and what is left over there is cut to the
    // need of the last level.
    for (; needed(level + 1) > 0 && experience >= needed(level); ++level) experience -= needed(level);
    (*this)["exp"] = std::min(experience, needed(level));
    // Raising the level is left to `levelUpTo`, which still needs the old level from the record to
    // work out the gains.
    if (level > before) levelUpTo(level);
}

// `levels` and `ranks` are increases, not the values reached. The gains are added to the stored
// base values by position, so both lists must have the same order. The hero's own `level` is not
// touched; callers set it.
void Account::trainHero(const Json& hero, int levels, int ranks) {
    const std::vector<Json> gains = baseValuesFor(designTable("data_card_card").find(hero["resId"]), levels, ranks);
    std::vector<Json> base;
    for (int i = 0; i < int(gains.size()); ++i)
        base.push_back(hero["base"][i].toLong() + gains[std::size_t(i)].toLong());
    changeItem(BagKind::Hero, hero["_id"], {{"base", base}});
}

// Each level brings energy and gold. Heroes also use up experience that they had gained beyond the player's old level.
void Account::levelUpTo(int level) {
    const int before = (*this)["level"].toInt(1);
    // The row of the level that is left gives the reward: from 5 to 7 these are rows 5 and 6.
    for (int passed = before; passed < level; ++passed) {
        const Json brings = designTable("data_shengji_shengji").find(passed);
        (*this)["resisVal"] += brings["naili"].toLong();
        (*this)["gold"] += brings["coin"].toLong();
    }
    (*this)["level"] = level;
    // Must follow the new level in the record, from which `itemsIn` fills in the limits and the
    // level of the own figure. The loop runs over a copy, so storing a changed bag inside it does
    // no harm.
    for (const Json& hero : itemsIn(BagKind::Hero)) {
        // The own figure takes its level from the account, so only its base values are raised.
        if (isOwnFigure(hero)) {
            trainHero(hero, level - before, 0);
            continue;
        }
        // Heroes stop at the player's level but may keep experience beyond it. With the higher
        // limit this surplus can now turn into levels.
        const auto [reached, exp] = levelAfterExperience(hero, hero["curExp"].toLong(), level);
        if (reached == hero["level"].toInt()) continue;
        trainHero(hero, reached - hero["level"].toInt(), 0);
        // Reads the bag again, so the base values that `trainHero` has just stored are kept.
        changeItem(BagKind::Hero, hero["_id"], {{"level", reached}, {"curExp", exp}});
    }
}

// Brings heroes whose `pos` is not 0 to the player's level, whatever experience they have.
void Account::raiseLevel(int level) {
    levelUpTo(level);
    for (const Json& hero : itemsIn(BagKind::Hero)) {
        if (isOwnFigure(hero) || hero["pos"].toInt() == 0) continue;
        // The bag was read after `levelUpTo`, so levels gained there are already included in the
        // hero's level and are not trained twice.
        trainHero(hero, level - hero["level"].toInt(), 0);
        changeItem(BagKind::Hero, hero["_id"], {{"level", level}});
    }
}

void Account::setBadge(int badgeIndex, long long count) {
    (*this)["badges"] = (*this)["badges"].with({{std::to_string(badgeIndex), count}});
}

Account::StoredValue Account::todaysValue(StoredName key) {
    const std::string prefix = "today.";
    // The first access on a new day erases all daily values, not just the one asked for. Without a
    // stored day nothing counts as outdated.
    if ((*this)["day"].toLong(::currentDay()) != ::currentDay())
        std::erase_if(record_, [&](const auto& entry) { return entry.first.starts_with(prefix); });
    (*this)["day"] = ::currentDay();
    return {*this, prefix + std::string(key.text())};
}

const Json Account::todaysValue(StoredName key) const {
    // A const account cannot erase anything, so old values are hidden by returning null.
    const bool isOutdated = (*this)["day"].toLong(::currentDay()) != ::currentDay();
    return isOutdated ? Json() : storedJson("today." + std::string(key.text()));
}

// Keeps a value for one period at a time, in two entries: `.kept` for the value and `.of` for the
// period it belongs to. Asking for another period empties the value at once, even if the caller
// only wants to read; the const overload leaves the record alone.
Account::StoredValue Account::valueForPeriod(long long periodNumber, StoredName key, const std::string& id) {
    StoredValue kept = storedValueFor(key, id + ".kept"), of = storedValueFor(key, id + ".of");
    if (of.toLong() != periodNumber) kept = Json::array({});
    of = periodNumber;
    return kept;
}

const Json Account::valueForPeriod(long long periodNumber, StoredName key, const std::string& id) const {
    const bool isOutdated = storedValueFor(key, id + ".of").toLong() != periodNumber;
    return isOutdated ? Json::array({}) : storedValueFor(key, id + ".kept");
}

// Counts are kept by deed and then by day, which lets `deedCount` add up a span of days. Other
// deeds and other days stay as they are.
void Account::recordDeed(const std::string& deed, long long count) {
    const Json days = (*this)["deeds"][deed];
    const std::string day = std::to_string(::currentDay());
    (*this)["deeds"] = (*this)["deeds"].with({{deed, days.with({{day, days[day].toLong() + count}})}});
}

long long Account::todaysDeedCount(const std::string& deed) const {
    return deedCount(deed, ::currentDay(), ::currentDay());
}

// Both ends are included. With 3 on day 10 and 2 on day 12, days 10 to 12 give 5 and days 11 to 12
// give 2. Days without an entry add nothing.
long long Account::deedCount(const std::string& deed, long long firstDay, long long lastDay) const {
    const auto deeds = record_.find("deeds");
    long long sum = 0;
    if (deeds != record_.end())
        for (const auto& [day, times] : deeds->second[deed].entries())
            if (day.toLong() >= firstDay && day.toLong() <= lastDay) sum += times.toLong();
    return sum;
}

// An item that has not been improved yet.
Json Account::newItem(BagKind bag, int id) {
    // The counter only rises, so the id of a removed item is not given out again.
    const long long number = (*this)["made"].toLong() + 1;
    (*this)["made"] = number;
    const std::string object = fmt::format("new{}", number);
    std::vector<Json::Entry> thing = {{"_id", object},
                                      {"objId", object},
                                      {"id", object},
                                      {"resId", id},
                                      {"pos", 0},
                                      {"cid", 0},
                                      {"level", initialItemLevel(bag)}};
    const auto add = [&thing](const std::vector<Json::Entry>& more) {
        for (const Json::Entry& entry : more) thing.push_back(entry);
    };
    const Json item = designTable("data_item_item").find(id);
    if (bag == BagKind::Equipment)
        add({{"subpos", item["type"].toInt() == int(ItemKind::Costume) ? Json(16) : item["pos"]},
             {"type", item["type"]},
             {"star", item["quality"]},
             {"silver", item["price"]},
             {"props", Json::array({})},
             {"base", pieceValues(Json::object({{"resId", id}}))}});
    if (bag == BagKind::Book)
        add({{"subpos", item["pos"]},
             {"star", item["quality"]},
             {"curExp", 0},
             {"propsN", 0},
             {"baseRate", bookRates(Json::object({{"resId", id}, {"level", 1}}))}});
    if (bag == BagKind::Spirit) {
        std::vector<Json> props;
        // The two lists belong together by index: each nature has its value at the same place.
        for (int i = 0; i < int(item["arr_nature"].listSize()); ++i)
            props.push_back(Json::object({{"idx", item["arr_nature"][i]}, {"val", item["arr_value"][i]}}));
        add({{"subpos", 0}, {"quality", item["quality"]}, {"curExp", 0}, {"props", props}});
    }
    if (bag == BagKind::Hero) {
        const Json card = designTable("data_card_card").find(id);
        // `base` starts as the card's initial values; `trainHero` later adds its gains to them.
        add({{"supportPos", 0},
             {"cls", 0},
             {"star", card["star"][0]},
             {"base", card["base"]},
             {"shenIDAry", initialTalents(card)},
             {"shenLvAry", Json::array({0, 0, 0})},
             {"relation", Json::array({})},
             {"fashionId", 0},
             {"name", card["name"]}});
    }
    if (bag == BagKind::Pet) {
        const Json pet = designTable("data_pet_pet").find(id);
        add({{"cls", 0}, {"star", pet["star"]}, {"curExp", 0}, {"lock", 0}});
    }
    if (bag == BagKind::Manual)
        add({{"floor", 1}, {"relation", Json::array({})}, {"props", Json::array({})}, {"subpos", 0}});
    return Json::object(thing);
}

// Lists the bags in which each piece is an entry of its own. A new BagKind counts as stacked
// unless it is added here.
bool hasItemStacks(BagKind bag) {
    static constexpr BagKind single[] = {BagKind::Equipment, BagKind::Book, BagKind::Spirit,
                                         BagKind::Hero,      BagKind::Pet,  BagKind::Manual};
    return std::ranges::find(single, bag) == std::end(single);
}

// Rewards come with long or short names for their entries. The kind 0 is read as a prop.
ItemKind rewardKind(const Json& reward) {
    const int kind = reward[reward.has("type") ? "type" : "t"].toInt();
    return kind == 0 ? ItemKind::Prop : ItemKind(kind);
}

// A reward without a count stands for one piece, while an explicit 0 stays 0.
long long rewardCount(const Json& reward) {
    return reward[reward.has("num") ? "num" : "n"].toLong(1);
}

bool isNpc(const Account& account) {
    return account["lives"].toBool();
}

// Accounts are loaded when they are first needed, which changes nothing that can be observed.
const Account& Accounts::account(const std::string& name) const {
    // The cast is allowed as long as the Accounts object itself was not created const.
    return const_cast<Accounts*>(this)->account(name);
}

Account& Accounts::account(const std::string& name) {
    const std::string known = name.empty() ? "yunzhong" : name;
    if (const auto account = accounts_.find(known); account != accounts_.end()) return account->second;
    Account& account = accounts_.try_emplace(known, *this, known, initialRecord(known)).first->second;
    // Worked out once, when the account is created here. Accounts from `load` are already in the
    // map and keep what was saved.
    account["attack"] = totalPower(account);
    return account;
}

namespace {

// Hashes the name, so that an account always gets the same id and no counter must be saved.
int idFromName(const std::string& name) {
    constexpr std::uint32_t first = 1'000'000, room = 9'000'000;
    std::uint32_t hash = 2'166'136'261;
    // The unsigned product wraps around by definition. The cast to an unsigned byte makes letters
    // beyond ASCII give the same id whether char is signed or not. The result lies between
    // 1,000,000 and 9,999,999.
    for (const char letter : name) hash = (hash ^ std::uint8_t(letter)) * 16'777'619;
    return int(first + hash % room);
}

}  // namespace

// Tries the account's own file first and then the one for newcomers. A file that is missing or has
// a mistake is passed over, so a broken own file leads to a newcomer's record. If neither can be
// used, the record holds nothing but the id. The shared account starts empty and gets no id.
Json Accounts::initialRecord(const std::string& name) const {
    if (name == sharedName) return Json::object({});
    Json record;
    for (const std::string& file : {name + ".json", std::string("newcomer.json")}) {
        const auto text = Files::readFileAt(Files::joinInsideOrEmpty(folder_, file));
        if (!text) continue;
        record = Json::parse(*text);
        const std::string mistake = findAssetJsonError(record);
        if (mistake.empty()) break;
        spdlog::error("account file {} is ignored: {}", file, mistake);
        record = {};
    }
    // An id in the file takes precedence over the one made from the name.
    return record.has("id") ? record : record.with({{"id", idFromName(name)}});
}

Json Accounts::saved() const {
    std::vector<Json::Entry> entries;
    for (const auto& [name, account] : accounts_) entries.push_back({name, account.record()});
    return Json::object(entries);
}

namespace {

// Pets and their souls had other ids in older saves, also in gifts that still wait for the player.
Json withPresentPetIds(const Json& kept) {
    // Ids 5001 to 5016 become 10002 to 10017. The new range does not overlap the old one, so
    // converting a save that is already up to date changes nothing.
    constexpr int first = 5001, last = 5016, nowFirst = 10002;
    if (kept.isList()) {
        std::vector<Json> all;
        for (const Json& one : kept) all.push_back(withPresentPetIds(one));
        return Json::array(all);
    }
    if (!kept.isObject()) return kept;
    const auto kind = ItemKind(kept["t"].toInt());
    const bool isPet = kind == ItemKind::Pet || kind == ItemKind::PetFragment;
    std::vector<Json::Entry> entries = kept.entries();
    for (auto& [key, value] : entries) {
        const std::string name = key.toString();
        // `id` is also used for other kinds of things, whose numbers may fall into the old range.
        // It is therefore converted only if the same object's `t` says that it is a pet or a pet
        // fragment.
        const bool names = name == "resId" || name == "itemId" || (isPet && name == "id");
        // Other entries count as 0, which is outside the range, so they are searched for nested
        // objects and lists instead.
        const int number = names ? value.toInt() : 0;
        value = number >= first && number <= last ? Json(number - first + nowFirst) : withPresentPetIds(value);
    }
    return Json::object(entries);
}

}  // namespace

// Values that older saves lack begin as for a new account. The id always follows from the name, because older saves
// gave all newcomers the same one.
void Accounts::load(const Json& saved) {
    // Destroys the present accounts, so references to them must not be used after this.
    accounts_.clear();
    for (const auto& [name, record] : saved.entries()) {
        // The initial record lies at the bottom, the saved values replace its entries, and the id
        // is put back last.
        const Json first = initialRecord(name.toString());
        accounts_.try_emplace(name.toString(), *this, name.toString(),
                              first.with(withPresentPetIds(record).entries()).with({{"id", first["id"]}}));
    }
}

// `12,7` gives the words `12` and `7`, which stay texts. An empty text gives no words, and a comma
// at the end adds none.
std::vector<Json> splitIds(const Json& joined) {
    std::vector<Json> words;
    std::istringstream text(joined.toString());
    for (std::string word; std::getline(text, word, ',');) words.push_back(word);
    return words;
}

// Returns the gain and not the new value. An initial value of 100 gains 100 * (3 * 0.14 + 0.3) =
// 72 from three levels and one rank. The growth refers to the initial values and does not
// compound.
std::vector<Json> baseValuesFor(const Json& heroRow, int levelGains, int rankGains) {
    constexpr double eachLevel = 0.14, eachRank = 0.3;  // as a share of the initial values
    std::vector<Json> all;
    for (const Json& base : heroRow["base"])
        all.push_back(std::llround(base.toDouble() * (eachLevel * levelGains + eachRank * rankGains)));
    return all;
}

std::pair<int, long long> levelAfterExperience(const Json& hero, long long experience, int maxLevel) {
    // The table lists the need for each star from index 0, so the star must be at least 1 for the
    // access below.
    const int star = std::clamp(hero["star"].toInt(), 1, 6);
    int level = hero["level"].toInt();
    for (; level < maxLevel; ++level) {
        const long long needed = designTable("data_carden_carden").find(level)["exp"][star - 1].toLong();
        // A need of 0 or less marks the end of the table. Experience that is not used up is
        // returned, also at `maxLevel`, and can count once the limit rises.
        if (needed <= 0 || experience < needed) break;
        experience -= needed;
    }
    return {level, experience};
}

long long silverForRank(const Json& heroRow, int rank) {
    if (rank == 1) return 1000;  // The first rank is taught by the tutorial.
    const Json own = heroRow["silver"];
    // The card's own prices begin with rank 1 at index 0. Without them the price grows with the
    // square: rank 3 costs 90,000.
    return own.listSize() > 0 ? own[rank - 1].toLong() : 10000ll * rank * rank;
}

// The number alone decides, so no other hero may have a `resId` of 2 or below.
bool isOwnFigure(const Json& hero) {
    return hero["resId"].toInt() <= 2;
}

bool isAmong(const Json& list, const Json& number) {
    return list.containsNumber(number.toLong());
}

// Uses the short names that `rewardKind` and `rewardCount` understand, so the result can be passed
// to `addRewards`.
Json itemRecord(const Json& kind, const Json& id, long long number) {
    return Json::object({{"t", kind}, {"id", id}, {"n", number}});
}

Json itemRecord(Currency currency, long long amount) {
    return itemRecord(ItemKind::Prop, currency, amount);
}

// Looks the kind up in the item table, for callers that know only the item's number.
Json itemRecord(const Json& item, long long number) {
    return itemRecord(designTable("data_item_item").find(item)["type"], item, number);
}

Json itemRecordFromRow(const Json& row, long long factor) {
    return itemRecord(row["type"], row["item"], row["num"].toLong() * factor);
}

// Composed names are listed by their fixed part only: `room` covers `room3`, and daily values
// appear without `today.`.
const StoredNamesRegistration accountStoredNames = {
    "id",           "name",         "resId",     "level",       "exp",      "vip",         "attack",
    "star",         "cls",          "fashionId", "charm",       "day",      "deeds",       "badges",
    "made",         "gold",         "silver",    "physVal",     "resisVal", "fame",        "soul",
    "contribution", "vitality",     "hunYuVal",  "trialStones", "honor",    "credits",     "prestige",
    "petSoul",      "exploits",     "xiuwei",    "bag",         "room",     "knownHeroes", "knownEquipment",
    "knownBooks",   "knownManuals", "knownPets"};
