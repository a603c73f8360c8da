#include "engine/Layout.h"
#include "fuzz/Fuzz.h"
#include "ui/Ui.h"

void fuzz(std::string_view input) {
    static int written = 0;
    const std::string path = fuzzFolder().put("layouts/fuzzed.xml", std::string(input));
    // Two files with the same modification time would count as one.
    std::filesystem::last_write_time(path, std::filesystem::file_time_type(std::chrono::seconds(++written)));
    Ui ui;
    (void)loadLayout("fuzzed", ui, {.sizeOverride = {640, 960}});
}
