#include "filledfields.h"

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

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

std::unique_ptr<QFile> withFilledFields(const QString &file)
{
    auto copy = std::make_unique<QFile>();
    const int handle = memfd_create("document", MFD_CLOEXEC);
    if (!copy->open(handle, QIODevice::ReadOnly, QFileDevice::AutoCloseHandle))
        return nullptr;
    const pid_t child = fork();
    if (child == 0)
        fillFieldsAndEnd(QFile::encodeName(file), handle);
    int status = -1;
    if (child < 0 || waitpid(child, &status, 0) != child || status != 0)
        return nullptr;
    copy->seek(0);
    return copy;
}
