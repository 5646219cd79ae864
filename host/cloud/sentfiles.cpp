/*
 * Keeps two lists in CloudData: who sent which file to whom, and which news waits for which user.
 * take() enters a sending in the first and passes the news to tell(), which queues it in the
 * second; the "desktop/arrived" route hands the queue out and thins it. sendersTo() reads the
 * first list to find what a user was sent. Changes read a list whole, alter it and write it back.
 * The chats route offers the receivers to choose from.
 */
#include "sentfiles.h"

#include "clouddata.h"
#include "cloudroute.h"
#include "users.h"

#include <KvoBase/cloudapi.h>

#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

namespace {

const QString Sent = QStringLiteral("sent"); // list by file id: the sender, by receiver
const QString Arrived
    = QStringLiteral("arrived"); // list by user id: files that are news to this user, or were a moment ago
const QString Time = QStringLiteral("time"); // ms since the epoch
const QString IsTold = QStringLiteral("isTold");
const QString Everybody = QStringLiteral("all");
const QString Uid = QStringLiteral("UID");

constexpr int Person = 1; // a chat with one; all others belong to the whole class

QStringList receiversOf(const CloudRequest &request)
{
    const QString chosen = request.fields.value(QStringLiteral("chats"));
    QStringList receivers;
    // A chat of type 1 gives its id, which has to be a string here; another type gives "all". So a
    // chat with user 7 and one with the class give "7" and "all".
    for (const QJsonValue &chat : QJsonDocument::fromJson(chosen.toUtf8()).array())
        receivers += chat[QStringLiteral("type")].toInt() == Person ? chat[QStringLiteral("id")].toString()
                                                                    : Everybody;
    // A list that is missing, unreadable or empty means the whole class.
    return receivers.isEmpty() ? QStringList{Everybody} : receivers;
}

// Empty if no file has this id, which take() answers with a failure.
QString nameOf(quint64 id, const QVector<CoursewareFolder::File> &disk)
{
    const auto file = std::find_if(
        disk.begin(), disk.end(), [id](const CoursewareFolder::File &file) { return file.id == id; });
    return file == disk.end() ? QString() : file->name;
}

const CloudRoute chats({CloudApi::Chats}, [](const CoursewareFolder &disk, const CloudRequest &request) {
    QJsonArray chats
        = QJsonDocument::fromJson(disk.serviceAnswer(request.path).content())[QStringLiteral("data")]
              .toArray();
    QJsonObject names = Users::names();
    for (QJsonValueRef chat : chats) { // samples, who may have another name meanwhile
        QJsonObject entry = chat.toObject();
        // take() also removes the user from names, so that the loop below adds just those whom the
        // samples lack, and nobody appears twice. The detour by toVariant() accepts an id that is
        // a number as well as one that is a string.
        const QString name = names.take(entry.value(QStringLiteral("id")).toVariant().toString()).toString();
        if (!name.isEmpty())
            entry.insert(QStringLiteral("name"), name);
        chat = entry;
    }
    for (auto user = names.begin(); user != names.end(); ++user) {
        chats.append(QJsonObject{{QStringLiteral("id"), user.key().toLongLong()},
            {QStringLiteral("type"), Person}, {QStringLiteral("name"), user.value()}});
    }
    return CloudAnswer::success(chats);
});

// Everybody who has ever asked is known. A user may have two computers: each says up to when it has heard
// all.
const CloudRoute arrivals(QStringLiteral("desktop/arrived"), [](const CloudRequest &request) {
    // News that was told stays this long, so that the user's other computer can still fetch it.
    constexpr qint64 OthersAskMs = 60'000;
    const QString user = request.fields.value(Uid);
    Users::meet(request);
    Users::setTeacher(user.toULongLong(), request.fields.contains(QStringLiteral("isTeacher")));
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    // Who does not say it counts as having heard all up to now, and gets what was not told yet.
    const qint64 heardUntil
        = request.fields.value(QStringLiteral("heardUntil"), QString::number(now)).toLongLong();
    QJsonObject all = CloudData::list(Arrived);
    const QJsonArray files = all.value(user).toArray();
    QJsonArray news, kept;
    for (const QJsonValue &value : files) {
        QJsonObject file = value.toObject();
        const qint64 time = qint64(file.value(Time).toDouble());
        // Told news goes out again if it is younger than what this computer has heard. With news
        // of time 100, a computer that has heard until 80 gets it although the other one was told;
        // one that has heard until 100 does not. take() removes the mark as well, so the client
        // does not see it.
        if (!file.take(IsTold).toBool() || time > heardUntil)
            news.append(file);
        file.insert(IsTold, true);
        if (time > now - OthersAskMs)
            kept.append(file);
    }
    // A new user is entered even with an empty list: the keys of this list are the users whom
    // take() tells when a file goes to everybody. Otherwise the disk is spared if nothing has
    // changed.
    if (!all.contains(user) || kept != files) {
        all.insert(user, kept);
        CloudData::keep(Arrived, all);
    }
    return CloudAnswer::success(news);
});

// Compares without the time, which differs between two sendings. An entry already told still has
// its isTold mark and so does not match: the same news can be queued again after it was told, but
// not while it waits.
bool isWaiting(const QJsonArray &files, const QJsonObject &news)
{
    return std::any_of(files.begin(), files.end(), [&news](const QJsonValue &value) {
        QJsonObject file = value.toObject();
        file.remove(Time);
        return file == news;
    });
}

} // namespace

QHash<quint64, QString> SentFiles::sendersTo(quint64 user)
{
    const QString uid = QString::number(user);
    const QJsonObject sent = CloudData::list(Sent);
    QHash<quint64, QString> senders;
    for (auto file = sent.begin(); file != sent.end(); ++file) {
        const QJsonObject receivers = file->toObject();
        // What was sent to the user himself goes before what was sent to all. If neither is there,
        // the object is empty and the file is skipped, as are files whose sender is the user.
        const QJsonObject sender = receivers.value(receivers.contains(uid) ? uid : Everybody).toObject();
        if (!sender.isEmpty() && sender.value(Uid) != uid)
            senders.insert(file.key().toULongLong(), sender.value(QStringLiteral("userName")).toString());
    }
    return senders;
}

bool SentFiles::tell(const QStringList &users, const QJsonObject &news)
{
    QJsonObject arrived = CloudData::list(Arrived);
    for (const QString &user : users) {
        QJsonArray files = arrived.value(user).toArray();
        QJsonObject file = news;
        // The time goes into the copy; news stays without it, as isWaiting() needs it for the
        // comparison.
        file.insert(Time, QDateTime::currentMSecsSinceEpoch());
        if (!isWaiting(files, news))
            files.append(file);
        arrived.insert(user, files);
    }
    return CloudData::keep(Arrived, arrived);
}

CloudAnswer SentFiles::take(const CloudRequest &request, const QVector<CoursewareFolder::File> &disk)
{
    constexpr int NoSuchFile = 100;
    const QString id = request.fields.value(QStringLiteral("fileId"));
    const QString fileName = nameOf(id.toULongLong(), disk);
    if (fileName.isEmpty())
        return CloudAnswer::failure(NoSuchFile);

    const QString uid = request.fields.value(Uid);
    const QString userName = request.fields.value(QStringLiteral("userName"));
    QJsonObject sent = CloudData::list(Sent);
    QJsonObject senders = sent.value(id).toObject();
    QStringList receivers = receiversOf(request);
    // One sender is kept for each receiver of a file: a later sending replaces the former one, and
    // other receivers keep theirs.
    for (const QString &receiver : qAsConst(receivers))
        senders.insert(receiver, QJsonObject{{Uid, uid}, {QStringLiteral("userName"), userName}});
    sent.insert(id, senders);
    // The list of sendings keeps "all" as it is, so that somebody who comes later finds the file
    // too. News needs real users, and goes to those known by now. Somebody chosen by name as well
    // is then listed twice, but tell() drops the second entry.
    if (receivers.removeAll(Everybody) > 0)
        receivers += CloudData::list(Arrived).keys();
    receivers.removeAll(uid);
    const QJsonObject news{{QStringLiteral("fileName"), fileName}, {QStringLiteral("userName"), userName}};
    // The sending is kept first: if that fails, nobody is told of a file he could not find.
    return CloudData::keep(Sent, sent) && tell(receivers, news) ? CloudAnswer::success(QJsonObject())
                                                                : CloudAnswer::notKept();
}
