/*
 * Turns a picture name with options into pixels. planFor first settles what to draw: an image file
 * if there is one, otherwise an SVG template with values from the shape's defaults, the
 * description, the options and the tint. render then draws that plan at the wanted scale and
 * applies the button state. Shapes, tables, folder listings and sizes are cached on first use, and
 * reloadDescriptions empties these caches together with the descriptions they depend on.
 */
#include "engine/PictureRenderer.h"

#include <SDL.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <pugixml.hpp>

#include "engine/AssetJson.h"
#include "engine/Files.h"
#include "engine/ImageFile.h"
#include "engine/Log.h"
#include "engine/Svg.h"
#include "engine/Utf8.h"

namespace {

// A missing key and an empty value look the same to callers. An option such as "disabled"
// therefore counts as set only with some text, which is why bare options get "1".
std::string valueOf(const TemplateValues& values, std::string_view key) {
    const auto found = values.find(key);
    return found == values.end() ? std::string() : found->second;
}

// A missing value or text without a number gives 0. strtof stops at the first character that does
// not belong to the number, so "12px" gives 12.
float numberOf(const TemplateValues& values, std::string_view key) {
    return std::strtof(valueOf(values, key).c_str(), nullptr);
}

// Reads the digits at the start, so "7_big" gives 7. Text that starts otherwise, or a number too
// large for int, leaves 0, which callers take as "no number".
int toInteger(std::string_view text) {
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

// The FNV-1a hash of the name, reduced to 0 to 999999. It depends on nothing but the text, so a
// picture keeps its random details from run to run. Changing it would change every picture that
// relies on it.
unsigned seedOf(std::string_view pictureName) {
    unsigned seed = 2166136261u;
    for (const char c : pictureName) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
    return seed % 1000000;
}

// One number applies to all four sides: "12" gives 12 everywhere. With more numbers, separated by
// spaces, those left out are 0: "8 12" gives 8, 12, 0, 0. Empty text gives no edges.
Edges parseEdges(const std::string& text) {
    float edges[4] = {};
    const char* at = text.c_str();
    int count = 0;
    for (char* end = nullptr; count < 4; ++count, at = end) {
        edges[count] = std::strtof(at, &end);
        // strtof leaves end at the start if it finds no number, which ends the list.
        if (end == at) break;
    }
    if (count == 1) return {edges[0], edges[0], edges[0], edges[0]};
    return {edges[0], edges[1], edges[2], edges[3]};
}

// Greys, darkens or lightens a picture for the state of a button. Shapes can react to the state as well.
void applyButtonState(SDL_Surface& pixels, const TemplateValues& values) {
    constexpr int unchanged = 256, darker = 206, lighter = 278;
    const bool isDisabled = !valueOf(values, "disabled").empty(), isDown = !valueOf(values, "down").empty();
    // Down wins over selected if both are set, and disabled wins over both in the loop below.
    const int brightness = isDown ? darker : !valueOf(values, "selected").empty() ? lighter : unchanged;
    if (!isDisabled && brightness == unchanged) return;
    for (int y = 0; y < pixels.h; ++y) {
        // Rows are found by pitch, since a row can be longer than its pixels. The loop relies on 4
        // bytes per pixel and leaves the fourth one as it is.
        auto* p = static_cast<Uint8*>(pixels.pixels) + y * pixels.pitch;
        for (int x = 0; x < pixels.w; ++x, p += 4)
            if (isDisabled) {
                // The weights add up to 256, so the shift by 8 keeps white at 255.
                p[0] = p[1] = p[2] = Uint8((p[0] * 28 + p[1] * 151 + p[2] * 77) >> 8);
            } else {
                // Lightening can leave the range of a byte: 240 * 278 / 256 is 260, which is cut
                // to 255 instead of wrapping around.
                for (int i = 0; i < 3; ++i) p[i] = Uint8(std::min(255, p[i] * brightness / unchanged));
            }
    }
}

// Returns the cell that describes a picture. A picture without a glyph column gets the first character of its name.
std::string cellForKey(const Json& cellsByColumn, std::size_t pictureIndexWithinCells, const std::string& key,
                       const std::string& columnName) {
    // A table row can stand for several pictures, with a list in the column. If the list is
    // shorter than the list of pictures, the last entry serves for the rest: the third picture
    // with two entries gets the second.
    const Json column = cellsByColumn[columnName];
    if (column.isList())
        return column[std::ptrdiff_t(std::min(pictureIndexWithinCells, column.listSize() - 1))].toString();
    if (column.isNull() && key == "glyph")
        return std::string(utf8::firstCharacters(cellsByColumn["name"].toString(), 1));
    return column.toString();
}

}  // namespace

// "coin" becomes "coin?disabled", and "coin?w=40" becomes "coin?w=40&disabled". The result is a
// picture name of its own, so caches keyed by name keep the variants apart.
std::string withPictureOption(const std::string& pictureName, const std::string& option) {
    return pictureName + (pictureName.find('?') == pictureName.npos ? "?" : "&") + option;
}

TemplateValues pictureOptions(const std::string& pictureName) {
    TemplateValues options;
    // Without a question mark, start lies behind the end of the name and the loop does not run.
    std::size_t start = std::min(pictureName.find('?'), pictureName.size()) + 1;
    while (start < pictureName.size()) {
        const std::size_t end = std::min(pictureName.find('&', start), pictureName.size());
        // The search is cut at the end of the option, so that a later option's equals sign is not
        // taken for this one's. In "coin?down&w=40", "down" gets "1" and "w" gets "40".
        const std::size_t equals = std::min(pictureName.find('=', start), end);
        options[pictureName.substr(start, equals - start)] =
            equals < end ? pictureName.substr(equals + 1, end - equals - 1) : "1";
        start = end + 1;
    }
    return options;
}

PictureRenderer::PictureRenderer() {
    reloadDescriptions();
}

// Reads descriptions, words and tints at once and leaves the rest to be loaded when needed. Plans
// point into shapes_, so a plan made before this call must not be used after it.
void PictureRenderer::reloadDescriptions() {
    catalog_ = {};
    catalog_.loadFolder("pictures");
    chineseLabels_ = {};
    chineseLabels_.readFile("shapes/words.json");
    const Json tints = readAssetJson("shapes/tints.json");
    tintNamesFromQuality1_.clear();
    // The position in this list is the quality: the first name belongs to quality 1.
    for (const Json name : tints["quality"]) tintNamesFromQuality1_.push_back(name.toString());
    colorsByTintAndPart_.clear();
    for (const auto& [name, colors] : tints.entries())
        if (colors.isObject())
            for (const auto& [part, color] : colors.entries())
                colorsByTintAndPart_[name.toString() + "." + part.toString()] = color.toString();
    // What follows was derived from files that may have changed. The remembered failures go as
    // well, so a shape that was missing gets a new try.
    shapes_.clear();
    tables_.clear();
    rowsByColumnPath_.clear();
    imageAssetPathsByFolder_.clear();
    sizesByNameOrImagePath_.clear();
}

RenderedPicture PictureRenderer::render(const std::string& pictureName, float pixelsPerPoint) {
    return render(planFor(pictureName), pictureName, pixelsPerPoint);
}

// Gives the size in points without drawing anything. The key includes the options, because "w",
// "h" or "label" can change the size.
Size PictureRenderer::sizeOf(const std::string& pictureName) {
    const auto found = sizesByNameOrImagePath_.find(pictureName);
    return found != sizesByNameOrImagePath_.end() ? found->second
                                                  : sizesByNameOrImagePath_[pictureName] = planFor(pictureName).size;
}

PictureRenderer::RenderPlan PictureRenderer::planFor(const std::string& pictureName) {
    const TemplateValues options = pictureOptions(pictureName);
    const std::string plainName =
        DescriptionCatalog::withoutHashPrefixAndPng(std::string_view(pictureName).substr(0, pictureName.find('?')));
    DescriptionCatalog::DescriptionMatch match = catalog_.find(plainName);

    std::string imagePath = findImageFile(plainName);
    // A name given without its folders may be described under its full name, and the image file
    // can lie in that folder.
    if (imagePath.empty() && !match.exactName.empty() && match.exactName != plainName)
        imagePath = findImageFile(match.exactName);
    // An image file wins over any shape, so the "shape" option below has no effect on such a
    // picture.
    if (!imagePath.empty()) return planForImage(imagePath, match.description, options);

    if (const auto shapeOption = options.find("shape"); shapeOption != options.end()) {
        match.description = (match.description.isNull() ? Json::object({}) : resolveInheritance(match.description))
                                .with({{"shape", shapeOption->second}});
    } else if (match.description.isNull()) {
        logDefect("the picture {} has no description", plainName);
        // A picture whose name has a Chinese label shows that label.
        const bool hasChineseLabel =
            plainName.find('_') == plainName.npos && !chineseLabels_.chineseLabel(plainName).empty();
        match.description = Json::object({{"shape", hasChineseLabel ? "word" : "tile"}});
    }
    return planFor(match, plainName, options);
}

PictureRenderer::RenderPlan PictureRenderer::planFor(const DescriptionCatalog::DescriptionMatch& match,
                                                     const std::string& pictureName, const TemplateValues& options) {
    const Json resolved = resolveInheritance(match.description);
    RenderPlan plan;
    // A shape that cannot be loaded is replaced by "tile". If that fails too, the plan has no
    // shape and render paints a plain area.
    plan.shape = findShape(resolved["shape"].toString("tile"));
    if (!plan.shape) plan.shape = findShape("tile");
    if (!plan.shape) return plan;

    // The values start as a copy of the shape's defaults. Later steps overwrite earlier ones, so
    // the description beats the defaults and the options beat the description. The defaults
    // themselves stay as they are, for other pictures and for the comparison of heights below.
    TemplateValues& values = plan.values = plan.shape->defaultValues;
    addDescribedValues(values, resolved, match, pictureName);
    for (const auto& [key, value] : options) values[key] = value;
    // emplace keeps a seed that the shape, the description or an option has set.
    values.emplace("seed", std::to_string(seedOf(pictureName)));
    // A question mark asks for text made from the picture's name. It can come from a description,
    // an option or a table without a fitting row, so it is resolved after all of them.
    if (valueOf(values, "glyph") == "?") values["glyph"] = chineseLabels_.glyphOrInitials(pictureName);
    if (valueOf(values, "label") == "?") values["label"] = chineseLabels_.chineseLabel(pictureName);
    // Only a height equal to the shape's own is extended, so a different height from a description
    // or option stays exact. With h = 100 and label_room = 24, a labelled picture becomes 124
    // high.
    const bool hasDefaultHeight = valueOf(values, "h") == valueOf(plan.shape->defaultValues, "h");
    if (hasDefaultHeight && !valueOf(values, "label").empty())  // The label is drawn below the picture.
        values["h"] = std::to_string(numberOf(values, "h") + numberOf(values, "label_room"));
    // Comes after the options, because they can change the tint.
    addTintColors(values);
    // At least one point each way, even if a value is missing or not a number.
    plan.size = {std::max(1.f, numberOf(values, "w")), std::max(1.f, numberOf(values, "h"))};
    plan.nineSliceEdges = parseEdges(valueOf(values, "stretch"));
    return plan;
}

PictureRenderer::RenderPlan PictureRenderer::planForImage(const std::string& imagePath, const Json& description,
                                                          const TemplateValues& options) {
    RenderPlan plan;
    plan.imagePath = imagePath;
    // Options such as "down" or "disabled" still matter for an image: render hands them to
    // applyButtonState.
    plan.values = options;
    plan.nineSliceEdges = parseEdges(description["stretch"].toString());
    plan.size = {float(description["size"][0].toDouble()), float(description["size"][1].toDouble())};
    // The described size counts only if both sides are positive. Otherwise the size of the file
    // replaces both.
    if (plan.size.width > 0 && plan.size.height > 0) return plan;
    // The entry is made before the file is read. If reading fails, 1 by 1 stays in the cache, and
    // the file is not opened again until the next reload.
    const auto [sizeEntry, isNew] = sizesByNameOrImagePath_.try_emplace(imagePath, Size{1, 1});
    if (isNew)
        if (const Size fileSize = readImageSize(imagePath); fileSize != Size{}) sizeEntry->second = fileSize;
    plan.size = sizeEntry->second;
    return plan;
}

// An image file can lie in the folder that the picture's name has, or directly in pictures/.
std::string PictureRenderer::findImageFile(std::string_view pictureName) {
    if (pictureName.ends_with(".jpg")) pictureName.remove_suffix(4);
    // Without a slash, npos + 1 wraps to 0: the folder is empty and the whole name is the file
    // name.
    const std::size_t slash = pictureName.rfind('/') + 1;
    const std::string fileName(pictureName.substr(slash));
    // "ui/coin" is looked for as "pictures/ui/coin" and then as "pictures/coin".
    for (std::string folder : {"pictures/" + std::string(pictureName.substr(0, slash)), std::string("pictures/")}) {
        const auto [folderEntry, isNew] = imageAssetPathsByFolder_.try_emplace(folder);
        // Each folder is listed once, so looking for a file that does not exist costs no further
        // disk access. A file added later is noticed after reloadDescriptions.
        if (isNew)
            for (const char* ending : {".png", ".jpg", ".svg"}) {
                const auto names = files().relativePathsDirectlyIn(folder, ending);
                folderEntry->second.insert(names.begin(), names.end());
            }
        const auto& names = folderEntry->second;
        // If files with several endings exist, .png comes before .jpg and .jpg before .svg.
        for (const char* ending : {".png", ".jpg", ".svg"})
            if (names.contains(folder + fileName + ending))
                return files().findPath(folder + fileName + ending).value_or("");
    }
    return {};
}

// A description can inherit from another one: {"like": "button/jade", "tint": "gold"}.
Json PictureRenderer::resolveInheritance(Json description) const {
    constexpr int maxLevels = 4;  // Descriptions could inherit from each other in a circle.
    for (int i = 0; i < maxLevels && description.has("like"); ++i) {
        const Json other = catalog_.find(description["like"].toString()).description;
        std::vector<Json::Entry> changes;
        for (const auto& [key, value] : description.entries())
            if (key.toString() != "like") changes.push_back({key, value});
        // The description's own entries replace inherited ones; in the example above, the tint
        // becomes "gold" and the rest comes from "button/jade". Its own "like" has been left out,
        // so that a "like" of the other description survives and is followed in the next round.
        description = other.with(changes);
    }
    return description;
}

// Turns a description into values for the shape's template.
void PictureRenderer::addDescribedValues(TemplateValues& values, const Json& description,
                                         const DescriptionCatalog::DescriptionMatch& match,
                                         const std::string& pictureName) {
    const bool hasTable = description.has("rows");
    // Stays null if no table has a row for the wildcard's text; the table columns then fall back
    // below.
    const GameTableRow* tableRow = hasTable ? findGameTableRow(description["rows"], match.wildcardText) : nullptr;
    const int variantNumber = toInteger(match.wildcardText);
    for (const auto& [keyValue, value] : description.entries()) {
        const std::string key = keyValue.toString();
        std::string text = value.toString();
        if (key == "size") {
            values["w"] = value[0].toString();
            // A list with one number gives a square: [64] sets both w and h to 64.
            values["h"] = value[value.listSize() > 1 ? 1 : 0].toString();
            continue;
        }
        if (value.isList()) {
            // The wildcard's number chooses the entry. Without a number, each name always gets the same random entry.
            const std::size_t last = std::max<std::size_t>(1, value.listSize()) - 1;
            // Numbers count from 1 and stop at the last entry: with three entries, 1 takes the
            // first and 5 the third. Hashing the key along with the name lets two lists of one
            // picture choose independently.
            const std::size_t variantIndex = variantNumber > 0 ? std::min(std::size_t(variantNumber) - 1, last)
                                                               : seedOf(pictureName + key) % (last + 1);
            text = value[std::ptrdiff_t(variantIndex)].toString();
        } else if (text == "*") {
            text = match.wildcardText;
        } else if (hasTable && (key == "glyph" || key == "label" || key == "tint")) {
            // Here the description's text names a table column. Without a row, the glyph becomes
            // "?", which planFor later replaces with a character for the name; label and tint
            // become empty.
            text = tableRow         ? cellForKey(tableRow->cellsByColumn, tableRow->pictureIndexWithinCells, key, text)
                   : key == "glyph" ? "?"
                                    : "";
        }
        // A state is stored under its own name, so "state": "down" sets the value "down" to "1".
        // That is the same form in which an option sets it.
        if (key == "state")
            values[text] = "1";
        else
            values[key] = text;
    }
    if (!match.undescribedState.empty()) values[match.undescribedState] = "1";
}

// Adds the colours that shapes are drawn with. The value "tint" is the name of a tint, a quality from 1 to 6, or a
// single colour.
void PictureRenderer::addTintColors(TemplateValues& values) const {
    std::string tintName = valueOf(values, "tint");
    // A quality above the number of names takes the last one. A tint given by name or as "#..."
    // yields 0 here and is left as it is.
    if (const int quality = toInteger(tintName); quality > 0 && !tintNamesFromQuality1_.empty())
        tintName = tintNamesFromQuality1_[std::size_t(std::min(quality, int(tintNamesFromQuality1_.size()))) - 1];
    if (tintName.starts_with('#')) {
        const TemplateValues baseColor{{"c", tintName}};
        const auto mixColor = [&](const char* expression) {
            return TemplateFiller(baseColor, colorsByTintAndPart_, {}).fill(expression);
        };
        // insert does not overwrite, so a single colour set by the shape, the description or an
        // option survives the tint. The emplace for named tints below works the same way.
        values.insert({{"light", mixColor("{{mix(c, '#ffffff', 0.12)}}")},
                       {"dark", mixColor("{{mix(c, '#000000', 0.32)}}")},
                       {"edge", mixColor("{{mix(c, '#000000', 0.6)}}")},
                       {"line", mixColor("{{mix(c, '#ffffff', 0.45)}}")},
                       {"foot", mixColor("{{mix(c, '#000000', 0.7)}}")},
                       {"ink", "#fff2d2"}});
        return;
    }
    if (tintName.empty()) tintName = "lacquer";
    const std::string prefix = tintName + ".";
    // The keys are sorted, so all colours of a tint follow the first one with its prefix. The dot
    // in the prefix keeps "jade" from also matching a longer name such as "jadegreen".
    auto color = colorsByTintAndPart_.lower_bound(prefix);
    if (color == colorsByTintAndPart_.end() || !color->first.starts_with(prefix))
        logDefect("unknown tint {}", tintName);
    for (; color != colorsByTintAndPart_.end() && color->first.starts_with(prefix); ++color)
        values.emplace(color->first.substr(prefix.size()), color->second);
}

RenderedPicture PictureRenderer::render(const RenderPlan& plan, const std::string& pictureName, float pixelsPerPoint) {
    const auto toPixels = [=](float points) {
        constexpr int maxPixels = 4096;
        // The limit is applied before rounding, since a huge float would not fit into an integer.
        // 40 points at 1.5 pixels per point give 60 pixels; 5000 points at 2 give 4096. Each side
        // is limited by itself, while the size in points is returned unchanged.
        return std::clamp(int(std::lround(std::min(points * pixelsPerPoint, float(maxPixels)))), 1, maxPixels);
    };
    const int width = toPixels(plan.size.width), height = toPixels(plan.size.height);
    RenderedPicture drawn{plan.imagePath.empty() ? renderShape(plan, pictureName, width, height)
                                                 : loadImage(plan.imagePath, width, height),
                          plan.size, plan.nineSliceEdges};
    // A shape or image that could not be drawn becomes a plain rectangle of the same size, so a
    // broken picture shows up in place and applyButtonState has pixels to work on.
    if (!drawn.pixels) {
        Canvas plain(width, height);
        const float right = float(width), bottom = float(height);
        plain.paint(Path{{{{0, 0}, {right, 0}, {right, bottom}, {0, bottom}}}}, {.colorStops = {{0, rgb(0x5a5668)}}});
        drawn.pixels = plain.takePixels();
    }
    applyButtonState(*drawn.pixels, plan.values);
    return drawn;
}

SurfacePtr PictureRenderer::renderShape(const RenderPlan& plan, const std::string& pictureName, int width, int height) {
    if (!plan.shape) return {};
    try {
        Canvas canvas(width, height);
        // Lets a template pull in the body of another shape by name; an unknown one adds nothing.
        // findShape can add to shapes_ while plan.shape is in use, so that container must keep its
        // elements in place as it grows.
        const auto findTemplate = [this](std::string_view shapeName) {
            const SvgTemplate* shape = findShape(std::string(shapeName));
            return shape ? shape->body : std::string();
        };
        TemplateFiller templateFiller(plan.values, colorsByTintAndPart_, findTemplate);
        // findShape has cut off the outer tags, so a plain pair goes around the filled body. The
        // plan's size in points goes along, as the canvas is measured in pixels.
        drawSvg(canvas, "<svg>" + templateFiller.fill(plan.shape->body) + "</svg>", plan.size);
        if (const float grain = numberOf(plan.values, "grain"); grain > 0) canvas.addPaperGrain(grain, 1);
        return canvas.takePixels();
    } catch (const std::exception& error) {
        // An error in one template costs only that picture: the empty result makes render paint
        // its plain area.
        logDefect("could not draw the picture {}: {}", pictureName, error.what());
        return {};
    }
}

const PictureRenderer::SvgTemplate* PictureRenderer::findShape(const std::string& shapeName) {
    if (const auto known = shapes_.find(shapeName); known != shapes_.end())
        return known->second.body.empty() ? nullptr : &known->second;
    // The entry exists before the file is read. If the file is missing or unusable, its empty body
    // marks the failure, and later calls return null without reading or logging again.
    SvgTemplate& shape = shapes_[shapeName];
    const std::string file = files().read("shapes/" + shapeName + ".svg").value_or("");
    // The first ">" after "<svg" is taken as the end of the start tag, so no attribute value there
    // may contain one.
    const std::size_t start = file.find("<svg"), startEnd = file.find('>', start), end = file.rfind("</svg>");
    if (start == file.npos || startEnd == file.npos || end == file.npos) {
        logDefect("the shape {} is missing or no SVG", shapeName);
        return nullptr;
    }
    // Only the start tag is XML; the rest becomes it once the template is filled.
    pugi::xml_document startTag;
    startTag.load_string((file.substr(start, startEnd - start) + "/>").c_str());
    // Attributes of the start tag are the template's default values: width="64" becomes "w",
    // height becomes "h", and any other one, such as "grain", keeps its name.
    for (const pugi::xml_attribute attribute : startTag.document_element().attributes()) {
        const std::string_view key = attribute.name();
        if (key != "xmlns")
            shape.defaultValues[key == "width" ? "w" : key == "height" ? "h" : std::string(key)] = attribute.value();
    }
    shape.body = file.substr(startEnd + 1, end - startEnd - 1);
    return &shape;
}

// Tries the columns in the given order and returns the first row that names the picture. The
// pointer leads into rowsByColumnPath_ and is good until the next reload.
const PictureRenderer::GameTableRow* PictureRenderer::findGameTableRow(const Json& columnPaths,
                                                                       const std::string& cellText) {
    for (const Json columnPath : columnPaths) {
        const std::string key = columnPath.toString();
        const auto [columnEntry, isNew] = rowsByColumnPath_.try_emplace(key);
        if (isNew) {
            // "items.icon" means the column "icon" of tables/items.jsonl. Each column is indexed
            // once, and columns of the same table share one parsed copy.
            const std::size_t dot = std::min(key.find('.'), key.size());
            const std::string table = key.substr(0, dot), column = dot < key.size() ? key.substr(dot + 1) : "";
            if (!tables_.contains(table))
                tables_[table] = Json::parseLines(files().read("tables/" + table + ".jsonl").value_or(""), table);
            for (const Json cellsByColumn : tables_[table]) {
                const Json names = cellsByColumn[column];
                // Stores the position in the list along with the row, which cellForKey uses to
                // pick the matching entry from other columns. If a name occurs in several rows,
                // emplace keeps the first.
                for (std::size_t i = 0; i < names.listSize(); ++i)
                    columnEntry->second.emplace(names[std::ptrdiff_t(i)].toString(), GameTableRow{cellsByColumn, i});
            }
        }
        if (const auto found = columnEntry->second.find(cellText); found != columnEntry->second.end())
            return &found->second;
    }
    return nullptr;
}
