/*
 * Looks up texts by key or number, fills in their values, and searches the project for keys that
 * nothing uses. The lookups run on small files written to temporary folders before a Context is
 * started on them, so the real texts do not matter there. The search reads the real sources and
 * assets instead, by relative paths, and therefore has to run in the project's main folder.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "data/Json.h"
#include "data/Texts.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "tests/TemporaryFolder.h"

TEST(Texts, TextsAreFoundByTheirKeyAndFilled) {
    const TemporaryFolder own, package;
    package.put("texts/common.json", R"({"quxiao": "取消", "huode": "获得#v1#×#v2#，#v1#！", "open": "#v1#级开放"})");
    package.put("texts/bag.json", R"({"full": "背包已满"})");
    package.put("texts/broken.json", R"({"x": )");
    // The file has the same name as the one in the package, but lies below `updateres` in the data
    // folder, which takes precedence.
    own.put("updateres/texts/bag.json", R"({"full": "背包满了"})");
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = package, .isOffscreen = true}};

    EXPECT_EQ(tr("@quxiao"), "取消");
    EXPECT_EQ(tr("quxiao"), "取消");
    EXPECT_EQ(tr("@full"), "背包满了") << "an update replaces the package's file";
    // Values are inserted as they are and not filled again: the #v2# inside the first value
    // survives, although a second value is given.
    EXPECT_EQ(tr("@huode", "#v2#刀", 5), "获得#v2#刀×5，#v2#刀！");
    // Surplus values are ignored, and a placeholder without a value stays visible, as the next
    // line shows.
    EXPECT_EQ(tr("@open", 12.5, "more"), "12.5级开放");
    EXPECT_EQ(tr("@open"), "#v1#级开放");
    // Without an "@", an unknown key counts as ordinary text: it comes back unchanged and is not
    // logged.
    EXPECT_EQ(tr("你好"), "你好");
    EXPECT_FALSE(theLog().recentLinesContain("你好"));
    EXPECT_TRUE(theLog().recentLinesContain("broken.json"));

    EXPECT_EQ(tr("@@nothing"), "@@nothing");
    // Counted after the first lookup, which may log the missing key, so that only the second is
    // measured.
    const auto lines = theLog().recentLines().size();
    tr("@@nothing");
    EXPECT_EQ(theLog().recentLines().size(), lines) << "a missing text is logged once";
}

// Keys may be assembled, such as "@Weekday{}", or "@huodexk" + number. Tables and some lists in the code leave out the
// "@".
TEST(Texts, EveryTextIsUsedByCodeTableOrLayout) {
    // `names` holds complete keys, `beginnings` the fixed parts of assembled ones. A key counts as
    // used if it equals a name or starts with a beginning.
    std::set<std::string, std::less<>> names, beginnings;
    for (const char* folder : {"src", "assets/layouts", "assets/tables", "assets/pictures", "assets/effects"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (!file.is_regular_file()) continue;
            const std::string all = Files::readFileAt(file.path().string()).value_or("");
            // The cast is needed because bytes of UTF-8 text can be negative as char, for which
            // std::isalnum is undefined.
            const auto inName = [](char c) { return c == '_' || std::isalnum(static_cast<unsigned char>(c)); };
            for (std::size_t i = 0; i < all.size(); ++i) {
                // Both characters may precede a key. In "@quxiao" the quotation mark yields an
                // empty name, which is skipped, and the "@" then yields quxiao.
                if (all[i] != '@' && all[i] != '"') continue;
                const auto end = std::find_if_not(all.begin() + std::ptrdiff_t(i) + 1, all.end(), inName);
                const std::string name(all.begin() + std::ptrdiff_t(i) + 1, end);
                const std::string_view rest(end, all.end());
                if (name.empty()) continue;
                // `rest` is what follows the name: a brace after @Weekday, or a closing quotation
                // mark and a plus after @huodexk. A name without "@" is never taken as a
                // beginning, since it would make too many keys look used.
                const bool begins = all[i] == '@' && (rest.starts_with('{') || rest.starts_with("\" +"));
                (begins ? beginnings : names).insert(name);
            }
        }
    int texts = 0;
    for (const auto& file : std::filesystem::directory_iterator("assets/texts")) {
        const Json all = Json::parse(Files::readFileAt(file.path().string()).value_or(""));
        for (const auto& [key, text] : all.entries()) {
            const std::string name = key.toString();
            const bool isNamed = names.contains(name) || std::ranges::any_of(beginnings, [&](const std::string& one) {
                                     return name.starts_with(one);
                                 });
            EXPECT_TRUE(isNamed) << name << " in " << file.path() << " is used nowhere; remove it";
            ++texts;
        }
    }
    // Without this lower limit the test would also pass if hardly any texts were found.
    EXPECT_GT(texts, 1000);
}

TEST(Texts, NumberedTextsComeFromTheirTables) {
    const TemporaryFolder own, package;
    package.put("tables/data_error_error.jsonl", "{\"id\": -2, \"prompt\": \"参数错误\"}\n");
    package.put("tables/data_message_message.jsonl", "{\"id\": 7, \"text\": \"元宝不足\"}\n");
    package.put("texts/common.json", R"({"cuo": "错误："})");
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = package, .isOffscreen = true}};
    // The id may be given as text or as a number.
    EXPECT_EQ(errorText("-2"), "参数错误");
    // An id without a row falls back to the text `cuo` followed by the id. Messages share this
    // fallback, so 8 becomes 错误：8 below.
    EXPECT_EQ(errorText(404), "错误：404");
    EXPECT_EQ(messageText(7), "元宝不足");
    EXPECT_EQ(messageText(8), "错误：8");
}
