#include "documentpages.h"

#include "pageprogram/pagemessages.h"

#include <KvoBase/helperprogram.h>

QString DocumentPages::program()
{
    static const QString file = HelperProgram::find(QStringLiteral("quarnel-pages"));
    return file;
}

DocumentPages::DocumentPages(const QString &file, const std::atomic<bool> &isStopped)
    : m_isStopped(isStopped)
{
    m_program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_program.start(program(), QStringList());
    constexpr bool OthersGoFirst = true;
    ask(pageMessage(PageRequest::Open, file, OthersGoFirst));
}

DocumentPages::~DocumentPages()
{
    m_program.close();
}

QVector<QSizeF> DocumentPages::sizes()
{
    QVector<QSizeF> sizes;
    QDataStream answer(ask(pageMessage(PageRequest::Describe)));
    answer >> sizes;
    return sizes;
}

QImage DocumentPages::draw(int page, const QSize &size)
{
    const QByteArray pixels = ask(pageMessage(PageRequest::Render, page, size, QRect(QPoint(), size)));
    const int bytesPerLine = size.width() * 4;
    if (pixels.isEmpty() || pixels.size() != qint64(bytesPerLine) * size.height())
        return QImage();
    return QImage(reinterpret_cast<const uchar *>(pixels.constData()), size.width(), size.height(),
        bytesPerLine, QImage::Format_RGB32)
        .copy();
}

// Nothing when the program has died of it, or nobody waits any more.
QByteArray DocumentPages::ask(const QByteArray &request)
{
    quint32 size = quint32(request.size());
    m_program.write(reinterpret_cast<const char *>(&size), sizeof(size));
    m_program.write(request);
    if (!waitFor(sizeof(size)))
        return QByteArray();
    m_program.read(reinterpret_cast<char *>(&size), sizeof(size));
    return waitFor(size) ? m_program.read(size) : QByteArray();
}

bool DocumentPages::waitFor(qint64 bytes)
{
    constexpr int StepMs = 100;
    while (m_program.bytesAvailable() < bytes) {
        const bool hasEnded
            = !m_program.waitForReadyRead(StepMs) && m_program.state() == QProcess::NotRunning;
        if (m_isStopped || (hasEnded && m_program.bytesAvailable() < bytes))
            return false;
    }
    return true;
}
