#include "game/Home/CheatMenu.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "engine/TextField.h"
#include "game/Core/Heart.h"
#include "game/Core/Platform.h"
#include "game/Player/Bag.h"
#include "net/requests/Cheat.h"
#include "net/requests/Contest.h"
#include "net/requests/LineUp.h"

using Values = List<Value::Entry>;

struct CheatMenu::Wish {
    const char* title;
    const Request& request;
    std::optional<Values> (*values)(const std::string& typed);  // nothing: there is no such thing
    bool atOnce = false;                                        // no question comes first
};

namespace {

long long numberIn(const std::string& typed) {
    return std::llround(Value(typed).toDouble());
}

template <Currency currency>
std::optional<Values> money(const std::string& typed) {
    return Values{{"id", int(currency)}, {"n", numberIn(typed)}, {"t", 0}};
}

template <ITEM_TYPE kind, int count>
std::optional<Values> things(const std::string& typed) {
    return Values{{"id", numberIn(typed)}, {"n", count}, {"t", int(kind)}};
}

std::optional<Values> items(const std::string& typed) {
    const Value row = table("data_item_item").find(int(numberIn(typed)));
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
    return Values{{"param", Value::array({0, 0, 0})}};
}

}  // namespace

const CheatMenu::Wish CheatMenu::wishes[] = {
    {"@tianjiawupin", request::cheatThings, items},
    {"@tianjiajinbi", request::cheatThings, money<Currency::Gold>},
    {"@tianjiayinbi", request::cheatThings, money<Currency::Silver>},
    {"@tianjiawujiang", request::cheatThings, things<ITEM_TYPE::xiake, 3>},
    {"@tianjiazhuangbei", request::cheatThings, things<ITEM_TYPE::zhuangbei, 1>},
    {"@tianjiatili", request::cheatThings, money<Currency::Stamina>},
    {"@tianjiajingyuan", request::cheatThings, things<ITEM_TYPE::zhenqi, 1>},
    {"@xiakesp", request::cheatThings, things<ITEM_TYPE::canhun, 11>},
    {"@xiazhenyx", request::takeOff, slot},
    {"@tianjiawuxue", request::cheatThings, things<ITEM_TYPE::wuxue, 20>},
    {"@tianjiazhuangbeisp", request::cheatThings, things<ITEM_TYPE::zhuangbei_suipian, 1>},
    {"@tianjiasuoyouxiake", request::cheatAllHeroes, nothing, true},
    {"@chongzhitzcs", request::cheatTries, noTries, true},
    {"@tianjiajiangli", request::arenaReward, nothing, true},
    {"@tianjiaxingxing", request::cheatStars, nothing, true},
};

bool CheatMenu::wanted() {
    return isDesktop() && settings()["cheat"].toBool();
}

CheatMenu::CheatMenu() : Widget(stage().room()), Screen(static_cast<Widget&>(*this)) {
    load("home/cheats", *this, size());
    ui.show("cheatList", false);
    onTap("cheatBtn", [this] { ui.show("cheatList", !ui["cheatList"].visible()); });
    for (std::size_t i = 0; i < std::size(wishes); ++i) {
        const std::string name = fmt::format("cheat{}", i + 1);
        ui.text(name, tr(wishes[i].title));
        onTap(name, [this, &wish = wishes[i]] { wish.atOnce ? void(grant(wish, "")) : ask(wish); });
    }
}

// Several questions may stay open side by side.
void CheatMenu::ask(const Wish& wish) {
    Ui box;
    Node& asked = add(loadLayout("home/cheat_value", box), {.from = Point{0.5f, 0.5f}});
    box.text("titleLabel", tr(wish.title));
    auto& field = box.get<TextField>("valueField");
    onTap(box["valueBtn"], [this, &wish, &asked, &field] {
        if (grant(wish, field.text())) asked.remove();
    });
}

bool CheatMenu::grant(const Wish& wish, const std::string& value) {
    const std::optional<Values> values = wish.values(value);
    if (!values) return false;
    const auto keep = [kind = Value::object(*values)["t"].toInt(int(ITEM_TYPE::xiake))](const Value&) {
        bag().outdate();
        player().outdate(ITEM_TYPE(kind));
        heart().askForPlayer();
    };
    send(wish.request, *values, {.keep = keep});
    return true;
}
