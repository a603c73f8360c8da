#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <fstream>
#include <regex>
#include <span>

#include "data/Json.h"
#include "engine/Files.h"
#include "standin/StoredName.h"

// The linker silently merges two definitions with the same name. What only one file needs belongs into an unnamed
// namespace.
TEST(Sources, EveryNameIsDefinedInOneFile) {
    const std::regex type(R"(^(?:class|struct|union|enum class|enum) (\w+)(?: [:{].*)?$)"),
        function(R"(^inline [^=]*?(\w+\([^)]*\))[^;]*\{.*)"),
        constant(R"(^inline constexpr (?:[\w:<>*]+ )+(\w+)(?:\[| = |\{).*)");
    std::map<std::string, std::string> definedIn;
    for (const char* folder : {"src", "standin", "tests"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            const std::string path = file.path().string();
            if (!path.ends_with(".h") && !path.ends_with(".cpp")) continue;
            std::vector<std::string> spaces;
            std::ifstream source(path);
            for (std::string line; std::getline(source, line);) {
                if (line.starts_with("namespace ") && line.ends_with("{")) spaces.push_back(line.substr(10));
                if (line.starts_with("}  // namespace") && !spaces.empty()) spaces.pop_back();
                std::smatch found;
                const bool named = std::regex_match(line, found, type) || std::regex_match(line, found, function) ||
                                   std::regex_match(line, found, constant);
                if (!named || std::ranges::find(spaces, "{") != spaces.end()) continue;
                const std::string name = fmt::format("{}{}", fmt::join(spaces, ""), found[1].str());
                const std::string& first = definedIn.emplace(name, path).first->second;
                EXPECT_EQ(first, path) << "both files define " << name
                                       << "; rename one, or move it into an unnamed namespace";
            }
        }
    EXPECT_GT(definedIn.size(), 500u);
}

// A `List` returns a blank record beyond its end, and an empty `CheckedPointer` ends only the running handler, where a
// plain vector or pointer would end the program.
TEST(Sources, ClientCodeUsesListAndCheckedPointer) {
    const std::regex found(
        R"(\b(OwnedItem|OwnedItems|LineUpHero|WornItem|SlotAssignment|SupportSlot|ListedPlayer|ChapterProgress|OpenScreen|VolumeBook|Candidate|Card)\* ?(const )?\w+ = )");
    for (const char* folder : {"src/data", "src/net", "src/ui", "src/game", "src/start"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            std::ifstream source(file.path());
            for (std::string line; std::getline(source, line);) {
                EXPECT_EQ(line.find("std::vector"), line.npos)
                    << file.path() << ": " << line << "\nUse List instead of std::vector.";
                EXPECT_FALSE(std::regex_search(line, found))
                    << file.path() << ": " << line << "\nUse CheckedPointer instead of a plain pointer.";
            }
        }
}

// A misspelt name would stop the servers only when somebody plays there, and two features with the same name would
// overwrite each other's values.
TEST(Sources, StoredNamesOfAccountsAreDeclaredOnce) {
    std::map<std::string, std::string> files;
    for (const auto& file : std::filesystem::directory_iterator("standin"))
        if (file.path().extension() == ".cpp") files[file.path().filename()] = Files::readFileAt(file.path()).value();
    const auto found = [](const std::string& text, const std::string& pattern) {
        const std::regex regex(pattern);
        std::vector<std::smatch> all(std::sregex_iterator(text.begin(), text.end(), regex), {});
        return all;
    };
    std::map<std::string, std::string> keptBy;
    for (const auto& [file, text] : files)
        for (const std::smatch& keeps : found(text, R"(\bconst StoredNamesRegistration \w+ = \{([^}]*)\})")) {
            const std::string list = keeps[1];
            for (const std::smatch& name : found(list, R"x("(\w+)")x"))
                EXPECT_EQ(keptBy.emplace(name[1], file).first->second, file)
                    << "both files declare the stored name " << name[1] << "; rename one of the two";
        }
    std::size_t used = 0;
    for (const auto& [file, text] : files) {
        std::set<std::string> accounts, others;
        for (const std::smatch& one : found(text, R"(\bAccount[&*] (\w+))")) accounts.insert(one[1]);
        for (const std::smatch& one : found(text, R"(\bJson&? (\w+))")) others.insert(one[1]);
        for (const std::smatch& use : found(text, R"x((?:\b(\w+)|\(\*(\w+)\))\["(\w+)"\])x")) {
            const std::string who = use[1].matched ? use[1] : use[2];
            if (!accounts.contains(who) || others.contains(who)) continue;
            EXPECT_NO_THROW(StoredName::checkedName(use[3].str()))
                << file << ": " << use[3] << " is not declared; add it to the StoredNamesRegistration of its feature";
            ++used;
        }
        for (const char* pattern :
             {R"x(\bshared\(\)\["(\w+)"\])x", R"x((?:\.|->|\b)(?:todaysValue|storedValueFor)\("(\w+)"[,)])x",
              R"x(\bvalueForPeriod\((?:[^"();]|\([^()]*\))*"(\w+)")x"})
            for (const std::smatch& use : found(text, pattern)) {
                if (use[1].str().starts_with("data_")) continue;  // This is the name of a table.
                EXPECT_NO_THROW(StoredName::checkedName(use[1].str()))
                    << file << ": " << use[0]
                    << " uses an undeclared name; add it to the StoredNamesRegistration of its feature";
                ++used;
            }
    }
    EXPECT_GT(used, 1000u);
}

// Replies without a description are never tested in other forms, and nobody can see what the client relies on.
TEST(Sources, EveryReplyOfTheStandinServersIsDescribed) {
    std::set<std::string> promised;
    for (const auto& file : std::filesystem::directory_iterator("standin/promised")) {
        const Json requests = Json::parse(Files::readFileAt(file.path()).value());
        ASSERT_TRUE(requests.isWellFormed()) << file.path() << ": " << requests.parseError();
        for (const Json::Entry& entry : requests.entries()) {
            const std::string name = entry.key.toString();
            promised.insert(name.substr(0, name.find('@')));
        }
    }
    const std::regex answer(R"x(\{"(\w+\.\w+)", )x");
    std::size_t answers = 0;
    for (const auto& file : std::filesystem::directory_iterator("standin")) {
        if (file.path().extension() != ".cpp") continue;
        const std::string text = Files::readFileAt(file.path()).value();
        for (std::sregex_iterator one(text.begin(), text.end(), answer), end; one != end; ++one, ++answers)
            EXPECT_TRUE(promised.contains((*one)[1]))
                << file.path() << ": the reply to " << (*one)[1] << " has no description; add one in standin/promised";
    }
    EXPECT_GT(answers, 300u);
}

namespace {

using Words = std::set<std::string>;

// Returns all words in quotes that stand between `before` and `after`.
Words wordsOf(std::string_view text, std::string_view before, std::string_view after) {
    Words words;
    for (std::size_t at = text.find(before); at != text.npos; at = text.find(before, at + 1)) {
        const std::size_t from = at + before.size(), to = text.find('"', from);
        if (to == text.npos || text.compare(to, after.size(), after) != 0) continue;
        const std::string_view past =
            text.substr(0, at);  // Settings write their own keys, and missing nodes are logged.
        if (!past.ends_with("settings()") && !past.ends_with("ui")) words.emplace(text.substr(from, to - from));
    }
    return words;
}

std::string textOf(const std::filesystem::path& file) {
    return Files::readFileAt(file).value_or("");
}

// Returns the same words for all files of these folders, each with a file that contains it.
std::map<std::string, std::string> wordsIn(const std::vector<const char*>& folders, std::string_view before,
                                           std::string_view after) {
    std::map<std::string, std::string> words;
    for (const char* folder : folders)
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
            if (file.is_regular_file() && file.path().parent_path() != "standin/promised")
                for (const std::string& word : wordsOf(textOf(file), before, after))
                    words.emplace(word, file.path().string());
    return words;
}

}  // namespace

// A key that is written nowhere is misspelt, and always reads as blank.
TEST(Sources, EveryKeyThatTheClientReadsIsWrittenSomewhere) {
    const std::set<std::string> others = {
        "serverTime",   "errmsg",      "orderDebug",  // sent only by servers with a clock and texts of their own
        "lastOverTime",                               // for temporary costumes, which the stand-in servers do not give
        "pkgsize",                                    // for updates
        "deviceType",   "totalMemory",                // from phones
        "sessionId",    "nickname",                   // from the shops of phones
        "flip",         "rich",                       // elements and attributes of layouts
    };
    const std::vector<const char*> client = {"src/data", "src/net", "src/ui", "src/game", "src/start"};
    auto written = wordsIn({"standin", "assets/tables", "assets/layouts"}, "\"", "\"");
    written.merge(wordsIn(client, "{\"", "\""));
    auto read = wordsIn(client, "[\"", "\"]");
    read.merge(wordsIn(client, ".has(\"", "\")"));
    EXPECT_GT(read.size(), 900u);
    for (const auto& [key, file] : read)
        EXPECT_TRUE(written.contains(key) || others.contains(key))
            << file << ": the key " << key
            << " is read, but written nowhere; correct its spelling, or let the stand-in servers send it";
    for (const std::string& key : others)
        EXPECT_TRUE(read.contains(key) && !written.contains(key))
            << key << " needs no exception any more; remove it from the list in this test";
}

namespace {

// Returns all sources by their path without the extension, so that a header and its implementation are one entry.
std::map<std::string, std::string> sourcesIn(const char* root, const char* folder = "") {
    std::map<std::string, std::string> sources;
    for (const auto& file : std::filesystem::recursive_directory_iterator(std::string(root) + folder))
        if (file.path().extension() == ".h" || file.path().extension() == ".cpp")
            sources[std::filesystem::relative(file.path(), root).replace_extension().string()] += textOf(file);
    return sources;
}

std::vector<std::string> includedBy(const std::string& source) {
    std::vector<std::string> others;
    for (const std::string& header : wordsOf(source, "#include \"", "\""))
        others.push_back(std::filesystem::path(header).replace_extension().string());
    return others;
}

// Returns the words that a reply may contain, by the name of its request: all words of the file that answers it and of
// the files that it includes.
std::map<std::string, Words> wordsOfAnswers() {
    std::map<std::string, Words> words;
    const auto servers = sourcesIn("./", "standin");
    for (const auto& [path, source] : servers) {
        Words all = wordsOf(source, "\"", "\"");
        for (const std::string& other : includedBy(source))
            if (servers.contains(other)) all.merge(wordsOf(servers.at(other), "\"", "\""));
        for (const std::string& name : wordsOf(source, "{\"", "\", "))
            if (name.find('.') != name.npos) words[name].insert(all.begin(), all.end());
    }
    for (const auto& file : std::filesystem::directory_iterator("standin/replies")) {
        const std::string name = file.path().stem().string();
        words[name.substr(0, name.find('@'))].merge(wordsOf(textOf(file), "\"", "\""));
    }
    return words;
}

// Returns the columns of the tables that a source names.
Words columnsIn(const std::string& source) {
    static std::map<std::string, Words> tables;
    Words columns;
    for (const std::string& name : wordsOf(source, "\"data_", "\"")) {
        const auto [table, fresh] = tables.try_emplace(name);
        if (fresh) table->second = wordsOf(textOf("assets/tables/data_" + name + ".jsonl"), "\"", "\":");
        columns.insert(table->second.begin(), table->second.end());
    }
    return columns;
}

}  // namespace

// A key that only occurs in replies to other requests always reads as blank, too. A file may read the replies to the
// requests that it names, the tables, and what it and its included files write.
TEST(Sources, KeysAreReadOnlyFromRepliesThatContainThem) {
    const Words handedOver = {
        "game/Campaign/StageBattle: grade",
        "game/Guild/MemberPopup: isFriend",
        "game/Guild/MemberPopup: roleId",
        "game/Guild/MemberPopup: roleName",
        "game/Player/Guild: names",
        "game/Player/Guild: state",
        "game/Player/Guild: time",
        "start/GameEntry: 1",
        "start/GameEntry: 3",
        "start/GameEntry: 4",
        "start/ServerChoiceScene: noticelist",
        "game/Home/HomeScene: redPacketState",
    };
    const std::map<std::string, Words> answers = wordsOfAnswers();
    const auto client = sourcesIn("src/");
    Words written, columns = {"err", "errCode"};  // Any reply may be a refusal.
    for (const auto& [name, words] : answers) written.insert(words.begin(), words.end());
    std::map<std::string, Words> toldTo;  // by the request's name in src/net/requests/
    const std::regex line(R"x(constexpr RequestType (\w+)(?: = \w+\()?\{"([^"]*)", "([^"]*)"(?:.*"(\w+\.php)")?)x");
    for (const auto& [path, source] : client) {
        if (path.starts_with("data/")) columns.merge(columnsIn(source));
        if (!path.starts_with("net/requests/")) continue;
        for (std::sregex_iterator one(source.begin(), source.end(), line), end; one != end; ++one)
            for (const std::string& name : {(*one)[2].str() + "." + (*one)[3].str(), (*one)[4].str()})
                if (answers.contains(name)) toldTo[(*one)[1]].merge(Words(answers.at(name)));
    }
    EXPECT_GT(toldTo.size(), 300u);

    std::size_t read = 0;
    for (const auto& [path, source] : client) {
        constexpr std::string_view prefix = "request::";
        Words told;
        for (std::size_t at = source.find(prefix); at != source.npos; at = source.find(prefix, at + 1)) {
            const auto end = std::find_if_not(source.begin() + long(at + prefix.size()), source.end(),
                                              [](unsigned char letter) { return std::isalnum(letter); });
            const auto answer = toldTo.find(std::string(source.begin() + long(at + prefix.size()), end));
            if (answer != toldTo.end()) told.merge(Words(answer->second));
        }
        if (told.empty()) continue;
        std::vector<std::string> around = includedBy(source);
        around.push_back(path);
        for (const std::string& other : around)
            if (client.contains(other)) {
                told.merge(columnsIn(client.at(other)));
                told.merge(wordsOf(client.at(other), "{\"", "\""));
            }
        for (const std::string& key : wordsOf(source, "[\"", "\"]")) {
            ++read;
            const std::string place = path + ": " + key;
            EXPECT_TRUE(told.contains(key) || columns.contains(key) || !written.contains(key) ||
                        handedOver.contains(place))
                << place
                << " is not in the replies that this file requests; correct the key, or list the place in this test if "
                   "another file passes the record on";
        }
    }
    EXPECT_GT(read, 900u);
}

namespace {

// The descriptions of replies in standin/promised.
class Promised {
public:
    Promised() {
        for (const auto& file : std::filesystem::directory_iterator("standin/promised"))
            for (const Json::Entry& entry : Json::parse(textOf(file)).entries())
                all_.emplace(entry.key.toString(), entry.value);
    }

    // Returns whether a reply to this request may have these keys, each within the one before.
    bool has(const std::string& request, std::span<const std::string> keys) const {
        for (auto one = all_.lower_bound(request); one != all_.end() && one->first.starts_with(request); ++one) {
            const bool isIt = one->first.size() == request.size() || one->first[request.size()] == '@';
            if (isIt && (leads(one->second, keys) || leads(one->second["rtnObj"], keys))) return true;
        }
        return false;
    }

    // Returns all keys by the name of the request or record that has them.
    std::map<std::string, Words> keys() const {
        std::map<std::string, Words> keys;
        for (const auto& [name, kind] : all_) collect(kind, keys[name.substr(0, name.find('@'))]);
        return keys;
    }

private:
    static std::string plain(const std::string& key) { return key.substr(0, key.find_first_of("?+ ")); }

    static void collect(const Json& kind, Words& keys) {
        for (const Json::Entry& entry : kind.entries()) {
            keys.insert(plain(entry.key.toString()));
            collect(entry.value, keys);
        }
        if (kind.isList())
            for (const Json& one : kind) collect(one, keys);
    }

    bool leads(const Json& kind, std::span<const std::string> keys) const {
        if (keys.empty() || kind.toString() == "any") return true;
        if (kind.isList()) return std::ranges::any_of(kind, [&](const Json& one) { return leads(one, keys); });
        const auto record = all_.find(kind.toString());
        if (!kind.isObject()) return record != all_.end() && leads(record->second, keys);
        return std::ranges::any_of(kind.entries(), [&](const Json::Entry& entry) {
            const std::string key = entry.key.toString();
            const bool isAny = key == "*" || key == "#";
            return (isAny || plain(key) == keys[0]) && leads(entry.value, keys.subspan(1));
        });
    }

    std::map<std::string, Json> all_;
};

bool isAmong(std::string_view letters, char letter) {
    return letters.find(letter) != letters.npos;
}

// Returns the position at which the bracket at `from` is closed.
std::size_t endOfGroup(const std::string& source, std::size_t from) {
    int depth = 0;
    for (std::size_t at = from; at < source.size(); ++at) {
        if (isAmong("([{", source[at])) ++depth;
        if (isAmong(")]}", source[at]) && --depth == 0) return at;
    }
    return source.size();
}

Words found(const std::string& text, const std::regex& word) {
    Words all;
    for (std::sregex_iterator one(text.begin(), text.end(), word), end; one != end; ++one) all.insert((*one)[1]);
    return all;
}

// Returns the requests among the arguments of the innermost call around this place that has any.
Words askedAround(const std::string& source, std::size_t at) {
    static const std::regex name(R"(\brequest::(\w+))");
    for (int depth = 0; at-- > 0;) {
        if (isAmong(")]}", source[at])) ++depth;
        if (source[at] == ';' && depth == 0) return {};
        if (!isAmong("([{", source[at]) || depth-- > 0) continue;
        depth = 0;
        std::string beside;  // without the contents of nested brackets
        for (std::size_t i = at + 1, end = endOfGroup(source, at); i < end; ++i)
            isAmong("([{", source[i]) ? void(i = endOfGroup(source, i)) : beside.push_back(source[i]);
        if (const Words all = found(beside, name); !all.empty()) return all;
    }
    return {};
}

// A function or handler that reads a reply.
struct Reader {
    std::string name, answer;  // `answer` is the name of the reply's parameter.
    std::size_t from, to;
    Words asked;
};

std::vector<Reader> readersIn(const std::string& source) {
    static const std::regex parameter(R"((\w+|\])\((Size size, )?const Json& (\w+)[,)])"),
        fetched(R"(\.requests = \{\{request::(\w+))"), gifts(R"(\{request::(\w+), request::\w+, ")");
    std::vector<Reader> readers;
    for (std::sregex_iterator one(source.begin(), source.end(), parameter), end; one != end; ++one) {
        const auto at = std::size_t(one->position());
        std::size_t from = endOfGroup(source, source.find('(', at));
        while (++from < source.size() && source[from] != ';' && !(source[from] == '{' && source[from - 1] == ' '))
            if (isAmong("([{", source[from])) from = endOfGroup(source, from);
        if (from >= source.size() || source[from] == ';') continue;  // This is only a declaration.
        Reader reader{(*one)[1], (*one)[3], at + std::size_t(one->length()), endOfGroup(source, from), {}};
        if (reader.name == "]") {
            reader.asked = askedAround(source, at);
            const std::string_view before(source.data(), source.rfind('[', at));
            const std::size_t declared = before.rfind("auto ");
            if (before.ends_with(" = ") &&
                before.find('=', declared) ==
                    before.size() - 2) {  // The handler is stored in a variable and passed on.
                const std::string name(before.substr(declared + 5, before.size() - 3 - declared - 5));
                const std::string rest = source.substr(reader.to, source.find("\n}", reader.to) - reader.to);
                const std::regex use("\\b" + name + "\\b(?!\\()");
                for (std::sregex_iterator there(rest.begin(), rest.end(), use); there != end; ++there)
                    reader.asked.merge(askedAround(source, reader.to + std::size_t(there->position())));
            }
        }
        if ((*one)[2].matched) reader.asked = found(source, fetched);
        if (reader.name == "loadGifts") reader.asked = found(source, gifts);
        readers.push_back(reader);
    }
    for (int round = 0; round < 3; ++round)  // Functions pass replies on to others.
        for (const Reader& giver : std::vector(readers))
            for (Reader& taker : readers) {
                const std::string call = taker.name + "(" + giver.answer;
                const std::size_t at = source.find(call, giver.from);
                if (taker.name != "]" && at < giver.to && isAmong(",)", source[at + call.size()]))
                    taker.asked.insert(giver.asked.begin(), giver.asked.end());
            }
    return readers;
}

}  // namespace

// Where a source shows to which request a reply belongs, the keys that it reads must be described for that request.
TEST(Sources, KeysReadFromAReplyAreDescribedForItsRequest) {
    const Promised promised;
    const auto client = sourcesIn("src/");
    std::map<std::string, std::string> answers;  // by the request's name in src/net/requests/
    const std::regex line(R"x(constexpr RequestType (\w+)(?: = \w+\()?\{"([^"]*)", "([^"]*)")x"),
        key(R"x(\["(\w+)"\])x");
    const std::sregex_iterator end;
    for (const auto& [path, source] : client)
        for (std::sregex_iterator one(source.begin(), source.end(), line); one != end; ++one)
            answers[(*one)[1]] = (*one)[2].str() + "." + (*one)[3].str();

    int read = 0;
    for (const auto& [path, source] : client)
        for (const Reader& reader : readersIn(source)) {
            const auto isPromised = [&](const std::string& name) { return promised.has(answers[name], {}); };
            if (std::ranges::none_of(reader.asked, isPromised))
                continue;  // Pages for updates and orders have no description.
            const std::string body = source.substr(reader.from, reader.to - reader.from);
            std::deque<std::pair<std::string, std::vector<std::string>>> parts{
                {reader.answer, {}}};  // each part of the reply with the keys that lead to it
            for (; !parts.empty(); parts.pop_front()) {
                const std::regex use("(?:(\\w+) = |[^.\\w])" + parts[0].first + R"x(((?:\["\w+"\])+)([,;])?)x");
                for (std::sregex_iterator one(body.begin(), body.end(), use); one != end; ++one, ++read) {
                    const std::string chain = (*one)[2];
                    std::vector<std::string> keys = parts[0].second;
                    for (std::sregex_iterator part(chain.begin(), chain.end(), key); part != end; ++part)
                        keys.push_back((*part)[1]);
                    EXPECT_TRUE(std::ranges::any_of(
                        reader.asked, [&](const std::string& name) { return promised.has(answers[name], keys); }))
                        << path << ": " << one->str() << " is not described for "
                        << fmt::format("{}", fmt::join(reader.asked, ", "))
                        << "; correct the key, or add it in standin/promised";
                    if ((*one)[1].matched && (*one)[3].matched) parts.emplace_back((*one)[1], keys);
                }
            }
        }
    EXPECT_GT(read, 450);
}

// A described key that the stand-in servers never write is misspelt in its description.
TEST(Sources, DescribedReplyKeysAreWrittenByTheStandinServers) {
    // These are sent by servers with temporary costumes, clocks and updates.
    const Words others = {"lastOverTime", "serverTime", "pkgsize", "url"};
    const auto written = wordsIn({"standin", "src/data"}, "\"", "\"");
    for (const auto& [name, keys] : Promised().keys())
        for (const std::string& key : keys) {
            const bool isNumber = key.find_first_not_of("0123456789") == key.npos;
            EXPECT_TRUE(written.contains(key) || others.contains(key) || isNumber || key == "*" || key == "#")
                << name << ": the key " << key
                << " is described in standin/promised, but never written; correct or remove it";
        }
}

namespace {

using Folders = std::map<std::string, std::set<std::string>>;

// Returns the top folder, or for the game, the folder of the feature.
std::string folderOf(const std::string& file) {
    const std::size_t first = file.find('/'), second = file.find('/', first + 1);
    return file.substr(0, file.starts_with("game/") && second != file.npos ? second : first);
}

// Returns for each folder the folders whose headers it includes.
Folders included() {
    const std::regex include(R"x(^#include "(.*/\w+\.h)"$)x");
    Folders folders;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        if (!file.is_regular_file()) continue;
        const std::string folder = folderOf(std::filesystem::relative(file.path(), "src").string());
        std::ifstream source(file.path());
        std::smatch found;
        for (std::string line; std::getline(source, line);)
            if (std::regex_match(line, found, include) && folderOf(found[1]) != folder)
                folders[folder].insert(folderOf(found[1]));
    }
    return folders;
}

// Returns the path back to the beginning of `way`, if there is one.
std::vector<std::string> circle(const Folders& folders, std::vector<std::string> way, std::set<std::string>& seen) {
    const auto found = folders.find(way.back());
    if (found == folders.end()) return {};
    for (const std::string& next : found->second) {
        way.push_back(next);
        if (next == way.front()) return way;
        if (seen.insert(next).second)
            if (auto whole = circle(folders, way, seen); !whole.empty()) return whole;
        way.pop_back();
    }
    return {};
}

}  // namespace

// Without circles, a change to a folder affects only the folders above it. What two folders need from each other
// belongs into one that both include.
TEST(Sources, FoldersDoNotIncludeEachOtherInCircles) {
    const Folders folders = included();
    EXPECT_GT(folders.size(), 30u);
    for (const auto& [folder, others] : folders) {
        std::set<std::string> seen;
        EXPECT_EQ(fmt::format("{}", fmt::join(circle(folders, {folder}, seen), " > ")), "")
            << "these folders include each other; move what they share into a folder that both include";
    }
}

// Tables in documents name a file and quote parts of it: | … | `src/data/Activities.h` | `LoginGifts,` |
TEST(Sources, DocumentsQuoteSourcesCorrectly) {
    int quotes = 0;
    for (const auto& document : std::filesystem::directory_iterator("docs")) {
        std::istringstream lines(document.path().extension() == ".md" ? textOf(document) : "");
        for (std::string line; std::getline(lines, line);) {
            if (!line.starts_with("|")) continue;
            std::string file;
            for (std::size_t from = line.find('`'), to; from != line.npos; from = line.find('`', to + 1)) {
                to = line.find('`', from + 1);
                if (to == line.npos) break;
                const std::string quoted =
                    std::regex_replace(line.substr(from + 1, to - from - 1), std::regex(R"(\\\|)"), "|");
                if (std::filesystem::is_regular_file(quoted)) {
                    file = quoted;
                } else if (!file.empty() && quoted.find_first_of(" {,") != quoted.npos) {
                    EXPECT_NE(textOf(file).find(quoted), std::string::npos)
                        << document.path() << " quotes " << quoted << ", which is not in " << file
                        << "; correct the document";
                    ++quotes;
                }
            }
        }
    }
    EXPECT_GE(quotes, 5);
}
