/*
 * Offers testers a list of buttons that ask the server for items, currencies and other changes.
 * Each row of a static table joins a title, a request and a function that turns the typed text
 * into the request's values. A tap sends the request at once or first opens an input box, and both
 * ways end in sendCheat, whose reply handler marks the local bag and items as outdated and fetches
 * the player's stats again.
 */
#include "game/Home/CheatMenu.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "engine/TextField.h"
#include "game/Core/Platform.h"
#include "game/Player/Bag.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Cheat.h"
#include "net/requests/Contest.h"
#include "net/requests/LineUp.h"

using Values = List<Json::Entry>;

struct CheatMenu::Cheat {
    const char* title;
    const RequestType& request;
    // Makes the request's values from the tester's input. The result is empty if the input is invalid.
    std::optional<Values> (*values)(const std::string& typed);
    bool needsNoInput = false;
};

namespace {

// Rounds to the nearest whole number, so "12.6" gives 13.
long long numberFrom(const std::string& input) {
    return std::llround(Json(input).toDouble());
}

// The typed text is the amount and the currency is fixed. It is a template argument because the
// table holds plain function pointers, which cannot carry a value of their own.
template <Currency currency>
std::optional<Values> currencyValues(const std::string& input) {
    return Values{{"id", int(currency)}, {"n", numberFrom(input)}, {"t", 0}};
}

// The reverse of currencyValues: the typed text is the item's id, and the count is fixed for each
// button.
template <ItemKind kind, int count>
std::optional<Values> itemValues(const std::string& input) {
    return Values{{"id", numberFrom(input)}, {"n", count}, {"t", int(kind)}};
}

std::optional<Values> tableItemValues(const std::string& input) {
    const Json row = table("data_item_item").find(int(numberFrom(input)));
    // An id that is not in the table gives no values, so nothing is sent and the input box stays
    // open.
    if (row.isNull()) return {};
    return Values{{"id", input}, {"n", 5}, {"t", row["type"]}};
}

std::optional<Values> slotValues(const std::string& input) {
    return Values{{"pos", input}};
}

std::optional<Values> noValues(const std::string&) {
    return Values{};
}

std::optional<Values> resetTriesValues(const std::string&) {
    return Values{{"param", Json::array({0, 0, 0})}};
}

}  // namespace

// Row i belongs to the layout's node "cheat{i + 1}", so the order must match the layout and a new
// row needs a node there.
const CheatMenu::Cheat CheatMenu::cheats[] = {
    {"@tianjiawupin", request::cheatItems, tableItemValues},
    {"@tianjiajinbi", request::cheatItems, currencyValues<Currency::Gold>},
    {"@tianjiayinbi", request::cheatItems, currencyValues<Currency::Silver>},
    {"@tianjiawujiang", request::cheatItems, itemValues<ItemKind::Hero, 3>},
    {"@tianjiazhuangbei", request::cheatItems, itemValues<ItemKind::Equipment, 1>},
    {"@tianjiatili", request::cheatItems, currencyValues<Currency::Stamina>},
    {"@tianjiajingyuan", request::cheatItems, itemValues<ItemKind::Spirit, 1>},
    {"@xiakesp", request::cheatItems, itemValues<ItemKind::Soul, 11>},
    {"@xiazhenyx", request::clearLineUpSlot, slotValues},
    {"@tianjiawuxue", request::cheatItems, itemValues<ItemKind::Book, 20>},
    {"@tianjiazhuangbeisp", request::cheatItems, itemValues<ItemKind::EquipmentFragment, 1>},
    {"@tianjiasuoyouxiake", request::cheatAllHeroes, noValues, true},
    {"@chongzhitzcs", request::cheatActivityDungeonTries, resetTriesValues, true},
    {"@tianjiajiangli", request::claimArenaReward, noValues, true},
    {"@tianjiaxingxing", request::cheatStars, noValues, true},
};

bool CheatMenu::isEnabled() {
    return isDesktop() && settings()["cheat"].toBool();
}

CheatMenu::CheatMenu() : Widget(scenes().topSceneSize()), UiController(static_cast<Widget&>(*this)) {
    addLayout("home/cheats", *this, size());
    ui.setVisible("cheatList", false);
    onTap("cheatBtn", [this] { ui.setVisible("cheatList", !ui["cheatList"].isVisible()); });
    for (std::size_t i = 0; i < std::size(cheats); ++i) {
        const std::string name = fmt::format("cheat{}", i + 1);
        ui.setText(name, tr(cheats[i].title));
        onTap(name,
              [this, &cheat = cheats[i]] { cheat.needsNoInput ? void(sendCheat(cheat, "")) : askForValue(cheat); });
    }
}

// Several of these input boxes may be open at the same time.
void CheatMenu::askForValue(const Cheat& cheat) {
    // Lives only until this method returns, so the handler below captures the nodes themselves.
    Ui inputUi;
    Node& inputBox = addChild(loadLayout("home/cheat_value", inputUi), {.parentAnchor = Point{0.5f, 0.5f}});
    inputUi.setText("titleLabel", tr(cheat.title));
    auto& field = inputUi.get<TextField>("valueField");
    onTap(inputUi["valueBtn"], [this, &cheat, &inputBox, &field] {
        // The box closes when the request goes out, without waiting for the reply.
        if (sendCheat(cheat, field.text())) inputBox.destroy();
    });
}

bool CheatMenu::sendCheat(const Cheat& cheat, const std::string& value) {
    const std::optional<Values> values = cheat.values(value);
    if (!values) return false;
    // The kind is the request's "t". Requests without one, such as those from slotValues, count as
    // heroes, so the heroes are marked as outdated.
    const auto updateModels = [kind = Json::object(*values)["t"].toInt(int(ItemKind::Hero))](const Json&) {
        bag().markOutdated();
        player().markItemsOutdated(ItemKind(kind));
        playerStatsRefetch().refetch();
    };
    send(cheat.request, *values, {.updateModels = updateModels});
    return true;
}
