#pragma once

#include <KvoUtils/filetransferstate.h>

#include <QMargins>
#include <QObject>
#include <QPoint>
#include <QPointer>

#include <functional>

class CoursewareDownloader;
class QProgressBar;
class QPushButton;

// The button in a window's title bar that downloads the file of the window, and opens it once it is here. A
// bar below says how far it is. Then a small button beside it has a menu that leads to the folder, too.
class DownloadButton final : public QObject
{
    Q_OBJECT

public:
    struct Parts
    {
        QPushButton *button;
        QPushButton *menuButton;
        QProgressBar *progress;
    };
    // fileName: of the file as it is called now.
    DownloadButton(const Parts &parts, std::function<QString()> fileName, QWidget *window);

    struct MenuPlace
    {
        QPushButton *below;
        QPoint offset; // from its top left corner
        QMargins itemMargins;
        int arrow; // from the left
    };
    void setMenuPlace(const MenuPlace &place) { m_menuPlace = place; }

    // The window shows another file from now on: its own. What becomes of the former one doesn't count here.
    void follow(CoursewareDownloader *downloader);
    // The file has another content. A download whose place is still being chosen gets that.
    void forget();
    void setVisible(bool visible);
    // Called before each download. It may ask the user, and returns false if the window has gone meanwhile.
    void setPermission(std::function<bool()> mayDownload) { m_mayDownload = std::move(mayDownload); }

signals:
    void placeChosen(); // the download begins

private:
    enum State { Absent, OnItsWay, Here };
    void setState(State state);
    void showParts();
    void onClicked();
    void onPlaceChosen(const QString &path);
    void onProgress(const QString &transfer, int progress);
    void onTransfer(const QString &transfer, FileTransferState::TransferState state);
    void showMenu();

    const Parts m_parts;
    MenuPlace m_menuPlace{m_parts.menuButton, {-35, 15}, {12, 0, 10, 0}, 25};
    const std::function<QString()> m_fileName;
    std::function<bool()> m_mayDownload = [] { return true; };
    QWidget *const m_window;
    QPointer<CoursewareDownloader> m_downloader;
    QString m_transfer; // its id
    QString m_path; // where the user wants the file
    QString m_downloadTip; // while the button opens the file
    State m_state = Absent;
    bool m_isVisible = true;
};
