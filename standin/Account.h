#pragma once
#include <concepts>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "data/ItemKind.h"
#include "data/Json.h"
#include "standin/ServerTime.h"
#include "standin/StoredName.h"

// Thrown where the servers turn a request down; the code is one of data_error_error.
struct RequestRefused {
    int code = -2;  // of the error table; 0: none, the player reads the text
    std::string text = "refused";
    std::vector<Json> fullBags = {};  // which is why; in place of code and text
};

class Accounts;

// What the servers know of one player. A feature keeps there what it likes, under names that it declares (see Name.h):
//     account["gold"]    account["level"]    account["signedIn"] = 3;    account.at("room", bag) = room;
// What he owns lies in the bags that the client lists, as it reads it: things with an `_id`, or counted items.
class Account {
public:
    Account(Accounts& accounts, std::string name, const Json& record);

    const std::string name;
    Accounts& accounts;  // the other players

    // Reads like the value that is kept, and keeps what is assigned to it.
    class StoredValue : public Json {
    public:
        StoredValue& operator=(const Json& value);
        StoredValue& operator=(const StoredValue& other) { return *this = Json(other); }
        StoredValue(StoredValue&&) = default;  // no copies, which would not hear of each other
        void append(const Json& element);      // to a list

    private:
        friend Account;
        StoredValue(Account& account, std::string name);
        Account* account_;
        std::string name_;
    };
    StoredValue operator[](StoredName key) { return {*this, std::string(key.text())}; }
    StoredValue storedValueFor(StoredName kind, const Json& which);  // one of many: "room7", "chat.anna"
    StoredValue storedValueByName(
        const std::string& storedName);  // as scripts tell it; throws std::invalid_argument for what no feature keeps
    Json record() const;
    void restore(const Json& record);

    // Money and everything else that is only a number. Refuses if there is too little.
    void pay(StoredName key, long long amount);
    std::map<std::string, long long> totalPaid;  // since the start, whatever has come meanwhile

    Json itemsIn(BagKind bag) const;
    Json findItem(BagKind bag, const Json& id) const;  // refuses what he does not have
    void changeItem(BagKind bag, const Json& id, const std::vector<Json::Entry>& entries);
    void removeItems(BagKind bag, const Json& ids);  // one or several

    // How many `places` a bag has, what the next ones `cost`, and how many `more` they are.
    Json capacityReply(BagKind bag) const;
    void extendBag(BagKind bag, int places, int priceIncrease = 0);  // by as many, and the next ones cost more
    // Which bags lack the places that these rewards take, as replies tell them; or those that any of them would take.
    std::vector<Json> fullBagsFor(const Json& rewards) const;
    std::vector<Json> fullBagsForAny(const Json& rewards) const;

    long long itemCount(int item) const;  // also of money
    long long itemCount(ItemKind kind, int id) const;
    void takeItems(int item, long long count);  // refuses if there are fewer

    // One or several, as replies tell them: {"t": 7, "id": 2, "n": 3000}, or {"type": 7, "id": 2, "num": 3000}. What
    // he has asked for is refused where bags are full, and names them; what comes by itself is for `addOrSetAside`.
    void addRewards(const Json& rewards);
    void addRewardsIgnoringCapacity(const Json& rewards);     // whatever room there is, for testers
    void addExperience(long long experience);                 // levels follow, and what they bring
    void raiseLevel(int level);                               // he and all who fight for him have come so far
    void trainHero(const Json& hero, int levels, int ranks);  // what these give him

    void setBadge(int badgeIndex, long long count);  // in the list that usr/playerInfo tells

    // What is kept for a day only: account.today("escort") = 1 is empty again after the player's midnight.
    StoredValue todaysValue(StoredName key);

    // What is kept for a season or a month only, which have numbers. The next one begins with nothing, [].
    StoredValue valueForPeriod(long long periodNumber, StoredName key, const std::string& id = "");

    // He has done something that tasks and carnivals may ask for: a `action` of data_missiondefine_missiondefine.
    // One request may have done it several times.
    void recordDeed(const std::string& deed, long long count);
    long long deedCount(const std::string& deed, long long firstDay = 0,
                        long long lastDay = 1'000'000) const;  // on these days
    long long todaysDeedCount(const std::string& deed) const;

private:
    void levelUpTo(int level);
    int neededSlots(const Json& rewards, BagKind bag) const;
    std::vector<Json> fullBagsAmong(const Json& rewards, int most) const;
    void setItems(BagKind bag, const std::vector<Json>& things);
    Json newItem(BagKind bag, int id);

    std::map<std::string, Json> record_;
};

// All players of the stand-in servers, each of whom begins as the file of his name says, or else as a newcomer.
class Accounts {
public:
    explicit Accounts(std::string folder) : folder_(std::move(folder)) {}

    Account& account(const std::string& name);         // "": the player who has come far
    Account& shared() { return account(sharedName); }  // what belongs to nobody: the world's chat, guilds, rankings

    Json saved() const;
    void load(const Json& saved);

private:
    static constexpr const char* sharedName = "*";
    Json initialRecord(const std::string& name) const;

    const std::string folder_;
    std::map<std::string, Account> accounts_;
};

std::vector<Json> splitIds(const Json& joined);  // "3,14,15", as lists travel
std::vector<Json> baseValuesFor(const Json& heroRow, int levelGains,
                                int rankGains);  // what a hero gets with so many more
std::pair<int, long long> levelAfterExperience(const Json& hero, long long exp,
                                               int maxLevel);  // with so much, and what is left
long long silverForRank(const Json& heroRow, int rank);
bool isOwnFigure(const Json& hero);  // the player himself, or herself
bool isAmong(const Json& list, const Json& number);
int maxEnergy(Account& account);                                      // that comes back by itself
Json itemRecord(const Json& kind, const Json& id, long long number);  // as replies tell it: {"t", "id", "n"}
Json itemRecord(const Json& item, long long number);                  // of data_item_item, which knows its kind
Json itemRecordFromRow(const Json& row, long long factor = 1);  // of wares and lots: its `typeText`, `item` and `num`

// How a feature answers a request: Value(Account& account, const Value& asked, const Value& told), or a function that
// takes only the first of these. `told` is what the files in `replies` answer, if they do. Most requests tell of full
// bags as `fullBagsReply` does; others bring a function of their own.
Json fullBagsReply(const Json& full);
class RequestHandler {
public:
    using Full = Json (*)(const Json& bags);
    template <class Function>
    RequestHandler(Function function, Full fullBagsDescriber = fullBagsReply)
        : describeFullBags(fullBagsDescriber),
          function_(
              [function](Account& account, [[maybe_unused]] const Json& asked, [[maybe_unused]] const Json& told) {
                  if constexpr (std::invocable<Function, Account&>)
                      return function(account);
                  else if constexpr (std::invocable<Function, Account&, const Json&>)
                      return function(account, asked);
                  else
                      return function(account, asked, told);
              }) {}
    Json operator()(Account& account, const Json& asked, const Json& told) const {
        return function_(account, asked, told);
    }
    const Full describeFullBags;

private:
    std::function<Json(Account&, const Json&, const Json&)> function_;
};

// The answers of a feature by request, "packet.use". They are known as soon as the feature's file names them, and
// nowhere else has to.
class HandlerRegistration {
public:
    HandlerRegistration(std::initializer_list<std::pair<const std::string, RequestHandler>> answers);
};
bool hasHandler(const std::string& request);
Json handleRequest(Account& account, const std::string& request, const Json& parameters, const Json& fileReply = {});

// Answers a request that a feature knows. One that is refused has changed nothing.
Json handleAsTransaction(Account& account, const std::string& request, const Json& parameters,
                         const Json& fileReply = {});
