#include "filledfields.h"

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

#include <QRegularExpression>

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <utility>

namespace {

constexpr int MostSeconds = 2; // of processor time
constexpr int MostPages = 300; // longer ones are manuals, which would open seconds later

bool hasText(QPDFObjectHandle appearance)
{
    if (!appearance.isStream())
        return false;
    const auto content = appearance.getStreamData();
    const auto bytes = QByteArray::fromRawData(
        reinterpret_cast<const char *>(content->getBuffer()), int(content->getSize()));
    return bytes.contains("Tj") || bytes.contains("TJ");
}

// Some programs only store what was filled in and leave it to the reader to draw that.
void drawValues(QPDFAcroFormDocumentHelper &form, QPDFPageObjectHelper page)
{
    for (QPDFAnnotationObjectHelper &widget : form.getWidgetAnnotationsForPage(page)) {
        QPDFFormFieldObjectHelper field = form.getFieldForAnnotation(widget);
        const bool isWritten = field.isText() || field.isChoice();
        if (isWritten && !field.getValueAsString().empty() && !hasText(widget.getAppearanceStream("/N")))
            field.generateAppearance(widget);
        else if (form.getNeedAppearances() && field.isCheckbox())
            field.setV(field.getValue()); // chooses the picture that belongs to it
    }
}

bool fillFields(const QByteArray &file, int copy)
{
    QPDF document;
    document.setSuppressWarnings(true);
    document.setAttemptRecovery(false); // Qt PDF has a way of its own with damaged files
    document.processFile(file.constData());
    QPDFObjectHandle root = document.getRoot();
    QPDFObjectHandle fields = root.getKeyIfDict("/AcroForm").getKeyIfDict("/Fields");
    QPDFObjectHandle count = root.getKey("/Pages").getKeyIfDict("/Count");
    if (!fields.isArray() || fields.getArrayNItems() == 0 || !count.isInteger()
        || count.getIntValue() > MostPages)
        return false;

    QPDFAcroFormDocumentHelper form(document);
    QPDFPageDocumentHelper pages(document);
    for (const QPDFPageObjectHelper &page : pages.getAllPages())
        drawValues(form, page);
    form.setNeedAppearances(false);
    pages.flattenAnnotations(0, an_invisible | an_hidden | an_no_view);

    QPDFWriter writer(document);
    writer.setOutputFile("copy", fdopen(copy, "wb"), true);
    writer.setPreserveEncryption(false);
    writer.write();
    return true;
}

// The root object of a document names its form. Where a table at the end of the file says plainly where that
// object lies, a glance is enough: qpdf reads the whole table first, which takes longer than to open the
// document.
bool mayHaveFields(const QString &path)
{
    constexpr int EndSize = 1024, EntrySize = 20, RootSize = 4096;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || !file.seek(qMax<qint64>(0, file.size() - EndSize)))
        return true;
    const QString end = QString::fromLatin1(file.readAll());
    static const QRegularExpression rootName("/Root\\s+(\\d+)\\s"),
        tableStart("startxref\\s+(\\d+)\\s+%%EOF\\s*$");
    const QRegularExpressionMatch root = rootName.match(end), table = tableStart.match(end);
    if (!root.hasMatch() || !table.hasMatch() || !file.seek(table.captured(1).toLongLong())
        || file.readLine(EndSize).trimmed() != "xref")
        return true;

    const QList<QByteArray> range = file.readLine(EndSize).simplified().split(' ');
    const int index = root.captured(1).toInt() - range.first().toInt();
    if (range.size() != 2 || index < 0 || index >= range.last().toInt()
        || !file.seek(file.pos() + qint64(index) * EntrySize))
        return true;
    const QByteArray entry = file.read(EntrySize);
    if (!file.seek(entry.left(10).toLongLong()))
        return true;
    const QByteArray object = file.read(RootSize);
    const int objectEnd = object.indexOf("endobj");
    return !object.startsWith(root.captured(1).toLatin1() + ' ') || objectEnd < 0
        || object.lastIndexOf("/AcroForm", objectEnd) >= 0;
}

// In a process of its own: a document that is too much for it still opens, without the fields' content.
[[noreturn]] void fillFieldsAndEnd(const QByteArray &file, int copy)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    const rlimit limit{MostSeconds, MostSeconds};
    setrlimit(RLIMIT_CPU, &limit);
    bool isDone = false;
    try {
        isDone = fillFields(file, copy);
    } catch (const std::exception &) {
        // It is damaged, or has a password.
    }
    _exit(isDone ? EXIT_SUCCESS : EXIT_FAILURE);
}

} // namespace

FilledFields::FilledFields(const QString &file)
    : m_copy(std::make_unique<QFile>())
{
    if (!mayHaveFields(file))
        return;
    const int handle = memfd_create("document", MFD_CLOEXEC);
    if (!m_copy->open(handle, QIODevice::ReadOnly, QFileDevice::AutoCloseHandle))
        return;
    m_child = fork();
    if (m_child == 0)
        fillFieldsAndEnd(QFile::encodeName(file), handle);
}

FilledFields::~FilledFields()
{
    isDone();
}

std::unique_ptr<QFile> FilledFields::takeCopy()
{
    if (!isDone())
        return nullptr;
    m_copy->seek(0);
    return std::move(m_copy);
}

bool FilledFields::isDone()
{
    int status = -1;
    const pid_t child = std::exchange(m_child, -1);
    return child > 0 && waitpid(child, &status, 0) == child && status == 0;
}
