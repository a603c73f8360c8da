/*
 * Collects what JSON files say about pictures and answers which line applies to a name. Reading
 * sorts each line either into the exact names or, if it contains a star, into families grouped by
 * the text before the first star. A lookup tries the exact name, then the exact names of its twins
 * in other states, and only then the families. Reading must come before lookups, and a lookup
 * copies its result, since adding lines can move the families that a match points to.
 */
#include "engine/PictureBook.h"

#include <algorithm>
#include <set>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/OwnFile.h"

namespace {

// Twins: a picture named after a state looks like the one without it, in that state.
struct Twin {
    std::string_view ending, released, state;
};
// The order counts: the first twin that leads to a line wins. So "_down" looks for a picture with
// "_up" before one without any ending. An empty state means that the ending marks the normal look.
constexpr Twin twins[] = {{"_down", "_up", "down"},
                          {"_p", "_n", "down"},
                          {"_press", "", "down"},
                          {"_pressed", "", "down"},
                          {"_p", "", "down"},
                          {"_down", "", "down"},
                          {"_selected", "", "selected"},
                          {"_selected", "_unselected", "selected"},
                          {"_sel", "", "selected"},
                          {"_gray", "", "disabled"},
                          {"_grey", "", "disabled"},
                          {"_hui", "", "disabled"},
                          {"_disabled", "", "disabled"},
                          {"_n", "", ""},
                          {"_up", "", ""}};

std::string_view withoutFolders(std::string_view name) {
    const std::size_t slash = name.rfind('/');
    return slash == name.npos ? name : name.substr(slash + 1);
}

bool isNumber(std::string_view text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

// Whether the parts between the stars follow each other in the name; gives what the first star stands for, or the first
// that stands for a number.
bool fits(std::string_view name, const std::vector<std::string>& parts, std::string& star) {
    // With the parts "", "_icon_" and "", the name "hero_icon_12" gives "hero" for the first star
    // and "12" for the second. The number wins, so star becomes "12". The value of star counts
    // only if the result is true.
    if (!name.starts_with(parts.front())) return false;
    std::size_t at = parts.front().size();
    for (std::size_t i = 1; i < parts.size(); ++i) {
        const bool last = i + 1 == parts.size();
        // Keeps the last part from overlapping the one before: "ab*bc" must not fit "abc", which
        // has 3 letters where 4 are needed.
        if (last && name.size() < at + parts[i].size()) return false;
        // The last part has to end the name, so its place is fixed. The parts before it take the
        // first place where they occur.
        const std::size_t found = last ? name.size() - parts[i].size() : name.find(parts[i], at);
        if (found == name.npos || name.compare(found, parts[i].size(), parts[i]) != 0) return false;
        const std::string_view between = name.substr(at, found - at);
        if (i == 1 || (isNumber(between) && !isNumber(star))) star = between;
        at = found + parts[i].size();
    }
    return true;
}

}  // namespace

std::string PictureBook::plainName(std::string_view name) {
    if (name.starts_with('#')) name.remove_prefix(1);
    if (name.ends_with(".png")) name.remove_suffix(4);
    return std::string(name);
}

void PictureBook::readFolder(const std::string& folder) {
    for (const std::string& name : files().list(folder, ".json")) read(files().read(name).value_or(""), name);
}

// A mistake costs the line that it stands in, not the file.
void PictureBook::read(std::string_view json, const std::string& source) {
    const Value all = Value::parse(json);
    const std::string mistake = mistakeIn(all);
    if (mistake.empty()) {
        for (const auto& [name, says] : all.entries()) add(name.toString(), says);
        return;
    }
    logError("{}: {}; reading it line by line", source, mistake);
    std::set<std::string> told;
    // Counts blank lines and lone braces too, so that the logged number is the one in the file.
    for (int number = 1; !json.empty(); ++number) {
        const std::size_t end = std::min(json.find('\n'), json.size());
        std::string line(json.substr(0, end));
        json.remove_prefix(std::min(end + 1, json.size()));
        // The comma after an entry has to go, because the line is parsed below as an object of its
        // own. For a blank line, npos + 1 is 0 and everything is erased.
        line.erase(line.find_last_not_of(" \t\r,") + 1);
        line.erase(0, line.find_first_not_of(" \t"));
        if (line.empty() || line == "{" || line == "}") continue;
        const Value one = Value::parse("{" + line + "}");
        std::string wrong = mistakeIn(one);
        // If a name occurs twice, the first line stays and the later one is reported and skipped.
        // Names are compared as written, before plainName.
        for (const auto& [name, says] : one.entries())
            if (wrong.empty() && !told.insert(name.toString()).second)
                wrong = fmt::format("it says twice what {} is", name.toString());
        if (!wrong.empty()) {
            logError("{}, line {}: {}", source, number, wrong);
            continue;
        }
        for (const auto& [name, says] : one.entries()) add(name.toString(), says);
    }
}

void PictureBook::add(std::string_view written, const Value& says) {
    const std::string name = plainName(written);
    if (name.find('*') == name.npos) {
        exact_[name] = says;
        // "ui/coin.png" is stored as "ui/coin" and can also be found as "coin". If two folders
        // have the same file name, emplace keeps the first.
        if (name.size() < written.size()) withoutFolder_.emplace(withoutFolders(name), name);  // it was a file's name
        return;
    }
    Family family{.says = says};
    // "a*b*" gives the parts "a", "b" and "". The empty last part stays, since it lets the name
    // end in anything.
    for (std::size_t at = 0; at <= name.size();) {
        const std::size_t star = std::min(name.find('*', at), name.size());
        family.parts.push_back(name.substr(at, star - at));
        family.told += star - at;
        at = star + 1;
        if (star == name.size()) break;
    }
    longest_ = std::max(longest_, family.parts.front().size());
    auto& others = families_[family.parts.front()];
    // A pattern that is read again replaces its earlier line.
    std::erase_if(others, [&](const Family& other) { return other.parts == family.parts; });
    others.push_back(std::move(family));
}

// The second try drops the folders of the name that was asked for, so "shop/coin" can find
// "ui/coin".
const std::pair<const std::string, Value>* PictureBook::named(const std::string& name) const {
    auto found = exact_.find(name);
    if (found == exact_.end())
        if (const auto full = withoutFolder_.find(std::string(withoutFolders(name))); full != withoutFolder_.end())
            found = exact_.find(full->second);
    return found == exact_.end() ? nullptr : &*found;
}

void PictureBook::match(std::string_view name, Match& best) const {
    std::string star;
    // Tries each beginning of the name as a key, from the empty one, for families that start with
    // a star, up to the longest one known. This avoids testing every family. On equal counts of
    // spelled-out letters, the family found first stays.
    for (std::size_t length = 0; length <= std::min(name.size(), longest_); ++length) {
        const auto found = families_.find(std::string(name.substr(0, length)));
        if (found == families_.end()) continue;
        for (const Family& family : found->second)
            if ((!best.family || family.told > best.family->told) && fits(name, family.parts, star))
                best = {&family, star};
    }
}

PictureBook::Line PictureBook::find(std::string_view asked) const {
    const std::string name = plainName(asked);
    if (const auto* found = named(name)) return {found->second, found->first, {}, {}};

    std::vector<std::pair<std::string, std::string_view>> others;  // the name without its state, and the state
    for (const Twin& twin : twins)
        if (name.ends_with(twin.ending))
            others.emplace_back(name.substr(0, name.size() - twin.ending.size()).append(twin.released), twin.state);
    for (const auto& [other, state] : others)
        if (const auto* found = named(other)) return {found->second, {}, {}, std::string(state)};

    // The name without folders competes with the full one in the same Match, so it wins only with
    // a family that spells out more.
    const auto look = [&](std::string_view in) {
        Match best;
        match(in, best);
        if (const std::string_view bare = withoutFolders(in); bare != in) match(bare, best);
        return best;
    };
    Match best = look(name);
    std::string_view state;
    // A twin also wins if it leads to the same family, because its star is then free of the
    // ending. With "item*", the name "item3_gray" alone gives the star "3_gray"; its twin gives
    // "3" and the state "disabled". Once a state is set, later twins are ignored.
    for (const auto& [other, meaning] : others)
        if (Match twin = look(other); twin.family && state.empty())
            if (!best.family || twin.family == best.family || twin.family->told > best.family->told) {
                best = std::move(twin);
                state = meaning;
            }
    if (!best.family) return {};
    return {best.family->says, {}, best.star, std::string(state)};
}
