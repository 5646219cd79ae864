/*
 * Shows the page that another member shares, either as a stream of whole images or as cells that
 * are gathered in m_canvas. startReceive() removes the former player, has initPlayer() build the
 * new one, and then connects the source through setSharePerson(). Stream images are pulled by a
 * timer, while cells come by signals and are scaled by m_ratio. m_canvas outlives the players, so
 * a new one can show at once what earlier cells brought.
 */
#include "livescreen/websharereceiverwidgetbase.h"

#include "livescreen/qtdesktopshareplayer.h"
#include "livescreen/sharergone.h"

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoCamera/kvolivescreenmonitor.h>
#include <KvoUtils/commoneventfilter.h>
#include <KvoWidgets/kvosharevideoplayer.h>
#include <KvoWidgets/screensharereceiver.h>
#include <LinkEngine/model.h>
#include <LinkEngine/openaudiorecv.h>

#include <QBoxLayout>
#include <QDebug>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollArea>
#include <QStackedLayout>

#include <utility>

webShareLoading::webShareLoading(QWidget *parent)
    : QWidget(parent)
    , m_spinner(new LoadingSpinnerWidget(this, false, true))
{
    auto *row = new QHBoxLayout;
    row->addStretch();
    row->addWidget(m_spinner);
    row->addStretch();
    auto *column = new QVBoxLayout(this);
    column->addStretch();
    column->addLayout(row);
    column->addStretch();
}

void webShareLoading::startLoading()
{
    show();
    m_spinner->start();
}

void webShareLoading::stopLoading()
{
    m_spinner->stop();
    hide();
}

void webShareLoading::paintEvent(QPaintEvent *event)
{
    // Alpha 200 of 255 darkens what lies below and still lets some of it through.
    QPainter(this).fillRect(rect(), QColor(0, 0, 0, 200));
    QWidget::paintEvent(event);
}

WebShareReceiverWidgetBase::WebShareReceiverWidgetBase(QWidget *parent)
    : QWidget(parent)
    , m_canvas(1, 1)
{
    // One black pixel is enough for updatePlayerSize() to scale up before the size of the page is
    // known.
    m_canvas.fill(Qt::black);
    setFocusPolicy(Qt::StrongFocus);
    // About twelve images a second.
    m_pullTimer.setInterval(83);
    connect(&m_pullTimer, &QTimer::timeout, this, [this] {
        if (m_streamMonitor)
            m_streamMonitor->requestOneImage();
    });
}

WebShareReceiverWidgetBase::~WebShareReceiverWidgetBase()
{
    // SharerGone is a child of this widget's parent, so it wouldn't be deleted together with this
    // widget.
    delete m_gone;
    delete m_streamMonitor;
}

QWidget *WebShareReceiverWidgetBase::initPlayer(QLayout *layout)
{
    initShareType();
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);

    QWidget *player = nullptr;
    QWidget *inLayout = nullptr;
    if (m_share.isStream()) {
        m_streamPlayer = new QtDesktopSharePlayer;
        m_streamPlayer->setKeepRatioVisible(true);
        m_streamPlayer->setFillColor(QColor(0, 0, 0, 255));
        inLayout = player = m_streamPlayer;
    } else {
        player = m_cellPlayer = new KvoShareVideoPlayer(this);
        m_scrollArea = new QScrollArea(this);
        m_scrollArea->setStyleSheet(QStringLiteral("background:transparent;border:none;"));
        m_scrollArea->setAlignment(Qt::AlignCenter);
        m_scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        m_scrollArea->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        // The scroll area becomes the parent of the player, and centers it when it is smaller than
        // the area.
        m_scrollArea->setWidget(m_cellPlayer);
        inLayout = m_scrollArea;
    }

    if (auto *stack = qobject_cast<QStackedLayout *>(layout)) {
        // The stack must have a widget at index 0 already. In an empty one the player would land
        // there, and index 1 wouldn't exist.
        stack->insertWidget(1, inLayout);
        stack->setCurrentIndex(1);
    } else {
        layout->addWidget(inLayout);
    }
    showLoading();
    auto *resized = new CommonEventFilter(player, QEvent::Resize, [](QEvent *) { return true; });
    connect(resized, &CommonEventFilter::eventTriggred, this, &WebShareReceiverWidgetBase::followPicture);
    player->installEventFilter(resized);
    // For a stream both are the same widget, and Qt then keeps the filter only once.
    inLayout->installEventFilter(resized);
    if (m_cellPlayer && computeRatio())
        showCanvas(Qt::SmoothTransformation); // only what changes comes from now on
    return player;
}

void WebShareReceiverWidgetBase::followPicture()
{
    if (m_loading)
        m_loading->setGeometry(m_loading->parentWidget()->rect());
    const QRect rect = pictureRect();
    // A stream calls this for each image, so the whiteboard is only adjusted when the place has
    // really changed.
    if (rect == m_pictureRect)
        return;
    // Stored before the call, so that a resize that it causes ends at the check above.
    m_pictureRect = rect;
    adjustWhiteBoard();
}

QRect WebShareReceiverWidgetBase::pictureRect() const
{
    if (m_streamPlayer)
        return m_streamPlayer->pictureRect();
    return m_cellPlayer ? m_cellPlayer->rect() : QRect();
}

void WebShareReceiverWidgetBase::showLoading()
{
    // For cells it lies on the scroll area and not on the player, and so covers the whole view
    // whatever the size of the picture.
    QWidget *player = m_streamPlayer ? static_cast<QWidget *>(m_streamPlayer) : m_scrollArea;
    if (!player)
        return;
    if (m_showsLoading && !m_loading)
        m_loading = new webShareLoading(player);
    if (!m_loading)
        return;
    m_loading->setGeometry(player->rect());
    m_loading->raise();
    m_loading->startLoading();
}

void WebShareReceiverWidgetBase::stopLoading()
{
    if (m_loading)
        m_loading->stopLoading();
}

void WebShareReceiverWidgetBase::setSharePerson(quint64 uid, uchar sharerClientId, uchar localClientId)
{
    initShareType();
    // Has to be set before startCells(), which passes it to the receiver.
    m_sharerClientId = sharerClientId;
    if (m_share.isStream())
        startStream(uid);
    else
        startCells(uid, localClientId);
    m_audio = std::make_unique<OpenAudioRecv>(uid);
    gone()->watch(uid, sharerClientId);
}

SharerGone *WebShareReceiverWidgetBase::gone()
{
    if (!m_gone) {
        m_gone = new SharerGone(this);
        // No picture will come to stop the spinner when the sharer has left.
        connect(m_gone, &SharerGone::left, this, &WebShareReceiverWidgetBase::stopLoading);
    }
    return m_gone;
}

void WebShareReceiverWidgetBase::offerToGoOn(
    const std::function<bool()> &mayGoOn, const std::function<void()> &goOn, bool needsAuthority)
{
    gone()->offerToGoOn(mayGoOn, goOn, needsAuthority);
}

void WebShareReceiverWidgetBase::tellWhenGone(quint64 uid, uchar clientId)
{
    gone()->watch(uid, clientId);
}

void WebShareReceiverWidgetBase::startStream(quint64 uid)
{
    delete m_streamMonitor;
    m_streamMonitor = new KvoLiveScreenMonitor(uid, m_share.type, false);
    m_streamMonitor->StartupActivePullMode(true);
    m_streamMonitor->changeOutput(0, 0, 0, 0);
    qInfo() << "watches the page of" << uid;
    showLoading();

    connect(m_streamMonitor, &KvoLiveScreenMonitor::imageReady, this, [this](const QImage &image) {
        if (m_streamPlayer)
            m_streamPlayer->drawImage(image);
        // An image of other proportions moves the picture without a resize of the player, so the
        // event filter wouldn't notice.
        followPicture();
        stopLoading();
    });
    // In the pull mode chosen above, the timer asks for the images.
    m_pullTimer.start();
}

void WebShareReceiverWidgetBase::startCells(quint64 uid, uchar localClientId)
{
    // For the same member the canvas stays, as when the player is only built anew.
    if (std::exchange(m_sharerUid, uid) != uid) { // the former member's page must not stay
        m_canvas.fill(Qt::black);
        if (m_cellPlayer && computeRatio())
            showCanvas(Qt::FastTransformation);
        showLoading();
    }
    delete m_cellReceiver;
    m_cellReceiver = new ScreenShareReceiver(this, Model::getInstance()->getClassroomId(), uid, 0,
        m_share.subType, 0, m_sharerClientId, localClientId);
    connect(m_cellReceiver, &ScreenShareReceiver::SSWinChange, this,
        [this](ushort width, ushort height) { updatePlayerSize(width, height); });
    connect(m_cellReceiver, &ScreenShareReceiver::SSCellDraw, this,
        [this](ushort, QRect rect, const QPixmap &pixmap) { updateCell(rect, pixmap); });
}

void WebShareReceiverWidgetBase::stopWatching()
{
    m_pullTimer.stop();
    delete m_streamMonitor;
    delete m_cellReceiver;
    // uid 0 hides the notice. m_gone is used directly, since gone() would create one just for
    // that.
    if (m_gone)
        m_gone->watch(0, 0);
}

void WebShareReceiverWidgetBase::startReceive(quint64 uid, uchar sharerClientId, QLayout *layout)
{
    // Without the reset, the member and the page size are kept, so initPlayer() can show the
    // canvas again.
    stopReceive(false);
    initPlayer(layout);
    // Comes after initPlayer(), as the black canvas for a new member needs a player to show it.
    setSharePerson(uid, sharerClientId, Model::getInstance()->getClientID());
}

void WebShareReceiverWidgetBase::startReceive(quint64 uid, QLayout *layout)
{
    // Goes on with the client id of the last sharer.
    startReceive(uid, m_sharerClientId, layout);
}

void WebShareReceiverWidgetBase::stopReceive(bool resetSharer)
{
    stopWatching();
    delete m_streamPlayer;
    delete m_cellPlayer;
    delete m_scrollArea;
    m_pictureRect = QRect(); // what shows instead has a place of its own
    if (resetSharer) {
        m_sharerUid = 0;
        // An empty size makes computeRatio() fail, so the old canvas isn't shown until
        // updatePlayerSize() brings a size, even if that is the same as before.
        m_shareSize = QSize(0, 0);
    }
}

QWidget *WebShareReceiverWidgetBase::playerWidget() const
{
    return m_streamPlayer ? static_cast<QWidget *>(m_streamPlayer) : m_cellPlayer.data();
}

// A member who drags there wants to draw or to scroll, and not to move the window for the whole class.
void WebShareReceiverWidgetBase::mousePressEvent(QMouseEvent *event)
{
    event->accept();
}

void WebShareReceiverWidgetBase::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    updateRatio();
}

bool WebShareReceiverWidgetBase::computeRatio()
{
    // Also keeps the division below from a width or height of zero.
    if (m_shareSize.isEmpty() || size().isEmpty())
        return false;
    // The larger ratio makes both sides fit: 1920 x 1080 in 960 x 600 gives 2 and 1.8, so 2 is
    // taken and the picture is 960 x 540.
    m_ratio = qMax(double(m_shareSize.width()) / width(), double(m_shareSize.height()) / height());
    emit emitRatioChanged(m_ratio);
    return true;
}

// With all the pixels that the screen has in that size.
QPixmap WebShareReceiverWidgetBase::scaled(
    const QPixmap &picture, const QSize &size, Qt::TransformationMode mode) const
{
    // At a ratio of 1.5, a size of 100 x 50 gets 150 x 75 pixels, and still measures 100 x 50 in
    // the widget.
    const double ratio = devicePixelRatioF();
    QPixmap scaled = picture.scaled((QSizeF(size) * ratio).toSize(), Qt::IgnoreAspectRatio, mode);
    scaled.setDevicePixelRatio(ratio);
    return scaled;
}

void WebShareReceiverWidgetBase::showCanvas(Qt::TransformationMode mode)
{
    // A very flat page could be rounded to nothing: 4000 x 1 at a ratio of 4 would be 1000 x 0,
    // and becomes 1000 x 1.
    const QSize size = (QSizeF(m_shareSize) / m_ratio).toSize().expandedTo(QSize(1, 1));
    m_cellPlayer->updateWholePixmap(scaled(m_canvas, size, mode));
}

void WebShareReceiverWidgetBase::updatePlayerSize(int shareAreaWidth, int shareAreaHeight)
{
    const QSize size(shareAreaWidth, shareAreaHeight);
    // A repeated size changes nothing, so the canvas isn't scaled again.
    if (!m_cellPlayer || size.isEmpty() || size == m_shareSize)
        return;

    m_shareSize = size;
    // Until new cells come, the old picture fills in. From 1000 x 500 to 1000 x 1000, a stretched
    // copy covers the canvas, and the picture in its own proportions is drawn over it at y = 250.
    const QPixmap kept = m_canvas.scaled(size, Qt::KeepAspectRatio, Qt::FastTransformation);
    m_canvas = m_canvas.scaled(size, Qt::IgnoreAspectRatio, Qt::FastTransformation);
    QPainter(&m_canvas).drawPixmap(
        qRound((size.width() - kept.width()) / 2.0), qRound((size.height() - kept.height()) / 2.0), kept);
    if (computeRatio())
        showCanvas(Qt::FastTransformation);
}

void WebShareReceiverWidgetBase::updateCell(QRect rect, const QPixmap &pixmap)
{
    if (!m_cellPlayer)
        return;
    stopLoading();
    // The canvas takes the cell in full size, so that a later resize scales from the original
    // pixels.
    QPainter(&m_canvas).drawPixmap(rect, pixmap);

    const QPoint topLeft = rect.topLeft() / m_ratio;
    // bottomRight() is the last pixel inside, so the edge behind it is scaled. At a ratio of 2,
    // pixels 100 to 149 become 50 to 74, and the next cell, from 150, begins at 75 without a gap.
    const QPoint bottomRight = (rect.bottomRight() + QPoint(1, 1)) / m_ratio - QPoint(1, 1);
    const QRect place(topLeft, bottomRight);
    // A cell can shrink to nothing, like a single pixel at a ratio of 4. The canvas has it all the
    // same, for the next showCanvas().
    if (place.isEmpty())
        return;
    m_cellPlayer->updateCell(place, scaled(pixmap, place.size(), Qt::SmoothTransformation));
}

void WebShareReceiverWidgetBase::updateRatio()
{
    // Without a receiver the picture isn't scaled anew. computeRatio() stands last, since it also
    // emits the new ratio.
    if (m_cellReceiver && m_cellPlayer && computeRatio())
        showCanvas(Qt::SmoothTransformation);
}
