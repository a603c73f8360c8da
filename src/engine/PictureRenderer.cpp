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

Json readJsonObject(const std::string& fileName) {
    return parseAssetJson(files().read(fileName).value_or("{}"), fileName);
}

std::string valueOf(const StencilValues& values, std::string_view key) {
    const auto found = values.find(key);
    return found == values.end() ? std::string() : found->second;
}

float numberOf(const StencilValues& values, std::string_view key) {
    return std::strtof(valueOf(values, key).c_str(), nullptr);
}

int toInteger(std::string_view text) {
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

unsigned seedOf(std::string_view pictureName) {
    unsigned seed = 2166136261u;
    for (const char c : pictureName) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
    return seed % 1000000;
}

Edges parseEdges(const std::string& text) {
    float edges[4] = {};
    const char* at = text.c_str();
    int count = 0;
    for (char* end = nullptr; count < 4; ++count, at = end) {
        edges[count] = std::strtof(at, &end);
        if (end == at) break;
    }
    if (count == 1) return {edges[0], edges[0], edges[0], edges[0]};
    return {edges[0], edges[1], edges[2], edges[3]};
}

// What a state does to any picture, painted ones too. Shapes may add to it.
void applyButtonState(SDL_Surface& pixels, const StencilValues& values) {
    const bool isDisabled = !valueOf(values, "disabled").empty(), isDown = !valueOf(values, "down").empty();
    const int brightness = isDown ? 206 : !valueOf(values, "selected").empty() ? 278 : 256;
    if (!isDisabled && brightness == 256) return;
    for (int y = 0; y < pixels.h; ++y) {
        auto* p = static_cast<Uint8*>(pixels.pixels) + y * pixels.pitch;
        for (int x = 0; x < pixels.w; ++x, p += 4)
            if (isDisabled) {
                p[0] = p[1] = p[2] = Uint8((p[0] * 28 + p[1] * 151 + p[2] * 77) >> 8);
            } else {
                for (int i = 0; i < 3; ++i) p[i] = Uint8(std::min(255, p[i] * brightness / 256));
            }
    }
}

// After the "?" of a name: "glyph=剑&down".
StencilValues parseOptions(const std::string& pictureName, std::size_t startIndex) {
    StencilValues options;
    while (startIndex < pictureName.size()) {
        const std::size_t end = std::min(pictureName.find('&', startIndex), pictureName.size());
        const std::size_t equals = std::min(pictureName.find('=', startIndex), end);
        options[pictureName.substr(startIndex, equals - startIndex)] =
            equals < end ? pictureName.substr(equals + 1, end - equals - 1) : "1";
        startIndex = end + 1;
    }
    return options;
}

// What a family's word stands for in the row that tells of the picture.
std::string cellForKey(const Json& columns, std::size_t nameIndex, const std::string& key,
                       const std::string& columnName) {
    const Json column = columns[columnName];
    if (column.isList()) return column[std::ptrdiff_t(std::min(nameIndex, column.size() - 1))].toString();
    if (column.isNull() && key == "glyph") return std::string(utf8::firstCharacters(columns["name"].toString(), 1));
    return column.toString();
}

}  // namespace

std::string withPictureOption(const std::string& pictureName, const std::string& option) {
    return pictureName + (pictureName.find('?') == pictureName.npos ? "?" : "&") + option;
}

PictureRenderer::PictureRenderer() {
    readTable = [](const std::string& table) {
        return Json::parseLines(files().read("tables/" + table + ".jsonl").value_or(""), table);
    };
    reloadDescriptions();
}

void PictureRenderer::reloadDescriptions() {
    catalog_ = {};
    catalog_.loadFolder("pictures");
    nameTranslator_ = {};
    nameTranslator_.readFile("shapes/words.json");
    const Json tints = readJsonObject("shapes/tints.json");
    qualityTints_.clear();
    for (const Json name : tints["quality"]) qualityTints_.push_back(name.toString());
    tintColors_.clear();
    for (const auto& [name, colors] : tints.entries())
        if (colors.isObject())
            for (const auto& [part, color] : colors.entries())
                tintColors_[name.toString() + "." + part.toString()] = color.toString();
    shapes_.clear();
    tables_.clear();
    rowsByColumn_.clear();
    imageFilesByFolder_.clear();
    knownSizes_.clear();
}

RenderedPicture PictureRenderer::render(const std::string& pictureName, float pixelsPerPoint) {
    return render(planFor(pictureName), pictureName, pixelsPerPoint);
}

Size PictureRenderer::sizeOf(const std::string& pictureName) {
    const auto found = knownSizes_.find(pictureName);
    return found != knownSizes_.end() ? found->second : knownSizes_[pictureName] = planFor(pictureName).size;
}

PictureRenderer::RenderPlan PictureRenderer::planFor(const std::string& pictureName) {
    const std::size_t question = pictureName.find('?');
    const StencilValues options =
        question == pictureName.npos ? StencilValues() : parseOptions(pictureName, question + 1);
    const std::string plainName = PictureCatalog::normalizedName(std::string_view(pictureName).substr(0, question));
    PictureCatalog::Entry match = catalog_.find(plainName);

    std::string imagePath = findImageFile(plainName);
    if (imagePath.empty() && !match.exactName.empty() && match.exactName != plainName)
        imagePath = findImageFile(match.exactName);
    if (!imagePath.empty()) return planForImage(imagePath, match.description, options);

    if (const auto shapeOption = options.find("shape"); shapeOption != options.end()) {
        match.description = (match.description.isNull() ? Json::object({}) : resolveInheritance(match.description))
                                .with({{"shape", shapeOption->second}});
    } else if (match.description.isNull()) {
        logMissing("nobody says how to draw the picture {}", plainName);
        // A name of nothing but known words is that of a picture of words.
        const bool values = plainName.find('_') == plainName.npos && !nameTranslator_.chineseLabel(plainName).empty();
        match.description = Json::object({{"shape", values ? "word" : "tile"}});
    }
    return planFor(match, plainName, options);
}

PictureRenderer::RenderPlan PictureRenderer::planFor(const PictureCatalog::Entry& match, const std::string& pictureName,
                                                     const StencilValues& options) {
    const Json resolved = resolveInheritance(match.description);
    RenderPlan plan;
    plan.shape = findShape(resolved["shape"].toString("tile"));
    if (!plan.shape) plan.shape = findShape("tile");
    if (!plan.shape) return plan;

    StencilValues& values = plan.values = plan.shape->defaultValues;
    addDescribedValues(values, resolved, match, pictureName);
    for (const auto& [key, word] : options) values[key] = word;
    values.emplace("seed", std::to_string(seedOf(pictureName)));
    if (valueOf(values, "glyph") == "?") values["glyph"] = nameTranslator_.singleGlyph(pictureName);
    if (valueOf(values, "label") == "?") values["label"] = nameTranslator_.chineseLabel(pictureName);
    if (!valueOf(values, "label").empty() &&
        values["h"] == valueOf(plan.shape->defaultValues, "h"))  // it goes below the usual picture
        values["h"] = std::to_string(numberOf(values, "h") + numberOf(values, "label_room"));
    addTintColors(values);
    plan.size = {std::max(1.f, numberOf(values, "w")), std::max(1.f, numberOf(values, "h"))};
    plan.nineSliceEdges = parseEdges(valueOf(values, "stretch"));
    return plan;
}

PictureRenderer::RenderPlan PictureRenderer::planForImage(const std::string& imagePath, const Json& description,
                                                          const StencilValues& options) {
    RenderPlan plan;
    plan.imagePath = imagePath;
    plan.values = options;
    plan.nineSliceEdges = parseEdges(description["stretch"].toString());
    plan.size = {float(description["size"][0].toDouble()), float(description["size"][1].toDouble())};
    if (plan.size.width > 0 && plan.size.height > 0) return plan;
    const auto [sizeEntry, isNew] = knownSizes_.try_emplace(imagePath, Size{1, 1});
    if (isNew)
        if (const Size fileSize = readImageSize(imagePath); fileSize != Size{}) sizeEntry->second = fileSize;
    plan.size = sizeEntry->second;
    return plan;
}

// Somebody may have painted it, in the folder that its name says or simply among the pictures.
std::string PictureRenderer::findImageFile(std::string_view pictureName) {
    if (pictureName.ends_with(".jpg")) pictureName.remove_suffix(4);
    const std::size_t slash = pictureName.rfind('/') + 1;
    const std::string fileName(pictureName.substr(slash));
    for (std::string folder : {"pictures/" + std::string(pictureName.substr(0, slash)), std::string("pictures/")}) {
        const auto [folderEntry, isNew] = imageFilesByFolder_.try_emplace(folder);
        if (isNew)
            for (const char* ending : {".png", ".jpg", ".svg"}) {
                const auto names = files().listFiles(folder, ending);
                folderEntry->second.insert(names.begin(), names.end());
            }
        const auto& names = folderEntry->second;
        for (const char* ending : {".png", ".jpg", ".svg"})
            if (names.contains(folder + fileName + ending))
                return files().findPath(folder + fileName + ending).value_or("");
    }
    return {};
}

// A picture can be like another one, with changes.
Json PictureRenderer::resolveInheritance(Json description) const {
    for (int i = 0; i < 4 && description.has("like"); ++i) {
        const Json other = catalog_.find(description["like"].toString()).description;
        std::vector<Json::Entry> changes;
        for (const auto& [key, value] : description.entries())
            if (key.toString() != "like") changes.push_back({key, value});
        description = other.with(changes);
    }
    return description;
}

// Turns a description into words for the shape's stencil.
void PictureRenderer::addDescribedValues(StencilValues& values, const Json& description,
                                         const PictureCatalog::Entry& match, const std::string& pictureName) {
    const bool hasTable = description.has("rows");
    const TableRow* tableRow = hasTable ? findTableRow(description["rows"], match.wildcardText) : nullptr;
    const int variantNumber = toInteger(match.wildcardText);
    for (const auto& [keyValue, value] : description.entries()) {
        const std::string key = keyValue.toString();
        std::string word = value.toString();
        if (key == "size") {
            values["w"] = value[0].toString();
            values["h"] = value[value.size() > 1 ? 1 : 0].toString();
            continue;
        }
        if (value.isList()) {  // one for each number that the star can be, else whichever falls to this name
            const std::size_t last = std::max<std::size_t>(1, value.size()) - 1;
            const std::size_t variantIndex = variantNumber > 0 ? std::min(std::size_t(variantNumber) - 1, last)
                                                               : seedOf(pictureName + key) % (last + 1);
            word = value[std::ptrdiff_t(variantIndex)].toString();
        } else if (word == "*") {
            word = match.wildcardText;
        } else if (hasTable && (key == "glyph" || key == "label" || key == "tint")) {
            word = tableRow ? cellForKey(tableRow->columns, tableRow->nameIndex, key, word) : key == "glyph" ? "?" : "";
        }
        if (key == "state")
            values[word] = "1";
        else
            values[key] = word;
    }
    if (!match.impliedState.empty()) values[match.impliedState] = "1";
}

// Spells out a tint, by its name, a quality from 1 to 6 or one colour, as the colours that shapes are drawn with.
void PictureRenderer::addTintColors(StencilValues& values) const {
    std::string tintName = valueOf(values, "tint");
    if (const int quality = toInteger(tintName); quality > 0 && !qualityTints_.empty())
        tintName = qualityTints_[std::size_t(std::min(quality, int(qualityTints_.size()))) - 1];
    if (tintName.starts_with('#')) {
        const StencilValues baseColor{{"c", tintName}};
        const auto mixColor = [&](const char* expression) {
            return Stencil(baseColor, tintColors_, {}).fill(expression);
        };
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
    auto color = tintColors_.lower_bound(prefix);
    if (color == tintColors_.end() || !color->first.starts_with(prefix)) logMissing("no tint {}", tintName);
    for (; color != tintColors_.end() && color->first.starts_with(prefix); ++color)
        values.emplace(color->first.substr(prefix.size()), color->second);
}

RenderedPicture PictureRenderer::render(const RenderPlan& plan, const std::string& pictureName, float pixelsPerPoint) {
    const int width = std::clamp(int(std::lround(std::min(plan.size.width * pixelsPerPoint, 4096.f))), 1, 4096);
    const int height = std::clamp(int(std::lround(std::min(plan.size.height * pixelsPerPoint, 4096.f))), 1, 4096);
    RenderedPicture drawn{plan.imagePath.empty() ? renderShape(plan, pictureName, width, height)
                                                 : loadImage(plan.imagePath, width, height),
                          plan.size, plan.nineSliceEdges};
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
        Stencil stencil(plan.values, tintColors_, [this](std::string_view other) {
            const SvgShape* found = findShape(std::string(other));
            return found ? found->body : std::string();
        });
        drawSvg(canvas, "<svg>" + stencil.fill(plan.shape->body) + "</svg>", plan.size);
        if (const float grain = numberOf(plan.values, "grain"); grain > 0) canvas.addPaperGrain(grain, 1);
        return canvas.takePixels();
    } catch (const std::exception& wrong) {
        logMissing("the picture {} went wrong: {}", pictureName, wrong.what());
        return {};
    }
}

const PictureRenderer::SvgShape* PictureRenderer::findShape(const std::string& shapeName) {
    if (const auto known = shapes_.find(shapeName); known != shapes_.end())
        return known->second.body.empty() ? nullptr : &known->second;
    SvgShape& made = shapes_[shapeName];
    const std::string file = files().read("shapes/" + shapeName + ".svg").value_or("");
    const std::size_t start = file.find("<svg"), head = file.find('>', start), end = file.rfind("</svg>");
    if (start == file.npos || head == file.npos || end == file.npos) {
        logMissing("no shape {}", shapeName);
        return nullptr;
    }
    pugi::xml_document first;
    first.load_string((file.substr(start, head - start) + "/>").c_str());
    for (const pugi::xml_attribute word : first.document_element().attributes()) {
        const std::string_view key = word.name();
        if (key != "xmlns")
            made.defaultValues[key == "width" ? "w" : key == "height" ? "h" : std::string(key)] = word.value();
    }
    made.body = file.substr(head + 1, end - head - 1);
    return &made;
}

const PictureRenderer::TableRow* PictureRenderer::findTableRow(const Json& columnPaths, const std::string& cellText) {
    for (const Json columnPath : columnPaths) {
        const std::string key = columnPath.toString();
        const auto [columnEntry, isNew] = rowsByColumn_.try_emplace(key);
        if (isNew) {
            const std::size_t dot = std::min(key.find('.'), key.size());
            const std::string table = key.substr(0, dot), column = dot < key.size() ? key.substr(dot + 1) : "";
            if (!tables_.contains(table)) tables_[table] = readTable(table);
            for (const Json columns : tables_[table]) {
                const Json names = columns[column];
                for (std::size_t i = 0; i < names.size(); ++i)
                    columnEntry->second.emplace(names[std::ptrdiff_t(i)].toString(), TableRow{columns, i});
            }
        }
        if (const auto found = columnEntry->second.find(cellText); found != columnEntry->second.end())
            return &found->second;
    }
    return nullptr;
}
