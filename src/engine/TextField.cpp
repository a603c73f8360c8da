/*
 * Keeps the committed text as code points in `characters_`, with a caret index between 0 and its
 * length, and the unfinished text of an input method apart in `composition_`. Edits change this
 * state first and then call `updateLayout`, which rebuilds the shown string and places the text,
 * caret, selection and underline. Changes by the player go through `editAndNotify`, which compares
 * the text before and after, while `setText` bypasses it. Touches and keys ask the scene manager
 * for the focus; `focusChanged` starts and stops the keyboard and the blinking of the caret.
 */
#include "engine/TextField.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/Texture.h"
#include "engine/TouchArea.h"
#include "engine/Utf8.h"

namespace {

constexpr float padding = 12, caretWidth = 2;
constexpr double blinkSeconds = 0.5;
constexpr char32_t maskCharacter = U'•';

std::string toUtf8(std::u32string_view letters) {
    std::string text;
    for (const char32_t letter : letters) utf8::appendCodePoint(text, letter);
    return text;
}

// Walks depth-first, so the Tab key follows the order of the children. A hidden node ends the walk
// for its whole subtree.
void collectFields(Node& node, std::vector<TextField*>& fields) {
    if (!node.isVisible()) return;
    if (auto* const field = dynamic_cast<TextField*>(&node); field && field->isEnabledAndUnblocked())
        fields.push_back(field);
    for (const auto& child : node.children()) collectFields(*child, fields);
}

// Without a box and without wrapping, the node is as wide as its whole text. The scrolling and
// `widthOf` rely on that.
TextStyle singleLineStyle(TextStyle style) {
    style.wrapsLines = false;
    style.fit = TextFit::Overflow;
    style.boxWidth = style.boxHeight = 0;
    return style;
}

}  // namespace

// `textWindow_` must be declared before the nodes it creates, because members are initialised in
// the order of their declaration.
TextField::TextField(std::string pictureName, Size size, const TextStyle& style)
    : frame_(makeChild<Picture>(std::move(pictureName))),
      textWindow_(makeChild<Node>()),
      selection_(textWindow_.makeChild<ColorLayer>(Size{}, style.color)),
      textNode_(textWindow_.makeChild<Text>("", singleLineStyle(style))),
      placeholderNode_(textWindow_.makeChild<Text>("", singleLineStyle(style))),
      compositionUnderline_(textWindow_.makeChild<ColorLayer>(Size{}, style.color)),
      caretBar_(textWindow_.makeChild<ColorLayer>(Size{caretWidth, style.fontSize * 1.2f}, style.color)) {
    setAnchor({0.5f, 0.5f});
    textWindow_.setClipsChildren(true);
    placeholderNode_.setOpacity(190);
    selection_.setOpacity(90);
    caretBar_.setVisible(false);
    for (Node* node : std::initializer_list<Node*>{&selection_, &textNode_, &placeholderNode_, &caretBar_})
        node->setAnchor({0, 0.5f});
    setSize(size == Size{} ? frame_.size() : size);
}

void TextField::onSizeChanged() {
    const Size all = size();
    frame_.setSize(all);
    frame_.setPosition({all.width / 2, all.height / 2});
    // A field 200 points wide leaves 200 - 2 * 12 = 176 for the text. One narrower than both
    // paddings gets a window of width 0 instead of a negative one.
    textWindow_.setSize({std::max(0.f, all.width - 2 * padding), all.height});
    textWindow_.setPosition({padding, 0});
    updateLayout();
}

// Filters the text like typed input and leaves the caret behind the last accepted character.
// `setMaxLength` and `setDigitsOnly` pass the current text through here so that it obeys the new
// rule.
void TextField::setText(std::string_view text) {
    characters_.clear();
    composition_.clear();
    caretIndex_ = 0;
    insertText(text);
    updateLayout();
}

std::string TextField::text() const {
    return toUtf8(characters_);
}

void TextField::setPlaceholder(std::string text) {
    placeholderNode_.setText(std::move(text));
    updateLayout();
}

void TextField::setMaxLength(int characterCount) {
    maxLength_ = characterCount;
    setText(text());
}

void TextField::setMasked(bool masked) {
    isMasked_ = masked;
    updateLayout();
}

void TextField::setDigitsOnly(bool digitsOnly) {
    acceptsDigitsOnly_ = digitsOnly;
    setText(text());
}

void TextField::setCentered(bool centered) {
    isCentered_ = centered;
    updateLayout();
}

// Returns the field after this one among those of the nearest ancestor that contains several. The first one follows the
// last.
TextField& TextField::nextField() {
    std::vector<TextField*> fields;
    for (Node* group = parent(); group && fields.size() < 2; group = group->parent()) {
        // The next ancestor contains this group too, so keeping the list would enter its fields
        // twice.
        fields.clear();
        collectFields(*group, fields);
    }
    const auto self = std::ranges::find(fields, this);
    if (fields.empty()) return *this;
    // With fields A, B and C, B leads to C and C to A. If this field was not collected, for
    // instance because it is disabled, the first one is taken.
    const bool isLast = self == fields.end() || self + 1 == fields.end();
    return isLast ? *fields.front() : *self[1];
}

// Tells the caller whether there was a selection, so that Backspace and Delete remove a single
// character only if there was none.
bool TextField::deleteSelection() {
    if (!std::exchange(isAllSelected_, false)) return false;
    characters_.clear();
    caretIndex_ = 0;
    return true;
}

// Replaces the selection. Characters that the field does not accept are skipped, and the text ends at `maxLength_`.
void TextField::insertText(std::string_view text) {
    if (!text.empty()) deleteSelection();
    for (const char32_t letter : utf8::toCodePoints(text)) {
        // The limit counts code points, not bytes: with a limit of 5 and 3 characters present,
        // "1234" adds only "12".
        if (maxLength_ > 0 && characters_.size() >= std::size_t(maxLength_)) return;
        if (utf8::isControl(letter) || (acceptsDigitsOnly_ && (letter < '0' || letter > '9'))) continue;
        characters_.insert(caretIndex_++, 1, letter);
    }
}

void TextField::editAndNotify(const std::function<void()>& change) {
    const std::u32string before = characters_;
    change();
    updateLayout();
    // The layout is already updated, so the handler sees the field in its new state. It is called
    // through a copy, which stays valid if the handler replaces `onPlayerEdit_`.
    if (characters_ != before) runHandlerAndTrackControl(Handler(onPlayerEdit_));
}

bool TextField::handleTextInput(const std::string& text) {
    editAndNotify([&] {
        // The final text takes the place of the composition, which would otherwise be shown next
        // to it.
        composition_.clear();
        insertText(text);
    });
    return true;
}

void TextField::handleTextComposition(const std::string& text) {
    // The first composed character already replaces the selection. The composition itself stays
    // outside `characters_`, so the length limit and the digit filter apply only once
    // `handleTextInput` delivers the text.
    if (!text.empty()) editAndNotify([this] { deleteSelection(); });
    composition_ = utf8::toCodePoints(text);
    updateLayout();
}

bool TextField::handleKey(Key key) {
    if (!isFocused_) return false;
    if (!composition_.empty()) return true;  // The input method handles the key.
    switch (key) {
        case Key::Backspace:
            editAndNotify([this] {
                if (!deleteSelection() && caretIndex_ > 0) characters_.erase(--caretIndex_, 1);
            });
            return true;
        case Key::Delete:
            editAndNotify([this] {
                if (!deleteSelection() && caretIndex_ < characters_.size()) characters_.erase(caretIndex_, 1);
            });
            return true;
        case Key::Paste:
            if (char* text = SDL_GetClipboardText()) {
                editAndNotify([&] { insertText(text); });
                SDL_free(text);
            }
            return true;
        case Key::SelectAll:
            isAllSelected_ = true;
            caretIndex_ = characters_.size();
            updateLayout();
            return true;
        case Key::Left:
            // Subtracts 1 or 0, as the unsigned index must not go below 0.
            caretIndex_ -= caretIndex_ > 0;
            break;
        case Key::Right:
            caretIndex_ += caretIndex_ < characters_.size();
            break;
        case Key::Home:
            caretIndex_ = 0;
            break;
        case Key::End:
            caretIndex_ = characters_.size();
            break;
        case Key::Back:
            scenes().setFocus(nullptr);
            return true;
        case Key::Tab:
            scenes().setFocus(&nextField());
            return true;
        case Key::Enter:
            // The focus is given up first, so that the handler can set it to another control
            // without losing it again.
            scenes().setFocus(nullptr);
            runHandlerAndTrackControl(Handler(onSubmit_));
            return true;
        default:
            return false;
    }
    // Only the keys that move the caret get here, and they end the selection.
    isAllSelected_ = false;
    updateLayout();
    return true;
}

void TextField::touchEnded(const Touch& touch) {
    if (!isEnabledAndUnblocked() || !touchDistance(*this, toLocal(touch.position))) return;
    // In the coordinates of the text node, the scroll offset is already accounted for.
    const float x = textNode_.toLocal(touch.position).x;
    isAllSelected_ = false;
    // During a composition the caret stays, because the composition is inserted there.
    if (composition_.empty()) {
        const std::u32string letters = isMasked_ ? std::u32string(characters_.size(), maskCharacter) : characters_;
        const std::u32string_view all = letters;
        // Finds the nearest gap by comparing the touch with the middle of each character. If all
        // are 10 points wide and x is 14, the middle at 5 is passed and the one at 15 is not, so
        // the caret index becomes 1.
        caretIndex_ = 0;
        while (caretIndex_ < all.size() &&
               x > (widthOf(all.substr(0, caretIndex_)) + widthOf(all.substr(0, caretIndex_ + 1))) / 2)
            ++caretIndex_;
    }
    if (isFocused_)
        openKeyboard();  // The player may have closed it.
    else
        scenes().setFocus(this);
    updateLayout();
}

void TextField::focusChanged(bool hasFocus) {
    // A repeated call does nothing, which lets `onExitActiveScene` call this directly after
    // `setFocus`.
    if (hasFocus == isFocused_) return;
    isFocused_ = hasFocus;
    isAllSelected_ = false;
    composition_.clear();
    blinkTask_.stop();
    caretBar_.setVisible(hasFocus);
    updateLayout();
    if (hasFocus) {
        openKeyboard();
        blinkTask_ = runEvery(blinkSeconds, [this] { caretBar_.setVisible(!caretBar_.isVisible()); });
    } else {
        SDL_StopTextInput();
    }
}

void TextField::onExitActiveScene() {
    if (!isFocused_) return;
    scenes().setFocus(nullptr);
    focusChanged(false);
}

void TextField::updateAppearance() {
    setGreyscale(!isEnabled());
    if (!isEnabled() && isFocused_) scenes().setFocus(nullptr);
}

float TextField::widthOf(std::u32string_view letters) const {
    // Measures a temporary text of the same style, so the result includes the letter spacing. Each
    // call lays out a text anew.
    return Text(toUtf8(letters), textNode_.style()).size().width;
}

// Also scrolls the text so that the caret is visible.
void TextField::updateLayout() {
    std::u32string all = characters_;
    all.insert(caretIndex_, composition_);
    if (isMasked_) all.assign(all.size(), maskCharacter);
    textNode_.setText(toUtf8(all));
    placeholderNode_.setVisible(all.empty());

    const std::u32string_view letters = all;
    // The composition lies between `from` and `to`, and the caret stands behind it at `to`.
    const float from = widthOf(letters.substr(0, caretIndex_)),
                to = widthOf(letters.substr(0, caretIndex_ + composition_.size()));
    const Size view = textWindow_.size();
    const float available = view.width - caretWidth, middle = view.height / 2;
    // Keeps the last scroll position unless that leaves a gap at the end: with 200 points
    // available and a text of 300, x stays between -100 and 0. The inner `min` gives a text that
    // fits the range 0 to 0.
    float x = std::clamp(textNode_.position().x, std::min(0.f, available - textNode_.size().width), 0.f);
    // Then moves the text just far enough to show the caret. With x = -100 and the caret at 40, x
    // becomes -40, which puts the caret at the left edge.
    x = std::max(-to, std::min(x, available - to));
    if (isCentered_ && textNode_.size().width < available) x = (available - textNode_.size().width) / 2;
    textNode_.setPosition({x, middle});
    placeholderNode_.setPosition(
        {isCentered_ ? std::max(0.f, (available - placeholderNode_.size().width) / 2) : 0, middle});
    selection_.setSize({isAllSelected_ ? textNode_.size().width : 0.f, caretBar_.size().height});
    selection_.setPosition({x, middle});
    caretBar_.setPosition({x + to, middle});
    compositionUnderline_.setSize({to - from, composition_.empty() ? 0.f : 2.f});
    compositionUnderline_.setPosition({x + from, middle - caretBar_.size().height / 2});
}

// Tells the system where the field is. Phones scroll it above their keyboard, and desktop systems place the suggestions
// of the input method next to it.
void TextField::openKeyboard() {
    SDL_Renderer* renderer = textures().renderer();
    SDL_Window* window = renderer ? SDL_RenderGetWindow(renderer) : nullptr;
    int width = 0, height = 0, pixelsWide = 0, pixelsHigh = 0;
    if (window) {
        SDL_GetWindowSize(window, &width, &height);
        SDL_GetRendererOutputSize(renderer, &pixelsWide, &pixelsHigh);
    }
    if (pixelsWide > 0) {
        const AffineTransform toWindow = scenes().sceneToPixels() * transformToScene();
        // SDL expects window coordinates, which differ from pixels on dense screens: a window of
        // 400 with 1200 pixels gives a scale of 1/3.
        const float scale = float(width) / float(pixelsWide);
        // The upper left and the lower right corner, since y grows upwards in the field but
        // downwards in the window.
        const Point from = toWindow({0, size().height}) * scale, to = toWindow({size().width, 0}) * scale;
        const SDL_Rect rect{int(from.x), int(from.y), int(to.x - from.x), int(to.y - from.y)};
        SDL_SetTextInputRect(&rect);
    }
    SDL_StartTextInput();
}
