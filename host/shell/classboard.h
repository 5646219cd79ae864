#pragma once

#include <KvoPainterBase/kvopainter.h>

#include <QFutureWatcher>
#include <QImage>
#include <QPixmap>
#include <QPointer>
#include <QWidget>

class FileDownloader;
class QToolButton;

// The class's own board behind all windows: one picture, and what everybody draws over it.
class ClassBoard final : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(bool empty READ isEmpty)

public:
    explicit ClassBoard(QWidget *parent = nullptr);

    void enterClass();
    void leaveClass();
    void setEditable(bool editable);
    bool isEmpty() const;
    bool hasPicture() const { return !m_picture.isNull(); }
    bool hasDrawings() const;
    // For everybody:
    void clearDrawings();
    void removePicture();

    KvoPainterBase::KvoPainter *painter() const { return m_painter; }

signals:
    void failed(const QString &text);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void sendPicture(const QString &url);
    void onRecord(const QString &channel, const QByteArray &record);
    void onChannelCleared(const QString &channel);
    void load(const QUrl &url);
    void stopLoading();
    void onDecoded();
    void setPicture(const QPixmap &picture);
    QRectF pictureArea() const;
    void placeRemoveButton();

    KvoPainterBase::KvoPainter *m_painter;
    QPointer<FileDownloader> m_download;
    QFutureWatcher<QImage> m_decoding;
    QPixmap m_picture;
    QToolButton *m_remove; // at the picture's corner, for who may operate the class
    bool m_isEditable = false;
};
