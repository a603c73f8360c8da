#pragma once
#include "data/Item.h"
#include "data/Value.h"
#include "ui/Popup.h"

// The player's stamina, or his energy for contests, does not last for what he wants: he may use pills, or buy one that
// works at once.
class PillBox : public Popup {
public:
    enum Pill { Stamina = 4007, Energy };
    struct Options {
        Pill pill = Stamina;
    };
    explicit PillBox(const Options& options);

    void renew() override;

private:
    void show(const Value& reply);
    void use();
    void use(int count);
    void buy();
    void lost();

    const Item pill_;
    long long held_ = 0;
    Value offer_;
};
