#pragma once
#include <algorithm>
#include <filesystem>
#include <optional>

#include "data/Player.h"
#include "engine/Settings.h"
#include "game/Core/Navigator.h"
#include "standin/StandinServers.h"
#include "start/Start.h"
#include "start/UpdateSignature.h"
#include "tests/TestGame.h"

// Starts the program as a player does, with its own stand-in servers. The data folder is kept from one launch to the
// next.
class StartTest : public testing::Test {
protected:
    static constexpr const char *version = "version.php@ac=dwurl", *newcomer = "新来的人", *veteran = "yunzhong";

    StartTest() {
        std::filesystem::copy("standin/replies", own / "replies");
        std::filesystem::copy("standin/accounts", own / "accounts");
        // Has to follow the copy: the folder already brings a reply of this name, and copying onto
        // an existing file would fail.
        own.put("replies/usr.login@new=1&name=.json", R"({"0": "", "3": 1})");  // Newcomers skip the opening story.
    }

    TestGame& launch() {
        game.reset();
        game.emplace(LaunchOptions{.dataFolder = data, .serverUrlOverride = servers.url()});
        replaceUpdateKeyForTests(updateKey);
        startGame();
        return *game;
    }
    void forgetSettings() {
        for (const char* file : {"settings.json", "settings.json.before"}) std::filesystem::remove(data / file);
    }
    void until(std::string_view what) {
        game->pilot.waitUntilVisible(what, 4);
        game->seconds(0.2);  // Popups need this time to open.
    }
    void writeAccount(const char* name) {
        game->tap("loginBtn").tap("nameField");
        // Nine backspaces clear a remembered name of up to nine characters, such as the eight of
        // yunzhong.
        for (int i = 0; i < 9; ++i) scenes().dispatchKey(Key::Backspace);
        game->type(name).tap("passwordField").type("123").tap("confirmBtn");
    }
    void signIn(const char* name) {
        until("btn_know");
        game->tap("btn_know");
        writeAccount(name);
        until("enterGameBtn");
        // Stops after 200 frames without a failure, unlike untilState(), so a test has to check
        // the account itself.
        for (int i = 0; i < 200 && settings()["accid"].isNull(); ++i) game->frames(1);  // The account is being checked.
    }
    void untilState(ScreenId state) {
        for (int i = 0; i < 200 && navigator().currentScreenId() != state; ++i) game->frames(1);
        EXPECT_EQ(navigator().currentScreenId(), state);
    }
    int count(const std::string& path, const std::string& ac = {}) const {
        const auto all = servers.receivedRequests();
        return int(std::ranges::count_if(all, [&](const auto& one) {
            return one.path.ends_with(path) && (ac.empty() || one.values["ac"].toString() == ac);
        }));
    }

    Json lastAsked(const std::string& path) const {
        Json last;
        for (const auto& request : servers.receivedRequests())
            if (request.path.ends_with(path)) last = request.values;
        return last;
    }

    // Members are destroyed in reverse order: the game goes first, while its servers and folders
    // still exist.
    const TemporaryFolder own, data;
    StandinServers servers{own};
    // Without a key, unsigned updates are accepted.
    std::string updateKey;
    std::optional<TestGame> game;
};
