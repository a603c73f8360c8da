#pragma once
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Canvas.h"
#include "engine/ChinesePictureLabels.h"
#include "engine/Context.h"
#include "engine/DescriptionCatalog.h"
#include "engine/Geometry.h"
#include "engine/Json.h"
#include "engine/TemplateFiller.h"

struct RenderedPicture {
    SurfacePtr pixels;  // The format is ARGB8888 without premultiplied alpha.
    Size sizeInPoints;
    Edges nineSliceEdgesInPoints;  // These parts keep their size when the picture is stretched.
};

// Adds an option to a picture's name: "tab" with "selected" becomes "tab?selected".
std::string withPictureOption(const std::string& pictureName, const std::string& option);
// Parses the options of a name. The value of an option without one is "1".
TemplateValues pictureOptions(const std::string& pictureName);

// Renders the pictures of the game by their names, sharp at any scale: from an image file of that name if there is one,
// otherwise from the description in assets/pictures. An unknown name becomes a plain tile.
// A name can have options: "seal/red?glyph=剑&label=装备", "button/jade?w=200&down".
class PictureRenderer {
public:
    PictureRenderer();
    RenderedPicture render(const std::string& pictureName, float pixelsPerPoint);
    Size sizeOf(const std::string& pictureName);
    bool hasImageFile(const std::string& pictureName) { return !planFor(pictureName).imagePath.empty(); }
    const DescriptionCatalog& catalog() const { return catalog_; }
    void reloadDescriptions();

private:
    struct SvgTemplate {
        TemplateValues defaultValues;  // These are the attributes of the <svg> element.
        std::string body;
    };
    struct RenderPlan {
        std::string imagePath;               // If this is empty, the shape is drawn instead.
        const SvgTemplate* shape = nullptr;  // Without a shape, the picture is a plain area.
        TemplateValues values;
        Size size;
        Edges nineSliceEdges;
    };
    // The row of a game table that describes a picture. A cell can list several pictures; the other cells then list
    // their values in the same order.
    struct GameTableRow {
        Json cellsByColumn;
        std::size_t pictureIndexWithinCells = 0;
    };

    RenderPlan planFor(const std::string& pictureName);
    RenderPlan planFor(const DescriptionCatalog::DescriptionMatch& match, const std::string& pictureName,
                       const TemplateValues& options);
    RenderPlan planForImage(const std::string& imagePath, const Json& description, const TemplateValues& options);
    std::string findImageFile(std::string_view pictureName);
    Json resolveInheritance(Json description) const;
    void addDescribedValues(TemplateValues& values, const Json& description,
                            const DescriptionCatalog::DescriptionMatch& match, const std::string& pictureName);
    void addTintColors(TemplateValues& values) const;
    const SvgTemplate* findShape(const std::string& shapeName);
    // The paths have the form "table.column".
    const GameTableRow* findGameTableRow(const Json& columnPaths, const std::string& cellText);

    RenderedPicture render(const RenderPlan& plan, const std::string& pictureName, float pixelsPerPoint);
    SurfacePtr renderShape(const RenderPlan& plan, const std::string& pictureName, int width, int height);

    DescriptionCatalog catalog_;
    ChinesePictureLabels chineseLabels_;
    TemplateValues colorsByTintAndPart_;              // The keys have the form "jade.light".
    std::vector<std::string> tintNamesFromQuality1_;  // The first tint is that of quality 1.
    std::unordered_map<std::string, SvgTemplate> shapes_;
    std::unordered_map<std::string, Json> tables_;
    std::unordered_map<std::string, std::unordered_map<std::string, GameTableRow>> rowsByColumnPath_;
    std::unordered_map<std::string, std::set<std::string>> imageAssetPathsByFolder_;
    std::unordered_map<std::string, Size> sizesByNameOrImagePath_;
};

inline PictureRenderer& pictureRenderer() {
    return context().service<PictureRenderer>();
}
