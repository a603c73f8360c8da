#include "game/Gift/GiftPage.h"

#include "data/Texts.h"

namespace {
constexpr double appearSeconds = 0.15;
}

GiftPage::GiftPage(Size size, const Servers& servers) : Page(size, "gift/page"), servers_(servers) {
    showHead("", "");
    gifts_.open(ui["listView"], {.take = [this](const Gift& gift, Claim how) { take(gift, std::move(how)); },
                                 .renew = [this] { renew(); }});
}

void GiftPage::renew() {
    fetch(*this, servers_.status, {}, [this](const Value& reply) { show(reply); });
}

void GiftPage::show(const Value& status) {
    gifts_.set(read(status));
    if (std::exchange(isShown_, true)) return;
    gifts_.begin(gifts_.firstWaiting());
    if (!entered()) return;
    ui["listView"].setOpacity(0);  // the page has stood without it until the servers answered
    run(ui["listView"], fadeTo(appearSeconds, 255));
}

void GiftPage::take(const Gift& gift, Claim how) {
    claim(*this, servers_.take, {{servers_.key, gift.id}}, std::move(how));
}

void GiftPage::showHead(const std::string& about, const std::string& dates, std::optional<Moment> end) {
    ui.text("infoLabel", about);
    ui.text("periodLabel", dates);
    ui.show("restRow", end.has_value());
    ui.show("headNode", !about.empty() || !dates.empty() || end);
    if (!end) return;
    if (end->over()) return ui.text("restLabel", tr("@ActivityOver"));
    countDown(ui["restLabel"], *end, [this] { renew(); }, {.style = TimeStyle::Signs});
}
