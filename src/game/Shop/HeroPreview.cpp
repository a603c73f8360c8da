/*
 * Lists the heroes of one recruiting page at a time, chosen by three tabs. The list gets its rows
 * from a callback that reads page_, so changing the page means setting page_ and refreshing.
 */
#include "game/Shop/HeroPreview.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"

HeroPreview::HeroPreview(Options) : Popup({.layout = "shop/hero_preview"}) {
    const auto rows = [this] {
        List<Thing> heroes;
        for (const Value& row : table("data_jiuguan_jiuguan").rows())
            if (row["arr_zhaomu"][page_].toBool()) heroes.push_back(Thing::hero(row["cardid"].toInt()));
        return heroes;
    };
    list_.open(ui["listView"],
               {.rows = rows,
                .layout = "shop/hero_preview_cell",
                .bind = [](Ui& row, const Thing& hero) { row.icon("iconSprite", hero, {.name = true}); },
                .tap = [](const Thing& hero) { showInfo(hero); },
                .columns = 5});
    tabs({"tab1", "tab2", "tab3"}, [this](int page) { showPage(page); });
    showPage(0);
}

void HeroPreview::showPage(int page) {
    page_ = page;
    // Pages count from 0 but the text keys from 1: page 0 shows "@huodexk1".
    ui.text("tipLabelNode", tr(fmt::format("@huodexk{}", page + 1)));
    list_.refresh(Keep::Top);
}
