#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/Control.h"
#include "engine/Text.h"

class ColorLayer;
class Picture;

// One line to write in, also with input methods that compose characters. It is written in from a touch on it until
// Enter, or until something else is touched.
class TextField : public Control {
public:
    explicit TextField(std::string picture = {}, Size size = {}, const TextStyle& style = {.size = 24});

    void setText(std::string_view text);
    std::string text() const;
    void setPlaceholder(std::string text);
    void setLimit(int characters);  // 0: none
    void setMasked(bool masked);    // as for a password
    void setDigitsOnly(bool digitsOnly);
    void setCentered(bool centered);
    void onChange(Handler what) { changed_ = std::move(what); }  // by the player
    void onDone(Handler what) { done_ = std::move(what); }       // Enter, or the phone's own key for it

    void touchEnded(const Touch& touch) override;
    bool key(Key key) override;
    bool typed(const std::string& text) override;
    void composing(const std::string& text) override;
    void focusChanged(bool has) override;

protected:
    void showState() override;
    void onSize() override;
    void onExit() override;

private:
    void insert(std::string_view text);
    bool dropMarked();
    void edit(const std::function<void()>& change);  // by the player
    void arrange();
    TextField& nextField();
    float widthOf(std::u32string_view letters) const;
    void openKeyboard();

    std::u32string letters_, composed_;  // the second stands at the caret until its input method settles on it
    std::size_t caret_ = 0;              // letters before it
    int limit_ = 0;
    bool masked_ = false, digitsOnly_ = false, centered_ = false, focused_ = false;
    bool marked_ = false;  // all of it: what is written next takes its place
    Handler changed_, done_;

    Picture& frame_;
    Node& window_;  // on the text, which moves along in it
    ColorLayer& mark_;
    Text &shown_, &placeholder_;
    ColorLayer &underline_, &line_;  // of the composed letters; the caret
    Running blinking_;
};
