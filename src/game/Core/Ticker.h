#pragma once
#include "engine/Scope.h"
#include "ui/RichText.h"

// Lines that wait for their turn to run across the screen. The one that runs belongs here and not to the ticker, so
// that it goes on where it was when the screen changes.
class TickerSource {
public:
    virtual ~TickerSource() = default;

protected:
    virtual RichString nextText() = 0;  // without any words: there is nothing to say
    void notifyTickers() const;         // there is again

    RichString currentText_;      // that runs now
    float scrolledDistance_ = 0;  // how far

private:
    friend class Ticker;
};

// A narrow window through which news run from right to left.
class Ticker : public Widget {
public:
    Ticker(TickerSource& source, Size size, const TextStyle& style);
    void onRunningChanged(std::function<void(bool runs)> handler) { onRunningChanged_ = std::move(handler); }

protected:
    void onEnter() override;

private:
    void scrollText();

    TickerSource& source_;
    RichText& text_;
    bool isRunning_ = false;
    std::function<void(bool)> onRunningChanged_;
};
