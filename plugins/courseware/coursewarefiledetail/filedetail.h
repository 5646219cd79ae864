#pragma once

#include <QJsonObject>
#include <QString>

#include <functional>

constexpr int LargestPlainText = 1024; // KB, of files that open as texts

// What the cloud tells of one file.
struct FileDetail
{
    quint64 fileOwner = 0;
    QString path; // prefix of the paths of all converted outputs
    QString detail; // JSON text: the file's type and its outputs
    int networkError = 0; // 0: the exchange succeeded
    int errorNo = 0; // the service's answer, 1: success
    QString errorString;
    bool foul = false; // failed content moderation
    QString replaceUrl; // shown instead of a foul picture

    bool isOk() const { return networkError == 0 && errorNo == 1 && errorString.isEmpty(); }

    // Owner, path, detail, network error, error number, error text, foul, replacement.
    using Values = std::function<void(quint64, QString, QString, int, int, QString, bool, QString)>;
    // For library calls that hand over the values one by one.
    static Values collectInto(std::function<void(const FileDetail &)> callback);
};

using FileDetailCallback = std::function<void(const FileDetail &)>;

// Text of a member that is a text, else empty.
QString textOf(const QJsonObject &object, const QString &name);
// Number of a member that is a number or a numeric text, else 0.
quint64 numberOf(const QJsonObject &object, const QString &name);
// Parses an object; anything else is an empty one.
QJsonObject jsonObjectFromString(const QString &text);

// A text for the log, where its addresses stand without their queries: those may sign or authorise them.
QString withoutQueries(QString text);

// Replies of the form {"error_info": {"errno": …}, "data": {…}}. Returns the data and corrects errorNo; a
// reply that names no error number sets errorString.
QJsonObject readErrorInfo(const QJsonObject &reply, int &errorNo, QString &errorString);
