#include "homeworkboards.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>

#include <QDateTime>
#include <QEventLoopLocker>
#include <QFile>
#include <QFileInfo>
#include <QJsonObject>

#include <memory>

namespace {

// Of a board that the cloud has taken.
QString whatBecame(const QString &name, const QJsonObject &answer)
{
    const QString beside = answer.value(QStringLiteral("savedBeside")).toString();
    const QString student = answer.value(QStringLiteral("correctedFor")).toString();
    if (!beside.isEmpty())
        return qtTrId("ID_SavedBesideOthers").arg(name, beside);
    return student.isEmpty() ? qtTrId("ID_Desktop_HandedIn").arg(name)
                             : qtTrId("ID_Desktop_Corrected").arg(student, name);
}

} // namespace

HomeworkBoards::HomeworkBoards(const ICoursewareMgr &files)
{
    connect(&files, &ICoursewareMgr::signalSaveHomeworkEdb, this, &HomeworkBoards::handIn);
}

void HomeworkBoards::handIn(const QString &fileId, const QString &path, const QString &copy)
{
    const QDateTime copied = QFileInfo(copy).lastModified();
    const auto onAnswer = [=, self = QPointer<HomeworkBoards>(this),
                              stay = std::make_shared<QEventLoopLocker>()](
                              const QSharedPointer<ResponsePod> &answer) {
        const bool isSaved = answer->isOk() && answer->pareseErrorNo() == 1;
        if (path != copy && (isSaved || QFile::exists(copy) || !QFile::rename(path, copy)))
            QFile::remove(path);
        if (isSaved) {
            if (QFileInfo(copy).lastModified() == copied) // else he has saved the board again since
                QFile::remove(copy);
            emit ImSignalObject::instance()->signalRefreshCloudDisk();
        }
        if (self)
            emit self->notice(isSaved ? whatBecame(QFileInfo(path).fileName(), answer->getDataJsonObject())
                                      : qtTrId("ID_Desktop_NotHandedIn").arg(QFileInfo(path).fileName()));
    };
    KvoHttpManager::uploadFile(path,
        {{QStringLiteral("userFileId"), fileId},
            {QStringLiteral("userName"), KvoEngine::CoreEngine::instance()->nickname()}},
        QStringLiteral("desktop/homework"), onAnswer, nullptr, {}, {}, *baseIn(copy));
}
