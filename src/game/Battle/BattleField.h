#pragma once
#include <map>
#include <set>
#include <string>

#include "engine/List.h"
#include "game/Battle/BattleCard.h"

struct Texture;

// Shows a battle: the ground, two sides of six cards, and the effects, numbers and words above them. It is the scope of
// everything that the battle starts, so `stopEverythingAndResetCards` can end a battle at any moment.
class BattleField : public Widget {
public:
    struct GroundOptions {
        std::string groundName;
        // The ground is long enough for this many marches to waves of enemies.
        int marchCount = 0;
        // The length of one march, as a share of the field's height.
        float marchDistancePerFieldHeight = 0;
    };
    BattleField(Size screenSize, const GroundOptions& ground);

    BattleCard& placeCardInCell(int sideNumber, const Fighter& fighter, bool showsBars = true);
    void removeCards(int sideNumber);
    // The result is null if the cell was always empty. The card of a dead fighter remains.
    BattleCard* livingOrDeadCard(BattlePosition position) const;
    List<BattleCard*> livingAndDeadCards(int sideNumber) const;
    List<BattleCard*> livingAndDeadCards() const;
    // This also applies to cards that are added later.
    void setNamesVisible(bool isVisible);
    // A guest appears for a single skill and has no cell.
    BattleCard& addSkillGuestCard(const Fighter& fighter, int sideNumber);

    // The result is the centre of the cell.
    Point cellCenter(BattlePosition battlePosition) const;
    Point sideCenter(int sideNumber) const;
    // The player's side faces up (1), the enemies face down (-1).
    static float forwardDirectionY(int sideNumber) { return sideNumber == 1 ? 1.f : -1.f; }

    // Draws the pictures one per frame while the fighters take their positions, so that the fight does not stutter.
    void preloadPictures(std::set<std::string> pictureNames);

    // These layers lie above and below the cards. `stopEverythingAndResetCards` removes what they contain.
    Node& layerAboveCards() { return layerAboveCards_; }
    Node& layerBelowCards() { return layerBelowCards_; }

    enum class NumberKind { Damage, Critical, Healing };
    // `hitNumberIfSeveral` counts from 1 if there are several hits, and is 0 otherwise.
    void showRisingNumber(const BattleCard& card, long long number, NumberKind kind, int hitNumberIfSeveral = 0);
    enum class WordStyle { Critical, Dodged, Blocked, Immune };
    void showRisingWord(const BattleCard& card, const std::string& text, WordStyle style, int lineIndex = 0);
    void showPropertyChange(const BattleCard& card, const std::string& changedProperty, bool isIncrease);
    void showTalent(BattleCard& card, const std::string& talentName, int talentKind);
    // The effect follows the card for this time.
    void moveWithCard(Node& effect, const BattleCard& card, Point offset, double seconds);
    void shakeScreen(int patternNumber);
    // This is the speed of the whole battle; 1 is real time.
    void setSpeed(float speedFactor);
    // Stops the battle almost completely for a moment, to make a heavy blow felt.
    void freezeBriefly();

    Node& risingTextLayer() { return risingTextLayer_; }
    // A skill with its own big animation does this first.
    void fadeOutRisingTexts();

    // All other cards and the ground become dark. An empty list ends the highlight.
    void highlightCards(const List<BattleCard*>& highlighted);
    // Another call of `highlightCards` before that time cancels this.
    void endHighlightAfter(double delaySeconds);
    // The ground moves down, so that the player's side seems to walk forward.
    void moveGroundForMarch(double seconds);
    float marchDistance() const { return marchDistance_; }

    void killAndPlayDeath(BattleCard& card);
    // A fighter whose health reaches 0 dies.
    void setHealthOrKill(BattleCard& card, long long health);
    void returnCardsToCells(double seconds);
    void stopEverythingAndResetCards();

private:
    void showRisingText(const BattleCard& card, std::unique_ptr<Text> text, Point startOffset, Point movement,
                        double seconds);
    // Unlike `highlightCards`, this changes the ground without a transition.
    void setGroundDarkInstantly(bool isDark);
    void preloadOnePerFrame(List<std::string> pictureNames);

    Node &ground_, &layerBelowCards_, &layerAboveCards_, &risingTextLayer_;
    // The third one covers the bright ground during a transition.
    WeakRef<Node> brightGround_, darkGround_, groundFadeOverlay_;
    bool isGroundDark_ = false, showsNames_ = false;
    TaskHandle highlightEndTimer_;
    float speedFactor_ = 1;
    // The first index is the side, the second the row, beginning with the front one.
    float rowCenterY_[2][2];
    float marchDistance_;
    std::map<BattlePosition, WeakRef<BattleCard>> cards_;
    std::string darkGroundPictureName_;
    std::map<std::string, std::shared_ptr<Texture>> preloadedTextures_;
};
