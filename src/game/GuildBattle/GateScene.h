#pragma once
#include "game/GuildBattle/CityScreen.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Who stands on one gate of the city. Its guild posts them there, the others challenge them.
class GateScene : public CityScreen {
public:
    explicit GateScene(int gate);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<GateScene>(gate_); }

protected:
    void refresh() override;

private:
    void bind(Ui& row, const Defender& one) const;
    void act(const Defender& one);
    void add();
    void challenge(const Defender& one);

    const int gate_;
    RowList<Defender> list_;
    Ref<Popup> summary_;  // of the defender who may be challenged
};
