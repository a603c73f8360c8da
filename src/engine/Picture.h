#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Text.h"

struct Texture;

// Shows a picture by its name. Without an explicit size, the node has the picture's own size. Otherwise the picture is
// stretched, except for the nine-slice edges that it may define.
class Picture : public Node {
public:
    explicit Picture(std::string pictureName = {});
    Picture(std::string pictureName, Size size);
    void setPicture(const std::string& pictureName);
    const std::string& pictureName() const { return pictureName_; }
    void setMirrored(bool mirrored);

protected:
    void draw(Painter& painter) override;
    void onSizeChanged() override { hasExplicitSize_ = true; }

private:
    std::string pictureName_;
    std::shared_ptr<Texture> texture_, greyscaleTexture_;
    bool hasExplicitSize_ = false, isMirrored_ = false;
};

// A progress bar. It shows a part of a picture, which is clipped and not scaled.
class Gauge : public Picture {
public:
    using Picture::Picture;
    void setShare(float filledShare);  // From 0 to 1.
    float filledShare() const { return filledShare_; }
    void setFillSide(Align side) {
        fillSide_ = side;
        requestRedraw();
    }

protected:
    void draw(Painter& painter) override;

private:
    float filledShare_ = 1;
    Align fillSide_ = Align::Left;
};

// An area of a single colour. The nodes below are visible and get touches where it has holes.
class ColorLayer : public Node {
public:
    explicit ColorLayer(Size size = {}, AdaptiveColor color = Color()) : Node(size), color_(color) {}
    void setHoles(std::vector<Rect> holes);
    bool hitTest(Point localPoint) const override;

protected:
    void draw(Painter& painter) override;

private:
    AdaptiveColor color_;
    std::vector<Rect> holes_;
};

// Draws lines and dots.
class LinesAndDots : public Node {
public:
    using Node::Node;
    void addLine(Point from, Point to, float width, Color color);
    void addDot(Point center, float radius, Color color);
    void clear();

protected:
    void draw(Painter& painter) override;

private:
    struct LineOrDot {
        Point from, to;
        float lineWidthOrRadius;
        Color color;
        bool isDot;
    };
    std::vector<LineOrDot> shapes_;
};
