#pragma once

#include <QByteArray>
#include <QFont>
#include <QMessageBox>
#include <QStringList>

// Small helpers that every part of the client uses.
namespace KvoUtils {

// What a member may do with a file of an organisation's disk: bits of its permission value.
enum OrgFileAuthInfo {
    ShareAndSave = 0x4,
    DownloadAndEdit = 0x8,
    Print = 0x10,
    Convert = 0x200,
};
bool isHavePermission(quint64 permissions, OrgFileAuthInfo permission);

// A new RSA key pair as PEM text. False, and both empty, when none could be made.
bool generalRSAPair(QByteArray &publicKey, QByteArray &privateKey);

bool isNumber(const QString &text); // digits only

// At most that many lines that fit into the width, the last one with "…" where more would follow.
QStringList elideTextToXLines(const QString &text, int lines, int width, const QFont &font);

// Translated title of a message box.
QString getMessageBoxTitle(QMessageBox::Icon icon);

// A name from outside as one harmless path component: no separators, no control characters, never "..", and
// not too long for a file system.
QString toPathEscaped(const QString &name);

// The path itself while nothing is there, else the same name with the first free number. With onlyName the
// name alone comes back.
QString handleSameFileName(const QString &path, bool onlyName);

// Usage event of a slide deck. Operation 2: opened, 3: closed. The player is 0, 10, 11 or 12.
void sendKvoPptTrack(
    quint64 userFileId, int player, int operation, bool inClass, quint64 courseId, quint64 classroomId);

} // namespace KvoUtils
