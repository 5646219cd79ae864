// The board over the slides.

#include "slidewindowbase.h"

#include "common/boardfile.h"
#include "ppt/pptwebview/pptwebview.h"
#include "ppt/slideformbase.h"

#include <KvoPainterBase/kvopainter.h>

void SlideWindowBase::onWhiteboardParentResized()
{
    if (m_whiteBoard)
        m_whiteBoard->setGeometry(widgetContentArea(webview(), m_originalSize));
}

bool SlideWindowBase::setFileOfBoard(const FileKey &key, bool fromPackageEditable)
{
    if (!m_whiteBoard)
        return true;
    const bool fromPackage = m_widgetMgr->isOpenByPrePkgAndRemove(fileId());
    if (!fromPackage && (!isMyOpen() || key.fileOwnerUid == 0))
        return true;
    return setBoardFile(m_whiteBoard, key, (fromPackage && fromPackageEditable) || mayEditBoard(key));
}

void SlideWindowBase::onPageIndexChanged(int page)
{
    if (page < 1) {
        qInfo().noquote() << QStringLiteral("页码无效,当前页码[%1]").arg(page);
        return;
    }
    if (!hasPageBoards())
        return;
    if (m_whiteBoard && page != m_lastBoardPage) {
        qInfo().noquote()
            << QStringLiteral("ppt正在翻页,上页页码[%1],当前页码[%2]").arg(m_lastBoardPage).arg(page);
        if (m_whiteBoard->needsScrollNotice() && !m_form->isTurnedByUser())
            m_whiteBoard->leaveText();
        else
            m_whiteBoard->beginBoardSwitch();
        registerPageBoard(page);
    }
    m_lastBoardPage = page;
}

void SlideWindowBase::registerPageBoard(int page)
{
    constexpr int SendAndReceive = 3;
    m_whiteBoard->registerBoardName(
        boardName() + QLatin1Char('-') + QString::number(page), SendAndReceive, true);
}

void SlideWindowBase::onLoadPptFootpathFinished()
{
    if (m_whiteBoard && m_lastBoardPage > 0)
        registerPageBoard(m_lastBoardPage);
}

void SlideWindowBase::onClearWhiteBoard()
{
    if (!hasPageBoards())
        clearWhiteBoard();
}
