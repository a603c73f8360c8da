#include "tests/TestGame.h"

#include <iostream>

#include "data/Player.h"
#include "engine/Carefully.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "game/Core/Navigator.h"
#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/LineUp.h"

namespace {

Options alone(Options options, const std::string& data, std::optional<Standin>& servers) {
    options.offscreen = true;
    if (options.data.empty()) options.data = data;
    if (options.seed == 0) options.seed = 1;
    if (options.now == 0) options.now = TestGame::date;
    if (options.servers.empty()) options.servers = servers.emplace("standin", "assets", options.now).url();
    return options;
}

}  // namespace

TestGame::TestGame(Options options) : context_(alone(std::move(options), folder_, servers_)), pilot(folder_ / "shots") {
    app();
    pilot.teach("account", [this](Pilot&, std::string_view change) {
        const std::size_t gap = std::min(change.find(' '), change.size());
        account(std::string(change.substr(0, gap)), Value::parse(change.substr(gap)));
    });
}

TestGame::~TestGame() {
    EXPECT_FALSE(theLog().has("its line lacks that key"));
    for (const std::string& line : theLog().missing())
        EXPECT_TRUE(std::ranges::any_of(missed_, [&](const std::string& part) { return line.find(part) != line.npos; }))
            << line;
    for (const std::string& line : mistakesInDesign()) ADD_FAILURE() << "the servers read " << line;
    for (const std::string& line : mistakes().all())
        EXPECT_TRUE(std::ranges::any_of(missed_, [&](const std::string& part) {
            return !part.empty() && line.find(part) != line.npos;
        })) << line;
    if (!testing::Test::HasFailure() && !std::uncaught_exceptions()) return;
    for (const std::string& line : theLog().lines()) std::cout << "logged: " << line << '\n';
}

TestGame& TestGame::open(GAME_STATE state, const Value& arg) {
    if (player().id().empty()) {
        const Value reply = Value::parse(Files::readPath("standin/replies/usr.login.json").value_or(""));
        servers_.value().account([&](Account& account) {
            player().login(reply.with({{"1", reply["1"].with(account.record().entries())}}));
        });
    }
    navigator().changeState(state, arg);
    for (int i = 0; i < 3000 && (navigator().currentState() != state || stage().fading()); ++i) frames(1);
    EXPECT_EQ(navigator().currentState(), state) << "the screen did not open";
    return frames(1);
}

TestGame& TestGame::answer(const std::string& module, const std::string& action, const std::string& reply) {
    servers_.value().answer(module + "." + action, reply);
    missed_.push_back(
        fmt::format("{}/{} tells no money", module, action.substr(0, action.find('@'))));  // nor has it to
    return *this;
}

TestGame& TestGame::account(const std::string& key, const Value& value) {
    servers_.value().account([&](Account& account) {
        if (key == "attack") return setPower(account, value.toLong());
        if (key == "grow") return account.grow(value.toInt());
        account.named(key) = value;
    });
    return *this;
}

Value TestGame::account(const std::string& key) {
    Value value;
    servers_.value().account([&](Account& account) { value = account.named(key); });
    return value;
}

TestGame& TestGame::give(const Value& rewards) {
    servers_.value().account([&](Account& account) { account.give(rewards); });
    return *this;
}

TestGame& TestGame::fill(BAG_TYPE bag) {
    servers_.value().account([&](Account& account) {
        account.at("room", int(bag)) = account.room(bag).with({{"places", placesTaken(account.list(bag))}});
    });
    return *this;
}

TestGame& TestGame::rich() {
    servers_.value().account([](Account& account) {
        account.grow(66);
        account["gold"] = account["silver"] = 50'000'000;
        account["physVal"] = account["resisVal"] = 5000;
        account["allDungeons"] = 1;
        account["vip"] = 12;
    });
    return *this;
}

TestGame& TestGame::spoil(double share, Spoilt how) {
    return servers_.value().spoil(share, context_.options.seed, how), *this;
}

Value TestGame::sent(std::string_view module, std::string_view action) const {
    Value last;
    for (const Standin::Request& request : servers_.value().requests())
        if (request.m == module && request.a == action) last = request.values;
    return last;
}

int TestGame::timesSent(std::string_view module, std::string_view action) const {
    const auto all = servers_.value().requests();
    return int(
        std::ranges::count_if(all, [&](const auto& request) { return request.m == module && request.a == action; }));
}

TestGame& TestGame::misses(std::string_view part) {
    EXPECT_TRUE(part.empty() || theLog().has(part));  // "": whatever it may be
    missed_.emplace_back(part);
    return *this;
}

TestGame& TestGame::frames(int count) {
    for (int i = 0; i < count; ++i) app().frame();
    return *this;
}

TestGame& TestGame::answered() {
    constexpr int most = 20'000;
    frames(1);
    for (int i = 0; http().busy() && i < most; ++i) frames(1);
    return frames(1);
}

TestGame& TestGame::seconds(double time) {
    pilot.wait(time);
    return *this;
}
