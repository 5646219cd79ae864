/*
 * The activity window in its form for homework: the tail of its status is the page's status alone,
 * written and read by the base's pair of methods, and the first one received also decides whether
 * there is a board.
 */
#include "studyactivityhomeworksharewidget.h"

#include "common/statusbytes.h"

StudyActivityHomeworkShareWidget::StudyActivityHomeworkShareWidget(QWidget *parent, bool noWhiteBoard)
    : StudyActivityShareWidget(parent, false, true, noWhiteBoard, StudyActivityHomework)
{ }

void StudyActivityHomeworkShareWidget::createHomeworkAsTool(const QString &url, const QRect &area)
{
    createStudyActivityAsTool(url, area);
}

void StudyActivityHomeworkShareWidget::writeTail(StatusWriter &status)
{
    writePageStatus(status);
}

bool StudyActivityHomeworkShareWidget::readTail(StatusReader &status, const Received &received)
{
    const PageStatus page = readPageStatus(status);
    // Asked before m_hasBoard or applyStatus could take values from a broken status.
    if (!status.ok())
        return false;
    if (received.isFirst)
        m_hasBoard = page.isBoardVisible; // who opened it is back, and has it as he had it
    applyStatus(page, received);
    return true;
}
