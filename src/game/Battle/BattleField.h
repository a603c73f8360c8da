#pragma once
#include <map>
#include <set>
#include <string>

#include "engine/List.h"
#include "game/Battle/BattleCard.h"

struct Texture;

// Shows a battle: the ground, two sides of six cards, and the effects, numbers and words above them. It is the scope of
// everything that the battle starts, so `stopEverything` can end a battle at any moment.
class BattleField : public Widget {
public:
    struct GroundOptions {
        std::string pictureName;
        // The ground is long enough for this many marches to further waves of enemies.
        int marchCount = 0;
        // The length of one march, as a share of the field's height.
        float marchDistanceShare = 0;
    };
    BattleField(Size screenSize, const GroundOptions& ground);

    BattleCard& addCard(int side, const Fighter& fighter, bool showsBars = true);
    void removeCards(int side);
    // The result is null if the cell was always empty. The card of a dead fighter remains.
    BattleCard* card(BattlePosition position) const;
    List<BattleCard*> cards(int sideNumber) const;
    // This also applies to cards that are added later.
    void setNamesVisible(bool isVisible);
    // A guest appears for a single skill and has no cell.
    BattleCard& addGuestCard(const Fighter& fighter, int side);

    // The result is the centre of the cell.
    Point positionOf(BattlePosition cell) const;
    Point centerOf(int side) const;
    // The player's side faces up (1), the enemies face down (-1).
    static float forwardDirection(int side) { return side == 1 ? 1.f : -1.f; }

    // Draws the pictures one per frame while the fighters take their positions, so that the fight does not stutter.
    void preloadPictures(std::set<std::string> pictures);

    // These layers lie above and below the cards. `stopEverything` removes what they contain.
    Node& layerAbove() { return layerAbove_; }
    Node& layerBelow() { return layerBelow_; }

    enum class NumberKind { Damage, Critical, Healing };
    // `hitNumber` counts from 1 if there are several hits, and is 0 otherwise.
    void showNumber(const BattleCard& card, long long number, NumberKind kind, int hitNumber = 0);
    enum class WordStyle { Hot, Swift, Hard, Gold };
    void showWord(const BattleCard& card, const std::string& text, WordStyle style, int lineIndex = 0);
    void showPropertyChange(const BattleCard& card, const std::string& text, bool isIncrease);
    void showTalent(BattleCard& card, const std::string& name, int talentKind);
    // The effect follows the card for this time.
    void keepAtCard(Node& effect, const BattleCard& card, Point offset, double seconds);
    void shakeScreen(int pattern);
    // This is the speed of the whole battle; 1 is real time.
    void setSpeed(float speed);
    // Stops the battle almost completely for a moment, to make a heavy blow felt.
    void freezeBriefly();

    Node& numberLayer() { return numberLayer_; }
    // The words disappear as well. A skill with its own big animation does this first.
    void fadeOutTexts();

    // All other cards and the ground become dark. An empty list ends the highlight.
    void highlightCards(const List<BattleCard*>& highlighted);
    // Another call of `highlightCards` before that time cancels this.
    void endHighlightAfter(double delaySeconds);
    // The ground moves down, so that the player's side seems to walk forward.
    void playMarch(double seconds);
    float marchDistance() const { return marchDistance_; }

    void playDeath(BattleCard& card);
    // A fighter whose health reaches 0 dies.
    void setHealth(BattleCard& card, long long health);
    void returnCardsToCells(double seconds);
    void stopEverything();

private:
    void showRisingText(const BattleCard& card, std::unique_ptr<Text> text, Point from, Point movement, double seconds);
    // Unlike `highlightCards`, this changes the ground without a transition.
    void setDark(bool isDark);
    void preloadNext(List<std::string> pictures);

    Node &ground_, &layerBelow_, &layerAbove_, &numberLayer_;
    // The third one covers the bright ground during a transition.
    WeakRef<Node> brightGround_, darkGround_, nightOverlay_;
    bool isDark_ = false, showsNames_ = false;
    TaskHandle endingHighlight_;
    float speed_ = 1;
    // The first index is the side, the second the row, beginning with the front one.
    float rowHeights_[2][2];
    float marchDistance_;
    std::map<BattlePosition, WeakRef<BattleCard>> cards_;
    std::string darkPicture_;
    std::map<std::string, std::shared_ptr<Texture>> preloaded_;
};
