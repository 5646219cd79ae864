#pragma once

#include <QMap>
#include <QObject>
#include <QVariant>

// Usage events of the whole client. Who collects them listens to tracked().
class KvoTrack final : public QObject
{
    Q_OBJECT

public:
    static KvoTrack *instance();

    void track(const QString &event, const QMap<QString, QVariant> &params);
    // Adds what the client itself knows about who works with a file of the cloud.
    void setCloudFileOpParams(QMap<QString, QVariant> &params) const;

signals:
    void tracked(const QString &event, const QVariantMap &params);

private:
    KvoTrack() = default;
};
