/*
 * Shows a page at its own size where it fits; elsewhere it hides the page, lays it out in
 * proportionally more room and paints a shrunken grab of it.
 */
#include "fittedpage.h"

#include <QEvent>
#include <QPainter>

FittedPage::FittedPage(QWidget *page, QWidget *parent)
    : QWidget(parent)
    , m_page(page)
{
    setAttribute(Qt::WA_TransparentForMouseEvents); // a drag of the window goes on when the page gives way
    page->setParent(this);
    page->installEventFilter(this);
}

void FittedPage::fit()
{
    const QSize needed = m_page->sizeHint().expandedTo(m_page->minimumSizeHint());
    // A page needing 400 by 200 in a 300 by 200 window gives 0.75: it is laid out at 400 by 266
    // and painted at 300 by 200.
    const double ratio = qMin(
        1.0, qMin(double(width()) / qMax(1, needed.width()), double(height()) / qMax(1, needed.height())));
    if (ratio <= 0)
        return;
    m_page->setVisible(ratio >= 1);
    m_page->setGeometry(0, 0, int(width() / ratio), int(height() / ratio));
    update();
}

bool FittedPage::eventFilter(QObject *watched, QEvent *event)
{
    // Queued, as the filter runs before the page itself has handled the request.
    if (event->type() == QEvent::LayoutRequest) // it has got more to say
        QMetaObject::invokeMethod(this, &FittedPage::fit, Qt::QueuedConnection);
    return QWidget::eventFilter(watched, event);
}

void FittedPage::resizeEvent(QResizeEvent *)
{
    fit();
}

void FittedPage::paintEvent(QPaintEvent *)
{
    if (!m_page->isHidden())
        return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(rect(), m_page->grab());
}
