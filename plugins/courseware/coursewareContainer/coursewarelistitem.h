#pragma once

#include "coursewareiteminfo.h"

#include <QObject>
#include <QSize>

class QPainter;
class QStyleOptionViewItem;

// A row of the courseware list, which paints itself.
class coursewareListItem : public QObject
{
    Q_OBJECT

public:
    coursewareListItem(coursewareItemInfo info, QObject *parent);

    const coursewareItemInfo &info() const { return m_info; }
    QString fileId() const { return m_info.fileId; }

    void setChecked(bool checked) { m_isChecked = checked; } // its window is shown
    bool isChecked() const { return m_isChecked; }
    void setHighLightShow(bool highlight) { m_isHighLight = highlight; }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const;

private:
    const coursewareItemInfo m_info;
    bool m_isChecked = false;
    bool m_isHighLight = false;
};

Q_DECLARE_METATYPE(coursewareListItem *)
