#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>

using StencilValues = std::map<std::string, std::string, std::less<>>;

// A text with holes in double braces, filled from named words:
//   {{w / 2 - 4}}  {{mix(light, '#000000', 0.3)}}                  a number, a colour or a word
//   {{if label}} … {{else}} … {{end}}   {{each i 12}} … {{end}}    parts that are left out or repeated
//   {{let x = random(0, w, 1)}}   {{use pagoda}}                   a word of its own, another stencil inside this one
// Random numbers depend on the word `randomSeed` alone, so the same words always give the same text.
class Stencil {
public:
    using FindStencil = std::function<std::string(std::string_view name)>;
    Stencil(StencilValues values, const StencilValues& commonValues, FindStencil findStencil);
    std::string fill(std::string_view stencilText);  // throws std::runtime_error where the text makes no sense

private:
    friend class Expression;
    std::string_view value(std::string_view name) const;

    struct Cursor;
    void processBlock(Cursor& cursor, bool writesOutput);
    void processIf(Cursor& cursor, std::string_view condition, bool writesOutput);
    void processEach(Cursor& cursor, std::string_view loopHeader, bool writesOutput);
    void fillPlaceholder(Cursor& cursor, std::string_view placeholder);

    StencilValues values_;
    const StencilValues& commonValues_;
    FindStencil findStencil_;
    int includeDepth_ = 0, blockDepth_ = 0, blockCount_ = 0;
};
