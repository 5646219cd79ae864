#pragma once

#include "WebShare/browserwindowbase.h"

#include <KvoBase/contentversion.h>

class BoardInputRouter;
class SharedGameSaver;
class QCheckBox;
class WebShareReceiver;
class WebShareSender;

// A web page that the class sees together: who opened the window browses, the others watch the page as a live
// picture. A board lies over both.
class WebShareWidget final : public BrowserWindowBase
{
    Q_OBJECT

public:
    WebShareWidget(const FileKey &fileKey, WebShowType showType, QWidget *parent);
    ~WebShareWidget() override;

    // Opens it for the class. isLabPage: a virtual experiment.
    void init(
        const QString &fileId, const QRect &area, const QString &url, bool isHideAddressBar, bool isLabPage);
    void setUrl(QString url) override; // without a host: the start page
    bool isAt(const QString &url) const { return QUrl(m_url) == QUrl::fromUserInput(url); }
    WebShowType webShowType() const { return WebShowType(m_webShowType); }
    void openEda(const QString &content);
    void setFileImage(const QString &address); // of a game
    void setFileBase(const BaseVersions &base);
    bool mayTakeOver() const;
    void takeOver() override;

    // For the browser and the receiver: the board over their page, and where the page is shown in it.
    void createWebWhiteBoard(QWidget *page);
    void fitBoard(const QRect &page);

    void setFilename(QString name) override;
    void setAuthority(bool authority) override;
    QPixmap captureContent() override;
    void setThumbnail(const QPixmap &thumbnail) override;
    QString getDockItemName() const override;

public slots:
    void onBackInClass() override;

protected:
    BookmarkBrowserBase *browser() const override;
    void loadPage() override;
    void urlChangedSlot(const QUrl &url) override;

    bool hasPageForAll() const override;
    void keepWork() override;
    void settle(const std::function<void()> &then) override;
    void resizeEvent(QResizeEvent *event) override;

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

private:
    bool isLocal() const { return m_webShowType == LocalOnly; } // the others know nothing of it
    bool isEgame() const;
    void connectAssistant();
    void initBasicInfo(const QString &fileId, const QRect &area);
    void initWebContent();
    void initGame();
    void addSwitchButton();
    void onSwitchBtnClicked();
    void createReceiverPage();
    void recaculateRenderMargin();

    // The page's sound.
    void addShareSoundBox();
    void onAudioShare();
    void updateShareAudio();
    void onMicDeviceClientChange(quint64 userId, uchar clientId);

    QWidget *const m_contentWidget;
    QPointer<WebShareSender> m_sender;
    QPointer<WebShareReceiver> m_receiver;
    QPointer<BoardInputRouter> m_router;
    SharedGameSaver *m_gameSaver = nullptr; // of a game that is played here
    QCheckBox *m_shareSoundBox = nullptr; // only for the member who browses
    bool m_isShareAudio = false;
};
