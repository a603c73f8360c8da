/*
 * Turns the guild's log into rows of portrait, level, time and text. The texts are built once in
 * the constructor from a table of sentences with blanks, and the row list later draws from the
 * finished entries. The order of the reply is kept. Touching a portrait can show that player's
 * line-up.
 */
#include "game/Guild/GuildLog.h"

#include <fmt/chrono.h>

#include "data/GameTime.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/Guild.h"
#include "net/PlayerTexts.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"

namespace {

const SomeRows someNews{"data_union_dongtai_union_dongtai", {"touchType"}};

// Names are written as they are, whatever signs they have; what is missing stays empty.
std::string filled(std::string text, const Value& values, int count) {
    std::size_t at = 0;
    for (int i = 0; i < count && (at = text.find("%s", at)) != text.npos; ++i) {
        const std::string value = i < int(values.size()) ? escaped(nameFrom(values[i])) : "";
        text.replace(at, 2, value);
        // The search goes on behind the inserted value, so a "%s" inside a name is not taken for
        // the next blank.
        at += value.size();
    }
    return text;
}

}  // namespace

GuildLog::GuildLog(const Value& entries) : GuildScene({.content = "guild/log"}) {
    for (const Value& told : entries) {
        const Value row = table("data_union_dongtai_union_dongtai").find(told["id"]);
        // An entry whose id is not in the table has no sentence to show and is left out.
        if (row.isNull()) continue;
        entries_.push_back({told, filled(row["content"].toString(), told["desList"], row["param_num"].toInt()),
                            row["touchType"].toInt() == 1});
    }
    const auto bind = [](Ui& row, const Entry& one) {
        Thing face = Thing::hero(one.told["resId"].toInt(), one.told["cls"].toInt());
        if (face.isOwnFigure()) face.called = " ";
        row.icon("player_icon", face);
        row.text("levelLabel", levelText(one.told["roleLevel"].toInt()));
        row.text("timeLabel",
                 fmt::format("{:%y-%m-%d     %H:%M:%S}", gameTime().local(dateOf(one.told["createTime"]))));
        row.get<RichText>("textLabel").setWords(markup(one.text));
    };
    const auto look = [this](const Entry& one) {
        // Nothing opens for entries marked as still or for the player's own.
        if (!one.still && !isSelf(one.told)) showLineUp(*this, one.told["roleAcc"].toString());
    };
    rows_.open(ui["listView"], {.rows = [this] { return entries_; },
                                .layout = "guild/log_row",
                                .bind = bind,
                                .touch = {{"player_icon", look}},
                                .empty = tr("@NothingHappened")});
}
