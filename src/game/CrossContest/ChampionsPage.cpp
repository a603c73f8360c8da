/*
 * Shows the three best players of one edition of the contest and lets the player drink to the
 * latest champions. A reply is sorted into a map from edition to three places, and the page then
 * displays its highest edition. The arrows move through the neighbours in that map. Closing the
 * wine popup fetches everything again, which renews the number of cups and the right to drink.
 */
#include "game/CrossContest/ChampionsPage.h"

#include "data/Texts.h"
#include "game/Core/HeroCard.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/WinePopup.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

ChampionsPage::ChampionsPage(Size size, bool showsAllEditions)
    : Page(size, "kuafu/champions"), showsAllEditions_(showsAllEditions) {
    onTap("left_title_btn", [this] { showAdjacentLoadedEdition(-1); });
    onTap("right_title_btn", [this] { showAdjacentLoadedEdition(1); });
    onTap("Apply", [this] { openWinePopup(); });
    // Nothing is loaded yet, so this shows the title of the current contest and hides the arrows,
    // the wine button and the three places until a reply comes.
    showLoadedEdition(0);
    refetch();
}

void ChampionsPage::refetch() {
    const auto then = [this](const Json& reply) {
        championsByEdition_.clear();
        // Ranks 1 to 3 go to the places 0 to 2, and other ranks are skipped. A rank that the reply
        // lacks stays a null value, which hides its place later.
        for (const Json& hero : reply["info"])
            if (const int rank = hero["rank"].toInt(); rank >= 1 && rank <= 3)
                championsByEdition_[hero["phase"].toInt()][std::size_t(rank) - 1] = hero;
        // After an accepted drink on this page, a reply cannot allow another one, whatever its tag
        // says.
        canStillDrinkToday_ = reply["tag"].toInt() != 1 && !hasDrunkOnThisPage_;
        ownedWineCupCount_ = reply["numer"].toInt();
        // The map is ordered by edition, so its last key is the latest one. An empty reply falls
        // back to the view for an unknown edition.
        showLoadedEdition(championsByEdition_.empty() ? 0 : championsByEdition_.rbegin()->first);
    };
    fetchUntilSuccessful(*this, request::crossContestHistory, {}, then);
}

void ChampionsPage::showLoadedEdition(int edition) {
    shownEdition_ = edition;
    const auto found = championsByEdition_.find(edition);
    const bool isKnown = found != championsByEdition_.end();
    ui.setText("kuafu_title", isKnown ? CrossContest::titleOf(edition) : crossContest().title());
    ui.setVisible("left_title_btn", isKnown && showsAllEditions_ && found != championsByEdition_.begin());
    // `isKnown` must be tested first: `found` may be the end of the map, and nothing comes after
    // that.
    ui.setVisible("right_title_btn", isKnown && showsAllEditions_ && std::next(found) != championsByEdition_.end());
    ui.setVisible("Apply", isKnown);
    // Older editions show the wine button, but only the latest one enables it.
    ui.setEnabled("Apply", isKnown && std::next(found) == championsByEdition_.end());
    ui.forEach("info_node_top", 1, 3, [&](Node& infoNode, int rank) {
        const Json hero = isKnown ? found->second[std::size_t(rank) - 1] : Json();
        infoNode.setVisible(!hero.isNull());
        if (hero.isNull()) return;
        Node& card = ui[fmt::format("hero_image_0{}", rank)];
        // Changing the edition draws into the same holders, so the previous card has to go first.
        card.destroyChildren();
        card.addChild(std::make_unique<HeroCard>(HeroCard::Options{.heroId = hero["resId"].toInt(),
                                                                   .rank = hero["cls"].toInt(),
                                                                   .starCount = 0,
                                                                   .costumeId = hero["fashionId"].toInt(),
                                                                   .nameOverride = hero["name"].toString(),
                                                                   .height = card.size().height}),
                      {.parentAnchor = Point{0.5f, 0.5f}});
        const std::string guild = hero["faction"].toString();
        ui.setText(fmt::format("android_serves_0{}", rank), hero["serverName"].toString());
        ui.setText(fmt::format("guild_name_0{}", rank), guild.empty() ? "" : fmt::format("[{}]", guild));
    });
}

// The servers may not know all editions, so the numbers can have gaps.
void ChampionsPage::showAdjacentLoadedEdition(int direction) {
    const auto here = championsByEdition_.find(shownEdition_);
    // Before the first reply, the shown edition is not in the map and has no neighbours.
    if (here == championsByEdition_.end()) return;
    if (direction < 0 && here != championsByEdition_.begin()) showLoadedEdition(std::prev(here)->first);
    if (direction > 0 && std::next(here) != championsByEdition_.end()) showLoadedEdition(std::next(here)->first);
}

void ChampionsPage::openWinePopup() {
    // This is also the answer before the first reply, since `canStillDrinkToday_` starts as false.
    if (!canStillDrinkToday_) return ::showToast(tr("@kfs_jingjiucishu"));
    // The servers report the remaining cups, and whether this one was accepted.
    open<WinePopup>({.ownedCupCount = ownedWineCupCount_, .onDrunk = [this] { hasDrunkOnThisPage_ = true; }})
        .setCloseHandler(onlyWhileAlive([this] { refetch(); }));
}
