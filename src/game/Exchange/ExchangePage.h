#pragma once
#include "data/Reward.h"
#include "engine/List.h"
#include "ui/CostView.h"
#include "ui/Page.h"
#include "ui/Period.h"
#include "ui/RowList.h"

// Things of any kind are given for others, as the servers offer it: several for one, each offer a few times.
class ExchangePage : public Page {
public:
    explicit ExchangePage(Size size);
    void renew() override;

private:
    struct Offer {
        int id = 0;  // of the servers
        std::string title;
        int inAll = 0, left = 0;  // how often
        List<Cost> takes;
        List<Reward> gives;

        void load(const Value& told);  // as far as a reply tells it
    };

    void bind(Ui& row, const Offer& offer) const;
    void exchange(const Offer& offer);
    void preview();

    Period period_;
    List<Offer> offers_;
    RowList<Offer> rows_;
};
