#pragma once

#include <QSize>
#include <QUrl>
#include <QVariantMap>

// What an edu page may learn from its address: of which class it is, and who looks at it.
struct EduPageVisit
{
    // Of the local member in his class.
    static EduPageVisit current(quint64 openerUid);

    quint64 schoolId = 0;
    quint64 courseId = 0;
    quint64 classroomId = 0;
    bool isInMasterRoom = false;
    bool isInSlaveRoom = false; // then the address names both rooms, else the member's alone
    quint64 masterCourseId = 0;
    quint64 masterClassroomId = 0;

    quint64 openerUid = 0; // who opened the window
    quint64 userId = 0;
    QString nickname;
    int role = 0; // a ClassroomSession::Role
    QString language; // such as "en" or "zh-CN"
};

// An edu file: a JSON text that names a web page and says how a window shows it.
class EduPageConfig final
{
public:
    // Takes over what the text says. False: it is no JSON object, or names no web page.
    bool validateJson(const QString &json, const EduPageVisit &visit = {});

    // What was read, in one line. In the master room with its classroom in the page's address.
    QString text() const { return m_text; }
    QUrl url() const; // as the file names it
    QUrl urlFor(const EduPageVisit &visit) const;

    // Null: it has none.
    QString title() const { return m_eduParams.value(QStringLiteral("title")).toString(); }
    bool isForAuthorized() const { return flag("zembra_authority"); } // nobody else may use the page
    bool showsNavigation() const { return flag("show_navigation"); }

    // "600x400, 300x200": the first is the page's size, the last of several the smallest. False: the file has
    // a list that makes no sense.
    bool hasSizes() const;
    QSize size() const; // as the file has it; 0 × 0 without a list that makes sense
    QSize windowSize() const; // what a classroom has room for
    QSize smallestWindowSize() const;

    static QString getRoleName(int role);

private:
    bool flag(const char *key) const { return m_eduParams.value(QLatin1String(key)).toBool(); }

    QVariantMap m_eduParams;
    QString m_text;
};
