#pragma once
#include "game/Core/BaseScene.h"
#include "game/Treasure/Treasures.h"
#include "ui/RowList.h"

class Navigator;

// The books that are put together from volumes: one at a time with its volumes around it, and all others of its art.
class TreasureScene : public BaseScene {
public:
    explicit TreasureScene(const Value& spot = {});  // an art, and a book by its place there

    Value spot() const override { return Value::array({art_, book_}); }

protected:
    void onEnter() override;
    void back() override;

private:
    Maybe<const Treasure> now() const;
    void showArt(int art);
    void turnTo(int book);
    void showBook();
    void showVolume(int place, const Item& volume, std::size_t of);
    void showTruce();
    void renew() override;
    void combine(bool all);
    void combined(const Value& reply);

    int art_ = Treasures::Inner, book_ = 0;  // by its place among those of its art
    bool entered_ = false;
    RowList<Treasure> strip_;
};

void addTreasures(Navigator& navigator);
