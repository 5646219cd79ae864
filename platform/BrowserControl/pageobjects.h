#pragma once

#include <QJsonObject>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QStringList>
#include <QUrl>

#include <functional>
#include <map>
#include <memory>

class ObjectSignals;

// The client's objects as a page sees them. The page's script makes a function for each slot and invokable
// method; a call comes here as text, and its answer goes back as text.
class PageObjects final
{
public:
    using ScriptRunner = std::function<void(const QString &script)>;

    explicit PageObjects(const ScriptRunner &runner);
    ~PageObjects();

    // In place of an earlier one of that name. forAll: its members that every page may use.
    void add(const QString &name, QObject *object, const QStringList &forAll);
    void setValue(const QString &name, const QString &value); // a text in the page's window
    // A text for pages of this scheme, host and port alone. An empty one is none.
    void setSecret(const QString &name, const QString &origin, const QString &value);
    void followEntries(const QString &kind) { m_entries = kind; } // see QCefWebPage::Entries

    QString marker() const { return m_marker; } // starts the calls and messages of the script
    QString script() const; // makes all of it in a page; harmless when run again
    QString entriesScript() const; // for frames, too. Empty: nobody wants to know
    QString statusScript() const; // has the page tell with which status it came
    void forgetPage(); // the next page connects to signals anew

    // origin: of the page that calls. isOwn: it may use all members.
    QString answer(const QString &call, const QUrl &origin, bool isOwn);
    static QUrl caller(); // that origin, while a call of a page runs

private:
    ObjectSignals &signalsOf(const QString &name, QObject *object);

    const QString m_marker;
    const ScriptRunner m_runScript;
    QMap<QString, QPointer<QObject>> m_objects;
    QMap<QString, QStringList> m_forAll;
    std::map<QString, std::unique_ptr<ObjectSignals>> m_signals; // by the object's name
    QJsonObject m_values;
    QJsonObject m_secret; // name, origin and value
    QString m_entries = QStringLiteral("words");
};
