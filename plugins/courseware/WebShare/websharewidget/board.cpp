// The board over the page.

#include "websharewidget.h"

#include "common/boardinputrouter.h"
#include "common/pageboard.h"

#include <KvoPainterBase/kvopainter.h>

namespace {

QString sceneOf(int showType)
{
    switch (showType) {
    case Web:
        return QStringLiteral("浏览器");
    case PhysicsExperiment:
        return QStringLiteral("物理实验");
    case ChemistryExperiment:
        return QStringLiteral("化学实验");
    default:
        return QString();
    }
}

} // namespace

void WebShareWidget::createWebWhiteBoard(QWidget *page)
{
    createWhiteBoard(
        page, QSizeF(ClassroomWidth, ClassroomWidth * OpeningSize.height() / OpeningSize.width()), 1);
    QMap<QString, QVariant> info = m_whiteBoard->boardInfo();
    if (!sceneOf(m_webShowType).isEmpty())
        info.insert(QStringLiteral("bb_scene"), sceneOf(m_webShowType));
    m_whiteBoard->setBoardInfo(info);
    if (isLocal())
        m_whiteBoard->setSynchronized(false);
    m_whiteBoard->show();
    regWhiteBoard();
    m_router = new BoardInputRouter(m_whiteBoard, m_whiteBoard);
    m_router->setPage(nullptr);
}

void WebShareWidget::fitBoard(const QRect &page)
{
    if (!m_whiteBoard || validArea().isEmpty())
        return;
    // A wider window shows more of the page, not a larger one: its marks don't grow either. A picture of the
    // page is as wide as the page, also where it leaves room beside it.
    const int shownWidth = m_whiteBoard->parentWidget()->width();
    fitBoardToPage(m_whiteBoard, page, ClassroomWidth * shownWidth / validArea().width());
    m_whiteBoard->raise();
}
