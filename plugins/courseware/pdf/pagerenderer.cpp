/*
 * Sends requests to a separate process and turns its answers into signals. Answers carry no name:
 * each belongs to the first entry of m_requests, so the queue and the stream must stay in step.
 * start() takes a new process and sends it the whole queue again, which is how a page is called
 * off and how work goes on after a process has died. The request at the head is then taken as the
 * cause and dropped.
 */
#include "pagerenderer.h"

#include "common/textid.h"
#include "pageprogrampool.h"

#include <QDebug>
#include <QProcess>
#include <QTimer>

#include <memory>
#include <utility>

namespace {

// Taking fresh memory for a page can last as long as rendering it. On the GUI thread only, as pictures of
// pages are.
class Buffers
{
public:
    QByteArray take(int size)
    {
        for (int i = 0; i < m_free.size(); ++i) {
            // Large enough, but less than twice what is needed: for 10 MB a buffer of 12 MB will
            // do, one of 20 MB won't.
            if (size <= m_free.at(i).capacity() && m_free.at(i).capacity() / 2 < size) {
                QByteArray buffer = m_free.takeAt(i);
                buffer.resize(size);
                return buffer;
            }
        }
        return QByteArray(size, Qt::Uninitialized);
    }

    void giveBack(const QByteArray &buffer)
    {
        constexpr int Most = 3;
        // The latest comes first, so the one dropped is the one that was given back longest ago.
        m_free.prepend(buffer);
        if (m_free.size() > Most)
            m_free.removeLast();
    }

private:
    QVector<QByteArray> m_free;
} buffers;

} // namespace

PageRenderer::PageRenderer(Priority priority, QObject *parent)
    : QObject(parent)
    , m_priority(priority)
{
    if (priority == First)
        PageProgramPool::prepare();
}

PageRenderer::~PageRenderer()
{
    stop();
}

void PageRenderer::open(const QString &file)
{
    stop();
    // Must be empty before start(), which would send the old requests to the program for the new
    // file.
    m_requests.clear();
    m_isOpen = false;
    m_file = file;
    if (!file.isEmpty())
        start();
}

void PageRenderer::describe()
{
    ask({PageRequest::Describe, {}});
}

void PageRenderer::renderPage(const RenderData &data)
{
    const auto isPage = [](const Request &request) { return request.kind == PageRequest::Render; };
    const auto before = std::find_if(m_requests.begin(), m_requests.end(), isPage);
    // The page is called off by ending its program, and start() sends the other requests again. As
    // pages are asked for only here, the queue never holds more than one.
    if (before != m_requests.end()) {
        m_requests.erase(before);
        start();
    }
    ask({PageRequest::Render, data});
}

// Also anew, for all that has no answer yet.
void PageRenderer::start()
{
    stop();
    m_program = PageProgramPool::take();
    connect(m_program, &QProcess::readyRead, this, &PageRenderer::receive);
    connect(m_program, QOverload<int, QProcess::ExitStatus>::of(&QProcess::finished), this,
        &PageRenderer::onProgramEnded);
    // A program that ended before the connections were made sends no finished() any more. The
    // timer reports it after this call has returned.
    if (m_program->state() == QProcess::NotRunning)
        QTimer::singleShot(0, this, &PageRenderer::onProgramEnded);

    // An Open that was answered has left the queue, but a new program doesn't know the file yet.
    if (m_requests.isEmpty() || m_requests.first().kind != PageRequest::Open)
        m_requests.prepend({PageRequest::Open, {}});
    for (const Request &request : qAsConst(m_requests))
        send(request);
}

void PageRenderer::stop()
{
    if (m_program)
        PageProgramPool::end(m_program);
    m_program.clear();
    // The rest of a half-read answer is lost with its program, and the next one begins with a size
    // again.
    m_received = -1;
}

void PageRenderer::ask(const Request &request)
{
    if (m_file.isEmpty())
        return;
    m_requests.append(request);
    if (m_program)
        send(request);
    else
        start();
}

void PageRenderer::send(const Request &request)
{
    const auto kind = request.kind;
    const QByteArray message = kind == PageRequest::Open ? pageMessage(kind, m_file, m_priority == Last)
        : kind == PageRequest::Describe
        ? pageMessage(kind)
        : pageMessage(kind, request.page.page, request.page.size, request.page.part);
    // Each message follows its length, four bytes in this machine's byte order. receive() expects
    // the answers in the same form.
    const auto size = quint32(message.size());
    m_program->write(reinterpret_cast<const char *>(&size), sizeof(size));
    m_program->write(message);
}

void PageRenderer::receive()
{
    // Tested again for each answer, since take() emits signals whose slots may open another file
    // or ask for another page.
    while (m_program && !m_requests.isEmpty()) {
        if (m_received < 0) {
            quint32 size = 0;
            if (m_program->bytesAvailable() < qint64(sizeof(size)))
                return;
            m_program->read(reinterpret_cast<char *>(&size), sizeof(size));
            m_answer = buffers.take(int(size));
            m_received = 0;
        }
        m_received += int(m_program->read(m_answer.data() + m_received, m_answer.size() - m_received));
        // The rest comes with a later readyRead: with 600 of 1000 bytes here, the next call goes
        // on writing at byte 600.
        if (m_received < m_answer.size())
            return;
        // All is ready for the next answer before take() runs, as its slots may call this object
        // again.
        m_received = -1;
        take(std::exchange(m_answer, {}));
    }
}

void PageRenderer::take(const QByteArray &answer)
{
    // Removed before any signal, or a slot that calls renderPage() would find this page still
    // unanswered and end the program.
    const Request request = m_requests.takeFirst();
    QDataStream in(answer);
    if (request.kind == PageRequest::Render) {
        const QSize size = request.page.part.size();
        QImage image;
        if (!answer.isEmpty()) { // it keeps the bytes, which are opaque
            // The image uses these bytes without copying them. They live on the heap until its
            // last copy is gone, when the cleanup function gives the buffer back and deletes this
            // object. At four bytes a pixel, a part of 800x600 needs 1920000 bytes.
            auto *bytes = new QByteArray(answer);
            image = QImage(
                reinterpret_cast<const uchar *>(bytes->constData()), size.width(), size.height(),
                size.width() * 4, QImage::Format_RGB32,
                [](void *picture) {
                    const std::unique_ptr<QByteArray> bytes(static_cast<QByteArray *>(picture));
                    buffers.giveBack(*bytes);
                },
                bytes);
        }
        qInfo() << "img:---->" << image.sizeInBytes();
        emit pageReady(request.page, image);
    } else if (request.kind == PageRequest::Describe) {
        QVector<QSizeF> sizes;
        QVector<PdfBookmark> bookmarks;
        in >> sizes >> bookmarks;
        emit described(sizes, bookmarks);
    } else if (!std::exchange(m_isOpen, true)) {
        // Only the first answer to Open for a file gets here. After a restart m_isOpen is still
        // true, and the repeated answer is dropped.
        int error = 0;
        QByteArray text;
        QSizeF firstPage;
        in >> error >> text >> firstPage;
        if (error == 0) {
            emit opened(firstPage);
        } else {
            // Before the signal, so that a slot may open another file without having it closed
            // again here.
            open(QString());
            emit failed(error, trId(text));
        }
    }
}

// It has died of its task, since nothing else ends it.
void PageRenderer::onProgramEnded()
{
    stop();
    // A program that ended without work is no failure; the next request starts another.
    if (m_requests.isEmpty())
        return;
    const Request fatal = m_requests.takeFirst();
    // Opening and describing concern the whole document, so it is given up. A page that fails
    // costs only itself.
    if (fatal.kind != PageRequest::Render) {
        qWarning().noquote() << "reading the document takes too much:" << m_file;
        open(QString());
        emit failed(Indigestible, trId("ID_pdfform_Indigestible"));
        return;
    }
    qWarning() << "rendering takes too much, page" << fatal.page.page;
    // What else was asked goes to a new program. With nothing left, the next request starts one.
    if (!m_requests.isEmpty())
        start();
    emit pageReady(fatal.page, QImage());
}
