#pragma once
#include "engine/Files.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "tests/OwnFiles.h"

// Tests the rules of the stand-in servers by sending requests to them, without the client and without a network. Their
// clock stands still until the test moves it. Each feature has its own name for these tests, by which they can be
// selected: `using ArenaServers = ServerTest;`
class ServerTest : public OwnFiles {
protected:
    static constexpr double noon = 1'400'040'000;  // Wednesday, 2014-05-14, in the time zone of the tests.

    ServerTest() {
        setDesignFolder("assets");
        setMachineDate(noon);
    }
    ~ServerTest() override {
        setMachineDate(0);
        for (const std::string& line : takeDesignErrors()) ADD_FAILURE() << "a table has an error: " << line;
    }

    // Sends a request of `player`, such as ask("packet.use", {{"id", 4007}}), and returns the reply.
    Json ask(const std::string& request, const std::vector<Json::Entry>& values = {}) {
        return askAs(player, request, values);
    }
    Json askAs(const std::string& account, const std::string& request, const std::vector<Json::Entry>& values = {}) {
        return askAs(players.account(account), request, values);
    }
    // The reply can include a file of standin/replies/, but none with conditions in its name.
    static Json askAs(Account& account, const std::string& request, const std::vector<Json::Entry>& values = {}) {
        const std::string usualReply = Files::readFileAt("standin/replies/" + request + ".json").value_or("");
        return handleAsTransaction(account, request, Json::object(values), Json::parse(usualReply));
    }
    static bool isRefusal(const Json& reply) {
        return reply["errCode"].toInt() != 0 || !reply["err"].toString().empty();
    }
    static void later(double seconds) { setMachineDate(double(nowMs()) / 1000 + seconds); }

    // Gives `player` an item and returns its instance id.
    std::string addItem(BagKind bag, ItemKind kind, int id) { return addItemTo(player, bag, kind, id); }
    static std::string addItemTo(Account& account, BagKind bag, ItemKind kind, int id) {
        account.addRewards(itemRecord(kind, id, 1));
        const Json items = account.itemsIn(bag);
        return items[std::ptrdiff_t(items.listSize()) - 1]["_id"].toString();
    }
    // Returns what waits in the reward centre for this reason, the newest first.
    static std::vector<Json> waitingRewards(const Account& account, int reason) {
        std::vector<Json> rewards;
        for (const Json& reward : account["setAside"])
            if (reward["type"].toInt() == reason) rewards.push_back(reward);
        return rewards;
    }

    Accounts players{"standin/accounts"};
    Account& player = players.account("yunzhong");
};
