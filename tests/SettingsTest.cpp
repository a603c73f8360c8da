/*
 * Checks how settings survive restarts, damaged or unreadable files and a second program writing
 * the same file. A Context stands for one run of the program: settings() works on the current one,
 * and its end writes unsaved changes. Inner blocks therefore end one run before the next begins on
 * the same temporary folder, and files are tampered with between runs or between two saves.
 */
#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "tests/TemporaryFolder.h"

TEST(Settings, SettingsLastFromRunToRun) {
    const TemporaryFolder own;
    const LaunchOptions options{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true};
    {
        // Nothing calls save() in this run, so the values can reach the next one only if the end
        // of the Context writes them.
        const Context run(options);
        EXPECT_TRUE(settings()["enable_music"].toBool(true));
        settings().set("enable_music", false);
        // Too large for 32 bits, so it also shows that long values are not cut; the quotation mark
        // in the name below needs escaping in the file.
        settings().set("VERSION", 20190813001);
        settings().set("playerName", "令狐\"冲");
        settings().set("gone", 1);
        settings().remove("gone");
    }
    const Context run(options);
    EXPECT_FALSE(settings()["enable_music"].toBool(true));
    EXPECT_EQ(settings()["VERSION"].toLong(), 20190813001);
    EXPECT_EQ(settings()["playerName"].toString(), "令狐\"冲");
    EXPECT_TRUE(settings()["gone"].isNull());
}

TEST(Settings, DamagedSettingsFilesLoseTheLastChangeAtMost) {
    // Nine bytes hold at most {"orders" and so never a complete object. The second case puts a
    // folder where the file was, which can be neither read nor simply overwritten.
    const std::function<void(const std::string&)> cases[] = {
        [](const std::string& file) { std::filesystem::resize_file(file, 9); },
        [](const std::string& file) { std::filesystem::remove(file), std::filesystem::create_directory(file); },
    };
    for (const auto& damage : cases) {
        const TemporaryFolder own;
        const LaunchOptions options{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true};
        {
            const Context run(options);
            settings().set("orders", 1);
            // This save makes a version with "orders" alone. The write at the end of the run turns
            // it into the backup, which is what the next run falls back on; only "enable_music"
            // may be lost.
            EXPECT_TRUE(settings().save());
            settings().set("enable_music", false);
        }
        damage(own / "settings.json");
        {
            const Context run(options);
            EXPECT_EQ(settings()["orders"].toInt(), 1);
            // The end of this run has to write over the damage, and the third run shows that both
            // the rescued and the new value arrived.
            settings().set("VERSION", 6);
        }
        const Context run(options);
        EXPECT_EQ(settings()["orders"].toInt(), 1);
        EXPECT_EQ(settings()["VERSION"].toInt(), 6);
    }
}

TEST(Settings, BrokenSettingsFilesAreKeptAside) {
    const TemporaryFolder own;
    own.put("settings.json", "{\"VERSION\": 5, \"pla");
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
    // The 5 is legible in the torn text but is not salvaged: with no backup to turn to, the
    // caller's default of 3 applies.
    EXPECT_EQ(settings()["VERSION"].toInt(3), 3);
    EXPECT_EQ(theLog().recentLines().size(), 1u);
    EXPECT_EQ(files().read("settings.json.broken"), "{\"VERSION\": 5, \"pla");
    settings().set("VERSION", 6);
    EXPECT_TRUE(settings().save());
    EXPECT_EQ(files().read("settings.json"), "{\"VERSION\":6}");
}

// This happens when the disk fails for a moment, or when the file belongs to another user.
TEST(Settings, UnreadableSettingsFilesAreReportedAndNotOverwritten) {
    const TemporaryFolder own;
    const std::string file = own / "settings.json";
    own.put("meanwhile", R"({"orders":1})");
    own.put("settings.json.before", R"({"orders":0})");
    // A link that points to itself cannot be opened by anyone, whereas missing permissions would
    // not stop a test run as root.
    std::filesystem::create_symlink("settings.json", file);
    {
        const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
        EXPECT_EQ(settings().loadError(), std::errc::too_many_symbolic_link_levels);
        settings().set("VERSION", 6);
        // Saving is refused because the contents of the file are unknown and would be lost. The
        // end of the run must hold back too, hence the checks on the link and the old backup after
        // the block.
        EXPECT_FALSE(settings().save());
    }
    EXPECT_TRUE(std::filesystem::is_symlink(file));
    EXPECT_EQ(Files::readFileAt(own / "settings.json.before"), R"({"orders":0})");
    // The rename replaces the link itself. The next run must then read 1 from the file, not 0 from
    // the backup.
    std::filesystem::rename(own / "meanwhile", file);
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
    EXPECT_FALSE(settings().loadError());
    EXPECT_EQ(settings()["orders"].toInt(), 1);
}

TEST(Settings, SettingsBackupsReplaceAFolderOfTheSameName) {
    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
    // The folder is not empty, so a plain rename or remove would fail on it. The second save has
    // to clear it away to keep version 5 as the backup.
    std::filesystem::create_directories(own / "settings.json.before/something");
    for (const int version : {5, 6}) {
        settings().set("VERSION", version);
        EXPECT_TRUE(settings().save());
    }
    EXPECT_EQ(files().read("settings.json.before"), "{\"VERSION\":5}");
}

TEST(Settings, TwoRunningProgramsKeepEachOthersSettings) {
    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
    settings().set("mine", 1);
    settings().set("gone", 1);
    EXPECT_TRUE(settings().save());
    // Plays the other program, which adds "theirs" after our save. Our next save must merge only
    // our own changes into the file: "mine" becomes 3 and "theirs" stays.
    own.put("settings.json", R"({"gone":1,"mine":1,"theirs":2})");
    settings().set("mine", 3);
    // The removal must be remembered as a change, or "gone" would come back from the file.
    settings().remove("gone");
    EXPECT_TRUE(settings().save());
    EXPECT_EQ(files().read("settings.json"), R"({"mine":3,"theirs":2})");
}

TEST(Settings, SettingsAreWrittenAtMostOnceASecond) {
    const TemporaryFolder own;
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
    int writes = 0;
    std::optional<std::string> last;
    // 240 frames of 1/60 second are 4 seconds on the test's clock, with no real waiting. Writes
    // are due at about frames 0, 60, 120 and 180, which makes 4.
    for (int frame = 0; frame < 240; ++frame) {
        settings().set("frame", frame);
        settings().saveIfDue();
        const auto written = files().read("settings.json");
        // Every frame sets a different value, so each write changes the contents and can be
        // counted by comparing them.
        writes += written != last;
        last = written;
        theClock().addElapsedTime(1 / 60.0, 1 / 60.0);
    }
    EXPECT_EQ(writes, 4);
}
