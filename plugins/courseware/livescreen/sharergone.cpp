/*
 * Lays a notice over the lower part of a live picture while its sharer is offline, or lacks an
 * authority that is needed. Calls, signals of the model and events of the picture all lead to
 * follow(), which decides anew from the stored member and the present state. The notice is a
 * sibling of the picture, so an event filter tells it when the picture moves, resizes, shows or
 * hides.
 */
#include "livescreen/sharergone.h"

#include "common/textid.h"
#include "livescreen/goonbutton.h"

#include <LinkEngine/model.h>

#include <QEvent>
#include <QLabel>
#include <QStyle>
#include <QVBoxLayout>

SharerGone::SharerGone(QWidget *picture)
    : QFrame(picture->parentWidget())
    , m_picture(picture)
    , m_text(new QLabel(this))
    , m_goOn(newGoOnButton(this))
{
    setObjectName(QStringLiteral("sharerGone"));
    setStyleSheet(
        QStringLiteral("#sharerGone {background: #2F333B; border-radius: 6px;} QLabel {color: #E8EAF0;}"));
    m_goOn->setObjectName(QStringLiteral("goOnBtn"));
    m_goOn->setMinimumHeight(26);
    m_text->setTextFormat(Qt::PlainText);
    m_text->setWordWrap(true);
    m_text->setAlignment(Qt::AlignCenter);
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(16, 12, 16, 12);
    column->setSpacing(10);
    column->addWidget(m_text);
    column->addWidget(m_goOn, 0, Qt::AlignCenter);
    hide();
    m_picture->installEventFilter(this);
    if (const QPointer<Model> model = Model::getInstance()) {
        connect(model, &Model::onlineStateChanged, this, &SharerGone::follow);
        // Who may go on: its window hears of it in the same moment.
        connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, this,
            &SharerGone::follow, Qt::QueuedConnection);
    }
}

void SharerGone::watch(quint64 uid, uchar clientId)
{
    m_uid = uid;
    m_clientId = clientId;
    follow();
}

void SharerGone::offerToGoOn(
    const std::function<bool()> &mayGoOn, const std::function<void()> &goOn, bool needsAuthority)
{
    m_mayGoOn = mayGoOn;
    m_needsAuthority = needsAuthority;
    // With this object as context, goOn isn't called once the notice has gone.
    connect(m_goOn, &QPushButton::clicked, this, goOn);
    follow();
}

bool SharerGone::isStuck() const
{
    const QPointer<Model> model = Model::getInstance();
    // m_needsAuthority is tested first: until offerToGoOn() sets it, m_mayGoOn is empty, and
    // calling it would throw.
    return m_needsAuthority && m_mayGoOn() && model && m_uid != 0
        && !model->getCommandUserSettings()->isAuthorized(m_uid);
}

void SharerGone::follow()
{
    const QPointer<Model> model = Model::getInstance();
    // Without a connection everybody seems to have left.
    const bool isHere = model && model->isOnline(Model::getLocalUserId(), model->getClientID());
    const bool isGone = m_uid != 0 && isHere && !model->isOnline(m_uid, m_clientId);
    // When a hidden picture shows again, its Show event leads back here.
    if ((!isGone && !(isHere && isStuck())) || m_picture->isHidden()) {
        hide();
        return;
    }
    // geometry() below counts in the parent of the picture, which may have changed. setParent()
    // also hides the notice, until show() at the end.
    if (parentWidget() != m_picture->parentWidget())
        setParent(m_picture->parentWidget());
    m_text->setText(isGone ? trId("ID_LiveScreen_SharerGone")
                           : trId("ID_LiveScreen_SharerOnlyWatches").arg(model->getUserName(m_uid)));
    // Who may not go on still reads the text, without the button.
    m_goOn->setVisible(m_mayGoOn && m_mayGoOn());
    constexpr int Widest = 300, GapBelow = 20;
    // The width is fixed first, as the height of the wrapped text that adjustSize() finds depends
    // on it.
    setFixedWidth(qMin(Widest, m_picture->width()));
    adjustSize();
    // For a picture of 800 x 600 at (0, 0), a notice of 300 x 90 comes to (250, 490).
    const QRect room = m_picture->geometry().adjusted(0, 0, 0, -GapBelow);
    move(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignHCenter | Qt::AlignBottom, size(), room).topLeft());
    show();
    raise();
    // Comes again with each follow() while the sharer is gone, so receivers must bear repetition.
    if (isGone)
        emit left();
}

bool SharerGone::eventFilter(QObject *watched, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::Resize || type == QEvent::Move || type == QEvent::Show || type == QEvent::Hide)
        follow();
    // The filter only listens: the picture still gets its event.
    return QFrame::eventFilter(watched, event);
}
