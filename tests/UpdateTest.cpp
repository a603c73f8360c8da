/*
 * Starts the whole program against test servers and checks how updates are offered, downloaded,
 * checked, installed and dropped again. A typical test packs an archive with zip(), announces it
 * with offer(), calls launch() and then waits for texts and taps buttons as a player would. What
 * lasts from one start to the next lies in the data folder, mainly in updateres, so tests also
 * plant or damage files there between launches. SignedUpdateTest repeats this with a public key,
 * where a signed manifest has to cover the files of an update. Version 5216 is the one of the
 * package, to which the program returns when an update is dropped.
 */
#include <SDL_filesystem.h>
#include <sys/resource.h>
#include <zip.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <regex>

#include "data/Tables.h"
#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/UpdateManifest.h"
#include "game/Core/Platform.h"
#include "net/ConnectionDetails.h"
#include "net/Wire.h"
#include "net/requests/Account.h"
#include "start/LaunchNewsPopup.h"
#include "start/UpdatePopup.h"
#include "start/Updates.h"
#include "tests/RawServer.h"
#include "tests/StartTest.h"
#include "tests/UiStand.h"

using enum ScreenId;
namespace fs = std::filesystem;

// Tests how updates are installed and how they can fail.
class UpdateTest : public StartTest {
protected:
    struct File {
        std::string name, text;
    };
    // Writes to the same path each time and replaces the archive before. A test that needs several
    // archives has to read the bytes of one before it makes the next.
    std::string zip(const std::vector<File>& contents) const {
        fs::create_directories(own / "files");
        const std::string path = own / "files/update.zip";
        zip_t* const archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        // libzip does not copy the buffers (the last argument of zip_source_buffer is 0) and reads
        // them only in zip_close(). The texts must live until then, so the loop binds references
        // instead of copies.
        for (const auto& [name, text] : contents)
            zip_file_add(archive, name.c_str(), zip_source_buffer(archive, text.data(), text.size(), 0),
                         ZIP_FL_ENC_UTF_8);
        zip_close(archive);
        return path;
    }
    // The size is a parameter of its own so that a test can announce a wrong one.
    void offer(int number, std::uintmax_t size) {
        // Captures by value, since the handler is called long after offer() has returned. A
        // program that already has version `number` gets no offer, so the check that follows an
        // installation leads on to the notices instead of a second update.
        servers.setRequestHandler([=](const StandinServers::Request& request) -> std::optional<std::string> {
            const bool old = request.values["ac"].toString() == "dwurl" && request.values["version"].toInt() < number;
            if (!old) return {};
            return fmt::format(R"({{"st": 1, "url": "http://cdn/files/update.zip", "vn": {}, "pkgsize": {}}})", number,
                               size);
        });
    }
    // Shows whose tables are in use: those of the package or those of an update, which the tests
    // give the text 新的. onlyRow() suits a table with a single row.
    static std::string tip() { return table("data_tips_tips").onlyRow()["tips"].toString(); }
};

TEST_F(UpdateTest, UpdatesApplyAtOnceAndUntilANewerPackageIsInstalled) {
    // Besides a changed table this brings a file in a new folder, pictures/b, which the next
    // update turns into a file of that name.
    offer(5300, fs::file_size(zip({{"tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "新的"})"},
                                   {"tables/a.jsonl", "{}"},
                                   {"pictures/b/c.txt", "in a folder"}})));
    launch();
    const std::string before = tip();
    until("立即更新");
    game->tap("立即更新");
    until("更新成功");
    until("btn_know");  // The program has checked the version again and continues.
    EXPECT_FALSE(game->sees("更新成功")) << "the message must not cover the notices";
    EXPECT_EQ(tip(), "新的");
    EXPECT_EQ(connectionDetails().clientVersion, 5300);
    EXPECT_EQ(count("version.php", "dwsuf"), 1);

    // The next update contains only what has changed since, and its offer has no size.
    std::string large(2'000'000, 'x');
    // Random bytes hardly compress, so the download stays near 2 MB, while two million equal
    // letters would shrink to almost nothing. The fixed seed gives the same archive in each run.
    std::ranges::generate(large, std::mt19937(1));
    zip({{"tables/a.jsonl", R"({"id": 2})"}, {"pictures/b", "now a file"}, {"sounds/large", large}});
    offer(5301, 0);
    launch();
    until("立即更新");
    game->tap("立即更新");
    until("btn_know");
    // The second archive does not contain this table, so its text must have been carried over from
    // version 5300.
    EXPECT_EQ(tip(), "新的");
    EXPECT_EQ(table("a").onlyRow()["id"].toInt(), 2);

    launch();
    until("btn_know");
    EXPECT_EQ(connectionDetails().clientVersion, 5301);
    game.reset();
    // A version below the package's 5216 is what remains after the player installs a newer
    // package. The update is then ignored, and the package's own text returns.
    data.put("updateres/version", "5000");
    launch();
    EXPECT_EQ(tip(), before);
    EXPECT_EQ(connectionDetails().clientVersion, 5216);
}

TEST_F(UpdateTest, FailedUpdatesLeaveTheOldVersionAndSayWhy) {
    const auto good = fs::file_size(zip({{"tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "新的"})"}}));
    // Kept now, because the next zip() overwrites the file.
    const std::string bytes = Files::readFileAt(own / "files/update.zip").value();
    // The second entry would land beside the update folder if its path were followed. The whole
    // archive has to be refused, not just this entry.
    zip({{"tables/data_tips_tips.jsonl", "x"}, {"../evil", "x"}});
    const std::string evil = Files::readFileAt(own / "files/update.zip").value();
    // The text element is never closed, so the archive itself is sound but one of its files cannot
    // be parsed.
    zip({{"layouts/start/update.xml", "<panel><text></panel>"}});
    const std::string broken = Files::readFileAt(own / "files/update.zip").value();
    // Sizes match the files where the contents are to be the reason: 6 bytes for "<html>", the
    // full size for the other bad archives. The first case delivers half of what was announced,
    // and 2 to the power of 60 bytes fit on no disk. An empty `file` means that the server has
    // none.
    const struct {
        const char* name;
        std::string file;
        std::uintmax_t size;
        const char* told;
    } cases[] = {
        {"cut short", bytes.substr(0, good / 2), good, "更新包不完整"},
        {"no archive", "<html>", 6, "更新包不完整"},
        {"leads outside", evil, evil.size(), "更新包不完整"},
        {"cannot be read", broken, broken.size(), "更新包不完整"},
        {"no room", bytes, 1ull << 60, "存储空间不足"},
        {"missing", "", good, "请稍后再试"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        offer(5300, c.size);
        fs::remove(own / "files/update.zip");
        if (!c.file.empty()) own.put("files/update.zip", c.file);
        game.reset();
        forgetSettings();
        launch();
        const std::string before = tip();
        until("立即更新");
        game->tap("立即更新");
        until(c.told);
        EXPECT_TRUE(game->sees("原来的版本不受影响"));
        EXPECT_EQ(tip(), before);
        EXPECT_EQ(clientVersion(), 5216);
        // Neither an installed update nor a half unpacked one may remain, nor a file outside of
        // them.
        EXPECT_FALSE(fs::exists(data / "updateres"));
        EXPECT_FALSE(fs::exists(data / unpackedUpdateFolder));
        EXPECT_FALSE(fs::exists(data / "evil"));
        EXPECT_EQ(count("version.php", "dwsuf"), 0);

        // The server now has the good archive. Where the announced size was right, trying again
        // succeeds. Elsewhere the offer still names a wrong size, so the player has to be able to
        // go on without the update.
        own.put("files/update.zip", bytes);
        if (c.size != good) {  // The offer itself was wrong.
            game->tap("暂不更新");
            until("loginBtn");
        } else {
            game->tap("重试");
            until("btn_know");
            EXPECT_EQ(tip(), "新的");
            game.reset();
            // Removes the update that the second try installed. Otherwise the next case would
            // start with 5300 and get no offer.
            fs::remove_all(data / "updateres");
            servers.reset();
        }
    }
}

TEST_F(UpdateTest, SlowUpdatesCanBeSkipped) {
    struct Phone : Platform {
        bool isConnectionMetered() const override { return true; }
    };
    // Without a pkgsize the player is told that the size is unknown, and on a metered connection
    // also that this is no wireless network.
    servers.setReply("version.php", R"({"st": 1, "url": "http://cdn/slow.zip", "vn": 5300})");
    // The answer comes after 2 seconds, when the player has already declined. The wait of 3
    // seconds below lets it arrive, and it must neither show an error nor leave a file.
    servers.setReply("slow.zip", "#delay 2\nx");
    launch();
    setPlatform(std::make_unique<Phone>());
    until("大小未知");
    game->tap("立即更新");
    until("loadingBar");
    EXPECT_TRUE(game->sees("当前非无线网络"));
    game->tap("暂不更新");
    until("loginBtn");
    game->seconds(3);
    EXPECT_FALSE(game->sees("更新包不完整"));
    EXPECT_FALSE(fs::exists(data / "updateres.zip"));
}

TEST_F(UpdateTest, InterruptedInstallationsAreCleanedUp) {
    // There is no updateres, only the version put aside for its successor, as when the program
    // ends between the two renames. The old version has to come back into use.
    data.put("updateres.old/version", "5250");
    data.put("updateres.old/tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "旧的"})");
    // An unfinished folder and an unfinished download are worthless and are removed at the start.
    data.put("updateres.new/tables/data_tips_tips.jsonl", "half");
    data.put("updateres.zip", "half");
    launch();
    EXPECT_EQ(tip(), "旧的");
    EXPECT_EQ(connectionDetails().clientVersion, 5250);
    EXPECT_FALSE(fs::exists(data / "updateres.new"));
    EXPECT_FALSE(fs::exists(data / "updateres.zip"));
}

TEST_F(UpdateTest, UnreadableFilesOfAnUpdateAreReplacedByThePackages) {
    data.put("updateres/version", "5250");
    data.put("updateres/tables/data_tips_tips.jsonl", "{\"id\": 1, \"tips\": \"新的\"}\n");
    // It can be parsed, but the update popup could not be used with it. The wait for its button
    // below shows that the package's layout is used instead.
    data.put("updateres/layouts/start/update.xml", "<panel/>");  // This layout lacks its buttons.
    // Valid JSON, but 60 MB of spaces. It is removed like the font of zero bytes, while the
    // readable table of the same update stays in use.
    data.put("updateres/texts/large.json", "{" + std::string(60'000'000, ' ') + "}");
    data.put("updateres/fonts/a.ttf", std::string(5000, '\0'));
    // Settings inside an update must not hide those of the player, so 2 is expected and not 1.
    data.put("updateres/settings.json", R"({"mine": 1})");
    data.put("settings.json", R"({"mine": 2})");
    offer(5300, 5000);
    launch();
    until("立即更新");
    EXPECT_EQ(tip(), "新的");
    for (const char* file : {"fonts/a.ttf", "texts/large.json"})
        EXPECT_FALSE(fs::exists(data / "updateres/" + file)) << file;
    EXPECT_EQ(settings()["mine"].toInt(), 2) << "the player's own settings stay";
}

// The program ends before or just after the home screen opens, as if it had crashed.
TEST_F(UpdateTest, UpdatesAreDroppedAfterTwoStartsWithoutAHomeScreen) {
    enum End { AtLaunch, AsHomeOpens, AtHome };
    // Returns the version that was in use right after the launch. The value of `end` decides how
    // far the program gets before the next launch replaces it: not at all, just to the home
    // screen, or two seconds into it, which counts as a good start.
    const auto start = [this](End end) {
        launch();
        const int started = clientVersion();
        if (end == AtLaunch) return started;
        until("enterGameBtn");
        game->tap("enterGameBtn");
        untilState(HomeScreen);
        if (end == AtHome) game->seconds(2);
        return started;
    };
    launch();
    signIn(veteran);  // From now on, this account enters directly.
    game.reset();
    // A good start in between clears the count. The starts give one failure, none, one, two, all
    // still with 5250, and the fifth start finds two failures in a row and uses 5216.
    for (const End crash : {AtLaunch, AsHomeOpens}) {
        data.put("updateres/version", "5250");
        data.put("updateres/tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "新的"})");
        for (const End end : {crash, AtHome, crash, crash}) EXPECT_EQ(start(end), 5250) << crash;
        EXPECT_EQ(start(AtHome), 5216) << crash;
        EXPECT_NE(tip(), "新的");
        game.reset();
    }
}

// The setting names the version that was dropped. Only an offer of that same version gets a button
// to decline it, so 5301 stays obligatory.
TEST_F(UpdateTest, ADroppedUpdateCanBeDeclinedWhenItIsOfferedAgain) {
    data.put("settings.json", R"({"droppedUpdate": 5300})");
    for (const int number : {5300, 5301}) {
        offer(number, 5000);
        launch();
        until("立即更新");
        EXPECT_EQ(game->sees("暂不更新"), number == 5300);
    }
}

TEST_F(UpdateTest, UpdatesThatFreezeWhileTheNextIsFetchedAreDropped) {
    data.put("updateres/version", "5250");
    servers.setReply("version.php", R"({"st": 1, "url": "http://cdn/slow.zip", "vn": 5300})");
    servers.setReply("slow.zip", "#delay 60\nx");
    // Each round ends one second into a download that takes 60. Two such rounds count as failed
    // starts, so the third runs without the update.
    for (const int number : {5250, 5250, 5216}) {
        launch();
        EXPECT_EQ(clientVersion(), number);
        until("立即更新");
        game->seconds(1).tap("立即更新");
    }
}

// Otherwise, closing the program during the download would count as a failed start.
TEST_F(UpdateTest, TheCrashWatchOfARepeatedDownloadEndsWhenBytesArrive) {
    bool isFirst = true;
    // The first answer is complete with 5 bytes. The second announces 5000, sends the same 5, and
    // its connection is then held open by a read that waits for the client, so the download
    // neither ends nor fails.
    const RawServer server([&isFirst](int connection) {
        char buffer[4096];
        (void)!::read(connection, buffer, sizeof buffer);
        // The first download is no archive, and the second one stops after some bytes.
        const std::string reply = fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\n\r\nhello", isFirst ? 5 : 5000);
        (void)!::write(connection, reply.data(), reply.size());
        // exchange() returns the old value, so the first connection is closed at once and later
        // ones are held.
        if (!std::exchange(isFirst, false)) (void)!::read(connection, buffer, sizeof buffer);
    });
    data.put("updateres/version", "5250");
    const Context run{LaunchOptions{.dataFolder = data, .isOffscreen = true}};
    app();
    // An empty scene and a popup opened by hand, so the version reply can point to the raw server
    // above.
    scenes().replaceAll(std::make_unique<Stand>(), 0);
    openPopup<UpdatePopup>({.versionReply = Json::object({{"url", server.url}, {"vn", 5300}})});
    Pilot pilot;
    pilot.waitUntilVisible("立即更新", 2);
    pilot.tap("立即更新");
    pilot.waitUntilVisible("重试", 5);
    pilot.wait(1);
    pilot.tap("重试");
    // The repeated download is being watched as long as nothing has arrived. The 5 bytes then
    // prove that the program still works and that the player could reach the button, so the mark
    // goes.
    EXPECT_TRUE(fs::exists(data / "updateres.starts"));
    pilot.wait(1);
    EXPECT_TRUE(pilot.isVisible("5B"));
    EXPECT_FALSE(fs::exists(data / "updateres.starts"));
}

TEST_F(UpdateTest, ABadUpdateIsDroppedEvenOnAFullDisk) {
    data.put("updateres/version", "5250");
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    // No file may grow beyond 0 bytes, which acts like a full disk. The hard limit stays as it
    // was, since an ordinary process could not raise it again afterwards.
    const rlimit full{.rlim_cur = 0, .rlim_max = room.rlim_max};
    std::vector<int> versions;
    // Failed starts have to be counted under this limit too. Empty files can still be created, and
    // the marks updateres.starts and updateres.starts2 that a later test plants are empty.
    setrlimit(RLIMIT_FSIZE, &full);
    for (int i = 0; i < 3; ++i) {
        launch();
        versions.push_back(clientVersion());
    }
    setrlimit(RLIMIT_FSIZE, &room);
    // Compared only after the limit is lifted, because a message about a failure could not be
    // written to a file before.
    EXPECT_EQ(versions, (std::vector{5250, 5250, 5216}));
}

TEST_F(UpdateTest, ClosingTheProgramDuringTheLogoKeepsAGoodUpdate) {
    data.put("updateres/version", "5250");
    // Six starts end within the first second. If they counted as failures, the third would already
    // use 5216.
    for (const double stood : {0.1, 0.1, 0.2, 0.3, 0.5, 0.7}) {
        launch().seconds(stood);
        EXPECT_EQ(clientVersion(), 5250) << stood;
    }
}

TEST_F(UpdateTest, UpdatesThatHideTheNextOneAreDropped) {
    std::string skins = Files::readFileAt("assets/layouts/skins.xml").value();
    const std::string usual = R"(padding="20 80 20 24")";
    // Without this, replace() would throw for a text that is not found, and the test would say
    // less about the reason, which is a change in skins.xml.
    ASSERT_NE(skins.find(usual), skins.npos);
    // Such a padding pushes the contents of the panels out of sight. The program still runs, but
    // nobody could reach the button for the next update.
    skins.replace(skins.find(usual), usual.size(), R"(padding="9000")");
    const std::string update = R"({"st": 1, "url": "http://cdn/a.zip", "vn": 5300})";
    // The offer comes at once, after 2.5 seconds, or as a link to a whole new package. Each start
    // lasts 5 seconds, so the late offer is there as well.
    const struct {
        std::string offer;
        const char* button;
    } cases[] = {{update, "立即更新"},
                 {"#delay 2.5\n" + update, "立即更新"},
                 {R"({"st": 6, "url": "http://shop"})", "前往下载"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.offer);
        game.reset();
        data.put("updateres/version", "5250");
        data.put("updateres/layouts/skins.xml", skins);
        servers.setReply(version, c.offer);
        // Two starts with a hidden button count as failed. The third uses the package, and there
        // the button can be tapped.
        for (const int number : {5250, 5250, 5216}) {
            launch().misses("").seconds(5);
            EXPECT_EQ(clientVersion(), number);
        }
        game->tap(c.button).seconds(1);
    }
}

TEST_F(UpdateTest, AGoodUpdateStaysWithoutANetwork) {
    data.put("updateres/version", "5250");
    // The connection breaks, so no offer can appear. That is not the fault of the update: as the
    // button to try again is visible, four starts in a row must not drop it.
    servers.setReply(version, "#cut");
    for (int i = 0; i < 4; ++i) {
        launch();
        until("重试");
        EXPECT_EQ(clientVersion(), 5250);
    }
}

// This happens by a mistake in the update, or by damage.
TEST_F(UpdateTest, AVersionNumberThatIsTooHighLocksNobodyOut) {
    zip({{"tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "新的"})"}});
    // 53000 instead of 5300. If only the numbers were compared, no real update would be newer, and
    // the player would keep this one for good. The offer of 5300 must therefore still be made and
    // installed.
    data.put("updateres/version", "53000");
    servers.setReply(version, R"({"st": 1, "url": "http://cdn/files/update.zip", "vn": 5300})");
    launch();
    until("立即更新");
    game->tap("立即更新");
    until("loginBtn");
    EXPECT_EQ(clientVersion(), 5300);
    EXPECT_EQ(tip(), "新的");
    game.reset();
    data.put("updateres/version", "53000");
    // Says that the update was installed over package 5000, while this one is 5216. That alone is
    // enough to drop it, whatever its own version says.
    data.put("updateres/package", "5000");
    launch();
    EXPECT_EQ(clientVersion(), 5216) << "a new package also replaces the wrong version";
}

TEST_F(UpdateTest, UpdatesWithoutANewVersionAreNotOffered) {
    // In turn: no version, the installed one, an older one, no address to load from, and a new
    // package without an address. Each must lead straight to the login.
    for (const char* reply :
         {R"({"st": 1, "url": "http://cdn/a.zip"})", R"({"st": 1, "url": "http://cdn/a.zip", "vn": 5216})",
          R"({"st": 1, "url": "http://cdn/a.zip", "vn": 5100})", R"({"st": 1, "url": "", "vn": 5300})",
          R"({"st": 6})"}) {
        servers.setReply(version, reply);
        launch();
        until("loginBtn");
    }
}

// Otherwise, somebody who once answered in place of the version server would receive every password.
TEST_F(UpdateTest, UnsignedUpdatesCannotChangeTheServerAddresses) {
    const std::string addresses = Files::readFileAt("assets/tables/data_url.jsonl").value();
    const std::string moved = std::regex_replace(addresses, std::regex("127.0.0.1:8080"), "evil.example");
    data.put("updateres/version", "5250");
    // The address table is planted twice, in the general folder and in that of a platform, since a
    // file for the platform could stand in for the general one.
    for (const char* folder : {"", "platforms/Inland_android_tavro/"})
        data.put("updateres/" + std::string(folder) + "tables/data_url.jsonl", moved);
    const Context run{LaunchOptions{.dataFolder = data, .isOffscreen = true}};
    replaceUpdateKeyForTests("");
    startGame();
    Pilot().waitUntilVisible("重试", 5);  // The package's servers do not answer in tests.
    // The update itself stays in use, and only its addresses are ignored.
    EXPECT_EQ(clientVersion(), 5250);
    // These requests carry the password or decide which server receives it, so each must still go
    // to the address in the package.
    for (const RequestType& request :
         {request::checkVersion, request::logInAccount, request::checkAccount, request::serverList})
        EXPECT_TRUE(encodeRequest(request, {}).url.starts_with("http://127.0.0.1:8080/ludra/"))
            << encodeRequest(request, {}).url;
}

TEST_F(UpdateTest, NoticesOfAnHttpsServerOpenOnlyHttpsPages) {
    struct Phone : Platform {
        explicit Phone(std::vector<std::string>& pages) : opened(pages) {}
        void openWebPage(const std::string& address) override { opened.push_back(address); }
        std::vector<std::string>& opened;
    };
    // Declared before `run` and so destroyed after it, because Phone keeps a reference to it.
    std::vector<std::string> opened;
    const Context run{LaunchOptions{.dataFolder = data, .isOffscreen = true}};
    app();
    setPlatform(std::make_unique<Phone>(opened));
    // Makes the version server an https one, as an update with addresses would. From then on links
    // in notices must be https too.
    connectionDetails().updatedServerAddressRows =
        Json::parse(R"([{"id": 0, "VERSION_URL": "https://version.example/"}])");
    scenes().replaceAll(std::make_unique<Stand>(), 0);
    // The second address has letters for a port and is no valid one. All three links are tapped,
    // and only the last may reach the platform.
    openPopup<LaunchNewsPopup>(Json::parse(R"([{"title": "news", "description":
        "<a href='http://a.example/'>one</a> <a href='http://a:b/'>two</a> <a href='https://a.example/'>three</a>"}])"));
    Pilot pilot;
    for (const char* touched : {"one", "two", "three"}) {
        pilot.waitUntilVisible(touched, 5);
        pilot.tap(touched);
    }
    EXPECT_EQ(opened, std::vector<std::string>{"https://a.example/"});
}

// Tests a program that was built with a public key.
class SignedUpdateTest : public UpdateTest {
protected:
    // Members are initialised before the constructor's body runs, so the key pair exists here
    // although it is declared further down.
    SignedUpdateTest() { updateKey = key.publicKeyHex; }

    // Makes the manifest file of an update: a SHA-256 digest for each path, the new version and
    // the lowest version it can be installed on, all signed. Number, key and base are free, so
    // tests can sign what does not fit the archive.
    static File signature(const std::vector<File>& contents, int number, const SigningKeyPair& by, int base = 5216) {
        UpdateManifest manifest{.minInstalledVersion = base, .version = number};
        for (const File& file : contents) manifest.digestsByPath[file.name] = sha256Hex(file.text);
        return {UpdateManifest::fileName, manifest.signedTextOrEmpty(by.privateKeyPem)};
    }
    // Takes the list by value and adds the manifest to the copy, so the caller can use its own
    // list again.
    std::vector<File> withSignature(std::vector<File> contents, int number, int base) const {
        contents.push_back(signature(contents, number, key, base));
        return contents;
    }
    // The archive contains all changes since version `base`.
    void fetch(const std::vector<File>& contents, int number, int base) {
        // The archive is written before the offer is made, as its size is an argument of offer().
        offer(number, fs::file_size(zip(withSignature(contents, number, base))));
        launch();
        until("立即更新");
        game->tap("立即更新");
    }
    // Like fetch(), but also waits for the notices, which come only after the installation. Tests
    // that expect a refusal call fetch() and wait for the message themselves.
    void accept(const std::vector<File>& contents, int number, int base = 5216) {
        fetch(contents, number, base);
        until("btn_know");
    }

    const SigningKeyPair key = generateSigningKeyPair();
    const File newTip{"tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "新的"})"};
};

TEST_F(SignedUpdateTest, OnlyUpdatesSignedForThisVersionAreInstalled) {
    const File other{"texts/other.json", "{}"};
    const std::vector<File> contents{newTip, other};
    // Covers both files for version 5300. The cases below use it with other contents or with a
    // changed text.
    const File genuine = signature(contents, 5300, key);
    // The player sees the same message in each case, so the logged line has to tell which check
    // refused. An update signed for 5250 but offered as 5300, for example, has a valid signature
    // and fails only by its number.
    const struct {
        const char* attack;
        std::vector<File> archive;
        const char* logged;
    } cases[] = {
        {"unsigned", contents, "not signed with the key"},
        {"signed by somebody else",
         {newTip, other, signature(contents, 5300, generateSigningKeyPair())},
         "not signed with the key"},
        {"an old one as if it were new", {newTip, other, signature(contents, 5250, key)}, "the update to version 5250"},
        {"its version changed",
         {newTip, other, {genuine.name, std::regex_replace(genuine.text, std::regex("5300"), "5301")}},
         "not signed with the key"},
        {"a file changed", {newTip, {other.name, "{ }"}, genuine}, "other.json is not what was signed"},
        {"a file added", {newTip, other, {"texts/more.json", "{}"}, genuine}, "more.json is not what was signed"},
        {"a file left out", {newTip, genuine}, "lacks texts/other.json"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.attack);
        offer(5300, fs::file_size(zip(c.archive)));
        launch();
        until("立即更新");
        game->tap("立即更新");
        until("更新包不完整");
        EXPECT_TRUE(theLog().recentLinesContain(c.logged));
        EXPECT_EQ(clientVersion(), 5216);
        EXPECT_NE(tip(), "新的");
        EXPECT_FALSE(fs::exists(data / "updateres"));
        EXPECT_FALSE(fs::exists(data / unpackedUpdateFolder));
    }
    // The same files with a fitting signature are accepted, so none of the refusals above left
    // anything behind that stands in the way.
    accept(contents, 5300);
    EXPECT_EQ(clientVersion(), 5300);
    EXPECT_EQ(tip(), "新的");
}

// Otherwise, the program would consider itself up to date, and refuse the update that has all files.
TEST_F(SignedUpdateTest, AnUpdateFromALaterVersionThanTheInstalledOneIsRefused) {
    const File other{"texts/other.json", "{}"};
    // Holds only what changed after 5300, while 5216 is installed. Everything from between would
    // be lacking, so it is refused although its signature is valid.
    fetch({other}, 5301, 5300);
    until("更新包不完整");
    EXPECT_TRUE(theLog().recentLinesContain("lacks what has changed between version 5216 and 5300"));
    EXPECT_EQ(clientVersion(), 5216);
    accept({newTip, other}, 5301);
    EXPECT_EQ(tip(), "新的");
    // The base of 5300 is below the installed 5301, so nothing is left out and the update fits.
    accept({other}, 5302, 5300);  // This update contains more than what is missing.
    EXPECT_EQ(clientVersion(), 5302);
}

TEST_F(SignedUpdateTest, OlderUpdatesAreNotInstalledOverNewerOnes) {
    accept({newTip}, 5300);
    // Takes away the handler that offer() set, so that the fixed reply below is used. It offers
    // 5250 to a program that has 5300.
    servers.setRequestHandler(nullptr);
    servers.setReply(version, R"({"st": 1, "url": "http://cdn/files/update.zip", "vn": 5250})");
    launch();
    until("loginBtn");
    EXPECT_EQ(clientVersion(), 5300);
}

TEST_F(SignedUpdateTest, InstalledUpdatesAreVerifiedAtEachStart) {
    // Each of these leaves a folder that does not match its signatures: a changed file, an added
    // one, a version nobody signed, no signatures at all, and a gap between versions.
    const std::function<void()> attacks[] = {
        [this] { data.put("updateres/tables/data_tips_tips.jsonl", R"({"id": 1, "tips": "坏的"})"); },
        [this] { data.put("updateres/texts/more.json", "{}"); },
        [this] { data.put("updateres/version", "9999"); },
        [this] {
            fs::remove_all(data / "updateres/signatures");
        },        // An earlier build without a key leaves the update like this.
        [this] {  // what came between the package and the newest one
            // What remains fits the signature of 5301, but that one builds on 5300. Without the
            // signature of 5300 nothing leads from the package to it, and the loss of the table
            // has to be noticed.
            fs::remove(data / "updateres/signatures/5300");
            fs::remove(data / "updateres/tables/data_tips_tips.jsonl");
        },
    };
    for (const auto& attack : attacks) {
        accept({newTip, {"texts/a.json", "{}"}}, 5300);
        // Two updates in a row, so the tip comes from 5300 and the other file from 5301. Both
        // signatures are needed to verify the folder.
        accept({{"texts/a.json", R"({"b": "c"})"}}, 5301, 5300);  // This update contains only what has changed.
        launch();
        EXPECT_EQ(clientVersion(), 5301);
        EXPECT_EQ(tip(), "新的");
        // Ends the program before the files are changed, so that the next start is the first to
        // read them.
        game.reset();
        attack();
        launch();
        EXPECT_EQ(clientVersion(), 5216);
        EXPECT_NE(tip(), "坏的");
        EXPECT_FALSE(fs::exists(data / "updateres"));
    }
}

TEST_F(SignedUpdateTest, SignedUpdatesChangeTheServersAndFallBackToThoseOfThePackage) {
    const std::string name = "tables/data_url.jsonl", known = Files::readFileAt("assets/" + name).value();
    const auto leadingTo = [&](const std::string& place) {
        return std::regex_replace(known, std::regex("http://127.0.0.1:8080/ludra"), place);
    };
    // Nothing is expected to answer at port 9, so `gone` stands for servers that have been shut
    // down.
    const std::string here = leadingTo(servers.url()), gone = leadingTo("http://127.0.0.1:9");
    // A copy of the assets, because the addresses in the package itself have to be changed.
    fs::copy("assets", own / "assets", fs::copy_options::recursive);
    // First only the update knows the working servers, then only the package does. The notices
    // must appear both times, so the program has to use the new addresses and also to return to
    // the old ones.
    for (const auto& [packaged, updated] : {std::pair(gone, here), std::pair(here, gone)}) {
        own.put("assets/" + name, packaged);
        data.put("updateres/version", "5250");
        data.put("updateres/" + name, updated);
        data.put("updateres/signatures/5250", signature({{name, updated}}, 5250, key).text);
        const Context run{LaunchOptions{.dataFolder = data, .assetsFolder = own / "assets", .isOffscreen = true}};
        replaceUpdateKeyForTests(key.publicKeyHex);
        startGame();
        Pilot().waitUntilVisible("btn_know", 5);
        EXPECT_EQ(clientVersion(), 5250) << "the rest of the update stays";
    }
}

// An outage, or somebody who blocks the https servers of an update, must not send the password to an http server.
TEST_F(SignedUpdateTest, UnreachableServersAreNotReplacedByLessSecureOnes) {
    const std::string name = "tables/data_url.jsonl", known = Files::readFileAt("assets/" + name).value();
    const auto leadingTo = [&](const std::string& place) {
        return std::regex_replace(known, std::regex("http://127.0.0.1:8080/ludra"), place);
    };
    // The update names https servers that do not answer, while the http servers of the package
    // would. Falling back to them is just what must not happen here.
    const std::string blocked = leadingTo("https://127.0.0.1:9");
    fs::copy("assets", own / "assets", fs::copy_options::recursive);
    own.put("assets/" + name, leadingTo(servers.url()));
    data.put("updateres/version", "5250");
    data.put("updateres/" + name, blocked);
    data.put("updateres/signatures/5250", signature({{name, blocked}}, 5250, key).text);
    const Context run{LaunchOptions{.dataFolder = data, .assetsFolder = own / "assets", .isOffscreen = true}};
    replaceUpdateKeyForTests(key.publicKeyHex);
    startGame();
    Pilot pilot;
    pilot.waitUntilVisible("直接进入", 5);
    pilot.runCommand("tap 直接进入");
    pilot.waitUntilVisible("loginBtn", 5);
    // Not a single request may have reached the http servers. The text after << is evaluated only
    // on failure, so front() is not called on an empty list.
    EXPECT_TRUE(servers.receivedRequests().empty()) << servers.receivedRequests().front().path;
    EXPECT_EQ(encodeRequest(request::logInAccount, {}).url, "https://127.0.0.1:9/login.php");
}

// Otherwise, two crashes would be enough to send the password to an http server again.
TEST_F(SignedUpdateTest, ServersOfADroppedUpdateCountUntilThereIsANewPackage) {
    const std::string name = "tables/data_url.jsonl", known = Files::readFileAt("assets/" + name).value();
    const auto leadingTo = [&](const std::string& place) {
        return std::regex_replace(known, std::regex("http://127.0.0.1:8080/ludra"), place);
    };
    const std::string secure = leadingTo("https://127.0.0.1:9");
    fs::copy("assets", own / "assets", fs::copy_options::recursive);
    own.put("assets/" + name, leadingTo(servers.url()));
    const auto install = [&] {
        data.put("updateres/version", "5250");
        data.put("updateres/" + name, secure);
        data.put("updateres/signatures/5250", signature({{name, secure}}, 5250, key).text);
    };
    // Edits the addresses that the program has stored outside of updateres. value() throws if
    // there are none, so an earlier start must have stored them.
    const auto changeKept = [this](const char* from, const char* to) {
        const std::string kept = Files::readFileAt(data / "updateservers.json").value();
        data.put("updateservers.json", std::regex_replace(kept, std::regex(from), to));
    };
    // The starts share one data folder and build on each other, so their order matters. The https
    // addresses outlive the update when it is dropped after two failures or for damage. They are
    // given up when their text no longer fits the signature, or when they were stored with another
    // package.
    const struct {
        const char* name;
        std::function<void()> before;
        int version;
        bool isSecure;
    } starts[] = {
        {"installed", install, 5250, true},
        {"after two failed starts",
         [&] {
             // Both marks together stand for two failed starts in a row.
             for (const char* mark : {"updateres.starts", "updateres.starts2"}) data.put(mark, "");
         },
         5216, true},
        {"later", [] {}, 5216, true},
        {"after a file was damaged",
         [&] {
             install();
             // A file that the signature does not cover makes the whole update invalid, but its
             // signed addresses still count.
             data.put("updateres/texts/other.json", "{}");
         },
         5216, true},
        {"with addresses that were not signed", [&] { changeKept("127.0.0.1:9", "evil.example"); }, 5216, false},
        {"installed again", install, 5250, true},
        {"with a new package",
         [&] {
             fs::remove_all(data / "updateres");
             // The stored addresses now claim to come from package 5215, which makes the present
             // 5216 a new package whose own addresses apply again.
             changeKept("5216", "5215");
         },
         5216, false},
    };
    for (const auto& start : starts) {
        SCOPED_TRACE(start.name);
        start.before();
        const Context run{LaunchOptions{.dataFolder = data, .assetsFolder = own / "assets", .isOffscreen = true}};
        replaceUpdateKeyForTests(key.publicKeyHex);
        startGame();
        // The https servers do not answer, so only the button to try again appears. With the
        // package's addresses the test servers respond and the notices open.
        Pilot().waitUntilVisible(start.isSecure ? "重试" : "btn_know", 5);
        EXPECT_EQ(clientVersion(), start.version);
        const std::string server = start.isSecure ? "https://127.0.0.1:9" : servers.url();
        EXPECT_EQ(encodeRequest(request::logInAccount, {}).url, server + "/login.php");
    }
}

TEST_F(SignedUpdateTest, ServerAddressesOutsideTheUpdateAreIgnored) {
    const std::string name = "tables/data_url.jsonl", known = Files::readFileAt("assets/" + name).value();
    // Lies in the data folder but not in updateres. The signed update has no address table, so
    // this file must not be taken for a part of it.
    data.put(name, std::regex_replace(known, std::regex("127.0.0.1:8080"), "evil.example"));
    accept({newTip}, 5300);
    EXPECT_TRUE(serverAddressRowsFromSignedUpdate().isNull()) << serverAddressRowsFromSignedUpdate().toJson();
}

// Follows the steps that docs/updates.md gives to operators.
TEST_F(SignedUpdateTest, TheSigningToolMakesKeysAndSignsArchives) {
    // SDL allocates the path and expects SDL_free for it. The tool is looked up in the folder of
    // the test program.
    const std::unique_ptr<char, decltype(&SDL_free)> here(SDL_GetBasePath(), SDL_free);
    // True if the tool ends with status 0. What it prints goes to the file "told", from which the
    // key is read.
    const auto run = [&](const std::string& arguments) {
        const std::string command = fmt::format("{}sign {} > {}", here.get(), arguments, own / "told");
        return std::system(command.c_str()) == 0;
    };
    const std::string archive = zip({newTip}), keyFile = own / "update.key";
    ASSERT_TRUE(run("new-key " + keyFile));
    // The output begins with the public key in 64 digits. It replaces the key of the fixture, so
    // the program accepts only what this tool has signed.
    updateKey = Files::readFileAt(own / "told").value().substr(0, 64);
    // The private key may be read by its owner alone.
    EXPECT_EQ(fs::status(keyFile).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_FALSE(run("new-key " + keyFile + " 2>&1")) << "an existing key must not be overwritten";

    // Signed for 5299 first and then for 5300. If the first signature stayed in the archive, the
    // offer of 5300 would be refused because of its version.
    ASSERT_TRUE(run(archive + " 5216 5299 " + keyFile));
    ASSERT_TRUE(run(archive + " 5216 5300 " + keyFile)) << "signing again replaces the signature";
    offer(5300, fs::file_size(archive));
    launch();
    until("立即更新");
    game->tap("立即更新");
    until("btn_know");
    EXPECT_EQ(tip(), "新的");

    // The tool accepts each top-level name found in the assets, which keeps its list in step with
    // the real folders. Below, a path that begins with "assets/" itself is refused, as its files
    // would end up one level too deep.
    for (const auto& folder : fs::directory_iterator("assets"))
        EXPECT_TRUE(run(zip({{folder.path().filename().string() + "/a", "x"}}) + " 5216 5300 " + keyFile)) << folder;
    EXPECT_FALSE(run(zip({{"assets/" + newTip.name, newTip.text}}) + " 5216 5300 " + keyFile + " 2>&1"));
}

TEST(UpdatePopup, DownloadSizesAreShownInShortUnits) {
    // Kilobytes are cut to whole ones, so 1536 bytes give 1KB and not 2KB. Megabytes have two
    // decimals: 3 << 20 is 3 × 1024 × 1024, hence 3.00M.
    for (const auto& [bytes, text] : {std::pair{512, "512B"}, {1536, "1KB"}, {3 << 20, "3.00M"}})
        EXPECT_EQ(byteSizeText(bytes), text);
}
