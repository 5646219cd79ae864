#include "coursewarelistitem.h"

#include "coursewareicons.h"
#include "coursewarelistmodel.h"

#include <QPainter>
#include <QStyleOptionViewItem>
#include <QSvgRenderer>

namespace {

constexpr QSize RowSize(208, 32);
constexpr QSize IconSize(16, 20);
constexpr QSize MarkerSize(3, 3);

QRect verticallyCentred(const QRect &row, int left, const QSize &size)
{
    return QRect(QPoint(row.x() + left, row.y() + (row.height() - size.height()) / 2), size);
}

} // namespace

coursewareListItem::coursewareListItem(coursewareItemInfo info, QObject *parent)
    : QObject(parent)
    , m_info(std::move(info))
{ }

void coursewareListItem::paint(
    QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const QRect row = option.rect;
    if (index.data(CoursewareListModel::HoverRole).toBool())
        painter->fillRect(row.adjusted(1, 0, 0, 0), QColor(QStringLiteral("#4C4C4C")));

    QFont font = painter->font();
    font.setPixelSize(12);
    painter->setFont(font);
    painter->setPen(QColor(m_isHighLight ? QStringLiteral("#FFFFFF") : QStringLiteral("#C3C3C3")));
    const QRect textRect = row.adjusted(46, 0, -20, 0);
    const QString name = painter->fontMetrics().elidedText(m_info.fileName, Qt::ElideRight, textRect.width());
    painter->drawText(textRect, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, name);

    const QString icon = m_info.valid
        ? getFileSuffixIconPath(m_info.fileName)
        : getWidgetTypeIconPath(m_info.fileType, m_info.fileName, m_info.fileId);
    QSvgRenderer(icon).render(painter, verticallyCentred(row, 22, IconSize));
    if (m_isChecked)
        QSvgRenderer(QStringLiteral(":/CoursewareContainerWidget/images/CoursewareContainerWidget/show.svg"))
            .render(painter, verticallyCentred(row, 11, MarkerSize));
}

QSize coursewareListItem::sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const
{
    return RowSize;
}
