#include "tests/TestGame.h"

#include <iostream>

#include "data/Player.h"
#include "engine/Files.h"
#include "engine/HandlerErrors.h"
#include "engine/HttpClient.h"
#include "engine/Log.h"
#include "game/Core/Navigator.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/Equipment.h"
#include "standin/LineUp.h"

namespace {

LaunchOptions alone(LaunchOptions options, const std::string& data, std::optional<StandinServers>& servers) {
    options.isOffscreen = true;
    if (options.dataFolder.empty()) options.dataFolder = data;
    if (options.randomSeed == 0) options.randomSeed = 1;
    if (options.startUnixSecondsOverride == 0) options.startUnixSecondsOverride = TestGame::date;
    if (options.serverUrlOverride.empty())
        options.serverUrlOverride = servers.emplace("standin", "assets", options.startUnixSecondsOverride).url();
    return options;
}

bool isClipped(const Node& node) {
    for (const Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
        const Point center = ancestor->toLocal(node.sceneCenter());
        const Size size = ancestor->size();
        const bool isInside = center.x >= 0 && center.y >= 0 && center.x <= size.width && center.y <= size.height;
        if (!isInside && (ancestor->clipsChildren() || !ancestor->parent())) return true;
    }
    return false;
}

// Returns the one that is drawn last, or null.
const Node* topmostVisibleNode(const Node& node, std::string_view name) {
    if (!node.isVisible() || node.opacity255() <= 0) return nullptr;
    const auto& children = node.children();
    const auto firstInFront = std::ranges::find_if(children, [](const auto& child) { return child->zOrder() >= 0; });
    for (auto child = children.end(); child != firstInFront;)
        if (const Node* found = topmostVisibleNode(**--child, name)) return found;
    if (node.name() == name && !isClipped(node)) return &node;
    for (auto child = firstInFront; child != children.begin();)
        if (const Node* found = topmostVisibleNode(**--child, name)) return found;
    return nullptr;
}

}  // namespace

TestGame::TestGame(LaunchOptions options)
    : context_(alone(std::move(options), folder_, servers_)), pilot(folder_ / "shots") {
    app();
    pilot.addCommand("account", [this](Pilot&, std::string_view change) {
        const std::size_t gap = std::min(change.find(' '), change.size());
        account(std::string(change.substr(0, gap)), Json::parse(change.substr(gap)));
    });
}

TestGame::~TestGame() {
    EXPECT_FALSE(theLog().recentLinesContain("its line lacks that key"));
    for (const std::string& line : theLog().defectMessages())
        EXPECT_TRUE(std::ranges::any_of(missed_, [&](const std::string& part) { return line.find(part) != line.npos; }))
            << line;
    for (const std::string& line : takeDesignErrors())
        ADD_FAILURE() << "the servers read a table with an error: " << line;
    for (const std::string& line : handlerErrors().distinctMessages())
        EXPECT_TRUE(std::ranges::any_of(missed_, [&](const std::string& part) {
            return !part.empty() && line.find(part) != line.npos;
        })) << line;
    if (!testing::Test::HasFailure() && !std::uncaught_exceptions()) return;
    for (const std::string& line : theLog().recentLines()) std::cout << "logged: " << line << '\n';
}

TestGame& TestGame::open(ScreenId state, const Json& arg) {
    if (player().id().empty()) {
        const Json reply = Json::parse(Files::readFileAt("standin/replies/usr.login.json").value_or(""));
        servers_.value().withAccount([&](Account& account) {
            player().clearModelsAndLoadRole(reply.with({{"1", reply["1"].with(account.record().entries())}}));
        });
    }
    navigator().goToScreen(state, arg);
    for (int i = 0; i < 3000 && (navigator().currentScreenId() != state || scenes().isFading()); ++i) frames(1);
    EXPECT_EQ(navigator().currentScreenId(), state) << "the screen did not open";
    return frames(1);
}

TestGame& TestGame::answer(const std::string& module, const std::string& action, const std::string& reply) {
    servers_.value().setReply(module + "." + action, reply);
    missed_.push_back(
        fmt::format("{}/{}: the reply has no money", module,
                    action.substr(0, action.find('@'))));  // Replies written by a test need not contain the money.
    return *this;
}

TestGame& TestGame::account(const std::string& key, const Json& value) {
    servers_.value().withAccount([&](Account& account) {
        if (key == "attack") return scaleLineUpToPower(account, value.toLong());
        if (key == "grow") return account.raiseLevel(value.toInt());
        account.storedValueByName(key) = value;
    });
    return *this;
}

Json TestGame::account(const std::string& key) {
    Json value;
    servers_.value().withAccount([&](Account& account) { value = account.storedValueByName(key); });
    return value;
}

TestGame& TestGame::give(const Json& rewards) {
    servers_.value().withAccount([&](Account& account) { account.addRewards(rewards); });
    return *this;
}

TestGame& TestGame::fill(BagKind bag) {
    servers_.value().withAccount([&](Account& account) {
        account.storedValueFor("room", int(bag)) =
            account.capacityReply(bag).with({{"places", usedSlots(account.itemsIn(bag))}});
    });
    return *this;
}

TestGame& TestGame::rich() {
    servers_.value().withAccount([](Account& account) {
        account.raiseLevel(66);
        account["gold"] = account["silver"] = 50'000'000;
        account["physVal"] = account["resisVal"] = 5000;
        account["allDungeons"] = 1;
        account["vip"] = 12;
    });
    return *this;
}

TestGame& TestGame::spoil(double share, ReplyDamage how) {
    return servers_.value().damageReplies(share, context_.options.randomSeed, how), *this;
}

Json TestGame::sent(std::string_view module, std::string_view action) const {
    Json last;
    for (const StandinServers::Request& request : servers_.value().receivedRequests())
        if (request.module == module && request.action == action) last = request.values;
    return last;
}

int TestGame::timesSent(std::string_view module, std::string_view action) const {
    const auto all = servers_.value().receivedRequests();
    return int(std::ranges::count_if(
        all, [&](const auto& request) { return request.module == module && request.action == action; }));
}

testing::AssertionResult TestGame::reads(std::string_view name, std::string_view text) const {
    const Scene* scene = scenes().topScene();
    const Node* node = scene ? topmostVisibleNode(*scene, name) : nullptr;
    const std::string displayed = node ? node->displayedText() : "";
    if (node && displayed == text) return testing::AssertionSuccess() << name << " reads “" << text << "”";
    return testing::AssertionFailure() << (node ? fmt::format("{} reads “{}”", name, displayed)
                                                : fmt::format("no visible node is named {}", name))
                                       << " instead of “" << text << "”. On the screen: " << pilot.screenDescription();
}

TestGame& TestGame::misses(std::string_view part) {
    EXPECT_TRUE(part.empty() || theLog().recentLinesContain(part));  // An empty part expects any message.
    missed_.emplace_back(part);
    return *this;
}

TestGame& TestGame::frames(int count) {
    for (int i = 0; i < count; ++i) app().runFrame();
    return *this;
}

TestGame& TestGame::answered() {
    constexpr int most = 20'000;
    frames(1);
    for (int i = 0; httpClient().hasPendingRequests() && i < most; ++i) frames(1);
    return frames(1);
}

TestGame& TestGame::seconds(double time) {
    pilot.wait(time);
    return *this;
}
