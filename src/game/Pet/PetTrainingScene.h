#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"

class PetSkillView;

// The player trains a pet here: pills raise its level, and its skills can be upgraded. The effect of the chosen pills
// is shown before they are fed.
class PetTrainingScene : public BaseScene {
public:
    explicit PetTrainingScene(InstanceId petInstanceId);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void showPage(int pageIndex);

    // Tells the player if the pet has reached its highest level.
    bool checkCanGainLevel() const;
    // Tells the player if no further pill can be chosen.
    bool checkCanAddPill() const;
    // Chooses as many pills as the pet needs and the player can pay for.
    void choosePillsForMaxLevel();
    void setPillCountAndRefetchPreview(int pillCount);
    void fetchPreview();
    void showPet(List<PropertyChange> values, const LevelProgress& progressAfter);
    void showPreview(const Json& reply);
    void showChosenPillIcons();
    void showCostAndOwnedPills(long long silverCost);
    void feedPills();
    void playFeeding(const LevelProgress& newProgress, const Json& newBaseValues);

    void chooseSkill(int skillNumber);

    // This copy is updated with every reply.
    OwnedItem pet_;
    int chosenPillCount_ = 0;
    // The pills are being chosen automatically, so their number may still be reduced.
    bool isChoosingAutomatically_ = false;
    Json preview_;
    PetSkillView* skillView_ = nullptr;
    int skillNumber_ = 1;
    // Both scopes can be cancelled on their own.
    Scope growthAnimations_{this}, previewRequests_{this};
};

// Opens the scene above the current one, which shows the pet's new state afterwards.
void openPetTrainingScene(const Node& opener, const InstanceId& petInstanceId);
