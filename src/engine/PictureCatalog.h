#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Json.h"

// What assets/pictures/*.json says about pictures. A line tells of one picture or, with *, of a whole family. An exact
// name wins, then the family that spells out most of the name. Names may come with a leading # and without
// ".png"; those written with it here may also come without their folders.
class PictureCatalog {
public:
    struct Entry {
        Json description;          // nothing if nobody tells of that name
        std::string exactName;     // in full, if it is told of one by one
        std::string wildcardText;  // what the first * stands for, or the first that is a number
        std::string impliedState;  // "down" for a name that only its released twin tells of, and so on
    };

    void loadFolder(const std::string& folder);
    void load(std::string_view json, const std::string& sourceName);
    Entry find(std::string_view pictureName) const;
    const std::unordered_map<std::string, Json>& exactDescriptions() const { return exactDescriptions_; }

    static std::string normalizedName(std::string_view name);

private:
    struct Pattern {
        std::vector<std::string> literalParts;  // between the stars
        std::size_t literalLength = 0;          // letters in them
        Json description;
    };
    struct Match {
        const Pattern* pattern = nullptr;
        std::string wildcardText;
    };
    void add(std::string_view name, const Json& description);
    const std::pair<const std::string, Json>* findExact(const std::string& name) const;
    void findBestPattern(std::string_view name, Match& best) const;

    std::unordered_map<std::string, Json> exactDescriptions_;
    std::unordered_map<std::string, std::string> fullNameByFileName_;         // the full names
    std::unordered_map<std::string, std::vector<Pattern>> patternsByPrefix_;  // by what stands before the first star
    std::size_t longestPrefixLength_ = 0;                                     // of those beginnings
};
