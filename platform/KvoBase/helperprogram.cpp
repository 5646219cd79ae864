/*
 * Looks for companion programs and starts them detached, so that they outlive this process. The
 * flag s_isHeard, set by hearErrors(), affects the programs started after that call.
 */
#include "helperprogram.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>

#include <dlfcn.h>

static bool s_isHeard = false;

QString HelperProgram::find(const QString &name)
{
    // Asks the loader which file this very function was loaded from: the library's, or the
    // program's if it is linked in.
    Dl_info library;
    dladdr(reinterpret_cast<const void *>(&HelperProgram::find), &library);
    const QString libraryFolder = QFileInfo(QFile::decodeName(library.dli_fname)).absolutePath();
    return QStandardPaths::findExecutable(name,
        {QCoreApplication::applicationDirPath(), libraryFolder, libraryFolder + QStringLiteral("/../bin")});
}

void HelperProgram::start(const QString &file, const QStringList &arguments)
{
    QProcess program;
    program.setProgram(file);
    program.setArguments(arguments);
    // The program may run for long and would otherwise keep the folder it was started in busy.
    program.setWorkingDirectory(QStringLiteral("/"));
    program.setStandardInputFile(QProcess::nullDevice());
    program.setStandardOutputFile(QProcess::nullDevice());
    if (!s_isHeard)
        program.setStandardErrorFile(QProcess::nullDevice());
    if (!program.startDetached())
        qWarning("A program that all members need does not start: %s", qPrintable(file));
}

void HelperProgram::hearErrors()
{
    s_isHeard = true;
}
