#pragma once
#include "data/ServerClock.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Asks the player a question, or shows a message that has to be confirmed. Use `offerPurchase` for questions about a
// price.
//     open<QuestionPopup>({.text = tr("@DeleteHero"), .onConfirmed = [this] { dismiss(); }});
class QuestionPopup : public Popup {
public:
    struct Answer {
        std::string title;
        Scope::Handler then = {};
        bool closesPopup = true;
    };
    enum class CloseButton { None, OnlyCloses, GivesFirstAnswer };

    struct Options {
        RichString text;
        // The popup closes at this time, for example because its question no longer matters.
        std::optional<TimePoint> closesAt = {};
        // Adds the usual answers "cancel" and "OK"; the handler belongs to "OK".
        Scope::Handler onConfirmed = {};
        // There can be up to three answers, from the left. Without any, and without `onConfirmed`, there is a button
        // "OK".
        List<Answer> answers = {};
        CloseButton closeButton = CloseButton::None;
        std::string title = {};
    };

    explicit QuestionPopup(Options options);
    // Enter gives the last answer, and the back key the first one.
    bool handleKey(Key key) override;

protected:
    void goBack() override;

private:
    void chooseAnswer(std::size_t answerIndex);

    List<Answer> answers_;
    CloseButton closeButton_;
};

// Shows a text with one button above the current scene.
QuestionPopup& showAlert(RichString text, Scope::Handler onRead = {});

// Shows a rejection by the server as a popup, and any other error as a toast. `connectionErrorToast` replaces the text
// of that toast.
void showRequestError(const RequestError& error, const std::string& connectionErrorToast = {});
