#include <fmt/format.h>

#include "engine/Artist.h"
#include "engine/Effect.h"
#include "engine/Layout.h"
#include "engine/ListView.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "engine/ScrollView.h"
#include "engine/TextField.h"
#include "engine/Texture.h"

namespace {

TextStyle styleOf(const Element& e, TextStyle style) {
    style.size = e.number("size", style.size);
    if (e.has("color")) style.color = e.ink("color");
    if (e.has("outline")) style.outline = e.color("outline");
    if (e.has("shadow")) style.shadow = e.color("shadow");
    style.outlineWidth = e.number("outlineWidth", style.outlineWidth);
    style.spacing = e.number("spacing", style.spacing);
    return style;
}

// A picture's name with what the element adds to it, as in "seal/red?glyph=剑".
std::string pictureOf(const Element& e, std::string_view key) {
    std::string name = e.text(key);
    for (const std::string detail : {"glyph", "tint"})
        if (e.has(detail)) name = withDetail(name, detail + "=" + e.words(detail));
    return name;
}

std::unique_ptr<Node> makeText(const Element& e) {
    TextStyle style = styleOf(e, {.color = palette("text")});
    style.lineGap = e.number("lineGap", style.lineGap);
    style.wrap = e.yes("wrap", true);
    style.fit = e.has("fit") ? Fit(e.oneOf("fit", {"dots", "shrink", "run"})) : style.wrap ? Fit::Dots : Fit::Shrink;
    return std::make_unique<Text>(e.words("text"), style);
}

std::unique_ptr<Node> makeButton(const Element& e) {
    constexpr float besideTitle = 22, labelHeight = 24;
    const std::string title = e.words("text"), label = e.words("label");
    std::string picture = pictureOf(e, "picture");
    if (!label.empty())  // it stands below; a blank one makes the picture leave room for it
        picture = withDetail(picture, fmt::format("label=　&h={}", textures().sizeOf(picture).height + labelHeight));

    auto button = std::make_unique<Button>(picture, title);
    using Named = std::pair<Button::State, const char*>;
    for (const auto& [state, key] :
         {Named{Button::Down, "down"}, {Button::Disabled, "disabled"}, {Button::Selected, "selected"}})
        if (e.has(key)) button->setFace(state, {e.text(key), title});

    if (!label.empty()) {
        const TextStyle style = styleOf(e, {.size = 18, .color = rgb(0xfff2d2), .shadow = {0, 0, 0, 200}});
        button->make<Text>(label, style).place({.at = Point{0, labelHeight / 2}, .from = Point{0.5f, 0}});
    } else if (!picture.empty()) {
        TextStyle style = styleOf(e, button->title().style());
        style.width = 0;
        const float needed = title.empty() ? 0 : Text(title, style).size().width + 2 * besideTitle;
        button->setTitleStyle(style);
        button->setSize({std::max(button->size().width, needed), button->size().height});
    }
    return button;
}

std::unique_ptr<Node> makePicture(const Element& e) {
    auto picture = std::make_unique<Picture>(pictureOf(e, "file"));
    picture->setMirrored(e.yes("mirrored"));
    return picture;
}

std::unique_ptr<Node> makeGauge(const Element& e) {
    auto gauge = std::make_unique<Gauge>(pictureOf(e, "file"));
    gauge->setShare(e.number("share", 1));
    gauge->fillFrom(Align(e.oneOf("from", {"left", "center", "right"})));
    return gauge;
}

std::unique_ptr<Node> makeInput(const Element& e) {
    const TextStyle style = styleOf(e, {.size = 24, .color = palette("text")});
    auto input = std::make_unique<TextField>(e.text("picture"), Size{}, style);
    input->setText(e.words("text"));
    input->setPlaceholder(e.words("hint"));
    input->setLimit(int(e.number("limit")));
    input->setDigitsOnly(e.yes("digits"));
    input->setMasked(e.yes("masked"));
    input->setCentered(e.text("align") == "center");
    return input;
}

Scroll wayOf(const Element& e) {
    return Scroll(e.oneOf("way", {"vertical", "horizontal", "both"}));
}

std::unique_ptr<Node> makeList(const Element& e) {
    return std::make_unique<ListView>(Size{}, wayOf(e));
}

}  // namespace

std::unordered_map<std::string, ElementMaker>& layoutElements() {
    static std::unordered_map<std::string, ElementMaker> makers{
        {"text", makeText},
        {"button", makeButton},
        {"picture", makePicture},
        {"gauge", makeGauge},
        {"input", makeInput},
        {"fill", [](const Element& e) { return std::make_unique<ColorLayer>(Size{}, e.color("color")); }},
        {"list", makeList},
        {"scroll", [](const Element& e) { return std::make_unique<ScrollView>(Size{}, wayOf(e)); }},
        {"pages", [](const Element&) { return std::make_unique<PageView>(); }},
        {"effect", [](const Element& e) { return std::make_unique<Effect>(e.text("file")); }},
        {"space", [](const Element&) { return nullptr; }},
    };
    return makers;
}
