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
#include "game/LineUp/ItemChoiceScene.h"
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

constexpr auto slotsFeature = Feature::SupporterSlots;
constexpr int charmId = 61;
constexpr int firstShareProperty = 31, firstBonusProperty = 81;

// Returns the indexes of the properties that a slot passes on: life, attack, or both defences.
List<int> sharedPropertyIndexes(const SupportSlot& slot) {
    const int kind = std::clamp(int(slot.sharedProperty()), 1, 3);
    return slot.sharedProperty() == SharedProperty::Defence ? List<int>{2, 3} : List<int>{kind - 1};
}

constexpr const char* propertyNames[] = {"@life2", "@Attack2", "@ThingDefense2", "@LawDefense2"};
constexpr const char* kindTexts[] = {"@zhuzhen_xueliang", "@zhuzhen_gongji", "@zhuzhen_fangyu"};
constexpr const char *kindGlyphs[] = {"命", "攻", "防"}, *kindTints[] = {"jade", "lacquer", "indigo"};

double roundedToTenths(double share) {
    return std::round(share * 10) / 10;
}

std::string percentText(double share) {
    return fmt::format("{:.1f}", roundedToTenths(share));
}

std::string shareText(const SupportSlot& slot) {
    const List<int> properties = sharedPropertyIndexes(slot);
    if (properties.size() > 1)
        return tr("@zhuzhen_ProDefFrom", percentText(slot.sharePercent()), tr(propertyNames[properties[0]]),
                  tr(propertyNames[properties[1]]));
    return tr("@zhuzhen_ProFrom", percentText(slot.sharePercent()), tr(propertyNames[properties[0]]));
}

std::string gainText(const SupportSlot& slot) {
    const auto gainedValue = [&](int property) {
        return (long long)(slot.sharePercent() / 100 * slot.heroProperties[std::size_t(property)]);
    };
    const List<int> properties = sharedPropertyIndexes(slot);
    if (properties.size() > 1)
        return tr("@zhuzhen_ProDefAdd", tr(propertyNames[properties[0]]), gainedValue(properties[0]),
                  tr(propertyNames[properties[1]]), gainedValue(properties[1]));
    return tr("@zhuzhen_ProAdd", tr(propertyNames[properties[0]]), gainedValue(properties[0]));
}

// Lists a hero's joint attacks and their partners. The table has them in the form "1301:111,112": the attack, then the
// cards of the partners.
std::string jointAttacksText(const Item& hero) {
    List<std::string> lines;
    for (const Json& record : hero.row()["groupDes"]) {
        const std::string text = record.toString();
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
List<OwnedItem> supporterCandidates() {
    List<OwnedItem> heroes;
    std::ranges::copy_if(player().heroes().all(), std::back_inserter(heroes), [](const OwnedItem& hero) {
        const bool isFighting =
            std::ranges::any_of(ownLineUp().heroes(), [&](const LineUpHero& fighter) { return fighter.id == hero.id; });
        return hero.lineUpSlotNumber == 0 && !isFighting && !supportLineUp().slotOfHero(hero.id);
    });
    return sortedByPriority(std::move(heroes), FatePriority::Ignored);
}

void sendSupporter(ItemChoiceScene& scene, int slotNumber, const OwnedItem& hero) {
    // The hero may have become a supporter since the list was made.
    if (supportLineUp().slotOfHero(hero.id)) return showToast(tr("@zhuzhen_InBattle"));
    const auto updateModels = [](const Json& reply) {
        supportLineUp().loadHeroChange(reply);
        player().markItemsOutdated(ItemKind::Hero);
    };
    const auto then = [&scene](const Json&) { scene.closeWithoutCallback(); };
    // The server may have placed the hero although its reply was lost.
    const auto onFailure = [=, &scene](const RequestError&) {
        sendAll(scene, {supportLineUp().stateRequest()}, [=, &scene](const auto&) {
            supportLineUp().slot(slotNumber).heroInstanceId == hero.instanceId ? scene.closeWithoutCallback()
                                                                               : scene.refresh();
        });
    };
    send(scene, request::changeSupporter, {{"id", hero.instanceId}, {"pos", slotNumber}},
         {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}

}  // namespace

SupportSlotsScene::SupportSlotsScene(int slotNumber)
    : BaseScene({.contentLayout = "lineup/supporters"}), slotNumber_(slotNumber) {
    const Size availableSize = ui["stage"].size();
    ui.setPicture("backSprite", fmt::format("formation_bg.jpg?w={}&h={}", availableSize.width, availableSize.height));
    auto& figures = ui.get<PageView>("figures");
    for (int number = 1; number <= supportLineUp().slotCount(); ++number)
        onTap(fmt::format("place{}_head", number), [&figures, number] { figures.turnToPage(number - 1); },
              {.soundName = sfx::tab});
    figures.onPageChange([this](int page) {
        slotNumber_ = page + 1;
        showHeads();
        showSlotDetails();
    });
    onTap("actionBtn", [this] { chooseHeroOrConfirmOpening(); });
    onTap("strengthenBtn", [this] { openStrengthening(); });
    refresh();
}

void SupportSlotsScene::onEnterActiveScene() {
    refresh();
    refetch();
}

void SupportSlotsScene::refetch() {
    fetchUntilSuccessful(*this, request::supporters, {}, [this](const Json& reply) {
        supportLineUp().load(reply);
        refresh();
    });
}

void SupportSlotsScene::refresh() {
    showHeads();
    showFigures();
    showSlotDetails();
    const List<long long> totals = supportLineUp().totalProperties();
    for (std::size_t i = 0; i < std::size(propertyNames); ++i)
        ui.setText(fmt::format("total{}", i + 1), fmt::format("+{}", i < totals.size() ? totals[i] : 0));
}

void SupportSlotsScene::showHeads() {
    for (int number = 1; number <= supportLineUp().slotCount(); ++number) {
        const SupportSlot slot = supportLineUp().slot(number);
        const std::string head = fmt::format("place{}_", number);
        const int unlockLevel = unlockLevelIfSlotExists(slotsFeature, number - 1);
        const bool isLocked = !slot.isOpen && !supportLineUp().isOutdated();
        ui.setVisible(head + "iconSprite", slot.hasHero());
        ui.setVisible(head + "emptySprite", !slot.hasHero());
        ui.setVisible(head + "addSprite", !slot.hasHero() && !isLocked);
        ui.setVisible(head + "lockSprite", isLocked);
        const std::string conditionText =
            unlockLevel > player().level() ? tr("@LevelOpen", unlockLevel) : slot.openingPriceText();
        ui.setText(head + "openLabel", isLocked ? conditionText : "");
        ui.setVisible(head + "selectSprite", number == slotNumber_);
        if (slot.hasHero())
            ui.setIcon(head + "iconSprite", slot.hero, {.countTextOverride = gradeSuffix(slot.hero.rank)});
    }
}

void SupportSlotsScene::showFigures() {
    auto& figures = ui.get<PageView>("figures");
    List<std::string> pictures;
    for (int number = 1; number <= supportLineUp().slotCount(); ++number) {
        const SupportSlot slot = supportLineUp().slot(number);
        pictures.push_back(slot.hasHero() ? slot.hero.largePictureName() : "lineup/nobody");
    }
    if (const std::string pictureNames = fmt::format("{}", fmt::join(pictures, "\n"));
        std::exchange(shownPictureNames_, pictureNames) == pictureNames)
        return;
    const Size pageSize = figures.size();
    // On low screens the name overlaps the figure.
    const bool isLow = pageSize.height < 300;
    const float topSpace = isLow ? 50 : 84, bottomSpace = isLow ? 6 : 24;
    const float pictureHeight = pageSize.height - topSpace - bottomSpace;
    figures.content().destroyChildren();
    for (const std::string& picture : pictures) {
        Node& page = figures.addPage(std::make_unique<Node>(pageSize));
        auto& figure = page.makeChild<Picture>(picture);
        const Size pictureSize = figure.size();
        figure.setScale(std::min(pictureHeight / pictureSize.height, pageSize.width / pictureSize.width));
        figure.place(
            {.offset = Point{pageSize.width / 2, bottomSpace + pictureHeight / 2}, .anchor = Point{0.5f, 0.5f}});
        onTap(figure, [this] { handleFigureTap(); });
    }
    figures.turnToPage(slotNumber_ - 1, ScrollMotion::Instant);
}

void SupportSlotsScene::showSlotDetails() {
    const SupportSlot slot = supportLineUp().slot(slotNumber_);
    // Until the state is known, no slot may be called locked.
    const bool isKnown = !supportLineUp().isOutdated();
    const std::size_t kind = std::size_t(std::clamp(int(slot.sharedProperty()), 1, 3)) - 1;
    ui.setPicture("kindSprite", fmt::format("seal/red?w=64&h=66&tint={}&glyph={}", kindTints[kind], kindGlyphs[kind]));
    const std::string emptyText = slot.isOpen ? tr("@SupportEmpty") : isKnown ? tr("@SupportClosed") : "";
    ui.setText("nameLabel", slot.hasHero() ? slot.hero.name() : emptyText,
               slot.hasHero() ? slot.hero.color() : paletteColor("text"));
    ui.setText("levelLabel", slot.hasHero() ? levelText(slot.heroLevel) : "");
    ui.setText("placeLabel", slot.isOpen ? tr("@SupportLevel", slot.slotLevel) : "");
    ui.setText("shareLabel", slot.hasHero() ? shareText(slot) : tr(kindTexts[kind]));
    ui.setText("gainLabel", slot.hasHero() ? gainText(slot) : "");
    ui.get<RichText>("skillsLabel").setText(slot.hasHero() ? RichString(jointAttacksText(slot.hero)) : RichString());
    ui.setText("priceLabel", slot.isOpen || !isKnown ? "" : slot.openingPriceText());
    ui.setEnabled("actionBtn", isKnown);
    ui.setText("actionBtn", tr(!slot.isOpen ? "@zhuzhen_open" : slot.hasHero() ? "@genghuan" : "@GoFight"));
    ui.setVisible("strengthenBtn", slot.isOpen);
}

void SupportSlotsScene::chooseHeroOrConfirmOpening() {
    if (supportLineUp().isOutdated()) return;
    supportLineUp().slot(slotNumber_).isOpen ? openSupporterChoice() : confirmOpenSlot();
}

void SupportSlotsScene::handleFigureTap() {
    const SupportSlot slot = supportLineUp().slot(slotNumber_);
    if (!slot.hasHero() || !player().heroes().find(slot.heroInstanceId)) return chooseHeroOrConfirmOpening();
    open<HeroPopup>({.heroInstanceId = slot.heroInstanceId,
                     .onReplace = onlyWhileAlive([this] { openSupporterChoice(); }),
                     .openedFrom = HeroDetailsOrigin::Supporters})
        .setCloseHandler([this] { refetch(); });
}

// The slots can only be opened in their order.
void SupportSlotsScene::confirmOpenSlot() {
    const SupportSlot slot = supportLineUp().slot(slotNumber_);
    const int level = unlockLevelIfSlotExists(slotsFeature, slotNumber_ - 1);
    if (slotNumber_ > 1 && !supportLineUp().slot(slotNumber_ - 1).isOpen) return showToast(tr("@SupportBefore"));
    if (player().level() < level) return showToast(tr("@SupportTooYoung", level));
    const Json row = slot.row();
    const int price = row["expend"].toInt();
    const bool costsSilver = row["goldType"].toInt() == 1;
    const auto updateModels = [](const Json& reply) { supportLineUp().loadOpenedSlot(reply); };
    const auto then = [this](const Json&) {
        refresh();
        showToast(tr("@zhuzhen_open") + tr("@SuccessLabel"));
    };
    const auto openSlot = [=, this] {
        if (!checkAffordable({costsSilver ? Currency::Silver : Currency::Gold, price})) return;
        send(request::unlockSupportSlot, {{"pos", slotNumber_}},
             {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
    };
    open<QuestionPopup>(
        {.text = RichString{tr("@IsCost"),
                            {fmt::format(" {}{} ", price, tr(costsSilver ? "@SilverLabel" : "@Goldlabel")),
                             paletteColor("gold")},
                            tr("@zhuzhen_open") + tr("@zhuzhen_open_name")},
         .onConfirmed = openSlot});
}

void SupportSlotsScene::openSupporterChoice() {
    scenes().push(*this, std::make_unique<ItemChoiceScene>(ItemChoiceScene::Options{
                             .kind = ItemKind::Hero,
                             .title = tr("@SelectHero1"),
                             .rowButtonTitle = tr("@GoSupport"),
                             .items = supporterCandidates,
                             .onChoose = [slotNumber = slotNumber_](ItemChoiceScene& scene, const OwnedItem& hero) {
                                 sendSupporter(scene, slotNumber, hero);
                             }}));
}

void SupportSlotsScene::openStrengthening() {
    open<SupportSlotStrengtheningPopup>(slotNumber_).setCloseHandler([this] {
        refresh();
        refetch();
    });
}

SupportSlotStrengtheningPopup::SupportSlotStrengtheningPopup(int slotNumber)
    : Popup({.layout = "lineup/strengthen_place"}), slotNumber_(slotNumber) {
    onTap("confirmBtn", [this] { strengthenSlot(); });
    showNextLevel(Transition::Immediate);
}

void SupportSlotStrengtheningPopup::showNextLevel(Transition transition) {
    const SupportSlot slot = supportLineUp().slot(slotNumber_);
    const Json nextLevelRow = supportSlotLevelRow(slot.slotLevel + 1);
    const int nextLevel = nextLevelRow.isNull() ? slot.slotLevel : slot.slotLevel + 1;
    List<PropertyChange> changes{{double(slot.slotLevel), double(nextLevel), 0, tr("@LevelInfo")}};
    for (const int property : sharedPropertyIndexes(slot))
        changes.push_back({roundedToTenths(slot.sharePercent()) * 100,
                           roundedToTenths(slot.sharePercent(nextLevel)) * 100, firstShareProperty + property});
    auto& view = ui.get<ChangeView>("changes");
    if (transition == Transition::Animated)
        view.animateToNextPreview(std::move(changes));
    else
        view.showPreview(std::move(changes));

    ui.setVisible("costs", !nextLevelRow.isNull());
    ui.setVisible("fullLabel", nextLevelRow.isNull());
    ui.get<CostView>("costs").setCosts(
        {{Item::fromItemTable(ItemCost::silverId), nextLevelRow["expend"].toLong()},
         {Item::fromItemTable(charmId), nextLevelRow["itemNum"].toLong(), supportLineUp().charmCount()}});

    // The bonuses that the slot has reached are highlighted.
    const Json row = slot.row(), levels = row["unlockLevel"];
    RichString text;
    for (int i = 0; i < int(levels.listSize()); ++i) {
        const int property = std::clamp(row["unlockproperty"][i].toInt() - firstBonusProperty, 0, 3);
        const std::string bonus = tr("@zhuzhen_wei_des2", tr(propertyNames[property]), row["value"][i]);
        if (i > 0 && levels[i].toInt() == levels[i - 1].toInt()) {
            text.runs.back().text += "　" + bonus;
            continue;
        }
        const std::string levelPrefix = (i ? "\n" : "") + tr("@zhuzhen_wei_des", levels[i]);
        text.runs.push_back(
            {levelPrefix + "　" + bonus, paletteColor(levels[i].toInt() <= slot.slotLevel ? "good" : "note")});
    }
    ui.get<RichText>("bonusLabel").setText(std::move(text));
}

void SupportSlotStrengtheningPopup::strengthenSlot() {
    const SupportSlot slot = supportLineUp().slot(slotNumber_);
    const Json nextLevelRow = supportSlotLevelRow(slot.slotLevel + 1);
    const List<Condition> conditions{
        {!nextLevelRow.isNull(), tr("@zhuzhen_full_level")},
        Price{Currency::Silver, nextLevelRow["expend"].toLong()},
        {supportLineUp().charmCount() >= nextLevelRow["itemNum"].toInt(), tr("@zhuzhen_use_empty")}};
    const auto updateModels = [](const Json& reply) {
        supportLineUp().loadSlotLevelUp(reply);
        player().markItemsOutdated(ItemKind::Prop);
        player().markLineUpAndStatsOutdated();
    };
    const auto then = [this](const Json&) {
        showNextLevel(Transition::Animated);
        playBlockingCelebration(*this, ui["changes"], "zhuangbeiqianghua", "u_xiakeqianghua");
        showToast(tr("@Intensify") + tr("@SuccessLabel"));
    };
    const auto onFailure = [this](const RequestError&) {
        sendAll(*this, {supportLineUp().stateRequest()}, [this](const auto&) { showNextLevel(Transition::Immediate); });
    };
    confirmLargeCostAndSend(*this, conditions, request::strengthenSupportSlot, {{"pos", slotNumber_}},
                            {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}
