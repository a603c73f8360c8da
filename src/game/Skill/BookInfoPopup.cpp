#include "game/Skill/BookInfoPopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Player/OwnLineUp.h"
#include "game/Skill/BookGrowth.h"
#include "game/Skill/Books.h"
#include "ui/Animations.h"
#include "ui/BookFates.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/Sections.h"

namespace {

constexpr float highest = 960;

// Lists the properties from refining and those that come with certain levels.
ItemDescription growthOf(const OwnedItem& book) {
    ItemDescription lore;
    if (const auto refined = refinedProperties(book, book.record["propsN"].toInt()); !refined.empty()) {
        lore.addSection("@Refinement");
        for (const RefinedProperty& one : refined)
            lore.content.runs.push_back(propertyName(one.propertyId) +
                                        (one.refineCount > 0 ? propertyValueText(one.propertyId, one.value()) : " 0") +
                                        "　");
        lore.content.runs.push_back("\n");
    }
    if (RichString unlocked = levelPropertiesText(book); !unlocked.runs.empty()) {
        lore.addSection("@UnlockedByLevel");
        std::ranges::move(unlocked.runs, std::back_inserter(lore.content.runs));
    }
    return lore;
}

}  // namespace

BookInfoPopup::BookInfoPopup(Options options)
    : Popup({.layout = "public/worn", .panelSize = popupSizeForHeight(highest)}), options_(std::move(options)) {
    const OwnedItem& book = options_.book;
    ui.setText("titleLabel", tr("@KungfuInfo"));
    ui.setText("xiLianBtn", tr("@Refinement"));
    onTap("qiangHuBtn", [this] { openImprovement(openBookFeeding); });
    onTap("xiLianBtn", [this] { openImprovement(openBookRefining); });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    ui.setVisible("qiangHuBtn", !options_.isForeign && !isOnlyFood(book));
    // The grey button still works, so that a tap shows the reason.
    ui["qiangHuBtn"].setGreyscale(!canBeStrengthened(book));
    showFeatureLock(ui["xiLianBtn"], Feature::BookRefining);
    ui.setVisible("xiLianBtn", !options_.isForeign && !refinedProperties(book, 0).empty());
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
    // The text fills the space that the visible buttons leave.
    showBook();
}

void BookInfoPopup::showBook() {
    const OwnedItem& book = options_.book;
    ui.get<ItemCard>("card").showItem(book, gradeSuffix(book.refinementCount()));
    ui.setText("levelLabel", tr("@Level", book.level));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(propertiesOf(book), "\n")));
    const bool worn = book.wearerCardId > 0 && !options_.isForeign;
    ui.setText("wearerLabel", worn ? tr("@EquipAt", Item::hero(book.wearerCardId).name()) : "");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float room = scroll.size().width;
    List<std::unique_ptr<Node>> parts;
    const auto add = [&](ItemDescription lore) {
        if (!lore.content.runs.empty()) parts.push_back(makeTextSection(std::move(lore.content), room));
    };
    add(growthOf(book));
    std::ranges::move(makeBookFateRows(book.id, room), std::back_inserter(parts));
    ItemDescription introduction;
    introduction.addSection("@Introduction", book.description());
    add(std::move(introduction));
    setScrollContent(scroll, std::move(parts));
}

void BookInfoPopup::takeOff() {
    const OwnedItem& book = options_.book;
    ownLineUp().takeOff(*this, ItemKind::Book, book.lineUpSlot, book.equipmentSlot, [this](bool done) {
        if (!done) return;
        notifyOpener(options_.onChanged);
        close();
    });
}

// Improving the book closes this popup, because its text is outdated then.
template <class F>
void BookInfoPopup::openImprovement(const F& how) {
    const auto changed = [this] {
        notifyOpener(options_.onChanged);
        close();
    };
    how(*this, options_.book, changed, [this] { runAction(*this, fadeOutAndHide()); });
}
