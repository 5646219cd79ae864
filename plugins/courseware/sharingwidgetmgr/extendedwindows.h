#pragma once

#include <LessonRoom/clientexpansionmgr.h>
#include <mole/mole.h>

#include <QList>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QString>
#include <QVector>

class SharingWidget;
class SharingWidgetMgr;
struct FileKey;

// Windows on the classroom's extended screens: a list of their own, led by the teacher and followed by the
// others. The teacher's are made in open/, beside those for the classroom. Who leads without a teacher says
// ClassRoles::leadsExtendedScreen().
class ExtendedWindows final : public QObject
{
public:
    explicit ExtendedWindows(SharingWidgetMgr *manager);

    // --- Those that this member leads

    const QList<SharingWidget *> &windows() const { return m_windows; }
    void add(SharingWidget *window);
    void remove(SharingWidget *window) { m_windows.removeOne(window); }
    SharingWidget *find(const QString &fileId) const;
    bool checkExist(const QString &fileId) const; // the client turns to it
    uint highest() const; // z-index
    SharingWidget *current() const { return m_current; } // that the client shows
    void setCurrent(SharingWidget *window); // when its teacher chooses it, all see it

    bool isFollowed(SharingWidget *window) const { return m_followed.contains(window); } // led by others

    // --- From the class. data is empty when the window has closed.

    void receive(const QByteArray &data, uchar screenIndex, qulonglong sourceUid, const QString &moleFileId,
        MOLE::MoleType moleType, bool realTime, uchar clientID);
    void fromExpansionBuffer(const QByteArray &data, uchar screenIndex, qulonglong sourceUid,
        const QString &moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID);
    void onClientLeft(quint64 uid);
    void onMembersChanged();

    // --- A lost connection: the screen shows nothing until it is back

    void await();
    void closeMissing();

    void leave(); // the class keeps them, with all that was drawn there

private:
    SharingWidget *createNewExpansionWidget(int type, QByteArray &data, quint64 sourceUid,
        MOLE::MoleType moleType, bool realTime, uchar clientID);
    void reopen(QByteArray status, uchar screenIndex, const QString &fileId, uchar clientID);
    void takeOver();
    void standIn(bool on);
    void closeHere(SharingWidget *window, const QString &fileId);

    SharingWidgetMgr *const m_manager;
    QList<SharingWidget *> m_windows;
    QVector<QPointer<SharingWidget>> m_followed; // on the teacher's screens
    QSet<QString> m_awaited; // file ids
    QMap<QString, KejieInfo> m_elsewhere; // led by other clients of this teacher; by file id
    QPointer<SharingWidget> m_current;
    bool m_standsIn = false; // this assistant leads them
};
