/*
 * Gives members of SharingWidgetMgr bodies that do no work: each passes its own name to notBuilt
 * and touches neither its arguments nor the manager's fields. Members with a result then hand back
 * a value-initialised one, so a caller gets false, an empty string or list, a null pointer or the
 * point (0, 0). The parameters stay unnamed because no body reads them. A program accepts one
 * definition of each member, so a body here has to go when a source file linked with it, such as
 * place.cpp or receive.cpp, defines the same one.
 */
#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

// m_authority keeps its value whatever is passed. bringIntoView and the timer of
// initGlobalInfoTimer read that field directly, so a call here doesn't change what they do.
void SharingWidgetMgr::setAuthority(bool)
{
    notBuilt("setAuthority");
}

// The answer comes from the empty braces, which give false, and not from m_authority.
bool SharingWidgetMgr::hasAuthority() const
{
    notBuilt("hasAuthority");
    return {};
}

void SharingWidgetMgr::setNewWidgetBasicInfo(SharingWidget *)
{
    notBuilt("setNewWidgetBasicInfo");
}

// The default QPoint is (0, 0), which a caller can't tell from a real place in the top left
// corner.
QPoint SharingWidgetMgr::getWidgetInitPos() const
{
    notBuilt("getWidgetInitPos");
    return {};
}

void SharingWidgetMgr::showWidgetOnCreate(SharingWidget *)
{
    notBuilt("showWidgetOnCreate");
}

void SharingWidgetMgr::moveSharingWidget(QWidget *, bool)
{
    notBuilt("moveSharingWidget");
}

void SharingWidgetMgr::onSeatAreaVisibleChanged(int, bool)
{
    notBuilt("onSeatAreaVisibleChanged");
}

void SharingWidgetMgr::changeZIndexOfWidget(SharingWidget *, uint)
{
    notBuilt("changeZIndexOfWidget");
}

void SharingWidgetMgr::refreshDisplay()
{
    notBuilt("refreshDisplay");
}

void SharingWidgetMgr::bringForward(SharingWidget *)
{
    notBuilt("bringForward");
}

void SharingWidgetMgr::setAllFullScreen(bool)
{
    notBuilt("setAllFullScreen");
}

// receiveWidgetsGlobalInfo calls this with the first byte of a message and then setWidgetMinimize
// with the second. Neither body changes a state, so a message with the bytes 1 and 0 leaves both
// as they were.
void SharingWidgetMgr::setFullScreen(bool, bool)
{
    notBuilt("setFullScreen");
}

// onFileSupported passes false first to bring the windows back while m_allMinimized is set. That
// flag isn't written here, so the next supported file leads to the same call.
void SharingWidgetMgr::setWidgetMinimize(bool, bool, bool, bool)
{
    notBuilt("setWidgetMinimize");
}

void SharingWidgetMgr::minmizeAnimation(SharingWidget *, bool)
{
    notBuilt("minmizeAnimation");
}

void SharingWidgetMgr::tabletMinimizeAnimation(SharingWidget *, bool)
{
    notBuilt("tabletMinimizeAnimation");
}

void SharingWidgetMgr::updateTabBar()
{
    notBuilt("updateTabBar");
}

void SharingWidgetMgr::showHideTabbar()
{
    notBuilt("showHideTabbar");
}

// onParentSizeChanged calls this after it has moved the windows and before it emits
// scaleRatioChanged, so a body may count on their new places.
void SharingWidgetMgr::setTabPosWhenShownMaximized()
{
    notBuilt("setTabPosWhenShownMaximized");
}

void SharingWidgetMgr::setTabImage(int, const QString &)
{
    notBuilt("setTabImage");
}

// An empty string comes back for whatever name is given, not that name itself.
QString SharingWidgetMgr::getTabShowName(const QString &) const
{
    notBuilt("getTabShowName");
    return {};
}

void SharingWidgetMgr::updateTabWidgetText(SharingWidget *)
{
    notBuilt("updateTabWidgetText");
}

void SharingWidgetMgr::showTips(const QString &, QWidget *)
{
    notBuilt("showTips");
}

void SharingWidgetMgr::connectMoleInform()
{
    notBuilt("connectMoleInform");
}

QString SharingWidgetMgr::getMoleName(MOLE::MoleType, const QString &)
{
    notBuilt("getMoleName");
    return {};
}

void SharingWidgetMgr::sendCloseWebShareMole()
{
    notBuilt("sendCloseWebShareMole");
}

void SharingWidgetMgr::sendCloseMirrorMole()
{
    notBuilt("sendCloseMirrorMole");
}

void SharingWidgetMgr::registerFootpath(const QString &)
{
    notBuilt("registerFootpath");
}

void SharingWidgetMgr::unregisterFootpath(const QString &)
{
    notBuilt("unregisterFootpath");
}

void SharingWidgetMgr::registerAntCave(const QString &)
{
    notBuilt("registerAntCave");
}

void SharingWidgetMgr::unregisterAntCave(const QString &)
{
    notBuilt("unregisterAntCave");
}

// A loop over the empty list runs zero times, so callers that only iterate need no special case.
QList<ClearBoardItemData> SharingWidgetMgr::getClearBoardData()
{
    notBuilt("getClearBoardData");
    return {};
}

// Here the braces mean a null pointer, unlike the empty list above: a caller has to test it before
// reading through it.
ClearBoardItemData *SharingWidgetMgr::getExtendClearBoardData()
{
    notBuilt("getExtendClearBoardData");
    return {};
}

void SharingWidgetMgr::clearBoard(const QString &)
{
    notBuilt("clearBoard");
}

void SharingWidgetMgr::clearExtendScreenBoard(const QString &)
{
    notBuilt("clearExtendScreenBoard");
}

void SharingWidgetMgr::updateRestoreBtn()
{
    notBuilt("updateRestoreBtn");
}

void SharingWidgetMgr::clickCoursewareBtn(const QString &)
{
    notBuilt("clickCoursewareBtn");
}

void SharingWidgetMgr::triggeredOnShow(QString, bool)
{
    notBuilt("triggeredOnShow");
}

void SharingWidgetMgr::minMirrorWidget()
{
    notBuilt("minMirrorWidget");
}

void SharingWidgetMgr::closeAllWidget()
{
    notBuilt("closeAllWidget");
}

// The shared pointer comes back null, so it too needs a test before use.
QSharedPointer<OpaqueCommonPod> SharingWidgetMgr::closeTriggeredOn(QString)
{
    notBuilt("closeTriggeredOn");
    return {};
}

void SharingWidgetMgr::clearCourseWare()
{
    notBuilt("clearCourseWare");
}

void SharingWidgetMgr::clearPptMgr()
{
    notBuilt("clearPptMgr");
}

void SharingWidgetMgr::clearExtendSharing()
{
    notBuilt("clearExtendSharing");
}

QList<PkgItemInfo> SharingWidgetMgr::getAllPkgInfo()
{
    notBuilt("getAllPkgInfo");
    return {};
}

void SharingWidgetMgr::openPkgFileByMole(QString, QByteArray)
{
    notBuilt("openPkgFileByMole");
}

void SharingWidgetMgr::restorePkgExternalData(QString, QByteArray)
{
    notBuilt("restorePkgExternalData");
}

void SharingWidgetMgr::setCurrentSharingWidgets(QWidget *)
{
    notBuilt("setCurrentSharingWidgets");
}

void SharingWidgetMgr::onBeforeClassroomSizeChanged()
{
    notBuilt("onBeforeClassroomSizeChanged");
}

void SharingWidgetMgr::onNetworkBreakdown()
{
    notBuilt("onNetworkBreakdown");
}

void SharingWidgetMgr::setActiveWidgetSlot(SharingWidget *)
{
    notBuilt("setActiveWidgetSlot");
}

void SharingWidgetMgr::setMinimizeSlot(SharingWidget *, bool)
{
    notBuilt("setMinimizeSlot");
}

void SharingWidgetMgr::onMaximizeWidget()
{
    notBuilt("onMaximizeWidget");
}

void SharingWidgetMgr::onUnmaximizeWidget()
{
    notBuilt("onUnmaximizeWidget");
}

// The window is neither closed nor deleted here: the pointer stays as valid as it was, and its
// owner doesn't change.
void SharingWidgetMgr::onCloseWidget(SharingWidget *, bool)
{
    notBuilt("onCloseWidget");
}

void SharingWidgetMgr::clearSharingWidgetPlugin()
{
    notBuilt("clearSharingWidgetPlugin");
}

void SharingWidgetMgr::updateToTracker()
{
    notBuilt("updateToTracker");
}

void SharingWidgetMgr::reopenMediaWidget()
{
    notBuilt("reopenMediaWidget");
}

void SharingWidgetMgr::sharingInformSlot(QByteArray, qulonglong, QString, MOLE::MoleType, uchar)
{
    notBuilt("sharingInformSlot");
}

void SharingWidgetMgr::expansionSharingInformSlot(
    QByteArray, uchar, qulonglong, QString, MOLE::MoleType, bool, uchar)
{
    notBuilt("expansionSharingInformSlot");
}

void SharingWidgetMgr::sharingExtensionInformSlot(QByteArray, qulonglong, QString, MOLE::MoleType)
{
    notBuilt("sharingExtensionInformSlot");
}

void SharingWidgetMgr::onShowLMSWhenHide()
{
    notBuilt("onShowLMSWhenHide");
}

void SharingWidgetMgr::sendClearExtendSharingInfo(const QString &)
{
    notBuilt("sendClearExtendSharingInfo");
}

// The message comes by non-const reference, so a body could change it for the caller. This one
// leaves it as it came.
void SharingWidgetMgr::sendSharingInfo(MOLE::SharingMsg &)
{
    notBuilt("sendSharingInfo");
}

void SharingWidgetMgr::sendExtendSharingInfo(const QStringList &, bool)
{
    notBuilt("sendExtendSharingInfo");
}

void SharingWidgetMgr::setCurrentTabWidget(const QString &)
{
    notBuilt("setCurrentTabWidget");
}

// The name has the on_object_signal form that Qt's connectSlotsByName looks for. A connection made
// that way would be lost by renaming, without a compile error.
void SharingWidgetMgr::on_SharingWidgetMgr_tabBarClicked(int)
{
    notBuilt("on_SharingWidgetMgr_tabBarClicked");
}

void SharingWidgetMgr::on_SharingWidgetMgr_tabCloseRequested(int)
{
    notBuilt("on_SharingWidgetMgr_tabCloseRequested");
}
