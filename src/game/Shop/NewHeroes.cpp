#include "game/Shop/NewHeroes.h"

#include "game/Hero/HeroBox.h"
#include "net/Renew.h"

Unveiling::Options newHeroes(Widget& screen, List<Brought> heroes) {
    const auto look = [&screen](const Brought& hero) {
        renew(screen, {ITEM_TYPE::xiake}, [hero] {
            openPopup<HeroBox>({hero.object, {}, HEROINFOLAYER_FROM::recruiting});
        });
    };
    return {.things = std::move(heroes), .look = look, .background = "shop/recruited"};
}
