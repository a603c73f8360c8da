#pragma once
#include "engine/Archive.h"
#include "engine/List.h"
#include "net/Download.h"
#include "ui/Popup.h"

// Offers an update, fetches it and puts it in. Whatever goes wrong, the version that is there stays as it is, and the
// player may try again or go on playing; he need not wait for a slow network, either.
class UpdateBox : public Popup {
public:
    struct Options {
        Value offer;  // the reply of the version server
        std::function<void(bool updated)> done;
    };
    explicit UpdateBox(Options options);

protected:
    void back() override {}

private:
    void fetch();
    void unpack();
    void install();
    void showProgress(double done, double total);
    void tidy();
    void fail(const std::string& why);

    Options options_;
    const std::string archive_;
    Download download_;
    std::optional<Unpacking> unpacking_;
    Running working_;
    bool filled_ = false;  // the bar, by the first that came
};

std::string sizeText(double bytes);  // 512B, 3KB, 1.50M

List<Value::Entry> aboutClient();  // what the version server wants to know
