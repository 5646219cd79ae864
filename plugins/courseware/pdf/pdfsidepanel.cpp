#include "pdfsidepanel.h"

#include "common/darkscrollbar.h"
#include "common/textid.h"
#include "pdfthumbnaildelegate.h"
#include "pdfthumbnailmodel.h"
#include "ui_pdfsidepanel.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/borderwidget.h>

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QPropertyAnimation>
#include <QStandardItemModel>
#include <QStyledItemDelegate>

namespace {

constexpr int PageRole = Qt::UserRole + 1;

// The chosen bookmark has a darker ground; the style would frame it besides.
class FramelessDelegate final : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        option->state &= ~QStyle::State_HasFocus;
    }
};

} // namespace

PdfSidePanel::PdfSidePanel(QWidget *parent)
    : QWidget(parent)
    , ui(new Ui::PdfSidePanel)
    , m_animation(new QPropertyAnimation(this, "pos", this))
    , m_thumbnails(new PdfThumbnailModel(this))
    , m_border(new BorderWidget(BorderWidget::Right, this))
{
    ui->setupUi(this);
    ui->btn_bookmark->setText(trId("ID_pdfsidepanel_Bookmark"));
    ui->btn_thumbnail->setText(trId("ID_pdfsidepanel_Thumbnail"));
    ui->bookmarkView->setItemDelegate(new FramelessDelegate(this));
    ui->listView->setModel(m_thumbnails);
    ui->listView->setItemDelegate(new PdfThumbnailDelegate(this));
    ui->page_bookmark->setFocusProxy(ui->bookmarkView);
    ui->page_thumbnail->setFocusProxy(ui->listView);
    KvoGesture::grabScroller(ui->listView->viewport(), true);
    KvoGesture::grabScroller(ui->bookmarkView->viewport(), true);
    setDarkStyle(ui->listView->verticalScrollBar(), "#3B3B3B");
    m_border->raise();
    m_animation->setEasingCurve(QEasingCurve::OutQuad);
    m_animation->setDuration(250);
    connect(m_animation, &QPropertyAnimation::finished, this, [this] {
        if (m_animation->direction() == QAbstractAnimation::Backward)
            hide(); // else Tab leads there
    });

    connect(ui->btn_bookmark, &QPushButton::clicked, this, &PdfSidePanel::switchToBookmarkPage);
    connect(ui->btn_thumbnail, &QPushButton::clicked, this, &PdfSidePanel::switchToThumbnailPage);
    connect(ui->bookmarkView, &QTreeView::clicked, this, &PdfSidePanel::bookmarkSelected);
    connect(ui->listView, &QListView::clicked, this, &PdfSidePanel::thumbnailSelected);
    switchToBookmarkPage();
}

PdfSidePanel::~PdfSidePanel() = default;

void PdfSidePanel::setDocument(const QString &file, const QVector<PdfBookmark> &bookmarks)
{
    m_thumbnails->setDocument(file);
    auto *model = new QStandardItemModel(this);
    QVector<QStandardItem *> parents{model->invisibleRootItem()}; // by level
    for (const PdfBookmark &bookmark : bookmarks) {
        auto *item = new QStandardItem(bookmark.title);
        item->setData(bookmark.page, PageRole);
        parents.resize(qBound(1, bookmark.level + 1, parents.size()));
        parents.last()->appendRow(item);
        parents.append(item);
    }
    delete ui->bookmarkView->model();
    ui->bookmarkView->setModel(model);
    checkBookmarkEmpty();
}

// Without bookmarks only the thumbnails remain.
void PdfSidePanel::checkBookmarkEmpty()
{
    if (ui->bookmarkView->model()->rowCount() > 0)
        return;
    ui->btn_bookmark->hide();
    ui->btn_thumbnail->hide();
    ui->stackedWidget->removeWidget(ui->page_bookmark);
}

bool PdfSidePanel::isInUse() const
{
    return isAncestorOf(QApplication::focusWidget());
}

void PdfSidePanel::slide(bool show, bool fromRight)
{
    const int formWidth = parentWidget()->width();
    this->show();
    m_animation->stop();
    m_animation->setStartValue(QPoint(fromRight ? formWidth : -width() - 1, 0));
    m_animation->setEndValue(QPoint(fromRight ? formWidth - width() - 5 : 0, 0));
    m_animation->setDirection(show ? QAbstractAnimation::Forward : QAbstractAnimation::Backward);
    m_animation->start();

    if (show)
        setCurrentFocus();
    else if (isInUse())
        parentWidget()->setFocus();
}

void PdfSidePanel::setCoveredWidth(int width)
{
    const int change = width - ui->stackedWidget->contentsMargins().left();
    if (change == 0)
        return;
    const int newWidth = this->width() + change;
    ui->stackedWidget->setContentsMargins(width, 0, 0, 0);
    setMaximumWidth(qMin(maximumWidth() + change, QWIDGETSIZE_MAX));
    setMinimumWidth(minimumWidth() + change);
    resize(newWidth, height());
}

void PdfSidePanel::setOriginPageSize(const QVector<QSizeF> &sizes)
{
    m_thumbnails->setPageSizes(sizes);
}

void PdfSidePanel::setCurrentPage(int page)
{
    ui->listView->setCurrentIndex(m_thumbnails->index(page));
}

void PdfSidePanel::setCurrentFocus()
{
    ui->stackedWidget->currentWidget()->setFocus();
}

void PdfSidePanel::switchToBookmarkPage()
{
    ui->btn_bookmark->setChecked(true);
    ui->btn_thumbnail->setChecked(false);
    ui->stackedWidget->setCurrentWidget(ui->page_bookmark);
}

void PdfSidePanel::switchToThumbnailPage()
{
    ui->btn_bookmark->setChecked(false);
    ui->btn_thumbnail->setChecked(true);
    ui->stackedWidget->setCurrentWidget(ui->page_thumbnail);
    ui->listView->setFocus();
}

void PdfSidePanel::bookmarkSelected(const QModelIndex &index)
{
    const int page = index.isValid() ? index.data(PageRole).toInt() : -1;
    if (page >= 0) // a heading may lead nowhere
        emit turnToPage(page);
}

void PdfSidePanel::thumbnailSelected(const QModelIndex &index)
{
    if (index.isValid())
        emit turnToPage(index.row());
}

void PdfSidePanel::paintEvent(QPaintEvent *)
{
    const QRect area = layout()->contentsRect();
    QPainter painter(this);
    constexpr int Alpha = 230; // the page's text must not mix with the names in front of it
    painter.fillRect(area, QColor(0, 0, 0, Alpha));
    painter.setPen(QColor("#484950"));
    painter.drawLine(area.topRight(), area.bottomRight());
}

// The views leave the Enter key to their parent. No key goes on to the form behind the panel.
void PdfSidePanel::keyPressEvent(QKeyEvent *event)
{
    QWidget::keyPressEvent(event);
    event->accept();
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        return;
    if (ui->stackedWidget->currentWidget() == ui->page_thumbnail)
        thumbnailSelected(ui->listView->currentIndex());
    else
        bookmarkSelected(ui->bookmarkView->currentIndex());
}

void PdfSidePanel::resizeEvent(QResizeEvent *event)
{
    m_border->setGeometry(width() - 5, 0, 5, height());
    QWidget::resizeEvent(event);
}
