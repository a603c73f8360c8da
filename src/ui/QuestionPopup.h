#pragma once
#include "data/GameTime.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// A question, or a notice that has to be read. One that names a price is an Offer.
//     open<QuestionPopup>({.text = tr("@DeleteHero"), .yes = [this] { confirmDismissal(); }});
class QuestionPopup : public Popup {
public:
    struct Answer {
        std::string title;
        Scope::Handler then = {};
        bool closesPopup = true;  // else the box stays until somebody closes it
    };
    enum class CloseButton {
        None,
        OnlyCloses,
        GivesFirstAnswer
    };  // none; one that only closes; one that gives the first answer

    struct Options {
        RichString text;
        std::optional<TimePoint> closesAt = {};  // what it offers to end is over by itself then, and the box closes
        Scope::Handler onConfirmed = {};         // the usual answers: cancel, and this
        List<Answer> answers = {};               // or up to three others, from the left; without any, "OK"
        CloseButton closeButton = CloseButton::None;
        std::string title = {};  // else "notice"
    };

    explicit QuestionPopup(Options options);
    bool handleKey(KeyPtr key) override;  // Enter gives the last answer, back the first

protected:
    void goBack() override;

private:
    void chooseAnswer(std::size_t answerIndex);

    List<Answer> answers_;
    CloseButton closeButton_;
};

// For those who are no screen themselves: a box with one button, over whatever scene runs.
QuestionPopup& showAlert(RichString text, Scope::Handler onRead = {});

// For answers with words of their own: a refusal stays until it was read, any other trouble passes.
void showRequestError(const RequestError& error,
                      const std::string& connectionErrorText = {});  // else as it is usually told
