#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/LayoutElement.h"

// Caches the parsed layout files with the skins and named colours of assets/layouts/skins.xml applied. A file is read
// again if it has changed, or if an update has put another file in its place.
class LayoutFiles {
public:
    // Accepts names with or without a file extension and the folder "ccbi/". Returns null, and logs the reason, if the
    // file is missing or broken.
    std::shared_ptr<const LayoutElement> layout(std::string_view name);
    const AdaptiveColor* namedColor(std::string_view name);  // Null if no colour has this name.

private:
    struct SourceFile {
        std::string assetPath, path;
        std::filesystem::file_time_type modifiedAt;
        explicit SourceFile(std::string assetFilePath);
        bool isUpToDate() const;
    };
    struct Complexity {
        int depth = 0, elementCount = 0;
    };
    struct ParsedLayout {
        std::shared_ptr<const LayoutElement> root;
        std::vector<SourceFile> sources;  // The file itself and all that it includes.
        Complexity complexity = {};       // Included files count, too.
    };
    using Attributes = std::vector<LayoutElement::Attribute>;

    void reloadSkinsAndClearLayouts();
    const ParsedLayout& readLayout(const std::string& name);
    static std::shared_ptr<LayoutElement> parseFile(const SourceFile& source);
    void resolveElement(LayoutElement& element, std::vector<SourceFile>& sources, int currentDepth);
    void resolveInclude(LayoutElement& element, std::vector<SourceFile>& sources, int currentDepth);
    void applySkinAndAddChildren(LayoutElement& element);
    static void addNamePrefix(LayoutElement& element, const std::string& prefix);

    std::unordered_map<std::string, ParsedLayout> layouts_;
    std::vector<std::string> layoutsBeingRead_;  // Detects files that include themselves.
    Complexity currentFileComplexity_;           // What has been read of the current file so far.
    std::optional<SourceFile> skinFile_;         // Empty until the skins have been read.
    // The attributes of the skin "note" for texts have the key "text note". The key "text" holds those of all texts.
    std::unordered_map<std::string, Attributes> skinAttributesByTagAndName_;
    std::unordered_map<std::string, std::string> backgroundKindByPicture_;  // "dark" or "paper", by picture name.
    std::map<std::string, AdaptiveColor, std::less<>> namedColors_;
};

inline LayoutFiles& layoutFiles() {
    return context().service<LayoutFiles>();
}
