/*
 * Opens files of this computer through the desktop. openLocalFile() asks isProgram() first and
 * turns to showInExplorer() for a program or when opening fails; if the folder doesn't open
 * either, the user gets a message.
 */
#include "localfile.h"

#include "common/textid.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QSet>
#include <QUrl>

bool isProgram(const QString &path)
{
    // What some desktop starts, also where this one doesn't know the type.
    static const QSet<QString> suffixes{"apk", "app", "appimage", "application", "appref-ms", "bat", "bin",
        "cmd", "com", "command", "cpl", "deb", "desktop", "dll", "exe", "gadget", "hta", "inf", "ins", "jar",
        "js", "jse", "lnk", "msc", "msi", "msp", "mst", "pif", "pl", "ps1", "psm1", "py", "pyw", "rb", "reg",
        "rpm", "run", "scf", "scr", "sct", "sh", "url", "vb", "vbe", "vbs", "ws", "wsc", "wsf", "wsh"};

    // Some desktops drop dots and spaces at the end of a name.
    QString name = QFileInfo(path).fileName();
    // "setup.exe. ." is cut back to "setup.exe", so its suffix is found in the list.
    while (name.endsWith(QLatin1Char('.')) || name.endsWith(QLatin1Char(' ')))
        name.chop(1);
    // One match is enough. The last two tests take the path as it was given, since they look at
    // the file itself and not only at its name.
    return suffixes.contains(QFileInfo(name).suffix().toLower()) || QFileInfo(path).isExecutable()
        || QMimeDatabase().mimeTypeForFile(path).inherits(QStringLiteral("application/x-executable"));
}

void openLocalFile(const QString &path)
{
    // The order matters: for a program the second half isn't evaluated, so nothing is started.
    if (isProgram(path) || !QDesktopServices::openUrl(QUrl::fromLocalFile(path)))
        showInExplorer(path);
}

void showInExplorer(const QString &path)
{
    const QString folder = QFileInfo(path).absolutePath();
    if (!QDesktopServices::openUrl(QUrl::fromLocalFile(folder)))
        SimpleMessagePopup::popupSimpleMessage(
            trId("ID_NoProgramOpensIt").arg(QDir::toNativeSeparators(folder)), QApplication::activeWindow());
}

QString saveFilterFor(const QString &suffix)
{
    // "pdf" gives the pattern "(*.pdf)"; an empty suffix gives "(*)", since "*." would ask for a
    // dot.
    const QString pattern = suffix.isEmpty() ? QStringLiteral(" (*)") : QStringLiteral(" (*.%1)").arg(suffix);
    return trId("ID_XFiles").arg(suffix) + pattern + QStringLiteral(";;") + trId("ID_AllFiles")
        + QStringLiteral(" (*)");
}
