/*
 * Builds a panel for the suit that an item's table row refers to. Filling the member icons also
 * counts the worn pieces, and that count decides which bonus lines are highlighted, so the icons
 * have to come before the bonuses.
 */
#include "ui/SuitView.h"

#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/Ui.h"

std::unique_ptr<Node> makeSuitViewIfAny(const Item& equipment, const List<int>& wornItemIds, float width) {
    const Json suit = table("data_taozhuang_taozhuang").find(equipment.row()["Suit"]);
    if (suit.isNull()) return nullptr;
    Ui ui;
    std::unique_ptr<Node> panel = loadLayout("public/suit", ui, {.sizeOverride = {width, 0}});
    ui.setText("suitLabel", suit["name"].toString());

    int wornCount = 0;
    ui.forEach("member", 1, 4, [&](Node& icon, int number) {
        const Json id = suit["member"][number - 1];
        icon.setVisible(!id.isNull());
        // Suits with fewer than four members leave the remaining icons hidden and uncounted.
        if (id.isNull()) return;
        const bool isWorn = std::ranges::find(wornItemIds, id.toInt()) != wornItemIds.end();
        wornCount += isWorn;
        static_cast<ItemIcon&>(icon).showItem(Item::fromItemTable(id.toInt()), {.isGrey = !isWorn, .showsName = true});
    });

    // There are bonuses for two, three and four worn pieces.
    RichString bonuses;
    for (int step = 1; step <= 3; ++step) {
        const Json ids = suit[fmt::format("nature{}", step)], values = suit[fmt::format("num{}", step)];
        if (ids.listSize() == 0) continue;
        // Step 1 needs two pieces, so three worn ones earn steps 1 and 2 (3 > 1, 3 > 2) while step
        // 3 stays grey.
        const bool earned = wornCount > step;
        std::string bonusText;
        for (int i = 0; i < int(ids.listSize()); ++i)
            bonusText += "　" + propertyText(ids[i].toInt(), values[i].toDouble());
        // The break goes before a line rather than after it, so skipped steps leave no blank
        // lines.
        if (!bonuses.runs.empty()) bonuses.runs.push_back("\n");
        bonuses.runs.push_back({tr("@EquitNumber", step + 1), paletteColor(earned ? "title" : "grey")});
        bonuses.runs.push_back({bonusText, paletteColor(earned ? "good" : "grey")});
    }
    ui.get<RichText>("suitBonusLabel").setText(std::move(bonuses));
    return panel;
}
