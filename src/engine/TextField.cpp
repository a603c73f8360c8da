#include "engine/TextField.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

#include "engine/Picture.h"
#include "engine/Stage.h"
#include "engine/Texture.h"
#include "engine/TouchArea.h"
#include "engine/Utf8.h"

namespace {

constexpr float padding = 12, caretWidth = 2;
constexpr double blink = 0.5;
constexpr char32_t mask = U'•';

std::string written(std::u32string_view letters) {
    std::string text;
    for (const char32_t letter : letters) utf8::append(text, letter);
    return text;
}

void collect(Node& node, std::vector<TextField*>& fields) {
    if (!node.visible()) return;
    if (auto* const field = dynamic_cast<TextField*>(&node); field && field->takesTouches()) fields.push_back(field);
    for (const auto& child : node.children()) collect(*child, fields);
}

TextStyle oneLine(TextStyle style) {
    style.wrap = false;
    style.fit = Fit::Run;
    style.width = style.height = 0;
    return style;
}

}  // namespace

TextField::TextField(std::string picture, Size size, const TextStyle& style)
    : frame_(make<Picture>(std::move(picture))),
      window_(make<Node>()),
      mark_(window_.make<ColorLayer>(Size{}, style.color)),
      shown_(window_.make<Text>("", oneLine(style))),
      placeholder_(window_.make<Text>("", oneLine(style))),
      underline_(window_.make<ColorLayer>(Size{}, style.color)),
      line_(window_.make<ColorLayer>(Size{caretWidth, style.size * 1.2f}, style.color)) {
    setAnchor({0.5f, 0.5f});
    window_.setClip(true);
    placeholder_.setOpacity(190);
    mark_.setOpacity(90);
    line_.setVisible(false);
    for (Node* node : std::initializer_list<Node*>{&mark_, &shown_, &placeholder_, &line_}) node->setAnchor({0, 0.5f});
    setSize(size == Size{} ? frame_.size() : size);
}

void TextField::onSize() {
    const Size all = size();
    frame_.setSize(all);
    frame_.setPosition({all.width / 2, all.height / 2});
    window_.setSize({std::max(0.f, all.width - 2 * padding), all.height});
    window_.setPosition({padding, 0});
    arrange();
}

void TextField::setText(std::string_view text) {
    letters_.clear();
    composed_.clear();
    caret_ = 0;
    insert(text);
    arrange();
}

std::string TextField::text() const {
    return written(letters_);
}

void TextField::setPlaceholder(std::string text) {
    placeholder_.setText(std::move(text));
    arrange();
}

void TextField::setLimit(int characters) {
    limit_ = characters;
    setText(text());
}

void TextField::setMasked(bool masked) {
    masked_ = masked;
    arrange();
}

void TextField::setDigitsOnly(bool digitsOnly) {
    digitsOnly_ = digitsOnly;
    setText(text());
}

void TextField::setCentered(bool centered) {
    centered_ = centered;
    arrange();
}

// The one after it in the smallest group that has several, and after the last the first.
TextField& TextField::nextField() {
    std::vector<TextField*> fields;
    for (Node* group = parent(); group && fields.size() < 2; group = group->parent()) {
        fields.clear();
        collect(*group, fields);
    }
    const auto own = std::ranges::find(fields, this);
    return fields.empty() ? *this : own == fields.end() || own + 1 == fields.end() ? *fields.front() : *own[1];
}

bool TextField::dropMarked() {
    if (!std::exchange(marked_, false)) return false;
    letters_.clear();
    caret_ = 0;
    return true;
}

// As much of it as the field takes, in place of what is marked.
void TextField::insert(std::string_view text) {
    if (!text.empty()) dropMarked();
    for (const char32_t letter : utf8::points(text)) {
        if (limit_ > 0 && letters_.size() >= std::size_t(limit_)) return;
        if (utf8::isControl(letter) || (digitsOnly_ && (letter < '0' || letter > '9'))) continue;
        letters_.insert(caret_++, 1, letter);
    }
}

void TextField::edit(const std::function<void()>& change) {
    const std::u32string before = letters_;
    change();
    arrange();
    if (letters_ != before) use(Handler(changed_));
}

bool TextField::typed(const std::string& text) {
    edit([&] {
        composed_.clear();
        insert(text);
    });
    return true;
}

void TextField::composing(const std::string& text) {
    if (!text.empty()) edit([this] { dropMarked(); });
    composed_ = utf8::points(text);
    arrange();
}

bool TextField::key(Key key) {
    if (!focused_) return false;
    if (!composed_.empty()) return true;  // it is the input method's
    switch (key) {
        case Key::Erase:
            edit([this] {
                if (!dropMarked() && caret_ > 0) letters_.erase(--caret_, 1);
            });
            return true;
        case Key::Delete:
            edit([this] {
                if (!dropMarked() && caret_ < letters_.size()) letters_.erase(caret_, 1);
            });
            return true;
        case Key::Paste:
            if (char* text = SDL_GetClipboardText()) {
                edit([&] { insert(text); });
                SDL_free(text);
            }
            return true;
        case Key::MarkAll:
            marked_ = true;
            caret_ = letters_.size();
            arrange();
            return true;
        case Key::Left:
            caret_ -= caret_ > 0;
            break;
        case Key::Right:
            caret_ += caret_ < letters_.size();
            break;
        case Key::Home:
            caret_ = 0;
            break;
        case Key::End:
            caret_ = letters_.size();
            break;
        case Key::Back:
            stage().setFocus(nullptr);
            return true;
        case Key::Tab:
            stage().setFocus(&nextField());
            return true;
        case Key::Enter:
            stage().setFocus(nullptr);
            use(Handler(done_));
            return true;
        default:
            return false;
    }
    marked_ = false;
    arrange();
    return true;
}

void TextField::touchEnded(const Touch& touch) {
    if (!takesTouches() || !touchDistance(*this, local(touch.at))) return;
    const float x = shown_.local(touch.at).x;
    marked_ = false;
    if (composed_.empty()) {
        const std::u32string letters = masked_ ? std::u32string(letters_.size(), mask) : letters_;
        const std::u32string_view all = letters;
        caret_ = 0;
        while (caret_ < all.size() && x > (widthOf(all.substr(0, caret_)) + widthOf(all.substr(0, caret_ + 1))) / 2)
            ++caret_;
    }
    if (focused_)
        openKeyboard();  // the phone's own key may have closed it
    else
        stage().setFocus(this);
    arrange();
}

void TextField::focusChanged(bool has) {
    if (has == focused_) return;
    focused_ = has;
    marked_ = false;
    composed_.clear();
    blinking_.stop();
    line_.setVisible(has);
    arrange();
    if (has) {
        openKeyboard();
        blinking_ = every(blink, [this] { line_.setVisible(!line_.visible()); });
    } else {
        SDL_StopTextInput();
    }
}

void TextField::onExit() {
    if (!focused_) return;
    stage().setFocus(nullptr);
    focusChanged(false);
}

void TextField::showState() {
    setGrey(!enabled());
    if (!enabled() && focused_) stage().setFocus(nullptr);
}

float TextField::widthOf(std::u32string_view letters) const {
    return Text(written(letters), shown_.style()).size().width;
}

// Moves the text so that the caret is in view.
void TextField::arrange() {
    std::u32string all = letters_;
    all.insert(caret_, composed_);
    if (masked_) all.assign(all.size(), mask);
    shown_.setText(written(all));
    placeholder_.setVisible(all.empty());

    const std::u32string_view letters = all;
    const float from = widthOf(letters.substr(0, caret_)), to = widthOf(letters.substr(0, caret_ + composed_.size()));
    const Size view = window_.size();
    const float room = view.width - caretWidth, middle = view.height / 2;
    float x = std::clamp(shown_.position().x, std::min(0.f, room - shown_.size().width), 0.f);
    x = std::max(-to, std::min(x, room - to));
    if (centered_ && shown_.size().width < room) x = (room - shown_.size().width) / 2;
    shown_.setPosition({x, middle});
    placeholder_.setPosition({centered_ ? std::max(0.f, (room - placeholder_.size().width) / 2) : 0, middle});
    mark_.setSize({marked_ ? shown_.size().width : 0.f, line_.size().height});
    mark_.setPosition({x, middle});
    line_.setPosition({x + to, middle});
    underline_.setSize({to - from, composed_.empty() ? 0.f : 2.f});
    underline_.setPosition({x + from, middle - line_.size().height / 2});
}

// Phones move the view so that their keyboard leaves the field free; desktops put the words to choose from beside it.
void TextField::openKeyboard() {
    SDL_Renderer* renderer = textures().renderer();
    SDL_Window* window = renderer ? SDL_RenderGetWindow(renderer) : nullptr;
    int width = 0, height = 0, pixelsWide = 0, pixelsHigh = 0;
    if (window) {
        SDL_GetWindowSize(window, &width, &height);
        SDL_GetRendererOutputSize(renderer, &pixelsWide, &pixelsHigh);
    }
    if (pixelsWide > 0) {
        const Affine toWindow = stage().view() * toScene();
        const float scale = float(width) / float(pixelsWide);
        const Point from = toWindow({0, size().height}) * scale, to = toWindow({size().width, 0}) * scale;
        const SDL_Rect rect{int(from.x), int(from.y), int(to.x - from.x), int(to.y - from.y)};
        SDL_SetTextInputRect(&rect);
    }
    SDL_StartTextInput();
}
