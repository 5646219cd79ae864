#pragma once

#include <QObject>

// Who may operate shared windows: teachers and assistants always, others while a teacher lets them.
class CommandUserSettings final : public QObject
{
    Q_OBJECT

public:
    bool isAuthorized(quint64 uid) const; // 0: the local member

    // Gives or takes a member's authority. It changes, here too, when authorizeStateChanged says so. False:
    // the local member may not do this.
    bool setAuthorized(quint64 uid, bool authorized);

signals:
    void authorizeStateChanged(quint64 uid, bool authorized);
};

// The same question for one member, also outside a class: there nobody is authorised.
class CommandSingleUserSettings final : public QObject
{
    Q_OBJECT

public:
    explicit CommandSingleUserSettings(quint64 uid, QObject *parent = nullptr);

    bool isAuthorized() const;

private:
    const quint64 m_uid;
};
