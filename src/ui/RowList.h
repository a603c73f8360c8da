#pragma once
#include <any>
#include <functional>
#include <string>
#include <utility>

#include "engine/List.h"
#include "engine/ListView.h"
#include "ui/Ui.h"

// What `RowList` is a thin, typed shell over: rows from one layout in a list view, touched part by part.
class RowListBase {
protected:
    struct BaseOptions {
        std::function<int()> reloadRecords;  // asks for the rows anew, gives their count
        std::function<void(Ui& row, int index)> fillRow;
        List<std::pair<std::string, std::function<void(int index)>>> onPartTap;
        std::function<void(int index)> onRowTap;
        std::function<void()> onScrolled;
        std::function<bool(int index)> hasWaiting;
        std::string layout, emptyText, scrollOffsetKey;
        int columnCount = 1, rowCount = 0;
        float gap = 10;
        bool isOffsetRestored = false, hasArrows = false;
        WeakRef<Node> backArrow, forwardArrow;
    };
    void attachTo(Node& list, BaseOptions options);

public:
    void refresh(ScrollReset keep = ScrollReset::None);  // the rows are asked for anew
    void refreshRow(int rowIndex);                       // one is shown anew
    void scrollToRow(int rowIndex, bool isAnimated = true);
    ListView& listView() const { return *listView_; }
    Ui* rowUi(int rowIndex) const;  // if it is in view
    int rowCount() const { return options_ ? options_->rowCount : 0; }

private:
    void restoreScrollOffset();
    static void updateArrows(const ListView& view, const BaseOptions& options);

    WeakRef<ListView> listView_;
    std::shared_ptr<BaseOptions> options_;
};

// A list of records. The owner says which records there are, what a row looks like and what touching its parts does;
// the rest (reuse, place kept, holds while a request runs) happens here. A row is as high as its layout is after
// `bind`: where that says follow="yes", rows may differ.
template <class T>
class RowList : public RowListBase {
public:
    struct Options {
        std::function<List<T>()> records;                       // asked again at every refresh
        std::string layout;                                     // of a row
        std::function<void(Ui& row, const T& record)> fillRow;  // all that differs between rows, every time
        List<std::pair<std::string, std::function<void(const T& record)>>> onPartTap;  // by the part's name
        std::function<void(const T& record)> onRowTap;                                 // anywhere else on the row
        std::function<void()> onScrolled;  // another part of the list is in view
        std::string emptyText;             // said when there are none
        std::string scrollOffsetKey;       // a name under which the player finds it where it was left
        int columnCount = 1;
        float gap = 10;
        bool hasArrows = false;                           // they say where more is to be seen
        std::function<bool(const T& record)> hasWaiting;  // something waits there: the arrow that leads to it has a dot
    };

    void attachTo(Node& list, Options options) {
        records_ = std::make_shared<List<T>>();
        const auto withRecord = [records = records_](const auto& handler) {
            return [records, handler](int index) {
                const T record = (*records)[std::size_t(index)];  // the handler may refresh the list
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
        if (options.hasWaiting) baseOptions.hasWaiting = withRecord(options.hasWaiting);
        baseOptions.onScrolled = std::move(options.onScrolled);
        baseOptions.layout = std::move(options.layout);
        baseOptions.emptyText = std::move(options.emptyText);
        baseOptions.scrollOffsetKey = std::move(options.scrollOffsetKey);
        baseOptions.columnCount = options.columnCount;
        baseOptions.gap = options.gap;
        baseOptions.hasArrows = options.hasArrows;
        RowListBase::attachTo(list, std::move(baseOptions));
    }

    const List<T>& records() const { return *records_; }

private:
    std::shared_ptr<List<T>> records_ = std::make_shared<List<T>>();
};
