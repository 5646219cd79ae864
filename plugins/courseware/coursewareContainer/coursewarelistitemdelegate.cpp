#include "coursewarelistitemdelegate.h"

#include "coursewarelistitem.h"
#include "coursewarelistmodel.h"

#include <QPainter>

namespace {

const coursewareListItem *itemAt(const QModelIndex &index)
{
    return index.data(CoursewareListModel::ItemRole).value<coursewareListItem *>();
}

} // namespace

void CoursewareListItemDelegate::paint(
    QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const coursewareListItem *item = itemAt(index);
    if (!item)
        return;
    painter->save();
    item->paint(painter, option, index);
    painter->restore();
}

QSize CoursewareListItemDelegate::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const coursewareListItem *item = itemAt(index);
    return item ? item->sizeHint(option, index) : QStyledItemDelegate::sizeHint(option, index);
}
