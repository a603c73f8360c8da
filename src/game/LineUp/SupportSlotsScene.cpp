#include "game/LineUp/SupportSlotsScene.h"

#include <sstream>

#include "data/ItemOrder.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Hero/HeroPopup.h"
#include "game/LineUp/ChooseScene.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "net/requests/LineUp.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/ItemIcon.h"
#include "ui/QuestionPopup.h"
#include "ui/RichText.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr auto rule = Feature::SupporterSlots;
constexpr int charm = 61;
constexpr int shares = 31, bonuses = 81;

// Returns the indexes of the properties that a slot passes on: life, attack, or both defences.
List<int> given(const SupportSlot& place) {
    const int kind = std::clamp(int(place.propertyKind()), 1, 3);
    return place.propertyKind() == SupportBonus::Defence ? List<int>{2, 3} : List<int>{kind - 1};
}

constexpr const char* names[] = {"@life2", "@Attack2", "@ThingDefense2", "@LawDefense2"};
constexpr const char* kinds[] = {"@zhuzhen_xueliang", "@zhuzhen_gongji", "@zhuzhen_fangyu"};
constexpr const char *seals[] = {"命", "攻", "防"}, *tints[] = {"jade", "lacquer", "indigo"};

double shown(double share) {
    return std::round(share * 10) / 10;
}

std::string percent(double share) {
    return fmt::format("{:.1f}", shown(share));
}

std::string shareOf(const SupportSlot& place) {
    const List<int> all = given(place);
    if (all.size() > 1)
        return tr("@zhuzhen_ProDefFrom", percent(place.sharePercent()), tr(names[all[0]]), tr(names[all[1]]));
    return tr("@zhuzhen_ProFrom", percent(place.sharePercent()), tr(names[all[0]]));
}

std::string gainOf(const SupportSlot& place) {
    const auto gain = [&](int property) {
        return (long long)(place.sharePercent() / 100 * place.heroProperties[std::size_t(property)]);
    };
    const List<int> all = given(place);
    if (all.size() > 1)
        return tr("@zhuzhen_ProDefAdd", tr(names[all[0]]), gain(all[0]), tr(names[all[1]]), gain(all[1]));
    return tr("@zhuzhen_ProAdd", tr(names[all[0]]), gain(all[0]));
}

// Lists a hero's joint attacks and their partners. The table has them in the form "1301:111,112": the attack, then the
// cards of the partners.
std::string commonAttacks(const Item& hero) {
    List<std::string> lines;
    for (const Json& told : hero.row()["groupDes"]) {
        const std::string text = told.toString();
        const std::size_t colon = text.find(':');
        if (colon == text.npos || text.find(':', colon + 1) != text.npos) continue;
        std::string line = table("data_battleskill_battleskill").find(Json(text.substr(0, colon)))["name"].toString();
        line += "：";
        std::istringstream partners(text.substr(colon + 1));
        for (std::string partner; std::getline(partners, partner, ',');)
            line += Item::hero(Json(partner).toInt()).name() + " ";
        lines.push_back(line);
    }
    return lines.empty() ? tr("@NoCommonAttack") : fmt::format("{}", fmt::join(lines, "\n"));
}

// Heroes who fight cannot support, and each card can support only once.
List<OwnedItem> candidates() {
    List<OwnedItem> all;
    std::ranges::copy_if(player().heroes().all(), std::back_inserter(all), [](const OwnedItem& hero) {
        const bool fights =
            std::ranges::any_of(ownLineUp().heroes(), [&](const LineUpHero& fighter) { return fighter.id == hero.id; });
        return hero.lineUpSlot == 0 && !fights && !supportLineUp().slotOfHero(hero.id);
    });
    return sortedBestFirst(std::move(all), FateWeight::Ignored);
}

void put(ChooseScene& scene, int place, const OwnedItem& hero) {
    // The hero may have become a supporter since the list was made.
    if (supportLineUp().slotOfHero(hero.id)) return showToast(tr("@zhuzhen_InBattle"));
    const auto keep = [](const Json& reply) {
        supportLineUp().loadHeroChange(reply);
        player().markOutdated(ItemKind::Hero);
    };
    const auto then = [&scene](const Json&) { scene.close(); };
    // The server may have placed the hero although its reply was lost.
    const auto failed = [=, &scene](const RequestError&) {
        sendAll(scene, {supportLineUp().stateRequest()}, [=, &scene](const auto&) {
            supportLineUp().slot(place).heroInstanceId == hero.instanceId ? scene.close() : scene.refresh();
        });
    };
    send(scene, request::changeSupporter, {{"id", hero.instanceId}, {"pos", place}},
         {.updateModels = keep, .then = then, .onFailure = failed});
}

}  // namespace

SupportSlotsScene::SupportSlotsScene(int place)
    : BaseScene({.contentLayout = "lineup/supporters"}), slotNumber_(place) {
    const Size room = ui["stage"].size();
    ui.setPicture("backSprite", fmt::format("formation_bg.jpg?w={}&h={}", room.width, room.height));
    auto& figures = ui.get<PageView>("figures");
    for (int number = 1; number <= supportLineUp().slotCount(); ++number)
        onTap(fmt::format("place{}_head", number), [&figures, number] { figures.turnToPage(number - 1); },
              {.soundName = sfx::tab});
    figures.onPageChange([this](int page) {
        slotNumber_ = page + 1;
        showHeads();
        showSlot();
    });
    onTap("actionBtn", [this] { runSlotAction(); });
    onTap("strengthenBtn", [this] { openStrengthening(); });
    refresh();
}

void SupportSlotsScene::onEnter() {
    refresh();
    refetch();
}

void SupportSlotsScene::refetch() {
    fetchWithRetries(*this, request::supporters, {}, [this](const Json& reply) {
        supportLineUp().load(reply);
        refresh();
    });
}

void SupportSlotsScene::refresh() {
    showHeads();
    showFigures();
    showSlot();
    const List<long long> totals = supportLineUp().totalProperties();
    for (std::size_t i = 0; i < std::size(names); ++i)
        ui.setText(fmt::format("total{}", i + 1), fmt::format("+{}", i < totals.size() ? totals[i] : 0));
}

void SupportSlotsScene::showHeads() {
    for (int number = 1; number <= supportLineUp().slotCount(); ++number) {
        const SupportSlot place = supportLineUp().slot(number);
        const std::string head = fmt::format("place{}_", number);
        const int opensAt = slotUnlockLevel(rule, number - 1);
        const bool locked = !place.isOpen && !supportLineUp().isOutdated();
        ui.setVisible(head + "iconSprite", place.isTaken());
        ui.setVisible(head + "emptySprite", !place.isTaken());
        ui.setVisible(head + "addSprite", !place.isTaken() && !locked);
        ui.setVisible(head + "lockSprite", locked);
        const std::string needed = opensAt > player().level() ? tr("@LevelOpen", opensAt) : place.openingPriceText();
        ui.setText(head + "openLabel", locked ? needed : "");
        ui.setVisible(head + "selectSprite", number == slotNumber_);
        if (place.isTaken()) ui.setIcon(head + "iconSprite", place.hero, {.cornerText = gradeSuffix(place.hero.rank)});
    }
}

void SupportSlotsScene::showFigures() {
    auto& figures = ui.get<PageView>("figures");
    List<std::string> pictures;
    for (int number = 1; number <= supportLineUp().slotCount(); ++number) {
        const SupportSlot place = supportLineUp().slot(number);
        pictures.push_back(place.isTaken() ? place.hero.largePictureName() : "lineup/nobody");
    }
    if (const std::string now = fmt::format("{}", fmt::join(pictures, "\n")); std::exchange(shownFigures_, now) == now)
        return;
    const Size room = figures.size();
    // On low screens the name overlaps the figure.
    const bool low = room.height < 300;
    const float top = low ? 50 : 84, under = low ? 6 : 24;
    const float high = room.height - top - under;
    figures.content().destroyChildren();
    for (const std::string& picture : pictures) {
        Node& page = figures.addPage(std::make_unique<Node>(room));
        auto& figure = page.makeChild<Picture>(picture);
        const Size drawn = figure.size();
        figure.setScale(std::min(high / drawn.height, room.width / drawn.width));
        figure.place({.offset = Point{room.width / 2, under + high / 2}, .anchor = Point{0.5f, 0.5f}});
        onTap(figure, [this] { tapFigure(); });
    }
    figures.turnToPage(slotNumber_ - 1, false);
}

void SupportSlotsScene::showSlot() {
    const SupportSlot place = supportLineUp().slot(slotNumber_);
    // Until the state is known, no slot may be called locked.
    const bool known = !supportLineUp().isOutdated();
    const std::size_t kind = std::size_t(std::clamp(int(place.propertyKind()), 1, 3)) - 1;
    ui.setPicture("kindSprite", fmt::format("seal/red?w=64&h=66&tint={}&glyph={}", tints[kind], seals[kind]));
    const std::string nobody = place.isOpen ? tr("@SupportEmpty") : known ? tr("@SupportClosed") : "";
    ui.setText("nameLabel", place.isTaken() ? place.hero.name() : nobody,
               place.isTaken() ? place.hero.color() : paletteColor("text"));
    ui.setText("levelLabel", place.isTaken() ? levelText(place.heroLevel) : "");
    ui.setText("placeLabel", place.isOpen ? tr("@SupportLevel", place.slotLevel) : "");
    ui.setText("shareLabel", place.isTaken() ? shareOf(place) : tr(kinds[kind]));
    ui.setText("gainLabel", place.isTaken() ? gainOf(place) : "");
    ui.get<RichText>("skillsLabel").setText(place.isTaken() ? RichString(commonAttacks(place.hero)) : RichString());
    ui.setText("priceLabel", place.isOpen || !known ? "" : place.openingPriceText());
    ui.setEnabled("actionBtn", known);
    ui.setText("actionBtn", tr(!place.isOpen ? "@zhuzhen_open" : place.isTaken() ? "@genghuan" : "@GoFight"));
    ui.setVisible("strengthenBtn", place.isOpen);
}

void SupportSlotsScene::runSlotAction() {
    if (supportLineUp().isOutdated()) return;
    supportLineUp().slot(slotNumber_).isOpen ? openHeroChoice() : confirmOpenSlot();
}

void SupportSlotsScene::tapFigure() {
    const SupportSlot place = supportLineUp().slot(slotNumber_);
    if (!place.isTaken() || !player().heroes().find(place.heroInstanceId)) return runSlotAction();
    open<HeroPopup>({.hero = place.heroInstanceId,
                     .onReplace = onlyWhileAlive([this] { openHeroChoice(); }),
                     .openedFrom = HeroDetailsOrigin::Supporters})
        .onClosed([this] { refetch(); });
}

// The slots can only be opened in their order.
void SupportSlotsScene::confirmOpenSlot() {
    const SupportSlot place = supportLineUp().slot(slotNumber_);
    const int level = slotUnlockLevel(rule, slotNumber_ - 1);
    if (slotNumber_ > 1 && !supportLineUp().slot(slotNumber_ - 1).isOpen) return showToast(tr("@SupportBefore"));
    if (player().level() < level) return showToast(tr("@SupportTooYoung", level));
    const Json row = place.row();
    const int price = row["expend"].toInt();
    const bool silver = row["goldType"].toInt() == 1;
    const auto keep = [](const Json& reply) { supportLineUp().loadOpened(reply); };
    const auto then = [this](const Json&) {
        refresh();
        showToast(tr("@zhuzhen_open") + tr("@SuccessLabel"));
    };
    const auto buy = [=, this] {
        if (!checkAffordable({silver ? Currency::Silver : Currency::Gold, price})) return;
        send(request::unlockSupportSlot, {{"pos", slotNumber_}},
             {.updateModels = keep, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
    };
    open<QuestionPopup>({.text = RichString{tr("@IsCost"),
                                            {fmt::format(" {}{} ", price, tr(silver ? "@SilverLabel" : "@Goldlabel")),
                                             paletteColor("gold")},
                                            tr("@zhuzhen_open") + tr("@zhuzhen_open_name")},
                         .onConfirmed = buy});
}

void SupportSlotsScene::openHeroChoice() {
    scenes().push(*this, std::make_unique<ChooseScene>(ChooseScene::Options{
                             .kind = ItemKind::Hero,
                             .title = tr("@SelectHero1"),
                             .buttonTitle = tr("@GoSupport"),
                             .items = candidates,
                             .onChoose = [place = slotNumber_](ChooseScene& scene, const OwnedItem& hero) {
                                 put(scene, place, hero);
                             }}));
}

void SupportSlotsScene::openStrengthening() {
    open<SupportSlotPopup>({.slotNumber = slotNumber_}).onClosed([this] {
        refresh();
        refetch();
    });
}

SupportSlotPopup::SupportSlotPopup(Options options)
    : Popup({.layout = "lineup/strengthen_place"}), slotNumber_(options.slotNumber) {
    onTap("confirmBtn", [this] { strengthenSlot(); });
    showLevel(false);
}

void SupportSlotPopup::showLevel(bool hasGrown) {
    const SupportSlot place = supportLineUp().slot(slotNumber_);
    const Json step = supportLevelRow(place.slotLevel + 1);
    const int next = step.isNull() ? place.slotLevel : place.slotLevel + 1;
    List<PropertyChange> changes{{double(place.slotLevel), double(next), 0, tr("@LevelInfo")}};
    for (const int property : given(place))
        changes.push_back(
            {shown(place.sharePercent()) * 100, shown(place.sharePercent(next)) * 100, shares + property});
    auto& view = ui.get<ChangeView>("changes");
    hasGrown ? view.animateGrowth(std::move(changes)) : view.showPreview(std::move(changes));

    ui.setVisible("costs", !step.isNull());
    ui.setVisible("fullLabel", step.isNull());
    ui.get<CostView>("costs").setCosts({{Item::byId(ItemCost::silverId), step["expend"].toLong()},
                                        {Item::byId(charm), step["itemNum"].toLong(), supportLineUp().charmCount()}});

    // The bonuses that the slot has reached are highlighted.
    const Json row = place.row(), levels = row["unlockLevel"];
    RichString words;
    for (int i = 0; i < int(levels.size()); ++i) {
        const int property = std::clamp(row["unlockproperty"][i].toInt() - bonuses, 0, 3);
        const std::string bonus = tr("@zhuzhen_wei_des2", tr(names[property]), row["value"][i]);
        if (i > 0 && levels[i].toInt() == levels[i - 1].toInt()) {
            words.runs.back().text += "　" + bonus;
            continue;
        }
        const std::string start = (i ? "\n" : "") + tr("@zhuzhen_wei_des", levels[i]);
        words.runs.push_back(
            {start + "　" + bonus, paletteColor(levels[i].toInt() <= place.slotLevel ? "good" : "note")});
    }
    ui.get<RichText>("bonusLabel").setText(std::move(words));
}

void SupportSlotPopup::strengthenSlot() {
    const SupportSlot place = supportLineUp().slot(slotNumber_);
    const Json step = supportLevelRow(place.slotLevel + 1);
    const List<Gate> gates{{!step.isNull(), tr("@zhuzhen_full_level")},
                           Price{Currency::Silver, step["expend"].toLong()},
                           {supportLineUp().charmCount() >= step["itemNum"].toInt(), tr("@zhuzhen_use_empty")}};
    const auto keep = [](const Json& reply) {
        supportLineUp().loadLevelUp(reply);
        player().markOutdated(ItemKind::Prop);
        player().markStrengthOutdated();
    };
    const auto then = [this](const Json&) {
        showLevel(true);
        playCelebration(*this, ui["changes"], "zhuangbeiqianghua", "u_xiakeqianghua");
        showToast(tr("@Intensify") + tr("@SuccessLabel"));
    };
    const auto failed = [this](const RequestError&) {
        sendAll(*this, {supportLineUp().stateRequest()}, [this](const auto&) { showLevel(false); });
    };
    takeGrowthStep(*this, gates, request::strengthenSupportSlot, {{"pos", slotNumber_}},
                   {.updateModels = keep, .then = then, .onFailure = failed});
}
