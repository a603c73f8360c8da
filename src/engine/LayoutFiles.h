#pragma once
#include <array>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/LayoutElement.h"

// The parsed layout files, with the skins and colours of assets/layouts/skins.xml. A file is read again when it has
// changed, or when another one is found under its name.
class LayoutFiles {
public:
    // The name may have an ending and may begin with "ccbi/". Null if the file is missing or broken; the log says why.
    std::shared_ptr<const LayoutElement> layout(std::string_view name);
    const AdaptiveColor* namedColor(std::string_view name);

private:
    struct SourceFile {
        std::string name, path;
        std::filesystem::file_time_type modifiedAt;
        explicit SourceFile(std::string name);
        bool isUpToDate() const;
    };
    struct Complexity {
        int depth = 0, elementCount = 0;
    };
    struct ParsedLayout {
        std::shared_ptr<const LayoutElement> root;
        std::vector<SourceFile> sources;  // it and what it includes
        Complexity complexity = {};       // with what it includes
    };
    using Attributes = std::vector<LayoutElement::Attribute>;

    void loadSkins();
    const ParsedLayout& readLayout(const std::string& name);
    static std::shared_ptr<LayoutElement> parseFile(const SourceFile& source);
    void resolveElement(LayoutElement& element, std::vector<SourceFile>& sources, int depth);
    void resolveInclude(LayoutElement& element, std::vector<SourceFile>& sources, int depth);
    void applySkin(LayoutElement& element);
    static void addNamePrefix(LayoutElement& element, const std::string& prefix);

    std::unordered_map<std::string, ParsedLayout> layouts_;
    std::vector<std::string> layoutsBeingRead_;  // a file that includes itself would never end
    Complexity complexity_;                      // of the file that is being read, so far
    std::vector<SourceFile> skinFiles_;
    std::unordered_map<std::string, Attributes> skinAttributes_;       // by "text note"; "text" for what all texts have
    std::unordered_map<std::string, std::string> pictureBackgrounds_;  // of the pictures that skins name
    std::map<std::string, AdaptiveColor, std::less<>> namedColors_;
};

inline LayoutFiles& layoutFiles() {
    return context().service<LayoutFiles>();
}
