#include "game/Home/CheatMenu.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Platform.h"
#include "game/Player/Bag.h"
#include "net/requests/Cheat.h"
#include "net/requests/Contest.h"
#include "net/requests/LineUp.h"

using Values = List<Json::Entry>;

struct CheatMenu::Cheat {
    const char* title;
    const RequestType& request;
    // Makes the request's values from the tester's input. The result is empty if the input is invalid.
    std::optional<Values> (*values)(const std::string& typed);
    // True for cheats that need no input.
    bool atOnce = false;
};

namespace {

long long numberIn(const std::string& typed) {
    return std::llround(Json(typed).toDouble());
}

template <Currency currency>
std::optional<Values> money(const std::string& typed) {
    return Values{{"id", int(currency)}, {"n", numberIn(typed)}, {"t", 0}};
}

template <ItemKind kind, int count>
std::optional<Values> things(const std::string& typed) {
    return Values{{"id", numberIn(typed)}, {"n", count}, {"t", int(kind)}};
}

std::optional<Values> items(const std::string& typed) {
    const Json row = table("data_item_item").find(int(numberIn(typed)));
    if (row.isNull()) return {};
    return Values{{"id", typed}, {"n", 5}, {"t", row["type"]}};
}

std::optional<Values> slot(const std::string& typed) {
    return Values{{"pos", typed}};
}

std::optional<Values> nothing(const std::string&) {
    return Values{};
}

std::optional<Values> noTries(const std::string&) {
    return Values{{"param", Json::array({0, 0, 0})}};
}

}  // namespace

const CheatMenu::Cheat CheatMenu::cheats[] = {
    {"@tianjiawupin", request::cheatItems, items},
    {"@tianjiajinbi", request::cheatItems, money<Currency::Gold>},
    {"@tianjiayinbi", request::cheatItems, money<Currency::Silver>},
    {"@tianjiawujiang", request::cheatItems, things<ItemKind::Hero, 3>},
    {"@tianjiazhuangbei", request::cheatItems, things<ItemKind::Equipment, 1>},
    {"@tianjiatili", request::cheatItems, money<Currency::Stamina>},
    {"@tianjiajingyuan", request::cheatItems, things<ItemKind::Spirit, 1>},
    {"@xiakesp", request::cheatItems, things<ItemKind::Soul, 11>},
    {"@xiazhenyx", request::clearLineUpSlot, slot},
    {"@tianjiawuxue", request::cheatItems, things<ItemKind::Book, 20>},
    {"@tianjiazhuangbeisp", request::cheatItems, things<ItemKind::EquipmentFragment, 1>},
    {"@tianjiasuoyouxiake", request::cheatAllHeroes, nothing, true},
    {"@chongzhitzcs", request::cheatActivityDungeonTries, noTries, true},
    {"@tianjiajiangli", request::takeArenaReward, nothing, true},
    {"@tianjiaxingxing", request::cheatStars, nothing, true},
};

bool CheatMenu::isEnabled() {
    return isDesktop() && settings()["cheat"].toBool();
}

CheatMenu::CheatMenu() : Widget(scenes().currentSceneSize()), Screen(static_cast<Widget&>(*this)) {
    addLayout("home/cheats", *this, size());
    ui.setVisible("cheatList", false);
    onTap("cheatBtn", [this] { ui.setVisible("cheatList", !ui["cheatList"].isVisible()); });
    for (std::size_t i = 0; i < std::size(cheats); ++i) {
        const std::string name = fmt::format("cheat{}", i + 1);
        ui.setText(name, tr(cheats[i].title));
        onTap(name, [this, &wish = cheats[i]] { wish.atOnce ? void(sendCheat(wish, "")) : askForValue(wish); });
    }
}

// Several of these input boxes may be open at the same time.
void CheatMenu::askForValue(const Cheat& cheat) {
    Ui box;
    Node& asked = addChild(loadLayout("home/cheat_value", box), {.parentShare = Point{0.5f, 0.5f}});
    box.setText("titleLabel", tr(cheat.title));
    auto& field = box.get<TextField>("valueField");
    onTap(box["valueBtn"], [this, &cheat, &asked, &field] {
        if (sendCheat(cheat, field.text())) asked.destroy();
    });
}

bool CheatMenu::sendCheat(const Cheat& cheat, const std::string& value) {
    const std::optional<Values> values = cheat.values(value);
    if (!values) return false;
    const auto keep = [kind = Json::object(*values)["t"].toInt(int(ItemKind::Hero))](const Json&) {
        bag().markOutdated();
        player().markOutdated(ItemKind(kind));
        heartbeat().refetchPlayer();
    };
    send(cheat.request, *values, {.updateModels = keep});
    return true;
}
