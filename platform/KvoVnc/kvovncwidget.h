#pragma once

#include <QDeadlineTimer>
#include <QHash>
#include <QPointer>
#include <QTimer>
#include <QWidget>

class QTcpSocket;
class VncSession;

// Shows the screen of a remote computer, as large as it fits, and operates it unless it only views.
class KvoVncWidget : public QWidget
{
    Q_OBJECT

public:
    enum Error {
        PictureError = 0, // the remote screen is too large to be shown
        ConnectError = 1, // no answer, no VNC server, or the connection was lost
        PasswordError = 2,
        AuthorizeError = 3, // the server asks for more than a password
        RefusedError = 4, // the server lets nobody in for the moment
        ColorError = 6, // the server has a palette only
    };

    explicit KvoVncWidget(QWidget *parent = nullptr);
    ~KvoVncWidget() override;

    void setVncPassword(const QString &password) { m_password = password; } // for the next connection
    // Ends the connection before. Afterwards onConnected() or onError() tells how it went.
    void connectVnc(const QString &server, quint16 port);
    void closeVnc();
    bool isConnected() const { return m_connected; }
    void setViewOnly(bool viewOnly);
    bool operates() const { return m_connected && !m_viewOnly; }
    void setPatience(int seconds) { m_patience = seconds; } // with a server that doesn't answer

    QRect imageRect() const { return m_imageRect; }

signals:
    void onConnected();
    void onError(int error); // the connection has ended
    void onResize(int width, int height); // of the remote screen, also right before onConnected()
    void imageRectChanged(QRect rect); // where it lies in this widget

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void reachServer();
    void startSession();
    void onSessionFailed(int error);
    void fail(int error);
    void onRemoteResized(const QSize &size);
    void onPictureChanged(const QRect &area);
    void fitImage();
    void sendPointer(const QPointF &place, Qt::MouseButtons buttons);
    void turnWheel(int delta, int forwards, int backwards, int *rest);
    void releaseAll();
    void releaseForgottenModifiers();

    QString m_server;
    quint16 m_port = 0;
    QString m_password;
    int m_patience = 10; // seconds
    QPointer<QTcpSocket> m_socket; // until the server has answered
    QTimer m_connectTimer;
    QTimer m_nextTry; // while the server refuses
    QDeadlineTimer m_lastTry;
    QPointer<VncSession> m_session;
    bool m_connected = false;
    bool m_viewOnly = false;

    QSize m_remoteSize;
    QRect m_imageRect;
    QPoint m_pointer; // on the remote screen
    int m_buttons = 0; // as the protocol counts them
    QPoint m_wheelRest;
    QHash<quint32, quint32> m_pressedKeys; // key of the keyboard → symbol that was sent for it
    QTimer m_modifierCheck; // while one is pressed
};
