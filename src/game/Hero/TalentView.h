#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Screen.h"

AdaptiveColor talentColor(const Json& talentRow);  // a row of the talent lines

// The talents of a hero, how far each of them is, and what the next level takes of his points. They are raised and
// reset here.
class TalentView : public Widget, public Screen {
public:
    // A hero by object; whether they can be reset. `changed` comes whenever he is worth something else.
    TalentView(float width, InstanceId hero, bool canReset, std::function<void()> onChanged);

private:
    Json hero() const;
    void refresh();
    void refetchTalents();
    void showTalent(int talentIndex);
    void raiseTalent(int talentIndex);
    void confirmReset();

    const InstanceId hero_;
    const std::function<void()> onChanged_;
    List<std::unique_ptr<Ui>> rows_;
};
