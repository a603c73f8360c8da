#pragma once
#include "engine/Scope.h"
#include "ui/RichText.h"

// A queue of texts for a ticker. It also stores how far the current text has scrolled, so that the text continues when
// another screen with its own ticker opens.
class TickerSource {
public:
    virtual ~TickerSource() = default;

protected:
    // Returns an empty text if there is nothing to show.
    virtual RichString takeNextText() = 0;
    // Sources call this when there is a text again.
    void notifyTickers() const;

    RichString currentText_;
    float scrolledDistance_ = 0;

private:
    friend class Ticker;
};

// Scrolls the texts of a source from right to left.
class Ticker : public Widget {
public:
    Ticker(TickerSource& source, Size size, const TextStyle& style);
    void onRunningChanged(std::function<void(bool isRunning)> handler) { onRunningChanged_ = std::move(handler); }

protected:
    void onEnterActiveScene() override;

private:
    void scrollCurrentOrNextText();

    TickerSource& source_;
    RichText& text_;
    bool isRunning_ = false;
    std::function<void(bool)> onRunningChanged_;
};
