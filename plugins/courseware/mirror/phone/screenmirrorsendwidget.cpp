/*
 * Shows the pictures of a PhoneReceiver and passes its sound, its start and its end on to the
 * parent window. The receiver is taken at construction and handed back with leave() at
 * destruction, unless stopServer() has destroyed it before. After stopServer() there is no
 * receiver, so startServer() must not follow it.
 */
#include "screenmirrorsendwidget.h"

#include "fittedpage.h"
#include "mirror/guides/appleguidepage.h"
#include "mirrorwidget.h"
#include "phonereceiver.h"

#include <QVBoxLayout>

ScreenMirrorSendWidget::ScreenMirrorSendWidget(MirrorWidget *parent)
    : QWidget(parent)
    , m_receiver(PhoneReceiver::take())
    , m_player(this)
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&m_player);
    m_player.setGuideWidget(new FittedPage(new AppleGuidePage(nullptr), &m_player));

    connect(m_receiver.get(), &PhoneReceiver::pictureCame, this, &ScreenMirrorSendWidget::showPicture);
    connect(m_receiver.get(), &PhoneReceiver::soundCame, parent, &MirrorWidget::onAudioData);
    connect(m_receiver.get(), &PhoneReceiver::startedChanged, this, [this, parent](bool started) {
        if (!started)
            m_player.setImage(QImage());
        parent->sendMirrorStatus(started);
    });
}

ScreenMirrorSendWidget::~ScreenMirrorSendWidget()
{
    if (!m_receiver)
        return;
    // Drops all connections of its signals, so that nothing the receiver does from here on reaches
    // this widget or the parent.
    m_receiver->disconnect();
    PhoneReceiver::leave(std::move(m_receiver));
}

void ScreenMirrorSendWidget::startServer()
{
    m_receiver->start();
}

void ScreenMirrorSendWidget::stopServer()
{
    m_receiver.reset();
}

bool ScreenMirrorSendWidget::isStarted() const
{
    return m_receiver && m_receiver->isStarted();
}

void ScreenMirrorSendWidget::showPicture()
{
    // A hidden widget skips pictures, and showEvent() fetches the latest one. isStarted() also
    // covers the case that the receiver is gone.
    if (isVisible() && isStarted() && !m_receiver->picture().isNull())
        m_player.setImage(m_receiver->picture());
}

// A phone whose screen stands still may send nothing for long.
void ScreenMirrorSendWidget::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    showPicture();
}
