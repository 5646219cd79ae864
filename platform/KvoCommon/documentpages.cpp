/*
 * Has a helper process read a document and draw its pages, over the process's standard input and
 * output. Each message, in both directions, is a 32-bit length followed by that many bytes.
 * Nothing in an answer tells which request it belongs to, so answers must be read in order: after
 * order(), take() has to come before anything else is asked. All reading ends in receive(), which
 * also notices the stop flag.
 */
#include "documentpages.h"

#include "pageprogram/pagemessages.h"

#include <KvoBase/helperprogram.h>

QString DocumentPages::program()
{
    return HelperProgram::find(QStringLiteral("quarnel-pages"));
}

// Keeps a reference to isStopped, which therefore has to outlive this object.
DocumentPages::DocumentPages(const QString &file, const std::atomic<bool> &isStopped)
    : m_isStopped(isStopped)
{
    // Only the error output is passed through; the standard output stays reserved for the answers.
    m_program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_program.start(program(), QStringList());
    constexpr bool OthersGoFirst = true;
    // The answer isn't needed, but has to be read, or sizes() would take it for its own.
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

void DocumentPages::order(int page, const QSize &size)
{
    m_ordered = size;
    send(pageMessage(PageRequest::Render, page, size, QRect(QPoint(), size)));
    // QProcess writes in an event loop or while it waits, and the calling thread may do neither
    // until take().
    m_program.waitForBytesWritten();
}

QImage DocumentPages::take()
{
    QImage picture(m_ordered, QImage::Format_RGB32);
    // The pixels come raw, 4 bytes each: 100 x 50 must announce 20000 bytes. Any other length
    // counts as no picture.
    const bool isThere = receiveSize() == picture.sizeInBytes()
        && receive(reinterpret_cast<char *>(picture.bits()), picture.sizeInBytes());
    return isThere ? picture : QImage();
}

QByteArray DocumentPages::ask(const QByteArray &request)
{
    send(request);
    QByteArray answer(receiveSize(), Qt::Uninitialized);
    return receive(answer.data(), answer.size()) ? answer : QByteArray();
}

void DocumentPages::send(const QByteArray &request)
{
    const auto size = quint32(request.size());
    m_program.write(reinterpret_cast<const char *>(&size), sizeof(size));
    m_program.write(request);
}

int DocumentPages::receiveSize()
{
    quint32 size = 0;
    // A failure gives 0, just like an empty answer.
    return receive(reinterpret_cast<char *>(&size), sizeof(size)) ? int(size) : 0;
}

// False when the program has died of its task, or nobody waits any more.
bool DocumentPages::receive(char *bytes, qint64 size)
{
    // A step, not a limit: a slow answer is waited for as long as it takes, but the stop flag is
    // looked at about every 100 ms.
    constexpr int StepMs = 100;
    while (size > 0) {
        const qint64 count = m_program.read(bytes, size);
        if (m_isStopped || count < 0)
            return false;
        if (count == 0)
            m_program.waitForReadyRead(StepMs);
        bytes += count;
        size -= count;
    }
    return true;
}
