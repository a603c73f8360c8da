#include <gtest/gtest.h>

#include "engine/FlickerDetector.h"

namespace {

using Kind = FlickerDetector::Kind;

// Returns a dark frame with a bright square of this size in its corner.
std::shared_ptr<const FramePixels> picture(int square) {
    auto frame = std::make_shared<FramePixels>(FramePixels{160, 240, std::vector<std::uint32_t>(160 * 240, 0x202020)});
    for (int y = 0; y < square; ++y)
        for (int x = 0; x < square; ++x) frame->argbPixels[std::size_t(y * 160 + x)] = 0xe0e0e0;
    return frame;
}

// Returns vertical stripes that are moved to the left by this many pixels.
std::shared_ptr<const FramePixels> stripes(int moved) {
    auto frame = std::make_shared<FramePixels>(FramePixels{160, 240, std::vector<std::uint32_t>(160 * 240)});
    for (std::size_t i = 0; i < frame->argbPixels.size(); ++i)
        frame->argbPixels[i] = (int(i % 160) + moved) / 20 % 2 ? 0xe0e0e0 : 0x202020;
    return frame;
}

// Draws a frame for each number and returns all findings.
std::vector<Kind> findingsIn(const std::vector<int>& numbers,
                             std::shared_ptr<const FramePixels> (&draw)(int) = picture) {
    FlickerDetector detector;
    std::vector<Kind> found;
    for (const int number : numbers)
        if (const auto finding = detector.addAndExamineMiddleFrame(draw(number))) found.push_back(finding->kind);
    return found;
}

}  // namespace

TEST(FlickerDetector, BlinksAndJumpsAreReportedButNoMovements) {
    EXPECT_EQ(findingsIn({0, 0, 80, 0, 0}), std::vector{Kind::Blink});
    EXPECT_EQ(findingsIn({0, 0, 80, 80, 80}), std::vector{Kind::Jump});
    EXPECT_TRUE(findingsIn({0, 0, 8, 8, 8}).empty()) << "a small change";
    EXPECT_TRUE(findingsIn({0, 16, 32, 48, 64, 80, 80, 80}).empty()) << "a growing square";
    EXPECT_TRUE(findingsIn({0, 0, 10, 10, 10}, stripes).empty()) << "a small movement";
    EXPECT_EQ(findingsIn({0, 0, 20, 20, 20}, stripes), std::vector{Kind::Jump}) << "a large movement";
}
