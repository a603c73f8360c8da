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
#include "engine/Element.h"

// The parsed layout files, with the skins and colours of assets/layouts/skins.xml. A file is read again when it has
// changed, or when another one is found under its name.
class LayoutFiles {
public:
    // The name may have an ending and may begin with "ccbi/". Null if the file is missing or broken; the log says why.
    std::shared_ptr<const Element> get(std::string_view name);
    const Ink* color(std::string_view name);

private:
    struct Source {
        std::string name, path;
        std::filesystem::file_time_type written;
        explicit Source(std::string name);
        bool current() const;
    };
    struct Extent {
        int levels = 0, elements = 0;
    };
    struct Parsed {
        std::shared_ptr<const Element> root;
        std::vector<Source> sources;  // it and what it includes
        Extent extent = {};           // with what it includes
    };
    using Attributes = std::vector<Element::Attribute>;

    void readSkins();
    const Parsed& read(const std::string& name);
    static std::shared_ptr<Element> parse(const Source& source);
    void resolve(Element& element, std::vector<Source>& sources, int level);
    void include(Element& element, std::vector<Source>& sources, int level);
    void dress(Element& element);
    static void rename(Element& element, const std::string& prefix);

    std::unordered_map<std::string, Parsed> files_;
    std::vector<std::string> reading_;  // a file that includes itself would never end
    Extent extent_;                     // of the file that is being read, so far
    std::vector<Source> skinSource_;
    std::unordered_map<std::string, Attributes> skins_;     // by "text note"; "text" for what all texts have
    std::unordered_map<std::string, std::string> grounds_;  // of the pictures that skins name
    std::map<std::string, Ink, std::less<>> colors_;
};

inline LayoutFiles& layoutFiles() {
    return context().service<LayoutFiles>();
}
