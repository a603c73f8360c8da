#include <fmt/format.h>

#include "engine/Effect.h"
#include "engine/Layout.h"
#include "engine/ListView.h"
#include "engine/PageView.h"
#include "engine/Palette.h"
#include "engine/Picture.h"
#include "engine/PictureRenderer.h"
#include "engine/ScrollView.h"
#include "engine/TextField.h"
#include "engine/Texture.h"

namespace {

TextStyle textStyleOf(const LayoutElement& element, TextStyle style) {
    style.fontSize = element.number("size", style.fontSize);
    if (element.hasAttribute("color")) style.color = element.adaptiveColor("color");
    if (element.hasAttribute("outline")) style.outlineColor = element.colorOnDark("outline");
    if (element.hasAttribute("shadow")) style.shadowColor = element.colorOnDark("shadow");
    style.outlineWidth = element.number("outlineWidth", style.outlineWidth);
    style.letterSpacing = element.number("spacing", style.letterSpacing);
    return style;
}

// Adds the element's glyph and tint to the picture's name: "seal/red?glyph=剑".
std::string pictureNameOf(const LayoutElement& element, std::string_view key) {
    std::string name = element.attribute(key);
    for (const std::string option : {"glyph", "tint"})
        if (element.hasAttribute(option)) name = withPictureOption(name, option + "=" + element.displayText(option));
    return name;
}

std::unique_ptr<Node> makeText(const LayoutElement& element) {
    TextStyle style = textStyleOf(element, {.color = paletteColor("text")});
    style.lineGap = element.number("lineGap", style.lineGap);
    style.wrapsLines = element.isYes("wrap", true);
    style.fit = element.hasAttribute("fit") ? TextFit(element.choiceIndex("fit", {"dots", "shrink", "run"}))
                : style.wrapsLines          ? TextFit::Ellipsis
                                            : TextFit::Shrink;
    return std::make_unique<Text>(element.displayText("text"), style);
}

std::unique_ptr<Node> makeButton(const LayoutElement& element) {
    constexpr float titleMargin = 22, labelHeight = 24;
    const std::string title = element.displayText("text"), label = element.displayText("label");
    std::string pictureName = pictureNameOf(element, "picture");
    if (!label.empty()) {  // The label is a text of its own. A blank one makes the picture leave space for it.
        const float height = textures().pictureSize(pictureName).height + labelHeight;
        pictureName = withPictureOption(pictureName, fmt::format("label=　&h={}", height));
    }

    auto button = std::make_unique<Button>(pictureName, title);
    using StateKey = std::pair<Button::State, const char*>;
    for (const auto& [state, key] :
         {StateKey{Button::Pressed, "down"}, {Button::Disabled, "disabled"}, {Button::Selected, "selected"}})
        if (element.hasAttribute(key)) button->overrideAppearance(state, {element.attribute(key)});

    if (!label.empty()) {
        const TextStyle style =
            textStyleOf(element, {.fontSize = 18, .color = rgb(0xfff2d2), .shadowColor = {0, 0, 0, 200}});
        button->makeChild<Text>(label, style)
            .place({.offset = Point{0, labelHeight / 2}, .parentAnchor = Point{0.5f, 0}});
    } else if (!pictureName.empty()) {
        TextStyle style = textStyleOf(element, button->title().style());
        style.boxWidth = 0;
        const float minWidth = title.empty() ? 0 : Text(title, style).size().width + 2 * titleMargin;
        button->setTitleStyle(style);
        button->setSize({std::max(button->size().width, minWidth), button->size().height});
    }
    return button;
}

std::unique_ptr<Node> makePicture(const LayoutElement& element) {
    auto picture = std::make_unique<Picture>(pictureNameOf(element, "file"));
    picture->setMirrored(element.isYes("mirrored"));
    return picture;
}

std::unique_ptr<Node> makeGauge(const LayoutElement& element) {
    auto gauge = std::make_unique<Gauge>(pictureNameOf(element, "file"));
    gauge->setShare(element.number("share", 1));
    gauge->setFillSide(Align(element.choiceIndex("from", {"left", "center", "right"})));
    return gauge;
}

std::unique_ptr<Node> makeInput(const LayoutElement& element) {
    const TextStyle style = textStyleOf(element, {.fontSize = 24, .color = paletteColor("text")});
    auto input = std::make_unique<TextField>(element.attribute("picture"), Size{}, style);
    input->setText(element.displayText("text"));
    input->setPlaceholder(element.displayText("hint"));
    input->setMaxLength(int(element.number("limit")));
    input->setDigitsOnly(element.isYes("digits"));
    input->setMasked(element.isYes("masked"));
    input->setCentered(element.attribute("align") == "center");
    return input;
}

ScrollDirection scrollDirectionOf(const LayoutElement& element) {
    return ScrollDirection(element.choiceIndex("way", {"vertical", "horizontal", "both"}));
}

std::unique_ptr<Node> makeList(const LayoutElement& element) {
    return std::make_unique<ListView>(Size{}, scrollDirectionOf(element));
}

}  // namespace

std::unordered_map<std::string, ElementFactory>& elementFactories() {
    static std::unordered_map<std::string, ElementFactory> factories{
        {"text", makeText},
        {"button", makeButton},
        {"picture", makePicture},
        {"gauge", makeGauge},
        {"input", makeInput},
        {"fill",
         [](const LayoutElement& element) {
             return std::make_unique<ColorLayer>(Size{}, element.colorOnDark("color"));
         }},
        {"list", makeList},
        {"scroll",
         [](const LayoutElement& element) { return std::make_unique<ScrollView>(Size{}, scrollDirectionOf(element)); }},
        {"pages", [](const LayoutElement&) { return std::make_unique<PageView>(); }},
        {"effect", [](const LayoutElement& element) { return std::make_unique<Effect>(element.attribute("file")); }},
        {"space", [](const LayoutElement&) { return nullptr; }},
    };
    return factories;
}
