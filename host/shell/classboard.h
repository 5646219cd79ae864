#pragma once

#include <KvoPainterBase/kvopainter.h>

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPixmap>
#include <QPointer>
#include <QWidget>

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
    void clear(); // for everybody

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

    KvoPainterBase::KvoPainter *m_painter;
    QNetworkAccessManager m_network;
    QPointer<QNetworkReply> m_reply;
    QPixmap m_picture;
};
