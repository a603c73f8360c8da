#pragma once
#include <concepts>
#include <functional>
#include <limits>
#include <map>
#include <string>
#include <vector>

#include "data/ItemKind.h"
#include "data/Json.h"
#include "standin/ErrorCode.h"
#include "standin/ServerTime.h"
#include "standin/StoredName.h"

// Thrown when the servers refuse a request. Everything that the request has changed is then undone.
struct RequestRefused {
    // For requests that a correct client never sends.
    RequestRefused() = default;
    // The player reads the text of the error table. `explanation` is for developers.
    explicit RequestRefused(ErrorCode reason, std::string explanation = "refused")
        : code(int(reason)), text(std::move(explanation)) {}
    // The player reads this text.
    explicit RequestRefused(std::string playerText) : code(0), text(std::move(playerText)) {}
    // The player is asked to make space in these bags.
    explicit RequestRefused(std::vector<Json> bags) : fullBags(std::move(bags)) {}

    int code = int(ErrorCode::InvalidParameters);
    std::string text = "refused";
    std::vector<Json> fullBags;
};

class Accounts;
enum class Currency;

// What the servers know about one player. Features store their own values under registered names (see StoredName.h):
//     account["gold"]    account["level"]    account["signedIn"] = 3;    account.storedValueFor("room", bag) = room;
// The player's items lie in bags, in the format in which the client lists them: owned items have an `_id`, the others a
// count.
class Account {
public:
    Account(Accounts& accounts, std::string accountName, const Json& record);

    const std::string name;
    // All accounts of these servers, this one included.
    Accounts& accounts() { return accounts_; }
    const Accounts& accounts() const { return accounts_; }

    // A copy of a stored value. Assigning to it also changes the account.
    class StoredValue : public Json {
    public:
        StoredValue& operator=(const Json& value);
        StoredValue& operator=(const StoredValue& other) { return *this = Json(other); }
        // There are no copies: one of them would not notice when the other changes.
        StoredValue(StoredValue&&) = default;
        void append(const Json& element);
        StoredValue& operator+=(long long amount) { return *this = toLong() + amount; }
        StoredValue& operator-=(long long amount) { return *this = toLong() - amount; }

    private:
        friend Account;
        StoredValue(Account& account, std::string name);
        Account* account_;
        std::string name_;
    };
    // Read access returns constant values, so that the compiler rejects assignments that would have no effect.
    StoredValue operator[](StoredName key) { return {*this, std::string(key.text())}; }
    const Json operator[](StoredName key) const { return storedJson(std::string(key.text())); }
    // One of several values of a kind, such as "room7" or "chat.anna".
    StoredValue storedValueFor(StoredName kind, const Json& which);
    const Json storedValueFor(StoredName kind, const Json& which) const;
    // The value with a name that a script has written. Throws std::invalid_argument if no feature stores it.
    StoredValue storedValueByName(const std::string& storedName);
    Json record() const;
    void restore(const Json& record);

    // Takes money, or anything else that is only a number. Refuses the request if there is too little.
    void pay(StoredName key, long long amount);
    // What was paid since the start, by stored name. Income does not reduce it.
    std::map<std::string, long long> totalPaid;

    Json itemsIn(BagKind bag) const;
    // Refuses the request if the player does not have the item.
    Json findItem(BagKind bag, const Json& id) const;
    void changeItem(BagKind bag, const Json& id, const std::vector<Json::Entry>& entries);
    // Accepts one id or a list of them.
    void removeItems(BagKind bag, const Json& ids);

    // The reply has the number of `places`, the `cost` of the next extension, and how many places it brings (`more`).
    Json capacityReply(BagKind bag) const;
    // Adds `places`, and makes the next extension dearer.
    void extendBag(BagKind bag, int places, int priceIncrease = 0);
    // The bags that lack space for all of these rewards, or for any single one of them, in the format of replies.
    std::vector<Json> fullBagsFor(const Json& rewards) const;
    std::vector<Json> fullBagsForAny(const Json& rewards) const;

    // Also counts money.
    long long itemCount(int item) const;
    long long itemCount(ItemKind kind, int id) const;
    // Refuses the request if there are fewer.
    void takeItems(int item, long long count);

    // Adds one reward or a list of them, in the format of replies: {"t": 7, "id": 2, "n": 3000}. The keys "type" and
    // "num" are accepted as well. Refuses the request if bags are full. Rewards that the player has not asked for go to
    // `addOrSetAside` instead.
    void addRewards(const Json& rewards);
    // For scripts and tests.
    void addRewardsIgnoringCapacity(const Json& rewards);
    // Also raises the level, with everything that new levels bring.
    void addExperience(long long experience);
    // Raises the player and the heroes of the line-up to this level.
    void raiseLevel(int level);
    // Adds the values that a hero gains with so many levels and ranks.
    void trainHero(const Json& hero, int levels, int ranks);

    // `badgeIndex` counts in the list of the reply to usr/playerInfo.
    void setBadge(int badgeIndex, long long count);

    // A value that is empty again after the player's midnight: account.todaysValue("escorts") += 1.
    StoredValue todaysValue(StoredName key);
    const Json todaysValue(StoredName key) const;

    // A value that is [] again as soon as `periodNumber` changes, for seasons and months.
    StoredValue valueForPeriod(long long periodNumber, StoredName key, const std::string& id = "");
    const Json valueForPeriod(long long periodNumber, StoredName key, const std::string& id = "") const;

    // Counts something that tasks and carnivals may ask for. `deed` is a value of the column `deed` of
    // data_missiondefine_missiondefine.
    void recordDeed(const std::string& deed, long long count);
    // Both days are included.
    long long deedCount(const std::string& deed, long long firstDay = 0,
                        long long lastDay = std::numeric_limits<long long>::max()) const;
    long long todaysDeedCount(const std::string& deed) const;

private:
    Json storedJson(const std::string& storedName) const;
    void levelUpTo(int level);
    int neededSlots(const Json& rewards, BagKind bag) const;
    std::vector<Json> fullBagsAmong(const Json& rewards, int most) const;
    void setItems(BagKind bag, const std::vector<Json>& items);
    Json newItem(BagKind bag, int id);

    Accounts& accounts_;
    std::map<std::string, Json> record_;
};

// Whether a bag has stacks of equal items. In other bags each item has an id of its own.
bool hasItemStacks(BagKind bag);

// Whether the servers play this account themselves.
bool isNpc(const Account& account);

// All accounts of the stand-in servers. Each begins as the file with its name says, or else as newcomer.json does.
class Accounts {
public:
    explicit Accounts(std::string folder) : folder_(std::move(folder)) {}

    // An empty name stands for the account `yunzhong`, which is far advanced.
    Account& account(const std::string& name);
    const Account& account(const std::string& name) const;
    // Holds what no single player owns: the world chat, guilds and rankings.
    Account& shared() { return account(sharedName); }
    const Account& shared() const { return account(sharedName); }

    Json saved() const;
    void load(const Json& saved);

private:
    static constexpr const char* sharedName = "*";
    Json initialRecord(const std::string& name) const;

    const std::string folder_;
    std::map<std::string, Account> accounts_;
};

// The parameter `op` of requests that only ask what an improvement would bring.
constexpr int previewOperation = 1;
// Splits a list such as "3,14,15", the format in which requests send ids.
std::vector<Json> splitIds(const Json& joined);
// The values that a hero gains with so many levels and ranks.
std::vector<Json> baseValuesFor(const Json& heroRow, int levelGains, int rankGains);
// The level that a hero reaches with so much experience, and the experience that remains.
std::pair<int, long long> levelAfterExperience(const Json& hero, long long experience, int maxLevel);
long long silverForRank(const Json& heroRow, int rank);
// Whether the hero is the player's own figure.
bool isOwnFigure(const Json& hero);
bool isAmong(const Json& list, const Json& number);
// These read rewards in either format of `addRewards`.
ItemKind rewardKind(const Json& reward);
long long rewardCount(const Json& reward);
// The energy up to which the player recovers over time.
int maxEnergy(const Account& account);
// A reward as replies write it: {"t", "id", "n"}.
Json itemRecord(const Json& kind, const Json& id, long long number);
Json itemRecord(Currency currency, long long amount);
// `item` is the id of a row of data_item_item, which knows its kind.
Json itemRecord(const Json& item, long long number);
// Reads the columns `type`, `item` and `num`, which goods and possible rewards have.
Json itemRecordFromRow(const Json& row, long long factor = 1);

// The function with which a feature answers a request:
//     Json handler(Account& account, const Json& parameters, const Json& fileReply)
// It may leave out the last one or two parameters. `fileReply` is the reply of the files in `replies`, if there is one.
// If bags are full, the reply is written by `fullBagsReply` or by a function that the feature provides.
Json fullBagsReply(const Json& full);
class RequestHandler {
public:
    using Full = Json (*)(const Json& bags);
    template <class Function>
    RequestHandler(Function function, Full fullBagsDescriber = fullBagsReply)
        : describeFullBags(fullBagsDescriber),
          function_([function](Account& account, [[maybe_unused]] const Json& parameters,
                               [[maybe_unused]] const Json& fileReply) {
              if constexpr (std::invocable<Function, Account&>)
                  return function(account);
              else if constexpr (std::invocable<Function, Account&, const Json&>)
                  return function(account, parameters);
              else
                  return function(account, parameters, fileReply);
          }) {}
    Json operator()(Account& account, const Json& parameters, const Json& fileReply) const {
        return function_(account, parameters, fileReply);
    }
    const Full describeFullBags;

private:
    std::function<Json(Account&, const Json&, const Json&)> function_;
};

// Registers a feature's handlers by request, such as "packet.use". Each feature does so in its own file.
class HandlerRegistration {
public:
    HandlerRegistration(std::initializer_list<std::pair<const std::string, RequestHandler>> newHandlers);
};
bool hasHandler(const std::string& request);
Json handleRequest(Account& account, const std::string& request, const Json& parameters, const Json& fileReply = {});

// Answers a request for which there is a handler. A refused request changes nothing.
Json handleAsTransaction(Account& account, const std::string& request, const Json& parameters,
                         const Json& fileReply = {});
