#pragma once
#include <concepts>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "data/Kinds.h"
#include "data/Value.h"
#include "standin/Name.h"
#include "standin/ServerTime.h"

// Thrown where the servers turn a request down; the code is one of data_error_error.
struct Refused {
    int code = -2;  // of the error table; 0: none, the player reads the text
    std::string text = "refused";
    std::vector<Value> fullBags = {};  // which is why; in place of code and text
};

class Accounts;

// What the servers know of one player. A feature keeps there what it likes, under names that it declares (see Name.h):
//     account["gold"]    account["level"]    account["signedIn"] = 3;    account.at("room", bag) = room;
// What he owns lies in the bags that the client lists, as it reads it: things with an `_id`, or counted items.
class Account {
public:
    Account(Accounts& all, std::string name, const Value& record);

    const std::string name;
    Accounts& all;  // the other players

    // Reads like the value that is kept, and keeps what is assigned to it.
    class Kept : public Value {
    public:
        Kept& operator=(const Value& value);
        Kept& operator=(const Kept& other) { return *this = Value(other); }
        Kept(Kept&&) = default;      // no copies, which would not hear of each other
        void add(const Value& one);  // to a list

    private:
        friend Account;
        Kept(Account& account, std::string name);
        Account* account_;
        std::string name_;
    };
    Kept operator[](Name key) { return {*this, std::string(key.text())}; }
    Kept at(Name kind, const Value& which);  // one of many: "room7", "chat.anna"
    Kept named(const std::string& key);  // as scripts tell it; throws std::invalid_argument for what no feature keeps
    Value record() const;
    void restore(const Value& record);

    // Money and everything else that is only a number. Refuses if there is too little.
    void spend(Name key, long long amount);
    std::map<std::string, long long> spent;  // since the start, whatever has come meanwhile

    Value list(BAG_TYPE bag) const;
    Value find(BAG_TYPE bag, const Value& id) const;  // refuses what he does not have
    void change(BAG_TYPE bag, const Value& id, const std::vector<Value::Entry>& entries);
    void remove(BAG_TYPE bag, const Value& ids);  // one or several

    // How many `places` a bag has, what the next ones `cost`, and how many `more` they are.
    Value room(BAG_TYPE bag) const;
    void enlarge(BAG_TYPE bag, int places, int dearer = 0);  // by as many, and the next ones cost more
    // Which bags lack the places that these rewards take, as replies tell them; or those that any of them would take.
    std::vector<Value> fullFor(const Value& rewards) const;
    std::vector<Value> fullForAny(const Value& rewards) const;

    long long count(int item) const;  // also of money
    long long count(ITEM_TYPE kind, int id) const;
    void take(int item, long long number);  // refuses if there are fewer

    // One or several, as replies tell them: {"t": 7, "id": 2, "n": 3000}, or {"type": 7, "id": 2, "num": 3000}. What
    // he has asked for is refused where bags are full, and names them; what comes by itself is for `bring`.
    void give(const Value& rewards);
    void put(const Value& rewards);                               // whatever room there is, for testers
    void learn(long long exp);                                    // levels follow, and what they bring
    void grow(int level);                                         // he and all who fight for him have come so far
    void strengthen(const Value& hero, int levels, int classes);  // what these give him

    void setBadge(int place, long long count);  // in the list that usr/playerInfo tells

    // What is kept for a day only: account.today("escort") = 1 is empty again after the player's midnight.
    Kept today(Name key);

    // What is kept for a season or a month only, which have numbers. The next one begins with nothing, [].
    Kept during(long long time, Name what, const std::string& which = "");

    // He has done something that tasks and carnivals may ask for: a `deed` of data_missiondefine_missiondefine.
    // One request may have done it several times.
    void did(const std::string& deed, long long times);
    long long done(const std::string& deed, long long from = 0, long long to = 1'000'000) const;  // on these days
    long long doneToday(const std::string& deed) const;

private:
    void rise(int level);
    int placesFor(const Value& rewards, BAG_TYPE bag) const;
    std::vector<Value> lacking(const Value& rewards, int most) const;
    void set(BAG_TYPE bag, const std::vector<Value>& things);
    Value made(BAG_TYPE bag, int id);

    std::map<std::string, Value> record_;
};

// All players of the stand-in servers, each of whom begins as the file of his name says, or else as a newcomer.
class Accounts {
public:
    explicit Accounts(std::string folder) : folder_(std::move(folder)) {}

    Account& of(const std::string& name);     // "": the player who has come far
    Account& shared() { return of(nobody); }  // what belongs to nobody: the world's chat, guilds, rankings

    Value saved() const;
    void load(const Value& saved);

private:
    static constexpr const char* nobody = "*";
    Value start(const std::string& name) const;

    const std::string folder_;
    std::map<std::string, Account> accounts_;
};

std::vector<Value> split(const Value& joined);                                  // "3,14,15", as lists travel
std::vector<Value> gainsOf(const Value& card, int levels, int classes);         // what a hero gets with so many more
std::pair<int, long long> levelOf(const Value& hero, long long exp, int most);  // with so much, and what is left
long long silverForClass(const Value& card, int cls);
bool isOwnFigure(const Value& hero);  // the player himself, or herself
bool isAmong(const Value& list, const Value& number);
int mostEnergy(Account& account);                                   // that comes back by itself
Value prize(const Value& kind, const Value& id, long long number);  // as replies tell it: {"t", "id", "n"}
Value prize(const Value& item, long long number);                   // of data_item_item, which knows its kind
Value prizeIn(const Value& row, long long times = 1);               // of wares and lots: its `type`, `item` and `num`

// How a feature answers a request: Value(Account& account, const Value& asked, const Value& told), or a function that
// takes only the first of these. `told` is what the files in `replies` answer, if they do. Most requests tell of full
// bags as `inCheckBag` does; others bring a function of their own.
Value inCheckBag(const Value& full);
class Handler {
public:
    using Full = Value (*)(const Value& bags);
    template <class Function>
    Handler(Function answer, Full toldFull = inCheckBag)
        : full(toldFull),
          answer_([answer](Account& account, [[maybe_unused]] const Value& asked, [[maybe_unused]] const Value& told) {
              if constexpr (std::invocable<Function, Account&>)
                  return answer(account);
              else if constexpr (std::invocable<Function, Account&, const Value&>)
                  return answer(account, asked);
              else
                  return answer(account, asked, told);
          }) {}
    Value operator()(Account& account, const Value& asked, const Value& told) const {
        return answer_(account, asked, told);
    }
    const Full full;

private:
    std::function<Value(Account&, const Value&, const Value&)> answer_;
};

// The answers of a feature by request, "packet.use". They are known as soon as the feature's file names them, and
// nowhere else has to.
class Answers {
public:
    Answers(std::initializer_list<std::pair<const std::string, Handler>> answers);
};
bool isAnswered(const std::string& request);
Value answerOf(Account& account, const std::string& request, const Value& asked, const Value& told = {});

// Answers a request that a feature knows. One that is refused has changed nothing.
Value carryOut(Account& account, const std::string& request, const Value& asked, const Value& told = {});
