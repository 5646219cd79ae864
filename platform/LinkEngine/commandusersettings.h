#pragma once

#include <QObject>
#include <QPointer>

#include <set>

class Model;

// Who may operate shared windows: teachers and assistants always, others while a teacher lets them.
class CommandUserSettings final : public QObject
{
    Q_OBJECT

public:
    explicit CommandUserSettings(Model *model);

    bool isAuthorized(quint64 uid) const; // 0: the local member

    // Gives or takes a member's authority. It changes, here too, when authorizeStateChanged says so. False:
    // the local member may not do this, or that member has it by his role.
    bool setAuthorized(quint64 uid, bool authorized);

signals:
    void authorizeStateChanged(quint64 uid, bool authorized);

private:
    friend class Model;
    void change(quint64 uid, bool authorized);
    void takeAll();

    const QPointer<Model> m_model;
    std::set<quint64> m_authorized;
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
