#include "kvoxpainter.h"

#include "boardtools.h"

KvoXPainter::KvoXPainter(QWidget *parent)
    : KvoPainter(parent)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setStyleSheet(QStringLiteral("background: transparent; border: none;"));
}

void KvoXPainter::setClassroomBoard(bool on)
{
    disconnect(BoardTools::instance(), nullptr, this, nullptr);
    if (!on)
        return;

    const auto follow = [this] { setBoardTool(BoardTools::instance()->currentTool()); };
    connect(BoardTools::instance(), &BoardTools::currentToolChanged, this, follow);
    follow();
}

void KvoXPainter::setEClassroomMode(bool) { }
void KvoXPainter::setSynchronized(bool) { }

void KvoXPainter::setEditable(bool on)
{
    m_editable = on;
}

void KvoXPainter::setBoardType(int) { }

void KvoXPainter::setBoardInfo(const QMap<QString, QVariant> &info)
{
    m_info = info;
}

QMap<QString, QVariant> KvoXPainter::boardInfo() const
{
    return m_info;
}

void KvoXPainter::setMoleFileInfo(KvoPainterBase::MoleFileInfo &info, bool checkRights)
{
    if (checkRights && !m_editable)
        info.editable = false;
    m_fileInfo = info;
}

KvoPainterBase::MoleFileInfo KvoXPainter::moleFileInfo() const
{
    return m_fileInfo;
}

void KvoXPainter::beginBoardSwitch() { }
void KvoXPainter::registerBoardName(const QString &, int, bool) { }
void KvoXPainter::unregisterBoardName() { }
void KvoXPainter::clearStrokes() { }

bool KvoXPainter::isBoardEmpty() const
{
    return true;
}

void KvoXPainter::setLogicSize(int width, int height, bool)
{
    setSceneRect(0, 0, width, height);
}

void KvoXPainter::setScrollMode(bool) { }
void KvoXPainter::setVerticalScrollValue(int) { }
void KvoXPainter::showVisibleRect(const QRectF &, bool) { }
void KvoXPainter::setFreeScroll(bool) { }

bool KvoXPainter::needsScrollNotice() const
{
    return false;
}

void KvoXPainter::onContentScrolled() { }

void KvoXPainter::setBoardTool(const BoardToolBase &tool)
{
    m_tool = tool;
    emit boardToolNewChanged(boardMode() != Board::Neutral);
}

int KvoXPainter::boardMode() const
{
    return m_editable ? m_tool.mode : Board::Neutral;
}

int KvoXPainter::keyBlockCount() const
{
    return 0;
}

bool KvoXPainter::hasItemAt(const QPoint &) const
{
    return false;
}

void KvoXPainter::setEventTarget(QWidget *target)
{
    m_eventTarget = target;
}

void KvoXPainter::clearEventTarget()
{
    m_eventTarget = nullptr;
}
