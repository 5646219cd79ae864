#pragma once

#include <QJsonObject>
#include <QObject>
#include <QTimer>

// What phones send into the class, after they have opened the page behind a QR code.
class CommandUploadPhoto final : public QObject
{
    Q_OBJECT

public:
    static constexpr int PicturesTag = 1;
    static constexpr int AddressTag = 2;

    CommandUploadPhoto();

    // Asks for what is sent for that request. Empty: nothing more is awaited.
    void await(const QString &requestId);

    int getTag() const { return m_received.value(QLatin1String("tag")).toInt(); }
    // JSON texts: {"requestUUid"}, and a list with what was sent.
    QString getAppendix() const { return m_received.value(QLatin1String("appendix")).toString(); }
    QString getPhotoData() const { return m_received.value(QLatin1String("photoData")).toString(); }

signals:
    void response();

private:
    void ask();

    QString m_requestId;
    QJsonObject m_received;
    QTimer m_timer;
};
