/*
 * Draws one row of the slide list from the PptPreviewInfo that the model displays. The boxes below
 * are fixed and relative to the row's corner, so paint() moves them to the row first, and
 * sizeHint() has to stay large enough for them.
 */
#include "pptpreviewlistitem.h"

#include "common/textid.h"
#include "pptpreviewinfo.h"

#include <KvoUtils/kvocolor.h>
#include <KvoUtils/kvoutils.h>

#include <QPainter>

namespace {

// From the corner of the row.
constexpr QRect NumberBox(0, 10, 30, 20);
constexpr QRect ThumbnailBox(40, 10, 78, 43);
constexpr QRect TitleBox(132, 15, 100, 34);
constexpr int FrameWidth = 4;

// One line is centred in the box, two lines meet at its middle, and no lines draw nothing. The
// font must be set on the painter before, since the text is measured with it.
void paintTitle(QPainter *painter, const QString &title, const QRect &box)
{
    const QStringList lines = KvoUtils::elideTextToXLines(title, 2, box.width(), painter->font());
    if (lines.size() == 1) {
        painter->drawText(box, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, lines.first());
    } else if (lines.size() == 2) {
        QRect half(box.topLeft(), QSize(box.width(), box.height() / 2));
        painter->drawText(half, Qt::AlignLeft | Qt::AlignBottom | Qt::TextSingleLine, lines.first());
        // bottom() is the last row of pixels inside, so the halves share one: in a box from 15
        // with height 34 the first covers 15 to 31 and the second starts at 31.
        half.moveTop(half.bottom());
        painter->drawText(half, Qt::AlignLeft | Qt::AlignTop | Qt::TextSingleLine, lines.last());
    }
}

} // namespace

QSize PptPreviewListItem::sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const
{
    // The height is the thumbnail's 43 with its margin of 10 above and below.
    return QSize(240, 63);
}

void PptPreviewListItem::paint(
    QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const auto info = index.data().value<PptPreviewInfo>();
    const QPoint corner = option.rect.topLeft();
    const QRect thumbnailBox = ThumbnailBox.translated(corner);

    painter->save();
    painter->setPen(KvoColor::textColor(2));
    painter->drawText(
        NumberBox.translated(corner), Qt::AlignRight | Qt::AlignVCenter, QString::number(info.showIndex()));

    if (info.isCurrent()) {
        // The grown box is filled first and the thumbnail covers its middle, which leaves a frame
        // of 4 pixels. It starts at 36, clear of the number that ends at 30.
        const QMargins frame(FrameWidth, FrameWidth, FrameWidth, FrameWidth);
        painter->fillRect(thumbnailBox.marginsAdded(frame), QColor(139, 139, 139));
    }
    if (info.thumbnail().isNull()) {
        painter->fillRect(thumbnailBox, Qt::white);
    } else {
        painter->setRenderHint(QPainter::SmoothPixmapTransform);
        painter->drawPixmap(thumbnailBox, info.thumbnail());
    }

    painter->setPen(QColor(229, 229, 229));
    const QString title = info.title().isEmpty() ? trId("ID_pptpreview_Untitled") : info.title();
    paintTitle(painter, title.simplified(), TitleBox.translated(corner));
    painter->restore();
}
