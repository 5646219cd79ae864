/*
 * Turns an HLS playlist and its separately encrypted key into a single address that holds both.
 * The constructor decrypts the key and starts the download; onDownloaded() then lets withKey()
 * write the key and complete addresses into the text, and emits it as a base64 data address with
 * ready(). A key that could not be decrypted is reported only then, through failed(), which also
 * passes on download errors.
 */
#include "encryptedplaylist.h"

#include <KvoUtils/filedownloader.h>

#include <QRegularExpression>

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <memory>

namespace {

constexpr int KeySize = 16; // AES-128

struct OpenSslFree
{
    void operator()(BIO *bio) const { BIO_free(bio); }
    void operator()(EVP_PKEY *key) const { EVP_PKEY_free(key); }
    void operator()(EVP_PKEY_CTX *context) const { EVP_PKEY_CTX_free(context); }
};

// Empty when the token isn't for this private key.
QByteArray decrypted(const QByteArray &token, const QByteArray &privateKey)
{
    const QByteArray secret = QByteArray::fromBase64(token);
    // The BIO reads the array in place, without a copy, so privateKey has to outlive it.
    const std::unique_ptr<BIO, OpenSslFree> pem(BIO_new_mem_buf(privateKey.constData(), privateKey.size()));
    const std::unique_ptr<EVP_PKEY, OpenSslFree> key(
        PEM_read_bio_PrivateKey(pem.get(), nullptr, nullptr, nullptr));
    // An unreadable private key gives no context either, and the check below covers both.
    const std::unique_ptr<EVP_PKEY_CTX, OpenSslFree> context(
        key ? EVP_PKEY_CTX_new(key.get(), nullptr) : nullptr);
    if (!context || EVP_PKEY_decrypt_init(context.get()) <= 0
        || EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) <= 0)
        return {};

    // This is the most the result can take: 256 bytes for an RSA key of 2048 bits. Decrypting sets
    // size to the real length, perhaps 16, and left() cuts the rest off.
    size_t size = size_t(EVP_PKEY_size(key.get()));
    QByteArray text(int(size), 0);
    const auto *data = reinterpret_cast<const uchar *>(secret.constData());
    if (EVP_PKEY_decrypt(
            context.get(), reinterpret_cast<uchar *>(text.data()), &size, data, size_t(secret.size()))
        <= 0)
        return {};
    return text.left(int(size));
}

// The decoder has no address to complete those of the playlist with.
QByteArray withKey(const QByteArray &playlist, const QByteArray &key, const QUrl &url)
{
    static const QRegularExpression address(QStringLiteral("URI=\"([^\"]*)\""));
    const QString keyAddress
        = QStringLiteral("data:application/octet-stream;base64,") + QString::fromLatin1(key.toBase64());
    // A relative part such as seg1.ts is resolved against the playlist's own address; a complete
    // one keeps its host and path.
    const auto complete
        = [&url](const QString &part) { return url.resolved(QUrl(part)).toString(QUrl::FullyEncoded); };

    QString result;
    for (QString line : QString::fromUtf8(playlist).split(QLatin1Char('\n'))) {
        // Also removes the carriage return of Windows line ends, which would otherwise become part
        // of an address.
        line = line.trimmed();
        const QRegularExpressionMatch match = address.match(line);
        // The key's line has to be tested first: it begins with # and has a URI as well, so the
        // next case would only complete its address. That case is for other tags with a URI, such
        // as #EXT-X-MAP, and the last one for the segments. Blank lines and other tags stay as
        // they are.
        if (line.startsWith(QLatin1String("#EXT-X-KEY:")) && match.hasMatch())
            line.replace(match.capturedStart(1), match.capturedLength(1), keyAddress);
        else if (line.startsWith(QLatin1Char('#')) && match.hasMatch())
            line.replace(match.capturedStart(1), match.capturedLength(1), complete(match.captured(1)));
        else if (!line.isEmpty() && !line.startsWith(QLatin1Char('#')))
            line = complete(line);
        result += line + QLatin1Char('\n');
    }
    return result.toUtf8();
}

} // namespace

EncryptedPlaylist::EncryptedPlaylist(
    const QUrl &playlist, const QByteArray &privateKey, const QByteArray &token)
    : m_url(playlist)
    , m_key(decrypted(token, privateKey))
    , m_download(new FileDownloader(playlist, this))
{
    connect(m_download, &FileDownloader::finished, this, &EncryptedPlaylist::onDownloaded);
    connect(m_download, &FileDownloader::error, this,
        [this](int, const QString &text) { emit failed(emPlayError::OpenError, text); });
    m_download->startDownload();
}

void EncryptedPlaylist::onDownloaded()
{
    const QByteArray playlist = m_download->downloadedData();
    m_download->clearDownloadedData();
    // Also catches the empty result of a failed decryption.
    if (m_key.size() != KeySize) {
        emit failed(emPlayError::KeyError, QStringLiteral("no valid key"));
        return;
    }

    emit ready(QStringLiteral("lavf://data:application/vnd.apple.mpegurl;base64,")
        + QString::fromLatin1(withKey(playlist, m_key, m_url).toBase64()));
}
