#pragma once

#include "responsepod.h"

#include <QMap>
#include <QNetworkRequest>
#include <QVariant>

#include <functional>

class QNetworkReply;

// How the client's libraries reach the network.
namespace WebAccess {

// A request that follows redirections and ends when the server falls silent.
QNetworkRequest request(const QUrl &url);

// On the GUI thread only. Of a packed answer nobody notices when its end is missing. Kept: on disk, where the
// next one finds it for as long as its server allows.
enum Packing { Unpacked, MayBePacked };
QNetworkReply *get(const QUrl &url, Packing packing, bool isKept = false);
// What follows the first bytes of that version (its ETag), or all, if there is another one meanwhile.
QNetworkReply *getRest(const QUrl &url, qint64 first, const QByteArray &version);

// From any thread. done is called once, on the GUI thread and never inside this call. What was asked may have
// been done though its answer was lost: asked again, the request has the same id, by which the cloud knows
// it.
void post(const QNetworkRequest &request, const QByteArray &body,
    std::function<void(const ResponsePod &)> done,
    std::function<void(quint64 sent, quint64 total)> progress = nullptr);

// For what another program of the user may have to ask again.
void setId(QNetworkRequest &request, const QString &id);

// Ends the requests that were given that name, on the GUI thread. They are answered like any that failed.
void setName(QNetworkRequest &request, const QString &name);
void cancel(const QString &name);

QNetworkRequest formRequest(const QUrl &url);
QByteArray formBody(const QMap<QString, QVariant> &fields);

QNetworkRequest jsonRequest(const QUrl &url);
// Numbers stay numbers, and whole ones keep all their digits.
QByteArray jsonBody(const QMap<QString, QVariant> &fields);

// What is wrong with a finished reply of which so many bytes came: a QNetworkReply::NetworkError, 0 for
// nothing.
int errorOf(const QNetworkReply &reply, qint64 received);

} // namespace WebAccess
