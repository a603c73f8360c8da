/*
 * Builds a ranking popup whose rows come from the options or, if there is a request, from its
 * reply. With a request, the rows and the text about the player's own position wait for the reply,
 * since both are computed from it. Both ways end in `showEntries`, which appends empty positions
 * up to the wanted minimum and gives the row list a callback that fills its rows.
 */
#include "ui/RankingPopup.h"

#include "data/Texts.h"
#include "engine/Utf8.h"
#include "ui/RowList.h"

namespace {

// The details can contain names of players. An endless one would cover the neighbouring rows.
RichString shortenedDetails(RichString details) {
    constexpr std::size_t maxRunLength = 32;
    // The limit counts for each run by itself: two runs of 40 characters keep 32 each.
    for (TextRun& run : details.runs) run.text = utf8::firstCharacters(run.text, maxRunLength);
    return details;
}

void fillRow(Ui& row, const RankingPopup::Entry& entry, bool showsLineUps) {
    const bool isHighlighted = entry.position <= 3;
    // Position 0 has no frame of its own and takes that of position 1; its medal picture is
    // separate.
    row.setPicture("frame", isHighlighted ? fmt::format("row/place_{}", std::max(entry.position, 1)) : "row/parchment");
    row.setVisible("medalSprite", isHighlighted);
    if (isHighlighted) row.setPicture("medalSprite", fmt::format("medal/place_{}", entry.position));
    row.setText("rankLabel", isHighlighted ? "" : std::to_string(entry.position));
    row.setText("nameLabel", entry.name);
    row.setText("levelLabel", entry.level > 0 ? levelText(entry.level) : "");
    row.setText("guildLabel", entry.guildName.empty() ? "" : tr("@kfs_mingzifuhao", entry.guildName));
    row.get<RichText>("factsLabel").setText(shortenedDetails(entry.details));
    row.setVisible("lookBtn", showsLineUps && !entry.account.empty());
}

}  // namespace

RankingPopup::RankingPopup(Options options) : Popup({.layout = "public/ranking"}), options_(std::move(options)) {
    ui.setText("titleLabel", options_.title);
    ui.setText("headingLabel", options_.noteBelowTitle);
    ui.setVisible("ownNode", false);
    if (!options_.request) {
        showEntries(options_.entries);
        return;
    }
    const auto then = [this](const Json& reply) {
        showEntries(options_.readEntries(reply));
        if (!options_.ownPositionText) return;
        ui.setVisible("ownNode");
        ui.get<RichText>("ownLabel").setText(options_.ownPositionText(reply));
    };
    fetchUntilSuccessful(*this, options_.request->type, options_.request->values, then, [this] { close(); });
}

void RankingPopup::showEntries(List<Entry> entries) {
    // The last entry decides where the numbering continues, so entries have to be in ascending
    // order. Positions 0, 1 and 2 with a minimum of 5 are followed by 3, 4 and 5; a last position
    // of 8 adds nothing.
    const int lastPosition = entries.empty() ? 0 : std::clamp(entries.back().position, 0, options_.minShownPositions);
    for (int position = lastPosition + 1; position <= options_.minShownPositions; ++position)
        entries.push_back({.position = position, .name = tr("@NotHave")});
    RowList<Entry> rows;
    rows.attachTo(
        ui["listView"],
        {.records = [entries = std::move(entries)] { return entries; },
         .layout = "public/ranking_row",
         .fillRow = [showsLineUps = bool(options_.onShowLineUp)](
                        Ui& row, const Entry& entry) { fillRow(row, entry, showsLineUps); },
         .onPartTap = {{"lookBtn", [this](const Entry& entry) { notifyOpener(options_.onShowLineUp, entry); }}},
         .emptyText = tr("@NotHave")});
}
