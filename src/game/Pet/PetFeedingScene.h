#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"

class PetSkillView;

// A pet gets stronger: fed with pills it gains levels, and its skills are raised one by one. Each pill shows at once
// what it would bring.
class PetFeedingScene : public BaseScene {
public:
    explicit PetFeedingScene(InstanceId pet);  // by object
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void showPage(int pageIndex);

    // Levels
    bool checkCanGainLevel() const;  // it has said why not
    bool checkCanAddPill() const;    // another pill; the same
    void fillWithPills();            // as many as it still needs and he can pay
    void setPillCount(int pillCount);
    void fetchPreview();
    void showPet(List<PropertyChange> values, const LevelProgress& progressAfter);
    void showPreview(const Json& reply);
    void showPills();
    void showCost(long long silverCost);  // of those that are chosen, and how many there are
    void feedPills();
    void playFeeding(const LevelProgress& now, const Json& base);

    void chooseSkill(int skillNumber);  // of the four, from 1

    OwnedItem pet_;            // as it was last
    int chosenPillCount_ = 0;  // that are chosen
    bool isFilling_ = false;   // by themselves
    Json preview_;             // the last preview
    PetSkillView* skillView_ = nullptr;
    int skillNumber_ = 1;
    Scope growthAnimations_{this}, previewRequests_{this};  // the next meal, and what it would bring
};

void openPetFeeding(const Node& below,
                    const InstanceId& pet);  // over the screen that asked, which then shows it as it is
