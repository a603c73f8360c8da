#include "start/UpdatePopup.h"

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

std::string byteSizeText(double bytes) {
    if (bytes < kilobyte) return fmt::format("{:.0f}B", bytes);
    if (bytes < megabyte) return fmt::format("{}KB", int(bytes / kilobyte));
    return fmt::format("{:.2f}M", bytes / megabyte);
}

List<Json::Entry> clientRequestValues() {
    return {{"package", platform().packageName()},
            {"version", clientVersion()},
            {"packType", 1},
            {"packetTag", "1"},
            {"os", platform().systemName()}};
}

UpdatePopup::UpdatePopup(Options options)
    : Popup({.layout = "start/update", .closesOnTapBeside = false}),
      options_(std::move(options)),
      archivePath_(files().writablePath(updateArchiveName)) {
    const double size = options_.versionReply["pkgsize"].toDouble();
    const std::string told = size > 0 ? tr("@ToUpdateTips", byteSizeText(size)) : tr("@updateOfAnySize");
    ui.get<RichText>("tipLabel").setText(parseMarkup(told));
    ui.setVisible("progressRow", false);
    ui.setVisible("laterBtn",
                  wasUpdateDropped(options_.versionReply["vn"].toInt()));  // others bring what the servers rely on
    onTap("confirmBtn", [this] { startDownload(); });
    onTap("laterBtn",
          [this] {
              removeArchive();
              notifyOpener(options_.onClosed, false);
              close();
          },
          {.soundName = sfx::close});
}

void UpdatePopup::startDownload() {
    beginUpdateTrial();
    const double size = options_.versionReply["pkgsize"].toDouble();
    if (double(files().freeDiskBytes()) < roomNeeded * size)
        return showFailure(tr("@diskFull", byteSizeText(roomNeeded * size)));
    ui.get<RichText>("tipLabel").setText(tr("@zhengzaigx"));
    if (platform().isConnectionMetered()) showToast(tr("@xiazaits"));
    ui.setVisible("confirmBtn", false);
    ui.setVisible("laterBtn");
    ui.setVisible("progressRow");
    showProgress(0, size);
    Download::Options plan{
        .url = options_.versionReply["url"].toString(),
        .targetPath = archivePath_,
        .onProgress = [this, size](double done, double total) { showProgress(done, total > 0 ? total : size); },
        .onDone = [this] { startUnpacking(); },
        .onFailure = [this](const RequestError& refusal) { showFailure(refusal.message); }};
    plan.maxBytes = size > 0 ? size * rounded + more : double(files().freeDiskBytes()) / roomNeeded;
    download_.start(std::move(plan));
}

void UpdatePopup::startUnpacking() {
    unpacking_.emplace(archivePath_, files().writablePath(unpackedUpdateName));
    const double room = bytesNeededForUpdate(double(unpacking_->totalBytes()));
    if (double(files().freeDiskBytes()) < room) return showFailure(tr("@diskFull", byteSizeText(room)));
    unpackTimer_ = runEvery(0, [this] {
        const auto state = unpacking_->extractFor();
        if (state == ZipExtractor::State::InProgress) return;
        unpackTimer_.stop();
        state == ZipExtractor::State::Done ? installUnpacked() : showFailure(tr("@updateBroken"));
    });
}

void UpdatePopup::installUnpacked() {
    if (!installUnpackedUpdate(options_.versionReply["vn"].toInt())) return showFailure(tr("@updateBroken"));
    removeArchive();
    connection().clientVersion = clientVersion();
    send(request::reportUpdate, clientRequestValues(), {.isBackground = true});
    ui.get<RichText>("tipLabel").setText(tr("@gengxincg"));
    ui.setVisible("laterBtn", false);
    runAfter(readIn, [this] {
        notifyOpener(options_.onClosed, true);
        close();
    });
}

void UpdatePopup::showProgress(double loadedBytes, double totalBytes) {
    if (loadedBytes > 0 && !std::exchange(hasShownProgress_, true))
        runAfter(drawn, [] { endUpdateTrial(); });  // the bar can be seen, too
    ui.setShare("loadingBar", totalBytes > 0 ? float(loadedBytes / totalBytes) : 0);
    ui.setText("percentLabel", byteSizeText(loadedBytes));
    ui.setText("maxLabel", totalBytes > 0 ? "/" + byteSizeText(totalBytes) : "");
}

void UpdatePopup::removeArchive() {
    endUpdateTrial();  // the player has seen how it went
    unpacking_.reset();
    files().remove(updateArchiveName);
}

void UpdatePopup::showFailure(const std::string& reason) {
    removeArchive();
    ui.get<RichText>("tipLabel").setText(reason + "\n" + tr("@updateKept"));
    ui.setVisible("progressRow", false);
    ui.setText("confirmBtn", tr("@tryAgain"));
    ui.setVisible("confirmBtn");
    ui.setVisible("laterBtn");
}
