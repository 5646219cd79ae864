// What the client calls, and what this program calls of the client's own engine. They are built apart, so
// nothing else here would miss an operation that has gone, or takes other arguments.

#include "classroom.h"
#include "support/testsharewidget.h"

#include <hostresources.h>

#include <QTest>

#include <tuple>

namespace {

// Those that have gone stop the compiler here, those without a body the linker.
const auto ofWindows
    = std::make_tuple(QOverload<MOLE::MoleType, bool, bool, bool>::of(&SharingWidget::sendSharingInfo),
        QOverload<bool>::of(&SharingWidget::sendSharingExtensionInfo),
        QOverload<MOLE::MoleType>::of(&SharingWidget::saveStatusToByteArray),
        QOverload<QByteArray &, quint64, MOLE::MoleType>::of(&SharingWidget::restoreStatusFromByteArray),
        QOverload<QByteArray &>::of(&SharingWidget::restoreStatusFromByteArray),
        QOverload<QByteArray &, bool>::of(&SharingWidget::restoreExtensionStatusFromByteArray),
        QOverload<>::of(&SharingWidget::getExpansionScreenIndex),
        QOverload<int>::of(&SharingWidget::setExpansionScreenIndex),
        QOverload<bool>::of(&SharingWidget::setEnableCloseBtn),
        QOverload<>::of(&SharingWidget::getEnableCloseBtn),
        QOverload<bool>::of(&SharingWidget::setVisiableMaxAndMinButton),
        QOverload<bool>::of(&SharingWidget::setClassroomMode), QOverload<>::of(&SharingWidget::closeWidget),
        QOverload<>::of(&SharingWidget::initDragOpacity), QOverload<>::of(&SharingWidget::stopMoveStateForce),
        QOverload<>::of(&SharingWidget::clearRemoteBlackboardData),
        QOverload<const QSize &>::of(&SharingWidget::setWidgetMinimumSize),
        QOverload<>::of(&SharingWidget::setWidgetMinimumSize));

// Nothing here is called; taking the address is the whole test. QOverload picks a method by its
// exact parameters, and default arguments don't count: setFullScreen has to be named with both of
// its bools, though a caller might pass fewer. The return type is deduced, so a change of it alone
// isn't noticed here. An operation that gets one more parameter, even with a default value, no
// longer matches and stops the build, as code built apart would still look for the old one.
const auto ofManager = std::make_tuple(QOverload<>::of(&SharingWidgetMgr::getMainMenuBar),
    QOverload<>::of(&SharingWidgetMgr::getClassroomMgr), QOverload<>::of(&SharingWidgetMgr::getClassroom),
    QOverload<>::of(&SharingWidgetMgr::getMaxZIndex), QOverload<>::of(&SharingWidgetMgr::getMinZindex),
    QOverload<>::of(&SharingWidgetMgr::refreshDisplay),
    QOverload<const QString &>::of(&SharingWidgetMgr::registerFootpath),
    QOverload<const QString &>::of(&SharingWidgetMgr::unregisterFootpath),
    QOverload<const QString &>::of(&SharingWidgetMgr::clearFootpath),
    QOverload<>::of(&SharingWidgetMgr::sendCloseWebShareMole),
    QOverload<>::of(&SharingWidgetMgr::sendCloseMirrorMole),
    QOverload<bool, bool>::of(&SharingWidgetMgr::setFullScreen),
    QOverload<bool, bool, bool, bool>::of(&SharingWidgetMgr::setWidgetMinimize),
    QOverload<SharingWidget *, bool>::of(&SharingWidgetMgr::minmizeAnimation),
    QOverload<SharingWidget *, bool>::of(&SharingWidgetMgr::tabletMinimizeAnimation),
    QOverload<>::of(&SharingWidgetMgr::setTabPosWhenShownMaximized),
    QOverload<>::of(&SharingWidgetMgr::updateTabBar), QOverload<>::of(&SharingWidgetMgr::showHideTabbar),
    QOverload<int, const QString &>::of(&SharingWidgetMgr::setTabImage),
    QOverload<const QString &>::of(&SharingWidgetMgr::getTabShowName),
    QOverload<>::of(&SharingWidgetMgr::hideExamAllWidgetMaskWidget));

// The other direction: these belong to the engine, and this program relies on them.
// requestMolePalette appears twice because it has two sets of parameters, and each has to be
// there; without QOverload the plain name would be ambiguous. When the engine's header changes,
// the line that no longer fits shows which call has to be adapted.
const auto ofEngine = std::make_tuple(
    QOverload<QByteArray, qulonglong, QString, MOLE::MoleType, uchar>::of(&Model::pptSharingInform),
    QOverload<QByteArray, uchar, qulonglong, QString, MOLE::MoleType, bool, uchar>::of(
        &Model::pptExpansionSharingInform),
    QOverload<QByteArray, qulonglong, QString, MOLE::MoleType>::of(&Model::pptSharingExtensionInform),
    QOverload<>::of(&Model::signalShowLMSWhenHide),
    QOverload<const QString &, const QByteArray &, quint64, bool, ushort, bool>::of(
        &Model::requestMolePalette),
    QOverload<const std::string &, unsigned int, char *, bool, bool, ushort>::of(&Model::requestMolePalette),
    QOverload<const QString &, const QByteArray &>::of(&Model::requestAntMove),
    QOverload<bool>::of(&Model::setWebWidgetOpened), QOverload<const QString &>::of(&Model::regFootpath),
    QOverload<const QString &>::of(&Model::unRegFootpath));

// The client connects to these by their text.
const char *const windowSignalsAndSlots[] = {
    "zIndexChanged()",
    "areaChanged()",
    "widgetCreated(SharingWidget*)",
    "widgetClose(SharingWidget*)",
    "unmaximize()",
    "maximize()",
    "activateWidget(SharingWidget*)",
    "sendSharingMsg(MOLE::SharingMsg&)",
    "sendExtendSharingMsg(QString,bool)",
    "horizontalScrolled(int,bool,QPointF)",
    "horizontalScrolled(int,bool)",
    "verticalScrolled(int,bool,QPointF)",
    "verticalScrolled(int,bool)",
    "scrollFinished(bool)",
    "doubleClicked()",
    "isMoving(bool)",
    "dragWidgetRaised()",
    "isPressing()",
    "minimize(SharingWidget*,bool)",
    "ResolutionChanged(bool)",
    "signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod>)",
    "sigFreeReadChanged(bool)",
    "filename()",
    "onResolutionChanged(QRect,QRect)",
    "onFullScreenTriggered()",
    "onMinimizeTriggered()",
    "onClassroomSizeChanged()",
    "onBasicBreakDown()",
    "deinit()",
    "onCloseTriggered()",
    "canOperationWidget()",
    "getCloseTriggeredOnReturnValue()",
    "setCurrentIndex()",
    "onActivateWidget()",
    "onMoveFinished()",
    "onSeatAreaVisibleChanged(int,bool)",
    "adjustDragWidget()",
    "onScaleAboutToStart()",
    "onScalePanned(QPoint)",
    "onScaleUpdated(double,double)",
    "onScaleEnded()",
};

// Written the way Qt normalises a signature: no spaces, and "const QString &" becomes "QString",
// while a reference that isn't const stays, as in "bool&". An entry written otherwise may be
// reported as missing though the method exists. Qt's moc registers a method once for each number
// of arguments it can be called with, so onCloseWidget stands here with and without its bool, and
// openFile with three arguments and with two. Losing a default value would thus be noticed too. A
// connection by text fails only when the program runs, which is why the build can't check these.
const char *const managerSignalsAndSlots[] = {
    "showSharingWidget(QWidget*,uint)",
    "maximizeSharingWidget()",
    "reorderSharingWidget(QVector<QWidget*>)",
    "addWhiteBoard(QGraphicsView*)",
    "receiveWidgetsGlobalInfoFinish()",
    "login(QString)",
    "openEdv(QString,QString,QString)",
    "openEdt(QString)",
    "scaleRatioChanged(double)",
    "sigCloseWidget(QString)",
    "sigShowWidget(QString)",
    "sigFullScreenChanged(bool)",
    "onBeforeClassroomSizeChanged()",
    "onParentSizeChanged(QRect)",
    "onNetworkBreakdown()",
    "setActiveWidgetSlot(SharingWidget*)",
    "setMinimizeSlot(SharingWidget*,bool)",
    "onMaximizeWidget()",
    "onUnmaximizeWidget()",
    "isAllSharingWidgetMin()",
    "onCloseWidget(SharingWidget*,bool)",
    "onCloseWidget(SharingWidget*)",
    "clearSharingWidgetPlugin()",
    "reopenMediaWidget()",
    "sharingInformSlot(QByteArray,qulonglong,QString,MOLE::MoleType,uchar)",
    "expansionSharingInformSlot(QByteArray,uchar,qulonglong,QString,MOLE::MoleType,bool,uchar)",
    "sharingExtensionInformSlot(QByteArray,qulonglong,QString,MOLE::MoleType)",
    "sendClearExtendSharingInfo(QString)",
    "onShowLMSWhenHide()",
    "onControlCourseware(CourseWareOP,CourseWareType,bool&,QString&)",
    "onControlCoursewareTurnPage(CourseWareOP,CourseWareType,int,bool&,QString&)",
    "onControlPptStep(bool,bool&,QString&)",
    "onControlPlayer(PlayerOP,CourseWareType,bool&,QString&)",
    "openFile(qulonglong,QString,qulonglong)",
    "openFile(qulonglong,QString)",
    "onOpenMateriallibraryFile(QString,QString,QString)",
    "openImageInEdb(QString,QString)",
    "onFileError(FileKey,int,int,QString)",
    "onFileNotSupport(FileKey,QString)",
    "createH5PptWidget(FileKey,QString,QString,QSize,int,int)",
    "createH5PptWidget(FileKey,QString,QString,QString,QSize,int,int,QString,int)",
    "createPptV10Widget(FileKey,QString,QString,QSize,int)",
    "createPptV10Widget(FileKey,QString,QString,QString,QSize,int)",
    "createIpptWidget(FileKey,QString,QString,QSize,int)",
    "createVideoWidget(FileKey,QString,QString,QString,QSize,QString,QString,bool,M3u8Info)",
    "createAudioWidget(FileKey,QString,QString,QString,QString,QSharedPointer<OpaqueCommonPod>)",
    "createPdfWidget(FileKey,QString,QString,QString,QSharedPointer<OpaqueCommonPod>)",
    "createCodeEditorWidget(FileKey,QString,QString,QString)",
    "createDocumentEditorWidget(FileKey,QString,QJsonObject,QString,int)",
    "createCoursewareWidget(FileKey,QString,QString,QString,QString,QString)",
    "createEdurlWidget(FileKey,QString,QString,QString)",
    "createExcelWidget(FileKey,QString,QString,QString)",
    "createImageShareWidget(QString)",
    "createEgameWidget(FileKey,QString)",
    "createLinkWidget(FileKey,QString,QString,QString)",
    "showPptWidgetNoteInfo(H5PptWidget*,bool,QPoint)",
    "hidePptWidgetNoteInfo(H5PptWidget*)",
    "createH5PptExtendWidget(FileKey,QString,QString,QSize,int,int)",
    "createH5PptExtendWidget(FileKey,QString,QString,QString,QSize,int,int,QString,int)",
    "createPptV10ExtendWidget(FileKey,QString,QString,QString,QSize,int)",
    "createExtendedPdfWidget(FileKey,QString,QString,QString,QSharedPointer<OpaqueCommonPod>)",
    "createExcelExtendWidget(FileKey,QString,QString,QString)",
    "manageExtendedPptWidget(H5PptExtendWidget*)",
    "manageExtendedPdfWidget(QtExtendedPdfShowWidget*)",
    "manageExtendedExcelWidget(ExcelShowExtendWidget*)",
    "createCodeEditorWidgetAsTool()",
    "createDocumentEditorWidgetAsTool()",
    "createVncWidgetAsTool(QString,ushort,QString)",
    "createWebShareWidgetAsTool(QString,bool,WebShowType,bool,QString,QString,QImage,QString,bool)",
    "createMultWebShareWidgetAsTool(QString,bool,WebShowType,bool,QString)",
    "createHomeworkShareWidgetAsTool(QString,QSharedPointer<OpaqueCommonPod>)",
    "createStudyActivityShareWidgetAsTool(QString,QSharedPointer<OpaqueCommonPod>)",
    "createExamShareWidgetAsTool(ExamShreMode,QString)",
    "createExamResourceShareWidgetAsTool(QString,QString,QSize)",
    "createTestPaperResourceShareWidgetAsTool(QString,QString,QSize)",
    "openSubStudyActivityShareWidget(QString,QString,QJsonObject)",
    "onOpenExamImageEditorOld(QString,bool)",
    "onOpenExamImageEditor(QSharedPointer<ExamImageEditorPod>)",
    "onOpenExamImageEditorStudyActivity(QSharedPointer<ExamImageEditorPod>)",
    "createImageEditorWidgetAsTool(QJsonArray,int,bool,bool,QString,QSharedPointer<OpaqueCommonPod>)",
    "createHomeworkImageEditorWidgetAsTool(QJsonArray,int,bool,bool,QSharedPointer<OpaqueCommonPod>)",
    "createStudyActivityImageEditorWidgetAsTool(QJsonArray,int,bool,bool,QSharedPointer<OpaqueCommonPod>)",
    "createHomeworkImageEditorWidgetAsToolOld(QJsonArray,int,bool,bool)",
};

// Gives the entries that the type's meta-object doesn't know, in the order of the list; an empty
// result means that all are there. The array comes by reference, so its length is deduced and
// entries can be added without counting them.
template <std::size_t Count>
QStringList missingIn(const QMetaObject &type, const char *const (&methods)[Count])
{
    QStringList missing;
    // Goes on after the first one missing, so that a single run finds them all.
    for (const char *method : methods) {
        // indexOfMethod() gives -1 for an unknown signature. It looks at signals, slots and
        // invokable methods, those of the base classes included, so it doesn't matter where in the
        // hierarchy one is declared.
        if (type.indexOfMethod(method) < 0)
            missing.append(QLatin1String(method));
    }
    return missing;
}

} // namespace

// The lists above that take addresses have done their work once this program is built. What is
// left for running are the signatures kept as text, and a few answers that need a manager with
// windows.
class TestForClient final : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        installHostTexts();
        // Done once before both tests, as the second one opens windows of this kind.
        TestShareWidget::enterKind();
    }

    void allSignalsAndSlotsAreThere();
    void knowsTheClassroomAndTheLowestWindow();
};

void TestForClient::allSignalsAndSlotsAreThere()
{
    // QCOMPARE leaves the function when it fails, so the manager's list is looked at only when
    // nothing is missing from the windows'.
    QCOMPARE(missingIn(SharingWidget::staticMetaObject, windowSignalsAndSlots), QStringList());
    QCOMPARE(missingIn(SharingWidgetMgr::staticMetaObject, managerSignalsAndSlots), QStringList());
}

void TestForClient::knowsTheClassroomAndTheLowestWindow()
{
    // A classroom of its own for this test, so no window is open at first and the numbers below
    // depend on nothing else.
    const Classroom classroom;
    // Compares addresses: the client has to get the very menu bar of this classroom, not just one
    // that looks the same.
    QCOMPARE(classroom.manager->getMainMenuBar(), &classroom.menuBar);
    // Without any window the answer is 0. The U is needed because QCOMPARE takes two values of the
    // same type, and this one is unsigned.
    QCOMPARE(classroom.manager->getMinZindex(), 0U);
    const SharingWidget *lowest = TestShareWidget::open(classroom.manager, "a", "a.pdf");
    const SharingWidget *highest = TestShareWidget::open(classroom.manager, "b", "b.pdf");
    // Makes sure that the two differ before the lowest is asked for. If both had the same z-index,
    // the comparison below would hold for either window and prove nothing.
    QVERIFY(lowest->zIndex() < highest->zIndex());
    // With two windows open the answer has to be the smaller z-index, that of the window opened
    // first, and no longer the 0 from before.
    QCOMPARE(classroom.manager->getMinZindex(), lowest->zIndex());
}

// Unlike a test without a GUI, this one creates windows in its own process, so it needs the full
// application object that QTEST_MAIN sets up.
QTEST_MAIN(TestForClient)
#include "tst_forclient.moc"
