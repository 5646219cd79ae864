/*
 * Builds a window with one of two contents: a sender where it was opened, or where its opener is
 * back, and a receiver elsewhere. The sending side reports through sendMirrorStatus, and the
 * status ends with one flag; at a watcher readTail takes that flag, and updateReceiving starts or
 * stops the live picture. m_started is what is true here, m_toldStarted what the class has heard,
 * and a difference is sent again when the authority is set or when a status from the class
 * disagrees. Sound exists only on the sending side, where two boxes steer PhoneSound and the
 * sharing.
 */
#include "mirrorwidget.h"

#include "common/barfit.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/windowids.h"
#include "livescreen/sharergone.h"
#include "phonereceiver.h"
#include "phonesound.h"
#include "screenmirrorrecwidget.h"
#include "screenmirrorsendwidget.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/aisignals.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/kvocolor.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/stylesheetfactory.h>
#include <LinkEngine/model.h>
#include <LinkEngine/otherdevicehardwaremgrimplement.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QCheckBox>
#include <QEvent>
#include <QHBoxLayout>

namespace {

constexpr QSize OpeningSize(514, 288); // of the content, in reference units
constexpr int ClassroomBarHeight = 48;
constexpr QMargins ClassroomBarMargins(12, 0, 0, 0);
constexpr QMargins MaximizedBarMargins(20, 0, 20, 0);
constexpr int BarSpacing = 12;
constexpr int ShortestTitle = 60;
const QString VoiceTool = QStringLiteral("screenprojectiontool");

// The initialiser is there for its effect: it gives the factory the function that makes windows
// arriving from the class, hence createdLocally is false.
const bool registered = WindowFactory::add(
    SharingWidget::Mirror, {"mirror", WindowKind::ShowsItsName}, [](const WindowFactory::Received &window) {
        return new MirrorWidget(
            false, window.parent(), window.status, window.sourceUid, window.moleType, window.clientId);
    });

QLabel *createLine(QWidget *parent)
{
    auto *line = new QLabel(parent);
    line->setFixedHeight(1);
    line->setStyleSheet(QStringLiteral("background: rgba(255, 255, 255, 0.06); "));
    return line;
}

QLabel *createDivider(QWidget *parent, int height)
{
    auto *divider = new QLabel(parent);
    divider->setFixedSize(1, height);
    divider->setStyleSheet(QStringLiteral("background:rgba(88, 88, 88, 1);"));
    return divider;
}

} // namespace

const QString MirrorWidget::FileId = WindowIds::Phone;

MirrorWidget::MirrorWidget(bool createdLocally, QWidget *parent, const QByteArray &status, quint64 sourceUid,
    MOLE::MoleType moleType, uchar clientId)
    : SharingWidget(Mirror, FileKey(), parent, false)
{
    m_createClientID = clientId;
    // The base version is named outright, since the override below only stores the name.
    SharingWidget::setFilename(trId("ID_mirror_AppleMirror"));
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(createLine(this));

    setFileId(FileId);
    setOriginalSize(OpeningSize);
    generateMinSize(OpeningSize.width(), 0);
    m_widgetMgr->setNewWidgetBasicInfo(this);
    if (createdLocally) {
        setArea(QRect(m_widgetMgr->getWidgetInitPos(), OpeningSize));
        createSender();
    } else {
        QByteArray bytes = status;
        restoreStatusFromByteArray(bytes, sourceUid, moleType);
        if (isMyOpen() && isMyClient())
            createSender(); // its opener is back
        else
            createReceiver();
    }
    setAuthority(m_widgetMgr->hasAuthority());
    setWidgetMinimumSize();
    if (m_widgetMgr->isEClassroomMode())
        initTitleRow();

    // Only the sending side has a sound bar. The filter is installed after initTitleRow, because a
    // layout can give the bar another parent, and it is the final parent whose width counts.
    if (m_soundBar)
        m_soundBar->parentWidget()->installEventFilter(this);

    m_widgetMgr->showWidgetOnCreate(this);
    KvoGesture::grab(this, KvoGesture::Press);
    emit AISignals::instance().toolStatus(VoiceTool, true);
    // The receiver may come from an earlier window and already have a phone, so the state is asked
    // for, not assumed.
    if (m_sendWidget) {
        m_sendWidget->startServer();
        sendMirrorStatus(m_sendWidget->isStarted());
    }
}

MirrorWidget::~MirrorWidget()
{
    // m_sound exists only where initSound has run, so closing a watcher's window doesn't touch the
    // shared sound.
    if (m_sound)
        ShareAudioInfo(FileId, nullptr).stopShareAudio();
    // Left to the base destructor, it would go only after m_sound, which onAudioData uses.
    delete m_sendWidget; // it still speaks to this window
    emit AISignals::instance().toolStatus(VoiceTool, false);
}

void MirrorWidget::createSender()
{
    // A restored status may have set this; from now on it follows what sendMirrorStatus is told
    // here.
    m_started = false;
    // Comes first, because the boxes must exist, and the share box must know where the microphone
    // is, before the choice is applied below.
    initSound();
    m_sendWidget = new ScreenMirrorSendWidget(this);
    m_containerLayout->addWidget(m_sendWidget);
    explainPen(m_sendWidget);
    // Checking a box emits toggled, and onPlaySound or onShareSound puts the choice into effect.
    // If the microphone is elsewhere, the share box stays unchecked, no signal comes, and the
    // receiver keeps isShared as it was.
    const PhoneReceiver::SoundChoice choice = m_sendWidget->receiver()->soundChoice;
    m_playSoundBox->setChecked(choice.isPlayedHere);
    m_shareSoundBox->setChecked(choice.isShared && m_shareSoundBox->isEnabled());
}

void MirrorWidget::createReceiver()
{
    const auto model = Model::getInstance();
    m_recWidget = new ScreenMirrorRecWidget(
        m_openerUid, m_createClientID, model ? model->getClientID() : uchar(0), this);
    m_containerLayout->addWidget(m_recWidget);
    (new SharerGone(m_recWidget))->watch(m_openerUid, m_createClientID);
    connect(this, &SharingWidget::contentPressed, m_recWidget,
        [this] { explainPicture(m_recWidget, m_openerUid, trId("ID_Mirror_OnlyWatched")); });
    // The signal may concern anyone; updateReceiving looks up the opener itself.
    if (model)
        connect(model, &Model::onlineStateChanged, this, &MirrorWidget::updateReceiving);
    updateReceiving();
}

// When its member has gone, no picture stays that looks alive.
void MirrorWidget::updateReceiving()
{
    // Works out the state afresh from the flag and the opener's presence, so it doesn't matter
    // which of the two changes first. Without a model the opener counts as gone.
    const auto model = Model::getInstance();
    if (m_started && model && model->isOnline(m_openerUid, m_createClientID))
        m_recWidget->startReceive();
    else
        m_recWidget->stopReceive();
}

// The frame of the electronic classroom has a larger bar.
void MirrorWidget::initTitleRow()
{
    m_floatingTitleLabel->setFixedHeight(ClassroomBarHeight);
    m_floatingTitleLabel->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    m_floatingTitleLabel->setStyleSheet(
        QStringLiteral("color:%1; ").arg(KvoColor::toString(KvoColor::textColor(2))));
    m_floatingTitleLabel->show();

    auto *titleRow = new QHBoxLayout;
    titleRow->setSpacing(BarSpacing);
    titleRow->setContentsMargins(ClassroomBarMargins);
    titleRow->addWidget(m_floatingTitleLabel);
    if (m_soundBar)
        titleRow->addWidget(m_soundBar);
    takeBarIntoFrame(titleRow);
    m_controlMaximizedMargins = MaximizedBarMargins;
    showGestureGuide(KvoGestureGuideWidget::Phone);
}

// The window is called the same in every language of the class.
void MirrorWidget::setFilename(QString name)
{
    m_filename = name;
}

// In a small classroom the bar has hardly room for what can be chosen.
void MirrorWidget::fitSoundBoxes()
{
    // The title that gives way must be the one beside the sound bar: initTitleRow puts the
    // floating one there.
    ElidedLabel *title = m_widgetMgr->isEClassroomMode() ? m_floatingTitleLabel : m_titleLabel;
    title->setMinimumWidth(ShortestTitle);
    fitBar(m_soundBar->parentWidget()->layout(),
        {{m_shareSoundBox, true}, {title, true}, {m_playSoundBox, true}});
}

bool MirrorWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize && m_soundBar && watched == m_soundBar->parentWidget())
        fitSoundBoxes();
    return SharingWidget::eventFilter(watched, event);
}

// --- What the class shares

void MirrorWidget::sendMirrorStatus(bool started)
{
    // m_started changes in any case, m_toldStarted only if the class hears it. A phone that starts
    // while isHeard is false leaves true and false; setAuthority finds the difference and sends
    // again, after which both are true if the class hears it.
    m_started = started;
    if (isHeard())
        m_toldStarted = started;
    else if (started && !m_toldStarted && lacksAuthority())
        showTip(trId("ID_Mirror_NotSeenYet"));
    sendStatus();
}

// Without it nothing reaches the class, nor while the line is broken: then the class hears it now.
void MirrorWidget::setAuthority(bool authority)
{
    SharingWidget::setAuthority(authority);
    if (m_sendWidget && m_started != m_toldStarted)
        sendMirrorStatus(m_started);
}

void MirrorWidget::writeTail(StatusWriter &status)
{
    status.boolean(m_started);
}

bool MirrorWidget::readTail(StatusReader &status, const Received &)
{
    const bool isStarted = status.uint8() != 0; // nothing there: not started
    // Here the phone decides, not the class, so the flag only shows what the class believes. It
    // goes into m_toldStarted before the answer is sent: if the answer isn't heard either, the
    // difference remains for setAuthority to find.
    if (m_sendWidget) {
        if (isStarted != m_started) { // the class has missed it
            m_toldStarted = isStarted;
            sendMirrorStatus(m_started);
        }
        return true;
    }
    m_started = isStarted;
    // The status may be read before the receiver exists. Then the flag just waits, as
    // createReceiver ends with updateReceiving.
    if (m_recWidget)
        updateReceiving();
    return true;
}

QString MirrorWidget::lossOfOthers() const
{
    return isShownByAnother() && m_started ? trId("ID_Close_ConnectedDevice") : QString();
}

void MirrorWidget::endContent()
{
    if (!m_sendWidget)
        return;
    m_sendWidget->stopServer();
    sendMirrorStatus(false);
}

void MirrorWidget::onClosedBy(quint64)
{
    // Unlike endContent, this sends no status: the window has been closed already.
    if (m_sendWidget)
        m_sendWidget->stopServer();
}

// --- Sound

void MirrorWidget::initSound()
{
    m_sound = std::make_unique<PhoneSound>();
    const bool isElectronic = m_widgetMgr->isEClassroomMode();
    const StyleSheetFactory *sheets = StyleSheetFactory::classroomStyleSheetInstance();
    const auto createBox = [&](const char *text, const char *name) {
        auto *box = new QCheckBox(trId(text), this);
        box->setObjectName(QLatin1String(name));
        box->setStyleSheet(
            isElectronic ? sheets->eClassroomCheckBoxStyleSheet() : sheets->checkBoxStyleSheet());
        return box;
    };
    m_playSoundBox = createBox("ID_kvomirror_PlaySoundLocally", "playSound");
    m_shareSoundBox = createBox("ID_kvomirror_ShareSound", "shareSound");
    connect(m_playSoundBox, &QCheckBox::toggled, this, &MirrorWidget::onPlaySound);
    connect(m_shareSoundBox, &QCheckBox::toggled, this, &MirrorWidget::onShareSound);

    m_soundBar = new QWidget(this);
    auto *row = new QHBoxLayout(m_soundBar);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(isElectronic ? BarSpacing / 2 : BarSpacing); // its texts are larger
    row->addWidget(m_playSoundBox);
    row->addWidget(m_shareSoundBox);
    row->addWidget(createDivider(m_soundBar, isElectronic ? 16 : 12));
    // The cast is unchecked, so the layout of the title bar has to be a QHBoxLayout. In the
    // electronic classroom initTitleRow places the sound bar instead.
    if (!isElectronic)
        static_cast<QHBoxLayout *>(m_titleBar->layout())->insertWidget(2, m_soundBar);

    const auto *hardware = OtherDeviceHardwareMgrImplement::getInstance();
    const auto model = Model::getInstance();
    if (!hardware || !model)
        return;
    connect(hardware, &OtherDeviceHardwareMgrImplement::signalCurrentMicDeviceClientChange, this,
        &MirrorWidget::onMicDeviceClientChange);
    const quint64 uid = Model::getLocalUserId();
    // The signal tells only of later changes, so the present place of the microphone is asked for
    // once.
    onMicDeviceClientChange(uid, model->getCurrentMicDeviceClientID(uid));
}

void MirrorWidget::onAudioData(const QByteArray &pcm, int frames)
{
    // Needs m_sound, so this may be called only on the sending side, after initSound.
    m_sound->add(pcm, frames);
}

void MirrorWidget::onPlaySound(bool on)
{
    m_sound->setPlayedHere(on);
    // Kept in the receiver too, because that can pass to the next window through
    // PhoneReceiver::leave and take; createSender reads it there.
    if (m_sendWidget && m_sendWidget->receiver())
        m_sendWidget->receiver()->soundChoice.isPlayedHere = on;
}

void MirrorWidget::onShareSound(bool on)
{
    m_sound->setShared(on);
    if (m_sendWidget && m_sendWidget->receiver())
        m_sendWidget->receiver()->soundChoice.isShared = on;
    ShareAudioInfo info(fileId(), nullptr);
    if (on)
        info.startShareAudio();
    else
        info.stopShareAudio();
}

// Sound goes into the class from where the user's microphone is.
void MirrorWidget::onMicDeviceClientChange(qulonglong userId, uchar clientID)
{
    const auto model = Model::getInstance();
    if (!model || userId != Model::getLocalUserId())
        return;
    const bool isHere = clientID == model->getClientID();
    // Unchecking emits toggled, so onShareSound ends the sharing and clears the stored choice.
    // When the microphone comes back, the box is enabled but not checked again.
    if (!isHere)
        m_shareSoundBox->setChecked(false);
    m_shareSoundBox->setEnabled(isHere);
}
