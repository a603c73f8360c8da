#include "engine/Element.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <filesystem>
#include <map>
#include <pugixml.hpp>
#include <unordered_map>

#include "engine/Context.h"
#include "engine/Files.h"
#include "engine/Log.h"

// The parsed layout files, and the skins and colours that they use.
class LayoutFiles {
public:
    std::shared_ptr<const Element> get(std::string_view name);
    const std::array<Color, 2>* color(std::string_view name);

private:
    // Where something was read from. An update, another search path or an edit makes it stale.
    struct Source {
        std::string name, path;
        std::filesystem::file_time_type written;
        explicit Source(std::string name);
        bool current() const;
    };
    struct Parsed {
        std::shared_ptr<const Element> root;
        std::vector<Source> sources;
    };
    using Attributes = std::vector<Element::Attribute>;

    void readSkins();
    const Parsed& read(const std::string& name);
    std::shared_ptr<Element> parse(const Source& source);
    Element element(const pugi::xml_node& node, const std::shared_ptr<const std::string>& file, const std::vector<int>& lines);
    void resolve(Element& element, std::vector<Source>& sources);
    void include(Element& element, std::vector<Source>& sources);
    void dress(Element& element);
    static void rename(Element& element, const std::string& prefix);
    static void setGround(Element& element, Ground ground);

    std::unordered_map<std::string, Parsed> files_;
    std::vector<std::string> reading_;
    std::vector<Source> skinSource_;
    std::unordered_map<std::string, Attributes> skins_;  // by "text note"; "text" for what all texts have
    std::map<std::string, std::array<Color, 2>, std::less<>> colors_;
};

namespace {

const std::string folder = "layouts/", ending = ".xml";

std::string plainName(std::string_view name) {
    if (name.starts_with("ccbi/")) name.remove_prefix(5);
    for (const std::string_view end : {".ccbi", ".xml"})
        if (name.ends_with(end)) name.remove_suffix(end.size());
    return std::string(name);
}

std::optional<Length> toLength(std::string_view text) {
    Length length;
    for (const char *at = text.data(), *end = at + text.size(); at < end;) {
        if (*at == '+') ++at;
        float number = 0;
        const auto [next, error] = std::from_chars(at, end, number);
        if (error != std::errc()) return {};
        const bool percent = next < end && *next == '%';
        (percent ? length.share : length.points) += percent ? number / 100 : number;
        at = next + percent;
    }
    return length;
}

std::optional<Color> toColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    std::uint32_t hex = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), hex, 16);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return text.size() == 7 ? rgb(hex) : rgb(hex >> 8).withAlpha(std::uint8_t(hex));
}

// Rows and columns wear the skins of panels.
std::string wardrobe(const std::string& kind) {
    const bool arranges = kind == "row" || kind == "column" || kind == "stack" || kind == "free";
    return arranges ? "panel" : kind;
}

LayoutFiles& layoutFiles() { return context().service<LayoutFiles>(); }

}  // namespace

std::shared_ptr<const Element> layoutFile(std::string_view name) { return layoutFiles().get(name); }

Color palette(std::string_view name, Ground ground) {
    if (const auto color = toColor(name)) return *color;
    if (const auto* shades = layoutFiles().color(name)) return (*shades)[std::size_t(ground)];
    logMissing("the palette has no colour {}", name);
    return ground == Ground::Dark ? rgb(0xffffff) : rgb(0x000000);
}

std::function<std::string(std::string_view)>& layoutTexts() {
    static std::function<std::string(std::string_view)> texts;
    return texts;
}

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

const std::array<Color, 2>* LayoutFiles::color(std::string_view name) {
    if (skinSource_.empty()) readSkins();
    const auto found = colors_.find(name);
    return found == colors_.end() ? nullptr : &found->second;
}

void LayoutFiles::readSkins() {
    files_.clear();
    skins_.clear();
    colors_.clear();
    skinSource_.assign(1, Source(folder + "skins" + ending));
    const auto all = parse(skinSource_.front());
    if (!all) return;
    for (Element& skin : all->children_) {
        const std::string name = skin.text(skin.kind_ == "color" ? "name" : "skin");
        if (skin.kind_ == "color") {
            const auto dark = toColor(skin.text("dark")), paper = toColor(skin.text("paper"));
            if (!dark || !paper) skin.complain("needs two shades, as in dark=\"#ffffff\" paper=\"#000000\"");
            colors_[name] = {dark.value_or(rgb(0xffffff)), paper.value_or(rgb(0x000000))};
            continue;
        }
        std::erase_if(skin.attributes_, [](const auto& attribute) { return attribute.key == "skin"; });
        for (const auto& attribute : skin.attributes_) attribute.read = true;  // not every element needs all of it
        skins_[name.empty() ? skin.kind_ : skin.kind_ + " " + name] = std::move(skin.attributes_);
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
    resolve(*root, parsed.sources);
    reading_.pop_back();
    setGround(*root, Ground::Dark);
    parsed.root = root;
    return parsed;
}

std::shared_ptr<Element> LayoutFiles::parse(const Source& source) {
    const auto text = source.path.empty() ? std::nullopt : Files::readPath(source.path);
    if (!text) {
        logMissing("no layout {}", source.name);
        return nullptr;
    }
    std::vector<int> lines;  // where each begins
    for (std::size_t at = 0; at != text->npos; at = text->find('\n', at + 1)) lines.push_back(int(at));
    pugi::xml_document document;
    const auto result = document.load_buffer(text->data(), text->size());
    if (!result || !document.document_element()) {
        const auto line = std::upper_bound(lines.begin(), lines.end(), int(result.offset)) - lines.begin();
        logMissing("{}:{}: {}", source.name, line, result ? "nothing in it" : result.description());
        return nullptr;
    }
    const auto file = std::make_shared<const std::string>(source.name);
    return std::make_shared<Element>(element(document.document_element(), file, lines));
}

Element LayoutFiles::element(const pugi::xml_node& node, const std::shared_ptr<const std::string>& file,
                             const std::vector<int>& lines) {
    Element made;
    made.kind_ = node.name();
    made.file_ = file;
    made.line_ = int(std::upper_bound(lines.begin(), lines.end(), int(node.offset_debug())) - lines.begin());
    for (const pugi::xml_attribute attribute : node.attributes())
        made.attributes_.push_back({attribute.name(), attribute.value()});
    for (const pugi::xml_node child : node.children()) {
        if (child.type() == pugi::node_element)
            made.children_.push_back(element(child, file, lines));
        else if (child.type() == pugi::node_pcdata)
            made.complain("has words between its tags; texts are written as text=\"…\"");
    }
    return made;
}

void LayoutFiles::resolve(Element& element, std::vector<Source>& sources) {
    if (element.kind_ == "include") return include(element, sources);
    dress(element);
    for (Element& child : element.children_) resolve(child, sources);
}

// The other file's root takes the place of the element, and its attributes.
void LayoutFiles::include(Element& element, std::vector<Source>& sources) {
    const std::string name = plainName(element.text("file")), prefix = element.text("prefix");
    std::shared_ptr<const Element> root;
    if (std::find(reading_.begin(), reading_.end(), name) != reading_.end()) {
        element.complain("would include " + name + " in itself");
    } else {
        const Parsed& other = read(name);
        root = other.root;
        sources.insert(sources.end(), other.sources.begin(), other.sources.end());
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

void LayoutFiles::setGround(Element& element, Ground ground) {
    const std::string own = element.text("ground");
    if (!own.empty()) ground = own == "paper" ? Ground::Paper : Ground::Dark;
    element.ground_ = ground;
    for (Element& child : element.children_) setGround(child, ground);
}

const std::string* Element::find(std::string_view key) const {
    for (const Attribute& attribute : attributes_) {
        if (attribute.key != key) continue;
        attribute.read = true;
        return &attribute.value;
    }
    return nullptr;
}

std::string Element::text(std::string_view key, std::string_view otherwise) const {
    const std::string* value = find(key);
    return value ? *value : std::string(otherwise);
}

std::string Element::words(std::string_view key) const {
    const std::string value = text(key);
    return value.starts_with('@') && layoutTexts() ? layoutTexts()(value) : value;
}

std::vector<std::string_view> Element::list(std::string_view key) const {
    std::vector<std::string_view> words;
    const std::string* value = find(key);
    for (std::string_view rest = value ? *value : std::string_view(); !rest.empty();) {
        const std::string_view word = rest.substr(0, rest.find(' '));
        if (!word.empty()) words.push_back(word);
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
    }
    return words;
}

std::vector<Length> Element::lengths(std::string_view key) const {
    std::vector<Length> all;
    for (const std::string_view word : list(key)) {
        const auto length = toLength(word);
        if (!length) complain(fmt::format("has {}=\"{}\", which is no number", key, word));
        all.push_back(length.value_or(Length()));
    }
    return all;
}

float Element::number(std::string_view key, float otherwise) const {
    const std::vector<Length> all = lengths(key);
    return all.empty() ? otherwise : all.front().of(1);
}

bool Element::yes(std::string_view key, bool otherwise) const {
    return has(key) ? oneOf(key, {"no", "yes"}) == 1 : otherwise;
}

Color Element::color(std::string_view key, std::string_view otherwise) const {
    return palette(text(key, otherwise), ground_);
}

std::size_t Element::oneOf(std::string_view key, std::initializer_list<std::string_view> words) const {
    const std::string* value = find(key);
    if (!value) return 0;
    const auto found = std::find(words.begin(), words.end(), *value);
    if (found != words.end()) return std::size_t(found - words.begin());
    complain(fmt::format("has {}=\"{}\"; known are {}", key, *value, fmt::join(words, ", ")));
    return 0;
}

void Element::complain(std::string_view what) const {
    logMissing("{}:{}: <{}> {}", file_ ? *file_ : "", line_, kind_, what);
}

void Element::complainOfUnread() const {
    for (const Attribute& attribute : attributes_)
        if (!attribute.read) complain("knows no " + attribute.key);
}
