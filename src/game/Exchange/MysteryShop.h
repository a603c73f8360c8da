#pragma once
#include <optional>

#include "engine/Node.h"
#include "ui/Page.h"

class ShopPage;

// A lot of wares, for jade, silver or gold. It is changed for another one where the player wants it: for nothing every
// few hours, for a token, or for gold.
class MysteryShop : public Page {
public:
    explicit MysteryShop(Size size);
    void renew() override;

private:
    enum Pays { Nothing, Free, Token, Gold };  // for the next lot, as the servers number it

    void load(const Value& reply);
    void show();
    void wait(const Value& seconds);
    void change();

    Ref<ShopPage> shop_;
    Pays pays_ = Nothing;
    int held_ = 0, mostFree_ = 0;  // free changes or tokens
    int price_ = 0;
    std::optional<int> goldChangesLeft_;  // nothing: the servers have not told
};
