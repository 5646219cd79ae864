#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QMap>
#include <QProcess>

class CloudServer;

// A member of a class in a process of its own. A command that fails, fails the test.
//
//     TestMember teacher(0, cloud), student(1, cloud);
//     teacher.ask("open", {{"file", "The water cycle.pdf"}});
//     QTRY_COMPARE(student.ask("windows").toArray().size(), 1);
class TestMember final
{
public:
    // Seat 0 is the teacher. Members of one test function meet in a class of their own.
    TestMember(int seat, const CloudServer &cloud, const QStringList &moreArguments = {});
    ~TestMember();

    // Waits until the command is done.
    QJsonValue ask(const char *command, const QJsonObject &arguments = {});
    // Waits only until the member has taken it: it may stand in a modal box from then on.
    void tell(const char *command, const QJsonObject &arguments = {});

    QJsonObject window(const QString &fileId); // of "windows"; empty when there is none
    int visiblePart(const QString &fileId); // of a window, in percent; 0 when there is none
    QJsonValue state(const char *key);

    // Saves what he sees as "<name>.png" in the folder that QUARNEL_PICTURES names, if it does.
    void takePicture(const QString &name);

    void kill(); // as in a crash
    void suspend(bool suspended); // as on a machine that has no time for it
    quint64 userId() const { return 1000 + m_seat; }
    static QString room(); // in which the members of this test function meet

private:
    int send(const char *command, const QJsonObject &arguments);
    bool waitFor(int id, const char *key, const char *command);
    void readReplies();
    void checkEnd() const;

    const quint64 m_seat;
    QProcess m_process;
    bool m_isKilled = false;
    int m_lastId = 0;
    QMap<int, QJsonObject> m_replies;
};

// Waits until he may.
void letWrite(TestMember &teacher, TestMember &student);

// The window of the class that a member has opened first, whatever it is called.
class FirstWindow
{
public:
    explicit FirstWindow(TestMember &member)
        : m_member(member)
    { }

    QString id(); // empty while there is none
    QJsonValue ask(const char *command, QJsonObject arguments = {});
    QJsonValue read(const char *widget, const char *property);
    void click(const char *widget);
    QJsonValue script(const QString &text); // in its page

protected:
    TestMember &m_member;
};
