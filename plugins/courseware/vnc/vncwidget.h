#pragma once

#include "sharingwidget/sharingwidget.h"

class ErrorWidget;
class KvoVncWidget;
class LoadingSpinnerWidget;
class QStackedWidget;

// The screen of a remote computer. Every member connects to it directly; members with authority operate it.
class VncWidget final : public SharingWidget
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(720, 560); // of the content, in reference units

    VncWidget(FileKey key, QWidget *parent);
    ~VncWidget() override;

    // regBoard: the board begins empty for the whole class. For the member who opens the window.
    void createVncAsTool(const QString &fileId, const QString &server, quint16 port, const QString &password,
        const QRect &area, bool regBoard);

    // Instead of one that can't be reached, for the whole class. While one is connected the user is told to
    // close it first.
    void tryServer(const QString &server, quint16 port, const QString &password);

    static QString titleOf(const QString &server);

    void setAuthority(bool authority) override;
    // Not its picture, but which computer it is: when two open different ones at once, all go to the same.
    bool livesAtOpener() const override { return true; }

protected:
    bool canClose() override { return mayPutAway(); }
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

private:
    void initUi();
    void connectToServer();
    void resizeSlot(int width, int height);
    void connectedSlot();
    void vncErrorSlot(int error);
    void retryLoading();
    void modeAndTypeChangedSlot();
    void onImageRectChagned(const QRect &rect);

    QString m_server;
    quint16 m_port = 0;
    QString m_pwd;
    bool m_isAnotherNamed = false; // while it is connected
    QSize m_remoteSize; // of the last connection
    QStackedWidget *m_stack;
    KvoVncWidget *m_vncWidget;
    ErrorWidget *m_errorWidget;
    LoadingSpinnerWidget *m_spinner; // while it connects: a computer that is off keeps everybody waiting
};
