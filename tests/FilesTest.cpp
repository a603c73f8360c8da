/*
 * Exercises reading, writing, listing, removing and locking through files(). Two temporary folders
 * stand behind it: package holds the packaged assets, and root holds the data folder as its
 * subfolder own, which leaves room beside it for files that must stay out of reach. Tests place
 * files directly in these folders or write through files(), then compare what files() or the file
 * system reports. The fsync defined here replaces the system's in the program it is linked into,
 * so its list must be cleared before a test compares it.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include "engine/Files.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

// Replaces the system's fsync and records what would survive a power cut: files with their contents, and folders with
// the names of their files.
static thread_local std::vector<std::string> synced;
// The path is looked up from the descriptor through /proc, which ties this to Linux. For a file
// the contents are held, for a folder its entry names, because the other source yields nothing in
// either case.
extern "C" int fsync(int file) {
    const std::string path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file));
    std::string held = Files::readFileAt(path).value_or("");
    // With an error code the iterator over a plain file is simply empty instead of throwing.
    std::error_code isFile;
    for (const auto& entry : std::filesystem::directory_iterator(path, isFile))
        held += entry.path().filename().string() + " ";
    synced.push_back(std::filesystem::path(path).filename().string() + ": " + held);
    return 0;
}

class FilesTest : public testing::Test {
protected:
    // Declared before the context, so both folders exist when it is built and are removed only
    // after it is gone.
    const TemporaryFolder root, package;
    const Context run{LaunchOptions{.dataFolder = root / "own", .assetsFolder = package, .isOffscreen = true}};
};

TEST_F(FilesTest, UpdatedFilesHidePackagedOnes) {
    package.put("tables/a.jsonl", "package a");
    package.put("tables/b.jsonl", "package b");
    package.put("tables/b.txt", "other");
    ASSERT_TRUE(files().writeToDataFolder("updateres/tables/b.jsonl", "updated b"));
    ASSERT_TRUE(files().writeToDataFolder("updateres/tables/c.jsonl", "updated c"));
    EXPECT_EQ(files().read("tables/a.jsonl"), "package a");
    EXPECT_EQ(files().read("tables/b.jsonl"), "updated b");
    EXPECT_EQ(files().read("tables"), std::nullopt);
    EXPECT_EQ(files().read("tables/d.jsonl"), std::nullopt);
    // The listing merges both places: b appears once although it exists twice, and b.txt is
    // dropped by its ending.
    EXPECT_EQ(files().relativePathsDirectlyIn("tables", ".jsonl"),
              (std::vector<std::string>{"tables/a.jsonl", "tables/b.jsonl", "tables/c.jsonl"}));
    EXPECT_TRUE(files().relativePathsDirectlyIn("nothing").empty());
    ASSERT_TRUE(files().removeFromDataFolder("updateres"));
    EXPECT_EQ(files().read("tables/b.jsonl"), "package b");
    EXPECT_EQ(files().read("tables/c.jsonl"), std::nullopt);
}

TEST_F(FilesTest, PlatformAssetsArePreferredToCommonOnes) {
    // A letter later in the alphabet exists in one more place than the letter before it, so its
    // result proves that the added place wins over the earlier ones.
    for (const char* name : {"a", "b", "c", "d", "e"}) package.put(std::string(name), "common");
    for (const char* name : {"b", "c", "d", "e"}) package.put("platforms/inland/" + std::string(name), "inland");
    for (const char* name : {"c", "d", "e"}) package.put("platforms/inland_shop/" + std::string(name), "shop");
    for (const char* name : {"d", "e"})
        ASSERT_TRUE(files().writeToDataFolder("updateres/" + std::string(name), "update"));
    ASSERT_TRUE(files().writeToDataFolder("updateres/platforms/inland_shop/e", "update of the shop"));
    files().usePlatformAssets("inland_shop");
    std::string found;
    for (const char* name : {"a", "b", "c", "d", "e"}) found += files().read(name).value_or("?") + ", ";
    EXPECT_EQ(found, "common, inland, shop, update, update of the shop, ");
}

TEST_F(FilesTest, PathsThatLeaveTheFolderAreRefused) {
    root.put("secret", "x");
    // The data folder is root/own, so the first name would reach root/secret. The last three name
    // the data folder itself, which must not be deleted either.
    for (const auto& name : {std::string("../secret"), std::string("a/../../secret"), root / "secret",
                             std::string("..\\secret"), std::string(), std::string("."), std::string("./")}) {
        EXPECT_EQ(files().read(name), std::nullopt) << name;
        EXPECT_FALSE(files().writeToDataFolder(name, "y")) << name;
        EXPECT_FALSE(files().removeFromDataFolder(name)) << name;
    }
    EXPECT_EQ(Files::readFileAt(root / "secret"), "x");
    EXPECT_EQ(Files::readFileAt(root / "own"), std::nullopt) << "A folder is not a file.";
    EXPECT_TRUE(std::filesystem::exists(root / "own"));
}

TEST_F(FilesTest, WrittenFilesSurviveAPowerCut) {
    files();
    synced.clear();
    ASSERT_TRUE(files().writeToDataFolder("chat/1.json", "said"));
    // The new folder is recorded in its parent first. The contents are flushed under the temporary
    // name before the renaming, since otherwise the final name could point to incomplete data
    // after a power cut. The last entry makes the renaming itself durable.
    EXPECT_EQ(synced, (std::vector<std::string>{"own: chat ", "1.json.part: said", "chat: 1.json "}));
}

TEST_F(FilesTest, OnlyOneInstanceCanLockTheDataFolder) {
    // Acts as a second instance: its context is current only during the call, and its lock ends
    // with it.
    const auto lockIn = [&](const char* folder) {
        const Context window{LaunchOptions{.dataFolder = root / folder, .isOffscreen = true}};
        return files().lockDataFolder();
    };
    EXPECT_EQ(files().lockDataFolder(), std::error_code());
    EXPECT_EQ(lockIn("own"), std::errc::device_or_resource_busy);
    // This deletes the lock file as well, so an instance that merely remembers its old lock would
    // no longer keep others out.
    std::filesystem::remove_all(root / "own");
    EXPECT_EQ(files().lockDataFolder(), std::error_code()) << "the folder could not be created and locked again";
    EXPECT_EQ(lockIn("own"), std::errc::device_or_resource_busy);
    EXPECT_EQ(lockIn("other"), std::error_code());

    std::filesystem::remove(root / "other/lock");
    // A link to itself cannot be resolved, so opening it fails for a reason other than being
    // locked.
    std::filesystem::create_symlink("lock", root / "other/lock");
    EXPECT_EQ(lockIn("other"), std::errc::too_many_symbolic_link_levels) << "an unreadable lock must not count as free";
}

TEST_F(FilesTest, PipesAreNeitherReadNorWaitedFor) {
    const std::string place = root / "own/chat/1.json";
    ASSERT_TRUE(files().writeToDataFolder("chat/1.json", "said"));
    std::filesystem::remove(place);
    // Opening a pipe normally blocks until the other end is opened, so a mistake here would hang
    // the test. The second pipe occupies the temporary name used for writing.
    ASSERT_EQ(::mkfifo(place.c_str(), 0600), 0);
    ASSERT_EQ(::mkfifo((place + ".part").c_str(), 0600), 0);
    EXPECT_EQ(files().readFromDataFolder("chat/1.json"), std::nullopt);
    EXPECT_TRUE(files().writeToDataFolder("chat/1.json", "said again"));
    EXPECT_EQ(files().readFromDataFolder("chat/1.json"), "said again");
}

TEST_F(FilesTest, AFailedWriteKeepsTheOldFile) {
    const std::string large(100000, 'x');
    ASSERT_TRUE(files().writeToDataFolder("chat/1.json", "old"));
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered, because an ordinary process cannot raise the hard one again.
    const rlimit small{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);  // Like a full disk, this ends the writing half-way.
    const bool written = files().writeToDataFolder("chat/1.json", large);
    // Restored before the checks, so that nothing else that writes files runs into the limit.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(written);
    EXPECT_TRUE(theLog().recentLinesContain("chat/1.json"));
    EXPECT_EQ(files().read("chat/1.json"), "old");
    EXPECT_EQ(files().relativePathsDirectlyIn("chat").size(), 1u) << "an incomplete file is left";
    EXPECT_TRUE(files().writeToDataFolder("chat/1.json", large));
    EXPECT_EQ(files().read("chat/1.json"), large);
}
