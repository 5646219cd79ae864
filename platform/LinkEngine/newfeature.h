#pragma once

#include <QHash>
#include <QObject>

// Marks features in use, so that the client can point them out. Several windows may hold the same key.
class NewFeature final : public QObject
{
    Q_OBJECT

public:
    static NewFeature *getInstance();

    void sendNewFeatureNotice(const QString &key);
    void clearNewFeatureNotice(const QString &key);

signals:
    void noticeChanged(const QString &key, bool shown);

private:
    NewFeature() = default;

    QHash<QString, int> m_holders;
};
