#pragma once

#include <QByteArray>

// The RC4 stream cipher: hides the client's own resources from a casual look, no more.
class Rc4 final
{
public:
    void setKey(const QByteArray &key) { m_key = key; }

    // Enciphers and deciphers alike, the whole file from its start. Empty without a key or a readable file.
    QByteArray cryptFile(const QString &path) const;
    QByteArray crypt(QByteArray data) const;

private:
    QByteArray m_key;
};
