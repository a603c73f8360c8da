#include "game/LineUp/Choose.h"

#include "data/Pets.h"
#include "data/Player.h"
#include "data/Rank.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Equip/Wardrobe.h"
#include "game/LineUp/ChooseScene.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/Supporters.h"
#include "net/requests/LineUp.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

using enum ITEM_TYPE;

struct Aim {
    ITEM_TYPE kind;
    int place, slot;
    Maybe<const LineUpHero> hero() const { return ownLineUp().at(place); }
    List<Worn> worn() const { return hero() ? hero()->worn(kind) : List<Worn>(); }
};

// A line-up has only one hero of each card, and none that stands behind it.
bool isTaken(const Owned& hero, int place) {
    for (const LineUpHero& fighter : ownLineUp().fighters())
        if (fighter.id == hero.id && fighter.place != place) return true;
    return supporters().of(hero.id);
}

bool hasSort(const Aim& aim, const Thing& spirit) {
    return std::ranges::any_of(aim.worn(), [&](const Worn& worn) {
        return worn.slot != aim.slot && sortOfSpirit(worn) == sortOfSpirit(spirit);
    });
}

bool fits(const Aim& aim, const Owned& thing) {
    const Maybe<const LineUpHero> hero = aim.hero();
    if (aim.kind == xiake)
        return thing.place == 0 && thing.record["supportPos"].toInt() == 0 && !isTaken(thing, aim.place);
    if (aim.kind == shizhuang) return thing.place == 0 && !isOver(thing);
    if (!hero || thing.place == aim.place) return false;
    if (aim.kind == zhuangbei || aim.kind == wuxue) return thing.slot == aim.slot;
    if (aim.kind == zhenqi) return thing.row()["arr_nature"].size() > 0;  // the others only feed them
    if (aim.kind == chongwu) return !onlyFeeds(thing);
    const bool has = std::ranges::any_of(aim.worn(), [&](const Worn& worn) { return worn.id == thing.id; });
    return thing.row()["type"].toInt() == manualTypeIn(aim.slot) && !has;
}

// An answer may get lost after all was done.
bool hasMoved(const Owned& thing) {
    const Maybe<const Owned> now = player().belongings(thing.kind)->find(thing.object);
    return now && now->place > 0 && now->place != thing.place;
}

void put(ChooseScene& scene, const Aim& aim, const Owned& thing, std::function<void(bool)> done) {
    const auto over = [&scene, thing, done](bool chosen) {
        if (!chosen && !hasMoved(thing)) return scene.refresh();
        scene.close();
        if (done) done(true);
    };
    if (aim.kind == shizhuang) return ownLineUp().changeCostume(scene, thing.object, over);
    List<Value::Entry> values{{"id", thing.object}};
    if (aim.place > 0) values.push_back({"pos", aim.place});
    const Request* request = &request::putOn;
    if (aim.kind == xiake)
        request = &request::placeHero;
    else if (aim.kind == chongwu)
        request = &request::putOnPet;
    else
        values.push_back({"subpos", aim.slot});
    if (aim.kind == zhenqi) request = &request::putOnSpirit;
    ownLineUp().change(scene, *request, std::move(values), over);
}

// What another hero wears is not taken from him without a question, but for pets, which go wherever they are called.
void choose(ChooseScene& scene, const Aim& aim, const Owned& thing, const std::function<void(bool)>& done) {
    if (aim.kind == zhenqi && hasSort(aim, thing)) return toast(tr("@ExistTypeMaki"));
    const bool asks =
        thing.wearer > 0 && (aim.kind == zhuangbei || aim.kind == wuxue || aim.kind == cheats || aim.kind == zhenqi);
    if (!asks) return put(scene, aim, thing, done);
    const std::string question = aim.kind == zhenqi ? "@ReplaceMaki" : "@IsReplace";
    openPopup<Ask>({.text = tr(question, Thing::hero(thing.wearer).name(), thing.name()),
                    .yes = scene.guard([&scene, aim, thing, done] { put(scene, aim, thing, done); })});
}

std::string titleFor(ITEM_TYPE kind) {
    constexpr std::pair<ITEM_TYPE, const char*> titles[] = {
        {xiake, "@SelectHero1"}, {zhuangbei, "@SelectEquip"}, {wuxue, "@SelectBook"},       {zhenqi, "@SelectSpirit"},
        {chongwu, "@SelectPet"}, {cheats, "@choseCheats"},    {shizhuang, "@SelectFashion"}};
    return tr(std::ranges::find(titles, kind, &std::pair<ITEM_TYPE, const char*>::first)->second);
}

std::string guideFor(ITEM_TYPE kind) {
    if (kind == xiake || kind == chongwu) return "zhenrong_btn_xuanzexiake_shangzhen";
    return kind == wuxue ? "zhuangbei_wuxue_btn" : kind == zhuangbei || kind == cheats ? "equip_list_equipon_btn" : "";
}

}  // namespace

List<Owned> choicesFor(ITEM_TYPE kind, int place, int slot) {
    List<Owned> all;
    for (const Owned& thing : player().belongings(kind)->all())
        if (fits({kind, place, slot}, thing)) all.push_back(thing);
    return ranked(std::move(all), kind == xiake ? Fates::LeaveOut : Fates::Count);
}

void chooseFor(const Node& over, ITEM_TYPE kind, int place, int slot, std::function<void(bool)> done) {
    const Aim aim{kind, place, slot};
    stage().push(over,
                 std::make_unique<ChooseScene>(ChooseScene::Options{
                     .kind = kind,
                     .title = titleFor(kind),
                     .button = tr(kind == xiake || kind == chongwu ? "@GoFight" : "@Equit1"),
                     .rows = [=] { return choicesFor(kind, place, slot); },
                     .choose = [aim, done](ChooseScene& scene, const Owned& thing) { choose(scene, aim, thing, done); },
                     .guide = guideFor(kind),
                     .closed =
                         [done] {
                             if (done) done(false);
                         }}));
}
