#pragma once

#include <LinkEngine/classroomsession.h>

#include <QProcess>
#include <QStringList>

// A member of a class in a process of its own: see enginemember.cpp for what it can do and say.
class ClassMember final
{
public:
    ClassMember();
    ClassMember(const QString &room, quint64 uid, ClassroomSession::Role role, uchar clientId = 0);
    ~ClassMember();

    void join(const QString &room, quint64 uid, ClassroomSession::Role role, uchar clientId = 0);

    // Waits for the answer.
    QString ask(const QString &command);
    // Waits until the member has said this.
    bool says(const QString &line);
    // What it has said so far, of lines that begin so.
    QStringList said(const QString &beginning = {}) const;
    void forget() { m_lines.clear(); }
    // Waits until the other one has heard all that this one sent before.
    void reach(ClassMember &other);

    void kill();
    void suspend(bool suspended);

private:
    void readLines();

    QProcess m_process;
    bool m_isKilled = false;
    QStringList m_lines;
    QStringList m_answers;
    bool m_hasCaughtUp = false;
};
