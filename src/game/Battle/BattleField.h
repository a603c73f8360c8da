#pragma once
#include <map>
#include <set>
#include <string>

#include "engine/List.h"
#include "game/Battle/BattleCard.h"

struct Texture;

// Where a battle is seen: the ground, two sides of six cards, and all that flies, bursts and rises over them. As a
// scope it owns whatever the battle has started, so that `settle` ends a battle at any moment and leaves nothing
// behind.
class BattleField : public Widget {
public:
    struct Ground {
        std::string name;
        int marches = 0;  // for which it has to be long enough,
        float march = 0;  // each a share of the field's height
    };
    BattleField(Size screen, const Ground& ground);

    BattleCard& enter(int side, const Fighter& who, bool bars = true);
    void leave(int side);
    BattleCard* card(Spot spot) const;  // null where nobody stands, alive or dead
    List<BattleCard*> cards(int side) const;
    void showNames(bool shown);                       // of all who are there or come later
    BattleCard& guest(const Fighter& who, int side);  // comes for one skill, without a place of his own

    Point place(Spot spot) const;  // of its middle
    Point middle(int side) const;
    static float ahead(int side) { return side == 1 ? 1.f : -1.f; }  // up for one's own side

    // Has these drawn one after the other, while the sides take their places, and keeps them: none will hold up a blow.
    void prepare(std::set<std::string> pictures);

    // Drawn with the others, and gone with `settle`.
    Node& above() { return above_; }
    Node& below() { return below_; }

    enum class Look { Wound, Critical, Healing };
    void showNumber(const BattleCard& card, long long number, Look look, int hit = 0);  // from 1, if there are several
    enum class Tone { Hot, Swift, Hard, Gold };
    void showWord(const BattleCard& card, const std::string& text, Tone tone, int row = 0);  // what happened to him
    void showChange(const BattleCard& card, const std::string& text, bool up);               // of a property
    void showTalent(BattleCard& card, const std::string& name, int kind);
    void follow(Node& shown, const BattleCard& card, Point off, double seconds);  // wherever he goes meanwhile
    void tremble(int pattern);
    void setPace(float pace);  // of all that fights
    void jolt();               // a heavy blow stops time for the blink of an eye

    Node& numbers() { return numbers_; }
    void fadeNumbers();  // at once, with the words: something greater is to be seen

    void spotlight(const List<BattleCard*>& on);  // all others stand in the dark; nobody: light again
    void lightUp(double later);                   // in so many seconds, unless another spotlight comes before that
    void march(double seconds);                   // the ground passes by
    float marchDistance() const { return stride_; }

    void fall(BattleCard& card);
    void home(double seconds);  // everybody back to his place
    void settle();

private:
    void rise(const BattleCard& card, std::unique_ptr<Text> text, Point from, Point by, double seconds);
    void darken(bool dark);  // at once
    void drawNext(List<std::string> pictures);

    Node &ground_, &below_, &above_, &numbers_;
    Ref<Node> day_, dark_, dusk_;  // the ground, the same at night, and what comes between
    bool isDark_ = false, names_ = false;
    Running daybreak_;
    float pace_ = 1;
    float row_[2][2];  // the heights of each side's rows, from the front
    float stride_;
    std::map<Spot, Ref<BattleCard>> cards_;
    std::string atNight_;  // the picture of the ground
    std::map<std::string, std::shared_ptr<Texture>> ready_;
};
