/*
 * Fills the world with 48 invented rivals who advance day by day, and ranks them together with the
 * players. `everybody` is the centre: it invents missing rivals, grows each once a day and sorts
 * all by power; `rankedBy`, `thieves` and `rivalOf` start from its result. Growing leaves a rival
 * without equipment, which `dressUp` adds later while keeping his power. A `Ranking` shows live
 * points until `close` stores them for its season. The remaining functions mostly build replies
 * about teams and fights.
 */
#include "standin/Rivals.h"

#include <algorithm>
#include <cmath>

#include "standin/Books.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

namespace {

constexpr int crowd = 48, nobodyThere = 3200105;
// The empty name leaves every fifth rival, from number 3 on, without a guild.
constexpr const char* guilds[] = {"青竹帮", "听雨楼", "聚义堂", "", "落霞谷"};

// No class is open to those below its level.
int classAt(int level) {
    // Starts at one class per 12 levels and goes down until the level suffices: at level 30 it
    // tries class 2, then 1. Class 0 is accepted without a check.
    int cls = level / 12;
    while (cls > 0 && level < design("data_jinjie_jinjie").find(cls)["level"][1].toInt()) --cls;
    return cls;
}

// The level that people have reached after so many days on the road.
double levelAfter(double days) {
    // Day 1 gives level 20, day 10 about 44.6 and day 100 about 69.3, so progress slows down.
    // `days` must be above 0.
    return 20 + 10.7 * std::log(days);
}
double daysUntil(double level) {
    return std::exp((level - 20) / 10.7);
}

Value pick(const Value& rows, int number) {
    return rows[std::ptrdiff_t(std::size_t(number) % rows.size())];
}

// Always the same one for the same number.
void invent(Account& rival, int number) {
    const bool man = number % 3 != 0;
    rival["name"] =
        pick(design("data_playername_first_name").rows(), number * 7)["name"].toString() +
        pick(design(man ? "data_playername_male" : "data_playername_female").rows(), number * 5)["name"].toString();
    rival["guildName"] = guilds[std::size_t(number) % std::size(guilds)];
    rival["charm"] = number * 37 % 900;
    // Marks the account as an invented rival; `dressUp` and `withoutPlayers` rely on it.
    rival["lives"] = 1;
    rival["new"] = 0;
    rival["resId"] = man ? 1 : 2;
}

// He has come as far as his first level and the days since then make him. Half of them begin below level 24 and take
// their time, so that newcomers find somebody to beat.
void grow(Account& rival, int number, long long days) {
    constexpr int lowest = 8, highest = 70;
    // The square puts more rivals at low levels: rival1 starts at 67, rival24 at 23 and rival48 at
    // 8. `highest` does not cap the levels reached later.
    const int before = crowd - number, first = lowest + (highest - lowest) * before * before / (crowd * crowd);
    const double pace = 0.2 + 0.6 * before / crowd + 0.08 * (number % 6);
    // After 10 days rival48 has about 0.33 + 0.2 * 10 = 2.33 days behind him, which makes level
    // 29. The 0.01 keeps rounding in exp and log from costing him a level when the result should
    // be a whole number.
    const int level = int(levelAfter(daysUntil(first) + pace * double(days)) + 0.01), cls = classAt(level);
    rival["level"] = level;
    rival["cls"] = cls;
    rival["star"] = design("data_card_card").find(1)["star"][cls];
    std::vector<Value> heroes;
    for (const Value& card : design("data_card_card").rows())
        if (card["hero"].toInt() == 1 && card["star"][0].toInt() >= 4) heroes.push_back(card["id"]);
    const std::size_t start = std::size_t(number * 7), stride = std::size_t(1 + number % 9);  // nobody comes twice
    // The loop starts after the heroes he already has, so places that open later continue the same
    // walk through the cards.
    for (int i = int(rival.list(BAG_TYPE::xiake).size()); i < openPlaces(rival); ++i)
        rival.give(Value::object(
            {{"t", int(ITEM_TYPE::xiake)}, {"id", heroes[(start + std::size_t(i) * stride) % heroes.size()]}}));
    int place = 0;
    for (const Value& hero : rival.list(BAG_TYPE::xiake)) {
        // The first hero is the rival himself, with his own resId and name.
        const Value card = ++place == 1 ? rival["resId"] : hero["resId"];
        std::vector<Value::Entry> entries = {{"pos", place},
                                             {"resId", card},
                                             {"level", level},
                                             {"cls", cls},
                                             {"star", design("data_card_card").find(card)["star"][cls]}};
        if (place == 1) entries.emplace_back("name", rival["name"]);
        rival.change(BAG_TYPE::xiake, hero["_id"], entries);
    }
    // The empty equipment bag is also what lets `dressUp` outfit him again for his new level.
    for (const BAG_TYPE bag : {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue})  // until somebody looks at him
        rival.at("bag", int(bag)) = Value::array({});
    setPower(rival, usualPower(level) * (75 + 5 * (number % 7)) / 100);
}

}  // namespace

std::vector<std::string> everybody(Account& account) {
    std::vector<std::string> all = people(account);
    if (std::ranges::find(all, account.name) == all.end()) all.push_back(account.name);
    Account::Kept began = account.all.shared()["rivalsBegan"];
    // The first call sets the day from which all rivals grow.
    if (began.isNull()) began = today();
    for (int number = 1; number <= crowd; ++number) {
        all.push_back(fmt::format("rival{}", number));
        Account& rival = account.all.of(all.back());
        // This has to come before `grow`, which reads the name and the resId set here.
        if (rival["name"].isNull()) invent(rival, number);
        // Skipping him also keeps the equipment that `dressUp` may have given him today.
        if (rival["grownOn"].toLong() == today()) continue;
        rival["grownOn"] = today();
        grow(rival, number, std::max(today() - began.toLong(), 0ll));
    }
    // Those with equal power keep the order in which they were added, players before rivals.
    std::ranges::stable_sort(all, std::greater(),
                             [&](const std::string& name) { return account.all.of(name)["attack"].toLong(); });
    return all;
}

void refuseTaken(Account& account, const std::string& name) {
    std::vector<std::string> all = people(account);
    // Until `everybody` has run for the first time the rivals have no names, so they are left out.
    for (int number = 1; number <= crowd && !account.all.shared()["rivalsBegan"].isNull(); ++number)
        all.push_back(fmt::format("rival{}", number));
    for (const std::string& one : all)
        if (one != account.name && account.all.of(one)["name"].toString() == name)
            throw Refused{0, "此名号已有人使用，请另取一个"};
}

void dressUp(Account& rival) {
    if (rival["lives"].toInt() == 0 || rival.list(BAG_TYPE::zhuangbei).size() > 0) return;
    // Remembered because new equipment may change the power; it is set again at the end, so that
    // looking at a rival does not move him in the rankings.
    const long long power = rival["attack"].toLong();
    // Level 30 gives suit 3 and quality 2.
    const int level = rival["level"].toInt(), suit = 1 + level / 12, quality = 1 + suit / 2;
    std::vector<Value> pieces, books[2];
    for (const Value& item : design("data_item_item").rows()) {
        const int slot = item["pos"].toInt();
        const bool isBook = item["type"].toInt() == int(ITEM_TYPE::wuxue) && (slot == 5 || slot == 6);
        if (item["Suit"].toInt() == suit) pieces.push_back(item);
        if (isBook && item["quality"].toInt() == quality) books[slot - 5].push_back(item);
    }
    if (level < 12) pieces.resize(pieces.size() / 2);  // more would make him too strong
    for (const Value& hero : rival.list(BAG_TYPE::xiake)) {
        if (hero["pos"].toInt() == 0) continue;
        const auto wear = [&](BAG_TYPE bag, const Value& item) {
            rival.give(prize(item["type"], item["id"], 1));
            // The last thing in the bag is taken to be the one just given.
            const Value all = rival.list(bag), thing = all[std::ptrdiff_t(all.size()) - 1];
            rival.change(bag, thing["_id"], {{"pos", hero["pos"]}, {"cid", hero["resId"]}, {"level", level / 3}});
            // `thing` was read before the change above, so the new level has to be put in for
            // `rateOf`.
            if (bag == BAG_TYPE::wuxue)
                rival.change(bag, thing["_id"], {{"baseRate", rateOf(thing.with({{"level", level / 3}}))}});
        };
        for (const Value& piece : pieces) wear(BAG_TYPE::zhuangbei, piece);
        // The hero's resId picks the book, so heroes with different ones can carry different
        // books.
        for (const auto& some : books)
            if (level >= 10 && !some.empty())
                wear(BAG_TYPE::wuxue, some[std::size_t(hero["resId"].toInt()) % some.size()]);
    }
    setPower(rival, power);
}

std::vector<std::string> rankedBy(Account& account, const std::function<long long(Account& one)>& points) {
    std::vector<std::string> all = everybody(account);
    // The sort may call `points` many times for one account, so it has to return the same value
    // each time.
    const auto his = [&](const std::string& name) { return points(account.all.of(name)); };
    std::erase_if(all, [&](const std::string& name) { return his(name) <= 0; });
    std::ranges::stable_sort(all, std::greater(), his);
    return all;
}

std::vector<std::string> thieves(Account& account) {
    std::vector<std::string> all = withoutPlayers(everybody(account), account);
    // `withoutPlayers` keeps the asking account, so it is removed here.
    std::erase(all, account.name);
    return all;
}

std::vector<std::string> withoutPlayers(std::vector<std::string> all, Account& account) {
    std::erase_if(
        all, [&](const std::string& name) { return name != account.name && !account.all.of(name)["lives"].toBool(); });
    return all;
}

Ranking::Ranking(Account& account, Name kept, long long season, const std::function<long long(Account& one)>& points)
    : shared_(account.all.shared()), kept_(kept), season_(season) {
    const Value closed = shared_[kept];
    // Once this season is closed, the stored rows are used and `points` is not called.
    if (closed["season"].toLong() == season) {
        for (const Value& row : closed["all"]) rows_.push_back({row[0].toString(), row[1].toLong()});
        return;
    }
    for (const std::string& name : rankedBy(account, points)) rows_.push_back({name, points(account.all.of(name))});
}

void Ranking::close() {
    std::vector<Value> all;
    for (const Row& row : rows_) all.push_back(Value::array({row.name, row.points}));
    shared_[kept_] = Value::object({{"season", season_}, {"all", all}});
}

std::vector<std::string> Ranking::names() const {
    std::vector<std::string> all;
    for (const Row& row : rows_) all.push_back(row.name);
    return all;
}

int Ranking::placeOf(const std::string& name) const {
    const auto row = std::ranges::find(rows_, name, &Row::name);
    return row == rows_.end() ? 0 : int(row - rows_.begin()) + 1;
}

long long Ranking::pointsOf(const std::string& name) const {
    const int place = placeOf(name);
    // With live rows 0 can only mean absence, since `rankedBy` drops everyone without points.
    return place ? rows_[std::size_t(place) - 1].points : 0;
}

std::vector<Value> teamOf(Account& account) {
    std::vector<Value> team;
    // Only heroes with a place belong to the team. The "pos" sent is their cell, or their place if
    // they have no cell.
    for (const Value& hero : account.list(BAG_TYPE::xiake))
        if (hero["pos"].toInt() > 0)
            team.push_back(Value::object({{"resId", hero["resId"]},
                                          {"cls", hero["cls"]},
                                          {"level", hero["level"]},
                                          {"star", hero["star"]},
                                          {"pos", hero["cell"].toInt(hero["pos"].toInt())}}));
    return team;
}

Value toldOf(Account& account) {
    return Value::object({{"acc", account.name},
                          {"roleId", account["id"]},
                          {"name", account["name"]},
                          {"level", account["level"]},
                          {"attack", account["attack"]},
                          {"faction", account["guildName"].toString()},
                          {"cards", teamOf(account)}});
}

Value verdict(const Account& account, bool there, const Value& cards) {
    enum { MayFight = 1, Changed, BagsFull };
    const std::vector<Value> full = account.fullForAny(cards);
    // A changed situation goes before full bags, so `BagsFull` is sent only if `there` holds.
    return Value::object({{"0", ""}, {"1", !there ? Changed : !full.empty() ? BagsFull : MayFight}, {"2", full}});
}

std::vector<Value> deal(Account& account, std::vector<Value> cards, long long time) {
    // With 5 cards and a time of 12, the card at index 2 moves to the front and is the one passed
    // to `bring`. `cards` must not be empty, and `time` must not be negative.
    std::ranges::rotate(cards, cards.begin() + time % (long long)cards.size());
    bring(account, cards[0]);
    return cards;
}

Value toldOf(const Fought& fight, Account& account, Account& rival, const Value& cards, const Value& gains) {
    return Value::object({{"0", ""},
                          {"1", Value::array({fight.won ? 1 : 2})},
                          {"2", Value::array({Value::parse(fight.record)})},
                          {"3", cards},
                          {"4", gains},
                          {"5", Value::object({{"attack1", account["attack"]},
                                               {"attack2", rival["attack"]},
                                               {"name1", account["name"]},
                                               {"name2", rival["name"]}})},
                          {"7", account["level"]},
                          {"8", account["exp"]}});
}

Account& rivalOf(Account& account, const Value& roleId) {
    // Going through `everybody` makes sure that the rivals exist and have grown today before the
    // ids are compared.
    for (const std::string& name : everybody(account))
        if (Account& one = account.all.of(name); one["id"].toString() == roleId.toString()) return one;
    throw Refused{nobodyThere};
}

const Keeps rivalsKeeps = {"grownOn", "rivalsBegan"};
