#include "game/Shop/NewHeroes.h"

#include "data/HeroCard.h"
#include "data/Tables.h"
#include "game/Hero/HeroBox.h"
#include "net/Renew.h"

Unveiling::Options newHeroes(Widget& screen, List<Brought> heroes) {
    const auto look = [&screen](const Brought& hero) {
        renew(screen, {ITEM_TYPE::xiake}, [hero] {
            openPopup<HeroBox>({hero.object, {}, HEROINFOLAYER_FROM::recruiting});
        });
    };
    const auto effect = [](const Brought& hero) {
        const Value skill = HeroCard(hero.id).ofClass("angerSkill");
        return table("data_battleskill_battleskill").find(skill)["beEffect"].toString();
    };
    return {.things = std::move(heroes), .look = look, .effect = effect, .background = "shop/recruited"};
}
