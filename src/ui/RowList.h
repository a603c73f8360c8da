#pragma once
#include <any>
#include <functional>
#include <string>
#include <utility>

#include "engine/List.h"
#include "engine/ListView.h"
#include "ui/Ui.h"

// The part of `RowList` that does not depend on the type of the records.
class RowListBase {
protected:
    struct BaseOptions {
        // Returns the number of records.
        std::function<int()> reloadRecords;
        std::function<void(Ui& row, int index)> fillRow;
        List<std::pair<std::string, std::function<void(int index)>>> onPartTap;
        std::function<void(int index)> onRowTap;
        std::function<void()> onScrolled;
        std::function<bool(int index)> needsArrowBadge;
        std::string layout, emptyText, lastVisitOffsetKey;
        int columnCount = 1, recordCount = 0;
        float gap = 10;
        bool wasOffsetRestored = false, hasArrows = false;
        WeakRef<Node> backArrow, forwardArrow;
    };
    void attachTo(Node& list, BaseOptions options);

public:
    // Loads the records again and updates the visible rows.
    void refresh(ScrollReset scrollReset = ScrollReset::None);
    // Updates only this row. Use it if the other records and their order are unchanged.
    void refreshRecord(int rowIndex);
    void scrollToRow(int rowIndex, ScrollMotion motion = ScrollMotion::Animated);
    ListView& listView() const { return *listView_; }
    // Returns null if the row is not visible.
    Ui* visibleRowUi(int rowIndex) const;
    int rowCount() const { return options_ ? options_->recordCount : 0; }

private:
    void restoreScrollOffsetOnce();
    static void updateArrowsAndBadges(const ListView& view, const BaseOptions& options);

    WeakRef<ListView> listView_;
    std::shared_ptr<BaseOptions> options_;
};

// A list with one row for each record, all made from the same layout. It reuses rows, keeps the scroll offset, and
// blocks the list while a handler's request runs. If the layout has follow="yes", rows can have different heights.
template <class T>
class RowList : public RowListBase {
public:
    struct Options {
        // Every refresh calls this function.
        std::function<List<T>()> records;
        std::string layout;
        // Rows are reused, so it has to set everything that differs between rows.
        std::function<void(Ui& row, const T& record)> fillRow;
        // These functions handle taps on parts of a row, by the part's name.
        List<std::pair<std::string, std::function<void(const T& record)>>> onPartTap;
        // Handles taps on the rest of the row.
        std::function<void(const T& record)> onRowTap;
        std::function<void()> onScrolled;
        std::string emptyText;
        // If it is set, the list opens where the player last left a list with the same key.
        std::string lastVisitOffsetKey;
        int columnCount = 1;
        float gap = 10;
        // Arrows point to rows beyond the edges.
        bool hasArrows = false;
        // Arrows have a badge if this is true for a row that they lead to.
        std::function<bool(const T& record)> needsArrowBadge;
    };

    void attachTo(Node& list, Options options) {
        records_ = std::make_shared<List<T>>();
        const auto withRecord = [records = records_](const auto& handler) {
            return [records, handler](int index) {
                // A copy, since the handler may refresh the list.
                const T record = (*records)[std::size_t(index)];
                return handler(record);
            };
        };
        BaseOptions baseOptions;
        baseOptions.reloadRecords = [records = records_, loadRecords = std::move(options.records)] {
            return int((*records = loadRecords()).size());
        };
        baseOptions.fillRow = [records = records_, fillRow = std::move(options.fillRow)](Ui& row, int index) {
            fillRow(row, (*records)[std::size_t(index)]);
        };
        for (auto& [partName, handler] : options.onPartTap)
            baseOptions.onPartTap.emplace_back(partName, withRecord(handler));
        if (options.onRowTap) baseOptions.onRowTap = withRecord(options.onRowTap);
        if (options.needsArrowBadge) baseOptions.needsArrowBadge = withRecord(options.needsArrowBadge);
        baseOptions.onScrolled = std::move(options.onScrolled);
        baseOptions.layout = std::move(options.layout);
        baseOptions.emptyText = std::move(options.emptyText);
        baseOptions.lastVisitOffsetKey = std::move(options.lastVisitOffsetKey);
        baseOptions.columnCount = options.columnCount;
        baseOptions.gap = options.gap;
        baseOptions.hasArrows = options.hasArrows;
        RowListBase::attachTo(list, std::move(baseOptions));
    }

    const List<T>& records() const { return *records_; }

private:
    std::shared_ptr<List<T>> records_ = std::make_shared<List<T>>();
};
