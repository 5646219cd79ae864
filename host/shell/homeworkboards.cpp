#include "homeworkboards.h"

#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>

#include <QDateTime>
#include <QEventLoopLocker>
#include <QFile>
#include <QFileInfo>

#include <memory>

HomeworkBoards::HomeworkBoards(const ICoursewareMgr &files)
{
    connect(&files, &ICoursewareMgr::signalSaveHomeworkEdb, this, &HomeworkBoards::handIn);
}

void HomeworkBoards::handIn(const QString &fileId, const QString &path, const QString &copy)
{
    const QDateTime copied = QFileInfo(copy).lastModified();
    const auto onAnswer
        = [=, self = QPointer<HomeworkBoards>(this), stay = std::make_shared<QEventLoopLocker>()](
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
                  emit self->notice(qtTrId(isSaved ? "ID_Desktop_HandedIn" : "ID_Desktop_NotHandedIn")
                                        .arg(QFileInfo(path).fileName()));
          };
    KvoHttpManager::uploadFile(path,
        {{QStringLiteral("userFileId"), fileId},
            {QStringLiteral("userName"), KvoEngine::CoreEngine::instance()->nickname()}},
        QStringLiteral("desktop/homework"), onAnswer, nullptr, {});
}
