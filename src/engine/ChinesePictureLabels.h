#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Chinese labels for the names of pictures, so that a picture without a description can show what it stands for.
// Each entry of assets/shapes/words.json has a label and, if needed, a single character: "beibao": "背包 囊".
class ChinesePictureLabels {
public:
    void readFile(const std::string& fileName);
    std::string chineseLabel(std::string_view pictureName) const;     // Returns "" if no part of the name is known.
    std::string glyphOrInitials(std::string_view pictureName) const;  // An unknown name is shortened to its initials.

private:
    enum class Form { Label, Glyph };
    std::string chineseForLastKnownPart(const std::vector<std::string>& nameParts, Form form) const;
    std::string chineseForPart(std::string_view namePart, Form form) const;

    std::unordered_map<std::string, std::string> labelAndGlyphByWord_;
};
