#include "game/Favour/Favours.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"

namespace {

constexpr int limits = 7;  // the row of the highest level
constexpr int leastStars = 4, mostStars = 6;

int starsOf(int card) {
    return table("data_card_card").find(card)["star"][0].toInt();
}

int levelIn(const Value& record) {
    return std::clamp(record["level"].toInt(), 0, mostFavour());
}

Favour::Group groupOf(int card) {
    if (starsOf(card) == leastStars) return Favour::Rising;
    return table("data_card_card").find(card)["hero"].toInt() == 1 ? Favour::Legends : Favour::Masters;
}

}  // namespace

int mostFavour() {
    return table("data_shangxiansheding_shangxiansheding").find(limits)["level"].toInt();
}

int favoursReached(int total) {
    const auto& all = table("data_starachieve_starachieve").rows();
    return int(std::ranges::count_if(all, [=](const Value& row) { return row["good"].toInt() <= total; }));
}

Progress Favour::progress() const {
    const Value needs = table("data_mingjiang_mingjiang").find(level + 1)["arr_exp"];
    return {level, double(exp), needs[starsOf(card) - leastStars].toDouble()};
}

double Favour::chance() const {
    const Progress now = progress();
    return 100 * (1 + (now.needed > 0 ? now.exp / now.needed : 0)) / (level + 2);
}

bool Favour::complete() const {
    return level >= mostFavour();
}

List<FavourGain> favourGains(int card) {
    const Value row = table("data_star_star").first([=](const Value& one) { return one["card"].toInt() == card; });
    List<FavourGain> all;
    for (int i = 0; i < int(row["arr_nature"].size()); ++i)
        all.push_back({i + 1, row["arr_nature"][i].toInt(), row["arr_num"][i].toDouble()});
    return all;
}

void Favours::load(const Value& reply) {
    all_.clear();
    for (const Value& record : reply["1"]) {
        const int card = record["resId"].toInt();
        if (starsOf(card) < leastStars || starsOf(card) > mostStars) {
            logMissing("{} ({})", tr("@HintHeroExist"), card);
            continue;
        }
        all_.push_back({card, levelIn(record), record["curExp"].toLong(), groupOf(card)});
    }
    std::ranges::stable_sort(all_, {}, &Favour::group);
    loadGifts(reply["2"]);
    first_ = reply["3"].toInt();
    total_ = reply["4"].toInt();
}

void Favours::loadGifts(const Value& list) {
    gifts_.clear();
    for (const Value& gift : list)
        if (gift["num"].toLong() > 0) gifts_.emplace_back(gift["resId"].toInt(), gift["num"].toLong());
}

void Favours::given(int card, int item, const Value& reply) {
    if (const int place = indexOf(card); place >= 0) {
        Favour& favour = all_[std::size_t(place)];
        favour.level = levelIn(reply["1"]);
        favour.exp = reply["1"]["curExp"].toLong();
    }
    total_ = reply["3"].toInt();
    player().outdate(ITEM_TYPE::lipin);
    if (!item) return loadGifts(reply["4"]);
    if (const auto gift = std::ranges::find(gifts_, item, &Item::id); gift != gifts_.end() && --gift->count <= 0)
        gifts_.erase(gift);
}

List<Favour> Favours::of(Favour::Group group) const {
    List<Favour> some;
    std::ranges::copy_if(all_, std::back_inserter(some), [=](const Favour& one) { return one.group == group; });
    return some;
}

int Favours::indexOf(int card) const {
    const auto found = std::ranges::find(all_, card, &Favour::card);
    return found == all_.end() ? -1 : int(found - all_.begin());
}
