#include "replacedfile.h"

#include "filekey.h"
#include "textid.h"
#include "thememessagebox.h"

#include <KvoBase/webproxyerror.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QApplication>
#include <QDateTime>
#include <QFileInfo>
#include <QFontMetrics>
#include <QtConcurrent>

namespace {

QString shown(const QString &name)
{
    constexpr int MostWidth = 300;
    return QApplication::fontMetrics().elidedText(name, Qt::ElideMiddle, MostWidth);
}

// On the screen: the file's window may close now.
void tell(const QString &text)
{
    constexpr int NoticeMs = 8000;
    SimpleMessagePopup::popupSimpleMessage(text, NoticeMs, nullptr);
}

} // namespace

QFuture<BaseVersions> baseOfFile(const QString &path)
{
    return QtConcurrent::run([path] { return baseOf(WholeFile::read(path)); });
}

// To the folder that the file was opened from, where that is the user's own.
FileUploadManager::EditAnswer1 orAsNewFile(const FileKey &key, const BaseVersions &base,
    const QString &fileName, const QString &path, const SavedFileAnswer &answer, SavedFrom from)
{
    const bool isOwn = key.sourceKind == FileKey::OwnDisk && key.previewParams;
    const quint64 folderId = isOwn ? key.previewParams->folderId : 0;
    const quint64 courseId = key.isClassFile ? key.courseId : 0;
    const auto saveBeside = [=](const QString &wantedName, const char *textId) {
        const QFuture<BaseVersions> sent = baseOfFile(path);
        const auto onNewFile = [=](const QString &, int networkError, int errorNo, quint64 userFileId,
                                   const QString &newName, const QString &errorString) {
            if (networkError == 0 && errorNo == 1) {
                if (base)
                    *base = *sent.result();
                const QString text = trId(textId);
                tell(text.contains(QLatin1String("%2")) ? text.arg(shown(fileName), shown(newName))
                                                        : text.arg(shown(fileName)));
            }
            answer(networkError, errorNo, userFileId, newName, errorString);
        };
        QString taskId;
        FileUploadManager::instance()->requestUploadFile(taskId, path, wantedName, folderId, 0,
            QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("00")), onNewFile, nullptr,
            courseId, {}, {QString::number(key.userFileId), {}, from});
    };
    const QString ownName = nameOfOwnVersion(fileName, KvoEngine::CoreEngine::instance()->nickname());
    return [=](int networkError, int errorNo, quint64 userFileId, const QString &errorString) {
        if (networkError == 0 && WebProxyError::isMissing(errorNo))
            saveBeside(fileName, "ID_SavedAsNewFile");
        else if (networkError == 0 && WebProxyError::isOthers(errorNo))
            saveBeside(ownName, "ID_SavedAsOwnFile");
        else if (networkError == 0 && WebProxyError::isOutdated(errorNo))
            saveBeside(ownName, "ID_SavedBesideOthers");
        else
            answer(networkError, errorNo, userFileId, fileName, errorString);
    };
}

void replaceInCloud(const FileKey &key, const BaseVersions &base, const QString &fileName,
    const QString &path, const SavedFileAnswer &answer, SavedFrom from)
{
    const auto &params = key.previewParams;
    QString taskId;
    FileUploadManager::instance()->requestEditFileOnline1(taskId, key.userFileId, 0, path, key.sourceKind,
        params ? params->folderId : 0, params ? quint64(params->sid) : 0,
        orAsNewFile(key, base, fileName, path, answer, from), base, from);
}

QString localVersion(const QString &path)
{
    const QFileInfo file(path);
    return file.isFile()
        ? QStringLiteral("%1 %2").arg(file.lastModified().toMSecsSinceEpoch()).arg(file.size())
        : QString();
}

bool mayReplaceLocalFile(QWidget *window, SavedFrom from, const QString &path, const QString &version)
{
    const QString now = localVersion(path);
    if (now.isEmpty() || now == version)
        return true;
    const auto ask = from == SavedFrom::Class ? ThemeMessageBox<0>::question : ThemeMessageBox<1>::question;
    return ask(window, KvoUtils::getMessageBoxTitle(QMessageBox::Question),
               trId("ID_ReplaceChangedFile").arg(QFileInfo(path).fileName()),
               QMessageBox::Yes | QMessageBox::No, QMessageBox::No)
        == QMessageBox::Yes;
}
