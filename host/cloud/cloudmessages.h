#pragma once

#include <QByteArrayList>
#include <QJsonValue>
#include <QMap>
#include <QString>

#include <functional>
#include <optional>

// What the cloud was asked.
struct CloudRequest
{
    bool isForeign() const; // a page of another server asks, or leads here
    // A client that sends a file names the versions that its user has worked on. It then replaces no other
    // one.
    QByteArrayList baseVersions() const;
    bool mayReplace(const QByteArray &content) const;
    bool isForScript() const; // which the service's own page is about to run

    QByteArray method = "POST";
    QString path; // decoded, without the leading slash and the query
    QMap<QString, QString> fields; // of the query, and of a form or of JSON
    QMap<QByteArray, QByteArray> headers; // names in lower case
    QByteArray body;
};

// What it says, and how badly.
struct CloudAnswer
{
    // {"error_info": {"errno": …}, "data": …}
    static CloudAnswer success(const QJsonValue &data);
    static CloudAnswer failure(int errorNo);
    static CloudAnswer notKept(); // the failure to save what came
    static CloudAnswer file(const QString &path); // 404 when it can't be read
    static CloudAnswer notFound();
    static CloudAnswer refused(int status);
    static CloudAnswer elsewhere(const QByteArray &url);

    int status = 200;
    QByteArray location; // where it is instead
    QByteArray contentType = "application/octet-stream";
    QByteArray body;
    QString bodyFile; // in place of the body, read while it is sent
    QByteArray version; // of the file; empty: its size and time tell it
    QByteArray content() const; // of the body or its file

    int delayMs = 0; // before anything is sent
    int bytesPerSecond = 0; // 0: as fast as possible
    qint64 cutAfter = -1; // so many bytes of the body are sent, then the connection breaks

    // In place of all above, when the answer comes later: called again and again until there is one.
    std::function<std::optional<CloudAnswer>()> later;
};
