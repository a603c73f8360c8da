/*
 * Compresses texts of different kinds and restores them under various limits, then compares the
 * digest and the percent encoding with known results. Damaged, incomplete or overlong data must
 * give no value at all, never a part of the text.
 */
#include <gtest/gtest.h>

#include "engine/Codec.h"

TEST(Codec, CompressedTextIsRestoredWithinItsLimit) {
    std::string data;
    for (int i = 0; i < 100000; ++i) data += std::to_string(i * 7919 % 1000);
    for (const std::string& text : {std::string(), std::string("{}"), data, std::string(1'000'000, 'x')}) {
        const std::string packed = zlibCompress(text);
        EXPECT_EQ(zlibDecompress(packed), text);
        EXPECT_EQ(zlibDecompress(packed, text.size()), text);
        // The limit is one byte too small: "{}" has two bytes and gets a limit of one. An empty
        // text cannot go below 0, so it alone still succeeds.
        EXPECT_EQ(zlibDecompress(packed, text.size() - !text.empty()).has_value(), text.empty())
            << "The text is longer than allowed.";
        EXPECT_EQ(zlibDecompress(packed.substr(0, packed.size() / 2)), std::nullopt);
    }
    EXPECT_EQ(zlibDecompress(zlibCompress(std::string(60'000'000, ' '))), std::nullopt)
        << "The text is longer than the default limit.";
    for (const char* broken : {"", "x", "{\"0\":\"\"}", "<html>"}) EXPECT_EQ(zlibDecompress(broken), std::nullopt);
}

TEST(Codec, Md5AndPercentEncodingMatchKnownValues) {
    EXPECT_EQ(md5Hex(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    // A space becomes %20 and not a plus sign, and "刀" is encoded as its three UTF-8 bytes.
    EXPECT_EQ(percentEncoded("a-Z_0.9~ &=?/+%刀"), "a-Z_0.9~%20%26%3D%3F%2F%2B%25%E5%88%80");
}
