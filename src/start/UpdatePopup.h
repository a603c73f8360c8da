#pragma once
#include "engine/List.h"
#include "engine/ZipExtractor.h"
#include "net/Download.h"
#include "ui/Popup.h"

// Offers an update, fetches it and puts it in. Whatever goes wrong, the version that is there stays as it is, and the
// player may try again or go on playing; he need not wait for a slow network, either.
class UpdatePopup : public Popup {
public:
    struct Options {
        Json versionReply;  // the reply of the version server
        std::function<void(bool updated)> onClosed;
    };
    explicit UpdatePopup(Options options);

protected:
    void goBack() override {}

private:
    void startDownload();
    void startUnpacking();
    void installUnpacked();
    void showProgress(double loadedBytes, double totalBytes);
    void removeArchive();
    void showFailure(const std::string& reason);

    Options options_;
    const std::string archivePath_;
    Download download_;
    std::optional<ZipExtractor> unpacking_;
    TaskHandle unpackTimer_;
    bool hasShownProgress_ = false;  // the bar, by the first that came
};

std::string byteSizeText(double bytes);  // 512B, 3KB, 1.50M

List<Json::Entry> clientRequestValues();  // what the version server wants to know
