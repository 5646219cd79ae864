#include "pdfthumbnaildelegate.h"

#include "pdfthumbnailmodel.h"

#include <QPainter>

static QSize thumbnailSize(const QModelIndex &index)
{
    return index.data(PdfThumbnailModel::ThumbnailSizeRole).toSizeF().toSize();
}

QSize PdfThumbnailDelegate::sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const
{
    return index.isValid() ? thumbnailSize(index) + QSize(0, 20) : QSize(100, 100);
}

void PdfThumbnailDelegate::paint(
    QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    if (!index.isValid())
        return;

    QRect thumbnail(QPoint(), thumbnailSize(index));
    thumbnail.moveCenter(option.rect.center());
    if (option.state & QStyle::State_Selected)
        painter->fillRect(thumbnail.adjusted(-8, -8, 8, 8), QColor(153, 153, 153, 153));
    painter->fillRect(thumbnail, Qt::white);
    painter->drawImage(thumbnail, index.data(Qt::DecorationRole).value<QImage>());

    const QRect number(
        QPoint(option.rect.left() + 20, thumbnail.top()), QPoint(thumbnail.left(), thumbnail.bottom()));
    painter->setPen(QColor("#e5e5e5"));
    painter->drawText(number, Qt::AlignLeft | Qt::AlignTop, QString::number(index.data().toInt()));
}
