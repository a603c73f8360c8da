/*
 * Shows a band with a title and a name over a screen; it unfolds, stays for 1.5 seconds, fades and
 * removes itself.
 */
#include "game/Campaign/Opened.h"

#include "ui/Popup.h"

void tellOpened(Widget& screen, const std::string& title, const std::string& name) {
    Ui ui;
    Node& band = screen.add(loadLayout("campaign/opened", ui), {.from = Point{0.5f, 0.4f}, .z = above::popup - 1});
    ui.text("titleLabel", title);
    ui.text("nameLabel", name);
    band.setScale(1, 0);
    screen.run(band, sequence(scaleTo(0.2, 1, Ease::Back), wait(1.5), fadeTo(1, 0), removeSelf()));
}
