#pragma once

#include <QString>

// Where the cloud keeps an uploaded file: "00" for files of the cloud disk, "06" for exam pictures.
class CloudUploadPathPrefixPod final
{
public:
    enum TokenFlag { ExamToken = 6 };

    // The other values are part of the client's interface; no upload of today reads them.
    explicit CloudUploadPathPrefixPod(QString prefix, TokenFlag = ExamToken, bool = false,
        const QString & = {}, const QString & = {}, const QString & = {})
        : m_prefix(std::move(prefix))
    { }

    const QString &prefix() const { return m_prefix; }

private:
    QString m_prefix;
};
