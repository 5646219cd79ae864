/*
 * Sets up a dark, touch-scrollable strip of slides that starts hidden, draws its rows with
 * PptPreviewListItem and reports a click as the number of the slide.
 */
#include "pptpreviewlist.h"

#include "common/darkscrollbar.h"
#include "pptpreviewinfo.h"
#include "pptpreviewlistitem.h"

#include <KvoTouchSupport/kvogesture.h>

#include <QScrollBar>

PptPreviewList::PptPreviewList(QAbstractItemModel *slides, QWidget *window)
    : QListView(window)
{
    setObjectName(QStringLiteral("slideList"));
    setModel(slides);
    setItemDelegate(new PptPreviewListItem(this));
    // Holds because the delegate gives one size for all rows; the view then needn't measure each.
    setUniformItemSizes(true);
    setVerticalScrollMode(ScrollPerPixel);
    setFixedWidth(Width);
    setAttribute(Qt::WA_MacShowFocusRect, false);
    setStyleSheet(QStringLiteral("QListView { background: #EB000000; border: none; color:#E5E5E5;}"));
    setContentsMargins(0, 0, 0, 0);
    setDarkStyle(verticalScrollBar(), "transparent");
    viewport()->setAttribute(Qt::WA_Hover);
    KvoGesture::grabScroller(viewport(), true);
    hide();
    connect(this, &QListView::clicked, this, [this](const QModelIndex &index) {
        // The number comes from the slide's data, since the row differs from it once a filter
        // leaves slides out.
        emit slideChosen(index.data().value<PptPreviewInfo>().showIndex());
    });
}
