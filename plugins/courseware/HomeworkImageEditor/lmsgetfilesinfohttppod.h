#pragma once

#include <KvoBase/kvonetworkresult.h>

#include <async/future.h>

#include <QSharedPointer>
#include <QVector>

#include <tuple>

// Asks the learning management system for its records of homework files.
class LMSGetFilesInfoHttpPod final
{
public:
    struct FileInfo
    {
        explicit FileInfo(QJsonObject data)
            : data(std::move(data))
        { }

        QJsonObject data;
    };
    using Answer = std::tuple<FileInfo, std::shared_ptr<KvoNetworkResult>>;
    using Result = QSharedPointer<kvo_async::SharedPromise<Answer>>;

    // sid: of the school, or the user's own id. Answered on the context's thread, also when nothing was
    // reached, and not at all when the context has gone. The result's data is an array, see CloudApi.
    static Result request(const QVector<QString> &fileIds, quint64 sid, QObject *context);
};
