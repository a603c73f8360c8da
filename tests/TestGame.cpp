#include "tests/TestGame.h"

#include <iostream>

#include "data/Player.h"
#include "engine/Files.h"
#include "engine/HandlerErrors.h"
#include "engine/HttpClient.h"
#include "engine/Log.h"
#include "engine/Scroller.h"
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

// Judges a node by its centre alone, so one that is cut in half still counts as visible while its
// centre is inside. Lying outside an ancestor matters only if that ancestor clips, or if it is the
// root, whose area is the screen.
bool isClipped(const Node& node) {
    for (const Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
        const Point center = ancestor->toLocal(node.sceneCenter());
        const Size size = ancestor->size();
        const bool isInside = center.x >= 0 && center.y >= 0 && center.x <= size.width && center.y <= size.height;
        if (!isInside && (ancestor->clipsChildren() || !ancestor->parent())) return true;
    }
    return false;
}

using Condition = std::function<bool(const Node&)>;

// Returns the node that is drawn last among those that fulfil the condition, or null.
const Node* topmostVisibleNode(const Node& node, const Condition& condition) {
    // A hidden node hides its whole subtree, so its children are not searched.
    if (!node.isVisible() || node.opacity255() <= 0) return nullptr;
    const auto& children = node.children();
    // Relies on children being sorted by zOrder. Those below 0 are drawn behind their parent, so
    // for the orders -1, 0 and 2 the search visits 2, 0, the parent and then -1, the reverse of
    // drawing.
    const auto firstInFront = std::ranges::find_if(children, [](const auto& child) { return child->zOrder() >= 0; });
    for (auto child = children.end(); child != firstInFront;)
        if (const Node* found = topmostVisibleNode(**--child, condition)) return found;
    if (condition(node) && !isClipped(node)) return &node;
    for (auto child = firstInFront; child != children.begin();)
        if (const Node* found = topmostVisibleNode(**--child, condition)) return found;
    return nullptr;
}

// Looks in the smallest part of the screen that contains both nodes, but never in another row of a list.
const Node* visibleNodeBeside(const Node& neighbour, const Condition& condition) {
    const auto isListContent = [](const Node& node) {
        const auto* list = dynamic_cast<const Scroller*>(node.parent());
        return list && &list->content() == &node;
    };
    // Starts with the neighbour itself and widens the search by one parent at a time. It stops
    // before the content of a list, since from there the nodes of all rows would be found.
    for (const Node* part = &neighbour; part && !isListContent(*part); part = part->parent())
        if (const Node* found = topmostVisibleNode(*part, condition)) return found;
    return nullptr;
}

}  // namespace

// Goes depth first: a node comes before its children, and the whole subtree of one child before
// the next child. Drawing order plays no part.
Node* findNode(Node& root, std::string_view name) {
    if (root.name() == name) return &root;
    for (const auto& child : root.children())
        if (Node* found = findNode(*child, name)) return found;
    return nullptr;
}

TestGame::TestGame(LaunchOptions options)
    : context_(alone(std::move(options), folder_, servers_)), pilot(folder_ / "shots") {
    app();
    pilot.addCommand("account", [this](Pilot&, std::string_view change) {
        // Without a space, find returns npos, which substr would reject with an exception. The
        // limit turns it into the size, so the value is then empty.
        const std::size_t gap = std::min(change.find(' '), change.size());
        account(std::string(change.substr(0, gap)), Json::parse(change.substr(gap)));
    });
}

TestGame::~TestGame() {
    EXPECT_FALSE(theLog().recentLinesContain("has no key"));
    // An empty part is found in every line, so misses("") lets all defects pass here.
    for (const std::string& line : theLog().defectMessages())
        EXPECT_TRUE(std::ranges::any_of(missed_, [&](const std::string& part) { return line.find(part) != line.npos; }))
            << line;
    for (const std::string& line : takeDesignErrors())
        ADD_FAILURE() << "the servers read a table with an error: " << line;
    for (const std::string& line : handlerErrors().distinctMessages())
        EXPECT_TRUE(std::ranges::any_of(missed_, [&](const std::string& part) {
            // Empty parts are left out, or permitting any defect would also permit every
            // exception.
            return !part.empty() && line.find(part) != line.npos;
        })) << line;
    // This comes after the checks above, so that their failures print the log too. While an
    // exception unwinds the test, no failure may be recorded yet, hence the second condition.
    if (!testing::Test::HasFailure() && !std::uncaught_exceptions()) return;
    for (const std::string& line : theLog().recentLines()) std::cout << "logged: " << line << '\n';
}

TestGame& TestGame::open(ScreenId state, const Json& arg) {
    if (player().id().empty()) {
        const Json reply = Json::parse(Files::readFileAt("standin/replies/usr.login.json").value_or(""));
        servers_.value().withAccount([&](Account& account) {
            // The values of the account replace those of the same name in the recorded login
            // reply. This happens only while the player has no id, so a later `open` does not copy
            // the account again.
            player().clearModelsAndLoadRole(reply.with({{"1", reply["1"].with(account.record().entries())}}));
        });
    }
    navigator().goToScreen(state, arg);
    // Also waits for the fade to end. After 3000 frames it gives up, and the check below reports
    // the failure.
    for (int i = 0; i < 3000 && (navigator().currentScreenId() != state || scenes().isFading()); ++i) frames(1);
    EXPECT_EQ(navigator().currentScreenId(), state) << "the screen did not open";
    return frames(1);
}

TestGame& TestGame::answer(const std::string& module, const std::string& action, const std::string& reply) {
    servers_.value().setReply(module + "." + action, reply);
    // The log names the action without its condition: for "list@t=1" the permitted text is
    // "packet/list: the reply has no money". It stays permitted after the usual reply is restored.
    missed_.push_back(
        fmt::format("{}/{}: the reply has no money", module,
                    action.substr(0, action.find('@'))));  // Replies written by a test need not contain the money.
    return *this;
}

TestGame& TestGame::account(const std::string& key, const Json& value) {
    servers_.value().withAccount([&](Account& account) {
        // These two keys are commands and return early, so nothing is stored under their names.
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

Json TestGame::storedItem(BagKind bag, const std::string& instanceId) {
    Json found;
    servers_.value().withAccount([&](Account& account) {
        for (const Json& item : account.itemsIn(bag))
            if (item["_id"].toString() == instanceId) found = item;
    });
    return found;
}

TestGame& TestGame::changeStoredItem(BagKind bag, const std::string& instanceId,
                                     const std::vector<Json::Entry>& values) {
    servers_.value().withAccount([&](Account& account) { account.changeItem(bag, instanceId, values); });
    return *this;
}

TestGame& TestGame::give(const Json& rewards) {
    servers_.value().withAccount([&](Account& account) { account.addRewards(rewards); });
    return *this;
}

TestGame& TestGame::fill(BagKind bag) {
    servers_.value().withAccount([&](Account& account) {
        // With 12 slots in use, for example, the stored places become 12, so the bag is exactly
        // full.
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
    // The seed is that of the game, which `alone` has made nonzero, so runs with the same options
    // use the same one.
    return servers_.value().damageReplies(share, context_.options.randomSeed, how), *this;
}

Json TestGame::sent(std::string_view module, std::string_view action) const {
    Json last;
    for (const StandinServers::Request& request : servers_.value().receivedRequests())
        if (request.module == module && request.action == action) last = request.values;
    return last;
}

// Counts from the start of the game, so a test that presses twice has to expect the requests of
// both presses.
int TestGame::timesSent(std::string_view module, std::string_view action) const {
    const auto all = servers_.value().receivedRequests();
    return int(std::ranges::count_if(
        all, [&](const auto& request) { return request.module == module && request.action == action; }));
}

testing::AssertionResult TestGame::reads(std::string_view name, std::string_view text, std::string_view beside) const {
    const Condition hasName = [&](const Node& one) { return one.name() == name; };
    const Node* node = nullptr;
    if (beside.empty())
        node = topmostVisibleNode(*scenes().topScene(), hasName);
    else
        topmostVisibleNode(*scenes().topScene(), [&](const Node& one) {
            return one.displayedText() == beside && (node = visibleNodeBeside(one, hasName));
        });
    const std::string where = beside.empty() ? "" : fmt::format(" beside “{}”", beside);
    const std::string displayed = node ? node->displayedText() : "";
    // The node must exist: without that check, a missing node would pass for one that displays an
    // empty text.
    if (node && displayed == text) return testing::AssertionSuccess() << name << where << " reads “" << text << "”";
    return testing::AssertionFailure() << (node ? fmt::format("{}{} reads “{}”", name, where, displayed)
                                                : fmt::format("no visible node{} is named {}", where, name))
                                       << " instead of “" << text << "”. On the screen: " << pilot.screenDescription();
}

Node& TestGame::firstNode(std::string_view name) const {
    if (Node* found = findNode(*scenes().topScene(), name)) return *found;
    throw Pilot::Failure(fmt::format("no node is named {}. On the screen: {}", name, pilot.screenDescription()));
}

TestGame& TestGame::misses(std::string_view part) {
    // The message must already be in the log when this is called, so the call belongs after the
    // step that causes it.
    EXPECT_TRUE(part.empty() || theLog().recentLinesContain(part));  // An empty part expects any message.
    missed_.emplace_back(part);
    return *this;
}

TestGame& TestGame::frames(int count) {
    for (int i = 0; i < count; ++i) app().runFrame();
    return *this;
}

TestGame& TestGame::answered() {
    // One quiet frame is not enough, because a reply may lead to another request a few frames
    // later, which sets the count back to 0. With nothing pending, this runs 5 frames. Reaching
    // the limit is not reported.
    constexpr int maxFrames = 20'000, quietFramesAtEnd = 5;
    for (int i = 0, quietFrames = 0; i < maxFrames && quietFrames < quietFramesAtEnd; ++i) {
        frames(1);
        quietFrames = httpClient().hasPendingRequests() ? 0 : quietFrames + 1;
    }
    return *this;
}

TestGame& TestGame::seconds(double time) {
    pilot.wait(time);
    return *this;
}
