#pragma once
#include "data/Item.h"
#include "data/Value.h"
#include "ui/Popup.h"

// The stamina does not last for what the player wants: he may use pills, or buy one that works at once.
class StaminaBox : public Popup {
public:
    struct Options {};
    explicit StaminaBox(Options);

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
