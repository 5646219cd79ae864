#include "coursewarefiledetail/coursewarefiledetail.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoUtils/bizutils.h>
#include <LessonRoom/extendedscreenmgr.h>

#include <QPointer>

void SharingWidgetMgr::onCloseWidget(SharingWidget *window, bool sendToMole)
{
    if (!window)
        return;

    emit sigCloseWidget(window->fileId());
    unmaskRequester(window->fileId());

    removeTab(indexOf(window));
    m_windows.remove(window);
    m_extendWidgets.removeOne(window);
    const bool isExtended = window->isExpansionScreen();
    window->setParent(nullptr);
    window->close(); // deleted later: whoever asked it to close still reads its answer

    setMaxZIndexWidgetAsCurrent();
    if (isAllSharingWidgetMin()) {
        hide();
        qInfo() << "hide for all min" << m_windows.size();
        if (m_windows.isEmpty()) {
            setWidgetMinimize(false, false, false, true);
            setFullScreen(false, sendToMole);
        }
    }
    showTopmostTab();
    showHideTabbar();
    updateTabBar();
    updateToTracker();
    if (!isExtended)
        updateRestoreBtn();
}

// An image editor masks the window that opened it.
void SharingWidgetMgr::unmaskRequester(const QString &fileId)
{
    const auto unmask = [this](const char *first, const char *second) {
        SharingWidget *window = getSharingWidget(QLatin1String(first));
        if (!window && second)
            window = getSharingWidget(QLatin1String(second));
        if (window)
            window->enableMasKShow(false, {});
    };
    static const QStringList examImages
        = {QStringLiteral("ExamImage"), QStringLiteral("ExamImage-PC"), QStringLiteral("ExamImageSingle"),
            QStringLiteral("StudyActivityExamImage-PC"), QStringLiteral("StudyActivityExamImage")};
    const QString homeworkImage = QStringLiteral("HomeworkImage");
    const QString activityImage = QStringLiteral("StudyActivityImage");

    if (fileId == homeworkImage)
        unmask("Homework", nullptr);
    else if (fileId == activityImage)
        unmask("StudyActivity", "Exam");
    else if (examImages.contains(fileId))
        hideExamAllWidgetMaskWidget();
    else if (fileId == BizUtils::formatNotShareOverMoleFileId(activityImage)
        || fileId == BizUtils::formatNotShareOverMoleFileId(homeworkImage)
        || fileId.contains(QLatin1String("homework-PC")))
        unmask("Homework", "StudyActivity");
}

// --- Several windows

void SharingWidgetMgr::closeAllWidget()
{
    m_windows.forEach(std::mem_fn(&SharingWidget::onCloseTriggered));
}

void SharingWidgetMgr::clearCourseWare()
{
    static const QStringList survivors
        = {QStringLiteral("browser"), QStringLiteral("KvoScreenMirror"), QStringLiteral("ScreenMirror")};
    m_windows.forEach([this](SharingWidget *window) {
        if (!survivors.contains(window->fileId()))
            onCloseWidget(window, false);
    });
}

void SharingWidgetMgr::clearPptMgr()
{
    m_globalInfoReceived = false;
    m_classScope = std::make_unique<QObject>();
    m_pendingExtensionStatus.clear(); // of files that only the class that ends now waits for
    stopResolving();
    clearSharingWidgetPlugin();
    clearExtendSharing();
}

// What was asked for in this class is not to open in the next one.
void SharingWidgetMgr::stopResolving()
{
    const auto resolvers = findChildren<CoursewareFileDetail *>(QString(), Qt::FindDirectChildrenOnly);
    for (CoursewareFileDetail *resolver : resolvers) {
        resolver->disconnect(this);
        resolver->deleteLater();
    }
}

void SharingWidgetMgr::clearSharingWidgetPlugin()
{
    m_windows.forEach([this](SharingWidget *window) { onCloseWidget(window, false); });
    setWidgetMinimize(false, false, false, true);
}

void SharingWidgetMgr::clearExtendSharing()
{
    while (!m_extendWidgets.isEmpty()) {
        SharingWidget *window = m_extendWidgets.first();
        window->clearRemoteBlackboardData();
        const QString fileId = window->fileId();
        onCloseWidget(window, false);
        ExtendedScreenMgr::instance().delOpenedExtend(fileId);
    }
}

QSharedPointer<OpaqueCommonPod> SharingWidgetMgr::closeTriggeredOn(QString fileId)
{
    const QPointer<SharingWidget> window = getSharingWidget(fileId);
    if (window)
        window->onCloseTriggered();
    return window ? window->getCloseTriggeredOnReturnValue() : nullptr;
}

// --- Recovery

void SharingWidgetMgr::onNetworkBreakdown()
{
    m_windows.forEach(std::mem_fn(&SharingWidget::onBasicBreakDown));
    clearPptMgr();
}

void SharingWidgetMgr::reopenMediaWidget()
{
    struct Media
    {
        QString fileId;
        uchar clientId;
        QByteArray status;
        QByteArray extension;
    };
    const bool fullScreen = m_fullScreen;
    const bool allMinimised = m_allMinimized;

    QList<Media> reopened;
    m_windows.forEach([&](SharingWidget *window) {
        const auto type = window->getWidgetType();
        if (type != SharingWidget::Video && type != SharingWidget::Audio)
            return;
        reopened.append({window->fileId(), window->getCreateClientID(),
            window->saveStatusToByteArray(MOLE::Palette), window->saveExtensionStatusToByteArray()});
        onCloseWidget(window, false);
    });
    setFullScreen(fullScreen, false);

    for (Media &media : reopened) {
        sharingInformSlot(media.status, 0, media.fileId, MOLE::Palette, media.clientId);
        if (SharingWidget *window = getSharingWidget(media.fileId))
            window->restoreExtensionStatusFromByteArray(media.extension, true);
    }
    setWidgetMinimize(allMinimised, false, true, true);
}
