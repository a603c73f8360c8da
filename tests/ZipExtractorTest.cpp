/*
 * Exercises ZipExtractor on archives that the tests write themselves with libzip into a temporary
 * folder. The fixture's helpers build on each other: zip() returns the path of a new archive,
 * extract() unpacks it into "new", and isRefused() wants a failure, a logged reason and no files
 * left. The tests cover extraction in steps, refused archives and the removal of files when an
 * extractor is destroyed early.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <zip.h>

#include <filesystem>

#include "engine/Codec.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/ZipExtractor.h"
#include "tests/TemporaryFolder.h"

class ZipExtractorTest : public testing::Test {
protected:
    using Contents = std::vector<std::pair<std::string, std::string>>;

    enum class LastEntry { File, Link };
    std::string zip(const Contents& contents, LastEntry lastEntry = LastEntry::File) const {
        const std::string path = own / "update.zip";
        zip_t* const archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [name, data] : contents) {
            zip_source_t* const source = zip_source_buffer(archive, data.data(), data.size(), 0);
            const auto index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
            // Small entries are stored uncompressed, so their bytes stand verbatim in the archive,
            // where the broken.zip case can find and change them.
            if (data.size() < 1000) zip_set_file_compression(archive, index, ZIP_CM_STORE, 0);
            // A link is an entry whose data is its target and whose Unix mode, in the upper 16
            // bits of the attributes, says S_IFLNK.
            if (lastEntry == LastEntry::Link && name == contents.back().first)
                zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, zip_uint32_t(S_IFLNK | 0777) << 16);
        }
        // libzip reads the source buffers only here and has no copy of them, so contents must live
        // until this call.
        zip_close(archive);
        return path;
    }
    bool extract(const std::string& archive) const {
        constexpr double unlimitedSeconds = 1000;
        return ZipExtractor(archive, own / "new").extractFor(unlimitedSeconds) == ZipExtractor::State::Done;
    }
    // "evil" lies beside "new", where "../evil" would land. The extractor is already destroyed
    // when the folders are checked.
    bool isRefused(const std::string& archive, const std::string& reason) const {
        return !extract(archive) && theLog().recentLinesContain(reason) && !std::filesystem::exists(own / "new") &&
               !std::filesystem::exists(own / "evil");
    }

    const TemporaryFolder own;
    // Declared after own, so it is destroyed before the folder it uses.
    const Context run{LaunchOptions{.dataFolder = own, .assetsFolder = own / "none", .isOffscreen = true}};
    const std::string large = std::string(3'000'000, 'x');
};

TEST_F(ZipExtractorTest, ArchivesAreExtractedInSmallSteps) {
    const std::string path = zip({{"texts/a.json", "{}"}, {"图/大.bin", large}, {"empty/", ""}, {"none.txt", ""}});
    files().writeToDataFolder("new/old.txt", "left over from an interrupted update");
    ZipExtractor extractor(path, own / "new");
    int steps = 0;
    std::uint64_t before = 0;
    while (extractor.extractFor(0) == ZipExtractor::State::InProgress) {
        EXPECT_GE(extractor.extractedBytes(), before);
        before = extractor.extractedBytes();
        ++steps;
    }
    // Four entries cannot account for more than 20 steps, so the large one must have been split.
    EXPECT_GT(steps, 20);
    ASSERT_EQ(extractor.extractFor(), ZipExtractor::State::Done);
    EXPECT_EQ(extractor.extractedBytes(), extractor.totalBytes());
    std::filesystem::rename(files().pathInDataFolder("new"), files().pathInDataFolder("updateres"));
    EXPECT_EQ(files().read("texts/a.json"), "{}");
    EXPECT_EQ(files().read("图/大.bin"), large);
    EXPECT_EQ(files().read("none.txt"), "");
    EXPECT_EQ(files().read("old.txt"), std::nullopt);
}

TEST_F(ZipExtractorTest, RefusedArchivesLeaveNoFiles) {
    EXPECT_TRUE(isRefused(zip({{"good", "x"}, {"../evil", "x"}}), "../evil"));
    EXPECT_TRUE(isRefused(zip({{"good", "x"}, {"a/../../evil", "x"}}), "a/../../evil"));
    EXPECT_TRUE(isRefused(zip({{"good", "x"}, {own / "evil", "x"}}), "evil"));
    EXPECT_TRUE(isRefused(zip({{"good", "x"}, {"link", own / "evil"}}, LastEntry::Link), "the entry link is a link"));
    EXPECT_TRUE(isRefused(own / "nothing.zip", "No such file"));
    EXPECT_TRUE(isRefused(own.put("text.zip", "<html>"), "Not a zip archive"));

    std::string data = *Files::readFileAt(zip({{"good", "x"}, {"random", md5Hex("1") + md5Hex("2")}}));
    // Flips one bit in the stored second half of "random"; the length stays, but the checksum no
    // longer fits.
    data[data.find(md5Hex("2"))] ^= 1;
    EXPECT_TRUE(isRefused(own.put("broken.zip", data), "CRC"));

    // Each entry fits the limit alone; together they need 6,000,000 bytes.
    ZipExtractor tooLarge(zip({{"a", large}, {"b", large}}), own / "new", 4'000'000);
    EXPECT_EQ(tooLarge.extractFor(), ZipExtractor::State::Failed);
    EXPECT_TRUE(theLog().recentLinesContain("more than 4000000 bytes"));
    // Above 1000 bytes zip() leaves compression on, so these zeros shrink to a tiny fraction of
    // their size.
    EXPECT_TRUE(isRefused(zip({{"zeros", std::string(70'000'000, '\0')}}), "suspicious"));
}

TEST_F(ZipExtractorTest, DestroyingTheExtractorEarlyRemovesItsFiles) {
    {
        ZipExtractor extractor(zip({{"a", "x"}, {"b", large}}), own / "new");
        for (int i = 0; i < 5; ++i) extractor.extractFor(0);
        EXPECT_TRUE(std::filesystem::exists(own / "new/a"));
    }
    EXPECT_FALSE(std::filesystem::exists(own / "new"));
}
