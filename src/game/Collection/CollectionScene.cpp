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

std::string titleOf(int book, int part) {
    const List<Collection::QualityGroup>& groups = collection().groups(book, part);
    if (groups.empty()) return {};
    if (book != Collection::Heroes) return groups.front().name;
    const auto star = [](const Collection::QualityGroup& group) { return group.items.front().quality(); };
    const int best = star(groups.front()), least = star(groups.back());
    return tr("@StarsOf", best == least ? std::to_string(best) : fmt::format("{}-{}", least, best));
}

}  // namespace

CollectionScene::CollectionScene(List<int> books, int firstBookIndex, int part)
    : BaseScene({.contentLayout = books.size() > 1 ? "collection/books" : "collection/book"}),
      bookNumbers_(std::move(books)) {
    if (bookNumbers_.size() > 1)
        setUpTabs(
            {"book1", "book2", "book3"}, [this](int bookIndex) { openBook(bookIndex); }, firstBookIndex);
    for (std::size_t i = 0; i < bookNumbers_.size(); ++i) {
        const CappedAmount progress = collection().collectedOfTotal(bookNumbers_[i]);
        const std::string index = std::to_string(i + 1);
        if (!ui.has("bookBar" + index)) continue;
        ui.setShare("bookBar" + index, float(progress.current) / float(std::max(progress.softMax, 1)));
        ui.setText("bookLabel" + index, fmt::format("{}/{}", progress.current, progress.softMax));
    }
    lastPartNumberByBook_[bookNumbers_[std::size_t(firstBookIndex)]] = part;
    openBook(firstBookIndex);
}

Json CollectionScene::locationInScreen() const {
    const auto bookIndex = std::ranges::find(bookNumbers_, shownBookNumber_) - bookNumbers_.begin();
    return Json::object({{"book", int(bookIndex) + 1}, {"part", lastPartNumberByBook_.at(shownBookNumber_)}});
}

void CollectionScene::openBook(int bookIndex) {
    shownBookNumber_ = bookNumbers_[std::size_t(bookIndex)];
    List<Button*> buttons;
    ui.forEach("tab", 1, 5, [&](Node& tab, int part) {
        tab.setVisible(part <= collection().partCount(shownBookNumber_) &&
                       collection().partCount(shownBookNumber_) > 1);
        static_cast<Button&>(tab).setTitle(titleOf(shownBookNumber_, part));
        buttons.push_back(static_cast<Button*>(&tab));
    });
    const int part = lastPartNumberByBook_.try_emplace(shownBookNumber_, 1).first->second;
    partTabs_.setButtons(
        buttons, [this](int tab) { return showPart(tab + 1), true; }, part - 1);
    showPart(part);
}

void CollectionScene::showPart(int partNumber) {
    lastPartNumberByBook_[shownBookNumber_] = partNumber;
    const CappedAmount progress = collection().collectedOfTotal(shownBookNumber_, partNumber);
    ui.setShare("partBar", float(progress.current) / float(std::max(progress.softMax, 1)));
    ui.setText("partLabel", tr("@ProcessToFinish", progress.current, progress.softMax));
    const auto fillRow = [](Ui& row, const IconLine& line) {
        const Collection::QualityGroup& group = *line.group;
        row.setVisible("headRow", line.firstIndex == 0);
        row.get<Stars>("stars").setCount(group.stars);
        row.setText("knownLabel", std::to_string(std::ranges::count(group.collectedFlags, true)));
        row.setText("allLabel", fmt::format("/{}", group.collectedFlags.size()));
        for (std::size_t i = 0; i < iconsPerLine; ++i) {
            const std::string icon = fmt::format("icon{}", i + 1);
            const std::size_t index = line.firstIndex + i;
            row.setVisible(icon, index < group.items.size());
            if (index < group.items.size())
                row.setIcon(icon, group.items[index], {.isGrey = !group.collectedFlags[index], .showsName = true});
        }
    };
    RowList<IconLine>::Options rows{
        .records = [this] { return iconLines(); }, .layout = "collection/line", .fillRow = fillRow};
    for (std::size_t i = 0; i < iconsPerLine; ++i)
        rows.onPartTap.emplace_back(fmt::format("icon{}", i + 1), [i](const IconLine& line) {
            showItemInfo(line.group->items[line.firstIndex + i]);
        });
    list_.attachTo(ui["listView"], std::move(rows));
    list_.scrollToRow(0, ScrollMotion::Instant);
}

List<CollectionScene::IconLine> CollectionScene::iconLines() const {
    List<IconLine> lines;
    for (const Collection::QualityGroup& group :
         collection().groups(shownBookNumber_, lastPartNumberByBook_.at(shownBookNumber_)))
        for (std::size_t firstIndex = 0; firstIndex < group.items.size(); firstIndex += iconsPerLine)
            lines.push_back({&group, firstIndex});
    return lines;
}

void registerCollectionScreens(Navigator& navigator) {
    const auto screenFor = [](int flag, List<int> books) -> ScreenEntry {
        const auto fetch = [flag](const Json&) {
            const auto updateModels = [](const Json& reply) { collection().load(reply); };
            return List<Request>{{request::collection, {{"flag", flag}}, {.updateModels = updateModels}}};
        };
        const auto build = [books](const Json& page, const List<Json>&) {
            // The argument may be a single number: that of a book or, if there is only one book, that of a part.
            const bool hasSeveralBooks = books.size() > 1;
            const Json location = page.has("part") ? page : Json::object({{hasSeveralBooks ? "book" : "part", page}});
            const int bookIndex = std::clamp(location["book"].toInt(1), 1, int(books.size())) - 1;
            const int partCount = std::max(collection().partCount(books[std::size_t(bookIndex)]), 1);
            return std::make_unique<CollectionScene>(books, bookIndex,
                                                     std::clamp(location["part"].toInt(1), 1, partCount));
        };
        return {.requests = fetch, .build = build};
    };
    navigator.add(ScreenId::CollectionScreen,
                  screenFor(7, {Collection::Heroes, Collection::Equipment, Collection::MartialBooks}));
    ScreenEntry manuals = screenFor(16, {Collection::Manuals}), pets = screenFor(8, {Collection::Pets});
    manuals.opensAbove = pets.opensAbove = true;
    navigator.add(ScreenId::ManualCollectionScreen, std::move(manuals));
    navigator.add(ScreenId::PetCollectionScreen, std::move(pets));
}
