/*
 * Waits until the cloud has converted a saved file and finds out where the result lies.
 * startConvertProgress() starts the guessed percents and follow() the polling; the first begins
 * with stop(), so it has to be called before the second. From askState() the way leads to
 * askFile() and onConvertedFileInfo(), which emits finished() or notFound(). Polling and the last
 * request hang on m_run: replacing or resetting it ends what is under way.
 */
#include "fileconversion.h"

#include "common/statepoll.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoCoreEngine/coreengine.h>

#include <cmath>

namespace {

constexpr int PollMs = 200;
constexpr int Ticks = 69;
constexpr quint64 LastTickMs = 840000;

enum State { Converted = 2, Failed = 3 };

using Fields = QMap<QString, QVariant>;

// The user's own UID is added unless the caller has given another, as for a lesson package.
void ask(const QString &path, Fields fields, QObject *guard,
    const std::function<void(const KvoNetworkResult &)> &answer)
{
    const auto *engine = KvoEngine::CoreEngine::instance();
    if (!fields.contains(QStringLiteral("UID")))
        fields.insert(QStringLiteral("UID"), engine->userId());
    KvoNetworkUtil::instance()
        .getPostByUrlEncodeTask(KvoBaseUtils::urlSplicing({engine->apiHost(), path}), fields)
        ->run(guard, [answer](const std::shared_ptr<KvoNetworkResult> &result) { answer(*result); });
}

} // namespace

FileConversion::FileConversion(QObject *parent)
    : QObject(parent)
{
    m_ticks.setSingleShot(true);
    connect(&m_ticks, &QTimer::timeout, this, [this] {
        // Percent n comes at delays[n - 1], so the next wait is the difference of two neighbours.
        // After the 69th the timer isn't started again, and the progress stays at 69.
        const QVector<qint64> delays = progressDelays();
        emit progressed(++m_percent);
        if (m_percent < delays.size())
            m_ticks.start(int(delays[m_percent] - delays[m_percent - 1]));
    });
}

QVector<qint64> FileConversion::progressDelays()
{
    // Time grows with the fourth power: percent 10 comes after 370 ms, percent 69 after 840000.
    // The factor 16 keeps the rounding of the divisor small: without it that would be 26 instead
    // of 26.98, and the last tick would come at 871812 ms.
    const auto weight = [](int tick) { return quint64(std::pow(16.0 * tick, 4)); };
    const quint64 divisor = weight(Ticks) / LastTickMs;
    QVector<qint64> delays;
    for (int tick = 1; tick <= Ticks; ++tick)
        delays.append(qint64(weight(tick) / divisor));
    return delays;
}

void FileConversion::startConvertProgress()
{
    stop();
    m_percent = 0;
    emit progressed(0);
    m_ticks.start(int(progressDelays().first()));
}

void FileConversion::follow(const FileKey &key, quint64 userFileId)
{
    m_key = key;
    m_savedFileId = userFileId;
    m_run = std::make_unique<QObject>();
    new StatePoll(
        PollMs, [this](StatePoll *poll) { askState(poll); }, m_run.get());
}

void FileConversion::stop()
{
    m_ticks.stop();
    m_run.reset();
}

void FileConversion::askState(StatePoll *poll)
{
    ask(QLatin1String(CloudApi::FileStates),
        {{QStringLiteral("filesIdStr"), QString::number(m_savedFileId)}, {QStringLiteral("appType"), 1}},
        poll, [this, poll](const KvoNetworkResult &result) {
            const QJsonArray files = result.isOk() ? result.getDataJsonArray() : QJsonArray();
            // A failed request, or an answer without exactly one file, counts as state 0 and just
            // leads to the next question.
            const int state = files.size() == 1 ? files[0][QLatin1String("transitionState")].toInt() : 0;
            if (state == Converted) {
                // This deletes the poll along with m_run, so it mustn't be used afterwards.
                askFile();
                return;
            }
            poll->goOn();
            if (state != Failed)
                return;
            // The polling goes on, so failed() can be emitted again while the state stays 3.
            m_ticks.stop();
            emit failed();
        });
}

void FileConversion::askFile()
{
    stop();
    m_run = std::make_unique<QObject>();
    const auto answer = [this](const KvoNetworkResult &result) { onConvertedFileInfo(result); };
    if (m_key.sourceKind == FileKey::OrganisationDisk) {
        ask(QLatin1String(CloudApi::OrganisationFileDetail),
            {{QStringLiteral("orgFileId"), m_savedFileId}, {QStringLiteral("classroom"), 1},
                {QStringLiteral("sid"), m_key.previewParams ? m_key.previewParams->sid : 0}},
            m_run.get(), answer);
        return;
    }
    constexpr int NewFiles = 3;
    Fields fields{{QStringLiteral("userFileId"), QString::number(m_savedFileId)},
        {QStringLiteral("appType"), 1}, {QStringLiteral("classroom"), 1}};
    if (m_key.sourceKind == FileKey::LessonPackage)
        fields.insert(QStringLiteral("UID"), m_key.fileOwnerUid);
    if (m_key.sourceKind == NewFiles)
        fields.insert(QStringLiteral("isNew"), true);
    ask(QLatin1String(CloudApi::ConvertedFileDetail), fields, m_run.get(), answer);
}

void FileConversion::onConvertedFileInfo(const KvoNetworkResult &result)
{
    // The field "file" is a string that holds JSON itself; the path in it is appended to the outer
    // one. A good answer without that path counts as not found.
    const QJsonObject data = result.getDataJsonObject();
    const QString path
        = KvoBaseUtils::stringToJsonObject(data[QLatin1String("file")].toString())
              .value(QLatin1String("output"))[QLatin1String("SIZELIMITED")][QLatin1String("path")]
              .toString();
    if (result.isOk() && !path.isEmpty())
        emit finished(data[QLatin1String("path")].toString() + path);
    else
        emit notFound(result.qtNetworkError(), result.getErrorNo());
}
