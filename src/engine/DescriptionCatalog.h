#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Json.h"

// The descriptions of pictures or effects in a folder such as assets/pictures. A key is the name of one, or a pattern
// with the wildcard "*". An exact name has priority, then the pattern with the most characters besides wildcards. Names
// may begin with "#" and lack the extension ".png". Keys with this extension also match names without folders.
class DescriptionCatalog {
public:
    struct DescriptionMatch {
        Json description;          // Null if nothing matches.
        std::string exactName;     // The full name if the key has no wildcard.
        std::string wildcardText;  // What the first numeric wildcard matches, or else the first wildcard.
        // "down", "selected" or "disabled" if only the picture without this state is described.
        std::string undescribedState;
    };

    void loadFolder(const std::string& folder);
    void load(std::string_view json, const std::string& sourceName);
    DescriptionMatch find(std::string_view requestedName) const;
    const std::unordered_map<std::string, Json>& exactDescriptions() const { return exactDescriptions_; }

    static std::string withoutHashPrefixAndPng(std::string_view name);

private:
    struct Pattern {
        std::vector<std::string> literalParts;  // The parts between the wildcards.
        std::size_t literalLength = 0;          // The sum of their lengths.
        Json description;
    };
    struct PatternMatch {
        const Pattern* pattern = nullptr;
        std::string wildcardText;
    };
    void loadValidLines(std::string_view json, const std::string& sourceName);
    void add(std::string_view writtenName, const Json& description);
    const std::pair<const std::string, Json>* findByFullOrFileName(const std::string& name) const;
    void findBestPattern(std::string_view name, PatternMatch& best) const;

    std::unordered_map<std::string, Json> exactDescriptions_;
    std::unordered_map<std::string, std::string> fullNameByFileName_;
    std::unordered_map<std::string, std::vector<Pattern>> patternsByPrefix_;  // By the part before the first wildcard.
    std::size_t longestPrefixLength_ = 0;
};
