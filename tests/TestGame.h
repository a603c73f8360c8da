#pragma once
#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>

#include "data/Activities.h"
#include "data/Destination.h"
#include "data/ItemKind.h"
#include "data/Json.h"
#include "engine/App.h"
#include "engine/Context.h"
#include "engine/Pilot.h"
#include "engine/SceneManager.h"
#include "standin/StandinServers.h"
#include "tests/TemporaryFolder.h"

inline void PrintTo(Point p, std::ostream* out) {
    *out << '(' << p.x << ", " << p.y << ')';
}
inline void PrintTo(Size s, std::ostream* out) {
    *out << s.width << " x " << s.height;
}

// Returns the first node of this name in the tree below `root`, `root` included, or null. The node may be hidden.
Node* findNode(Node& root, std::string_view name);
// Does the same for the first node of a type, as in findNode<ListView>(scene).
template <class N>
N* findNode(Node& root) {
    if (N* found = dynamic_cast<N*>(&root)) return found;
    for (const auto& child : root.children())
        if (N* found = findNode<N>(*child)) return found;
    return nullptr;
}

// Runs the program for one test, with stand-in servers. It has no window and no sound, an empty data folder, a fixed
// date and a fixed random seed. Time passes only while frames run, and each frame gives the servers time to reply. A
// command that cannot be carried out ends the test with a description of the screen, and a failed test prints the log.
class TestGame {
public:
    static constexpr double date = 1'400'000'000;  // 2014-05-13 16:53:20 UTC

    explicit TestGame(LaunchOptions options = {});
    ~TestGame();

    // Shows a new scene and removes all others.
    template <class S, class... A>
    S& show(A&&... args) {
        auto scene = std::make_unique<S>(std::forward<A>(args)...);
        S& shown = *scene;
        scenes().replaceAll(std::move(scene), 0);
        frames(1);
        return shown;
    }

    // Opens a screen. If nobody has logged in yet, the stand-in account `yunzhong` does.
    TestGame& open(ScreenId state, const Json& arg = {});
    // Opens a page of the activity hub and waits until its data has arrived.
    TestGame& open(HubPageId page) { return open(ScreenId::ActivityHubScreen, int(page)).answered().seconds(0.5); }
    // Does the same on a day on which no other activity runs.
    TestGame& openOnlyActivity(HubPageId activity) {
        return answer("activity", "status", fmt::format(R"({{"{}": 1}})", int(activity))).open(activity);
    }

    // Replaces the stand-in servers' reply to a request, as in answer("packet", "sell", R"({"1": 300})"). An empty
    // reply restores the usual one.
    TestGame& answer(const std::string& module, const std::string& action, const std::string& reply);
    // Changes or reads what the servers store for the player, as in account("gold", 5). See standin/Account.h. The key
    // "attack" scales the line-up to a power, and "grow" raises the player to a level.
    TestGame& account(const std::string& key, const Json& value);
    Json account(const std::string& key);
    // Returns one of the player's items as the servers store it, or null if it is gone:
    // storedItem(BagKind::Hero, "hero7")["level"].
    Json storedItem(BagKind bag, const std::string& instanceId);
    TestGame& changeStoredItem(BagKind bag, const std::string& instanceId, const std::vector<Json::Entry>& values);
    // Adds one reward to the account, such as {"t": 7, "id": 4007, "n": 5}, or a list of them.
    TestGame& give(const Json& rewards);
    // Reduces the capacity of the bag to the slots that are in use.
    TestGame& fill(BagKind bag);
    // Gives the player a level and money that are high enough for every screen.
    TestGame& rich();
    // Damages this share of all replies.
    TestGame& spoil(double share, ReplyDamage how = ReplyDamage::Parts);
    // Returns the values of the latest request of this kind, or null if there was none.
    Json sent(std::string_view module, std::string_view action) const;
    int timesSent(std::string_view module, std::string_view action) const;

    // Expects a message with this text in the log. All other reported defects, such as missing names, and all
    // exceptions in handlers fail the test. An empty text permits any defect, but no exception.
    TestGame& misses(std::string_view part);

    TestGame& frames(int count);
    TestGame& seconds(double time);
    // Runs the game until all requests are answered, including those that follow a reply some frames later.
    TestGame& answered();

    TestGame& tap(std::string_view what, std::string_view beside = {}) { return pilot.tap(what, beside), *this; }
    // Taps, and waits until the servers have answered and the result is shown.
    TestGame& tapAndWait(std::string_view what, std::string_view beside = {}) {
        return tap(what, beside).answered().seconds(0.5);
    }
    TestGame& type(const std::string& text) { return pilot.typeText(text), *this; }
    TestGame& drag(Point from, Point to) { return pilot.drag(from, to), *this; }
    TestGame& gone(std::string_view what) { return pilot.expectGone(what), *this; }
    TestGame& back() { return pilot.pressBack(), *this; }
    TestGame& shot(const std::string& file) { return pilot.settleAndSaveScreenshot(file), *this; }
    // Returns whether a visible node has this name or contains this text. Even a node below a popup counts, and "7" is
    // found in "17", so values should be checked with `reads`.
    bool sees(std::string_view what) const { return pilot.isVisible(what); }
    // Succeeds if the topmost visible node of this name displays exactly this text. Each row of a list has a node of
    // this name; `beside` selects the row by another text in it, which must be complete:
    // reads("curNumLabel", "7", "劈柴刀碎片").
    testing::AssertionResult reads(std::string_view name, std::string_view text, std::string_view beside = {}) const;
    // Returns the first node of this name on the screen, even if it is hidden or covered. Ends the test if there is
    // none.
    template <class N = Node>
    N& node(std::string_view name) const {
        return dynamic_cast<N&>(firstNode(name));
    }

    // Returns the path of a picture that `shot` has saved.
    std::string shots(const std::string& file) const { return folder_ / "shots/" + file + ".png"; }

private:
    Node& firstNode(std::string_view name) const;

    TemporaryFolder folder_;
    std::optional<StandinServers> servers_;
    Context context_;
    std::vector<std::string> missed_;

public:
    Pilot pilot;
};
