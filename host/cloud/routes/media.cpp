// Access to encrypted videos.

#include "cloud/cloudroute.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QJsonObject>
#include <QUrl>

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <memory>

namespace {

// Hands out the key of an encrypted video so that just the asking client can read it. A request
// names the playlist and brings an RSA public key in PEM form. The route reads the video's key
// from disk, encrypts it with that public key and answers with the result in base64. Nothing is
// kept between requests, and the OpenSSL objects are freed on each way out.
struct OpenSslFree
{
    void operator()(BIO *bio) const { BIO_free(bio); }
    void operator()(EVP_PKEY *key) const { EVP_PKEY_free(key); }
    void operator()(EVP_PKEY_CTX *context) const { EVP_PKEY_CTX_free(context); }
};

QByteArray encrypted(const QByteArray &secret, const QByteArray &publicKey)
{
    const std::unique_ptr<BIO, OpenSslFree> pem(BIO_new_mem_buf(publicKey.constData(), publicKey.size()));
    const std::unique_ptr<EVP_PKEY, OpenSslFree> key(
        PEM_read_bio_PUBKEY(pem.get(), nullptr, nullptr, nullptr));
    const std::unique_ptr<EVP_PKEY_CTX, OpenSslFree> context(
        key ? EVP_PKEY_CTX_new(key.get(), nullptr) : nullptr);
    if (!context || EVP_PKEY_encrypt_init(context.get()) <= 0
        || EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) <= 0)
        return {};

    // This is the upper limit for the output; the call then sets the real size, to which the text
    // is cut. A 2048-bit key gives 256 bytes.
    size_t size = size_t(EVP_PKEY_size(key.get()));
    QByteArray text(int(size), 0);
    const auto *data = reinterpret_cast<const uchar *>(secret.constData());
    if (EVP_PKEY_encrypt(
            context.get(), reinterpret_cast<uchar *>(text.data()), &size, data, size_t(secret.size()))
        <= 0)
        return {};
    return text.left(int(size));
}

// The keys lie outside the folder that the cloud hands out, each under the name of its video.
QByteArray keyOf(const QString &playlistUrl)
{
    // The folder that holds the playlist names the video: "/courseware/film/index.m3u8" gives
    // "film".
    const QString video = QUrl(playlistUrl).path().section(QLatin1Char('/'), -2, -2);
    return WholeFile::read(
        QCoreApplication::applicationDirPath() + QStringLiteral("/../courseware-keys/") + video);
}

const CloudRoute token(CloudApi::FilmAccess, [](const CloudRequest &request) {
    constexpr int BadParameters = 100;
    const QByteArray key = keyOf(request.fields.value(QStringLiteral("fileUrl")));
    const QByteArray token = encrypted(key, request.fields.value(QStringLiteral("publicKey")).toUtf8());
    // The key needs its own test: OAEP encrypts empty input too, so the token alone wouldn't show
    // that there was no key.
    if (key.isEmpty() || token.isEmpty())
        return CloudAnswer::failure(BadParameters);
    return CloudAnswer::success(
        QJsonObject{{QStringLiteral("token"), QString::fromLatin1(token.toBase64())}});
});

} // namespace
