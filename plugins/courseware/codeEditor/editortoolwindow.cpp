/*
 * Joins a web page and its control bar in one window and decides who may use them. setContent()
 * has to come first, since it sets m_controls, which updateEnabled() needs. Authority, readiness
 * of the page and free reading then meet in updateEnabled(). A subclass that takes part in live
 * edits calls joinLiveEdits(); deinit(), closeEvent() and the destructor each end that, and a flag
 * lets just the first of them count.
 */
#include "editortoolwindow.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "editorcontrolbar.h"
#include "sharingwidget/sharingwidgettool.h"

#include <KvoBase/aisignals.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QHBoxLayout>
#include <QToolButton>

namespace {

constexpr int FrameIndent = 16; // pixels
const QString ToolName = QStringLiteral("collaborativedocument");

} // namespace

EditorToolWindow::EditorToolWindow(WidgetType type, const FileKey &key, QWidget *parent)
    : PageWindow(type, key, parent)
{
    setFocusPolicy(Qt::ClickFocus);
    connect(
        &AISignals::instance(), &AISignals::controlCodeEditor, this, &EditorToolWindow::onControlCodeEditor);
    emit AISignals::instance().toolStatus(ToolName, true);
}

EditorToolWindow::~EditorToolWindow()
{
    // Virtual calls no longer reach a subclass here, so the name to unregister comes from this
    // class's getMoleName().
    leaveLiveEdits();
    emit AISignals::instance().toolStatus(ToolName, false);
}

void EditorToolWindow::setContent(KvoWebView *page, EditorControlBar *bar)
{
    const bool isElectronic = m_widgetMgr->isEClassroomMode();
    setPage(page);
    explainPen(page, "ID_SharingWidget_OnlyTyped");
    setHeightOfBars(m_titleBarHeight + bar->minimumHeight());
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(page, 1);
    m_containerLayout->addWidget(bar);
    bar->setEClassroomStyle(isElectronic);
    if (isElectronic) {
        bar->hide();
        auto *controls = qobject_cast<QHBoxLayout *>(bar->layout());
        controls->setContentsMargins(0, 0, 0, 0);
        controls->insertSpacing(0, FrameIndent); // stays when the window fills the classroom
        takeBarIntoFrame(controls);
    } else {
        setDblClickTargetForFullScreen(bar);
    }
    // With the bar hidden and its layout in the frame, enabling the bar would do nothing for the
    // controls. So this points to the widget that has them, disabled until enableControls().
    m_controls = isElectronic ? m_controlWidget.data() : bar;
    m_controls->setEnabled(false);
}

void EditorToolWindow::enableControls()
{
    m_isReady = true;
    updateEnabled(getAuthority());
}

void EditorToolWindow::setReadsFreely(bool readsFreely)
{
    if (readsFreely == m_readsFreely)
        return;
    m_readsFreely = readsFreely;
    updateEnabled(getAuthority());
    tellFollower(readsFreely);
}

// A member who just reads freely gets an enabled window with disabled controls; so does one with
// authority before enableControls(). With neither authority nor free reading both are disabled.
void EditorToolWindow::updateEnabled(bool authority)
{
    enable(this, authority || m_readsFreely);
    m_controls->setEnabled(authority && m_isReady);
}

// --- Live edits

QString EditorToolWindow::getMoleName(MOLE::MoleType type)
{
    return type == MOLE::AntMove ? MOLE::antCaveName(fileId()) : PageWindow::getMoleName(type);
}

void EditorToolWindow::joinLiveEdits()
{
    m_widgetMgr->registerAntCave(getMoleName(MOLE::AntMove));
    m_hearsLiveEdits = true;
}

// Once only: the name may belong to a new window of the same file soon.
void EditorToolWindow::leaveLiveEdits()
{
    if (std::exchange(m_hearsLiveEdits, false))
        m_widgetMgr->unregisterAntCave(getMoleName(MOLE::AntMove));
}

void EditorToolWindow::deinit()
{
    if (m_canSendStatus) // else nobody has heard of it
        sendClosed(MOLE::AntMove);
    leaveLiveEdits();
    PageWindow::deinit();
}

void EditorToolWindow::closeEvent(QCloseEvent *event)
{
    leaveLiveEdits();
    PageWindow::closeEvent(event);
}

// --- Authority and closing

void EditorToolWindow::setAuthority(bool authority)
{
    // The new value is handed on, because the base class, which getAuthority() belongs to, is told
    // of it in the next line.
    updateEnabled(authority);
    PageWindow::setAuthority(authority);
    // The button shows whether this member may close it.
    m_closeButton->setEnabled(authority);
    if (m_widgetTool)
        m_widgetTool->setCloseEnabled(authority);
}

void EditorToolWindow::onControlCodeEditor(bool open, bool &, QString &)
{
    // Opening isn't handled here, and the two result parameters stay as they came.
    if (!open)
        onCloseTriggered();
}

// --- Messages

QString EditorToolWindow::nickname() const
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->getUserName(0) : QString();
}

void EditorToolWindow::showErrorHint(const QString &text)
{
    showTip(text);
}

void EditorToolWindow::showCriticalError(int, const QString &text)
{
    // The warning runs its own event loop, in which the window may be deleted; after that no
    // member may be touched.
    const QPointer<EditorToolWindow> guard(this);
    ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
        text + QStringLiteral("\n\n") + trId("ID_documenteditor_FileWillClosed"));
    if (!guard)
        return;
    if (getAuthority() || isKnownToClass())
        onCloseTriggered();
    else
        closeUnheard();
}
