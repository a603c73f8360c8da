/*
 * Shows one book in a popup and leads from there to feeding, refining, replacing or taking it off.
 * The constructor wires the buttons, hides those that do not apply and then fills in the texts.
 * The book is a constant copy, so nothing here refreshes it after a change; instead, the opener is
 * notified and the popup closes. Feeding and refining run in popups of their own, and this one
 * hides when they open.
 */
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
#include "ui/FeatureLock.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"

namespace {

constexpr float maxHeight = 960;

// Lists the properties from refining and those that come with certain levels.
ItemDescription growthDescription(const OwnedItem& book) {
    ItemDescription description;
    // The refinement count comes from the book's own record. A property that has not been raised
    // yet is still listed, with a plain 0.
    if (const auto refined = refinedProperties(book, book.record["propsN"].toInt()); !refined.empty()) {
        description.addSection("@Refinement");
        for (const RefinedProperty& property : refined)
            description.content.runs.push_back(
                propertyName(property.propertyId) +
                (property.refineCount > 0 ? signedPropertyValueText(property.propertyId, property.value()) : " 0") +
                "　");
        description.content.runs.push_back("\n");
    }
    if (RichString levelTexts = propertyUnlocksText(book); !levelTexts.runs.empty()) {
        description.addSection("@UnlockedByLevel");
        std::ranges::move(levelTexts.runs, std::back_inserter(description.content.runs));
    }
    return description;
}

}  // namespace

BookInfoPopup::BookInfoPopup(Options options)
    : Popup({.layout = "public/worn", .panelSize = popupSizeForHeight(maxHeight)}), options_(std::move(options)) {
    const OwnedItem& book = options_.book;
    ui.setText("titleLabel", tr("@KungfuInfo"));
    ui.setText("xiLianBtn", tr("@Refinement"));
    onTap("qiangHuBtn", [this] { switchToImprovement(openBookFeeding); });
    onTap("xiLianBtn", [this] { switchToImprovement(openBookRefining); });
    onTap("takeOffBtn", [this] { takeOffAndClose(); });
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    ui.setVisible("qiangHuBtn", !options_.isForeign && !isOnlyFood(book));
    // The grey button still works, so that a tap shows the reason.
    ui["qiangHuBtn"].setGreyscale(!canGainLevels(book));
    updateFeatureLock(ui["xiLianBtn"], Feature::BookRefining);
    // The count of 0 only serves to find out whether the book has refinable properties at all. How
    // far it is refined does not matter here.
    ui.setVisible("xiLianBtn", !options_.isForeign && !refinedProperties(book, 0).empty());
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
    // The text fills the space that the visible buttons leave.
    showBook();
}

void BookInfoPopup::showBook() {
    const OwnedItem& book = options_.book;
    ui.get<ItemCard>("card").showItem(book, gradeSuffix(book.completedRefiningCycles()));
    ui.setText("levelLabel", tr("@Level", book.level));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(bookPropertyTexts(book), "\n")));
    // For a foreign book, the label stays empty even if the book has a wearer.
    const bool isWorn = book.wearerCardId > 0 && !options_.isForeign;
    ui.setText("wearerLabel", isWorn ? tr("@EquipAt", Item::hero(book.wearerCardId).name()) : "");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float width = scroll.size().width;
    List<std::unique_ptr<Node>> parts;
    const auto addSection = [&](ItemDescription description) {
        // A description without text makes no node, so a book without refinements and level
        // bonuses leaves no gap at the top.
        if (!description.content.runs.empty()) parts.push_back(makeBodyText(std::move(description.content), width));
    };
    addSection(growthDescription(book));
    std::ranges::move(makeBookFateSections(book.id, width), std::back_inserter(parts));
    ItemDescription introduction;
    introduction.addSection("@Introduction", book.description());
    addSection(std::move(introduction));
    setContentKeepingOffset(scroll, std::move(parts));
}

void BookInfoPopup::takeOffAndClose() {
    const OwnedItem& book = options_.book;
    ownLineUp().takeOff(*this, ItemKind::Book, book.lineUpSlotNumber, book.wornOrFittingSlotNumber,
                        [this](bool isDone) {
                            // If the book was not taken off, the popup stays open and the opener
                            // is not notified.
                            if (!isDone) return;
                            notifyOpener(options_.onChanged);
                            close();
                        });
}

// Improving the book closes this popup, because its text is outdated then.
template <class F>
void BookInfoPopup::switchToImprovement(const F& openImprovementPopup) {
    // This runs when the improvement popup closes, even if nothing was improved there. It may
    // capture `this`, because this popup is passed as the owner and the close handler is bound to
    // the owner's lifetime.
    const auto onClosed = [this] {
        notifyOpener(options_.onChanged);
        close();
    };
    // The last argument runs only when the improvement popup is about to open. If the request is
    // refused, this popup stays visible and usable.
    openImprovementPopup(*this, options_.book, onClosed, [this] { runAction(*this, fadeOutAndHide()); });
}
