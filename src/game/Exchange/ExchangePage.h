#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/ActivityCountdown.h"
#include "ui/CostView.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Lists the server's exchange offers. Each offer takes several items and gives others, a limited number of times.
class ExchangePage : public Page {
public:
    explicit ExchangePage(Size size);
    void refetch() override;

private:
    struct Offer {
        int id = 0;
        std::string title;
        int maxExchanges = 0, remainingExchanges = 0;
        List<ItemCost> costs;
        List<ItemStack> rewards;

        // Keeps the old values of whatever the record lacks.
        void updateFrom(const Json& record);
    };

    void fillRow(Ui& row, const Offer& offer) const;
    void confirmExchange(const Offer& offer);
    void fetchAndShowPossibleRewards();

    ActivityCountdown endCountdown_;
    List<Offer> offers_;
    RowList<Offer> rows_;
};
