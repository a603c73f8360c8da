/*
 * Lays a band with a title and a name over a screen, one level below popups, where it unfolds,
 * waits, fades and destroys itself.
 */
#include "game/Campaign/OpenedBanner.h"

#include "ui/Popup.h"

void showOpenedBanner(Widget& screen, const std::string& title, const std::string& name) {
    Ui ui;
    Node& band = screen.addChild(loadLayout("campaign/opened", ui),
                                 {.parentAnchor = Point{0.5f, 0.4f}, .zOrder = zLevel::popup - 1});
    ui.setText("titleLabel", title);
    ui.setText("nameLabel", name);
    band.setScale(1, 0);
    screen.runAction(band, sequence(scaleTo(0.2, 1, Easing::Back), wait(1.5), fadeTo(1, 0), destroySelf()));
}
