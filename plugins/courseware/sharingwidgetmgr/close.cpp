#include "common/textid.h"
#include "common/windowids.h"
#include "extendedwindows.h"
#include "fullscreen.h"
#include "pageeditors.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoBase/returnmemory.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/skizzepentracker.h>
#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QApplication>
#include <QDateTime>
#include <QPointer>
#include <QTimer>

#include <algorithm>

void SharingWidgetMgr::onCloseWidget(SharingWidget *window, bool sendToMole)
{
    if (!window)
        return;

    emit sigCloseWidget(window->fileId());
    closeEditorsOf(*window, EndOfClass);
    window->letGo();
    m_pageEditors->unmaskRequester(window);

    m_windows.remove(window);
    m_awaited.remove(window);
    m_extended->remove(window);
    m_fullScreen->remove(window);
    const bool isExtended = window->isExpansionScreen();
    window->setParent(nullptr);
    window->close(); // deleted later: whoever asked it to close still reads its answer
    returnMemorySoon();

    if (isAllSharingWidgetMin()) {
        hide();
        qInfo() << "hide for all min" << m_windows.size();
    }
    if (m_windows.isEmpty()) {
        setWidgetMinimize(false, false, false, true);
        setFullScreen(false, sendToMole);
    } else if (sendToMole && getFullScreen() && !hasWindowsOfClass()) {
        sendWidgetsGlobalInfo(); // it goes on, though the others have no window left
    }
    if (isExtended)
        ExtendedScreenMgr::instance().delOpenedExtend(window->fileId());
    else
        updateRestoreBtn();
}

void SharingWidgetMgr::closeEditorsOf(const SharingWidget &page, PageEnd end)
{
    m_pageEditors->closeEditorsOf(page, end);
}

bool SharingWidgetMgr::hasWindowsOfClass() const
{
    const QList<SharingWidget *> windows = m_windows.windows();
    return std::any_of(windows.begin(), windows.end(), std::mem_fn(&SharingWidget::isKnownToClass));
}

// Another member has closed it.
void SharingWidgetMgr::onRemoteClose(
    SharingWidget *window, quint64 sourceUid, const QString &moleFileId, MOLE::MoleType moleType)
{
    if (moleFileId == MOLE::GlobalDataId)
        m_globalInfoReceived = false;
    if (moleType != MOLE::Palette)
        return;

    qInfo() << "closeWidget: moleFileId:" << moleFileId << "sourceUid:" << sourceUid;
    if (!window)
        return;
    if (window->closesItself()) {
        tellWhoCloses(*window, sourceUid);
        return;
    }
    constexpr int JustSentMs = 1000;
    // A status of ours may have crossed the close, and opened the window anew elsewhere.
    if (QDateTime::currentMSecsSinceEpoch() - window->getSendSharingTimestamp() < JustSentMs)
        window->sendClosed();
    tellWhoCloses(*window, sourceUid);
    window->onClosedBy(sourceUid);
    closeEditorsOf(*window, ClosedByAnother);
    const bool wasFullScreen = getFullScreen();
    onCloseWidget(window, false);
    if (wasFullScreen && !getFullScreen())
        m_globalInfoTimer.start();
}

// To those who would miss it: the teachers, who has opened it, who writes or has written in it, and who has
// drawn on it.
void SharingWidgetMgr::tellWhoCloses(const SharingWidget &window, quint64 uid)
{
    const QPointer<Model> model = Model::getInstance();
    const bool isKnown = uid != 0; // else this member has heard of it too late
    QWidget *focused = QApplication::focusWidget();
    const bool isWriting = window.isAncestorOf(focused) && SkizzePenTracker::instance()->isWritingIn(focused);
    const KvoPainterBase::KvoPainter *board = window.getWhiteBoard();
    if (!model || !model->isUpToDate() || !isKnown || uid == Model::getLocalUserId()
        || (!window.isMyOpen() && !model->isTeacherLike(0) && !isWriting && !window.holdsEntries()
            && !(board && board->hasOwnStrokes())))
        return;
    const QString name = model->getUserName(uid);
    if (name.isEmpty())
        return;
    constexpr int SoonMs = 500; // what takes its place opens right after it
    const QPointer<const SharingWidget> closed(&window);
    QTimer::singleShot(SoonMs, m_classScope.get(),
        [=, fileId = window.fileId(), title = window.getDockItemName(),
            isExtended = window.isExpansionScreen()] {
            const SharingWidget *next = isExtended ? nullptr : getSharingWidget(fileId);
            emit extendFileToast(next && next != closed
                    ? trId("ID_SharingWidget_ShownBy").arg(name, next->getDockItemName())
                    : trId("ID_SharingWidget_ClosedBy").arg(name, title));
        });
}

// --- Several windows

void SharingWidgetMgr::closeAllWidget()
{
    m_windows.forEach(std::mem_fn(&SharingWidget::onCloseTriggered));
}

void SharingWidgetMgr::clearCourseWare()
{
    static const QStringList survivors = {WindowIds::Browser, WindowIds::Casting, WindowIds::Phone};
    m_windows.forEach([this](SharingWidget *window) {
        if (!survivors.contains(window->fileId()))
            onCloseWidget(window, false);
    });
}

void SharingWidgetMgr::clearPptMgr()
{
    forgetClass();
    clearSharingWidgetPlugin();
    setFullScreen(false, false); // also without a window that could take it along: the next class has its own
    m_extended->leave();
}

void SharingWidgetMgr::forgetClass()
{
    forgetStatuses();
    m_classScope = std::make_unique<QObject>();
    m_openingFiles.stopResolving();
}

void SharingWidgetMgr::clearSharingWidgetPlugin()
{
    m_awaited.closeAll();
    m_windows.forEach([](SharingWidget *window) {
        if (KvoPainterBase::KvoPainter *board = window->getWhiteBoard())
            board->finishWriting();
    });
    // Editors lie over the pages that get their pictures back.
    m_windows.forEach([this](SharingWidget *window) { onCloseWidget(window, false); }, WindowStack::FromTop);
    setWidgetMinimize(false, false, false, true);
}

QStringList SharingWidgetMgr::unkeptWork() const
{
    QStringList names;
    for (const SharingWidget *window : m_windows.windows() + m_awaited.windows() + m_extended->windows()) {
        // In pages of their own the others go on. What this member loses in his: ownEntries().
        const bool goesOn = window->hasPageForEach() || window->livesAtOthersToo();
        if (!goesOn && !window->closingQuestion().isEmpty())
            names.append(window->getDockItemName());
    }
    return names;
}

QStringList SharingWidgetMgr::ownEntries() const
{
    QStringList names;
    for (const SharingWidget *window : m_windows.windows() + m_awaited.windows()) {
        if (window->holdsEntries())
            names.append(window->getDockItemName());
    }
    return names;
}

QSharedPointer<OpaqueCommonPod> SharingWidgetMgr::closeTriggeredOn(QString fileId)
{
    const QPointer<SharingWidget> window = getSharingWidget(fileId);
    if (window)
        window->onCloseTriggered();
    return window ? window->getCloseTriggeredOnReturnValue() : nullptr;
}
