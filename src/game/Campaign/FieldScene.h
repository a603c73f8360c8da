#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/Campaign.h"
#include "ui/RowList.h"

class StagePanel;

// One field of the campaign: its stages as far as the player has come, and the chests that their stars open.
class FieldScene : public BaseScene {
public:
    struct Options {
        int field = 0;
        int stage = 0;       // that opens at once
        bool fresh = false;  // what is known of it was asked for just now
    };
    struct Listed {
        int id = 0;
        Campaign::Stage stage;
    };
    explicit FieldScene(const Options& options);

    Value spot() const override { return Value::object({{"submapID", field_}}); }  // the stage was for once

private:
    void onEnter() override;
    void back() override;
    void show();
    void ask(bool quiet);
    bool isFresh();  // else the player reads that he has to wait a moment
    void visit(int stage);
    void openStage(int stage);
    void openChest(int chest);

    const int field_;
    const Value row_;
    bool fresh_, asking_ = false;
    RowList<Listed> stages_;
    Ref<StagePanel> panel_;
};
