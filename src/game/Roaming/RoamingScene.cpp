#include "game/Roaming/RoamingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Owned/PillBox.h"
#include "game/Player/FullBags.h"
#include "game/Player/Gains.h"
#include "game/Roaming/RoamerChoice.h"
#include "net/Renew.h"
#include "net/requests/Roaming.h"
#include "ui/Badges.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int mostDots = 6;

// 闯荡4小时
std::string lengthText(int seconds) {
    std::string text = tr("@ChuangDangTitle");
    if (const int hours = seconds / 3600) text += fmt::format("{}{}", hours, tr("@TimeHourLbl"));
    if (const int minutes = seconds % 3600 / 60) text += fmt::format("{}{}", minutes, tr("@ChuangMinuteTime"));
    return text;
}

std::string stamp(double time) {
    const std::tm at = gameTime().local(std::ceil(time));
    return fmt::format("[{:02}:{:02}]", at.tm_hour, at.tm_min);
}

Question question() {
    return {request::journeys, {}, {.keep = [](const Value& reply) { journeys().load(reply); }}};
}

}  // namespace

RoamingScene::RoamingScene() : BaseScene({.content = "roaming/roaming"}) {
    if (!journeys().all().empty()) province_ = journeys().all().front().province;

    const auto bindProvince = [this](Ui& row, const Journey& one) {
        const Value place = one.row();
        const int level = place["lockLv"].toInt();
        const bool locked = player().level() < level, away = one.state() != Journey::AtHome;
        row.picture("landSprite", fmt::format("lvl/{}.png", place["icon"].toString()));
        row["landSprite"].setGrey(locked && !away);
        row.text("nameLabel", place["name"].toString());
        row.text("levelLabel", locked ? tr("@LevelOpen", level) : "");
        row.show("runing_node", one.state() == Journey::Travelling);
        row.show("roamerSprite", away);
        if (away) row.icon("roamerSprite", one.hero);
        row.show("high_light_node", one.province == province_);
        setBadge(row["badgePlace"], one.state() == Journey::Finished);
    };
    provinces_.open(ui["headList"], {.rows = [] { return journeys().all(); },
                                     .layout = "roaming/province",
                                     .bind = bindProvince,
                                     .tap = [this](const Journey& one) { visit(one); },
                                     .gap = 4});
    log_.open(ui["event_list_node"], {.rows = [this] { return journey() ? logOf(*journey()) : std::vector<LogLine>(); },
                                      .layout = "roaming/log_line",
                                      .bind =
                                          [this](Ui& row, const LogLine& line) {
                                              row.text("timeLabel", stamp(line.time));
                                              row.get<RichText>("textLabel").setWords(line.words);
                                          },
                                      .gap = 4});
    preview_.open(ui["previewList"],
                  {.rows = [this] { return journey() ? previewOf(*journey(), previews_.current() + 1) : std::vector<Finds>(); },
                   .layout = "roaming/finds",
                   .bind =
                       [](Ui& row, const Finds& finds) {
                           row.get<RichText>("whoseLabel").setWords(finds.whose);
                           row.get<RewardView>("rewards").set(finds.things);
                       },
                   .gap = 6});
    const auto buttons = [this](const char* name, int count) {
        std::vector<Button*> all;
        for (int i = 1; i <= count; ++i) all.push_back(&ui.get<Button>(fmt::format("{}{}", name, i)));
        return all;
    };
    const auto plan = [this](int Journey::*what) {
        return [this, what](int option) {
            journey()->*what = option + 1;
            showPlans();
            return true;
        };
    };
    lengths_.set(buttons("timeSelectBtn_", 3), plan(&Journey::length));
    hardships_.set(buttons("levelSelectBtn_", 2), plan(&Journey::hardship));
    previews_.set(buttons("drop_preshow_btn_", 2), [this](int) {
        after(0, [this] { preview_.refresh(Keep::Top); });
        return true;
    });
    onTap("add_hero_btn", [this] { chooseHero(); });
    onTap("start_btn", [this] { act(); });
    onTap("act_desc", [this] { open<HelpBox>({.about = Help::Roaming}); });
    every(1, [this] { tick(); }, {.real = true});
}
