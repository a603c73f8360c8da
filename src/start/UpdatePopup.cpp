/*
 * Asks the player about an offered update, then downloads, unpacks and installs it while the popup
 * stays open. startDownload() leads to unpackThenInstall() by callback, and that repeats small
 * extraction steps until installUnpackedAndClose() can run. Failures meet in abortUpdate(), which
 * removes the archive and offers another try from the start. A crash watch covers each attempt
 * until shortly after the first bytes arrive, so a crash that an installed update causes here
 * counts as a failed start.
 */
#include "start/UpdatePopup.h"

#include <filesystem>

#include "data/Texts.h"
#include "engine/Files.h"
#include "game/Core/Platform.h"
#include "net/ConnectionDetails.h"
#include "net/requests/Account.h"
#include "start/Updates.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {
constexpr double kilobyte = 1024, megabyte = kilobyte * kilobyte;
// The size that the version server announces is rounded, so the download may be this much larger.
constexpr double sizeTolerance = 1.1, extraBytes = 1e6;
// An installation needs space for the archive, the unpacked files and the old files.
constexpr double spacePerArchiveByte = 3;
constexpr double secondsToRead = 1, secondsUntilDrawn = 0.5;
}  // namespace

std::string byteSizeText(double bytes) {
    if (bytes < kilobyte) return fmt::format("{:.0f}B", bytes);
    // Kilobytes are cut, not rounded: 2047 bytes give 1KB. From 1048576 bytes on, two decimals are
    // shown, so 1572864 gives 1.50M.
    if (bytes < megabyte) return fmt::format("{}KB", int(bytes / kilobyte));
    return fmt::format("{:.2f}M", bytes / megabyte);
}

List<Json::Entry> versionRequestValues() {
    return {{"package", platform().packageName()},
            {"version", clientVersion()},
            {"packType", 1},
            {"packetTag", "1"},
            {"os", platform().systemCode()}};
}

UpdatePopup::UpdatePopup(Options options)
    : Popup({.layout = "start/update", .closesOnTapOutside = false}),
      options_(std::move(options)),
      archivePath_(files().pathInDataFolder(updateArchiveName)) {
    const double size = options_.versionReply["pkgsize"].toDouble();
    const std::string question = size > 0 ? tr("@ToUpdateTips", byteSizeText(size)) : tr("@updateOfAnySize");
    ui.get<RichText>("tipLabel").setText(parseMarkup(question));
    ui.setVisible("progressRow", false);
    // Servers rely on updates, so the player can decline only one that has failed before.
    ui.setVisible("laterBtn", isLastFaultyUpdate(options_.versionReply["vn"].toInt()));
    onTap("confirmBtn", [this] { startDownload(); });
    onTap("laterBtn",
          [this] {
              removeArchiveAndEndCrashWatch();
              notifyOpener(options_.onClosed, false);
              close();
          },
          {.soundName = sfx::close});
}

void UpdatePopup::startDownload() {
    beginPregameCrashWatch();
    // Each attempt begins a new watch, so its first bytes must be able to end that one as well.
    hasReceivedBytes_ = false;
    const double size = options_.versionReply["pkgsize"].toDouble();
    // This is an estimate made before the download: an archive of 100 MB asks for 300 MB.
    // unpackThenInstall() checks again when the unpacked size is known.
    if (double(files().freeDiskBytes()) < spacePerArchiveByte * size)
        return abortUpdate(tr("@diskFull", byteSizeText(spacePerArchiveByte * size)));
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
        .onDone = [this] { unpackThenInstall(); },
        .onFailure = [this](const RequestError& error) { abortUpdate(error.message); }};
    // The limit for an announced 20,000,000 bytes is 22,000,000 + 1,000,000 = 23,000,000. If no
    // size was announced, the check above had nothing to compare, so a third of the free disk is
    // the limit.
    plan.maxBytes =
        size > 0 ? size * sizeTolerance + extraBytes : double(files().freeDiskBytes()) / spacePerArchiveByte;
    download_.start(std::move(plan));
}

void UpdatePopup::unpackThenInstall() {
    zipExtractor_.emplace(archivePath_, files().pathInDataFolder(unpackedUpdateFolder));
    // The archive is on the disk by now and isn't counted again. The sum adds the installed update
    // to the unpacked files, because unchanged files are copied from it: 30 MB unpacked and 50 MB
    // installed need 80 MB.
    const double room = bytesNeededForUpdate(double(zipExtractor_->totalBytes()));
    if (double(files().freeDiskBytes()) < room) return abortUpdate(tr("@diskFull", byteSizeText(room)));
    unpackingTask_ = runEvery(0, [this] {
        const auto state = zipExtractor_->extractFor();
        if (state == ZipExtractor::State::InProgress) return;
        // Both ways on reset zipExtractor_, so no further step may run after this one.
        unpackingTask_.stop();
        state == ZipExtractor::State::Done ? installUnpackedAndClose() : abortUpdate(tr("@updateBroken"));
    });
}

void UpdatePopup::installUnpackedAndClose() {
    // The unpacked folder is renamed or removed by this call, whatever its result, so only the
    // archive remains to be cleared away.
    if (!installUnpackedUpdate(options_.versionReply["vn"].toInt())) return abortUpdate(tr("@updateBroken"));
    removeArchiveAndEndCrashWatch();
    // The installation has changed what clientVersion() returns. Read before it, the old number
    // would go into the connection details.
    connectionDetails().clientVersion = clientVersion();
    send(request::reportUpdate, versionRequestValues(), {.isBackground = true});
    ui.get<RichText>("tipLabel").setText(tr("@gengxincg"));
    ui.setVisible("laterBtn", false);
    runAfter(secondsToRead, [this] {
        notifyOpener(options_.onClosed, true);
        close();
    });
}

void UpdatePopup::showProgress(double loadedBytes, double totalBytes) {
    // The flag lets only the first bytes of an attempt start the timer. The callback captures
    // nothing, so it doesn't touch the popup.
    if (loadedBytes > 0 && !std::exchange(hasReceivedBytes_, true))
        runAfter(secondsUntilDrawn, [] { endPregameCrashWatch(); });
    ui.setShare("loadingBar", totalBytes > 0 ? float(loadedBytes / totalBytes) : 0);
    ui.setText("percentLabel", byteSizeText(loadedBytes));
    ui.setText("maxLabel", totalBytes > 0 ? "/" + byteSizeText(totalBytes) : "");
}

void UpdatePopup::removeArchiveAndEndCrashWatch() {
    // Without this, a mark left by a declined or failed attempt would count as a failed start next
    // time. The call has no effect while the watch of the first screen runs.
    endPregameCrashWatch();
    zipExtractor_.reset();
    files().removeFromDataFolder(updateArchiveName);
}

void UpdatePopup::abortUpdate(const std::string& reason) {
    removeArchiveAndEndCrashWatch();
    ui.get<RichText>("tipLabel").setText(reason + "\n" + tr("@updateKept"));
    ui.setVisible("progressRow", false);
    ui.setText("confirmBtn", tr("@tryAgain"));
    ui.setVisible("confirmBtn");
    ui.setVisible("laterBtn");
}
