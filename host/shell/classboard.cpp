#include "classboard.h"

#include "shellstyle.h"

#include <KvoPainter/kvoxpainterbase.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

#include <QPainter>
#include <QtConcurrent>
#include <QToolButton>

namespace {

const QString StrokeChannel = QStringLiteral("classBoard");
const QString PictureChannel = QStringLiteral("classBoardPicture"); // the address of the last one counts

// Everybody sees the board's whole width, and as much of its height as his window allows.
constexpr QSize BoardSize(1280, 1280);
constexpr QRect PictureArea(40, 32, 1200, 640);
constexpr qlonglong LargestFile = 64 << 20;

} // namespace

ClassBoard::ClassBoard(QWidget *parent)
    : QWidget(parent)
    , m_painter(KvoXPainterBase::factoryNew(this, BoardSize.width(), BoardSize.height(), 1, 0, true, 0))
    , m_remove(new QToolButton(this))
{
    setObjectName(QStringLiteral("classBoard"));
    setAttribute(Qt::WA_OpaquePaintEvent);
    m_painter->setClassroomBoard(true);
    m_painter->setScrollMode(true);
    m_painter->setSynchronized(true);
    connect(&m_decoding, &QFutureWatcherBase::finished, this, &ClassBoard::onDecoded);

    m_remove->setObjectName(QStringLiteral("removePicture"));
    ShellStyle::apply(m_remove);
    m_remove->setIcon(ShellStyle::icon(QStringLiteral("close")));
    m_remove->setToolTip(qtTrId("ID_Desktop_RemovePicture"));
    m_remove->setAccessibleName(m_remove->toolTip());
    m_remove->setFocusPolicy(Qt::NoFocus);
    m_remove->hide();
    connect(m_remove, &QToolButton::clicked, this, &ClassBoard::removePicture);
}

void ClassBoard::enterClass()
{
    const QPointer<Model> model = Model::getInstance();
    connect(model, &Model::imageShowRequested, this, &ClassBoard::sendPicture);
    connect(model, &Model::footpathInform, this, &ClassBoard::onRecord);
    connect(model, &Model::footpathCleared, this, &ClassBoard::onChannelCleared);
    model->regFootpath(PictureChannel);
    m_painter->registerBoardName(StrokeChannel, 3, true);
}

void ClassBoard::leaveClass()
{
    m_painter->unregisterBoardName();
    stopLoading();
    setPicture({});
}

void ClassBoard::setEditable(bool editable)
{
    m_painter->setEditable(editable);
    m_isEditable = editable;
    placeRemoveButton();
}

bool ClassBoard::isEmpty() const
{
    return !hasPicture() && !hasDrawings();
}

bool ClassBoard::hasDrawings() const
{
    return !m_painter->isBoardEmpty();
}

void ClassBoard::clearDrawings()
{
    m_painter->clearStrokes();
}

void ClassBoard::removePicture()
{
    if (const QPointer<Model> model = Model::getInstance())
        model->clearFootpath({PictureChannel});
    onChannelCleared(PictureChannel);
}

void ClassBoard::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(0x1A1E26));
    painter.setPen(QColor(0x343B49));
    constexpr int Grid = 32;
    for (int x = Grid; x < width(); x += Grid) {
        for (int y = Grid; y < height(); y += Grid)
            painter.drawPoint(x, y);
    }
    if (m_picture.isNull())
        return;

    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(pictureArea(), m_picture, m_picture.rect());
}

void ClassBoard::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    m_painter->setGeometry(rect());
    placeRemoveButton();
}

void ClassBoard::sendPicture(const QString &url)
{
    const QPointer<Model> model = Model::getInstance();
    model->clearFootpath({PictureChannel});
    model->sendFootpath(PictureChannel, url.toUtf8());
    load(QUrl(url));
}

void ClassBoard::onRecord(const QString &channel, const QByteArray &record)
{
    if (channel == PictureChannel)
        load(QUrl(QString::fromUtf8(record)));
}

void ClassBoard::onChannelCleared(const QString &channel)
{
    if (channel != PictureChannel)
        return;
    stopLoading();
    setPicture({});
}

void ClassBoard::load(const QUrl &url)
{
    if (url.scheme() != QLatin1String("http") && url.scheme() != QLatin1String("https"))
        return;
    stopLoading();
    m_download = new FileDownloader(url, this);
    const auto fail = [this] {
        stopLoading();
        emit failed(qtTrId("ID_Desktop_PictureFailed"));
    };
    connect(m_download, &FileDownloader::progress, this, [fail](qlonglong received, qlonglong total) {
        if (qMax(received, total) > LargestFile)
            fail();
    });
    connect(m_download, &FileDownloader::error, this, fail);
    connect(m_download, &FileDownloader::finished, this, [this] {
        m_decoding.setFuture(QtConcurrent::run(KvoUtils::imageFromData, m_download->downloadedData(), true));
        m_download->deleteLater();
    });
    m_download->startDownload();
}

void ClassBoard::stopLoading()
{
    if (m_download)
        m_download->deleteLater();
    m_decoding.setFuture({});
}

void ClassBoard::onDecoded()
{
    if (m_decoding.isCanceled())
        return;
    setPicture(QPixmap::fromImage(m_decoding.result()));
    if (m_picture.isNull())
        emit failed(qtTrId("ID_Desktop_PictureFailed"));
}

void ClassBoard::setPicture(const QPixmap &picture)
{
    m_picture = picture;
    placeRemoveButton();
    update();
}

QRectF ClassBoard::pictureArea() const
{
    const QRectF room = m_painter->mapFromScene(PictureArea).boundingRect();
    QRectF area(QPointF(0, 0), QSizeF(m_picture.size()).scaled(room.size(), Qt::KeepAspectRatio));
    area.moveCenter(room.center());
    return area;
}

void ClassBoard::placeRemoveButton()
{
    constexpr int Inset = 8;
    m_remove->setVisible(m_isEditable && hasPicture());
    m_remove->adjustSize();
    m_remove->move(pictureArea().toRect().topRight() - QPoint(m_remove->width() + Inset, -Inset));
}
