#pragma once

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {

// The rows of a view: what they stand for, without a text of their own.
class RowModel : public QAbstractTableModel {
public:
    using QAbstractTableModel::QAbstractTableModel;

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(items.size());
    }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(titles.size());
    }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex&) const override {
        return Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled;
    }

    void SetColumnCount(int count);
    void Append(void* item);
    void Clear();
    void Sort(const std::function<bool(void*, void*)>& isBefore);

    std::vector<void*> items;
    std::vector<QString> titles;
    int rowHeight = 18;
};

class RowView : public ScrollingControl<QTreeView> {
public:
    RowView(QWidget* parent, bool isList);

    QRect GetRowArea(int row) const;
    void SetSortArrow(int column);
    QModelIndex indexAt(const QPoint& point) const override;
    // Up and down only: Qt would also show its own current column, which the program does not use.
    void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;

    WindowId id;
    RowModel model;

protected:
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                 const QModelIndex& index) const override;
    void startDrag(Qt::DropActions) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void Tell(Notice notice, int row, int column = -1) const;

    bool isList;
    int arrow = -1;
};

}  // namespace Platform::Windowing
