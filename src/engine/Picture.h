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
    explicit Picture(std::string name = {});
    Picture(std::string name, Size size);
    void setPicture(const std::string& name);
    const std::string& picture() const { return picture_; }
    void setMirrored(bool mirrored);

protected:
    void draw(Painter& painter) override;
    void onSize() override { sized_ = true; }

private:
    std::string picture_;
    std::shared_ptr<Texture> texture_, greyed_;
    bool sized_ = false, mirrored_ = false;
};

// A picture of which only a part shows, cut and not squeezed: life, experience, a download.
class Gauge : public Picture {
public:
    using Picture::Picture;
    void setShare(float share);  // 0 to 1
    float share() const { return share_; }
    void fillFrom(Align side) { from_ = side; }

protected:
    void draw(Painter& painter) override;

private:
    float share_ = 1;
    Align from_ = Align::Left;
};

// A plain colour. Where it has holes, what lies below shows and takes touches.
class ColorLayer : public Node {
public:
    explicit ColorLayer(Size size = {}, Ink fill = Color()) : Node(size), fill_(fill) {}
    void setHoles(std::vector<Rect> holes);
    bool covers(Point local) const override;

protected:
    void draw(Painter& painter) override;

private:
    Ink fill_;
    std::vector<Rect> holes_;
};

// Lines and dots.
class Sketch : public Node {
public:
    using Node::Node;
    void line(Point from, Point to, float width, Color color);
    void dot(Point middle, float radius, Color color);
    void clear();

protected:
    void draw(Painter& painter) override;

private:
    struct Stroke {
        Point from, to;
        float width;
        Color color;
        bool round;
    };
    std::vector<Stroke> strokes_;
};
