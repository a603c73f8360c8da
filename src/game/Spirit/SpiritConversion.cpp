/*
 * Converts spirits in bulk by the chosen quality option and trades the stored experience for
 * pills. Both requests split their reply: one handler updates the shared spirit state and tells
 * the owner through changed_, the other redraws this popup and shows the outcome. If the outcome
 * is in doubt, renew fetches the state and finds the new spirits by comparison.
 */
#include "game/Spirit/SpiritConversion.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/Spirits.h"
#include "game/Spirit/SpiritsWon.h"
#include "net/requests/Pet.h"
#include "ui/CountBox.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

constexpr int noneChosen = 2300014, tens = 5;  // are gathered at once
constexpr long long eachPill = 1000;
// The size of this array also sets how many option buttons and flags are used. Options count from
// 1, so option 2 stands for kept[1], which is {5}.
const List<int> kept[] = {{4, 5}, {5}};  // the qualities

// Joins both lists of the reply into one, with the records under "need" before those under
// "consume".
List<Owned> wonIn(const Value& lists) {
    List<Owned> all;
    for (const char* list : {"need", "consume"})
        for (const Value& record : lists[list]) all.emplace_back(ITEM_TYPE::zhenqi, record);
    return all;
}

}  // namespace

SpiritConversion::SpiritConversion(Options options)
    : Popup({.layout = "spirit/conversion"}), changed_(std::move(options.changed)) {
    ui.each("chooseStarBtn_", 1, int(std::size(kept)),
            [this](Node& button, int option) { onTap(button, [this, option] { choose(option); }); });
    ui.text("costLabel", std::to_string(tens * priceOfTen()));
    onTap("start10Btn", [this] { gather(); });
    onTap("exptoItemBtn", [this] { buy(); });
    refresh();
}

void SpiritConversion::choose(int option) {
    option_ = option;
    refresh();
}

void SpiritConversion::refresh() {
    ui.each("selectedFlag_", 1, int(std::size(kept)),
            [this](Node& flag, int option) { ui.picture(flag.name(), option == option_ ? "radio/on" : "radio/off"); });
    const long long spare = spirits().spare();
    ui.share("expBar", float(spare) / float(eachPill));
    ui.text("curExpLabel", fmt::format("{}/{}", spare, eachPill));
    // The button needs the price of one pill, so buy() can offer a count of at least 1.
    ui.enable("exptoItemBtn", spare >= eachPill);
}

void SpiritConversion::gather() {
    if (!mayOpen(OPENCHECK_TYPE::Zhenqi_ZhuanHuan)) return;
    // Zero means that no option was tapped yet. Leaving here also keeps the index option_ - 1
    // below from becoming negative.
    if (option_ == 0) return toast(errorText(noneChosen));
    // This handler owns a copy of the callback and does not capture the popup, so it does not
    // depend on the popup's lifetime. The next one uses the popup's nodes and therefore captures
    // it.
    const auto keep = [changed = changed_](const Value& reply) {
        spirits().converted(reply);
        changed();
    };
    const auto then = [this](const Value& reply) {
        refresh();
        showWon(ui["wonNode"], wonIn(reply["1"]));
    };
    send(request::convertSpirits, {{"ids", kept[option_ - 1]}},
         {.keep = keep, .then = then, .doubtful = [this] { renew(); }});
}

void SpiritConversion::buy() {
    // With 2500 spare, the division gives at most 2 pills, and the note for 2 shows a cost of
    // 2000. The remaining 500 stay below the price of another.
    const long long spare = spirits().spare();
    open<CountBox>({.title = tr("@ExchangePills"),
                    .text = tr("@SpiritPillPrice", eachPill, spare),
                    .most = int(spare / eachPill),
                    .note = [](int count) { return Words(tr("@PillsCost", count * eachPill)); },
                    .done = [this](int count) { exchange(count); }});
}

void SpiritConversion::exchange(int pills) {
    const auto keep = [changed = changed_](const Value& reply) {
        spirits().exchanged(reply);
        changed();
    };
    const auto then = [this](const Value& reply) {
        refresh();
        // The number in the message is the count of entries in the reply, not the count asked for.
        // Without entries there is no message.
        if (const std::size_t count = reply["1"].size(); count > 0)
            toast(tr("@tipEXPtoIten1", count) + tr("@tipEXPtoIten2"));
    };
    send(request::buySpiritPills, {{"count", pills}}, {.keep = keep, .then = then, .doubtful = [this] { renew(); }});
}

// An answer may get lost after all was done. Then what was kept tells of it.
void SpiritConversion::renew() {
    // The ids held are captured before the fetch starts. Taken in the callback, they would already
    // include the new spirits, and the comparison would find none. changed_ is called here because
    // the handler that normally calls it belongs to a reply.
    spirits().renew(*this, [this, held = spiritsHeld()] {
        refresh();
        changed_();
        showWon(ui["wonNode"], spiritsSince(held));
    });
}
