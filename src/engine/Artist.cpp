/*
 * Turns a picture's name into pixels in two stages. `plan` splits off the details after "?", then
 * settles on a painted file or on a shape with the words to fill it in. `draw` renders that plan
 * at the wanted scale, with a plain rectangle if this fails, and applies states such as "down" to
 * the finished pixels. Shapes, tables, folder listings and sizes are cached on first use and stay
 * until `reload`, so changed files have no effect before that.
 */
#include "engine/Artist.h"

#include <SDL.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <pugixml.hpp>

#include "engine/Drawing.h"
#include "engine/Files.h"
#include "engine/ImageFile.h"
#include "engine/Log.h"
#include "engine/OwnFile.h"
#include "engine/Utf8.h"

namespace {

Value readObject(const std::string& name) {
    return readOwnFile(files().read(name).value_or("{}"), name);
}

// A missing word and an empty one look the same to callers.
std::string text(const Words& words, std::string_view key) {
    const auto found = words.find(key);
    return found == words.end() ? std::string() : found->second;
}

// Gives 0 for a missing word or one that does not begin with a number. Trailing characters are
// ignored, so "12px" is 12.
float number(const Words& words, std::string_view key) {
    return std::strtof(text(words, key).c_str(), nullptr);
}

// Gives 0 if the text does not begin with digits or the number is too large. Callers take 0 for
// "not a number".
int wholeNumber(std::string_view text) {
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

// FNV-1a, so a name has the same seed in each run and on each platform, which `std::hash` does not
// promise. The result is below 1000000.
unsigned seedOf(std::string_view name) {
    unsigned seed = 2166136261u;
    for (const char c : name) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
    return seed % 1000000;
}

// Numbers are separated by spaces. A single one counts for all four sides: "8" gives 8, 8, 8, 8,
// but "8 4" gives 8, 4, 0, 0.
Edges edgesOf(const std::string& text) {
    float edge[4] = {};
    const char* at = text.c_str();
    int count = 0;
    for (char* end = nullptr; count < 4; ++count, at = end) {
        edge[count] = std::strtof(at, &end);
        if (end == at) break;
    }
    if (count == 1) return {edge[0], edge[0], edge[0], edge[0]};
    return {edge[0], edge[1], edge[2], edge[3]};
}

// What a state does to any picture, painted ones too. Shapes may add to it.
void show(SDL_Surface& pixels, const Words& words) {
    const bool disabled = !text(words, "disabled").empty(), down = !text(words, "down").empty();
    // In 256ths, and "down" wins over "selected". A channel of 200 becomes 160 when down and 217
    // when selected.
    const int strength = down ? 206 : !text(words, "selected").empty() ? 278 : 256;
    if (!disabled && strength == 256) return;
    for (int y = 0; y < pixels.h; ++y) {
        auto* p = static_cast<Uint8*>(pixels.pixels) + y * pixels.pitch;
        for (int x = 0; x < pixels.w; ++x, p += 4)
            if (disabled) {
                // ARGB8888 lies in memory as blue, green, red, alpha on little-endian machines.
                // The weights add up to 256, so white stays white, and alpha is left alone.
                p[0] = p[1] = p[2] = Uint8((p[0] * 28 + p[1] * 151 + p[2] * 77) >> 8);
            } else {
                for (int i = 0; i < 3; ++i) p[i] = Uint8(std::min(255, p[i] * strength / 256));
            }
    }
}

// After the "?" of a name: "glyph=剑&down".
Words detailsOf(const std::string& name, std::size_t from) {
    Words details;
    while (from < name.size()) {
        const std::size_t end = std::min(name.find('&', from), name.size());
        // An "=" after the next "&" belongs to a later detail, so it is cut off at `end`.
        // "glyph=剑&down" gives glyph = 剑 and down = 1. If a key is repeated, the last one wins.
        const std::size_t equals = std::min(name.find('=', from), end);
        details[name.substr(from, equals - from)] = equals < end ? name.substr(equals + 1, end - equals - 1) : "1";
        from = end + 1;
    }
    return details;
}

// What a family's word stands for in the row that tells of the picture.
std::string fromRow(const Value& columns, std::size_t index, const std::string& key, const std::string& word) {
    const Value column = columns[word];
    // Lists in a row run parallel: the third name takes the third entry of this column, or the
    // last one if the column is shorter.
    if (column.isList()) return column[std::ptrdiff_t(std::min(index, column.size() - 1))].toString();
    if (column.isNull() && key == "glyph") return std::string(utf8::cut(columns["name"].toString(), 1));
    return column.toString();
}

}  // namespace

std::string withDetail(const std::string& picture, const std::string& detail) {
    return picture + (picture.find('?') == picture.npos ? "?" : "&") + detail;
}

Artist::Artist() {
    // Can be replaced from outside. `row` asks for each table once and keeps the answer, so a
    // replacement matters only for tables not read yet, or after `reload`.
    tables = [](const std::string& table) {
        return Value::parseLines(files().read("tables/" + table + ".jsonl").value_or(""), table);
    };
    reload();
}

// Plans point into `shapes_`, so none may be kept across this call.
void Artist::reload() {
    book_ = {};
    book_.readFolder("pictures");
    glossary_ = {};
    glossary_.read("shapes/words.json");
    const Value tints = readObject("shapes/tints.json");
    quality_.clear();
    for (const Value name : tints["quality"]) quality_.push_back(name.toString());
    common_.clear();
    // Flattens the tints: "light" within "jade" is stored as "jade.light". Entries that are not
    // objects, such as the quality list, are passed over.
    for (const auto& [name, colors] : tints.entries())
        if (colors.isObject())
            for (const auto& [part, color] : colors.entries())
                common_[name.toString() + "." + part.toString()] = color.toString();
    shapes_.clear();
    read_.clear();
    rows_.clear();
    painted_.clear();
    sizes_.clear();
}

Drawn Artist::draw(const std::string& name, float scale) {
    return draw(plan(name), name, scale);
}

// The key is the whole name with its details, since a detail like "w=200" changes the size.
// `painted` keeps sizes in the same map under file paths.
Size Artist::sizeOf(const std::string& name) {
    const auto known = sizes_.find(name);
    return known != sizes_.end() ? known->second : sizes_[name] = plan(name).size;
}

Artist::Plan Artist::plan(const std::string& name) {
    const std::size_t question = name.find('?');
    const Words details = question == name.npos ? Words() : detailsOf(name, question + 1);
    const std::string asked = PictureBook::plainName(std::string_view(name).substr(0, question));
    PictureBook::Line line = book_.find(asked);

    std::string file = paintedFile(asked);
    // If the line was found under another name than the one asked for, a painting of that name
    // serves as well.
    if (file.empty() && !line.name.empty() && line.name != asked) file = paintedFile(line.name);
    if (!file.empty()) return painted(file, line.says, details);

    // A shape given in the name overrides the described one. It also lets a name without a
    // description be drawn with no complaint in the log.
    if (const auto wanted = details.find("shape"); wanted != details.end()) {
        line.says = (line.says.isNull() ? Value::object({}) : whole(line.says)).with({{"shape", wanted->second}});
    } else if (line.says.isNull()) {
        logMissing("nobody says how to draw the picture {}", asked);
        // A name of nothing but known words is that of a picture of words.
        const bool words = asked.find('_') == asked.npos && !glossary_.label(asked).empty();
        line.says = Value::object({{"shape", words ? "word" : "tile"}});
    }
    return plan(line, asked, details);
}

// Words are set from weak to strong: the shape's usual ones, the description, then the details in
// the name. Seed and tint colours only fill gaps. Glyph and label are looked up after that because
// any of the three sources may have set them to "?".
Artist::Plan Artist::plan(const PictureBook::Line& line, const std::string& name, const Words& details) {
    const Value says = whole(line.says);
    Plan plan;
    plan.shape = shape(says["shape"].toString("tile"));
    if (!plan.shape) plan.shape = shape("tile");
    if (!plan.shape) return plan;

    Words& words = plan.words = plan.shape->usual;
    describe(words, says, line, name);
    for (const auto& [key, word] : details) words[key] = word;
    // `name` has no details here, so a button looks the same in all its states. A seed that is
    // already set stays.
    words.emplace("seed", std::to_string(seedOf(name)));
    if (text(words, "glyph") == "?") words["glyph"] = glossary_.glyph(name);
    if (text(words, "label") == "?") words["label"] = glossary_.label(name);
    // Only a height still equal to the usual one grows; a height of one's own is taken to include
    // the label. A usual 64 with a label room of 18 becomes 82.
    if (!text(words, "label").empty() && words["h"] == text(plan.shape->usual, "h"))  // it goes below the usual picture
        words["h"] = std::to_string(number(words, "h") + number(words, "label_room"));
    // Must come after the details, which may name another tint.
    tint(words);
    plan.size = {std::max(1.f, number(words, "w")), std::max(1.f, number(words, "h"))};
    plan.stretch = edgesOf(text(words, "stretch"));
    return plan;
}

// A described size counts only if both numbers are positive. Otherwise the image file is measured.
Artist::Plan Artist::painted(const std::string& file, const Value& says, const Words& details) {
    Plan plan;
    plan.file = file;
    plan.words = details;
    plan.stretch = edgesOf(says["stretch"].toString());
    plan.size = {float(says["size"][0].toDouble()), float(says["size"][1].toDouble())};
    if (plan.size.width > 0 && plan.size.height > 0) return plan;
    // The size 1 by 1 stays if the file cannot be measured, so it is not opened again for each
    // request.
    const auto [known, fresh] = sizes_.try_emplace(file, Size{1, 1});
    if (fresh)
        if (const Size own = imageSize(file); own != Size{}) known->second = own;
    plan.size = known->second;
    return plan;
}

// Somebody may have painted it, in the folder that its name says or simply among the pictures.
std::string Artist::paintedFile(std::string_view name) {
    if (name.ends_with(".jpg")) name.remove_suffix(4);
    // Without a slash, `npos` + 1 wraps to 0 and the whole name is bare. "icons/sword" is looked
    // for in "pictures/icons/" first, then in "pictures/".
    const std::size_t slash = name.rfind('/') + 1;
    const std::string bare(name.substr(slash));
    for (std::string folder : {"pictures/" + std::string(name.substr(0, slash)), std::string("pictures/")}) {
        // The listing is kept even if it is empty, so an unpainted picture costs no further disk
        // access.
        const auto [known, fresh] = painted_.try_emplace(folder);
        if (fresh)
            for (const char* ending : {".png", ".jpg", ".svg"}) {
                const auto names = files().list(folder, ending);
                known->second.insert(names.begin(), names.end());
            }
        const auto& names = known->second;
        for (const char* ending : {".png", ".jpg", ".svg"})
            if (names.contains(folder + bare + ending)) return files().find(folder + bare + ending).value_or("");
    }
    return {};
}

// A picture can be like another one, with changes.
Value Artist::whole(Value says) const {
    // Follows up to four links, so descriptions that are like each other in a circle still end.
    // The picture's own entries win, while a "like" of the other picture is carried over for the
    // next round.
    for (int i = 0; i < 4 && says.has("like"); ++i) {
        const Value other = book_.find(says["like"].toString()).says;
        std::vector<Value::Entry> changes;
        for (const auto& [key, value] : says.entries())
            if (key.toString() != "like") changes.push_back({key, value});
        says = other.with(changes);
    }
    return says;
}

// Turns a description into words for the shape's stencil.
void Artist::describe(Words& words, const Value& says, const PictureBook::Line& line, const std::string& name) {
    const bool family = says.has("rows");
    // Null when the star is in none of the listed tables. The glyph then becomes "?", which `plan`
    // looks up in the glossary, and label and tint stay empty.
    const Row* told = family ? row(says["rows"], line.star) : nullptr;
    const int count = wholeNumber(line.star);
    for (const auto& [keyValue, value] : says.entries()) {
        const std::string key = keyValue.toString();
        std::string word = value.toString();
        if (key == "size") {
            words["w"] = value[0].toString();
            // A list of one number makes a square: [40] is 40 by 40.
            words["h"] = value[value.size() > 1 ? 1 : 0].toString();
            continue;
        }
        if (value.isList()) {  // one for each number that the star can be, else whichever falls to this name
            // The `max` keeps an empty list from wrapping below zero. Of three entries, star "2"
            // takes the second and star "9" the last. Without a number the hash of name and key
            // decides, so the choice is lasting but differs between keys.
            const std::size_t last = std::max<std::size_t>(1, value.size()) - 1;
            const std::size_t pick =
                count > 0 ? std::min(std::size_t(count) - 1, last) : seedOf(name + key) % (last + 1);
            word = value[std::ptrdiff_t(pick)].toString();
        } else if (word == "*") {
            word = line.star;
        } else if (family && (key == "glyph" || key == "label" || key == "tint")) {
            word = told ? fromRow(told->columns, told->index, key, word) : key == "glyph" ? "?" : "";
        }
        // A state becomes a word of its own, "disabled" = "1", which is the form that `show` looks
        // for.
        if (key == "state")
            words[word] = "1";
        else
            words[key] = word;
    }
    if (!line.state.empty()) words[line.state] = "1";
}

// Spells out a tint, by its name, a quality from 1 to 6 or one colour, as the colours that shapes are drawn with.
void Artist::tint(Words& words) const {
    std::string name = text(words, "tint");
    // Quality 3 takes the third name in the list, and numbers past its end take the last one.
    if (const int quality = wholeNumber(name); quality > 0 && !quality_.empty())
        name = quality_[std::size_t(std::min(quality, int(quality_.size()))) - 1];
    if (name.starts_with('#')) {
        const Words own{{"c", name}};
        const auto mixed = [&](const char* form) { return Stencil(own, common_, {}).fill(form); };
        // `insert` leaves words that are already set, so a description can fix one of these
        // colours and have the rest mixed.
        words.insert({{"light", mixed("{{mix(c, '#ffffff', 0.12)}}")},
                      {"dark", mixed("{{mix(c, '#000000', 0.32)}}")},
                      {"edge", mixed("{{mix(c, '#000000', 0.6)}}")},
                      {"line", mixed("{{mix(c, '#ffffff', 0.45)}}")},
                      {"foot", mixed("{{mix(c, '#000000', 0.7)}}")},
                      {"ink", "#fff2d2"}});
        return;
    }
    if (name.empty()) name = "lacquer";
    const std::string start = name + ".";
    // The map is sorted, so all keys that start with "jade." are neighbours. The dot keeps out
    // names that merely begin with "jade". Each key loses the prefix, and words already set stay
    // as they are.
    auto color = common_.lower_bound(start);
    if (color == common_.end() || !color->first.starts_with(start)) logMissing("no tint {}", name);
    for (; color != common_.end() && color->first.starts_with(start); ++color)
        words.emplace(color->first.substr(start.size()), color->second);
}

Drawn Artist::draw(const Plan& plan, const std::string& name, float scale) {
    // The cap is applied before rounding, so a huge scale cannot overflow the `int`. A size of 200
    // by 60 at scale 1.5 gives 300 by 90 pixels, while `Drawn` reports the unscaled 200 by 60.
    const int width = std::clamp(int(std::lround(std::min(plan.size.width * scale, 4096.f))), 1, 4096);
    const int height = std::clamp(int(std::lround(std::min(plan.size.height * scale, 4096.f))), 1, 4096);
    Drawn drawn{plan.file.empty() ? drawShape(plan, name, width, height) : loadImage(plan.file, width, height),
                plan.size, plan.stretch};
    // Catches a failed image file as well as a failed shape. `show` needs pixels to work on.
    if (!drawn.pixels) {
        Canvas plain(width, height);
        const float right = float(width), bottom = float(height);
        plain.paint(Path{{{{0, 0}, {right, 0}, {right, bottom}, {0, bottom}}}}, {.stops = {{0, rgb(0x5a5668)}}});
        drawn.pixels = plain.take();
    }
    show(*drawn.pixels, plan.words);
    return drawn;
}

Pixels Artist::drawShape(const Plan& plan, const std::string& name, int width, int height) {
    if (!plan.shape) return {};
    try {
        Canvas canvas(width, height);
        // Lets a body draw on other shapes by name. This may add to `shapes_` while `plan.shape`
        // points into it, which is fine because an `unordered_map` does not move its elements.
        Stencil stencil(plan.words, common_, [this](std::string_view other) {
            const Shape* found = shape(std::string(other));
            return found ? found->body : std::string();
        });
        drawSvg(canvas, "<svg>" + stencil.fill(plan.shape->body) + "</svg>", plan.size);
        if (const float grain = number(plan.words, "grain"); grain > 0) canvas.grain(grain, 1);
        return canvas.take();
    } catch (const std::exception& wrong) {
        // An error in a body costs only this picture: the empty result makes `draw` paint the
        // plain rectangle.
        logMissing("the picture {} went wrong: {}", name, wrong.what());
        return {};
    }
}

const Artist::Shape* Artist::shape(const std::string& name) {
    if (const auto known = shapes_.find(name); known != shapes_.end())
        return known->second.body.empty() ? nullptr : &known->second;
    // Stored before the file is read, so a missing shape leaves an empty entry and is logged only
    // once until `reload`.
    Shape& made = shapes_[name];
    const std::string file = files().read("shapes/" + name + ".svg").value_or("");
    const std::size_t start = file.find("<svg"), head = file.find('>', start), end = file.rfind("</svg>");
    if (start == file.npos || head == file.npos || end == file.npos) {
        logMissing("no shape {}", name);
        return nullptr;
    }
    pugi::xml_document first;
    // Only the opening tag is parsed, closed by "/>". From `<svg width="64" glyph="?">` come the
    // usual words w = 64 and glyph = ?.
    first.load_string((file.substr(start, head - start) + "/>").c_str());
    for (const pugi::xml_attribute word : first.document_element().attributes()) {
        const std::string_view key = word.name();
        if (key != "xmlns") made.usual[key == "width" ? "w" : key == "height" ? "h" : std::string(key)] = word.value();
    }
    made.body = file.substr(head + 1, end - head - 1);
    return &made;
}

// Places are written "table.column" and tried in order; the first that knows `wanted` wins. Each
// gets an index from name to row on first use. The returned pointer is good until `reload`.
const Artist::Row* Artist::row(const Value& where, const std::string& wanted) {
    for (const Value place : where) {
        const std::string key = place.toString();
        const auto [known, fresh] = rows_.try_emplace(key);
        if (fresh) {
            const std::size_t dot = std::min(key.find('.'), key.size());
            const std::string table = key.substr(0, dot), column = dot < key.size() ? key.substr(dot + 1) : "";
            if (!read_.contains(table)) read_[table] = tables(table);
            for (const Value columns : read_[table]) {
                const Value names = columns[column];
                // `emplace` keeps the first row if a name occurs twice.
                for (std::size_t i = 0; i < names.size(); ++i)
                    known->second.emplace(names[std::ptrdiff_t(i)].toString(), Row{columns, i});
            }
        }
        if (const auto found = known->second.find(wanted); found != known->second.end()) return &found->second;
    }
    return nullptr;
}
