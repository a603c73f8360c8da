#include <SDL_filesystem.h>
#include <SDL_stdinc.h>

#include <charconv>
#include <cstdio>
#include <filesystem>

#include "data/Texts.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/HttpClient.h"
#include "engine/ParseFloat.h"
#include "engine/Pilot.h"
#include "engine/Settings.h"
#include "standin/StandinServers.h"
#include "start/PilotCommands.h"
#include "start/SandboxShop.h"
#include "start/Start.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

struct Wishes {
    LaunchOptions options;
    std::string pilot, shots = "shots";
    bool eye = false, flicker = false, demo = false, cheat = false, help = false;
};

template <class T>
bool read(std::string_view word, T& number) {
    const char* const end = word.data() + word.size();
    std::from_chars_result result;
    if constexpr (std::is_floating_point_v<T>)
        result = parseFloat(word, number);
    else
        result = std::from_chars(word.data(), end, number);
    return result.ec == std::errc() && result.ptr == end;
}

bool readSize(std::string_view word, LaunchOptions& options) {
    const auto x = word.find('x');
    return x != word.npos && read(word.substr(0, x), options.windowWidth) &&
           read(word.substr(x + 1), options.windowHeight) && options.windowWidth > 0 && options.windowHeight > 0;
}

struct Argument {
    std::string_view name, value, tells;  // no value: a switch
    bool (*take)(Wishes& wishes, std::string_view value);
};

const Argument arguments[] = {
    {"--standin", "", "play with stand-in servers inside the program",
     [](Wishes& wishes, std::string_view) { return wishes.options.runsStandInServers = true; }},
    {"--servers", "URL", "send every request there",
     [](Wishes& wishes, std::string_view url) {
         return wishes.options.serverUrlOverride = url, url.find("://") != url.npos;
     }},
    {"--offscreen", "", "no window and no sound, as fast as the machine can",
     [](Wishes& wishes, std::string_view) { return wishes.options.isOffscreen = true; }},
    {"--size", "640x960", "of the window, in pixels",
     [](Wishes& wishes, std::string_view size) { return readSize(size, wishes.options); }},
    {"--pilot", "FILE", "a script that plays; a folder of its name may hold answers for it",
     [](Wishes& wishes, std::string_view file) { return wishes.pilot = file, !file.empty(); }},
    {"--shots", "FOLDER", "where its pictures go; otherwise shots",
     [](Wishes& wishes, std::string_view folder) { return wishes.shots = folder, !folder.empty(); }},
    {"--eye", "", "tell what cannot be read on them, and go on after a failure",
     [](Wishes& wishes, std::string_view) { return wishes.eye = true; }},
    {"--flicker", "", "tell where the screen blinks or jumps; its pictures show the frames around",
     [](Wishes& wishes, std::string_view) { return wishes.flicker = true; }},
    {"--data", "FOLDER", "where the program writes; otherwise the user's own",
     [](Wishes& wishes, std::string_view folder) { return wishes.options.dataFolder = folder, !folder.empty(); }},
    {"--seed", "N", "the same chance each time",
     [](Wishes& wishes, std::string_view seed) { return read(seed, wishes.options.randomSeed); }},
    {"--now", "TIME", "the date to start from, in seconds since 1970",
     [](Wishes& wishes, std::string_view time) { return read(time, wishes.options.startUnixSecondsOverride); }},
    {"--demo", "", "the examples of the toolkit instead of the game",
     [](Wishes& wishes, std::string_view) { return wishes.demo = true; }},
    {"--cheat", "", "a menu for testers on the home screen",
     [](Wishes& wishes, std::string_view) { return wishes.cheat = true; }},
    {"--help", "", "this list", [](Wishes& wishes, std::string_view) { return wishes.help = true; }},
};

// What is wrong with the command line; nothing if it is fine.
std::string read(int count, char** words, Wishes& wishes) {
    for (int i = 1; i < count; ++i) {
        const auto known = std::find_if(std::begin(arguments), std::end(arguments),
                                        [&](const Argument& argument) { return argument.name == words[i]; });
        if (known == std::end(arguments)) return fmt::format("there is no argument {}", words[i]);
        if (known->value.empty()) {
            known->take(wishes, "");
        } else if (++i == count || !known->take(wishes, words[i])) {
            return fmt::format("it is written: {} {}", known->name, known->value);
        }
    }
    return {};
}

// What the program brings along lies beside it, or beside the folder that it was built in. The current directory may be
// anybody's, and only counts where a system does not say where the program is.
std::string packageFolder() {
    const std::unique_ptr<char, decltype(&SDL_free)> own(SDL_GetBasePath(), SDL_free);
    if (!own) return "";
    const std::string beside = own.get();
    return std::filesystem::exists(beside + "assets") ? beside : beside + "../";
}

// Whoever closes the window hears what will be lost, and may do so all the same.
void watchSaving(StandinServers& standin, Scope& watching) {
    const auto tell = [&standin] {
        showToast(standin.takeSaveFileProblem(), 5);
        setPermanentToast(standin.reasonNotSaved());
    };
    watching.runEvery(1, tell, {.usesRealTime = true});
    app().onCloseRequestMayQuit = [&standin, question = WeakRef<Popup>()]() mutable {
        if (standin.reasonNotSaved().empty() || question) return true;
        question = openPopup<QuestionPopup>({.text = tr("@lastChance"), .onConfirmed = [] { app().quit(); }});
        return false;
    };
}

}  // namespace

int main(int count, char** words) {
    Wishes wishes;
    if (const std::string wrong = read(count, words, wishes); !wrong.empty()) {
        fmt::print(stderr, "{}; --help lists them all\n", wrong);
        return 2;
    }
    if (wishes.help) {
        for (const Argument& argument : arguments)
            fmt::print("{:<12}{:<9}{}\n", argument.name, argument.value, argument.tells);
        return 0;
    }
    const std::string package = packageFolder();
    wishes.options.assetsFolder = package + "assets";
    std::optional<StandinServers> standin;
    if (wishes.options.runsStandInServers)
        wishes.options.serverUrlOverride =
            standin.emplace(package + "standin", package + "assets", wishes.options.startUnixSecondsOverride).url();
    Context context(std::move(wishes.options));
    if (!app().isReady()) return 1;
    Scope watching;
    if (standin) httpClient().standInToken = standin->requireToken();
    if (standin) standin->stopRecordingRequests();
    if (standin) setPlatform(std::make_unique<SandboxShop>());
    if (standin) standin->setRepliesFrom(std::filesystem::path(wishes.pilot).replace_extension().string());
    std::error_code refused = files().lockDataFolder();
    if (!refused) refused = settings().loadError();
    if (!refused && standin) refused = standin->loadAndKeepAccounts(files().pathInDataFolder("standin.json"));
    if (refused) {
        showDataFolderError(refused);
    } else {
        const auto keep = [&] {  // whoever removes the folder removes the claim
            const std::error_code lost = files().lockDataFolder();
            if (!lost) return;
            if (standin) standin->stopSaving();
            watching.cancelAll();
            showDataFolderError(lost);
        };
        watching.runEvery(1, keep, {.usesRealTime = true});
        if (standin) watchSaving(*standin, watching);
        settings().set("demo", wishes.demo);
        settings().set("cheat", wishes.cheat);
        startGame();
    }
    if (!wishes.pilot.empty()) {
        Pilot pilot(wishes.shots, wishes.eye);
        if (wishes.flicker) pilot.enableFlickerReports();
        addPilotCommands(pilot);
        const auto change = [&](Pilot&, std::string_view rest) {
            try {
                standin->withAccount(rest);
            } catch (const std::invalid_argument& slip) {
                throw Pilot::Failure(slip.what());
            }
        };
        if (standin) pilot.addCommand("account", change);
        const bool played = pilot.runScript(wishes.pilot);
        if (standin) standin->endPlayerSession(theClock().unixSeconds());
        endCrashWatchOnQuickExit();
        return played ? 0 : 1;
    }
    app().runUntilQuit();
    if (standin) standin->endPlayerSession(theClock().unixSeconds());
    endCrashWatchOnQuickExit();
    return 0;
}
