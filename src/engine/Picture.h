#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Text.h"

struct Texture;

// A picture by its name. It is as large as it was drawn, unless it is given a size: then its edges stay as they are and
// the middle stretches, or all of it where the picture names no edges.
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

// A picture of which only a part shows, cut and not squeezed: life, experience, a download.
class Gauge : public Picture {
public:
    using Picture::Picture;
    void setShare(float filledShare);  // 0 to 1
    float share() const { return share_; }
    void setFillSide(Align side) { fillSide_ = side; }

protected:
    void draw(Painter& painter) override;

private:
    float share_ = 1;
    Align fillSide_ = Align::Left;
};

// A plain colour. Where it has holes, what lies below shows and takes touches.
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

// Lines and dots.
class VectorDrawing : public Node {
public:
    using Node::Node;
    void addLine(Point from, Point to, float width, Color color);
    void addDot(Point center, float radius, Color color);
    void clear();

protected:
    void draw(Painter& painter) override;

private:
    struct Shape {
        Point from, to;
        float lineWidthOrRadius;
        Color color;
        bool isDot;
    };
    std::vector<Shape> shapes_;
};
