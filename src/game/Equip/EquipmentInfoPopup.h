#pragma once
#include <optional>

#include "data/Feature.h"
#include "game/Player/LineUp.h"
#include "ui/Popup.h"

// Shows a piece of equipment: its properties, its improvements and its suit. The player's own pieces can be improved,
// replaced and taken off here.
class EquipmentInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem piece;
        std::optional<LineUpHero> wearer = {};
        // The level of another player who owns the piece. Then the popup has no buttons.
        std::optional<int> otherPlayerLevel = {};
        // Without this callback the popup has no buttons for replacing the piece and taking it off.
        std::function<void()> onReplace = {};
        // Called after the piece was improved or taken off.
        std::function<void()> onChanged = {};
    };
    explicit EquipmentInfoPopup(Options options);

private:
    bool isWearerDataComplete() const;
    void showPiece();
    void takeOffAndClose();
    template <class ImprovementPopup>
    void switchToImprovement(Feature requiredFeature);

    Options options_;
};
