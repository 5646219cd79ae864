#pragma once

#include <memory>

#include <QMap>
#include <QObject>
#include <QPointer>
#include <QRect>
#include <QWidget>

namespace ListData {
enum Type {
    Slides = 0,
    Spreadsheet = 1,
    WordDocument = 2,
    Pdf = 3,
};
}

// What it takes to build a window of the extended screen once more.
struct KejieInfo
{
    QByteArray status;
    uchar screenIndex = 0;
    quint64 sourceUid = 0;
    QString moleFileId;
    uchar clientId = 0;
};

// The extended screen of a member who follows: the windows that the teacher put there, by file id.
class ClientExpansionMgr final : public QObject
{
    Q_OBJECT

public:
    static ClientExpansionMgr *instance();

    // --- For the courseware

    void expansionCreate(const QString &fileId, const QString &fileName, ListData::Type type,
        QPointer<QWidget> window, bool realTime);
    // destroyed: the window itself is going, the class may still show it.
    void expansionClose(const QString &fileId, bool destroyed);
    void expansionChanged(const QString &fileId);
    QWidget *getExpansionWidget(const QString &fileId) const;
    // In global coordinates. Without a shown extended screen: the second display, else the classroom's own.
    QRect getExpansionScreenGeometry(QWidget *classroom) const;
    void saveKejieInfo(const QString &fileId, const QByteArray &status, uchar screenIndex, quint64 sourceUid,
        const QString &moleFileId, uchar clientId);

    // --- For the classroom shell

    void setScreenWidget(QWidget *screen) { m_screen = screen; }
    // Asks for every window that the class still shows and that is gone here.
    void restoreLostWindows();
    void clear(); // the user is no longer in that class

signals:
    void sigExpansionPptVoiceChanged(QWidget *window, bool on);
    void sigRestoreKejie(std::shared_ptr<KejieInfo> info);

    void extendedCreated(QString fileId, QString fileName);
    void extendedClosed(QString fileId);
    void extendedContentChanged(QString fileId);

private:
    ClientExpansionMgr() = default;

    QMap<QString, QPointer<QWidget>> m_windows;
    QMap<QString, KejieInfo> m_records;
    QPointer<QWidget> m_screen;
};
