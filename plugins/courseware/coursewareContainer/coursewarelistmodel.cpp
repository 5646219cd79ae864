#include "coursewarelistmodel.h"

#include "coursewarelistitem.h"

#include <KvoWidgets/plaintooltip.h>

#include <QDebug>

#include <algorithm>

CoursewareListModel::CoursewareListModel(QObject *parent)
    : QAbstractListModel(parent)
{ }

CoursewareListModel::~CoursewareListModel()
{
    qDeleteAll(m_items);
}

int CoursewareListModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_items.size();
}

QVariant CoursewareListModel::data(const QModelIndex &index, int role) const
{
    if (role == ItemRole)
        return QVariant::fromValue(item(index.row()));
    if (role == HoverRole)
        return index == m_hoverIndex;
    if (role == Qt::ToolTipRole && index.isValid()) // the row may be too narrow for the name
        return plainToolTip(item(index.row())->info().fileName);
    return QVariant();
}

void CoursewareListModel::setItems(const QList<coursewareItemInfo> &infos)
{
    removeItems();
    if (infos.isEmpty())
        return;

    beginInsertRows(QModelIndex(), 0, infos.size() - 1);
    for (const coursewareItemInfo &info : infos)
        m_items.append(new coursewareListItem(info, nullptr));
    endInsertRows();
}

void CoursewareListModel::removeItems()
{
    if (m_items.isEmpty())
        return;

    beginRemoveRows(QModelIndex(), 0, m_items.size() - 1);
    for (coursewareListItem *item : qAsConst(m_items))
        item->deleteLater();
    m_items.clear();
    endRemoveRows();
}

coursewareListItem *CoursewareListModel::item(int row) const
{
    return m_items.value(row);
}

coursewareListItem *CoursewareListModel::itemOf(const QString &fileId) const
{
    const auto found = std::find_if(m_items.begin(), m_items.end(),
        [&](const coursewareListItem *item) { return item->fileId() == fileId; });
    if (found != m_items.end())
        return *found;
    qInfo() << "not contain file" << fileId;
    return nullptr;
}

void CoursewareListModel::setChecked(const QString &fileId, bool checked)
{
    if (coursewareListItem *item = itemOf(fileId))
        item->setChecked(checked);
}

void CoursewareListModel::setHighLightShow(const QString &fileId, bool highlight)
{
    if (coursewareListItem *item = itemOf(fileId))
        item->setHighLightShow(highlight);
}

void CoursewareListModel::updateHoverIndex(const QModelIndex &index)
{
    if (m_hoverIndex == index)
        return;

    const QModelIndex left = m_hoverIndex;
    m_hoverIndex = index;
    for (const QModelIndex &changed : {left, index}) {
        if (changed.isValid())
            emit dataChanged(changed, changed);
    }
}
