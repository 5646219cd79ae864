// From a file to the address of its deck, and to the token of an online document.

#include "slidewindowbase.h"

#include "common/onlinedoctoken.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "ppt/deckaddress.h"
#include "ppt/pptwebview/pptwebview.h"
#include "ppt/slideformbase.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoPainterBase/kvopainter.h>

namespace {

constexpr int SmallestWidth = 456; // reference units
constexpr int Retries = 99;

} // namespace

void SlideWindowBase::createH5Ppt(
    const QString &fileId, const QString &fileName, const QRect &area, int count)
{
    setBasics(fileId, fileName, area, count);
    findDeck();
    // Named by its id alone: the cloud file behind it is not known.
    openBoard(FileKey());
    showOpened(false);
}

void SlideWindowBase::createH5Ppt(const QString &fileId, const QString &fileName, const QString &address,
    const QRect &area, int count, const QString &fileKeys)
{
    m_fileKey.sourceId = fileId.section(QLatin1Char('-'), 0, 0).toULongLong();
    m_form->setFileKey(m_fileKey);
    setBasics(fileId, fileName, area, count);
    m_form->setPageCount(count);
    loadDeck(withVideoWindow(address), fileKeys);
    openBoard(m_fileKey);
    showOpened(true);
}

void SlideWindowBase::setBasics(const QString &fileId, const QString &fileName, const QRect &area, int count)
{
    setFileId(fileId);
    setFilename(fileName);
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    m_status.pageCount = count;
    if (m_whiteBoard && m_originalSize.isValid())
        m_whiteBoard->setLogicSize(m_originalSize.width(), m_originalSize.height(), true);
    onWhiteboardParentResized();
}

void SlideWindowBase::findDeck()
{
    FileKey key;
    key.userFileId = fileId().section(QLatin1Char('-'), 0, 0).toULongLong();
    key.ownerUid = fileId().section(QLatin1Char('-'), 1).toULongLong();

    using Detail = CoursewareFileDetail;
    auto *detail = new Detail(this, false, {});
    const auto found = [this, detail](const QString &address, const QString &fileKeys) {
        if (m_status.address.isEmpty()) // else another member has told it meanwhile
            loadDeck(address, fileKeys);
        detail->deleteLater();
    };
    connect(detail, &Detail::signalH5pptFile, this,
        [found](const FileKey &, const QString &url) { found(url, QString()); });
    connect(detail, &Detail::signalH5pptV10File, this,
        [found](const FileKey &, const QString &url) { found(withVideoWindow(url), QString()); });
    connect(detail, &Detail::signalH5IpptFile, this,
        [found](const FileKey &, const QString &url, const QSize &, int, const QString &version) {
            found(ipptAddress(url, version), QString());
        });
    connect(detail, &Detail::signalH5EpptFile, this,
        [found](const FileKey &, const QString &url, const QSize &, const QString &fileKeys) {
            found(url, fileKeys);
        });
    connect(detail, &Detail::signalFileError, this,
        [detail](const FileKey &, int networkError, int errorNo, const QString &errorString) {
            qWarning() << "The deck can't be found:" << networkError << errorNo << errorString;
            detail->deleteLater();
        });
    connect(detail, &Detail::signalNotSupport, detail, &QObject::deleteLater);
    detail->openFile(key, Retries);
}

void SlideWindowBase::loadDeck(const QString &address, const QString &fileKeys)
{
    m_status.address = address;
    if (!isOnlineDoc())
        m_form->loadPpt(address, QString());
    else if (m_status.permissionInfo.isEmpty())
        askPermission(fileKeys);
    else
        loadOnlineDoc(); // the opener has asked
}

void SlideWindowBase::askPermission(const QString &fileKeys)
{
    askOnlineDocPermission(this, fileKeys, [this](const QJsonObject &info, int permission) {
        // What the opener is told today replaces what a lesson package says. 0: the service is silent.
        const bool isNew = isMyOpen() && isMyClient() && permission != 0;
        if (!isNew && !m_status.permissionInfo.isEmpty())
            return;
        m_status.permission = permission;
        m_status.permissionInfo = KvoBaseUtils::jsonObjectToString(info);
        loadOnlineDoc();
        if (isMyOpen())
            sendStatus(); // the others open it with this answer
    });
}

void SlideWindowBase::loadOnlineDoc()
{
    m_form->loadPpt(m_status.address,
        onlineDocToken(KvoBaseUtils::stringToJsonObject(m_status.permissionInfo), m_status.permission,
            onlineDocAddress(m_status.address)));
}
