/*
 * Finds the description for a name among exact keys and wildcard patterns. Loading parses a file
 * as a whole, or line by line if it has errors, and passes each entry to `add`, which files it by
 * name or by the text before its first wildcard. `find` goes from the surest match to the loosest:
 * the exact name, the exact name without its state suffix, and then the pattern with the most
 * literal characters. Names lose "#" and ".png" both when stored and when searched, so the two
 * sides agree.
 */
#include "engine/DescriptionCatalog.h"

#include <algorithm>
#include <set>

#include "engine/AssetJson.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {

// A name with one of these suffixes, such as "ok_down", may refer to the state "down" of a picture "ok" or "ok_up".
struct StateSuffix {
    std::string_view suffix, releasedSuffix, state;
};
// `find` tries the rows from top to bottom, so "ok_down" looks for "ok_up" before "ok". The rows
// with an empty state only drop a suffix: "ok_up" may simply be called "ok".
constexpr StateSuffix stateSuffixes[] = {{"_down", "_up", "down"},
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

// Sets `wildcardText` to what the first numeric wildcard matches, or else the first wildcard.
bool matchesPattern(std::string_view name, const std::vector<std::string>& literalParts, std::string& wildcardText) {
    // The first part must begin the name, the last must end it, and those between are taken at
    // their earliest place. For "hero_*_lv*" and "hero_fire_lv12", the first wildcard gives
    // "fire"; then "12" replaces it, because it is a number and "fire" is not.
    if (!name.starts_with(literalParts.front())) return false;
    std::size_t position = literalParts.front().size();
    for (std::size_t i = 1; i < literalParts.size(); ++i) {
        const bool isLast = i + 1 == literalParts.size();
        // The last part may not reuse characters that are already matched: "a*a" does not match
        // "a".
        if (isLast && name.size() < position + literalParts[i].size()) return false;
        const std::size_t found = isLast ? name.size() - literalParts[i].size() : name.find(literalParts[i], position);
        if (found == name.npos || name.compare(found, literalParts[i].size(), literalParts[i]) != 0) return false;
        const std::string_view matched = name.substr(position, found - position);
        if (i == 1 || (isNumber(matched) && !isNumber(wildcardText))) wildcardText = matched;
        position = found + literalParts[i].size();
    }
    return true;
}

}  // namespace

std::string DescriptionCatalog::withoutHashPrefixAndPng(std::string_view name) {
    if (name.starts_with('#')) name.remove_prefix(1);
    if (name.ends_with(".png")) name.remove_suffix(4);
    return std::string(name);
}

void DescriptionCatalog::loadFolder(const std::string& folder) {
    for (const std::string& name : files().relativePathsDirectlyIn(folder, ".json"))
        load(files().read(name).value_or(""), name);
}

void DescriptionCatalog::load(std::string_view json, const std::string& sourceName) {
    // Nothing is added before the whole file has passed the check, so `loadValidLines` does not
    // meet entries from a first attempt.
    const Json descriptions = Json::parse(json);
    const std::string error = findAssetJsonError(descriptions);
    if (error.empty()) {
        for (const auto& [name, description] : descriptions.entries()) add(name.toString(), description);
        return;
    }
    logError("{}: {}", sourceName, error);
    loadValidLines(json, sourceName);
}

// Reads a file with errors line by line, so that only the invalid lines are lost.
void DescriptionCatalog::loadValidLines(std::string_view json, const std::string& sourceName) {
    // Each line is parsed as an object of its own, which hides duplicates between lines. This set
    // finds them, and the first entry stays.
    std::set<std::string> namesRead;
    for (int number = 1; !json.empty(); ++number) {
        const std::size_t end = std::min(json.find('\n'), json.size());
        std::string line(json.substr(0, end));
        json.remove_prefix(std::min(end + 1, json.size()));
        // If nothing but these characters is there, the search returns `npos`, and `npos + 1` is
        // 0, so the whole line is erased.
        line.erase(line.find_last_not_of(" \t\r,") + 1);
        line.erase(0, line.find_first_not_of(" \t"));
        if (line.empty() || line == "{" || line == "}") continue;
        // The braces make an object of one line. An entry that spans several lines cannot be
        // parsed this way and is reported as an error.
        const Json entry = Json::parse("{" + line + "}");
        std::string lineError = findAssetJsonError(entry);
        for (const auto& [name, description] : entry.entries())
            if (lineError.empty() && !namesRead.insert(name.toString()).second)
                lineError = duplicateKeyError(name.toString());
        if (!lineError.empty()) {
            logError("{}, line {}: {}", sourceName, number, lineError);
            continue;
        }
        for (const auto& [name, description] : entry.entries()) add(name.toString(), description);
    }
}

void DescriptionCatalog::add(std::string_view writtenName, const Json& description) {
    const std::string name = withoutHashPrefixAndPng(writtenName);
    if (name.find('*') == name.npos) {
        // A later description replaces an earlier one of the same name, so the order of loading
        // matters.
        exactDescriptions_[name] = description;
        // The name is shorter if "#" or ".png" was removed. If two folders have the same file
        // name, `emplace` keeps the first.
        const bool isFileName = name.size() < writtenName.size();
        if (isFileName) fullNameByFileName_.emplace(withoutFolders(name), name);
        return;
    }
    // "a*b*" becomes the parts "a", "b" and "" with a literal length of 2. The empty last part
    // lets a name end in anything.
    Pattern pattern{.description = description};
    for (std::size_t at = 0; at <= name.size();) {
        const std::size_t star = std::min(name.find('*', at), name.size());
        pattern.literalParts.push_back(name.substr(at, star - at));
        pattern.literalLength += star - at;
        at = star + 1;
        if (star == name.size()) break;
    }
    longestPrefixLength_ = std::max(longestPrefixLength_, pattern.literalParts.front().size());
    auto& patterns = patternsByPrefix_[pattern.literalParts.front()];
    // The same pattern read again replaces the earlier one.
    std::erase_if(patterns, [&](const Pattern& other) { return other.literalParts == pattern.literalParts; });
    patterns.push_back(std::move(pattern));
}

const std::pair<const std::string, Json>* DescriptionCatalog::findByFullOrFileName(const std::string& name) const {
    auto found = exactDescriptions_.find(name);
    // The folder of the request is ignored here: "x/ok" finds the key "icons/ok.png" if there is
    // no "x/ok".
    if (found == exactDescriptions_.end())
        if (const auto full = fullNameByFileName_.find(std::string(withoutFolders(name)));
            full != fullNameByFileName_.end())
            found = exactDescriptions_.find(full->second);
    return found == exactDescriptions_.end() ? nullptr : &*found;
}

void DescriptionCatalog::findBestPattern(std::string_view name, PatternMatch& best) const {
    std::string wildcardText;
    // Each beginning of the name is looked up as a prefix, so only patterns that can fit are
    // compared. Length 0 finds those that start with a wildcard.
    for (std::size_t length = 0; length <= std::min(name.size(), longestPrefixLength_); ++length) {
        const auto found = patternsByPrefix_.find(std::string(name.substr(0, length)));
        if (found == patternsByPrefix_.end()) continue;
        // `best` may come from an earlier call. Only a longer pattern replaces it, so on a tie the
        // one found first stays: the full name before the file name, and the shorter prefix before
        // the longer.
        for (const Pattern& pattern : found->second)
            if ((!best.pattern || pattern.literalLength > best.pattern->literalLength) &&
                matchesPattern(name, pattern.literalParts, wildcardText))
                best = {&pattern, wildcardText};
    }
}

DescriptionCatalog::DescriptionMatch DescriptionCatalog::find(std::string_view requestedName) const {
    const std::string name = withoutHashPrefixAndPng(requestedName);
    if (const auto* found = findByFullOrFileName(name)) return {found->second, found->first, {}, {}};

    // The names that the picture may have without its state, each with that state.
    std::vector<std::pair<std::string, std::string_view>> releasedNames;
    for (const auto& [suffix, releasedSuffix, state] : stateSuffixes)
        if (name.ends_with(suffix))
            releasedNames.emplace_back(name.substr(0, name.size() - suffix.size()).append(releasedSuffix), state);
    // `exactName` stays empty here, since the description belongs to the picture without the
    // state.
    for (const auto& [releasedName, state] : releasedNames)
        if (const auto* found = findByFullOrFileName(releasedName)) return {found->second, {}, {}, std::string(state)};

    const auto findPattern = [&](std::string_view searchedName) {
        PatternMatch best;
        findBestPattern(searchedName, best);
        if (const std::string_view fileName = withoutFolders(searchedName); fileName != searchedName)
            findBestPattern(fileName, best);
        return best;
    };
    PatternMatch best = findPattern(name);
    std::string_view undescribedState;
    // The same pattern may match with and without the suffix, because its wildcard swallows the
    // state. Then the shorter name is better: for "ok3_gray" and the pattern "ok*", the wildcard
    // text becomes "3" instead of "3_gray", and the state is "disabled". Once a state is found,
    // the search ends.
    for (const auto& [releasedName, state] : releasedNames) {
        if (!undescribedState.empty()) break;
        PatternMatch match = findPattern(releasedName);
        if (!match.pattern) continue;
        if (!best.pattern || match.pattern == best.pattern ||
            match.pattern->literalLength > best.pattern->literalLength) {
            best = std::move(match);
            undescribedState = state;
        }
    }
    if (!best.pattern) return {};
    return {best.pattern->description, {}, best.wildcardText, std::string(undescribedState)};
}
