/*
 * Prepares the popup of newly drawn heroes so that a tap refetches outdated heroes before it opens
 * the details.
 */
#include "game/Shop/NewHeroes.h"

#include "game/Hero/HeroPopup.h"
#include "net/Refetch.h"

DrawResultPopup::Options newHeroesOptions(Widget& screen, List<DrawnItem> heroes) {
    // Holds a reference to screen, which must outlive these options.
    const auto showDetails = [&screen](const DrawnItem& hero) {
        refetchOutdatedItems(screen, {ItemKind::Hero}, [hero] {
            openPopup<HeroPopup>({hero.instanceId, {}, HeroDetailsOrigin::Recruiting});
        });
    };
    return {.items = std::move(heroes), .showItemInfoOverride = showDetails, .backgroundPicture = "shop/recruited"};
}
