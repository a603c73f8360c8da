/*
 * Lists who holds which place, from lines given in the options or read out of a server's reply.
 * The constructor hides the player's own line and then either shows the given places at once or
 * asks first; when the reply comes, `read` turns it into places for `show`, and the own line
 * appears if `own` is set. `show` fills up missing ranks and hands the lines to a row list, which
 * draws them with `bind`.
 */
#include "ui/RankingBox.h"

#include "data/Texts.h"
#include "ui/RowList.h"

namespace {

void bind(Ui& row, const RankingBox::Place& place, bool looks) {
    const bool stands = place.rank <= 3;  // out
    // Rank 0 shares the frame of rank 1, but has a medal picture of its own.
    row.picture("frame", stands ? fmt::format("row/place_{}", std::max(place.rank, 1)) : "row/parchment");
    row.show("medalSprite", stands);
    if (stands) row.picture("medalSprite", fmt::format("medal/place_{}", place.rank));
    row.text("rankLabel", stands ? "" : std::to_string(place.rank));
    row.text("nameLabel", place.name);
    row.text("levelLabel", place.level > 0 ? levelText(place.level) : "");
    row.text("guildLabel", place.guild.empty() ? "" : tr("@kfs_mingzifuhao", place.guild));
    row.get<RichText>("factsLabel").setWords(place.facts);
    row.show("lookBtn", looks && !place.account.empty());
}

}  // namespace

RankingBox::RankingBox(Options options) : Popup({.layout = "public/ranking"}), options_(std::move(options)) {
    ui.text("titleLabel", options_.title);
    ui.text("headingLabel", options_.heading);
    ui.show("ownNode", false);
    if (!options_.ask) {
        show(options_.places);
        return;
    }
    const auto then = [this](const Value& reply) {
        show(options_.read(reply));
        if (!options_.own) return;
        ui.show("ownNode");
        ui.get<RichText>("ownLabel").setWords(options_.own(reply));
    };
    fetch(*this, options_.ask->request, options_.ask->values, then, [this] { close(); });
}

void RankingBox::show(List<Place> places) {
    const int last = places.empty() ? 0 : std::clamp(places.back().rank, 0, options_.least);
    for (int rank = last + 1; rank <= options_.least; ++rank) places.push_back({.rank = rank, .name = tr("@NotHave")});
    RowList<Place> rows;
    rows.open(ui["listView"],
              {.rows = [places = std::move(places)] { return places; },
               .layout = "public/ranking_row",
               .bind = [looks = bool(options_.look)](Ui& row, const Place& place) { bind(row, place, looks); },
               .touch = {{"lookBtn", [this](const Place& place) { tell(options_.look, place); }}},
               .empty = tr("@NotHave")});
}
