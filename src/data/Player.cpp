#include "data/Player.h"

#include <limits>

#include "data/Activities.h"
#include "data/GameTime.h"
#include "data/HeroCard.h"
#include "data/Levels.h"
#include "data/Notices.h"
#include "data/RestHours.h"
#include "data/Tables.h"
#include "engine/Scope.h"

// Collects who is to be told, so that everything is stored before anybody looks, and each hears of it once.
class Player::Changes {
public:
    ~Changes() {
        for (const char* notice : notices_) post(notice);
    }

    template <class T>
    void set(T& value, const T& now, const char* notice) {
        if (value == now) return;
        value = now;
        tell(notice);
    }
    void tell(const char* notice) {
        if (notice && std::ranges::find(notices_, notice) == notices_.end()) notices_.push_back(notice);
    }

    // What a reply says, kept within its range. Nothing said: nothing changes.
    template <std::integral T>
    void take(T& value, const Value& said, const char* notice, long long least = 0,
              long long most = std::numeric_limits<T>::max()) {
        if (!said.isNull()) set(value, T(std::clamp(said.toLong(value), least, most)), notice);
    }

private:
    List<const char*> notices_;
};

namespace {

// Where a badge stands in the list that replies carry, and who shows it.
struct BadgeRule {
    Badge badge;
    const char* notice;
    int index = -1;                      // -1: told elsewhere
    enum { Count, Entry } told = Count;  // an entry of the home screen comes as [shown, count]
    bool keeps = false;                  // its count when the list does not reach so far
};

constexpr BadgeRule badgeRules[] = {
    {Badge::Recruiting, NoticeKey::BottomLayer_Chouka, 0},
    {Badge::EliteDungeon, NoticeKey::MainMenuScene_challenge, 1},
    {Badge::ActivityDungeon, NoticeKey::MainMenuScene_challenge, 2},
    {Badge::SignIn, NoticeKey::MainMenuScene_Qiandao, 3},
    {Badge::OpeningGift, NoticeKey::MainMenuScene_KaifuLibao, 4, BadgeRule::Entry},
    {Badge::LevelGift, NoticeKey::MainMenuScene_DengjiLibao, 5, BadgeRule::Entry},
    {Badge::RewardCentre, NoticeKey::MainMenuScene_RewardCenter, 6, BadgeRule::Entry},
    {Badge::GrowthRoad, NoticeKey::MainMenuScene_ChengZhangZhilu, 7},
    {Badge::OpeningCarnival, NoticeKey::MainMenuScene_kaifukuanghuan, 8, BadgeRule::Entry},
    {Badge::CampaignChests, NoticeKey::BottomLayer_JiangHu, 9},
    {Badge::Equipment, NoticeKey::MainMenuScene_Update, 10, BadgeRule::Count, true},
    {Badge::Heroes, NoticeKey::MainMenuScene_Update, 11, BadgeRule::Count, true},
    {Badge::BetterEquipment, NoticeKey::BottomLayer_ZhenRong, 12},
    {Badge::MergeCarnival, NoticeKey::MainMenuScene_kaifukuanghuan, 13, BadgeRule::Entry},
    {Badge::Pets, NoticeKey::MainMenuScene_Update, 14, BadgeRule::Count, true},
    {Badge::TrueBodyDungeon, NoticeKey::MainMenuScene_challenge, 15},
    {Badge::FestivalCarnival, NoticeKey::MainMenuScene_kaifukuanghuan, 16, BadgeRule::Entry},
    {Badge::Manuals, NoticeKey::MainMenuScene_Update, 18},
    {Badge::OnlineReward, NoticeKey::MainMenuScene_OnlineReward},
    {Badge::GuildApplications, NoticeKey::CHECK_GUILD_APPLY_NUM},
    {Badge::Friends, NoticeKey::UP_FRIEND_ICON_ACT},
    {Badge::WorldChat, NoticeKey::MainMenuScene_chatNewNum},
    {Badge::BattleMail, NoticeKey::MAIL_TIP_UPDATE},
    {Badge::FriendMail, NoticeKey::MAIL_TIP_UPDATE},
    {Badge::SystemMail, NoticeKey::MAIL_TIP_UPDATE},
    {Badge::GiftPacks, NoticeKey::MainMenuScene_Update, 19, BadgeRule::Count, true},
};
static_assert(std::size(badgeRules) == std::size_t(Badge::Count));

constexpr int carnivalShopsIndex = 17;
constexpr int mostCounted = 1'000'000;  // several badges are added up
constexpr long long mostMoney = 1'000'000'000'000'000, mostLevels = 9999;

const BadgeRule& ruleOf(Badge badge) {
    return *std::ranges::find(badgeRules, badge, &BadgeRule::badge);
}

bool mayRest(double lastTaken) {
    const std::tm now = gameTime().local(), last = gameTime().local(lastTaken);
    if (!restHour(now)) return false;
    const bool today = lastTaken > 0 && now.tm_year == last.tm_year && now.tm_yday == last.tm_yday;
    return !today || last.tm_hour < restHour(now);
}

}  // namespace

const char* noticeOf(Badge badge) {
    return ruleOf(badge).notice;
}

void Player::login(const Value& reply) {
    context().forgetModels();
    role_ = {};
    role_.freshness.acceptWhole();
    role_.features = reply["open"];
    role_.announcements = reply["2"];

    const Value role = reply["1"], full = role["propLimitAry"];
    // Some servers tell no id, and an empty one means that nobody is logged in.
    role_.id = role["id"].toString(reply.isNull() ? "" : session.account);
    role_.card = role["resId"].toInt() == 2 ? 2 : 1;
    role_.created = (long long)dateOf(role["createTime"]);
    setMoney({.gold = role["gold"], .silver = role["silver"]});
    set({.name = role["name"],
         .level = role["level"],
         .vip = role["vip"],
         .power = role["attack"],
         .exp = role["exp"],
         .maxExp = full[2],
         .stamina = role["physVal"],
         .maxStamina = full[0],
         .energy = role["resisVal"],
         .maxEnergy = full[1],
         .cls = role["cls"],
         .star = role["star"],
         .costume = role["fashionId"]});
}

void Player::celebrate() {
    role_.celebrated = role_.gifted = role_.level;
}

void Player::loadInfo(const Value& reply) {
    if (!role_.freshness.acceptWhole()) return;
    const Value now = reply["1"], exp = now["exp"], stamina = now["physVal"], energy = now["resisVal"];
    setMoney({.gold = now["gold"], .silver = now["silver"]});
    set({.name = now["name"],
         .level = now["level"],
         .vip = now["vip"],
         .power = now["attack"],
         .exp = exp[0],
         .maxExp = exp[1],
         .stamina = stamina[0],
         .maxStamina = stamina[1],
         .energy = energy[0],
         .maxEnergy = energy[1],
         .hasPaid = reply["3"]});
    role_.gifted = role_.level;
    loadBadges(reply["2"]);
}

void Player::loadHeart(const Value& reply) {
    const Value server = reply["5"];
    if (const double now = dateOf(server["serverTime"]); now > 0) gameTime().set(now);
    Changes changes;
    if (server.has("friend")) setBadge(Badge::Friends, server["friend"], changes);
    if (server.has("applyNum")) setBadge(Badge::GuildApplications, server["applyNum"], changes);
    if (!reply["0"].toString().empty()) return;
    set({.stamina = reply["3"][0], .energy = reply["3"][1]});
    if (const Value mail = reply["4"]; !mail.isNull()) {
        setBadge(Badge::BattleMail, mail["battle"], changes);
        setBadge(Badge::FriendMail, mail["friend"], changes);
        setBadge(Badge::SystemMail, mail["system"], changes);
    }
}

void Player::loadShortcuts(const Value& reply) {
    role_.shortcuts = reply;
    setBadge(Badge::WorldChat, reply["worldUnreadNum"]);
    post(NoticeKey::MainMenuScene_Update);
}

void Player::loadBadges(const Value& list) {
    if (!list.isList() && !list.isObject()) return;
    Changes changes;
    if (const Value shops = list[carnivalShopsIndex]; shops.toJson() != role_.carnivalShops.toJson()) {
        role_.carnivalShops = shops;
        changes.tell(NoticeKey::MainMenuScene_kaifukuanghuan);
    }
    for (const BadgeRule& rule : badgeRules) {
        const Value told = list[rule.index];
        if (rule.index < 0 || (rule.keeps && told.isNull())) continue;
        const int count = std::clamp((rule.told == BadgeRule::Entry ? told[1] : told).toInt(), 0, mostCounted);
        const bool shown = rule.told == BadgeRule::Entry ? told[0].toInt() == 1 : count > 0;
        changes.set(role_.badges[std::size_t(rule.badge)], {count, shown}, rule.notice);
    }
}

void Player::loadOnlineReward(const Value& reply) {
    Changes changes;
    const bool shown = reply["4"].toInt() == 1;
    changes.set(role_.onlineRewardAt, Moment::in(reply["3"]), NoticeKey::MainMenuScene_OnlineReward);
    changes.set(role_.badges[std::size_t(Badge::OnlineReward)], {shown, shown}, NoticeKey::MainMenuScene_OnlineReward);
}

void Player::setMoney(const Money& money) {
    if (!role_.freshness.acceptPart()) return;
    Changes changes;
    changes.take(role_.gold, money.gold, NoticeKey::CommonUpdate_Label_Gold, 0, mostMoney);
    changes.take(role_.silver, money.silver, NoticeKey::CommonUpdate_Label_Silver, 0, mostMoney);
}

void Player::hear(const Money& told) {
    heard_ = told;
    if (!told.gold.isNull() || !told.silver.isNull()) setMoney(told);
}

void Player::set(const Stats& stats) {
    using namespace NoticeKey;
    Changes changes;
    changes.take(role_.cls, stats.cls, MainMenuScene_Update, 0, 10);
    changes.take(role_.star, stats.star, MainMenuScene_Update, 1, 6);
    changes.take(role_.costume, stats.costume, MainMenuScene_Update);
    if (!role_.freshness.acceptPart()) return;
    const auto before = std::pair(role_.level, role_.vip);
    if (!stats.name.isNull()) changes.set(role_.name, stats.name.toString(), MainMenuScene_Update);
    changes.take(role_.level, stats.level, MainMenuScene_Update, 0, mostLevels);
    if (before.first == 0) celebrate();  // nobody had told it yet: whatever he has reached elsewhere
    changes.take(role_.vip, stats.vip, MainMenuScene_Update);
    if (before != std::pair(role_.level, role_.vip))  // bags may have more places now
        for (const auto& [bag, room] : role_.rooms) outdate(kindIn(bag));
    changes.take(role_.power, stats.power, MainMenuScene_Update);
    changes.take(role_.exp.now, stats.exp, MainMenuScene_Update);
    // Fights tell the level without it.
    const bool known = !stats.maxExp.isNull() || stats.level.isNull();
    const Value full = known ? stats.maxExp : table("data_level_level").find(role_.level)["exp"];
    changes.take(role_.exp.full, full, MainMenuScene_Update);
    changes.take(role_.stamina.now, stats.stamina, CommonUpdate_Label_Tili);
    changes.take(role_.stamina.full, stats.maxStamina, CommonUpdate_Label_Tili);
    changes.take(role_.energy.now, stats.energy, CommonUpdate_Label_Naili);
    changes.take(role_.energy.full, stats.maxEnergy, CommonUpdate_Label_Naili);
    if (!stats.hasPaid.isNull()) changes.set(role_.hasPaid, stats.hasPaid.toBool(), MainMenuScene_Update);
}

std::string Player::avatar() const {
    return HeroCard(role_.card, role_.cls).ofClass("arr_role_icon").toString() + ".png";
}

bool Player::isSelf(const Value& account, const Value& role) const {
    if (const std::string id = role.toString(); !id.empty() && !role_.id.empty()) return id == role_.id;
    const std::string other = account.toString();
    const auto isOther = [&](const std::string& own) {
        return std::ranges::equal(own, other, {}, ::tolower, ::tolower);
    };
    return !other.empty() && (isOther(session.account) || isOther(session.account + session.accountEnd));
}

void Player::setBadge(Badge badge, const Value& count) {
    Changes changes;
    setBadge(badge, count, changes);
}

void Player::setBadge(Badge badge, const Value& count, Changes& changes) {
    const BadgeRule& rule = ruleOf(badge);
    Mark mark = role_.badges[std::size_t(badge)];
    mark.count = std::clamp(count.toInt(), 0, mostCounted);
    // Entries stay when there is nothing to take, but for the reward centre.
    if (rule.told == BadgeRule::Count || badge == Badge::RewardCentre) mark.shown = mark.count > 0;
    changes.set(role_.badges[std::size_t(badge)], mark, rule.notice);
}

void Player::endOffer(Badge badge) {
    Changes().set(role_.badges[std::size_t(badge)], {}, noticeOf(badge));
}

bool Player::hasChallenge() const {
    return (badge(Badge::ActivityDungeon) && unlock(OPENCHECK_TYPE::HuoDong_FuBen).open) ||
           (badge(Badge::EliteDungeon) && unlock(OPENCHECK_TYPE::JiYing_FuBen).open) ||
           (badge(Badge::TrueBodyDungeon) && unlock(OPENCHECK_TYPE::ZhenShen_FuBen).open);
}

int Player::shortcut(std::string_view key) const {
    const Value told = role_.shortcuts[key];
    if (key == shortcut::inn) return mayRest(dateOf(told));                // when he has rested last
    if (key == shortcut::guildBoss) return std::max(0, told.toInt()) - 1;  // 2 is the open one
    return told.toInt();
}

bool Player::calls(int activity) const {
    return role_.shortcuts["calls"].holds(activity);
}

int Player::calls() const {
    return int(role_.shortcuts["calls"].size());
}

void Player::setFeatures(const Value& switches) {
    role_.features = (role_.features.isObject() ? role_.features : Value::object({})).with(switches.entries());
}

int Player::feature(std::string_view name) const {
    static constexpr std::string_view usuallyOn[] = {"qiandao", "zhenshen", "seven_day"};
    return role_.features[name].toInt(std::ranges::find(usuallyOn, name) != std::end(usuallyOn));
}

Maybe<Belongings> Player::belongings(ITEM_TYPE kind) {
    for (Belongings* all :
         {&role_.heroes, &role_.equipment, &role_.costumes, &role_.books, &role_.spirits, &role_.pets, &role_.manuals})
        if (all->kind() == kind) return all;
    return nullptr;
}

List<Freshness*> Player::lists(ITEM_TYPE kind) {
    const BAG_TYPE bag = bagOf(kind);
    if (bag == BAG_TYPE::zhuangbei) return {&role_.equipment, &role_.costumes};
    const Maybe<Belongings> all = belongings(kind);
    return {all ? static_cast<Freshness*>(all) : &role_.items[bag]};
}

// Heroes are bound to each other by fate: whoever comes or goes makes the others stronger or weaker.
void Player::outdate(ITEM_TYPE kind) {
    for (Freshness* list : lists(kind)) list->outdate();
    if (kind == ITEM_TYPE::xiake) outdateStrength();
}

void Player::lose(ITEM_TYPE kind, const Value& objects) {
    belongings(kind)->remove(objects);
    if (kind == ITEM_TYPE::xiake) outdate(kind);
}

void Player::outdateStrength() {
    role_.lineUp.outdate();
    role_.freshness.outdate();
}

void Player::load(ITEM_TYPE kind, const Value& reply) {
    const BAG_TYPE bag = bagOf(kind);
    role_.rooms[bag].hear(reply["3"], reply["4"], reply["5"]);
    if (bag == BAG_TYPE::zhuangbei)
        loadEquipment(reply["1"]);
    else if (const Maybe<Belongings> all = belongings(kind))
        all->load(reply["1"]);
    else
        role_.items[bag].load(reply["1"]);
}

void Player::loadEquipment(const Value& list) {
    List<Value> equipment, costumes;
    for (const Value& record : list) {
        const bool costume = record["type"].toInt() == int(ITEM_TYPE::shizhuang);
        (costume ? costumes : equipment).push_back(record);
        if (costume && record["pos"].toInt()) set({.costume = record["resId"]});
    }
    role_.equipment.load(Value::array(equipment));
    role_.costumes.load(Value::array(costumes));
}
