#include "filledfields.h"
#include "pagemessages.h"

#include <QCoreApplication>
#include <QImage>
#include <QPdfBookmarkModel>
#include <QPdfDocument>

#include <cstdio>

#include <fcntl.h>
#include <malloc.h>
#include <sys/resource.h>
#include <sys/time.h>
#include <unistd.h>

// A few hundred bytes can keep Qt PDF busy for hours or fill the memory. Here nobody waits for it: this
// program dies of what is too much, and its page view goes on.

namespace {

constexpr int ReadingSeconds = 6; // of processor time, so a busy computer takes nothing away
constexpr int RenderingSeconds = 30;
constexpr int LargestReused = 32 << 20; // bytes
constexpr QSize FirstPicture(1280, 1900);
constexpr int PipeSize = 1 << 20;
constexpr rlim_t MostMemory = rlim_t(3) << 30;
// In widths: no view could be as tall as the pages that a file can describe.
constexpr double TallestPaper = 100;

void limitMemory()
{
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // these need terabytes of addresses
    const rlimit limit{MostMemory, MostMemory};
    setrlimit(RLIMIT_AS, &limit);
#endif
    const rlimit noCore{0, 0};
    setrlimit(RLIMIT_CORE, &noCore);
}

void limitTime(int seconds)
{
    itimerval timer{};
    timer.it_value.tv_sec = seconds;
    setitimer(ITIMER_PROF, &timer, nullptr);
}

bool receive(QByteArray &message)
{
    quint32 size = 0;
    if (fread(&size, sizeof(size), 1, stdin) != 1)
        return false;
    message.resize(int(size));
    return fread(message.data(), size, 1, stdin) == 1;
}

bool send(const char *bytes, quint32 size)
{
    return fwrite(&size, sizeof(size), 1, stdout) == 1 && fwrite(bytes, 1, size, stdout) == size
        && fflush(stdout) == 0;
}

const char *textOf(QPdfDocument::DocumentError error)
{
    switch (error) {
    case QPdfDocument::DataNotYetAvailableError:
        return "ID_pdfform_FileCorrupted";
    case QPdfDocument::FileNotFoundError:
        return "ID_FileNotFound";
    case QPdfDocument::InvalidFileFormatError:
        return "ID_pdfform_InvalidFileFormat";
    case QPdfDocument::IncorrectPasswordError:
        return "ID_pdfform_PasswordError";
    case QPdfDocument::UnsupportedSecuritySchemeError:
        return "ID_pdfform_UnsupportedSecurityScheme";
    default:
        return "ID_pdfform_ParseFileError";
    }
}

// A page so narrow that it lies in the middle of wider paper.
bool isStrip(const QSizeF &page)
{
    return page.width() > 0 && page.height() > TallestPaper * page.width();
}

QSizeF paperOf(const QPdfDocument &document, int page)
{
    const QSizeF size = document.pageSize(page);
    return isStrip(size) ? QSizeF(size.height() / TallestPaper, size.height()) : size;
}

QByteArray open(QPdfDocument &document, QDataStream &request)
{
    QString file;
    bool othersGoFirst = false;
    request >> file >> othersGoFirst;
    if (othersGoFirst)
        setpriority(PRIO_PROCESS, 0, 10);

    bool isEncrypted = false; // which Qt PDF reports as damaged first
    QObject::connect(
        &document, &QPdfDocument::passwordRequired, &document, [&isEncrypted] { isEncrypted = true; });
    FilledFields fields(file);
    document.load(file);
    if (std::unique_ptr<QFile> filled = fields.takeCopy()) {
        filled->setParent(&document);
        document.load(filled.release());
    }
    if (isEncrypted)
        return pageMessage(-3, QByteArray("ID_pdfform_EncryptedFileNotSupported"), QSizeF());
    if (document.status() != QPdfDocument::Ready)
        return pageMessage(-2, QByteArray(textOf(document.error())), QSizeF());
    return pageMessage(0, QByteArray(), paperOf(document, 0));
}

void collect(const QPdfBookmarkModel &model, const QModelIndex &parent, QVector<PdfBookmark> &bookmarks)
{
    for (int row = 0; row < model.rowCount(parent); ++row) {
        const QModelIndex index = model.index(row, 0, parent);
        bookmarks.append({index.data(QPdfBookmarkModel::LevelRole).toInt(),
            index.data(QPdfBookmarkModel::TitleRole).toString(),
            index.data(QPdfBookmarkModel::PageNumberRole).toInt()});
        collect(model, index, bookmarks);
    }
}

QByteArray describe(QPdfDocument &document)
{
    QVector<QSizeF> sizes(document.pageCount());
    for (int page = 0; page < sizes.size(); ++page)
        sizes[page] = paperOf(document, page);

    QPdfBookmarkModel model;
    model.setDocument(&document);
    QVector<PdfBookmark> bookmarks;
    collect(model, QModelIndex(), bookmarks);
    return pageMessage(sizes, bookmarks);
}

// Qt PDF paints no paper.
void putOnPaper(QImage &image)
{
    auto *pixel = reinterpret_cast<QRgb *>(image.bits());
    for (const QRgb *end = pixel + qint64(image.width()) * image.height(); pixel != end; ++pixel) {
        const int cover = qAlpha(*pixel);
        const auto over = [cover](int ink) { return (ink * cover + 255 * (255 - cover)) / 255; };
        if (cover == 0)
            *pixel = 0xffffffff;
        else if (cover < 255)
            *pixel = qRgb(over(qRed(*pixel)), over(qGreen(*pixel)), over(qBlue(*pixel)));
    }
}

QImage render(QPdfDocument &document, QDataStream &request)
{
    int page = 0;
    QSize size;
    QRect part;
    request >> page >> size >> part;

    const QRect paper = part;
    const QSizeF pageSize = document.pageSize(page);
    if (isStrip(pageSize)) {
        size.setWidth(qMax(1, qRound(size.height() * pageSize.width() / pageSize.height())));
        part.setWidth(size.width());
    }

    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdf::RenderAnnotations | QPdf::RenderForceHalftone);
    if (part != QRect(QPoint(), size)) {
        options.setScaledSize(size);
        options.setScaledClipRect(part);
    }
    QImage image = document.render(page, part.size(), options);
    if (image.isNull())
        return image;
    if (part != paper)
        image = image.copy((part.width() - paper.width()) / 2, 0, paper.width(), paper.height());
    putOnPaper(image);
    return image;
}

bool answer(QPdfDocument &document, const QByteArray &message)
{
    QDataStream request(message);
    PageRequest kind;
    request >> kind;
    limitTime(kind == PageRequest::Render ? RenderingSeconds : ReadingSeconds);
    if (kind == PageRequest::Render) {
        const QImage image = render(document, request);
        return send(reinterpret_cast<const char *>(image.constBits()), quint32(image.sizeInBytes()));
    }
    const QByteArray text = kind == PageRequest::Open ? open(document, request) : describe(document);
    return send(text.constData(), quint32(text.size()));
}

} // namespace

int main(int argc, char *argv[])
{
    limitMemory();
    mallopt(M_MMAP_THRESHOLD, LargestReused); // the next picture goes where the last one was
    mallopt(M_TRIM_THRESHOLD, LargestReused);
    fcntl(STDOUT_FILENO, F_SETPIPE_SZ, PipeSize); // else each side waits for the other a hundred times a page
    QImage(FirstPicture, QImage::Format_ARGB32)
        .fill(Qt::white); // takes its memory before anybody waits for it
    const QCoreApplication application(argc, argv);
    QPdfDocument document;
    QByteArray request;
    while (receive(request) && answer(document, request))
        limitTime(0);
    fflush(stdout);
    _exit(0); // the system is quicker at clearing up
}
