#pragma once
#include "data/GameTime.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// A question, or a notice that has to be read. One that names a price is an Offer.
//     open<Ask>({.text = tr("@DeleteHero"), .yes = [this] { dismiss(); }});
class Ask : public Popup {
public:
    struct Answer {
        std::string title;
        Scope::Handler then = {};
        bool closes = true;  // else the box stays until somebody closes it
    };
    enum class CloseButton { None, Plain, LikeFirst };  // none; one that only closes; one that gives the first answer

    struct Options {
        Words text;
        std::optional<Moment> until = {};  // what it offers to end is over by itself then, and the box closes
        Scope::Handler yes = {};           // the usual answers: cancel, and this
        List<Answer> answers = {};         // or up to three others, from the left; without any, "OK"
        CloseButton close = CloseButton::None;
        std::string title = {};  // else "notice"
    };

    explicit Ask(Options options);
    bool key(Key key) override;  // Enter gives the last answer, back the first

protected:
    void back() override;

private:
    void give(std::size_t answer);

    List<Answer> answers_;
    CloseButton close_;
};

// For those who are no screen themselves: a box with one button, over whatever scene runs.
Ask& alert(Words text, Scope::Handler then = {});

// For answers with words of their own: a refusal stays until it was read, any other trouble passes.
void insist(const Refusal& refusal, const std::string& trouble = {});  // else as it is usually told
