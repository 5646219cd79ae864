#pragma once

#include "coursewareiteminfo.h"

#include <QAbstractListModel>

class coursewareListItem;

// The rows of the courseware list. Owns its items; one taken from it lives until control returns to the event
// loop.
class CoursewareListModel : public QAbstractListModel
{
    Q_OBJECT

public:
    enum Role {
        ItemRole = Qt::UserRole, // coursewareListItem *
        HoverRole, // bool: the row is under the mouse
    };

    explicit CoursewareListModel(QObject *parent);
    ~CoursewareListModel() override;

    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role) const override;

    void setItems(const QList<coursewareItemInfo> &infos);
    coursewareListItem *item(int row) const; // null outside the list

    // Marks the first row of that file. The caller repaints the view.
    void setChecked(const QString &fileId, bool checked);
    void setHighLightShow(const QString &fileId, bool highlight);

public slots:
    void updateHoverIndex(const QModelIndex &index);

private:
    void removeItems();
    coursewareListItem *itemOf(const QString &fileId) const;

    QList<coursewareListItem *> m_items;
    QPersistentModelIndex m_hoverIndex;
};
