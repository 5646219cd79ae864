/*
 * Lays a drawing board over the activity's page and decides when drawing is allowed there. The
 * board is created once and later only handed to another page, and its input router is created
 * with it, so code that has found a board also uses the router.
 */
#include "studyactivitysharewidget.h"

#include "common/boardinputrouter.h"
#include "common/pageboard.h"
#include "LMS/studyactivitysharesender.h"
#include "LMS/studyactivitywidget.h"

#include <KvoHomework/activitypod.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoWidgets/kvowebview.h>

namespace {

constexpr QSize BoardSize(1280, 720);
constexpr int KeepOnPage = 1; // of the board's strokes, when it changes its size

} // namespace

bool StudyActivityShareWidget::mayDraw() const
{
    const int status = m_activity.status;
    return m_hasBoard && status != WebCommon::Answering && status != WebCommon::Testing
        && status != WebCommon::Ended;
}

void StudyActivityShareWidget::createStudyActivityWhiteBoard(QWidget *pageWidget)
{
    // Changing the parent hides a widget, so the board stays unseen until
    // updateWhiteBoardVisible() shows it again.
    if (m_whiteBoard) {
        m_whiteBoard->setParent(pageWidget);
    } else {
        createWhiteBoard(pageWidget, BoardSize, KeepOnPage);
        m_whiteBoard->setObjectName(QStringLiteral("white board of studyactivity."));
        regWhiteBoard();
        m_router = new BoardInputRouter(m_whiteBoard, m_whiteBoard);
    }
}

void StudyActivityShareWidget::fitBoard(const QRect &page)
{
    if (m_whiteBoard)
        fitBoardToPage(m_whiteBoard, page);
}

void StudyActivityShareWidget::updateWhiteBoardVisible()
{
    if (!m_whiteBoard)
        return;
    m_whiteBoard->setVisible(m_whiteBoardVisible);
    // The order matters: the board goes above the page, then the mask above the board.
    m_whiteBoard->raise();
    if (m_sender)
        m_sender->raiseMask();
    m_router->setPage(page() ? page()->webView() : nullptr);
}
