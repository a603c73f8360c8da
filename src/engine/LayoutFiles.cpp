/*
 * Turns layout files into element trees that have their includes, skins and implied children
 * filled in, and caches them by normalized name. `layout` first makes sure that the skins are
 * current, then `readLayout` parses the file and resolves its elements from the root down. An
 * include calls `readLayout` again, so included files are cached by themselves and copied into
 * each place that uses them. `layoutsBeingRead_` and `currentFileComplexity_` carry the state of
 * this recursion. Each cached layout lists the files it came from, and a change in one of them
 * makes it be read again.
 */
#include "engine/LayoutFiles.h"

#include <algorithm>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Palette.h"
#include "engine/Xml.h"

namespace {

const std::string folder = "layouts/", extension = ".xml";

// The limits for one layout, included files counted. `LayoutBuilder` is recursive and needs stack for each level.
constexpr int maxDepth = 64, maxElementCount = 5000;
constexpr std::size_t maxNestedFiles = 16;

// Different spellings must end up as one cache key: "ccbi/menu.ccbi", "menu.xml" and "menu" all
// become "menu".
std::string normalizedName(std::string_view name) {
    if (name.starts_with("ccbi/")) name.remove_prefix(5);
    for (const std::string_view end : {".ccbi", ".xml"})
        if (name.ends_with(end)) name.remove_suffix(end.size());
    return std::string(name);
}

// All containers share the skins of panels.
std::string skinKindOf(const std::string& tagName) {
    // Thus a <row skin="x"> looks for the skin "panel x", and named skins for containers have to
    // be defined with the tag "panel".
    const bool isContainer = tagName == "row" || tagName == "column" || tagName == "stack" || tagName == "free";
    return isContainer ? "panel" : tagName;
}

}  // namespace

LayoutFiles::SourceFile::SourceFile(std::string assetFilePath)
    : assetPath(std::move(assetFilePath)), path(files().findPath(assetPath).value_or("")) {
    // The overload with an error code does not throw. A missing file gets an empty path and a
    // fixed time, so it counts as unchanged until it appears.
    std::error_code ignored;
    modifiedAt = std::filesystem::last_write_time(path, ignored);
}

bool LayoutFiles::SourceFile::isUpToDate() const {
    // Looks up the path again instead of only checking the time, because the same asset path can
    // lead to a different file later.
    const SourceFile current(assetPath);
    return current.path == path && current.modifiedAt == modifiedAt;
}

std::shared_ptr<const LayoutElement> LayoutFiles::layout(std::string_view name) {
    // Cached trees already contain the attributes of their skins, so a change of the skin file
    // invalidates all of them. Includes call `readLayout` directly, so this check happens only
    // before a layout is read, not in the middle of it.
    if (!skinFile_ || !skinFile_->isUpToDate()) reloadSkinsAndClearLayouts();
    return readLayout(normalizedName(name)).root;
}

// The pointer leads into `namedColors_` and is valid until the skins are reloaded. Unlike
// `layout`, this does not check whether the skin file has changed.
const AdaptiveColor* LayoutFiles::namedColor(std::string_view name) {
    if (!skinFile_) reloadSkinsAndClearLayouts();
    const auto found = namedColors_.find(name);
    return found == namedColors_.end() ? nullptr : &found->second;
}

void LayoutFiles::reloadSkinsAndClearLayouts() {
    layouts_.clear();
    skinAttributesByTagAndName_.clear();
    backgroundKindByPicture_.clear();
    namedColors_.clear();
    // This is set before parsing, so a call of `namedColor` during the reload does not start
    // another one. It also means that a missing or broken skin file is not tried again until it
    // changes; layouts then load without skins.
    skinFile_.emplace(folder + "skins" + extension);
    const auto root = parseFile(*skinFile_);
    if (!root) return;
    for (LayoutElement& skin : root->children_) {
        const std::string name = skin.attribute(skin.tagName_ == "color" ? "name" : "skin");
        if (skin.tagName_ == "color") {
            // A later colour replaces an earlier one of the same name, whereas for skins the first
            // definition stays.
            namedColors_.insert_or_assign(name, AdaptiveColor(paletteColor(skin.attribute("dark")).onDark,
                                                              paletteColor(skin.attribute("paper")).onPaper));
            continue;
        }
        if (skin.hasAttribute("picture") && skin.hasAttribute("ground"))
            backgroundKindByPicture_[skin.attribute("picture")] = skin.attribute("ground");
        std::erase_if(skin.attributes_, [](const auto& attribute) { return attribute.key == "skin"; });
        // Elements may leave attributes of their skin unused without a warning.
        for (const auto& attribute : skin.attributes_) attribute.wasRead = true;
        const std::string key = name.empty() ? skin.tagName_ : skin.tagName_ + " " + name;
        if (!skinAttributesByTagAndName_.emplace(key, std::move(skin.attributes_)).second)
            skin.logProblem("is defined twice: " + name);
    }
}

const LayoutFiles::ParsedLayout& LayoutFiles::readLayout(const std::string& name) {
    // The reference survives the nested calls for includes, because an `unordered_map` does not
    // move its elements when it grows.
    ParsedLayout& parsed = layouts_[name];
    if (!parsed.sources.empty() && std::ranges::all_of(parsed.sources, &SourceFile::isUpToDate)) return parsed;
    // The source is recorded before parsing, so a failure is cached too, with a null root, and the
    // file is read again only once it changes.
    parsed = {nullptr, {SourceFile(folder + name + extension)}};
    const auto root = parseFile(parsed.sources.front());
    if (!root) return parsed;
    layoutsBeingRead_.push_back(name);
    // Each file is counted from zero. The numbers of the including file are put aside here and
    // restored below, and `resolveInclude` then adds the two.
    const Complexity outer = std::exchange(currentFileComplexity_, {});
    resolveElement(*root, parsed.sources, 1);
    parsed.complexity = std::exchange(currentFileComplexity_, outer);
    layoutsBeingRead_.pop_back();
    parsed.root = root;
    return parsed;
}

std::shared_ptr<LayoutElement> LayoutFiles::parseFile(const SourceFile& source) {
    const auto text = source.path.empty() ? std::nullopt : Files::readFileAt(source.path);
    if (!text) {
        logDefect("there is no layout {}", source.assetPath);
        return nullptr;
    }
    // Lines count from 1, so the number is one more than the line breaks before the offset.
    const auto lineAt = [&](std::size_t offset) {
        return 1 + int(std::count(text->begin(), text->begin() + std::ptrdiff_t(offset), '\n'));
    };
    pugi::xml_document document;
    if (const auto error = parseXml(*text, document)) {
        logDefect("{}:{}: {}", source.assetPath, lineAt(error->byteOffset), error->reason);
        return nullptr;
    }
    const auto filePath = std::make_shared<const std::string>(source.assetPath);
    // Copies all names and values into strings, since the XML document is gone when the function
    // returns.
    const std::function<LayoutElement(const pugi::xml_node&)> read = [&](const pugi::xml_node& node) {
        LayoutElement element;
        element.tagName_ = node.name();
        element.filePath_ = filePath;
        element.lineNumber_ = lineAt(std::size_t(node.offset_debug()));
        for (const pugi::xml_attribute attribute : node.attributes()) {
            if (std::ranges::find(element.attributes_, attribute.name(), &LayoutElement::Attribute::key) !=
                element.attributes_.end())
                element.logProblem(fmt::format("has two attributes \"{}\"", attribute.name()));
            element.attributes_.push_back({attribute.name(), attribute.value()});
        }
        for (const pugi::xml_node child : node.children()) {
            if (child.type() == pugi::node_element)
                element.children_.push_back(read(child));
            else if (child.type() == pugi::node_pcdata)
                element.logProblem("has text between its tags, which belongs into text=\"…\"");
        }
        return element;
    };
    return std::make_shared<LayoutElement>(read(document.document_element()));
}

// The root has depth 1. Skins are applied before the loop over the children, so children added for
// a title or an "under" picture get their own skins as well. An included tree was resolved when
// its file was read, so it is not walked again.
void LayoutFiles::resolveElement(LayoutElement& element, std::vector<SourceFile>& sources, int currentDepth) {
    currentFileComplexity_.depth = std::max(currentFileComplexity_.depth, currentDepth);
    ++currentFileComplexity_.elementCount;
    if (element.tagName_ == "include") return resolveInclude(element, sources, currentDepth);
    applySkinAndAddChildren(element);
    for (LayoutElement& child : element.children_) resolveElement(child, sources, currentDepth + 1);
}

// Replaces an <include> by the root of the included file. The attributes of the <include> override those of the root.
void LayoutFiles::resolveInclude(LayoutElement& element, std::vector<SourceFile>& sources, int currentDepth) {
    const std::string name = normalizedName(element.attribute("file")), prefix = element.attribute("prefix");
    std::shared_ptr<const LayoutElement> root;
    // A file that is still being read has a cache entry but no root yet, so it cannot be copied.
    if (std::find(layoutsBeingRead_.begin(), layoutsBeingRead_.end(), name) != layoutsBeingRead_.end()) {
        element.logProblem("includes " + name + ", which is being included already");
    } else if (layoutsBeingRead_.size() == maxNestedFiles) {
        element.logProblem("is nested in too many files");
    } else {
        const ParsedLayout& other = readLayout(name);
        // These are added even if the included file is missing or broken, so the outer layout is
        // read again once that file changes.
        sources.insert(sources.end(), other.sources.begin(), other.sources.end());
        // For an <include> at depth 3 of a file with depth 4, this gives 7. The <include> itself
        // has been counted already, and the total is kept only if the file is accepted.
        const Complexity total{std::max(currentFileComplexity_.depth, currentDepth + other.complexity.depth),
                               currentFileComplexity_.elementCount + other.complexity.elementCount};
        if (total.depth > maxDepth || total.elementCount > maxElementCount) {
            element.logProblem("would make the layout too large");
        } else {
            root = other.root;
            currentFileComplexity_ = total;
        }
    }
    // This has to be a copy, as the cached tree is shared with other users and is changed below.
    // Without a root, a text with the name of the file takes its place, so the gap is visible on
    // screen.
    LayoutElement included = root ? *root : element;
    if (!root) {
        included.tagName_ = "text";
        included.attributes_ = {{"text", name}};
    }
    // The prefix comes before the overrides, so a name given on the <include> itself stays as
    // written. With nested includes, the outer prefix ends up in front: "a" around "b" turns "x"
    // into "abx".
    addNamePrefix(included, prefix);
    for (const auto& ownAttribute : element.attributes_) {
        if (ownAttribute.key == "file" || ownAttribute.key == "prefix") continue;
        // The old value must go, because `readAttribute` returns the first match and would hide
        // the one appended here.
        std::erase_if(included.attributes_, [&](const auto& attribute) { return attribute.key == ownAttribute.key; });
        included.attributes_.push_back(ownAttribute);
    }
    element = std::move(included);
}

void LayoutFiles::addNamePrefix(LayoutElement& element, const std::string& prefix) {
    if (prefix.empty()) return;
    for (auto& attribute : element.attributes_)
        if (attribute.key == "name" || attribute.key == "node") attribute.value.insert(0, prefix);
    for (LayoutElement& child : element.children_) addNamePrefix(child, prefix);
}

// Adds the attributes of the element's skin, then those of all elements with its tag. The element's own ones win.
void LayoutFiles::applySkinAndAddChildren(LayoutElement& element) {
    // This is determined before skins add attributes, so only a title on the element itself
    // counts.
    const bool hasTitle = skinKindOf(element.tagName_) == "panel" && element.hasAttribute("title");
    if (hasTitle && !element.hasAttribute("skin")) element.attributes_.push_back({"skin", "titled"});
    const auto addAttributesOf = [&](const std::string& name) {
        const auto skin = skinAttributesByTagAndName_.find(name);
        if (skin == skinAttributesByTagAndName_.end()) return false;
        // Attributes that exist are left alone. This gives the order of precedence: the element,
        // then its named skin, then the skin of its tag.
        for (const auto& attribute : skin->second)
            if (!element.hasAttribute(attribute.key)) element.attributes_.push_back(attribute);
        return true;
    };
    const std::string skin = element.attribute("skin");
    if (!skin.empty() && !addAttributesOf(skinKindOf(element.tagName_) + " " + skin))
        element.logProblem("has an unknown skin " + skin);
    // Here the real tag counts, so a <row> gets the attributes for all rows, not those for all
    // panels.
    addAttributesOf(element.tagName_);

    const auto picture = std::ranges::find(element.attributes_, "picture", &LayoutElement::Attribute::key);
    // The part of the picture name from "?" on is ignored in the search. An explicit ground takes
    // precedence over the one known for the picture.
    if (picture != element.attributes_.end() && !element.hasAttribute("ground"))
        if (const auto ground = backgroundKindByPicture_.find(picture->value.substr(0, picture->value.find('?')));
            ground != backgroundKindByPicture_.end())
            element.attributes_.push_back({"ground", ground->second});

    // Added children take the file and line of their parent, so that logged problems point to an
    // element that exists in the file.
    const auto addChild = [&](const char* tagName, Attributes attributes) {
        LayoutElement& child = element.children_.emplace_back();
        child.tagName_ = tagName;
        child.filePath_ = element.filePath_;
        child.lineNumber_ = element.lineNumber_;
        child.attributes_ = std::move(attributes);
    };
    if (hasTitle)
        addChild("text",
                 {{"skin", "title"}, {"text", element.attribute("title")}, {"name", element.attribute("titleName")}});
    // In contrast to the title, this may come from a skin, since the skins have been applied by
    // now.
    if (element.hasAttribute("under"))
        addChild("picture", {{"file", element.attribute("under")}, {"width", "fill"}, {"height", "fill"}, {"z", "-1"}});
}
