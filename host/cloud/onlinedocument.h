#pragma once

#include "cloudmessages.h"
#include "documentstate.h"

#include <QJsonArray>
#include <QStringList>

#include <functional>
#include <memory>
#include <optional>

// A text that several people write together, named by its key. Its file is the list of its changes, a line
// each: so it has all earlier versions, and the cloud may end in the middle of a line. Beside it lies the
// record by which the cloud disk knows it. Documents belong to the thread that has asked for them.
class OnlineDocument final
{
public:
    struct Author
    {
        QString uid;
        QString name;
    };
    using Version = DocumentState::Version;

    // Null: it can't be kept.
    static OnlineDocument *create(const QString &name, const QString &authorUid, bool isOfClass = false);
    // Calls back with the document, or null when there is none. One that a class has written in for weeks
    // takes a while to read: nobody else waits.
    static CloudAnswer answer(const QString &key, const std::function<CloudAnswer(OnlineDocument *)> &answer);
    static QString keyOf(quint64 id); // as a file of the cloud disk; empty: there is none
    static QString folder(); // of all that were written in

    QString key() const { return m_key; }
    QString page() const; // without the server
    QString name() const; // without a suffix
    QString renamedBy() const { return m_renamedBy; }
    QString authorUid() const;
    qint64 createdAt() const; // ms since the epoch

    QString text() const { return m_state.text; }
    int revision() const { return m_state.revision; }
    QJsonArray changesSince(int revision) const;
    QVector<Version> versions() const { return m_state.versions; }
    QString textAt(int revision) const;

    bool mayWrite(const QString &uid) const;

    // --- All of these are false when the change can't be kept. It isn't made then.

    bool setOpen(bool isOpen); // whether everybody may write, or its author alone
    bool rename(const QString &name, const QString &uid);
    // Takes what was written in that revision, once: a client numbers what it sends, since it may send it
    // again. changesSince() tells it what has come before, by which it has to change its own text as write()
    // changes the edit. edit: numbers of letters that stay, negative ones of letters that go, and new
    // letters. begins: they come behind others' that are new at the same place.
    bool write(const QString &client, int number, int revision, QJsonArray edit, const Author &author,
        bool begins = false);

private:
    explicit OnlineDocument(const QString &key);

    static std::unique_ptr<OnlineDocument> read(const QString &key);
    static std::optional<OnlineDocument *> find(const QString &key); // nothing: it is being read
    bool load(const QString &folder);
    QDir keptStates() const;
    bool replay(
        DocumentState &state, int revision, const std::function<void(const QJsonObject &change)> &each) const;
    void took(const QJsonObject &change);
    QVector<QJsonObject> changesFrom(int revision) const;
    bool moveHome(); // samples stay as they are
    bool keepRecord(const QJsonObject &record);

    const QString m_key;
    QString m_folder;
    QJsonObject m_record;
    DocumentState m_state; // with all changes
    struct
    {
        int revision = 0;
        qint64 end = 0;
    } m_keptState; // the last one
    QVector<QJsonObject> m_changes; // the last ones
    QString m_renamedBy;
};
