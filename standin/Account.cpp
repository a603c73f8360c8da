#include "standin/Account.h"

#include <spdlog/spdlog.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>
#include <sstream>

#include "data/Item.h"
#include "data/Training.h"
#include "engine/Files.h"
#include "engine/OwnFile.h"
#include "standin/Books.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/Hero.h"
#include "standin/LineUp.h"
#include "standin/Pets.h"

namespace {

// Items that are only a number, and how many too few of them is told.
struct Number {
    int item;
    Name key;
    int tooFew;
};
constexpr Number numbers[] = {
    {1, "gold", 400004},     {2, "silver", 1407},         {3, "physVal", 300001},       {4, "resisVal", 100006},
    {5, "prestige", 100015}, {7, "soul", 200022},         {8, "contribution", 2900030}, {9, "vitality", 300001},
    {10, "hunYuVal", 1500},  {11, "trialStones", 100015}, {12, "charm", 300001},        {13, "honor", 300001},
    {14, "credits", 100018}, {17, "fame", 100015},        {16, "petSoul", 1501},        {18, "exploits", 100015},
    {19, "xiuwei", 100022},
};
constexpr int experience = 6, fewItems = 300001, notHis = 300001;

const Number* numberOf(int item) {
    const auto number = std::ranges::find(numbers, item, &Number::item);
    return number == std::end(numbers) ? nullptr : &*number;
}

std::string idOf(const Value& thing) {
    return thing[thing.has("_id") ? "_id" : "itemId"].toString();
}

ITEM_TYPE kindOf(const Value& reward) {
    const int kind = reward[reward.has("type") ? "type" : "t"].toInt();
    return kind == 0 ? ITEM_TYPE::daoju : ITEM_TYPE(kind);
}

long long numberIn(const Value& reward) {
    return reward[reward.has("num") ? "num" : "n"].toLong(1);
}

std::string keyOf(BAG_TYPE bag) {
    return fmt::format("bag{}", int(bag));
}

bool isCounted(BAG_TYPE bag) {
    static constexpr BAG_TYPE single[] = {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue,   BAG_TYPE::zhenqi,
                                          BAG_TYPE::xiake,     BAG_TYPE::chongwu, BAG_TYPE::cheats};
    return std::ranges::find(single, bag) == std::end(single);
}

// Whatever leaves him stays in the collection books.
void remember(std::map<std::string, Value>& record, BAG_TYPE bag, const Value& card) {
    constexpr std::pair<BAG_TYPE, const char*> books[] = {{BAG_TYPE::xiake, "knownHeroes"},
                                                          {BAG_TYPE::zhuangbei, "knownEquipment"},
                                                          {BAG_TYPE::wuxue, "knownBooks"},
                                                          {BAG_TYPE::cheats, "knownManuals"},
                                                          {BAG_TYPE::chongwu, "knownPets"}};
    for (const auto& [of, key] : books) {
        if (of != bag) continue;
        std::vector<Value> known(record[key].begin(), record[key].end());
        const auto same = [&](const Value& one) { return one.toInt() == card.toInt(); };
        if (std::ranges::none_of(known, same)) known.push_back(card);
        record[key] = known;
    }
}

}  // namespace

Account::Account(Accounts& others, std::string called, const Value& record) : name(std::move(called)), all(others) {
    restore(record);
}

void Account::restore(const Value& record) {
    record_.clear();
    for (const auto& [key, value] : record.entries()) record_[key.toString()] = value;
}

Value Account::record() const {
    std::vector<Value::Entry> entries;
    for (const auto& [key, value] : record_) entries.push_back({key, value});
    return Value::object(entries);
}

Account::Kept::Kept(Account& account, std::string name) : account_(&account), name_(std::move(name)) {
    if (const auto held = account.record_.find(name_); held != account.record_.end()) Value::operator=(held->second);
}

Account::Kept& Account::Kept::operator=(const Value& value) {
    Value::operator=(value);
    account_->record_.insert_or_assign(name_, value);
    return *this;
}

void Account::Kept::add(const Value& one) {
    std::vector<Value> all(begin(), end());
    all.push_back(one);
    *this = all;
}

Account::Kept Account::at(Name kind, const Value& which) {
    const std::string part = which.toString();
    const bool follows = !part.empty() && (part[0] == '.' || (part[0] >= '0' && part[0] <= '9'));
    return {*this, fmt::format("{}{}{}", kind.text(), follows ? "" : ".", part)};
}

Account::Kept Account::named(const std::string& key) {
    const std::string_view daily = "today.", text = key;
    Name::known(text.starts_with(daily) ? text.substr(daily.size()) : text);
    return {*this, key};
}

void Account::spend(Name key, long long amount) {
    const long long held = (*this)[key].toLong();
    const auto number = std::ranges::find(numbers, key.text(), [](const Number& one) { return one.key.text(); });
    if (held < amount) throw Refused{number == std::end(numbers) ? fewItems : number->tooFew};
    (*this)[key] = held - amount;
    spent[std::string(key.text())] += amount;
}

Value Account::list(BAG_TYPE bag) const {
    const auto things = record_.find(keyOf(bag));
    if (things == record_.end()) return Value::array({});
    if (bag == BAG_TYPE::chongwu) {
        std::vector<Value> pets;
        for (const Value& pet : things->second) pets.push_back(grownPet(pet));
        return pets;
    }
    if (bag != BAG_TYPE::xiake) return things->second;
    std::vector<Value> heroes;  // none is further than the player, and his own figure as far as he
    for (const Value& hero : things->second) {
        std::vector<Value::Entry> own;
        if (const auto level = record_.find("level"); level != record_.end())
            own.push_back({"levelLimit", level->second});
        for (const char* key : {"level", "cls", "star", "fashionId"})
            if (const auto value = record_.find(key); isOwnFigure(hero) && value != record_.end())
                own.push_back({key, value->second});
        heroes.push_back(hero.with(own));
    }
    return heroes;
}

void Account::set(BAG_TYPE bag, const std::vector<Value>& things) {
    record_[keyOf(bag)] = things;
}

Value Account::find(BAG_TYPE bag, const Value& id) const {
    for (const Value& thing : list(bag))
        if (idOf(thing) == id.toString()) return thing;
    throw Refused{notHis, fmt::format("{} has no {} in bag {}", name, id.toString(), int(bag))};
}

void Account::change(BAG_TYPE bag, const Value& id, const std::vector<Value::Entry>& entries) {
    find(bag, id);
    std::vector<Value> things;
    for (const Value& thing : list(bag)) things.push_back(idOf(thing) == id.toString() ? thing.with(entries) : thing);
    set(bag, things);
}

void Account::remove(BAG_TYPE bag, const Value& ids) {
    for (const Value& id : ids) {
        remember(record_, bag, find(bag, id)["resId"]);
        std::vector<Value> things;
        for (const Value& thing : list(bag))
            if (idOf(thing) != id.toString()) things.push_back(thing);
        set(bag, things);
    }
}

Value Account::room(BAG_TYPE bag) const {
    const auto room = record_.find(fmt::format("room{}", int(bag)));
    if (room != record_.end() && !room->second.isNull()) return room->second;
    return Value::object({{"places", 50}, {"cost", 50}, {"more", 10}});
}

void Account::enlarge(BAG_TYPE bag, int places, int dearer) {
    const Value now = room(bag);
    at("room", int(bag)) =
        now.with({{"places", now["places"].toInt() + places}, {"cost", now["cost"].toInt() + dearer}});
}

// Costumes, fragments and souls need none, nor does what is only a number, or more of something that he has.
int Account::placesFor(const Value& rewards, BAG_TYPE bag) const {
    long long places = 0;
    std::set<int> added;
    for (const Value& reward : rewards) {
        const ITEM_TYPE kind = kindOf(reward);
        const int id = reward["id"].toInt();
        const long long number = numberIn(reward);
        if (bagOf(kind) != bag || kind == ITEM_TYPE::shizhuang || number <= 0) continue;
        if (!isCounted(bag))
            places += number;
        else if (id != experience && !numberOf(id) && count(id) == 0)
            places += added.insert(id).second;
    }
    return int(std::min(places, 1'000'000ll));
}

std::vector<Value> Account::lacking(const Value& rewards, int most) const {
    using enum BAG_TYPE;
    std::vector<Value> full;
    for (const BAG_TYPE bag : {zhuangbei, daoju, wuxue, zhenqi, xiake, chongwu, lipin, cheats}) {
        const int needed = std::min(placesFor(rewards, bag), most);
        if (needed == 0) continue;
        const Value room = this->room(bag);
        const int held = placesTaken(list(bag));
        if (held + needed > room["places"].toInt())
            full.push_back(
                Value::object({{"type", bag}, {"curCnt", held}, {"cost", room["cost"]}, {"size", room["more"]}}));
    }
    return full;
}

std::vector<Value> Account::fullFor(const Value& rewards) const {
    return lacking(rewards, std::numeric_limits<int>::max());
}

std::vector<Value> Account::fullForAny(const Value& rewards) const {
    return lacking(rewards, 1);
}

long long Account::count(int item) const {
    if (const Number* number = numberOf(item)) {
        const auto held = record_.find(std::string(number->key.text()));
        return held == record_.end() ? 0 : held->second.toLong();
    }
    long long sum = 0;
    for (const auto& [key, things] : record_)
        if (key.starts_with("bag"))
            for (const Value& thing : things)
                if (thing["itemId"].toInt() == item) sum += thing["itemCnt"].toLong();
    return sum;
}

long long Account::count(ITEM_TYPE kind, int id) const {
    const BAG_TYPE bag = bagOf(kind);
    if (isCounted(bag)) return count(id);
    const auto things = record_.find(keyOf(bag));
    if (things == record_.end()) return 0;
    return std::count_if(things->second.begin(), things->second.end(),
                         [=](const Value& thing) { return thing["resId"].toInt() == id; });
}

void Account::take(int item, long long number) {
    if (number <= 0) return;
    if (const Number* known = numberOf(item)) return spend(known->key, number);
    if (count(item) < number) throw Refused{fewItems, fmt::format("{} has too few of item {}", name, item)};
    for (const BAG_TYPE bag :
         {BAG_TYPE::daoju, BAG_TYPE::lipin, BAG_TYPE::canhun, BAG_TYPE::zhuangbei_suipian, BAG_TYPE::neigong_suipian,
          BAG_TYPE::waigong_suipian, BAG_TYPE::chongwu_suipian, BAG_TYPE::cheats_suipian}) {
        std::vector<Value> things;
        for (const Value& thing : list(bag)) {
            const long long held = thing["itemCnt"].toLong();
            const long long less = thing["itemId"].toInt() == item ? std::min(held, number) : 0;
            number -= less;
            if (held > less) things.push_back(less ? thing.with({{"itemCnt", held - less}}) : thing);
        }
        set(bag, things);
    }
}

void Account::give(const Value& rewards) {
    if (std::vector<Value> full = fullFor(rewards); !full.empty()) throw Refused{0, "", std::move(full)};
    put(rewards);
}

void Account::put(const Value& rewards) {
    for (const Value& reward : rewards) {
        const int id = reward["id"].toInt();
        const long long number = numberIn(reward);
        const ITEM_TYPE kind = kindOf(reward);
        const bool ofTable = kind == ITEM_TYPE::daoju;
        if (ofTable && id == experience) {
            learn(number);
            continue;
        }
        if (const Number* known = ofTable ? numberOf(id) : nullptr) {
            (*this)[known->key] = (*this)[known->key].toLong() + number;
            continue;
        }
        const BAG_TYPE bag = bagOf(kind);
        std::vector<Value> things;
        bool known = false;
        for (const Value& thing : list(bag)) {
            const bool same = isCounted(bag) && thing["itemId"].toInt() == id;
            known |= same;
            things.push_back(same ? thing.with({{"itemCnt", thing["itemCnt"].toLong() + number}}) : thing);
        }
        if (!isCounted(bag))
            for (long long i = 0; i < number; ++i) things.push_back(made(bag, id));
        else if (!known && number > 0)
            things.push_back(Value::object({{"itemId", id}, {"itemCnt", number}}));
        set(bag, things);
    }
}

void Account::learn(long long exp) {
    const int before = (*this)["level"].toInt(1);
    const auto needed = [](int level) { return design("data_level_level").find(level)["exp"].toLong(); };
    int level = before;
    exp += (*this)["exp"].toLong();
    for (; needed(level + 1) > 0 && exp >= needed(level); ++level) exp -= needed(level);
    (*this)["exp"] = std::min(exp, needed(level));
    if (level > before) rise(level);
}

void Account::strengthen(const Value& hero, int levels, int classes) {
    const std::vector<Value> gains = gainsOf(design("data_card_card").find(hero["resId"]), levels, classes);
    std::vector<Value> base;
    for (int i = 0; i < int(gains.size()); ++i)
        base.push_back(hero["base"][i].toLong() + gains[std::size_t(i)].toLong());
    change(BAG_TYPE::xiake, hero["_id"], {{"base", base}});
}

// Each level brings energy and gold, and what heroes have learnt beyond him counts.
void Account::rise(int level) {
    const int before = (*this)["level"].toInt(1);
    for (int passed = before; passed < level; ++passed) {
        const Value brings = design("data_shengji_shengji").find(passed);
        (*this)["resisVal"] = (*this)["resisVal"].toLong() + brings["naili"].toLong();
        (*this)["gold"] = (*this)["gold"].toLong() + brings["coin"].toLong();
    }
    (*this)["level"] = level;
    for (const Value& hero : list(BAG_TYPE::xiake)) {
        if (isOwnFigure(hero)) {
            strengthen(hero, level - before, 0);
            continue;
        }
        const auto [reached, exp] = levelOf(hero, hero["curExp"].toLong(), level);
        if (reached == hero["level"].toInt()) continue;
        strengthen(hero, reached - hero["level"].toInt(), 0);
        change(BAG_TYPE::xiake, hero["_id"], {{"level", reached}, {"curExp", exp}});
    }
}

void Account::grow(int level) {
    rise(level);
    for (const Value& hero : list(BAG_TYPE::xiake)) {
        if (isOwnFigure(hero) || hero["pos"].toInt() == 0) continue;
        strengthen(hero, level - hero["level"].toInt(), 0);
        change(BAG_TYPE::xiake, hero["_id"], {{"level", level}});
    }
}

void Account::setBadge(int place, long long count) {
    (*this)["badges"] = (*this)["badges"].with({{std::to_string(place), count}});
}

Account::Kept Account::today(Name key) {
    const std::string prefix = "today.";
    if ((*this)["day"].toLong(::today()) != ::today())
        std::erase_if(record_, [&](const auto& entry) { return entry.first.starts_with(prefix); });
    (*this)["day"] = ::today();
    return {*this, prefix + std::string(key.text())};
}

Account::Kept Account::during(long long time, Name what, const std::string& which) {
    Kept kept = at(what, which + ".kept"), of = at(what, which + ".of");
    if (of.toLong() != time) kept = Value::array({});
    of = time;
    return kept;
}

void Account::did(const std::string& deed, long long times) {
    const Value days = (*this)["deeds"][deed];
    const std::string day = std::to_string(::today());
    (*this)["deeds"] = (*this)["deeds"].with({{deed, days.with({{day, days[day].toLong() + times}})}});
}

long long Account::doneToday(const std::string& deed) const {
    return done(deed, ::today(), ::today());
}

long long Account::done(const std::string& deed, long long from, long long to) const {
    const auto deeds = record_.find("deeds");
    long long sum = 0;
    if (deeds != record_.end())
        for (const auto& [day, times] : deeds->second[deed].entries())
            if (day.toLong() >= from && day.toLong() <= to) sum += times.toLong();
    return sum;
}

// A new one, as it is before anybody has done anything for it.
Value Account::made(BAG_TYPE bag, int id) {
    const long long number = (*this)["made"].toLong() + 1;
    (*this)["made"] = number;
    const std::string object = fmt::format("new{}", number);
    std::vector<Value::Entry> thing = {
        {"_id", object}, {"objId", object},         {"id", object}, {"resId", id}, {"pos", 0},
        {"cid", 0},      {"level", firstLevel(bag)}};
    const auto add = [&thing](const std::vector<Value::Entry>& more) {
        for (const Value::Entry& entry : more) thing.push_back(entry);
    };
    const Value item = design("data_item_item").find(id);
    if (bag == BAG_TYPE::zhuangbei)
        add({{"subpos", item["type"].toInt() == int(ITEM_TYPE::shizhuang) ? Value(16) : item["pos"]},
             {"type", item["type"]},
             {"star", item["quality"]},
             {"silver", item["price"]},
             {"props", Value::array({})},
             {"base", baseOf(Value::object({{"resId", id}}))}});
    if (bag == BAG_TYPE::wuxue)
        add({{"subpos", item["pos"]},
             {"star", item["quality"]},
             {"curExp", 0},
             {"propsN", 0},
             {"baseRate", rateOf(Value::object({{"resId", id}, {"level", 1}}))}});
    if (bag == BAG_TYPE::zhenqi) {
        std::vector<Value> props;
        for (int i = 0; i < int(item["arr_nature"].size()); ++i)
            props.push_back(Value::object({{"idx", item["arr_nature"][i]}, {"val", item["arr_value"][i]}}));
        add({{"subpos", 0}, {"quality", item["quality"]}, {"curExp", 0}, {"props", props}});
    }
    if (bag == BAG_TYPE::xiake) {
        const Value card = design("data_card_card").find(id);
        add({{"supportPos", 0},
             {"cls", 0},
             {"star", card["star"][0]},
             {"base", card["base"]},
             {"shenIDAry", firstTalents(card)},
             {"shenLvAry", Value::array({0, 0, 0})},
             {"relation", Value::array({})},
             {"fashionId", 0},
             {"name", card["name"]}});
    }
    if (bag == BAG_TYPE::chongwu) {
        const Value pet = design("data_pet_pet").find(id);
        add({{"cls", 0}, {"star", pet["star"]}, {"curExp", 0}, {"lock", 0}});
    }
    if (bag == BAG_TYPE::cheats)
        add({{"floor", 1}, {"relation", Value::array({})}, {"props", Value::array({})}, {"subpos", 0}});
    return Value::object(thing);
}

Account& Accounts::of(const std::string& name) {
    const std::string known = name.empty() ? "yunzhong" : name;
    if (const auto account = accounts_.find(known); account != accounts_.end()) return account->second;
    Account& account = accounts_.try_emplace(known, *this, known, start(known)).first->second;
    account["attack"] = powerOf(account);
    return account;
}

namespace {

// Always the same for the same name, so that it needs no counting.
int numberOf(const std::string& name) {
    constexpr std::uint32_t first = 1'000'000, room = 9'000'000;
    std::uint32_t hash = 2'166'136'261;
    for (const char letter : name) hash = (hash ^ std::uint8_t(letter)) * 16'777'619;
    return int(first + hash % room);
}

}  // namespace

Value Accounts::start(const std::string& name) const {
    if (name == nobody) return Value::object({});
    Value record;
    for (const std::string& file : {name + ".json", std::string("newcomer.json")}) {
        const auto text = Files::readPath(Files::join(folder_, file));
        if (!text) continue;
        record = Value::parse(*text);
        const std::string mistake = mistakeIn(record);
        if (mistake.empty()) break;
        spdlog::error("{} is left out: {}", file, mistake);
        record = {};
    }
    return record.has("id") ? record : record.with({{"id", numberOf(name)}});
}

Value Accounts::saved() const {
    std::vector<Value::Entry> entries;
    for (const auto& [name, account] : accounts_) entries.push_back({name, account.record()});
    return Value::object(entries);
}

namespace {

// Pets and their souls had other numbers once, which may also stand in gifts that nobody has taken yet.
Value renumbered(const Value& kept) {
    constexpr int first = 5001, last = 5016, nowFirst = 10002;
    if (kept.isList()) {
        std::vector<Value> all;
        for (const Value& one : kept) all.push_back(renumbered(one));
        return Value::array(all);
    }
    if (!kept.isObject()) return kept;
    const auto kind = ITEM_TYPE(kept["t"].toInt());
    const bool isPet = kind == ITEM_TYPE::chongwu || kind == ITEM_TYPE::chongwu_suipian;
    std::vector<Value::Entry> entries = kept.entries();
    for (auto& [key, value] : entries) {
        const std::string name = key.toString();
        const bool names = name == "resId" || name == "itemId" || (isPet && name == "id");
        const int number = names ? value.toInt() : 0;
        value = number >= first && number <= last ? Value(number - first + nowFirst) : renumbered(value);
    }
    return Value::object(entries);
}

}  // namespace

// What features have come to keep since then begins as for everybody. His number is that of his name, though all
// newcomers had the same once.
void Accounts::load(const Value& saved) {
    accounts_.clear();
    for (const auto& [name, record] : saved.entries()) {
        const Value first = start(name.toString());
        accounts_.try_emplace(name.toString(), *this, name.toString(),
                              first.with(renumbered(record).entries()).with({{"id", first["id"]}}));
    }
}

std::vector<Value> split(const Value& joined) {
    std::vector<Value> words;
    std::istringstream text(joined.toString());
    for (std::string word; std::getline(text, word, ',');) words.push_back(word);
    return words;
}

std::vector<Value> gainsOf(const Value& card, int levels, int classes) {
    constexpr double eachLevel = 0.14, eachClass = 0.3;  // of what a card begins with
    std::vector<Value> all;
    for (const Value& base : card["base"])
        all.push_back(std::llround(base.toDouble() * (eachLevel * levels + eachClass * classes)));
    return all;
}

std::pair<int, long long> levelOf(const Value& hero, long long exp, int most) {
    const int star = std::clamp(hero["star"].toInt(), 1, 6);
    int level = hero["level"].toInt();
    for (; level < most; ++level) {
        const long long needed = design("data_carden_carden").find(level)["exp"][star - 1].toLong();
        if (needed <= 0 || exp < needed) break;
        exp -= needed;
    }
    return {level, exp};
}

long long silverForClass(const Value& card, int cls) {
    if (cls == 1) return 1000;  // a lesson
    const Value own = card["silver"];
    return own.size() > 0 ? own[cls - 1].toLong() : 10000ll * cls * cls;
}

bool isOwnFigure(const Value& hero) {
    return hero["resId"].toInt() <= 2;
}

bool isAmong(const Value& list, const Value& number) {
    return list.holds(number.toLong());
}

Value prize(const Value& kind, const Value& id, long long number) {
    return Value::object({{"t", kind}, {"id", id}, {"n", number}});
}

Value prize(const Value& item, long long number) {
    return prize(design("data_item_item").find(item)["type"], item, number);
}

Value prizeIn(const Value& row, long long times) {
    return prize(row["type"], row["item"], row["num"].toLong() * times);
}

const Keeps accountKeeps = {
    "id",           "name",         "resId",     "level",       "exp",      "vip",         "attack",
    "star",         "cls",          "fashionId", "charm",       "day",      "deeds",       "badges",
    "made",         "gold",         "silver",    "physVal",     "resisVal", "fame",        "soul",
    "contribution", "vitality",     "hunYuVal",  "trialStones", "honor",    "credits",     "prestige",
    "petSoul",      "exploits",     "xiuwei",    "bag",         "room",     "knownHeroes", "knownEquipment",
    "knownBooks",   "knownManuals", "knownPets"};
