#pragma once
#include "engine/Scope.h"
#include "ui/RichText.h"

// Lines that wait for their turn to run across the screen. The one that runs belongs here and not to the ticker, so
// that it goes on where it was when the screen changes.
class News {
public:
    virtual ~News() = default;

protected:
    virtual Words next() = 0;  // without any words: there is nothing to say
    void wake() const;         // there is again

    Words line_;      // that runs now
    float gone_ = 0;  // how far

private:
    friend class Ticker;
};

// A narrow window through which news run from right to left.
class Ticker : public Widget {
public:
    Ticker(News& news, Size size, const TextStyle& style);
    void onChange(std::function<void(bool runs)> what) { changed_ = std::move(what); }

protected:
    void onEnter() override;

private:
    void roll();

    News& news_;
    RichText& text_;
    bool runs_ = false;
    std::function<void(bool)> changed_;
};
