#pragma once

#include "common/pagenews.h"
#include "pagewindow.h"
#include "sendlimit.h"

#include <QDeadlineTimer>
#include <QTimer>

class CoursewareWebBridge;
class ErrorWidget;
class KvoWebView;
class QStackedWidget;

// A web application that the class uses together. What its page sends is text that only the page understands:
// its whole state goes with the window's status, its steps through a channel that keeps them for members who
// come later.
class EdaWidget final : public PageWindow
{
    Q_OBJECT

public:
    EdaWidget(FileKey key, QWidget *parent);

    // appUrl and fileUrl, the data that the page gets: paths on the web server. generatesData: the page makes
    // the first data of the class.
    void openCourseware(const QString &fileId, const QString &fileName, QRect area, const QString &appUrl,
        const QString &fileUrl, const QString &sizes, bool generatesData);

    QString appUrl() const { return m_appUrl; }
    QString fileUrl() const { return m_fileUrl; }
    QString fileContent() const { return m_fileContent; }

    // By the page.
    void loadFinish();
    void sendFootpath(const QString &status, bool sendBack);
    void sendPalette(const QString &status, bool sendBack);
    void clearFootpath(bool sendBack);

    bool beginsAtLeft() const override { return true; }
    void setAuthority(bool authority) override;

public slots:
    void deinit() override;

protected:
    void closeEvent(QCloseEvent *event) override;
    bool hasUnkeptWork() const override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    QByteArray writeEdits(MOLE::MoleType type) override;
    void readEdits(const QByteArray &data, quint64 sourceUid, MOLE::MoleType type) override;

private:
    void setUpClassroomBar();
    void loadFile();
    void loadApp();
    void makeFirstData();

    bool mayTravel(const QString &status); // else he reads why not
    void sendWaiting();
    bool isLettingGo() const;
    void setPaletteStatus(const QString &status);
    void setFootpathStatus(const QString &status);
    void takeFootpath(const QString &status);
    bool takeOwnFootpath(const QString &status);
    void onChannelCleared(const QString &name);
    void leaveChannel();

    QStackedWidget *m_stack;
    KvoWebView *m_webView;
    ErrorWidget *m_errorWidget;
    CoursewareWebBridge *m_bridge;
    QToolButton *m_layoutButton = nullptr; // in an electronic classroom

    QString m_appUrl;
    QString m_fileUrl;
    QString m_fileContent;
    QString m_sizeString;
    bool m_generateDataOnLoad = false;
    bool m_generatesOnceHeard = false;

    bool m_pageLoaded = false;
    QString m_paletteStatus;
    QString m_firstPalette; // what it began with, when no file says that
    bool m_isPaletteUnheard = false; // by the class
    enum { NoPalette, PaletteWaits, PaletteWaitsToComeBack } m_waitingPalette = NoPalette;
    PageNews m_paletteNews;
    QStringList m_footpathHistory; // of the others, since the last clearing
    // Steps of this page, which shows them at once. The class has them after all that it says until they are
    // back.
    struct OwnStep
    {
        QString status;
        bool isWantedBack; // by the page
    };
    QVector<OwnStep> m_outgoingFootpaths;
    QVector<OwnStep> m_footpathsOnTheWay;
    bool m_hasSteps = false; // the class, since the last clearing
    PageNews m_stepNews;
    PageNews m_clearingNews;
    SendLimit m_sendLimit;
    QTimer m_sendingAgain;
    QDeadlineTimer m_isLettingGo; // the page still finishes what its user was at when he lost his authority
};
