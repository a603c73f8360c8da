/*
 * Draws pictures with the global pictureRenderer() and checks single pixels, sizes, nine-slice
 * edges and log lines. The tests built on Colors write tiny shapes, tables, descriptions or image
 * files into a temporary folder and start a Context on it, which must stay alive while the
 * renderer is used. The shapes there have flat colours, so the colour of one pixel reveals which
 * description, table row or fallback was chosen. The last two tests start a Context with default
 * asset options instead and draw the game's own pictures and characters.
 */
#include <SDL.h>
#include <SDL_image.h>
#include <gtest/gtest.h>

#include "engine/Log.h"
#include "engine/PictureRenderer.h"
#include "tests/TemporaryFolder.h"

namespace {

// An assets folder whose shapes have a single colour, so that one pixel shows which description was used.
class Colors : public TemporaryFolder {
public:
    // The entries of "quality" are counted from 1, so a tint of 3 means "three" and gives #330000.
    // A box whose description yields no tint gets the colour of "lacquer", so 0x440000 in a check
    // means that no tint was found.
    Colors() {
        put("shapes/tints.json", R"({"quality": ["one", "two", "three"], "one": {"light": "#110000"},
            "two": {"light": "#220000"}, "three": {"light": "#330000"}, "lacquer": {"light": "#440000"}})");
        // The rectangle fills the whole picture, so a pixel anywhere inside shows the tint. The
        // four different stretch values reveal any mix-up in the order of the edges.
        put("shapes/box.svg", R"(<svg width="20" height="10" stretch="4 3 2 1" tint="" glyph="">
            <rect width="{{w}}" height="{{h}}" fill="{{light}}"/></svg>)");
        put("shapes/tile.svg", R"(<svg width="8" height="8"><rect width="8" height="8" fill="#abcdef"/></svg>)");
    }
    LaunchOptions options() const { return {.dataFolder = *this / "own", .assetsFolder = *this, .isOffscreen = true}; }
};

// The pitch counts bytes and may include padding, so the row is found with a byte pointer before
// the cast to 32-bit pixels. The surface must have 32 bits per pixel, and x and y must lie inside
// it, as neither is checked here. The alpha value ends up in the top byte.
unsigned pixel(const RenderedPicture& drawn, int x, int y) {
    return reinterpret_cast<const Uint32*>(static_cast<const Uint8*>(drawn.pixels->pixels) +
                                           y * drawn.pixels->pitch)[x];
}

// The mask drops the alpha value, so results compare directly with 0xRRGGBB numbers. The picture
// must be at least 5 by 5 points, because pixel (4, 4) is read at scale 1.
unsigned color(const std::string& name) {
    return pixel(pictureRenderer().render(name, 1), 4, 4) & 0xffffff;
}

}  // namespace

TEST(PictureRenderer, TheMostSpecificDescriptionWins) {
    const Colors folder;
    folder.put("pictures/a.json", R"({
        "*.png":          {"shape": "box", "tint": "#000001"},
        "icon_*":         {"shape": "box", "tint": "#000002"},
        "icon_*_big_*":   {"shape": "box", "tint": "#000003"},
        "icon_frame_*":   {"shape": "box", "tint": "*"},
        "icon_frame_2.png": {"shape": "box", "tint": "#000004"},
        "ui/new/gem.png": {"shape": "box", "tint": "#000005"},
        "bar/red":        {"shape": "box", "tint": "#000006"},
        "get_n.png":      {"shape": "box", "tint": "#808080"}})");
    // Shapes use a lighter shade of a tint that is a single colour.
    Context context{folder.options()};
    // Moves each channel 12% of the way to 255, rounded. Red and green start at 0 and become 31,
    // which is 0x1f. Blue 1 becomes 1 + 30 = 31 and blue 5 becomes 5 + 30 = 35, so the five
    // numbered tints remain distinguishable after lightening.
    const auto shade = [](unsigned blue) { return (blue + unsigned((255 - blue) * 0.12 + 0.5)) | 0x1f1f00; };
    // The name has no extension, yet the pattern "*.png" applies to it.
    EXPECT_EQ(color("anything"), shade(1));
    EXPECT_EQ(color("icon_x"), shade(2));
    // Both "icon_*" and "icon_*_big_*" match this name; the pattern with more fixed text wins.
    EXPECT_EQ(color("icon_x_big_y"), shade(3));
    EXPECT_EQ(color("icon_frame_3"), 0x330000u);  // The wildcard's text is a quality.
    // Two patterns match as well, but a full name beats every pattern, even when the extension is
    // left out.
    EXPECT_EQ(color("icon_frame_2"), shade(4));
    // A leading #, a missing extension and a different folder all lead to the same description,
    // because the file name alone identifies it.
    for (const char* name : {"ui/new/gem.png", "#gem.png", "gem", "other/gem.png"})
        EXPECT_EQ(color(name), shade(5)) << name;
    EXPECT_EQ(color("red"), shade(1)) << "names without an extension need their folder";
    // The tint is grey, so its three channels are equal and comparing the packed numbers compares
    // brightness.
    EXPECT_LT(color("get_p.png"), color("get_n.png"))
        << "the pressed state must be darker, although it has no description";
}

TEST(PictureRenderer, PatternsTakeValuesFromTheTableRowThatNamesThePicture) {
    const Colors folder;
    // Row 1 holds parallel lists, row 2 lists of one entry and row 3 plain values. All of these
    // forms must work as a source for the tint.
    folder.put("tables/heroes.jsonl", R"({"id": 1, "icons": ["boy", "man", "man"], "star": [1, 2, 3], "name": "少侠"}
{"id": 2, "icons": ["queen"], "star": [3]}
{"id": 3, "icons": "dog", "star": 2}
)");
    // The wildcard's text is searched in the columns under "rows", in their order. No table is
    // called "nowhere", so that entry must be passed over without ending the search. The tint is
    // then read from the column "star" of the row that was found.
    folder.put("pictures/a.json",
               R"({"hero/*.png": {"shape": "box", "rows": ["nowhere.icons", "heroes.icons"], "tint": "star"}})");
    Context context{folder.options()};
    EXPECT_EQ(color("hero/boy.png"), 0x110000u);
    // The name stands at indexes 1 and 2 of the list. The first match counts, so the star is 2 and
    // the colour #220000, not #330000.
    EXPECT_EQ(color("hero/man.png"), 0x220000u);  // Both lists are read at the same index.
    EXPECT_EQ(color("hero/queen.png"), 0x330000u);
    EXPECT_EQ(color("hero/dog.png"), 0x220000u);
    // No row names this picture, so "star" has no value and the default colour appears.
    EXPECT_EQ(color("hero/nobody.png"), 0x440000u);
}

TEST(PictureRenderer, AnInvalidDescriptionAffectsOnlyItsOwnPicture) {
    const Colors folder;
    // Each of the next four shapes breaks in its own way: an incomplete expression, a block
    // without its end, a shape that uses itself and a loop with far too many rounds.
    folder.put("shapes/wrong.svg", R"(<svg width="30" height="30"><rect width="{{w +}}" height="3"/></svg>)");
    folder.put("shapes/open.svg", R"(<svg width="30" height="30">{{if w}}<rect/></svg>)");
    folder.put("shapes/round.svg", R"(<svg width="30" height="30">{{use round}}</svg>)");
    folder.put("shapes/endless.svg", R"(<svg width="30" height="30">{{each i 999999}}{{end}}</svg>)");
    // This template is well formed, but its numbers are huge, infinite or not numbers at all. It
    // must be drawn without a complaint, as the check of the log below demands.
    folder.put("shapes/far.svg", R"(<svg width="30" height="30"><rect width="9" height="9" blur="99999999"
        shadow="1e30 nan 99999999 #000000"/><path d="M0 1L5 inf nan 3L-1e30 1e30" stroke="#ffffff" stroke-width="1e9"/>
        <text x="99999999" spacing="-99999999" font-size="99999999">WiW</text></svg>)");
    // This shape becomes a problem only through the option w=inf, with which it is requested
    // below.
    folder.put("shapes/hills.svg", R"(<svg width="30" height="30"><path d="{{ridge(9, 9, 1, 1)}}"/></svg>)");
    folder.put("pictures/a.json",
               "{\n\"good\": {\"shape\": \"box\", \"tint\": 1},\n\"bad\": {\"shape\" \"box\"},\n"
               "\"after\": {\"shape\": \"box\", \"tint\": 2},\n"
               "\"good\": {\"shape\": \"box\", \"tint\": 3}\n}\n");
    // The last two entries fail outside the templates: one names a shape that does not exist, the
    // other is derived from itself.
    folder.put("pictures/b.json",
               R"({"wrong": {"shape": "wrong"}, "open": {"shape": "open"}, "round": {"shape": "round"},
            "endless": {"shape": "endless"}, "hills": {"shape": "hills"}, "far": {"shape": "far"},
            "shapeless": {"shape": "nowhere"}, "self": {"like": "self"}})");
    Context context{folder.options()};
    EXPECT_EQ(color("good"), 0x110000u);
    EXPECT_EQ(color("after"), 0x220000u);
    EXPECT_TRUE(theLog().recentLinesContain("a.json, line 3"));
    EXPECT_TRUE(theLog().recentLinesContain("a.json, line 5: duplicate key \"good\""));
    // Besides the broken descriptions, this covers empty names, names of a single special
    // character and a missing picture with absurd options. Callers may rely on getting pixels and
    // a positive width for each of them.
    for (const char* name : {"bad", "wrong", "open", "round", "endless", "hills?w=inf", "far", "shapeless", "self", "",
                             "?", "#", "nobody?w=-5&h=99999999&glyph"}) {
        const RenderedPicture drawn = pictureRenderer().render(name, 1);
        ASSERT_TRUE(drawn.pixels) << name;
        EXPECT_GT(drawn.sizeInPoints.width, 0) << name;
    }
    EXPECT_FALSE(theLog().recentLinesContain("the picture far"));
    for (const char* name : {"wrong", "open", "round", "endless"})
        EXPECT_TRUE(theLog().recentLinesContain(std::string("the picture ") + name)) << name;
    pictureRenderer().render("nobody", 1);
    // The count is taken after the first request, so a message written by that request is not held
    // against the second one. The second request uses another scale, so the rule must hold across
    // scales.
    const std::size_t lines = theLog().recentLines().size();
    pictureRenderer().render("nobody", 2);
    EXPECT_EQ(theLog().recentLines().size(), lines) << "a missing picture must be logged only once";
}

TEST(PictureRenderer, SizesAreInPointsAtAnyScale) {
    const Colors folder;
    // The "size" of a description replaces the shape's own 20 by 10.
    folder.put("pictures/a.json", R"({"plain": {"shape": "box"}, "wide": {"shape": "box", "size": [90, 30]}})");
    Context context{folder.options()};
    EXPECT_EQ(pictureRenderer().sizeOf("plain"), (Size{20, 10}));
    EXPECT_EQ(pictureRenderer().sizeOf("wide"), (Size{90, 30}));
    // An option overrides the description for one dimension only; the height stays 30.
    EXPECT_EQ(pictureRenderer().sizeOf("wide?w=50"), (Size{50, 30}));
    // At scale 1.5 the surface has 90 * 1.5 = 135 by 30 * 1.5 = 45 pixels, while the size and the
    // edges are still reported in points.
    const RenderedPicture drawn = pictureRenderer().render("wide", 1.5f);
    EXPECT_EQ(drawn.sizeInPoints, (Size{90, 30}));
    EXPECT_EQ(drawn.nineSliceEdgesInPoints, (Edges{4, 3, 2, 1}));
    EXPECT_EQ(drawn.pixels->w, 135);
    EXPECT_EQ(drawn.pixels->h, 45);
    // The indexes 134 and 44 are the last column and row. The value includes an opaque alpha, so
    // the drawing must reach the very edge of the surface.
    EXPECT_EQ(pixel(drawn, 134, 44), 0xff440000u) << "the last pixel is empty";
}

TEST(PictureRenderer, ImageFilesArePreferredToDescriptions) {
    const Colors folder;
    folder.put("pictures/a.json",
               R"({"ui/flag.png": {"shape": "box", "stretch": 5}, "ui/pole.png": {"shape": "box"}})");
    folder.put("pictures/ui/flag.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="12" height="6">
            <rect width="12" height="6" fill="#00ff00"/></svg>)");
    Context context{folder.options()};
    // The description says .png and the file is an .svg, but they are matched by name. The pixels
    // and the size come from the file, whereas the edges still come from the description, where a
    // single number stands for all four.
    const RenderedPicture flag = pictureRenderer().render("#flag.png", 2);
    EXPECT_EQ(flag.sizeInPoints, (Size{12, 6}));
    EXPECT_EQ(flag.nineSliceEdgesInPoints, (Edges{5, 5, 5, 5}));
    EXPECT_EQ(flag.pixels->w, 24) << "the SVG was not rendered at the requested scale";
    EXPECT_EQ(pixel(flag, 9, 5), 0xff00ff00u);
    EXPECT_EQ(color("ui/pole.png"), 0x440000u);
    // Options after the question mark do not take part in the search for a file, and a description
    // alone does not count as one.
    EXPECT_TRUE(pictureRenderer().hasImageFile("ui/flag.png?label="));
    EXPECT_FALSE(pictureRenderer().hasImageFile("ui/pole.png"));
}

TEST(PictureRenderer, ImagesThatDeclareAHugeSizeAreRefused) {
    const Colors folder;
    Context context{folder.options()};
    // SDL_image writes directly to a path and does not create folders, so the folder has to exist
    // before the first call of paint.
    std::filesystem::create_directories(folder / "pictures");
    // The extension of the name selects the encoder. An assertion that fails in here leaves only
    // the lambda, so the test itself would continue.
    const auto paint = [&](const std::string& name, int width, int height) {
        const SurfacePtr pixels(SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24));
        const std::string file = folder / "pictures/" + name;
        ASSERT_EQ(name.ends_with("png") ? IMG_SavePNG(pixels.get(), file.c_str())
                                        : IMG_SaveJPG(pixels.get(), file.c_str(), 90),
                  0);
    };
    paint("a.png", 300, 20);
    paint("b.jpg", 300, 20);
    // These two have just 60'000 pixels in total, so it is the length of one side that must lead
    // to the refusal, not the area.
    paint("c.png", 60'000, 1);
    paint("d.jpg", 60'000, 1);
    // Without a width and a height, the size has to be taken from the viewBox.
    folder.put("pictures/e.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 20"/>)");
    folder.put("pictures/f.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="60000" height="60000"/>)");
    for (const char* name : {"a", "b", "e"}) {
        EXPECT_EQ(pictureRenderer().sizeOf(name), (Size{300, 20})) << name;
        EXPECT_EQ(pictureRenderer().render(name, 1).pixels->w, 300) << name;
    }
    // A refused image still yields a surface, one pixel wide, so callers need no special case.
    for (const char* name : {"c", "d", "f"}) EXPECT_EQ(pictureRenderer().render(name, 1).pixels->w, 1) << name;
}

// Renders all pictures with a description of their own, in several states.
TEST(PictureRenderer, EveryPictureOfTheGameCanBeDrawn) {
    // No assets folder is given, so the test depends on the working folder; the check below stops
    // it early if the catalog is nearly empty.
    Context context{LaunchOptions{.isOffscreen = true}};
    ASSERT_GT(pictureRenderer().catalog().exactDescriptions().size(), 50u)
        << "the test must run in the folder of assets/";
    for (const auto& [name, says] : pictureRenderer().catalog().exactDescriptions())
        for (const char* state : {"", "?down", "?disabled&glyph=剑&label=装备"}) {
            if (*state && pictureRenderer().sizeOf(name).height > 600) continue;  // Landscapes have no states.
            const RenderedPicture drawn = pictureRenderer().render(name + state, 0.5f);
            // Counts the pixels that are not fully transparent; the shift is evaluated before the
            // comparison.
            std::size_t seen = 0;
            for (int y = 0; y < drawn.pixels->h; ++y)
                for (int x = 0; x < drawn.pixels->w; ++x) seen += pixel(drawn, x, y) >> 24 > 0;
            const std::string shape = says["shape"].toString();
            // Such pictures may be blank as long as no glyph or label is passed, so an empty
            // result is accepted for them.
            const bool needsOptions = shape == "empty" || shape == "glyph" || says.has("label");
            EXPECT_TRUE(seen > 0 || needsOptions) << name << state;
        }
    // Every line logged since the start counts as a failure, so a description that is drawn but
    // causes a message is found too.
    for (const std::string& line : theLog().recentLines()) ADD_FAILURE() << line;
}

TEST(PictureRenderer, CharactersAreCentred) {
    Context context{LaunchOptions{.isOffscreen = true}};
    for (const char* glyph : {"剑", "一", "广", "卜", "囊", "飞"}) {
        // 60 points at scale 3 make 180 pixels, so the last index is 179.
        const RenderedPicture drawn =
            pictureRenderer().render(fmt::format("?shape=glyph&glyph={}&w=60&h=60&color=#ffffff", glyph), 3);
        // The starting values lie outside the picture, so the first bright pixel replaces all
        // four. If nothing bright is drawn they stay, and the checks below fail.
        int left = 999, right = -1, top = 999, bottom = -1;
        for (int y = 0; y < drawn.pixels->h; ++y)
            for (int x = 0; x < drawn.pixels->w; ++x)
                if ((pixel(drawn, x, y) & 0xff) > 200) {  // Shadows are darker.
                    left = std::min(left, x), right = std::max(right, x);
                    top = std::min(top, y), bottom = std::max(bottom, y);
                }
        // Compares the margins on opposite sides: if the last bright column is 150, the right
        // margin is 29 and the left one must lie between 25 and 33.
        EXPECT_NEAR(left, 179 - right, 4) << glyph;
        EXPECT_NEAR(top, 179 - bottom, 4) << glyph;
        // Keeps a tiny mark in the middle from passing as a centred character.
        EXPECT_GT(right - left, 30) << glyph;
    }
}
