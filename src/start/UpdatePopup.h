#pragma once
#include "engine/List.h"
#include "engine/ZipExtractor.h"
#include "net/Download.h"
#include "ui/Popup.h"

// Offers an update, downloads and installs it. If anything fails, the present version stays as it is, and the player
// can try again or play without the update.
class UpdatePopup : public Popup {
public:
    struct Options {
        Json versionReply;
        std::function<void(bool updated)> onClosed;
    };
    explicit UpdatePopup(Options options);

protected:
    void goBack() override {}

private:
    void startDownload();
    void unpackThenInstall();
    void installUnpackedAndClose();
    void showProgress(double loadedBytes, double totalBytes);
    void removeArchiveAndEndCrashWatch();
    void abortUpdate(const std::string& reason);

    Options options_;
    const std::string archivePath_;
    Download download_;
    std::optional<ZipExtractor> zipExtractor_;
    TaskHandle unpackingTask_;
    bool hasReceivedBytes_ = false;
};

std::string byteSizeText(double bytes);  // 512B, 3KB, 1.50M

// The values that requests to the version server carry.
List<Json::Entry> versionRequestValues();
