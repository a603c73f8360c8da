#include "ui/BookFates.h"

#include <algorithm>
#include <utility>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Thing.h"
#include "engine/Layout.h"
#include "ui/ItemIcon.h"
#include "ui/Lore.h"
#include "ui/Sections.h"
#include "ui/Ui.h"

List<std::unique_ptr<Node>> fatesWith(int book, float width) {
    const Value row = table("data_refine_refine").find(book), fates = row["arr_jiban"], cards = row["arr_card"];
    List<std::unique_ptr<Node>> all;
    // The player's own figure has two cards, and shows as the one that he is.
    const bool meansHim = cards.holds(player().card());
    bool own = false;
    for (int i = 0; i < int(std::min(fates.size(), cards.size())); ++i) {
        const int card = cards[i].toInt();
        const Value fate = table("data_jiban_jiban").find(fates[i]);
        const Thing hero = Thing::hero(card);
        if (fate.isNull()) continue;
        if (hero.isOwnFigure() && ((meansHim && card != player().card()) || std::exchange(own, true))) continue;
        if (all.empty()) {
            Lore heading;
            heading.part("@Fates");
            all.push_back(storyPart(std::move(heading.text), width));
        }
        Ui ui;
        all.push_back(loadLayout("public/fate_row", ui, {.size = {width, 0}}));
        ui.icon("iconSprite", hero);
        ui.text("heroLabel", hero.row().isNull() ? tr("@NoCardID") + std::to_string(card) : hero.name(), hero.color());
        ui.text("fateLabel", fate["name"].toString());
        ui.text("descLabel", fate["describe"].toString() + bonusOf(fate));
    }
    return all;
}
