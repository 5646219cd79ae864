#pragma once

#include <QByteArray>
#include <QFont>
#include <QImage>
#include <QMessageBox>
#include <QPixmap>
#include <QString>
#include <QStringList>

class QColor;
class QJsonObject;
class QWidget;

struct SubWindowInfo
{
    QString size; // "width*height"; empty: as it is
    QString state; // "maximized", "minimized" or another; empty: as it is
};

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

bool isChineseLan(); // the client speaks Chinese to its user

// Whether the school works with the learning management system.
bool lmsSwitchOn(bool defaultValue);

// At most that many lines that fit into the width, the last one with "…" where more would follow.
QStringList elideTextToXLines(const QString &text, int lines, int width, const QFont &font);

// Translated title of a message box.
QString getMessageBoxTitle(QMessageBox::Icon icon);

// A name from outside as one harmless path component: no separators, no control characters, never "..", and
// not too long for a file system.
QString toPathEscaped(const QString &name);

// Whether files can be made in the folder, or beside the file that the path names. error: what the user reads
// when not.
bool folderIsWriteable(const QString &path, QString &error);

// The path itself while nothing is there, else the same name with the first free number. With onlyName the
// name alone comes back.
QString handleSameFileName(const QString &path, bool onlyName);

// A picture file from outside, null when it is none. A file of a few KB can hold a picture that fills the
// memory: large ones come smaller, at most 32 million pixels, and monstrous ones count as none. Upright: as
// its camera was held.
QPixmap loadFromData(const QByteArray &data, bool upright = true);
QPixmap loadFromPath(const QString &path);
// The same, from any thread.
QImage imageFromData(const QByteArray &data, bool upright = true);
QImage imageFromPath(const QString &path);
// The size that such a picture has, without decoding it; empty when it is none. The second one decodes it at
// another size, which is much faster; it never gets larger.
QSize imageSize(const QByteArray &data);
QImage scaledImageFromData(const QByteArray &data, const QSize &size);

// A picture file of a QR code, with a border of so many modules; it is to stand on a ground of the same
// colour. Empty when the text is too long or empty.
QByteArray genQrCode(const QString &text, int border, const QColor &modules, const QString &background);

// The script, with its errors in the page's log instead of thrown.
QString catchedJs(const QString &script);

// How a page wants its window: "windowSize", such as "800*600", and "windowState".
SubWindowInfo jsonToWindowInfo(const QJsonObject &json);

// Device pixels per pixel on the widget's screen.
double screenDeviceRatio(const QWidget *widget);

// The wireless network that this computer is in. Quick, and from any thread.
bool isUsedWifi(); // for the client
QString getWifiName(); // empty when there is none

// Usage event of a slide deck. Operation 2: opened, 3: closed. The player is 0, 10, 11 or 12.
void sendKvoPptTrack(
    quint64 userFileId, int player, int operation, bool inClass, quint64 courseId, quint64 classroomId);

} // namespace KvoUtils
