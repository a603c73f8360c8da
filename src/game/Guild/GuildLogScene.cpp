/*
 * Shows the events of the guild as rows with a portrait, a level, a local time and a sentence. The
 * constructor joins each record with its table row and stores the finished text, so that filling a
 * row only has to parse it. Records keep the order in which they arrive. A tap on a portrait asks
 * for the line-up of the player concerned.
 */
#include "game/Guild/GuildLogScene.h"

#include <fmt/chrono.h>

#include "data/OptionalColumnsRegistrar.h"
#include "data/ServerClock.h"
#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/PlayerTexts.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_union_dongtai_union_dongtai", {"touchType"}};

// Names are escaped, because they may contain markup characters. Missing values leave their blanks empty.
std::string entryText(const Json& row, const Json& values) {
    List<std::string> names;
    // The list always gets as many names as the table row asks for. If it asks for 3 and the
    // record brings 2, the third is an empty text.
    for (int i = 0; i < row["param_num"].toInt(); ++i)
        names.push_back(i < int(values.listSize()) ? escapeMarkup(lengthLimitedName(values[i])) : "");
    return fillPercentS(row["content"].toString(), names);
}

}  // namespace

GuildLogScene::GuildLogScene(const Json& entries) : BaseGuildScene({.contentLayout = "guild/log"}) {
    for (const Json& record : entries) {
        const Json row = table("data_union_dongtai_union_dongtai").find(record["id"]);
        // Events with an id that the table does not know are skipped, since their sentence comes
        // from there.
        if (row.isNull()) continue;
        entries_.push_back({record, entryText(row, record["desList"]), row["touchType"].toInt() == 1});
    }
    const auto fillRow = [](Ui& row, const Entry& entry) {
        Item portrait = Item::hero(entry.record["resId"].toInt(), entry.record["cls"].toInt());
        if (portrait.isAnyPlayersCharacter()) portrait.nameOverride = " ";
        row.setIcon("player_icon", portrait);
        row.setText("levelLabel", levelText(entry.record["roleLevel"].toInt()));
        row.setText("timeLabel",
                    fmt::format("{:%y-%m-%d     %H:%M:%S}",
                                serverClock().timeInPhoneZone(unixSecondsFrom(entry.record["createTime"]))));
        row.get<RichText>("textLabel").setText(parseMarkup(entry.text));
    };
    const auto showLineUp = [this](const Entry& entry) {
        // Two cases ignore the tap: events whose table row has a "touchType" of 1, and the
        // player's own records.
        if (!entry.hasNoLineUpLink && !isOwnMemberRecord(entry.record))
            openOtherLineUp(*this, entry.record["roleAcc"].toString());
    };
    rows_.attachTo(ui["listView"], {.records = [this] { return entries_; },
                                    .layout = "guild/log_row",
                                    .fillRow = fillRow,
                                    .onPartTap = {{"player_icon", showLineUp}},
                                    .emptyText = tr("@NothingHappened")});
}
