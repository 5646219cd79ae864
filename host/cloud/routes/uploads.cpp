// Pictures and files that the client hands in.

#include <cloud/clouddata.h>
#include <cloud/cloudroute.h>
#include <cloud/uploads.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/wholefile.h>

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QSet>
#include <QUuid>

namespace {

const QString KeptPath = QStringLiteral("uploads/");
const QString SamplesPath = QStringLiteral("homework/"); // their address begins their id
const QString HomeworkFiles = QStringLiteral("homework"); // list of the service's records, by id
const QString CommentId = QStringLiteral("999999"); // of a text that belongs to one of them

// Under a new name: clients keep what they have fetched, also when nothing is left of it here. Empty: it
// failed.
QString keep(const CloudRequest &request)
{
    const QFileInfo given(request.fields.value(QStringLiteral("fileName")));
    QString name = QUuid::createUuid().toString(QUuid::WithoutBraces);
    if (!given.suffix().isEmpty() && !given.suffix().contains(QLatin1Char('/')))
        name += QLatin1Char('.') + given.suffix();
    QDir().mkpath(CloudData::path(KeptPath));
    return WholeFile::write(CloudData::path(KeptPath + name), request.body) ? KeptPath + name : QString();
}

QJsonObject recordOf(const QString &id, const QString &path, const QString &name, qint64 size)
{
    const QFileInfo file(name);
    return {{QStringLiteral("file_id"), id}, {QStringLiteral("file_save_path"), path},
        {QStringLiteral("file_save_name"), file.completeBaseName()},
        {QStringLiteral("file_extension"), file.suffix()}, {QStringLiteral("moderation_state"), 0},
        {QStringLiteral("transition_state"), 2}, {QStringLiteral("transition_files"), QString()},
        {QStringLiteral("transition_data"), QString()}, {QStringLiteral("fileSize"), size}};
}

QJsonObject comment()
{
    const QString path = SamplesPath + QStringLiteral("comment.txt");
    QJsonObject record = recordOf(CommentId, path, QStringLiteral("Well done, Mia.txt"), 1);
    record.insert(QStringLiteral("transition_files"), QStringLiteral("/"));
    record.insert(QStringLiteral("transition_data"),
        QStringLiteral(R"({"kvoFileType":"kvo-text","fileSize":1,"output":{"SIZELIMITED":{"path":"%1"}}})")
            .arg(path));
    return record;
}

// One picture is the homework of several pupils and courses: a page tells them apart behind a question mark.
QJsonObject sampleRecord(const QString &id)
{
    const QString path = id.section(QLatin1Char('?'), 0, 0);
    return recordOf(id, path, QFileInfo(path).fileName(), 0);
}

CloudAnswer answerWithPath(const CloudRequest &request, const char *key)
{
    const QString path = keep(request);
    return path.isEmpty() ? CloudAnswer::notKept()
                          : CloudAnswer::success(QJsonObject{{QLatin1String(key), path}});
}

// Pages may know no more of one than the id of its record.
const CloudRoute keptFiles(KeptPath, [](const CloudRequest &request) {
    const QString name = QFileInfo(request.path).fileName();
    const QJsonValue record = CloudData::list(HomeworkFiles).value(name);
    return CloudAnswer::file(
        CloudData::path(record[QLatin1String("file_save_path")].toString(KeptPath + name)));
});

const CloudRoute examPictures(CloudApi::UploadExamPicture,
    [](const CloudRequest &request) { return answerWithPath(request, "imageUrl"); });

const CloudRoute blackboardPictures(CloudApi::UploadBlackboardPicture,
    [](const CloudRequest &request) { return answerWithPath(request, "path"); });

const CloudRoute homeworkFiles(CloudApi::UploadHomeworkFile, [](const CloudRequest &request) {
    const QString path = keep(request);
    if (path.isEmpty())
        return CloudAnswer::notKept();
    QJsonObject records = CloudData::list(HomeworkFiles);
    const QString id = QString::number(records.isEmpty() ? 1'000'000 : records.keys().last().toInt() + 1);
    const QString name = request.fields.value(QStringLiteral("fileName"));
    records.insert(id, recordOf(id, path, name, request.body.size()));
    if (!CloudData::keep(HomeworkFiles, records))
        return CloudAnswer::notKept();
    return CloudAnswer::success(
        QJsonObject{{QStringLiteral("file_id"), id}, {QStringLiteral("file_name"), name}});
});

const CloudRoute homeworkFilesInfo(CloudApi::HomeworkFilesInfo, [](const CloudRequest &request) {
    const QJsonObject records = CloudData::list(HomeworkFiles);
    QJsonArray found;
    const QByteArray ids = request.fields.value(QStringLiteral("fileIds")).toUtf8();
    for (const QJsonValue &value : QJsonDocument::fromJson(ids).array()) {
        const QString id = value.toString();
        if (records.contains(id))
            found.append(records.value(id));
        else if (id == CommentId)
            found.append(comment());
        else if (id.startsWith(SamplesPath))
            found.append(sampleRecord(id));
    }
    return CloudAnswer::success(found);
});

} // namespace

// Each save makes a new picture, and pages may still show the former one. After a month nobody does.
void removeReplacedUploads()
{
    constexpr int KeptDays = 30;
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-KeptDays);
    QStringList old;
    for (const QFileInfo &file : QDir(CloudData::path(KeptPath)).entryInfoList(QDir::Files)) {
        if (file.lastModified() < oldest)
            old += file.fileName();
    }
    if (old.isEmpty())
        return;

    // Other lists name them by address, or by the id of their record.
    QSet<QString> named;
    static const QRegularExpression name(QStringLiteral("[\\w.-]{7,}"));
    for (const QFileInfo &list :
        QDir(CloudData::path(QString())).entryInfoList({QStringLiteral("*.json*")})) {
        if (list.completeBaseName() == HomeworkFiles)
            continue;
        QString error;
        const QString text = QString::fromUtf8(WholeFile::read(list.filePath(), &error));
        if (!error.isEmpty())
            return; // it may name any of them
        for (auto found = name.globalMatch(text); found.hasNext();)
            named += found.next().captured();
    }
    QJsonObject records = CloudData::list(HomeworkFiles);
    for (const QString &id : records.keys()) {
        const QString file
            = records.value(id)[QLatin1String("file_save_path")].toString().mid(KeptPath.size());
        if (named.contains(id) || !old.contains(file))
            named += file;
        else if (id != records.keys().last()) // the next one gets another id
            records.remove(id);
    }
    if (!CloudData::keep(HomeworkFiles, records))
        return;
    for (const QString &file : qAsConst(old)) {
        if (!named.contains(file))
            QFile::remove(CloudData::path(KeptPath + file));
    }
}
