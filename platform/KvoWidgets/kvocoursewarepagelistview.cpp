/*
 * Fills a string list with page numbers and shows it in a tooltip window that never takes the
 * focus. Rows count from 0 and their texts from 1, so row 4 reads "5". Call initPages() before
 * setCurrentPage(), because a new list resets the model and with it the current row. While shown,
 * it watches its parent's window to know when to hide.
 */
#include "kvocoursewarepagelistview.h"

#include <QEvent>
#include <QStringListModel>

namespace {

constexpr int RowHeight = 28;
constexpr int MostRows = 8; // more of them scroll
constexpr int Border = 4;
constexpr int Overhang = 10; // at either side

} // namespace

KvoCoursewarePageListView::KvoCoursewarePageListView(QWidget *parent)
    : QListView(parent)
{
    setWindowFlags(Qt::ToolTip);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setModel(new QStringListModel(this));
    // Items of a QStringListModel are editable by default.
    setEditTriggers(NoEditTriggers);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollMode(ScrollPerPixel);
    setUniformItemSizes(true);
    setStyleSheet(QStringLiteral(
        "QListView { background: #383838; border: 1px solid #4F4F4F; border-radius: 4px; padding: %1px 0;"
        " color: #E2E2E2; font-size: 12px; outline: none; }"
        "QListView::item { height: %2px; padding-left: 24px; border: none; }"
        "QListView::item:hover { background: #4A4A4A; }"
        "QListView::item:selected { background: #1F6FE5; color: #FFFFFF; }"
        "QScrollBar:vertical { background: transparent; width: 6px; }"
        "QScrollBar::handle:vertical { background: #6D6D6D; border-radius: 3px; min-height: 24px; }"
        "QScrollBar::add-line, QScrollBar::sub-line { height: 0; }")
                      .arg(Border - 1)
                      .arg(RowHeight));
    connect(this, &QListView::clicked, this, &KvoCoursewarePageListView::signalPageIndexClicked);
}

void KvoCoursewarePageListView::initPages(int count)
{
    QStringList pages;
    for (int page = 1; page <= count; ++page)
        pages.append(QString::number(page));
    static_cast<QStringListModel *>(model())->setStringList(pages);
    // 3 pages give 3 * 28 + 8 = 92 px, 8 or more give 232. With none, the height of one row
    // remains.
    setFixedHeight(qBound(1, count, MostRows) * RowHeight + 2 * Border);
}

void KvoCoursewarePageListView::setWidgetWidth(int width)
{
    setFixedWidth(width + 2 * Overhang);
}

void KvoCoursewarePageListView::setCurrentPage(int row)
{
    setCurrentIndex(model()->index(row, 0));
}

void KvoCoursewarePageListView::showEvent(QShowEvent *event)
{
    QListView::showEvent(event);
    // Done at each show, since the parent may have moved to another window meanwhile. Qt doesn't
    // install the same filter twice. A parent is required.
    parentWidget()->window()->installEventFilter(this);
}

// It would stay behind when the window of its parent moves or another one comes to the front.
bool KvoCoursewarePageListView::eventFilter(QObject *watched, QEvent *event)
{
    const bool isLeft = event->type() == QEvent::Move || event->type() == QEvent::WindowDeactivate;
    if (isLeft && watched == parentWidget()->window())
        hide();
    return QListView::eventFilter(watched, event);
}
