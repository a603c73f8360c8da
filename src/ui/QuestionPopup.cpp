/*
 * Asks the player a question with up to three answer buttons, and builds alerts and error messages
 * on top of it. The constructor completes the list of answers and binds the buttons to positions
 * in it; taps, the back key and Enter then lead to chooseAnswer(), unless the popup is set to
 * close without an answer. That method calls the opener's handler before it closes the popup.
 */
#include "ui/QuestionPopup.h"

#include "data/NoticeNames.h"
#include "data/Texts.h"
#include "engine/Palette.h"
#include "engine/SceneManager.h"
#include "engine/ScrollView.h"
#include "net/Wire.h"
#include "ui/Overlay.h"
#include "ui/Toast.h"

namespace {

constexpr float popupWidth = 560, textWidth = 470, minHeight = 320, otherHeight = 216, wideButtonWidth = 180,
                screenMargin = 80;
constexpr const char* answerButtonNames[] = {"answer1", "answer2", "answer3"};

// Used both for measuring and for showing the text. If the two differed, the panel's height would
// no longer suit the text.
TextStyle textStyle() {
    return {
        .fontSize = 24, .color = paletteColor("text"), .boxWidth = textWidth, .align = Align::Center, .lineGap = 12};
}

Size sizeFor(const QuestionPopup::Options& options) {
    const float wantedHeight = RichText(options.text, textStyle()).size().height + otherHeight;
    // A text 300 high gives 300 + 216 = 516. Short texts still get 320, and on a scene 1000 high
    // long ones stop at 920, where showText() makes them scroll.
    return {popupWidth, std::clamp(wantedHeight, minHeight, scenes().topSceneSize().height - screenMargin)};
}

// Long texts can be scrolled.
void showText(Node& area, std::unique_ptr<Node> text) {
    if (text->size().height <= area.size().height) {
        area.addChild(std::move(text), {.parentAnchor = Point{0.5f, 0.5f}});
        return;
    }
    auto& scroll = area.makeChild<ScrollView>(area.size());
    // The text is narrower than the area, so half of the difference centers it horizontally while
    // it starts at the top.
    scroll.content().addChild(std::move(text),
                              {.offset = Point{(area.size().width - textWidth) / 2, 0}, .anchor = Point{0, 0}});
    scroll.fitContent(ScrollReset::ToStart);
}

}  // namespace

// The base class is initialized first, so it reads the size and the number of answers before they
// are moved into answers_. A tap outside is accepted only if there is nothing to decide: no
// onConfirmed and fewer than two answers.
QuestionPopup::QuestionPopup(Options options)
    : Popup({.layout = "public/ask",
             .panelSize = sizeFor(options),
             .closesOnTapOutside = !options.onConfirmed && options.answers.size() < 2}),
      answers_(std::move(options.answers)),
      closeButton_(options.closeButton) {
    ui.setText("titleLabel", options.title.empty() ? tr("@Hint") : options.title);
    showText(ui["textNode"], std::make_unique<RichText>(options.text, textStyle()));
    ui.setVisible("closeBtn", closeButton_ != CloseButton::None);
    // Running out of time chooses no answer; only the close handler is called.
    if (options.closesAt) runAfter(options.closesAt->secondsFromNow(), [this] { close(); }, {.usesRealTime = true});

    // Without answers, onConfirmed yields a cancel button and a confirm button, and without either
    // there is a single confirm button. Given answers are kept, and onConfirmed is added behind
    // them. Cancel must be added first, because goBack() takes answer 0 as the way out.
    if (answers_.empty() && options.onConfirmed) answers_.push_back({tr("@quxiao")});
    if (answers_.empty() || options.onConfirmed) answers_.push_back({tr("@queding"), std::move(options.onConfirmed)});
    const std::size_t count = answers_.size();
    // A new day or a payment may have changed what the question is about. It cannot simply close if the first answer
    // matters.
    if (count > 1 && !answers_[0].then) onNotice(NoticeKey::offersChanged, [this] { close(); });
    for (std::size_t i = 0; i < 3; ++i) {
        auto& button = ui.get<Button>(answerButtonNames[i]);
        // The last button is highlighted, so that it shows the last answer even if there are fewer than three.
        const bool isLastButton = i == 2;
        // With two answers, button 0 shows answer 0, button 1 is hidden and button 2 shows answer
        // 1. With a single answer only button 2 is visible, and it shows answer 0.
        const std::size_t answer = isLastButton ? count - 1 : i;
        button.setVisible(isLastButton || i + 1 < count);
        if (!button.isVisible()) continue;
        if (count < 3) button.setSize({wideButtonWidth, button.size().height});
        button.setTitle(answers_[answer].title);
        onTap(button, [this, answer] { chooseAnswer(answer); },
              {.soundName = isLastButton ? sfx::confirm : sfx::close});
    }
}

void QuestionPopup::chooseAnswer(std::size_t answerIndex) {
    // The copy stays valid whatever the handler does to the popup's answers. An answer whose
    // closesPopup is false leaves the question open after its handler has run.
    const Answer chosen = answers_[answerIndex];
    notifyOpener(chosen.then);
    if (chosen.closesPopup) close();
}

// Leaving the question counts as its first answer, so that answer's handler runs. With OnlyCloses
// no answer is chosen.
void QuestionPopup::goBack() {
    if (closeButton_ == CloseButton::OnlyCloses)
        close();
    else
        chooseAnswer(0);
}

bool QuestionPopup::handleKey(Key key) {
    // Enter has to be handled here because confirmButton() in the base class looks for other
    // button names. Back still reaches goBack() through the base class.
    if (key == Key::Enter) ui.get<Button>(answerButtonNames[2]).triggerTap();
    return Popup::handleKey(key);
}

// Goes into the overlay instead of through openPopup(), so it doesn't wait for a scene that is
// being built.
QuestionPopup& showAlert(RichString text, Scope::Handler onRead) {
    return overlay().addChild(std::make_unique<QuestionPopup>(
        QuestionPopup::Options{.text = std::move(text), .answers = {{tr("@queding"), std::move(onRead)}}}));
}

// A refusal by the server is shown as an alert that has to be read, other errors as a passing
// toast. Refusals that end the session or carry no message show nothing here.
void showRequestError(const RequestError& error, const std::string& connectionErrorToast) {
    if (error.kind != RequestError::Rejected)
        return showToast(connectionErrorToast.empty() ? error.message : connectionErrorToast);
    if (!endsSession(error) && !error.message.empty()) showAlert(error.message);
}
