#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/Control.h"
#include "engine/Text.h"

class ColorLayer;
class Picture;

// A single-line text field. It has the focus from the moment it is touched until Enter is pressed or something else is
// touched. Input methods, which compose characters from several keys, are supported.
class TextField : public Control {
public:
    explicit TextField(std::string pictureName = {}, Size size = {}, const TextStyle& style = {.fontSize = 24});

    void setText(std::string_view text);
    std::string text() const;
    void setPlaceholder(std::string text);
    void setMaxLength(int characterCount);  // 0 means no limit.
    void setMasked(bool masked);            // Shows dots instead of the characters, as for a password.
    void setDigitsOnly(bool digitsOnly);
    void setCentered(bool centered);
    // The handler is not called for changes by `setText`.
    void onPlayerEdit(Handler handler) { onPlayerEdit_ = std::move(handler); }
    void onSubmit(Handler handler) { onSubmit_ = std::move(handler); }  // Called when the player presses Enter.

    void touchEnded(const Touch& touch) override;
    bool handleKey(Key key) override;
    bool handleTextInput(const std::string& text) override;
    void handleTextComposition(const std::string& text) override;
    void focusChanged(bool hasFocus) override;

protected:
    void updateAppearance() override;
    void onSizeChanged() override;
    void onExitActiveScene() override;

private:
    void insertText(std::string_view text);
    bool deleteSelection();
    // Calls `onPlayerEdit_` if the text is different afterwards.
    void editAndNotify(const std::function<void()>& change);
    void updateLayout();
    TextField& nextField();
    float widthOf(std::u32string_view letters) const;
    void openKeyboard();

    std::u32string characters_;
    std::u32string composition_;  // Shown at the caret while an input method may still change it.
    std::size_t caretIndex_ = 0;  // The number of characters before the caret.
    int maxLength_ = 0;
    bool isMasked_ = false, acceptsDigitsOnly_ = false, isCentered_ = false, isFocused_ = false;
    bool isAllSelected_ = false;  // The next input replaces the whole text.
    Handler onPlayerEdit_, onSubmit_;

    Picture& frame_;
    Node& textWindow_;  // Clips the text, which scrolls to keep the caret visible.
    ColorLayer& selection_;
    Text &textNode_, &placeholderNode_;
    ColorLayer &compositionUnderline_, &caretBar_;
    TaskHandle blinkTask_;
};
