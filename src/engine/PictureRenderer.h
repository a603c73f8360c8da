#pragma once
#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Canvas.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/Json.h"
#include "engine/PictureCatalog.h"
#include "engine/PictureNameTranslator.h"
#include "engine/Stencil.h"

// A picture as the client draws it: pixels at the screen's scale, and what a layout needs to know of it.
struct RenderedPicture {
    SurfacePtr pixels;     // ARGB8888, straight alpha
    Size size;             // in design points
    Edges nineSliceEdges;  // what a nine-part picture keeps unstretched, in design points
};

// The name of a picture with one more detail: "tab" with "selected" is "tab?selected".
std::string withPictureOption(const std::string& pictureName, const std::string& option);

// Draws every picture of the game by its name, sharp at any scale: from an image file of that name if somebody has
// painted one, else from what assets/pictures says. It never fails; an unknown name is a plain tile.
// A name can carry details: "seal/red?glyph=剑&label=装备", "button/jade?w=200&down".
class PictureRenderer {
public:
    PictureRenderer();
    RenderedPicture render(const std::string& pictureName, float pixelsPerPoint);  // scale: pixels per design point
    Size sizeOf(const std::string& pictureName);                                   // without drawing
    bool hasImageFile(const std::string& pictureName) { return !planFor(pictureName).imagePath.empty(); }
    const PictureCatalog& catalog() const { return catalog_; }
    void reloadDescriptions();  // after an update

    // Where families find the rows that tell of their members: the package's files, unless somebody has read them
    // already.
    std::function<Json(const std::string& table)> readTable;

private:
    struct SvgShape {
        StencilValues defaultValues;  // what its first line says
        std::string body;
    };
    struct RenderPlan {
        std::string imagePath;  // a painted picture, or
        const SvgShape* shape = nullptr;
        StencilValues values;
        Size size;
        Edges nineSliceEdges;
    };
    struct TableRow {
        Json columns;
        std::size_t nameIndex = 0;  // in the list where the name was found
    };

    RenderPlan planFor(const std::string& pictureName);
    RenderPlan planFor(const PictureCatalog::Entry& match, const std::string& pictureName,
                       const StencilValues& options);
    RenderPlan planForImage(const std::string& imagePath, const Json& description, const StencilValues& options);
    std::string findImageFile(std::string_view pictureName);
    Json resolveInheritance(Json description) const;
    void addDescribedValues(StencilValues& values, const Json& description, const PictureCatalog::Entry& match,
                            const std::string& pictureName);
    void addTintColors(StencilValues& values) const;
    const SvgShape* findShape(const std::string& shapeName);
    const TableRow* findTableRow(const Json& columnPaths, const std::string& cellText);

    RenderedPicture render(const RenderPlan& plan, const std::string& pictureName, float pixelsPerPoint);
    SurfacePtr renderShape(const RenderPlan& plan, const std::string& pictureName, int width, int height);

    PictureCatalog catalog_;
    PictureNameTranslator nameTranslator_;
    StencilValues tintColors_;               // all tints, as "jade.light"
    std::vector<std::string> qualityTints_;  // the tints of quality 1 to 6
    std::unordered_map<std::string, SvgShape> shapes_;
    std::unordered_map<std::string, Json> tables_;                                             // tables
    std::unordered_map<std::string, std::unordered_map<std::string, TableRow>> rowsByColumn_;  // by "table.column"
    std::unordered_map<std::string, std::set<std::string>> imageFilesByFolder_;                // files by their folder
    std::unordered_map<std::string, Size> knownSizes_;
};

inline PictureRenderer& pictureRenderer() {
    return context().service<PictureRenderer>();
}
