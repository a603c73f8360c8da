#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/UiController.h"

// `talentLevelsRow` is a row of "data_shentong_shentong".
AdaptiveColor talentKindColor(const Json& talentLevelsRow);

// Lists the talents of a hero, which can be raised for talent points and reset for gold.
class TalentView : public Widget, public UiController {
public:
    // `onChanged` is called whenever the hero's values may have changed.
    TalentView(float width, InstanceId heroInstanceId, bool canReset, std::function<void()> onChanged);

private:
    Json heroRecord() const;
    void refresh();
    void refetchTalents();
    void refreshTalentRow(int talentIndex);
    void raiseTalent(int talentIndex);
    void confirmReset();

    const InstanceId heroInstanceId_;
    const std::function<void()> onChanged_;
    List<std::unique_ptr<Ui>> rows_;
};
