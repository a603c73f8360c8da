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
    explicit TextField(std::string pictureName = {}, Size size = {}, const TextStyle& style = {.fontSize = 24});

    void setText(std::string_view text);
    std::string text() const;
    void setPlaceholder(std::string text);
    void setMaxLength(int characterCount);  // 0: none
    void setMasked(bool masked);            // as for a password
    void setDigitsOnly(bool digitsOnly);
    void setCentered(bool centered);
    void onChange(Handler handler) { onChange_ = std::move(handler); }  // by the player
    void onSubmit(Handler handler) { onSubmit_ = std::move(handler); }  // Enter, or the phone's own key for it

    void touchEnded(const Touch& touch) override;
    bool handleKey(Key key) override;
    bool handleTextInput(const std::string& text) override;
    void handleTextComposition(const std::string& text) override;
    void focusChanged(bool hasFocus) override;

protected:
    void updateAppearance() override;
    void onSizeChanged() override;
    void onExit() override;

private:
    void insertText(std::string_view text);
    bool deleteSelection();
    void applyEdit(const std::function<void()>& change);  // by the player
    void updateLayout();
    TextField& nextField();
    float widthOf(std::u32string_view letters) const;
    void openKeyboard();

    std::u32string characters_, composition_;  // the second stands at the caret until its input method settles on it
    std::size_t caretIndex_ = 0;               // letters before it
    int maxLength_ = 0;
    bool isMasked_ = false, acceptsDigitsOnly_ = false, isCentered_ = false, isFocused_ = false;
    bool isAllSelected_ = false;  // all of it: what is written next takes its place
    Handler onChange_, onSubmit_;

    Picture& frame_;
    Node& textWindow_;  // on the text, which moves along in it
    ColorLayer& selection_;
    Text &textNode_, &placeholderNode_;
    ColorLayer &compositionUnderline_, &caretBar_;  // of the composed letters; the caret
    TaskHandle blinkTask_;
};
