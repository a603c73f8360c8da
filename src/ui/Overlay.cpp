/*
 * Keeps one layer for messages on the top scene, and moves it there whenever it is asked for or
 * the scenes change.
 */
#include "ui/Overlay.h"

#include "engine/SceneManager.h"
#include "ui/Popup.h"

namespace {

class Overlay {
public:
    Overlay() {
        changes_.onNotice("scene.changes", [this] { follow(); });
    }
    Widget& layer() {
        // Empty at first, and again if a scene was destroyed with the layer in it.
        if (!layer_) {
            waiting_ = std::make_unique<Widget>(scenes().sizeForNewScene());
            waiting_->setZOrder(zLevel::messages);
            layer_ = *waiting_;
        }
        follow();
        return *layer_;
    }

private:
    void follow() {
        Scene* scene = scenes().topScene();
        if (!scene || !layer_ || layer_->parent() == scene) return;
        // The first scene takes over the ownership; later the layer moves from scene to scene.
        if (waiting_)
            scene->addChild(std::move(waiting_));
        else
            layer_->moveToParentInPlace(*scene);
        layer_->setSize(scene->size());
    }

    // Owns the layer until there is a scene.
    std::unique_ptr<Widget> waiting_;
    WeakRef<Widget> layer_;
    Scope changes_;
};

}  // namespace

Widget& overlay() {
    return context().service<Overlay>().layer();
}
