/*
 * Leads the player through an update in one popup: question, download, unpacking, installation.
 * Each stage starts the next when it succeeds: fetch() gives unpack() to the download as its
 * callback, and unpack() runs install() after its last step. Trouble on the way goes to fail(),
 * which tidies up and brings the confirm button back, so a new try starts again at fetch(). The
 * opener hears through options_.done whether an update was put in, just before the popup closes.
 */
#include "start/UpdateBox.h"

#include <filesystem>

#include "data/Texts.h"
#include "engine/Files.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "net/requests/Account.h"
#include "start/Updates.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {
constexpr double kilobyte = 1024, megabyte = kilobyte * kilobyte;
constexpr double rounded = 1.1, more = 1e6;  // the announced size is what the player reads, and may be inexact
constexpr double roomNeeded = 3;             // times the archive, which lies beside its files and the old ones
constexpr double readIn = 1, drawn = 0.5;
}  // namespace

std::string sizeText(double bytes) {
    if (bytes < kilobyte) return fmt::format("{:.0f}B", bytes);
    // The cast drops the fraction, so 1536 bytes read as 1KB and 1048575 as 1023KB.
    if (bytes < megabyte) return fmt::format("{}KB", int(bytes / kilobyte));
    return fmt::format("{:.2f}M", bytes / megabyte);
}

List<Value::Entry> aboutClient() {
    return {{"package", platform().package()},
            {"version", clientVersion()},
            {"packType", 1},
            {"packetTag", "1"},
            {"os", platform().system()}};
}

UpdateBox::UpdateBox(Options options)
    : Popup({.layout = "start/update", .closesOnShade = false}),
      options_(std::move(options)),
      archive_(files().writable(updateArchive)) {
    const double size = options_.offer["pkgsize"].toDouble();
    const std::string told = size > 0 ? tr("@ToUpdateTips", sizeText(size)) : tr("@updateOfAnySize");
    ui.get<RichText>("tipLabel").setWords(markup(told));
    ui.show("progressRow", false);
    ui.show("laterBtn", wasDropped(options_.offer["vn"].toInt()));  // others bring what the servers rely on
    onTap("confirmBtn", [this] { fetch(); });
    onTap("laterBtn",
          [this] {
              tidy();
              tell(options_.done, false);
              close();
          },
          {.sound = sfx::close});
}

void UpdateBox::fetch() {
    beginTrial();
    const double size = options_.offer["pkgsize"].toDouble();
    // An offer without a size gives 0 here and passes, so the limit set for the download below has
    // to keep the room free.
    if (double(files().freeSpace()) < roomNeeded * size) return fail(tr("@diskFull", sizeText(roomNeeded * size)));
    ui.get<RichText>("tipLabel").setWords(tr("@zhengzaigx"));
    if (platform().metered()) toast(tr("@xiazaits"));
    ui.show("confirmBtn", false);
    ui.show("laterBtn");
    ui.show("progressRow");
    showProgress(0, size);
    Download::Plan plan{
        .url = options_.offer["url"].toString(),
        .saveTo = archive_,
        .progress = [this, size](double done, double total) { showProgress(done, total > 0 ? total : size); },
        .done = [this] { unpack(); },
        .failed = [this](const Refusal& refusal) { fail(refusal.text); }};
    // An announced size of 10,000,000 bytes allows 10,000,000 * 1.1 + 1,000,000 = 12,000,000.
    // Without a size the archive may take a third of the free space: 900 MB free allow 300 MB, and
    // the rest stays for the unpacked and the old files.
    plan.most = size > 0 ? size * rounded + more : double(files().freeSpace()) / roomNeeded;
    download_.start(std::move(plan));
}

void UpdateBox::unpack() {
    unpacking_.emplace(archive_, files().writable(unpackedUpdate));
    const double room = roomForUpdate(double(unpacking_->total()));
    if (double(files().freeSpace()) < room) return fail(tr("@diskFull", sizeText(room)));
    working_ = every(0, [this] {
        const auto state = unpacking_->step();
        if (state == Unpacking::State::Working) return;
        // The repeated steps stop first, since install() and fail() both destroy unpacking_
        // through tidy().
        working_.stop();
        state == Unpacking::State::Done ? install() : fail(tr("@updateBroken"));
    });
}

void UpdateBox::install() {
    if (!installUpdate(options_.offer["vn"].toInt())) return fail(tr("@updateBroken"));
    tidy();
    // clientVersion() is asked again after the installation, so that the connection and the report
    // below carry the new number.
    connection().version = clientVersion();
    send(request::reportUpdate, aboutClient(), {.quiet = true});
    ui.get<RichText>("tipLabel").setWords(tr("@gengxincg"));
    ui.show("laterBtn", false);
    after(readIn, [this] {
        tell(options_.done, true);
        close();
    });
}

void UpdateBox::showProgress(double done, double total) {
    // std::exchange returns the former value, so only the first call with bytes sets the timer.
    // The showProgress(0, size) in fetch() doesn't count.
    if (done > 0 && !std::exchange(filled_, true)) after(drawn, [] { endTrial(); });  // the bar can be seen, too
    ui.share("loadingBar", total > 0 ? float(done / total) : 0);
    ui.text("percentLabel", sizeText(done));
    ui.text("maxLabel", total > 0 ? "/" + sizeText(total) : "");
}

void UpdateBox::tidy() {
    endTrial();  // the player has seen how it went
    unpacking_.reset();
    files().remove(updateArchive);
}

void UpdateBox::fail(const std::string& why) {
    tidy();
    ui.get<RichText>("tipLabel").setWords(why + "\n" + tr("@updateKept"));
    ui.show("progressRow", false);
    ui.text("confirmBtn", tr("@tryAgain"));
    ui.show("confirmBtn");
    ui.show("laterBtn");
}
