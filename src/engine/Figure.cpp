/*
 * Builds a Figure from the entries that the book has read from the effects folder, and works out
 * the value of a trait at a given time. A name goes to Figures::get, which hands out a kept figure
 * or has `read` make one. `read` picks the entry, fills it up from the figures it builds on and
 * puts the words after the question mark on top. Reader then turns the result into movements,
 * their layers and the courses of their traits. `reload` empties the store, while figures handed
 * out before live on with their holders.
 */
#include "engine/Figure.h"

#include <algorithm>
#include <cmath>

#include "engine/Log.h"
#include "engine/Value.h"

namespace {

// Tracks, `vary` and `step` are filled by the place in this list, and tracks are read by Trait, so
// the order must be that of the enum.
constexpr std::array<std::string_view, traitCount> traitNames{"x",    "y",    "angle", "turn", "reach", "scale",
                                                              "wide", "high", "fade",  "head", "tail"};
constexpr int mostCopies = 2000;  // of all pictures in a movement: more would keep the screen busy
// trackOf casts the place in this list to Ease, so both must keep the same order.
constexpr std::array<std::string_view, 7> easeNames{"linear", "in", "out", "inout", "back", "bounce", "elastic"};

float number(const Value& value, float otherwise) {
    return float(value.toDouble(otherwise));
}

Point pointOf(const Value& value, Point otherwise = {}) {
    return {number(value[0], otherwise.x), number(value[1], otherwise.y)};
}

// "?word=胜&tint=gold"
std::vector<Value::Entry> wordsOf(std::string_view text) {
    std::vector<Value::Entry> words;
    // Each round drops one mark, the question mark or an ampersand, then takes the text up to the
    // next ampersand. A word without an equals sign gets an empty value.
    while (!text.empty()) {
        text.remove_prefix(1);
        const std::string_view word = text.substr(0, text.find('&'));
        const std::size_t equals = std::min(word.find('='), word.size());
        words.push_back({word.substr(0, equals), word.substr(std::min(equals + 1, word.size()))});
        text.remove_prefix(word.size());
    }
    return words;
}

// 5, or [0, 5, 1, 20]: times and values in turn, perhaps after the name of an ease.
Track trackOf(const Value& value) {
    Track track;
    std::ptrdiff_t first = 0;
    if (const auto ease = std::find(easeNames.begin(), easeNames.end(), value[0].toString()); ease != easeNames.end()) {
        track.ease = Ease(ease - easeNames.begin());
        first = 1;
    }
    const auto count = std::ptrdiff_t(value.size());
    if (count == 1) track.keys.push_back({0, number(value, 0)});
    // [0, 5, 1, 20] gives the keys (0, 5) and (1, 20); after the name of an ease, reading starts
    // one place later. A last time without a value is dropped.
    for (std::ptrdiff_t i = first; i + 1 < count; i += 2)
        track.keys.push_back({number(value[i], 0), number(value[i + 1], 0)});
    // Track::at reads the first and the last key unchecked, so no track may stay empty.
    if (track.keys.empty()) track.keys.push_back({0, 0});
    return track;
}

Course courseOf(const Value& says) {
    Course course;
    // Traits that are not mentioned keep the constant that the constructor of Course gave them.
    for (std::size_t i = 0; i < traitCount; ++i)
        if (says.has(traitNames[i])) course.tracks[i] = trackOf(says[traitNames[i]]);
    return course;
}

// Reads one effect; it knows the words and colours that the effect's line gives to its figure.
class Reader {
public:
    Reader(const Value& says, const Value& tints) : says_(says), tint_(says["tint"]) {
        // A single word without # is looked up among the tints of the book; anything else is taken
        // as the colours themselves.
        if (tint_.size() == 1 && !tint_.toString().starts_with('#')) {
            if (!tints.has(tint_.toString())) logMissing("no tint {} for effects", tint_.toString());
            tint_ = tints[tint_.toString()];
        }
    }

    Movement movement(const std::string& name, const Value& own) const {
        // The movement's own entries lie over those of the effect, so `seconds` said for the whole
        // effect holds where a movement does not say its own.
        const Value all = says_.with(own.entries());
        Movement movement;
        movement.name = name;
        movement.seconds = std::max(0.01f, number(all["seconds"], 0.5f));
        movement.loop = all["loop"].toBool();
        movement.stays = all["stays"].toBool();
        movement.body = courseOf(all["body"]);
        for (const auto& [event, times] : all["events"].entries())
            for (const Value time : times) movement.events.push_back({event.toString(), number(time, 0)});
        // The layers draw on one budget in their order: if they ask for 1500, 800 and 10 copies,
        // they get 1500, 500 and 0.
        int room = mostCopies;
        // Both lists are read apart from `all`, in which the movement's own layers would have
        // replaced the common ones. The common ones come first, also when the copies are shared
        // out.
        for (const Value& layers : {says_["layers"], own["layers"]})
            for (const Value says : layers) {
                Layer& made = movement.layers.emplace_back(layer(says, movement.loop));
                room -= made.copies = std::min(made.copies, room);
            }
        return movement;
    }

private:
    Layer layer(const Value& says, bool loops) const {
        Layer layer;
        layer.picture = filled(says["picture"].toString());
        layer.course = courseOf(says);
        for (std::size_t i = 0; i < traitCount; ++i) {
            layer.vary[i] = number(says["vary"][traitNames[i]], 0);
            layer.step[i] = number(says["step"][traitNames[i]], 0);
        }
        layer.z = says["z"].toInt();
        layer.copies = std::max(1, says["copies"].toInt(1));
        const Point during = pointOf(says["during"], {0, 1});
        layer.from = during.x;
        // Keeps the span longer than 0, even if the end is given before the start.
        layer.to = std::max(during.x + 0.001f, during.y);
        layer.over = number(says["over"], 0);
        // By default, the copy that sets out last ends together with the layer: an `over` of 0.4
        // leaves a life of 0.6. In a loop, the default is the whole time.
        layer.life = std::max(0.001f, number(says["life"], loops ? 1 : std::max(0.1f, 1 - layer.over)));
        layer.again = says["again"].toBool();
        layer.ahead = says["ahead"].toBool();
        layer.flat = number(says["flat"], 1);
        layer.pivot = pointOf(says["pivot"], {0.5f, 0.5f});
        layer.color = color(says["color"][0].toString("white"));
        layer.later = says["color"].size() > 1 ? color(says["color"][1].toString()) : layer.color;
        return layer;
    }

    // "effect/word?glyph={word}&ink={color}": what no word is given for is left out.
    std::string filled(std::string text) const {
        // With the word 胜 and no color, the example becomes "effect/word?glyph=胜". For a null
        // word, the cut starts at the ampersand before the brace, or at the brace itself if there
        // is none. The search goes on behind the inserted text, so braces within a word are not
        // filled in turn.
        for (std::size_t open = 0; (open = text.find('{', open)) != text.npos;) {
            const std::size_t end = std::min(text.find('}', open), text.size() - 1) + 1;
            const Value word = says_[text.substr(open + 1, end - open - 2)];
            const std::size_t start = word.isNull() ? std::min(text.rfind('&', open), open) : open;
            text.replace(start, end - start, word.toString());
            open = start + word.toString().size();
        }
        return text;
    }

    // "#c8493a", or "light", "main" and "dark" of the effect's tint.
    Color color(const std::string& name) const {
        // A tint with fewer than three colours gives its last one for the missing shades: of two,
        // "dark" takes the second. A name that is no shade and has no #, such as the default
        // "white", ends as Color{}.
        const int shade = name == "light" ? 0 : name == "main" ? 1 : name == "dark" ? 2 : -1;
        const std::string hex =
            shade < 0 ? name : tint_[std::min(shade, std::max(0, int(tint_.size()) - 1))].toString();
        return hex.starts_with('#') ? rgb(std::uint32_t(std::strtoul(hex.c_str() + 1, nullptr, 16))) : Color{};
    }

    Value says_, tint_;
};

}  // namespace

// Holds the first value before the first key and the last value after the last key. Two later keys
// at the same time make a jump; the strict comparison passes over the first of them, so the
// divisor is above 0. Keys (0, 5) and (1, 20) give 12.5 where the eased share is 0.5.
float Track::at(float time) const {
    if (time <= keys.front().time) return keys.front().value;
    for (std::size_t i = 1; i < keys.size(); ++i) {
        const Key &a = keys[i - 1], &b = keys[i];
        if (time < b.time) return a.value + (b.value - a.value) * eased(ease, (time - a.time) / (b.time - a.time));
    }
    return keys.back().value;
}

Course::Course() {
    // Scale, Wide, High, Fade and Head start at 1, the others at 0.
    for (std::size_t i = 0; i < traitCount; ++i)
        tracks[i].keys = {{0, i >= std::size_t(Trait::Scale) && i <= std::size_t(Trait::Head) ? 1.f : 0.f}};
}

float Course::at(Trait trait, float time) const {
    return tracks[std::size_t(trait)].at(time);
}

void Figures::reload() {
    book_ = {};
    book_.readFolder("effects");
    known_.clear();
}

std::shared_ptr<const Figure> Figures::get(const std::string& name) {
    if (name.find('?') != name.npos) return read(name);  // there may be any number of these
    // A name that the book lacks is kept too, with the default figure, so its absence is logged
    // once until the next reload.
    auto& known = known_[name];
    if (!known) known = read(name);
    return known;
}

std::shared_ptr<const Figure> Figures::read(const std::string& name) {
    const std::size_t question = std::min(name.find('?'), name.size());
    PictureBook::Line line = book_.find(name.substr(0, question));
    if (line.says.isNull()) {
        logMissing("nobody says how the effect {} looks", name.substr(0, question));
        line = book_.find("default");
    }
    Value says = line.says;
    Value drawn = says["size"];
    // Each round takes one more figure: it fills in what `says` leaves open, and its own "figure"
    // is the next to follow. The limit of four also ends a circle of figures that name each other.
    // `drawn` ends as the size of the deepest figure that has one, while says["size"] stays that
    // of the nearest.
    for (int i = 0; i < 4 && says.has("figure"); ++i) {
        const Value figure = book_.find(says["figure"].toString()).says;
        if (figure.isNull()) logMissing("the effect {} has no figure {}", name, says["figure"].toString());
        if (figure.has("size")) drawn = figure["size"];
        says = figure.with(says.with({{"figure", figure["figure"]}}).entries());
    }
    // The words come last, so "?tint=gold" wins over the tint of the entry. Reader must be made
    // after this to see them.
    says = says.with({{"star", line.star}}).with(wordsOf(std::string_view(name).substr(question)));

    auto figure = std::make_shared<Figure>();
    const auto sizeOf = [](const Value& size) {
        return size.isNull() ? Size{100, 100} : Size{number(size[0], 100), number(size[1], 100)};
    };
    figure->drawn = sizeOf(drawn);
    figure->size = sizeOf(says["size"]);
    figure->fillsScreen = says["screen"].toBool();
    figure->scale = number(says["scale"], 1);
    figure->word = says["word"].toString();
    for (const auto& [part, at] : says["parts"].entries()) figure->parts[part.toString()] = pointOf(at);

    const Reader reader(says, book_.find("tints").says);
    const Value movements = says["movements"];
    for (const auto& [called, own] : movements.entries()) {
        // The movement keeps its own name and takes the contents of the other; such a name is
        // followed for one step.
        const bool same = !own.isObject();  // "stop": "stand"
        figure->movements.push_back(reader.movement(called.toString(), same ? movements[own.toString()] : own));
    }
    // Figure promises at least one movement. This one is made of what the effect says outside of
    // "movements".
    if (figure->movements.empty()) figure->movements.push_back(reader.movement("", {}));
    return figure;
}
