#include "game/Shop/RecruitableHeroesPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"

RecruitableHeroesPopup::RecruitableHeroesPopup() : Popup({.layout = "shop/hero_preview"}) {
    const auto rows = [this] {
        List<Item> heroes;
        for (const Json& row : table("data_jiuguan_jiuguan").rows())
            if (row["arr_zhaomu"][pageIndex_].toBool()) heroes.push_back(Item::hero(row["cardid"].toInt()));
        return heroes;
    };
    heroes_.attachTo(
        ui["listView"],
        {.records = rows,
         .layout = "shop/hero_preview_cell",
         .fillRow = [](Ui& row, const Item& hero) { row.setIcon("iconSprite", hero, {.showsName = true}); },
         .onRowTap = [](const Item& hero) { showItemInfo(hero); },
         .columnCount = 5});
    setUpTabs({"tab1", "tab2", "tab3"}, [this](int page) { showPage(page); });
    showPage(0);
}

void RecruitableHeroesPopup::showPage(int pageIndex) {
    pageIndex_ = pageIndex;
    ui.setText("tipLabelNode", tr(fmt::format("@huodexk{}", pageIndex + 1)));
    heroes_.refresh(ScrollReset::ToStart);
}
