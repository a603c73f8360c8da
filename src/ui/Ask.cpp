/*
 * Builds a box with a text and one to three buttons, and runs the handler of the answer that is
 * taken. The constructor measures the text to size the box, brings the different options into one
 * list of answers and spreads that list over the buttons. A tap leads to `give`, which calls the
 * handler first and then closes the box if the answer says so. `alert` and `insist` put such a box
 * over the running scene for callers that have no screen.
 */
#include "ui/Ask.h"

#include "data/Texts.h"
#include "engine/Element.h"
#include "engine/ScrollView.h"
#include "engine/Stage.h"
#include "net/Wire.h"
#include "ui/Overlay.h"
#include "ui/Toast.h"

namespace {

constexpr float width = 560, textWidth = 470, leastHeight = 320, aroundText = 216, wideButton = 180, beside = 80;
constexpr const char* places[] = {"answer1", "answer2", "answer3"};

TextStyle textStyle() {
    return {.size = 24, .color = palette("text"), .width = textWidth, .align = Align::Center, .lineGap = 12};
}

// As high as the text needs, if the screen allows it.
Size sizeFor(const Ask::Options& options) {
    const float wanted = RichText(options.text, textStyle()).size().height + aroundText;
    // A text 60 high wants 276 and gets the least height, 320; one 300 high gets 516 if the room
    // is at least 596 high. The room has to be 400 or more, because std::clamp needs its lower
    // bound not to exceed the upper one.
    return {width, std::clamp(wanted, leastHeight, stage().room().height - beside)};
}

// What finds no room is scrolled to.
void showText(Node& place, std::unique_ptr<Node> text) {
    if (text->size().height <= place.size().height) {
        place.add(std::move(text), {.from = Point{0.5f, 0.5f}});
        return;
    }
    auto& scroll = place.make<ScrollView>(place.size());
    scroll.content().add(std::move(text),
                         {.at = Point{(place.size().width - textWidth) / 2, 0}, .anchor = Point{0, 0}});
    scroll.fitContent(Keep::Top);
}

}  // namespace

Ask::Ask(Options options)
    : Popup({.layout = "public/ask",
             .size = sizeFor(options),
             .closesOnShade = !options.yes && options.answers.size() < 2}),
      answers_(std::move(options.answers)),
      close_(options.close) {
    ui.text("titleLabel", options.title.empty() ? tr("@Hint") : options.title);
    showText(ui["textNode"], std::make_unique<RichText>(options.text, textStyle()));
    ui.show("closeBtn", close_ != CloseButton::None);
    if (options.until) after(options.until->left(), [this] { close(); }, {.real = true});

    if (answers_.empty() && options.yes) answers_.push_back({tr("@quxiao")});
    // `yes` alone becomes cancel and OK, nothing at all becomes a single OK, and answers together
    // with `yes` get OK as their last. The cancel line has to run first, since it tests for a list
    // that is still empty.
    if (answers_.empty() || options.yes) answers_.push_back({tr("@queding"), std::move(options.yes)});
    const std::size_t count = answers_.size();
    // A new day or a payment may have changed what is offered. Whoever takes a plain no for an answer asks no more.
    if (count > 1 && !answers_[0].then) on(offersChanged, [this] { close(); });
    for (std::size_t i = 0; i < 3; ++i) {
        auto& button = ui.get<Button>(places[i]);
        const bool last = i == 2;  // the one that stands out
        // The last answer takes the third button, however many there are. Two answers fill the
        // first and third buttons and hide the second; a single one shows the third alone.
        const std::size_t answer = last ? count - 1 : i;
        button.setVisible(last || i + 1 < count);
        if (!button.visible()) continue;
        if (count < 3) button.setSize({wideButton, button.size().height});
        button.setTitle(answers_[answer].title);
        onTap(button, [this, answer] { give(answer); }, {.sound = last ? sfx::confirm : sfx::close});
    }
}

void Ask::give(std::size_t answer) {
    // A copy, so that the handler and `closes` stay readable whatever the handler does to the
    // list.
    const Answer given = answers_[answer];
    tell(given.then);
    if (given.closes) close();
}

void Ask::back() {
    // Without a plain close button, going back counts as the first answer and runs its handler.
    close_ == CloseButton::Plain ? close() : give(0);
}

bool Ask::key(Key key) {
    if (key == Key::Enter) ui.get<Button>(places[2]).press();
    return Popup::key(key);
}

Ask& alert(Words text, Scope::Handler then) {
    return overlay().add(
        std::make_unique<Ask>(Ask::Options{.text = std::move(text), .answers = {{tr("@queding"), std::move(then)}}}));
}

void insist(const Refusal& refusal, const std::string& trouble) {
    if (refusal.why != Refusal::Refused) return toast(trouble.empty() ? refusal.text : trouble);
    if (!endsSession(refusal) && !refusal.text.empty()) alert(refusal.text);
}
