/*
 * Registers the collection screens and shows their sections as rows of icons. A screen's entry
 * requests the collection, loads the reply into the shared CollectionAlbum and then turns the
 * requested location into a valid section and part for the scene. From there control goes from
 * showSection to showPart to the list, which pulls its rows from iconLines. The shown section and
 * the last part of each section are the state that these steps share, so both have to be stored
 * before the list asks for rows. locationInScreen gives the same position back in the form that
 * the entry accepts.
 */
#include "game/Collection/CollectionScene.h"

#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "net/requests/Hero.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

namespace {

constexpr int iconsPerLine = 5;

// Heroes are titled by their range of stars, other sections by the item type of their first group.
// The range takes the best from the first group and the least from the last, so the groups have to
// be sorted downwards: first 5 and last 3 gives "3-5", 5 and 5 gives "5". A hero group needs at
// least one item, because its first item is read.
std::string titleOf(int section, int part) {
    const List<CollectionAlbum::QualityGroup>& groups = collectionAlbum().groups(section, part);
    if (groups.empty()) return {};
    if (section != CollectionAlbum::Heroes) return groups.front().itemTypeName;
    const auto star = [](const CollectionAlbum::QualityGroup& group) { return group.items.front().quality(); };
    const int best = star(groups.front()), least = star(groups.back());
    return tr("@StarsOf", best == least ? std::to_string(best) : fmt::format("{}-{}", least, best));
}

}  // namespace

// The base class is initialized before the members, so the parameter still holds its numbers when
// the layout is chosen and is moved only afterwards. The list must not be empty, and the index has
// to lie within it.
CollectionScene::CollectionScene(List<int> sectionNumbers, int firstSectionIndex, int partNumber)
    : BaseScene({.contentLayout = sectionNumbers.size() > 1 ? "collection/books" : "collection/book"}),
      sectionNumbers_(std::move(sectionNumbers)) {
    if (sectionNumbers_.size() > 1)
        setUpTabs(
            {"book1", "book2", "book3"}, [this](int sectionIndex) { showSection(sectionIndex); }, firstSectionIndex);
    // These totals cover whole sections. The divisor is at least 1, so an empty section gives an
    // empty bar instead of a division by zero; 3 of 12 fills a quarter.
    for (std::size_t i = 0; i < sectionNumbers_.size(); ++i) {
        const SoftCappedAmount progress = collectionAlbum().collectedOfTotal(sectionNumbers_[i]);
        const std::string index = std::to_string(i + 1);
        if (!ui.has("bookBar" + index)) continue;
        ui.setShare("bookBar" + index, float(progress.current) / float(std::max(progress.softMax, 1)));
        ui.setText("bookLabel" + index, fmt::format("{}/{}", progress.current, progress.softMax));
    }
    // This has to come before showSection, which keeps a part that is already stored and would
    // otherwise start with part 1.
    lastPartNumberBySection_[sectionNumbers_[std::size_t(firstSectionIndex)]] = partNumber;
    showSection(firstSectionIndex);
}

Json CollectionScene::locationInScreen() const {
    // The position in the list is sent rather than the section's own number. It counts from 1
    // here, and the entry's build function subtracts the 1 again.
    const auto sectionIndex = std::ranges::find(sectionNumbers_, shownSectionNumber_) - sectionNumbers_.begin();
    return Json::object({{"book", int(sectionIndex) + 1}, {"part", lastPartNumberBySection_.at(shownSectionNumber_)}});
}

void CollectionScene::showSection(int sectionIndex) {
    shownSectionNumber_ = sectionNumbers_[std::size_t(sectionIndex)];
    List<Button*> buttons;
    // All five buttons go into the list, even hidden ones, so that the button at index i stands
    // for part i + 1. A section with a single part shows no tabs.
    ui.forEach("tab", 1, 5, [&](Node& tab, int part) {
        tab.setVisible(part <= collectionAlbum().partCount(shownSectionNumber_) &&
                       collectionAlbum().partCount(shownSectionNumber_) > 1);
        static_cast<Button&>(tab).setTitle(titleOf(shownSectionNumber_, part));
        buttons.push_back(static_cast<Button*>(&tab));
    });
    // The first visit to a section stores part 1, and a later one finds the part that was open
    // last.
    const int part = lastPartNumberBySection_.try_emplace(shownSectionNumber_, 1).first->second;
    partTabs_.setButtons(
        buttons, [this](int tab) { return showPart(tab + 1), true; }, part - 1);
    showPart(part);
}

void CollectionScene::showPart(int partNumber) {
    // iconLines reads this entry with at(), which throws if it is missing, so it is stored before
    // the list is attached.
    lastPartNumberBySection_[shownSectionNumber_] = partNumber;
    const SoftCappedAmount progress = collectionAlbum().collectedOfTotal(shownSectionNumber_, partNumber);
    ui.setShare("partBar", float(progress.current) / float(std::max(progress.softMax, 1)));
    ui.setText("partLabel", tr("@ProcessToFinish", progress.current, progress.softMax));
    const auto fillRow = [](Ui& row, const IconLine& line) {
        const CollectionAlbum::QualityGroup& group = *line.group;
        row.setVisible("headRow", line.firstIndexInGroup == 0);
        row.get<Stars>("stars").setCount(group.stars);
        // The count compares with true, which equals 1, so the flags have to be exactly 0 or 1.
        row.setText("knownLabel", std::to_string(std::ranges::count(group.collectedFlags, true)));
        row.setText("allLabel", fmt::format("/{}", group.collectedFlags.size()));
        for (std::size_t i = 0; i < iconsPerLine; ++i) {
            const std::string icon = fmt::format("icon{}", i + 1);
            // With 7 items, the second line starts at index 5, shows items 5 and 6 and hides its
            // other three icons.
            const std::size_t index = line.firstIndexInGroup + i;
            row.setVisible(icon, index < group.items.size());
            if (index < group.items.size())
                row.setIcon(icon, group.items[index], {.isGrey = !group.collectedFlags[index], .showsName = true});
        }
    };
    RowList<IconLine>::Options rows{
        .records = [this] { return iconLines(); }, .layout = "collection/line", .fillRow = fillRow};
    // The handler takes i by value, as the loop is over when a tap comes. It does not check the
    // index but relies on fillRow hiding the icons past the end of the group.
    for (std::size_t i = 0; i < iconsPerLine; ++i)
        rows.onPartTap.emplace_back(fmt::format("icon{}", i + 1), [i](const IconLine& line) {
            showItemInfo(line.group->items[line.firstIndexInGroup + i]);
        });
    list_.attachTo(ui["listView"], std::move(rows));
    list_.scrollToRow(0, ScrollMotion::Instant);
}

// Cuts each group into lines of five, so that no line mixes two groups: 7 items give lines
// starting at 0 and 5. The lines point into the album instead of copying, so they are valid only
// while its groups stay in place.
List<CollectionScene::IconLine> CollectionScene::iconLines() const {
    List<IconLine> lines;
    for (const CollectionAlbum::QualityGroup& group :
         collectionAlbum().groups(shownSectionNumber_, lastPartNumberBySection_.at(shownSectionNumber_)))
        for (std::size_t firstIndexInGroup = 0; firstIndexInGroup < group.items.size();
             firstIndexInGroup += iconsPerLine)
            lines.push_back({&group, firstIndexInGroup});
    return lines;
}

void registerCollectionScreens(Navigator& navigator) {
    const auto screenFor = [](int flag, List<int> sectionNumbers) -> ScreenEntry {
        const auto fetch = [flag](const Json&) {
            const auto updateModels = [](const Json& reply) { collectionAlbum().load(reply); };
            return List<Request>{{request::collection, {{"flag", flag}}, {.updateModels = updateModels}}};
        };
        const auto build = [sectionNumbers](const Json& page, const List<Json>&) {
            // The argument may be a single number: that of a section or, if there is only one, that of a part.
            const bool hasSeveralSections = sectionNumbers.size() > 1;
            // On the screen with three sections, a plain 2 means book 2 and leaves the part at its
            // default of 1. On a screen with one section, it means part 2.
            const Json location =
                page.has("part") ? page : Json::object({{hasSeveralSections ? "book" : "part", page}});
            const int sectionIndex = std::clamp(location["book"].toInt(1), 1, int(sectionNumbers.size())) - 1;
            // The count comes from the album, so the reply has to be loaded by now. It is raised
            // to at least 1 because std::clamp needs an upper bound that is not below the lower
            // one.
            const int partCount = std::max(collectionAlbum().partCount(sectionNumbers[std::size_t(sectionIndex)]), 1);
            return std::make_unique<CollectionScene>(sectionNumbers, sectionIndex,
                                                     std::clamp(location["part"].toInt(1), 1, partCount));
        };
        return {.requests = fetch, .build = build};
    };
    navigator.add(ScreenId::CollectionScreen,
                  screenFor(7, {CollectionAlbum::Heroes, CollectionAlbum::Equipment, CollectionAlbum::MartialBooks}));
    ScreenEntry manuals = screenFor(16, {CollectionAlbum::Manuals}), pets = screenFor(8, {CollectionAlbum::Pets});
    manuals.opensAbove = pets.opensAbove = true;
    navigator.add(ScreenId::ManualCollectionScreen, std::move(manuals));
    navigator.add(ScreenId::PetCollectionScreen, std::move(pets));
}
