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
    struct GroundOptions {
        std::string pictureName;
        int marchCount = 0;          // for which it has to be long enough,
        float marchLengthShare = 0;  // each a share of the field's height
    };
    BattleField(Size screenSize, const GroundOptions& ground);

    BattleCard& addCard(int side, const Fighter& fighter, bool showsBars = true);
    void removeCards(int side);
    BattleCard* card(BattlePosition position) const;  // null where nobody stands, alive or dead
    List<BattleCard*> cards(int side) const;
    void setNamesVisible(bool isVisible);                        // of all who are there or come later
    BattleCard& addGuestCard(const Fighter& fighter, int side);  // comes for one skill, without a place of his own

    Point positionOf(BattlePosition cell) const;  // of its middle
    Point centerOf(int side) const;
    static float forwardDirection(int side) { return side == 1 ? 1.f : -1.f; }  // up for one's own side

    // Has these drawn one after the other, while the sides take their places, and keeps them: none will hold up a blow.
    void preloadPictures(std::set<std::string> pictures);

    // Drawn with the others, and gone with `settle`.
    Node& layerAbove() { return layerAbove_; }
    Node& layerBelow() { return layerBelow_; }

    enum class NumberKind { Damage, Critical, Healing };
    void showNumber(const BattleCard& card, long long number, NumberKind kind,
                    int hitNumber = 0);  // from 1, if there are several
    enum class WordStyle { Hot, Swift, Hard, Gold };
    void showWord(const BattleCard& card, const std::string& text, WordStyle style,
                  int lineNumber = 0);                                                          // what happened to him
    void showPropertyChange(const BattleCard& card, const std::string& text, bool isIncrease);  // of a property
    void showTalent(BattleCard& card, const std::string& name, int talentKind);
    void keepAtCard(Node& effect, const BattleCard& card, Point offset, double seconds);  // wherever he goes meanwhile
    void shakeScreen(int pattern);
    void setSpeed(float speed);  // of all that fights
    void freezeBriefly();        // a heavy blow stops time for the blink of an eye

    Node& numbers() { return numberLayer_; }
    void fadeOutNumbers();  // at once, with the words: something greater is to be seen

    void highlightCards(const List<BattleCard*>& highlighted);  // all others stand in the dark; nobody: light again
    void endHighlightAfter(double delaySeconds);  // in so many seconds, unless another spotlight comes before that
    void playMarch(double seconds);               // the ground passes by
    float marchDistance() const { return marchLength_; }

    void playDeath(BattleCard& card);
    void returnCards(double seconds);  // everybody back to his place
    void stopEverything();

private:
    void showRisingText(const BattleCard& card, std::unique_ptr<Text> text, Point from, Point movement, double seconds);
    void setDark(bool isDark);  // at once
    void preloadNext(List<std::string> pictures);

    Node &ground_, &layerBelow_, &layerAbove_, &numberLayer_;
    WeakRef<Node> dayGround_, darkGround_, fadingGround_;  // the ground, the same at night, and what comes between
    bool isDark_ = false, showsNames_ = false;
    TaskHandle endingHighlight_;
    float speed_ = 1;
    float rowHeights_[2][2];  // the heights of each side's rows, from the front
    float marchLength_;
    std::map<BattlePosition, WeakRef<BattleCard>> cards_;
    std::string darkPicture_;  // the picture of the ground
    std::map<std::string, std::shared_ptr<Texture>> preloaded_;
};
