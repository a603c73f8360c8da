#include "ui/SuitView.h"

#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/Ui.h"

std::unique_ptr<Node> suitOf(const Thing& piece, const List<int>& worn, float width) {
    const Value suit = table("data_taozhuang_taozhuang").find(piece.row()["Suit"]);
    if (suit.isNull()) return nullptr;
    Ui ui;
    std::unique_ptr<Node> panel = loadLayout("public/suit", ui, {.size = {width, 0}});
    ui.text("suitLabel", suit["name"].toString());

    int count = 0;
    ui.each("member", 1, 4, [&](Node& icon, int number) {
        const Value id = suit["member"][number - 1];
        icon.setVisible(!id.isNull());
        if (id.isNull()) return;
        const bool has = std::ranges::find(worn, id.toInt()) != worn.end();
        count += has;
        static_cast<ItemIcon&>(icon).show(Thing::item(id.toInt()), {.grey = !has, .name = true});
    });

    // For two, three and four of them.
    Words bonuses;
    for (int step = 1; step <= 3; ++step) {
        const Value ids = suit[fmt::format("nature{}", step)], values = suit[fmt::format("num{}", step)];
        if (ids.size() == 0) continue;
        const bool earned = count > step;
        std::string gives;
        for (int i = 0; i < int(ids.size()); ++i) gives += "　" + propertyText(ids[i].toInt(), values[i].toDouble());
        if (!bonuses.pieces.empty()) bonuses.pieces.push_back("\n");
        bonuses.pieces.push_back({tr("@EquitNumber", step + 1), palette(earned ? "title" : "grey")});
        bonuses.pieces.push_back({gives, palette(earned ? "good" : "grey")});
    }
    ui.get<RichText>("suitBonusLabel").setWords(std::move(bonuses));
    return panel;
}
