#include "ui/Overlay.h"

#include "engine/Stage.h"
#include "ui/Popup.h"

namespace {

class Overlay {
public:
    Overlay() {
        changes_.on("stage.changes", [this] { follow(); });
    }
    Widget& layer() {
        if (!layer_) {
            waiting_ = std::make_unique<Widget>(stage().size());
            waiting_->setZ(above::tip);
            layer_ = *waiting_;
        }
        follow();
        return *layer_;
    }

private:
    void follow() {
        Scene* scene = stage().scene();
        if (!scene || !layer_ || layer_->parent() == scene) return;
        if (waiting_)
            scene->add(std::move(waiting_));
        else
            layer_->setParent(*scene);
        layer_->setSize(scene->size());
    }

    std::unique_ptr<Widget> waiting_;  // for the first scene
    Ref<Widget> layer_;
    Scope changes_;
};

}  // namespace

Widget& overlay() {
    return context().service<Overlay>().layer();
}
