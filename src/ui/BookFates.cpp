/*
 * Turns the fates of a book into a list of nodes: a heading, then one row with icon, name, fate
 * and description for each hero. The table row holds fates and cards as two parallel lists, which
 * are walked together. Rows that have no fate or show the wrong figure of the player are skipped,
 * and the heading is made with the first row that remains, so that a book without any yields an
 * empty list.
 */
#include "ui/BookFates.h"

#include <algorithm>
#include <utility>

#include "data/Item.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/Sections.h"
#include "ui/Ui.h"

List<std::unique_ptr<Node>> makeBookFateSections(int bookId, float width) {
    const Json row = table("data_refine_refine").find(bookId), fates = row["arr_jiban"], cards = row["arr_card"];
    List<std::unique_ptr<Node>> rows;
    // Two cards stand for the player's character, a man and a woman. Only the player's own one is shown.
    const bool namesOwnCard = cards.containsNumber(player().characterCardId());
    bool isOwnFigureShown = false;
    // The shorter list sets the end, so that a fate without a card, or a card without a fate, is
    // left out.
    for (int i = 0; i < int(std::min(fates.listSize(), cards.listSize())); ++i) {
        const int cardId = cards[i].toInt();
        const Json fate = table("data_jiban_jiban").find(fates[i]);
        const Item hero = Item::hero(cardId);
        if (fate.isNull()) continue;
        // If the book names the player's own card, the other figure fails the first test and
        // leaves the flag alone. If it names neither as his own, the first figure passes and sets
        // the flag, and later ones are dropped.
        if (hero.isAnyPlayersCharacter() &&
            ((namesOwnCard && cardId != player().characterCardId()) || std::exchange(isOwnFigureShown, true)))
            continue;
        if (rows.empty()) {
            ItemDescription heading;
            heading.addSection("@Fates");
            rows.push_back(makeBodyText(std::move(heading.content), width));
        }
        Ui ui;
        rows.push_back(loadLayout("public/fate_row", ui, {.sizeOverride = {width, 0}}));
        ui.setIcon("iconSprite", hero);
        ui.setText("heroLabel", hero.row().isNull() ? tr("@NoCardID") + std::to_string(cardId) : hero.name(),
                   hero.color());
        ui.setText("fateLabel", fate["name"].toString());
        ui.setText("descLabel", fate["describe"].toString() + fateBonusSuffix(fate));
    }
    return rows;
}
