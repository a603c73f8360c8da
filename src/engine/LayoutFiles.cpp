#include "engine/LayoutFiles.h"

#include <algorithm>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Xml.h"

namespace {

const std::string folder = "layouts/", ending = ".xml";

// Of one layout with all that it includes. Whoever builds it calls itself for each level.
constexpr int mostLevels = 64, mostElements = 5000;
constexpr std::size_t mostFiles = 16;  // each including the next

std::string plainName(std::string_view name) {
    if (name.starts_with("ccbi/")) name.remove_prefix(5);
    for (const std::string_view end : {".ccbi", ".xml"})
        if (name.ends_with(end)) name.remove_suffix(end.size());
    return std::string(name);
}

// Rows and columns wear the skins of panels.
std::string wardrobe(const std::string& kind) {
    const bool arranges = kind == "row" || kind == "column" || kind == "stack" || kind == "free";
    return arranges ? "panel" : kind;
}

}  // namespace

LayoutFiles::Source::Source(std::string named) : name(std::move(named)), path(files().find(name).value_or("")) {
    std::error_code none;
    written = std::filesystem::last_write_time(path, none);
}

bool LayoutFiles::Source::current() const {
    const Source now(name);
    return now.path == path && now.written == written;
}

std::shared_ptr<const Element> LayoutFiles::get(std::string_view name) {
    if (skinSource_.empty() || !skinSource_.front().current()) readSkins();
    return read(plainName(name)).root;
}

const Ink* LayoutFiles::color(std::string_view name) {
    if (skinSource_.empty()) readSkins();
    const auto found = colors_.find(name);
    return found == colors_.end() ? nullptr : &found->second;
}

void LayoutFiles::readSkins() {
    files_.clear();
    skins_.clear();
    grounds_.clear();
    colors_.clear();
    skinSource_.assign(1, Source(folder + "skins" + ending));
    const auto all = parse(skinSource_.front());
    if (!all) return;
    for (Element& skin : all->children_) {
        const std::string name = skin.text(skin.kind_ == "color" ? "name" : "skin");
        if (skin.kind_ == "color") {
            colors_.insert_or_assign(name, Ink(palette(skin.text("dark")).dark, palette(skin.text("paper")).paper));
            continue;
        }
        if (skin.has("picture") && skin.has("ground")) grounds_[skin.text("picture")] = skin.text("ground");
        std::erase_if(skin.attributes_, [](const auto& attribute) { return attribute.key == "skin"; });
        for (const auto& attribute : skin.attributes_) attribute.read = true;  // not every element needs all of it
        const std::string key = name.empty() ? skin.kind_ : skin.kind_ + " " + name;
        if (!skins_.emplace(key, std::move(skin.attributes_)).second) skin.complain("is there already: " + name);
    }
}

const LayoutFiles::Parsed& LayoutFiles::read(const std::string& name) {
    Parsed& parsed = files_[name];
    const auto current = [](const Source& source) { return source.current(); };
    if (!parsed.sources.empty() && std::all_of(parsed.sources.begin(), parsed.sources.end(), current)) return parsed;
    parsed = {nullptr, {Source(folder + name + ending)}};
    const auto root = parse(parsed.sources.front());
    if (!root) return parsed;
    reading_.push_back(name);
    const Extent outer = std::exchange(extent_, {});
    resolve(*root, parsed.sources, 1);
    parsed.extent = std::exchange(extent_, outer);
    reading_.pop_back();
    parsed.root = root;
    return parsed;
}

std::shared_ptr<Element> LayoutFiles::parse(const Source& source) {
    const auto text = source.path.empty() ? std::nullopt : Files::readPath(source.path);
    if (!text) {
        logMissing("no layout {}", source.name);
        return nullptr;
    }
    const auto lineAt = [&](std::size_t offset) {
        return 1 + int(std::count(text->begin(), text->begin() + std::ptrdiff_t(offset), '\n'));
    };
    pugi::xml_document document;
    if (const auto error = readXml(*text, document)) {
        logMissing("{}:{}: {}", source.name, lineAt(error->offset), error->reason);
        return nullptr;
    }
    const auto file = std::make_shared<const std::string>(source.name);
    const std::function<Element(const pugi::xml_node&)> read = [&](const pugi::xml_node& node) {
        Element element;
        element.kind_ = node.name();
        element.file_ = file;
        element.line_ = lineAt(std::size_t(node.offset_debug()));
        for (const pugi::xml_attribute attribute : node.attributes()) {
            if (std::ranges::find(element.attributes_, attribute.name(), &Element::Attribute::key) !=
                element.attributes_.end())
                element.complain(fmt::format("says twice what {} is", attribute.name()));
            element.attributes_.push_back({attribute.name(), attribute.value()});
        }
        for (const pugi::xml_node child : node.children()) {
            if (child.type() == pugi::node_element)
                element.children_.push_back(read(child));
            else if (child.type() == pugi::node_pcdata)
                element.complain("has words between its tags; texts are written as text=\"…\"");
        }
        return element;
    };
    return std::make_shared<Element>(read(document.document_element()));
}

void LayoutFiles::resolve(Element& element, std::vector<Source>& sources, int level) {
    extent_.levels = std::max(extent_.levels, level);
    ++extent_.elements;
    if (element.kind_ == "include") return include(element, sources, level);
    dress(element);
    for (Element& child : element.children_) resolve(child, sources, level + 1);
}

// The other file's root takes the place of the element, and its attributes.
void LayoutFiles::include(Element& element, std::vector<Source>& sources, int level) {
    const std::string name = plainName(element.text("file")), prefix = element.text("prefix");
    std::shared_ptr<const Element> root;
    if (std::find(reading_.begin(), reading_.end(), name) != reading_.end()) {
        element.complain("would include " + name + " in itself");
    } else if (reading_.size() == mostFiles) {
        element.complain("is within too many other files");
    } else {
        const Parsed& other = read(name);
        sources.insert(sources.end(), other.sources.begin(), other.sources.end());
        const Extent whole{std::max(extent_.levels, level + other.extent.levels),
                           extent_.elements + other.extent.elements};
        if (whole.levels > mostLevels || whole.elements > mostElements) {
            element.complain("would make the layout too large");
        } else {
            root = other.root;
            extent_ = whole;
        }
    }
    Element made = root ? *root : element;
    if (!root) {
        made.kind_ = "text";
        made.attributes_ = {{"text", name}};
    }
    rename(made, prefix);
    for (const auto& own : element.attributes_) {
        if (own.key == "file" || own.key == "prefix") continue;
        std::erase_if(made.attributes_, [&](const auto& attribute) { return attribute.key == own.key; });
        made.attributes_.push_back(own);
    }
    element = std::move(made);
}

void LayoutFiles::rename(Element& element, const std::string& prefix) {
    if (prefix.empty()) return;
    for (auto& attribute : element.attributes_)
        if (attribute.key == "name" || attribute.key == "node") attribute.value.insert(0, prefix);
    for (Element& child : element.children_) rename(child, prefix);
}

// Adds what the skin says and the element does not; then what all elements of its kind have.
void LayoutFiles::dress(Element& element) {
    const bool titled = wardrobe(element.kind_) == "panel" && element.has("title");
    if (titled && !element.has("skin")) element.attributes_.push_back({"skin", "titled"});
    const auto wear = [&](const std::string& name) {
        const auto skin = skins_.find(name);
        if (skin == skins_.end()) return false;
        for (const auto& attribute : skin->second)
            if (!element.has(attribute.key)) element.attributes_.push_back(attribute);
        return true;
    };
    const std::string skin = element.text("skin");
    if (!skin.empty() && !wear(wardrobe(element.kind_) + " " + skin)) element.complain("knows no skin " + skin);
    wear(element.kind_);

    const auto picture = std::ranges::find(element.attributes_, "picture", &Element::Attribute::key);
    if (picture != element.attributes_.end() && !element.has("ground"))
        if (const auto ground = grounds_.find(picture->value.substr(0, picture->value.find('?')));
            ground != grounds_.end())
            element.attributes_.push_back({"ground", ground->second});

    const auto add = [&](const char* kind, Attributes attributes) {
        Element& child = element.children_.emplace_back();
        child.kind_ = kind;
        child.file_ = element.file_;
        child.line_ = element.line_;
        child.attributes_ = std::move(attributes);
    };
    if (titled) add("text", {{"skin", "title"}, {"text", element.text("title")}, {"name", element.text("titleName")}});
    if (element.has("under"))
        add("picture", {{"file", element.text("under")}, {"width", "fill"}, {"height", "fill"}, {"z", "-1"}});
}
