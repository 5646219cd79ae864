// The board over the slides, and the videos in them.

#include "slidewindowbase.h"

#include "common/windowids.h"
#include "ppt/pptwebview/pptwebview.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <KvoPainterBase/kvopainter.h>

#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr QSize DefaultVideoSize(200, 120);

QSize videoSize(const QString &resolution)
{
    const QStringList sides = resolution.split(QLatin1Char('x'));
    const QSize size(sides.value(0).toInt(), sides.value(1).toInt());
    return sides.size() == 2 && size.width() > 0 && size.height() > 0 ? size : DefaultVideoSize;
}

} // namespace

void SlideWindowBase::fitBoard()
{
    if (m_whiteBoard)
        m_whiteBoard->setGeometry(widgetContentArea(webview(), m_originalSize));
}

void SlideWindowBase::onPageIndexChanged(int page)
{
    if (page < 1) {
        qInfo().noquote() << QStringLiteral("页码无效,当前页码[%1]").arg(page);
        return;
    }
    if (!hasPageBoards())
        return;
    if (m_whiteBoard && page != m_lastBoardPage) {
        qInfo().noquote()
            << QStringLiteral("ppt正在翻页,上页页码[%1],当前页码[%2]").arg(m_lastBoardPage).arg(page);
        m_whiteBoard->beginBoardSwitch();
        registerPageBoard(page);
    }
    m_lastBoardPage = page;
}

void SlideWindowBase::registerPageBoard(int page)
{
    constexpr int SendAndReceive = 3;
    m_whiteBoard->registerBoardName(
        boardName() + QLatin1Char('-') + QString::number(page), SendAndReceive, true);
}

void SlideWindowBase::onClearWhiteBoard()
{
    if (!hasPageBoards())
        clearWhiteBoard();
}

void SlideWindowBase::onPlayVideo(const QString &videoInfo)
{
    const QJsonDocument document = QJsonDocument::fromJson(videoInfo.toUtf8());
    if (document.isNull()) {
        qWarning() << "A video of the deck is not played, its description can't be read";
        return;
    }
    if (!manager())
        return;
    const QJsonObject video = document.object();
    const auto text = [&video](const char *name) { return video.value(QLatin1String(name)).toString(); };
    const QString fileUrl = text("fileUrl");
    const QString videoId
        = WindowIds::SlideVideo + fileId() + fileUrl.mid(qMax(0, fileUrl.lastIndexOf(QLatin1Char('/'))));
    manager()->createVideoWidget(FileKey(), videoId, text("filename"), fileUrl, videoSize(text("resolution")),
        text("thumbnail"), QString(), true, M3u8Info());
    trackOperation(QStringLiteral("播放视频"));
}
