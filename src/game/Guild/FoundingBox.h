#pragma once
#include "ui/Popup.h"

// A guild of one's own: its name, and what founding it costs.
class FoundingBox : public Popup {
public:
    struct Options {};
    explicit FoundingBox(const Options& options);

private:
    void found();
    void check(const Value& paid);
};
