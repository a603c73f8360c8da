/*
 * Collects what there is to say about an item and opens the popup that suits it. Both
 * `showItemInfo` functions lead to `openItemInfo`, which replaces a fragment by the item it makes,
 * has `itemInfoContent` describe that item and then picks the popup. A popup registered for the
 * kind comes first, then `PlainItemPopup` for kinds without a description of their own, and
 * otherwise `ItemInfoPopup`. An empty title in the content is the sign that the kind has no such
 * description.
 */
#include "ui/ItemInfo.h"

#include "data/BagItem.h"
#include "data/FighterDefinition.h"
#include "data/Manual.h"
#include "data/Pets.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "engine/ScrollView.h"
#include "ui/BookFates.h"
#include "ui/ChangeView.h"
#include "ui/ItemDescription.h"
#include "ui/Popup.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"
#include "ui/Sections.h"
#include "ui/Stars.h"
#include "ui/SuitView.h"

namespace {

constexpr float contentWidth = 556;
// Both `totalHeight` and the layout of the scroll view use this gap, so that the measured height
// matches what is shown.
constexpr float gap = 12;

// The content of the popup: properties beside the picture, and below them a text between sections with pictures.
struct ItemInfoContent : ItemDescription {
    // `openItemInfo` reads an empty `title` as "open the plain popup", so every kind that is
    // described here must set it.
    std::string title, propertiesText;
    // These nodes are owned here until `ItemInfoPopup` moves them into its scroll view.
    List<std::unique_ptr<Node>> sectionsAbove, sectionsBelow;

    // The line break goes before each line but the first, so the text never ends with an empty
    // line.
    void addPropertyLine(const std::string& text) { propertiesText += (propertiesText.empty() ? "" : "\n") + text; }
};

// Formats two lists of a table row, property IDs and their values.
std::string propertyListText(const Json& propertyIds, const Json& values, const char* separator = "，") {
    // The lists are parallel: the value at index i belongs to the property at index i.
    List<std::string> texts;
    for (int i = 0; i < int(propertyIds.listSize()); ++i)
        texts.push_back(propertyText(propertyIds[i].toInt(), values[i].toDouble()));
    return fmt::format("{}", fmt::join(texts, separator));
}

void describeHero(ItemInfoContent& content, const Item& hero) {
    // A negative rank is raised to 0, so that the card is always made for a valid lowest rank.
    const FighterDefinition card(hero.id, std::max(hero.rank, 0));
    constexpr const char* leadKeys[] = {"@Might", "@Wit", "@Command"};
    List<std::string> leadTexts;
    for (int i = 0; i < 3; ++i) leadTexts.push_back(fmt::format("{} {}", tr(leadKeys[i]), card["lead"][i].toInt()));
    // Shows the hero at level 1, with the player's level as the limit.
    content.addPropertyLine(tr("@Level", fmt::format("1/{}", player().level())));
    content.addPropertyLine(fmt::format("{}", fmt::join(leadTexts, "　")));
    // The four base values belong to consecutive property IDs that start with `lifePropertyId`, so
    // the order of "base" must match the order of those IDs.
    for (int i = 0; i < 4; ++i) content.addPropertyLine(propertyText(lifePropertyId + i, card["base"][i].toDouble()));
    if (const Json talents = card["talent"]; talents.listSize() > 0) {
        content.addSection("@Talents");
        for (const Json& talent : talents) content.addTalentWithMaxGradeText(talent);
    }
    content.addSection("@Skills");
    content.addSkill(card["skill"][0], ItemDescription::OrdinaryAttack);
    content.addSkill(card["angerSkill"][0], ItemDescription::RageAttack);
    if (const auto fates = card.possibleFateIds(); !fates.empty()) {
        content.addSection("@Fates");
        // The fates are only possible ones, so they are added as inactive and appear in grey.
        for (const int id : fates) content.addFate(id, false);
    }
}

void describeEquipment(ItemInfoContent& content, const Item& equipment) {
    const Json row = equipment.row();
    // The popup is not about a certain hero, so that no piece counts as worn.
    if (auto suit = makeSuitViewIfAny(equipment, {}, contentWidth)) content.sectionsAbove.push_back(std::move(suit));
    // Level 0 goes with the base values of the table row. For an owned item, `showItemInfo`
    // supplies a text that replaces both lines.
    content.addPropertyLine(tr("@Level", 0));
    content.addPropertyLine(propertyListText(row["arr_nature"], row["arr_value"], "\n"));
}

void describeCostume(ItemInfoContent& content, const Item& costume, int level) {
    const Json row = costume.row();
    content.addPropertyLine(tr("@Level", fmt::format("{}/{}", level, player().level())));
    content.addPropertyLine(propertyListText(row["arr_nature"], row["arr_value"], "\n"));
    content.addPropertyLine(fmt::format("{} {}", tr("@fashionJianghuStar"), row["star"].toInt()));
    // Passing false keeps locked abilities in normal colors, with only the note about the level in
    // grey.
    content.addCostumeAbilitySections(costume, level, false);
}

void describeBook(ItemInfoContent& content, const Json& row) {
    content.addPropertyLine(tr("@Level", 0));
    // A book without properties shows the experience that it gives instead.
    content.addPropertyLine(row["arr_nature"].listSize() > 0
                                ? propertyListText(row["arr_nature"], row["arr_value"], "\n")
                                : tr("@ExpAdd", row["exp"]));
    const Json refined = table("data_refine_refine").find(row["id"]);
    // Row 8 of this table sets the highest level to show; bonuses that need a higher one are left
    // out below.
    const int maxLevel = table("data_shangxiansheding_shangxiansheding").find(8)["level"].toInt();
    if (refined["arr_nature1"].listSize() > 0) content.addSection("@UnlockedByLevel");
    // Three parallel lists give the property, its value and the level that unlocks it.
    for (int i = 0; i < int(refined["arr_nature1"].listSize()); ++i)
        if (const int level = refined["arr_level"][i].toInt(); level <= maxLevel)
            content.addEntry(tr("@Level", level),
                             propertyText(refined["arr_nature1"][i].toInt(), refined["arr_value1"][i].toDouble()));
    content.sectionsBelow = makeBookFateSections(row["id"].toInt(), contentWidth);
}

void describeSpirit(ItemInfoContent& content, const Json& row) {
    // The column "pos" is the ID of the spirit's type, whose name becomes the first line.
    content.addPropertyLine(table("data_jingyuantype_jingyuantype").find(row["pos"])["name"].toString());
    content.addPropertyLine(tr("@Level", 0));
    // As with books, a spirit without properties shows experience instead, but here the number
    // comes from "price".
    content.addPropertyLine(row["arr_nature"].listSize() > 0
                                ? propertyListText(row["arr_nature"], row["arr_value"], "\n")
                                : tr("@zengjiajy") + "+" + row["price"].toString());
}

// Describes the manual as if all of it had been studied.
void describeManual(ItemInfoContent& content, const Json& row) {
    const int manualId = row["id"].toInt(), floorCount = row["height"].toInt();
    // Both pairs of the progress text get the same number twice, current and total, because
    // everything counts as studied.
    content.content.runs.push_back(tr("@ManualProgress", floorCount, floorCount, row["number"], row["number"]) + "\n");
    for (const auto& [property, sum] : fullManualProperties(manualId))
        content.addPropertyLine(propertyText(property, sum, {.fixedPercentDecimals = 0}));
    // The top floor gives the ability at its highest grade.
    const ManualAbility ability = manualAbilityAt(manualId, floorCount);
    content.addSection(ability.kind == ManualAbility::Talent ? "@Talents" : "@Skills");
    content.addEntry(fmt::format("{}({}/{})", ability.name, floorCount, ability.floorCount), ability.description);
}

// Fills the content by kind and then adds the sections that kinds have in common. `level` matters
// for costumes only, where it decides which abilities count as unlocked.
ItemInfoContent itemInfoContent(const Item& item, int level) {
    const Json row = item.row();
    ItemInfoContent content;
    switch (item.kind) {
        case ItemKind::Hero:
            content.title = tr("@HeroInfo");
            describeHero(content, item);
            break;
        case ItemKind::Equipment:
            content.title = tr("@EquitInfo");
            describeEquipment(content, item);
            break;
        case ItemKind::Costume:
            content.title = tr("@shizhuang") + tr("@xinxi");
            describeCostume(content, item, level);
            break;
        case ItemKind::Book:
            content.title = tr("@KungfuInfo");
            describeBook(content, row);
            break;
        case ItemKind::Spirit:
            content.title = tr("@zhenqixx");
            describeSpirit(content, row);
            break;
        case ItemKind::Pet:
            content.title = tr("@PetInfo");
            // Only pets that serve as food open this popup; all others have their own.
            content.addPropertyLine(tr("@ExpAdd", row["exp"]));
            break;
        case ItemKind::Manual:
            content.title = tr("@CheatsInfo");
            describeManual(content, row);
            break;
        // All other kinds open a `PlainItemPopup`.
        default:
            // The title stays empty, which is how `openItemInfo` recognises these kinds.
            break;
    }
    // This overload of `addSection` skips empty texts, so an item without a description or a
    // source gets no heading for it.
    content.addSection("@Introduction", item.description());
    if (item.kind == ItemKind::Hero) content.addSection("@AchieveAcess", row["dropway"].toString());
    if (item.kind == ItemKind::Manual) content.addSection("@AchieveAcess", row["dropText"].toString());
    return content;
}

// Counts one gap per section. The body text stands between the sections, so n sections and the
// text have exactly n gaps: sections of 100 and 150 need 274.
float totalHeight(const List<std::unique_ptr<Node>>& sections) {
    float height = 0;
    for (const auto& section : sections) height += section->size().height + gap;
    return height;
}

// Shows items that have properties, such as heroes and equipment.
struct ItemInfoPopup : Popup {
    // The panel is measured in the initialiser of the base class, while `content` is still
    // complete; the body moves the text and the sections out afterwards. With buttons, another
    // layout is used and 490 instead of 420 is added to the height of the sections.
    ItemInfoPopup(const Item& item, ItemInfoContent content, const std::string& progress,
                  const List<ItemInfoOptions::ActionButton>& actions)
        : Popup({.layout = actions.empty() ? "public/thing_info" : "public/thing_actions",
                 .panelSize = popupSizeForText(content.content, (actions.empty() ? 420 : 490) +
                                                                    totalHeight(content.sectionsAbove) +
                                                                    totalHeight(content.sectionsBelow))}) {
        // Without actions the loop does not run at all. With one action, the second button is
        // hidden before the loop ends; actions after the second are ignored.
        for (std::size_t i = 0; i < 2 && !actions.empty(); ++i) {
            const std::string buttonName = fmt::format("action{}", i + 1);
            ui.setVisible(buttonName, i < actions.size());
            if (i >= actions.size()) break;
            ui.setText(buttonName, actions[i].title);
            // The handler is copied, because the list of actions belongs to the options of
            // `openItemInfo` and is gone by the time of a tap.
            onTap(buttonName, [this, handler = actions[i].handler] {
                close();
                notifyOpener(handler);
            });
        }
        if (actions.empty()) nameForGuide("hecheng_congfirm_btn", "closeBtn");
        ui.setText("titleLabel", content.title);
        ui.setPicture("figureSprite", item.largePictureName());
        ui.setText("nameLabel", item.name(), item.color());
        ui.get<Stars>("stars").setCount(item.quality());
        ui.setText("progressLabel", progress);
        ui.setVisible("progressLabel", !progress.empty());
        ui.setText("valuesLabel", content.propertiesText);
        auto& scroll = ui.get<ScrollView>("scroll");
        // Builds the final order: pictures above, the text, pictures below. The nodes have a
        // single owner, so they must be moved and cannot be copied.
        List<std::unique_ptr<Node>> sections = std::move(content.sectionsAbove);
        sections.push_back(makeBodyText(std::move(content.content), scroll.size().width));
        std::ranges::move(content.sectionsBelow, std::back_inserter(sections));
        setContentKeepingOffset(scroll, std::move(sections), gap);
    }
};

// Shows props, materials and gifts with their contents.
struct PlainItemPopup : Popup {
    // The panel is taller, 370 instead of 250, if there are contents to show.
    PlainItemPopup(const Item& item, const List<ItemStack>& contents)
        : Popup({.layout = "public/item_info", .panelSize = {560, contents.empty() ? 250.f : 370.f}}) {
        if (item.kind == ItemKind::Gift) ui.setText("titleLabel", tr("@Gift"));
        ui.setIcon("iconSprite", item);
        ui.setText("nameLabel", item.name(), item.color());
        ui.setText("infoLabel", item.description());
        const bool isTreasureChoice = BagItem(item.id).useMode() == BagItem::ChooseTreasure;
        // The answer is the same for every reward, since it depends on how the item is used and
        // not on the single stack.
        ui.get<RewardsView>("contents").setRewards(contents, [isTreasureChoice](const ItemStack&) {
            return isTreasureChoice;
        });
    }
};

// This is kept as a service of the context, where `registerItemInfoPopup` writes the factories and
// `customPopup` reads them.
struct CustomPopups {
    std::map<ItemKind, ItemInfoPopupFactory> factories;
};

// Returns null both if no factory is registered for the kind and if the factory declines, so the
// caller falls back to the usual popups in either case.
std::unique_ptr<Popup> customPopup(const Item& item, const OwnedItem* ownedItem, const std::string& progress) {
    const auto& factories = context().service<CustomPopups>().factories;
    const auto factory = factories.find(item.kind);
    return factory == factories.end() ? nullptr : factory->second(item, ownedItem, progress);
}

void openItemInfo(const Item& item, const OwnedItem* ownedItem, ItemInfoOptions options) {
    const BagItem bagItem(item.id);
    // The `BagItem` is made from the ID alone, so its data counts only if its kind is also the
    // kind of the item. The same check guards the contents below.
    const bool isFragment = item.kind == bagItem.kind && bagItem.assembledItem().id > 0;
    const Item wholeItem = isFragment ? bagItem.assembledItem() : item;
    // Progress needs a fragment, a count that is not the -1 of the default options, and a known
    // number of fragments per item. With 3 owned and 20 needed, the text is filled with 3 and 20.
    const bool hasProgress = isFragment && options.ownedFragmentCountToShow >= 0 && bagItem.fragmentsPerAssembly() > 0;
    const std::string progress =
        hasProgress ? tr("@ProcessToFinish", options.ownedFragmentCountToShow, bagItem.fragmentsPerAssembly()) : "";
    // An item that is not owned is described at level 0.
    ItemInfoContent content = itemInfoContent(wholeItem, ownedItem ? ownedItem->level : 0);
    // Only the text beside the picture is replaced; the sections below it stay.
    if (!options.propertiesTextOverride.empty()) content.propertiesText = options.propertiesTextOverride;
    std::unique_ptr<Popup> popup;
    // A factory gets no buttons, so a caller that asks for some must get the usual popup or they
    // would be lost.
    if (options.actionButtons.empty()) popup = customPopup(wholeItem, ownedItem, progress);
    // This popup gets `item` and not `wholeItem`, so a fragment of something without its own
    // description is shown as the fragment itself.
    if (!popup && content.title.empty())
        popup = std::make_unique<PlainItemPopup>(
            item, item.kind == bagItem.kind ? bagItem.contentsOrChoices() : List<ItemStack>());
    // The content is moved only here, after its title has been checked.
    if (!popup) popup = std::make_unique<ItemInfoPopup>(wholeItem, std::move(content), progress, options.actionButtons);
    popup->setCloseHandler(std::move(options.onClosed));
    openPopup(std::move(popup));
}

}  // namespace

void showItemInfo(const Item& item, ItemInfoOptions options) {
    openItemInfo(item, nullptr, std::move(options));
}

void showItemInfo(const OwnedItem& item, ItemInfoOptions options) {
    // A text from the caller has priority. Pets that serve as food keep the line about experience
    // from `itemInfoContent`, and `isPetFood` is asked only about pets. A manual shows its floor,
    // or 1 if the record has none, where other items show their level.
    if (options.propertiesTextOverride.empty() && !(item.kind == ItemKind::Pet && isPetFood(item)))
        options.propertiesTextOverride = fmt::format(
            "{}\n{}",
            item.kind == ItemKind::Manual ? tr("@CheatsCeng", item.record["floor"].toInt(1)) : tr("@Level", item.level),
            fmt::join(item.propertyTexts(), "\n"));
    openItemInfo(item, &item, std::move(options));
}

void registerItemInfoPopup(ItemKind kind, ItemInfoPopupFactory makePopup) {
    // A second registration for the same kind replaces the first.
    context().service<CustomPopups>().factories[kind] = std::move(makePopup);
}
