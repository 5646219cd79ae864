#pragma once

#include <QImage>
#include <QList>
#include <QPointer>
#include <QRect>
#include <QTimer>
#include <QVector>
#include <QWidget>

#include <memory>

class PictureSender;

struct ScreenShareCaptureParams
{
    QPointer<QWidget> sourceWidget;
    quint16 shareType = 0; // who watches names the same
    quint8 clientId = 0;
    QSize maxSize = QSize(1920, 1080);

    // The client's; nothing here reads them.
    bool isLocalClassroom = false;
    QRect area;
    QSize cellSize = QSize(100, 100);
    quint64 classroomId = 0;
    quint64 userId = 0;
    qint32 sourceKind = 0; // 2: a widget
    quint16 subType = 0;
    qint32 screen = -1;
    qint32 rate = 7;
    QString imageFormat = QStringLiteral("JPG");
    bool isCursorShown = false;
    QList<quint64> excludedWindows;
};

// Sends the picture of a widget to the class while somebody watches it (ScreenShareReceiver), with the menus
// and lists that it has open. Looks at it only when something there was painted.
class ScreenShareCapture final : public QObject
{
    Q_OBJECT

public:
    ScreenShareCapture(ScreenShareCaptureParams &params, QObject *parent);
    ~ScreenShareCapture() override;

    static QByteArray streamOf(ushort shareType, uchar clientId);

    void setUnchangedCapInterval(int ms) { m_unchangedInterval = ms; } // between looks that find no change
    bool isStarted() const { return m_isStarted; }
    void start();
    void stop();
    void clear(); // who watches sees black from now on, until the source changes

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isChange(const QWidget &widget, const QEvent &event) const;
    void capture();
    QVector<QWidget *> popups() const;
    QImage picture() const;

    const ScreenShareCaptureParams m_params;
    const std::unique_ptr<PictureSender> m_sender;
    QTimer m_timer;
    QImage m_last;
    int m_unchangedInterval = 1000;
    bool m_isStarted = false;
    bool m_isPainted = false; // since the last look
    bool m_isLooking = false;
};
