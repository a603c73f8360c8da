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
    const List<Collection::Shelf>& shelves = collection().shelves(book, part);
    if (shelves.empty()) return {};
    if (book != Collection::Heroes) return shelves.front().name;
    const auto star = [](const Collection::Shelf& shelf) { return shelf.things.front().quality(); };
    const int best = star(shelves.front()), least = star(shelves.back());
    return tr("@StarsOf", best == least ? std::to_string(best) : fmt::format("{}-{}", least, best));
}

}  // namespace

CollectionScene::CollectionScene(List<int> books, int first, int part)
    : BaseScene({.content = books.size() > 1 ? "collection/books" : "collection/book"}), books_(std::move(books)) {
    if (books_.size() > 1)
        tabs(
            {"book1", "book2", "book3"}, [this](int book) { turnTo(book); }, first);
    for (std::size_t i = 0; i < books_.size(); ++i) {
        const Amount known = collection().known(books_[i]);
        const std::string place = std::to_string(i + 1);
        if (!ui.has("bookBar" + place)) continue;
        ui.share("bookBar" + place, float(known.now) / float(std::max(known.full, 1)));
        ui.text("bookLabel" + place, fmt::format("{}/{}", known.now, known.full));
    }
    parts_[books_[std::size_t(first)]] = part;
    turnTo(first);
}

Value CollectionScene::spot() const {
    const auto book = std::ranges::find(books_, book_) - books_.begin();
    return Value::object({{"book", int(book) + 1}, {"part", parts_.at(book_)}});
}

void CollectionScene::turnTo(int book) {
    book_ = books_[std::size_t(book)];
    List<Button*> buttons;
    ui.each("tab", 1, 5, [&](Node& tab, int part) {
        tab.setVisible(part <= collection().parts(book_) && collection().parts(book_) > 1);
        static_cast<Button&>(tab).setTitle(titleOf(book_, part));
        buttons.push_back(static_cast<Button*>(&tab));
    });
    const int part = parts_.try_emplace(book_, 1).first->second;
    partTabs_.set(
        buttons, [this](int tab) { return showPart(tab + 1), true; }, part - 1);
    showPart(part);
}

void CollectionScene::showPart(int part) {
    parts_[book_] = part;
    const Amount known = collection().known(book_, part);
    ui.share("partBar", float(known.now) / float(std::max(known.full, 1)));
    ui.text("partLabel", tr("@ProcessToFinish", known.now, known.full));
    const auto bind = [](Ui& row, const Line& line) {
        const Collection::Shelf& shelf = *line.shelf;
        row.show("headRow", line.first == 0);
        row.get<Stars>("stars").set(shelf.stars);
        row.text("knownLabel", std::to_string(std::ranges::count(shelf.known, true)));
        row.text("allLabel", fmt::format("/{}", shelf.known.size()));
        for (std::size_t i = 0; i < inLine; ++i) {
            const std::string icon = fmt::format("icon{}", i + 1);
            const std::size_t place = line.first + i;
            row.show(icon, place < shelf.things.size());
            if (place < shelf.things.size())
                row.icon(icon, shelf.things[place], {.grey = !shelf.known[place], .name = true});
        }
    };
    RowList<Line>::Rows rows{.rows = [this] { return lines(); }, .layout = "collection/line", .bind = bind};
    for (std::size_t i = 0; i < inLine; ++i)
        rows.touch.emplace_back(fmt::format("icon{}", i + 1),
                                [i](const Line& line) { showInfo(line.shelf->things[line.first + i]); });
    list_.open(ui["listView"], std::move(rows));
    list_.show(0, false);
}

List<CollectionScene::Line> CollectionScene::lines() const {
    List<Line> all;
    for (const Collection::Shelf& shelf : collection().shelves(book_, parts_.at(book_)))
        for (std::size_t first = 0; first < shelf.things.size(); first += inLine) all.push_back({&shelf, first});
    return all;
}

void addCollectionScreens(Navigator& navigator) {
    const auto add = [&](GAME_STATE screen, int flag, List<int> books, bool over) {
        const auto fetch = [flag](const Value&) {
            const auto keep = [](const Value& reply) { collection().load(reply); };
            return List<Question>{{request::collectionBook, {{"flag", flag}}, {.keep = keep}}};
        };
        const auto build = [books](const Value& page, const List<Value>&) {
            const bool several = books.size() > 1;  // then a number alone is that of the book
            const Value spot = page.has("part") ? page : Value::object({{several ? "book" : "part", page}});
            const int book = std::clamp(spot["book"].toInt(1), 1, int(books.size())) - 1;
            const int parts = std::max(collection().parts(books[std::size_t(book)]), 1);
            return std::make_unique<CollectionScene>(books, book, std::clamp(spot["part"].toInt(1), 1, parts));
        };
        navigator.add(screen, {.fetch = fetch, .build = build, .push = over});
    };
    add(GAME_STATE::STATE_HANDBOOK, 7, {Collection::Heroes, Collection::Equipment, Collection::Martial}, false);
    add(GAME_STATE::STATE_HANDBOOK_CHEATS, 16, {Collection::Manuals}, true);
    add(GAME_STATE::STATE_HANDBOOK_PET, 8, {Collection::Pets}, true);
}
