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

struct CommandLine {
    LaunchOptions options;
    std::string pilotScript, screenshotFolder = "shots";
    bool checksReadability = false, reportsFlicker = false, showsDemo = false, hasCheatMenu = false, showsHelp = false;
};

// Accepts a text only if all of it is a number. For integers, "12" gives 12, while "12px" fails
// because reading stops at the p, before end. An empty text, a leading space or a number too large
// for T gives an error code instead.
template <class T>
bool parseNumber(std::string_view text, T& number) {
    const char* const end = text.data() + text.size();
    std::from_chars_result result;
    if constexpr (std::is_floating_point_v<T>)
        result = parseFloat(text, number);
    else
        result = std::from_chars(text.data(), end, number);
    return result.ec == std::errc() && result.ptr == end;
}

// Splits at the first x, so "640x960" gives 640 and 960. "640x" fails on its empty second part,
// "640x960x2" on the leftover "x2", and "0x960" on the check for positive sizes. The width may
// already be stored when the height fails, so the options count only if this returns true.
bool parseWindowSize(std::string_view text, LaunchOptions& options) {
    const auto x = text.find('x');
    return x != text.npos && parseNumber(text.substr(0, x), options.windowWidth) &&
           parseNumber(text.substr(x + 1), options.windowHeight) && options.windowWidth > 0 && options.windowHeight > 0;
}

// One row of the table that drives both the parser and the list printed by --help. A new argument
// needs only a new row in arguments. Since apply is a plain function pointer, its lambda can't
// capture anything and has to work through commandLine.
struct Argument {
    // An argument without a placeholder is a switch.
    std::string_view name, valuePlaceholder, description;
    // Returns false if the value is not valid.
    bool (*apply)(CommandLine& commandLine, std::string_view value);
};

const Argument arguments[] = {
    {"--standin", "", "run stand-in servers inside the program, and play with them",
     [](CommandLine& line, std::string_view) { return line.options.runsStandInServers = true; }},
    {"--servers", "URL", "send every request to this address",
     [](CommandLine& line, std::string_view url) {
         // The comma operator stores the value first and then returns the result of the check.
         // Other rows with values do the same, so a rejected value stays in the command line, but
         // main exits then.
         return line.options.serverUrlOverride = url, url.find("://") != url.npos;
     }},
    {"--offscreen", "", "open no window, play no sound, and run as fast as possible",
     [](CommandLine& line, std::string_view) { return line.options.isOffscreen = true; }},
    {"--size", "640x960", "set the size of the window in pixels",
     [](CommandLine& line, std::string_view size) { return parseWindowSize(size, line.options); }},
    {"--pilot", "FILE", "play this script; a folder with its name may contain replies for it",
     [](CommandLine& line, std::string_view file) { return line.pilotScript = file, !file.empty(); }},
    {"--shots", "FOLDER", "save the script's screenshots here instead of in shots",
     [](CommandLine& line, std::string_view folder) { return line.screenshotFolder = folder, !folder.empty(); }},
    {"--eye", "", "report texts on screenshots that are hard to read, and go on after a failure",
     [](CommandLine& line, std::string_view) { return line.checksReadability = true; }},
    {"--flicker", "", "report where the screen blinks or jumps, with screenshots of these frames",
     [](CommandLine& line, std::string_view) { return line.reportsFlicker = true; }},
    {"--data", "FOLDER", "store settings and accounts here instead of in the user's folder",
     [](CommandLine& line, std::string_view folder) { return line.options.dataFolder = folder, !folder.empty(); }},
    {"--seed", "N", "repeat the same random numbers each time",
     [](CommandLine& line, std::string_view seed) { return parseNumber(seed, line.options.randomSeed); }},
    {"--now", "TIME", "start at this date, in seconds since 1970",
     [](CommandLine& line, std::string_view time) { return parseNumber(time, line.options.startUnixSecondsOverride); }},
    {"--demo", "", "show examples of the user interface instead of the game",
     [](CommandLine& line, std::string_view) { return line.showsDemo = true; }},
    {"--cheat", "", "add a menu for testers to the home screen",
     [](CommandLine& line, std::string_view) { return line.hasCheatMenu = true; }},
    {"--help", "", "print this list", [](CommandLine& line, std::string_view) { return line.showsHelp = true; }},
};

// Returns what is wrong with the arguments, or an empty text.
std::string parseArguments(int count, char** texts, CommandLine& commandLine) {
    // Counting starts at 1 because the first text is the name of the program. If an argument is
    // given twice, the later value replaces the earlier one.
    for (int i = 1; i < count; ++i) {
        const auto argument =
            std::ranges::find(arguments, std::string_view(texts[i]), [](const Argument& known) { return known.name; });
        if (argument == std::end(arguments)) return fmt::format("unknown argument {}", texts[i]);
        if (argument->valuePlaceholder.empty()) {
            // The result doesn't matter here, since each switch returns the true that it has just
            // stored. For an argument with a value, ++i must come before the comparison, so that a
            // missing value is noticed before texts[i] is read. The next text is taken whatever it
            // looks like: "--shots --eye" names a folder "--eye".
            argument->apply(commandLine, "");
        } else if (++i == count || !argument->apply(commandLine, texts[i])) {
            return fmt::format("usage: {} {}", argument->name, argument->valuePlaceholder);
        }
    }
    return {};
}

// The assets lie beside the program, or beside the folder that it was built in. The current directory counts only on
// systems that don't say where the program is, because it may belong to anybody.
std::string packageFolder() {
    // SDL hands over the ownership of this text, so SDL_free has to release it. The path ends with
    // a separator, which is why names can be appended directly.
    const std::unique_ptr<char, decltype(&SDL_free)> sdlPath(SDL_GetBasePath(), SDL_free);
    if (!sdlPath) return "";
    const std::string programFolder = sdlPath.get();
    return std::filesystem::exists(programFolder + "assets") ? programFolder : programFolder + "../";
}

// Tells the player when the stand-in servers cannot save the game, and asks again before the window closes.
void reportSaveProblems(StandinServers& standin, Scope& owner) {
    // This holds a reference to standin, which therefore has to outlive the tasks of owner. In
    // main, standin is declared before scope and so is destroyed after it.
    const auto report = [&standin] {
        showToast(standin.takeSaveFileProblem(), 5);
        setPermanentToast(standin.reasonNotSaved());
    };
    owner.runEvery(1, report, {.usesRealTime = true});
    // The lambda is mutable because it remembers its question between calls. The first close
    // request with unsaved changes opens the question and is refused. A second one while the
    // question is still there is let through, so the player can't get stuck.
    app().mayQuitOnCloseRequest = [&standin, question = WeakRef<Popup>()]() mutable {
        if (standin.reasonNotSaved().empty() || question) return true;
        question = openPopup<QuestionPopup>({.text = tr("@lastChance"), .onConfirmed = [] { app().quit(); }});
        return false;
    };
}

// Another program may take over the data folder, or somebody may delete it. Then nothing can be saved any more.
void watchDataFolder(StandinServers* standin, Scope& owner) {
    // Locking again each second shows whether the folder is still ours. On an error, cancelAll
    // ends this check as well, so the error is shown once and not each second. After that call
    // only the local error is used, none of the captures.
    const auto check = [standin, &owner] {
        const std::error_code error = files().lockDataFolder();
        if (!error) return;
        if (standin) standin->stopSaving();
        owner.cancelAll();
        showDataFolderError(error);
    };
    owner.runEvery(1, check, {.usesRealTime = true});
}

// Returns whether the script was played to its end.
bool playPilotScript(const CommandLine& commandLine, StandinServers* standin) {
    Pilot pilot(commandLine.screenshotFolder, commandLine.checksReadability);
    if (commandLine.reportsFlicker) pilot.enableFlickerReports();
    addPilotCommands(pilot);
    const auto changeAccount = [standin](Pilot&, std::string_view command) {
        try {
            standin->withAccount(command);
        } catch (const std::invalid_argument& error) {
            throw Pilot::Failure(error.what());
        }
    };
    if (standin) pilot.addCommand("account", changeAccount);
    return pilot.runScript(commandLine.pilotScript);
}

}  // namespace

// Returns 2 for wrong arguments, 1 if the app isn't ready or a script fails, and 0 otherwise. An
// error in the data folder alone doesn't change the result.
int main(int argumentCount, char** argumentTexts) {
    CommandLine commandLine;
    if (const std::string error = parseArguments(argumentCount, argumentTexts, commandLine); !error.empty()) {
        fmt::print(stderr, "{}; --help lists all arguments\n", error);
        return 2;
    }
    if (commandLine.showsHelp) {
        // The columns are 12 and 9 characters wide. The longest name, --offscreen, has 11, so one
        // space remains; a longer name would touch the next column.
        for (const Argument& argument : arguments)
            fmt::print("{:<12}{:<9}{}\n", argument.name, argument.valuePlaceholder, argument.description);
        return 0;
    }
    const std::string package = packageFolder();
    commandLine.options.assetsFolder = package + "assets";
    std::optional<StandinServers> standin;
    if (commandLine.options.runsStandInServers)
        commandLine.options.serverUrlOverride =
            standin.emplace(package + "standin", package + "assets", commandLine.options.startUnixSecondsOverride)
                .url();
    Context context(std::move(commandLine.options));
    if (!app().isReady()) return 1;
    Scope scope;
    if (standin) {
        httpClient().standInToken = standin->requireToken();
        standin->stopRecordingRequests();
        setPlatform(std::make_unique<SandboxShop>());
        // Without its extension, the path of the script names the folder of its replies:
        // "tests/shop.txt" becomes "tests/shop".
        standin->setRepliesFrom(std::filesystem::path(commandLine.pilotScript).replace_extension().string());
    }
    // The first error is kept and the later steps are skipped. So the accounts aren't loaded from
    // a folder that could not be locked.
    std::error_code error = files().lockDataFolder();
    if (!error) error = settings().loadError();
    if (!error && standin) error = standin->loadAndKeepAccounts(files().pathInDataFolder("standin.json"));
    if (error) {
        showDataFolderError(error);
    } else {
        watchDataFolder(standin ? &*standin : nullptr, scope);
        if (standin) reportSaveProblems(*standin, scope);
        // Both values are set on each start, also to false, so that an older value in the settings
        // doesn't count. This has to come before startGame.
        settings().set("demo", commandLine.showsDemo);
        settings().set("cheat", commandLine.hasCheatMenu);
        startGame();
    }
    // This part also runs after an error, when the game hasn't started, so that the message about
    // the data folder can be seen.
    bool isSuccessful = true;
    if (commandLine.pilotScript.empty())
        app().runUntilQuit();
    else
        isSuccessful = playPilotScript(commandLine, standin ? &*standin : nullptr);
    if (standin) standin->endPlayerSession(theClock().unixSeconds());
    endCrashWatchIfQuickExit();
    return isSuccessful ? 0 : 1;
}
