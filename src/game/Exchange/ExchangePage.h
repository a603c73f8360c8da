#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/ActivityPeriod.h"
#include "ui/CostView.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Things of any kind are given for others, as the servers offer it: several for one, each offer a few times.
class ExchangePage : public Page {
public:
    explicit ExchangePage(Size size);
    void refetch() override;

private:
    struct Offer {
        int id = 0;  // of the servers
        std::string title;
        int maxCount = 0, remainingCount = 0;  // how often
        List<ItemCost> costs;
        List<ItemStack> rewards;

        void load(const Json& record);  // as far as a reply tells it
    };

    void fillRow(Ui& row, const Offer& offer) const;
    void exchange(const Offer& offer);
    void showPreview();

    ActivityPeriod period_;
    List<Offer> offers_;
    RowList<Offer> rows_;
};
