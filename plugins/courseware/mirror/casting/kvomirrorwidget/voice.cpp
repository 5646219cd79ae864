// Spoken commands for the casting window.

#include "kvomirrorwidget.h"

#include "common/textid.h"
#include "mirror/casting/castsenderbar.h"
#include "mirror/guides/kvomirrorsettingwidget.h"
#include "mirror/guides/mirrorcodepage.h"

#include <KvoBase/aisignals.h>
#include <KvoWidgets/kvomirrorcontrol.h>

#include <QToolButton>

// Each lambda writes its answer through the handled and reply references into the emitter's own
// variables, so these connections rely on being direct.
void KvoMirrorWidget::initVoiceControl()
{
    const AISignals *voice = &AISignals::instance();
    connect(voice, &AISignals::controlMirror, this, [this](MirrorOP op, bool &handled, QString &reply) {
        // Set before the choice of command: onControlMirror has no way to answer, so whatever it
        // gets counts as handled, even if its conditions make it do nothing.
        handled = true;
        if (op == MirrorOP::Restore)
            restoreByVoice(handled, reply);
        else
            onControlMirror(op);
    });
    connect(voice, &AISignals::controlTurnToMirror, this, &KvoMirrorWidget::onTurnTo);
    connect(voice, &AISignals::controlMirrorFullScreen, this, [this](bool on, bool &handled, QString &reply) {
        QToolButton *button = m_toolBar->fullScreenButton();
        // isVisibleTo asks whether the button would show if this window did, so a hidden window
        // alone doesn't count as lacking full screen. With the button there and on false, handled
        // and reply stay as they came.
        if (!button->isVisibleTo(this)) {
            handled = false;
            reply = trId("ID_VoiceAI_MirrorFullScreenNotSupport");
        } else if (on) {
            button->click();
        }
    });
}

void KvoMirrorWidget::onControlMirror(MirrorOP op)
{
    switch (op) {
    case MirrorOP::Close:
        onCloseTriggered();
        break;
    case MirrorOP::FullScreen:
        // onFullScreenTriggered also leaves full screen, as restoreByVoice uses it. Without this
        // check, a repeated command would undo the first.
        if (!m_widgetMgr->getFullScreen())
            onFullScreenTriggered();
        break;
    case MirrorOP::Minimize:
        if (!getMinimum())
            onMinimizeTriggered();
        break;
    case MirrorOP::OpenSettings:
        if (!getMinimum())
            showSettings();
        break;
    case MirrorOP::CloseSettings:
        m_settingWidget->hide();
        break;
    case MirrorOP::OpenSenderList:
        if (!getMinimum() && m_toolBar->isListVisible())
            m_toolBar->setListOpen(true);
        break;
    case MirrorOP::CloseSenderList:
        if (m_toolBar->isListVisible())
            m_toolBar->setListOpen(false);
        break;
    case MirrorOP::ShowCode:
        if (!getMinimum() && m_toolBar->codeButton()->isVisible())
            showMirrorCode();
        break;
    case MirrorOP::HideCode:
        // The popup is made by the first showMirrorCode, so there may be none yet.
        if (m_mirrorCodePopup)
            m_mirrorCodePopup->hide();
        break;
    default:
        break;
    }
}

void KvoMirrorWidget::restoreByVoice(bool &handled, QString &reply)
{
    // One command undoes one state. The picture's full screen comes first, then the minimized
    // window, then the window's own full screen.
    if (KvoMirrorControl::instance()->isShowFullScreen())
        emit AISignals::instance().controlMirrorFullScreen(false, handled, reply);
    else if (getMinimum())
        m_widgetMgr->clickCoursewareBtn(fileId());
    else if (m_widgetMgr->getFullScreen())
        onFullScreenTriggered();
}

void KvoMirrorWidget::onTurnTo(MirrorOP op, bool &handled, QString &reply)
{
    // Other commands return with handled and reply untouched.
    if (op != MirrorOP::NextSender && op != MirrorOP::PreviousSender)
        return;
    const bool isNext = op == MirrorOP::NextSender;
    // With three senders, "next" ends at index 2 and "previous" at index 0. There, or with fewer
    // than two senders, handled becomes false and only a reply is given.
    const int end = isNext ? m_toolBar->count() - 1 : 0;
    handled = m_toolBar->count() > 1 && m_toolBar->currentIndex() != end;
    if (m_toolBar->count() <= 1) {
        reply = trId("ID_VoiceAI_DoNotNeedSwitchOrder");
    } else if (!handled) {
        reply = isNext ? trId("ID_VoiceAI_HasSwitchedLast") : trId("ID_VoiceAI_HasSwitchedFirst");
    } else if (isNext) {
        m_toolBar->showNext();
        reply = trId("ID_VoiceAI_HasSwitchedNext");
    } else {
        m_toolBar->showPrevious();
        reply = trId("ID_VoiceAI_HasSwitchedPrevious");
    }
}
