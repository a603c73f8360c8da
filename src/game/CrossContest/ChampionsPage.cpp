#include "game/CrossContest/ChampionsPage.h"

#include "data/Texts.h"
#include "game/Core/LineUpCard.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/ToastBox.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

ChampionsPage::ChampionsPage(Size size, bool all) : Page(size, "kuafu/champions"), all_(all) {
    onTap("left_title_btn", [this] { turn(-1); });
    onTap("right_title_btn", [this] { turn(1); });
    onTap("Apply", [this] { toast(); });
    showEdition(0);
    renew();
}

void ChampionsPage::renew() {
    const auto then = [this](const Value& reply) {
        best_.clear();
        for (const Value& hero : reply["info"])
            if (const int rank = hero["rank"].toInt(); rank >= 1 && rank <= 3)
                best_[hero["phase"].toInt()][std::size_t(rank) - 1] = hero;
        mayToast_ = reply["tag"].toInt() != 1 && !toasted_;
        cups_ = reply["numer"].toInt();
        showEdition(best_.empty() ? 0 : best_.rbegin()->first);
    };
    fetch(*this, request::crossHistory, {}, then);
}

void ChampionsPage::showEdition(int edition) {
    edition_ = edition;
    const auto found = best_.find(edition);
    const bool known = found != best_.end();
    ui.text("kuafu_title", known ? CrossContest::titleOf(edition) : crossContest().title());
    ui.show("left_title_btn", known && all_ && found != best_.begin());
    ui.show("right_title_btn", known && all_ && std::next(found) != best_.end());
    ui.show("Apply", known);
    ui.enable("Apply", known && std::next(found) == best_.end());
    ui.each("info_node_top", 1, 3, [&](Node& place, int rank) {
        const Value hero = known ? found->second[std::size_t(rank) - 1] : Value();
        place.setVisible(!hero.isNull());
        if (hero.isNull()) return;
        Node& card = ui[fmt::format("hero_image_0{}", rank)];
        card.removeChildren();
        card.add(std::make_unique<LineUpCard>(LineUpCard::Look{.card = hero["resId"].toInt(),
                                                               .cls = hero["cls"].toInt(),
                                                               .stars = 0,
                                                               .costume = hero["fashionId"].toInt(),
                                                               .name = hero["name"].toString(),
                                                               .height = card.size().height}),
                 {.from = Point{0.5f, 0.5f}});
        const std::string guild = hero["faction"].toString();
        ui.text(fmt::format("android_serves_0{}", rank), hero["serverName"].toString());
        ui.text(fmt::format("guild_name_0{}", rank), guild.empty() ? "" : fmt::format("[{}]", guild));
    });
}

// Through those that are told of; there may be gaps among them.
void ChampionsPage::turn(int by) {
    const auto here = best_.find(edition_);
    if (here == best_.end()) return;
    if (by < 0 && here != best_.begin()) showEdition(std::prev(here)->first);
    if (by > 0 && std::next(here) != best_.end()) showEdition(std::next(here)->first);
}

void ChampionsPage::toast() {
    if (!mayToast_) return ::toast(tr("@kfs_jingjiucishu"));
    // Afterwards the servers tell what is left, and whether it has counted.
    open<ToastBox>({.cups = cups_, .toasted = [this] { toasted_ = true; }}).onClosed(guard([this] { renew(); }));
}
