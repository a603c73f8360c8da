#include "game/Guild/GuildLogScene.h"

#include <fmt/chrono.h>

#include "data/GameTime.h"
#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "net/PlayerTexts.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"

namespace {

const OptionalColumns someNews{"data_union_dongtai_union_dongtai", {"touchType"}};

// Replaces each "%s" by the next value. Names are escaped, because they may contain markup characters.
std::string filled(std::string text, const Json& values, int count) {
    std::size_t at = 0;
    for (int i = 0; i < count && (at = text.find("%s", at)) != text.npos; ++i) {
        const std::string value = i < int(values.size()) ? escapeMarkup(nameFrom(values[i])) : "";
        text.replace(at, 2, value);
        at += value.size();
    }
    return text;
}

}  // namespace

GuildLogScene::GuildLogScene(const Json& entries) : GuildScene({.contentLayout = "guild/log"}) {
    for (const Json& told : entries) {
        const Json row = table("data_union_dongtai_union_dongtai").find(told["id"]);
        if (row.isNull()) continue;
        entries_.push_back({told, filled(row["content"].toString(), told["desList"], row["param_num"].toInt()),
                            row["touchType"].toInt() == 1});
    }
    const auto bind = [](Ui& row, const Entry& one) {
        Item face = Item::hero(one.record["resId"].toInt(), one.record["cls"].toInt());
        if (face.isPlayerCharacter()) face.nameOverride = " ";
        row.setIcon("player_icon", face);
        row.setText("levelLabel", levelText(one.record["roleLevel"].toInt()));
        row.setText("timeLabel", fmt::format("{:%y-%m-%d     %H:%M:%S}",
                                             gameTime().localTime(unixSecondsFrom(one.record["createTime"]))));
        row.get<RichText>("textLabel").setText(parseMarkup(one.text));
    };
    const auto look = [this](const Entry& one) {
        if (!one.hasNoAction && !isSelf(one.record)) openOtherLineUp(*this, one.record["roleAcc"].toString());
    };
    rows_.attachTo(ui["listView"], {.records = [this] { return entries_; },
                                    .layout = "guild/log_row",
                                    .fillRow = bind,
                                    .onPartTap = {{"player_icon", look}},
                                    .emptyText = tr("@NothingHappened")});
}
