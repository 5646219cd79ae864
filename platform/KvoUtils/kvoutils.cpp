/*
 * Independent helpers with no state of their own: permission bits, RSA keys, text and script
 * handling, a write test, window data and usage events. None of the public ones calls another
 * here. Language, LMS switch and tracking go through the KvoSettings and KvoTrack singletons.
 * Trouble shows in the result, as false, an empty value or a fallback.
 */
#include "kvoutils.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/kvotrack.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QFontMetrics>
#include <QGuiApplication>
#include <QJsonObject>
#include <QScreen>
#include <QTemporaryFile>
#include <QTextLayout>
#include <QWidget>

#include <algorithm>
#include <memory>

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

namespace {

constexpr int RsaBits = 2048;

// One deleter for both OpenSSL types, picked by overload, so that each return path frees what was
// made. unique_ptr skips it for null.
struct OpenSslFree
{
    void operator()(EVP_PKEY *key) const { EVP_PKEY_free(key); }
    void operator()(BIO *bio) const { BIO_free(bio); }
};
using Key = std::unique_ptr<EVP_PKEY, OpenSslFree>;
using Buffer = std::unique_ptr<BIO, OpenSslFree>;

QByteArray contents(const Buffer &buffer)
{
    char *data = nullptr;
    // This only yields a pointer into memory that the BIO owns, so the bytes are copied into the
    // QByteArray before the buffer goes.
    const long size = BIO_get_mem_data(buffer.get(), &data);
    return QByteArray(data, static_cast<int>(size));
}

} // namespace

bool KvoUtils::isHavePermission(quint64 permissions, OrgFileAuthInfo permission)
{
    // One common bit is enough: 0x14 holds ShareAndSave (0x4) and Print (0x10), while 0x14 & 0x8
    // is 0 and refuses DownloadAndEdit.
    return (permissions & permission) != 0;
}

bool KvoUtils::generalRSAPair(QByteArray &publicKey, QByteArray &privateKey)
{
    // Cleared first, so that a caller who passes in old keys doesn't keep them after a failure.
    publicKey.clear();
    privateKey.clear();

    const Key key(EVP_RSA_gen(RsaBits));
    const Buffer publicPem(BIO_new(BIO_s_mem()));
    const Buffer privatePem(BIO_new(BIO_s_mem()));
    // Both texts must be complete before either output is set, so no half pair gets out. The null
    // cipher leaves the private key's PEM unencrypted.
    if (!key || !publicPem || !privatePem || !PEM_write_bio_PUBKEY(publicPem.get(), key.get())
        || !PEM_write_bio_PrivateKey(privatePem.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr))
        return false;

    publicKey = contents(publicPem);
    privateKey = contents(privatePem);
    return true;
}

bool KvoUtils::isNumber(const QString &text)
{
    // all_of is true for an empty range, hence the separate test. A sign or a decimal point makes
    // it false: "12" passes, "-12" and "1.2" don't.
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar c) { return c.isDigit(); });
}

bool KvoUtils::lmsSwitchOn(bool defaultValue)
{
    return KvoSettings::instance()->getBackgroundConfig(QStringLiteral("LMSSwitch"), defaultValue).toBool();
}

QStringList KvoUtils::elideTextToXLines(const QString &text, int lines, int width, const QFont &font)
{
    QStringList result;
    QTextLayout layout(text, font);
    layout.beginLayout();
    // With lines at 0 or below nothing is appended and the list comes back empty.
    for (QTextLine line = layout.createLine(); line.isValid() && result.size() < lines;
         line = layout.createLine()) {
        line.setLineWidth(width);
        // The last line takes the whole rest of the text, not just its own share, so that
        // elidedText sees the overflow and sets the "…". With lines = 2, the second entry starts
        // where the second laid-out line does and runs to the text's end before it is cut.
        const bool isLast = result.size() == lines - 1;
        const QString content
            = isLast ? text.mid(line.textStart()) : text.mid(line.textStart(), line.textLength()).trimmed();
        result.append(QFontMetrics(font).elidedText(content, Qt::ElideRight, width));
    }
    layout.endLayout();
    return result;
}

bool KvoUtils::isChineseLan()
{
    return KvoSettings::instance()->getUiLang() == QLatin1String("zh");
}

QString KvoUtils::getMessageBoxTitle(QMessageBox::Icon icon)
{
    switch (icon) {
    case QMessageBox::Question:
        return qtTrId("ID_Question");
    case QMessageBox::Warning:
    case QMessageBox::Critical:
        return qtTrId("ID_Warning");
    default:
        return qtTrId("ID_Information");
    }
}

bool KvoUtils::folderIsWriteable(const QString &path, QString &error)
{
    const QFileInfo info(path);
    // A path that is no existing folder counts as a file in one: "/a/b.txt" tests "/a".
    const QString folder = info.isDir() ? info.filePath() : info.path();
    // Really creates a file instead of reading permission flags; the temporary object removes it
    // again at the end of the condition.
    if (QTemporaryFile(folder + QStringLiteral("/XXXXXX")).open())
        return true;
    error = qtTrId("ID_FolderNotWriteable").arg(QDir::toNativeSeparators(folder));
    return false;
}

double KvoUtils::screenDeviceRatio(const QWidget *widget)
{
    // Without a widget the primary screen counts, and without any screen the ratio is 1.0.
    const QScreen *screen = widget ? widget->screen() : QGuiApplication::primaryScreen();
    return screen ? screen->devicePixelRatio() : 1.0;
}

void KvoUtils::sendKvoPptTrack(
    quint64 userFileId, int player, int operation, bool inClass, quint64 courseId, quint64 classroomId)
{
    KvoTrack::instance()->track(QStringLiteral("PptOperation"),
        {{QStringLiteral("user_file_id"), userFileId}, {QStringLiteral("player"), player},
            {QStringLiteral("operation"), operation}, {QStringLiteral("in_class"), inClass},
            {QStringLiteral("course_id"), courseId}, {QStringLiteral("lesson_id"), classroomId}});
}

QString KvoUtils::catchedJs(const QString &script)
{
    // The braces open a block, so a let or const of the script isn't visible to scripts that run
    // later.
    return QStringLiteral("try { ") + script + QStringLiteral(" } catch (error) { console.error(error); }");
}

SubWindowInfo KvoUtils::jsonToWindowInfo(const QJsonObject &json)
{
    // A missing key or a value that is no string becomes empty, which SubWindowInfo takes as
    // "leave it as it is".
    return {json.value(QLatin1String("windowSize")).toString(),
        json.value(QLatin1String("windowState")).toString()};
}
