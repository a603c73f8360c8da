#include "game/Collection/CollectionScene.h"

#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "net/requests/Hero.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

namespace {

constexpr int inLine = 5;

std::string titleOf(int book, int part) {
    const List<Collection::QualityGroup>& shelves = collection().groups(book, part);
    if (shelves.empty()) return {};
    if (book != Collection::Heroes) return shelves.front().name;
    const auto star = [](const Collection::QualityGroup& shelf) { return shelf.items.front().quality(); };
    const int best = star(shelves.front()), least = star(shelves.back());
    return tr("@StarsOf", best == least ? std::to_string(best) : fmt::format("{}-{}", least, best));
}

}  // namespace

CollectionScene::CollectionScene(List<int> books, int first, int part)
    : BaseScene({.contentLayout = books.size() > 1 ? "collection/books" : "collection/book"}),
      books_(std::move(books)) {
    if (books_.size() > 1)
        tabs(
            {"book1", "book2", "book3"}, [this](int book) { openBook(book); }, first);
    for (std::size_t i = 0; i < books_.size(); ++i) {
        const CappedAmount known = collection().collectedCount(books_[i]);
        const std::string place = std::to_string(i + 1);
        if (!ui.has("bookBar" + place)) continue;
        ui.setShare("bookBar" + place, float(known.current) / float(std::max(known.max, 1)));
        ui.setText("bookLabel" + place, fmt::format("{}/{}", known.current, known.max));
    }
    lastPartByBook_[books_[std::size_t(first)]] = part;
    openBook(first);
}

Json CollectionScene::location() const {
    const auto book = std::ranges::find(books_, bookIndex_) - books_.begin();
    return Json::object({{"book", int(book) + 1}, {"part", lastPartByBook_.at(bookIndex_)}});
}

void CollectionScene::openBook(int book) {
    bookIndex_ = books_[std::size_t(book)];
    List<Button*> buttons;
    ui.forEach("tab", 1, 5, [&](Node& tab, int part) {
        tab.setVisible(part <= collection().partCount(bookIndex_) && collection().partCount(bookIndex_) > 1);
        static_cast<Button&>(tab).setTitle(titleOf(bookIndex_, part));
        buttons.push_back(static_cast<Button*>(&tab));
    });
    const int part = lastPartByBook_.try_emplace(bookIndex_, 1).first->second;
    partTabs_.setButtons(
        buttons, [this](int tab) { return showPart(tab + 1), true; }, part - 1);
    showPart(part);
}

void CollectionScene::showPart(int part) {
    lastPartByBook_[bookIndex_] = part;
    const CappedAmount known = collection().collectedCount(bookIndex_, part);
    ui.setShare("partBar", float(known.current) / float(std::max(known.max, 1)));
    ui.setText("partLabel", tr("@ProcessToFinish", known.current, known.max));
    const auto bind = [](Ui& row, const IconLine& line) {
        const Collection::QualityGroup& shelf = *line.group;
        row.setVisible("headRow", line.firstIndex == 0);
        row.get<Stars>("stars").setCount(shelf.stars);
        row.setText("knownLabel", std::to_string(std::ranges::count(shelf.isCollected, true)));
        row.setText("allLabel", fmt::format("/{}", shelf.isCollected.size()));
        for (std::size_t i = 0; i < inLine; ++i) {
            const std::string icon = fmt::format("icon{}", i + 1);
            const std::size_t place = line.firstIndex + i;
            row.setVisible(icon, place < shelf.items.size());
            if (place < shelf.items.size())
                row.setIcon(icon, shelf.items[place], {.isGrey = !shelf.isCollected[place], .showsName = true});
        }
    };
    RowList<IconLine>::Options rows{
        .records = [this] { return iconLines(); }, .layout = "collection/line", .fillRow = bind};
    for (std::size_t i = 0; i < inLine; ++i)
        rows.onPartTap.emplace_back(fmt::format("icon{}", i + 1), [i](const IconLine& line) {
            showItemInfo(line.group->items[line.firstIndex + i]);
        });
    list_.attachTo(ui["listView"], std::move(rows));
    list_.scrollToRow(0, false);
}

List<CollectionScene::IconLine> CollectionScene::iconLines() const {
    List<IconLine> all;
    for (const Collection::QualityGroup& shelf : collection().groups(bookIndex_, lastPartByBook_.at(bookIndex_)))
        for (std::size_t first = 0; first < shelf.items.size(); first += inLine) all.push_back({&shelf, first});
    return all;
}

void registerCollectionScreens(Navigator& navigator) {
    const auto add = [&](ScreenId screen, int flag, List<int> books, bool over) {
        const auto fetch = [flag](const Json&) {
            const auto keep = [](const Json& reply) { collection().load(reply); };
            return List<Request>{{request::collection, {{"flag", flag}}, {.updateModels = keep}}};
        };
        const auto build = [books](const Json& page, const List<Json>&) {
            // The argument may be a single number: that of a book or, if there is only one book, that of a part.
            const bool several = books.size() > 1;
            const Json spot = page.has("part") ? page : Json::object({{several ? "book" : "part", page}});
            const int book = std::clamp(spot["book"].toInt(1), 1, int(books.size())) - 1;
            const int parts = std::max(collection().partCount(books[std::size_t(book)]), 1);
            return std::make_unique<CollectionScene>(books, book, std::clamp(spot["part"].toInt(1), 1, parts));
        };
        navigator.add(screen, {.requests = fetch, .build = build, .opensAbove = over});
    };
    add(ScreenId::CollectionScreen, 7, {Collection::Heroes, Collection::Equipment, Collection::MartialBooks}, false);
    add(ScreenId::ManualCollectionScreen, 16, {Collection::Manuals}, true);
    add(ScreenId::PetCollectionScreen, 8, {Collection::Pets}, true);
}
