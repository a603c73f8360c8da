#pragma once
#include "engine/Scope.h"
#include "ui/RichText.h"

// A queue of texts for a ticker. It also stores how far the current text has scrolled, so that the text continues when
// another screen with its own ticker opens.
class NewsTickerSource {
public:
    virtual ~NewsTickerSource() = default;

protected:
    // Returns an empty text if there is nothing to show.
    virtual RichString takeNextText() = 0;
    // Sources call this when there is a text again.
    void notifyNewsTickers() const;

    RichString currentText_;
    float scrolledDistance_ = 0;

private:
    friend class NewsTicker;
};

// Scrolls the texts of a source from right to left.
class NewsTicker : public Widget {
public:
    NewsTicker(NewsTickerSource& source, Size size, const TextStyle& style);
    void onRunningChanged(std::function<void(bool isRunning)> handler) { onRunningChanged_ = std::move(handler); }

protected:
    void onEnterActiveScene() override;

private:
    void scrollCurrentOrNextText();

    NewsTickerSource& source_;
    RichText& text_;
    bool isRunning_ = false;
    std::function<void(bool)> onRunningChanged_;
};
