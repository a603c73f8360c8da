#include "ui/CountBox.h"

#include "engine/Element.h"
#include "ui/CountStepper.h"
#include "ui/Toast.h"

CountBox::CountBox(Options options) : Popup({.layout = "public/count_box"}) {
    ui.text("titleLabel", options.title);
    ui.get<RichText>("textLabel").setWords(std::move(options.text));
    auto& stepper = ui.get<CountStepper>("stepper");
    stepper.open({.most = options.most,
                  .full = std::move(options.full),
                  .changed = [this, cost = std::move(options.cost)](int count) {
                      if (cost) ui.get<RichText>("costLabel").setWords(cost(count));
                      ui.enable("confirmBtn", count > 0);
                  }});
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
    onTap("confirmBtn", [this, &stepper, refuse = std::move(options.refuse), done = std::move(options.done)] {
        if (const std::string why = refuse ? refuse(stepper.count()) : ""; !why.empty()) return toast(why);
        tell(done, stepper.count());
        close();
    });
}
