#pragma once
#include "data/Value.h"
#include "ui/Popup.h"

// How ten tries at a volume went, or fewer, if it was there before.
class TenSnatches : public Popup {
public:
    struct Options {
        Value reply;
        int volume;
    };
    explicit TenSnatches(const Options& options);

protected:
    void back() override;

private:
    const bool found_;
};
