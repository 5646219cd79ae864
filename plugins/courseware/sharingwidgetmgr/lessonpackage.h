#pragma once

#include <QByteArray>
#include <QMap>
#include <QSet>
#include <QString>

// What the client has stored of the windows of an earlier class and brings back now, by file id. Each piece
// waits for the window that it belongs to and is taken once.
class LessonPackage final
{
public:
    void addStatus(const QString &fileId, const QByteArray &status) { m_pkgMoleData.insert(fileId, status); }
    void addExtension(const QString &fileId, const QByteArray &status)
    {
        m_pkgExternalData.insert(fileId, status);
    }
    QByteArray takeStatus(const QString &fileId) { return m_pkgMoleData.take(fileId); } // empty: none waits
    QByteArray takeExtension(const QString &fileId) { return m_pkgExternalData.take(fileId); }

    // Windows that this member has reopened from a package count as opened by him.
    void markOpened(const QString &fileId) { m_pkgOpenedFileIds.insert(fileId); }
    bool takeOpened(const QString &fileId) { return m_pkgOpenedFileIds.remove(fileId); }

    // The status with another opener. Empty when the bytes are no window status.
    static QByteArray updateByteArrayByPrePKg(const QByteArray &status, quint64 openerUid);

private:
    QMap<QString, QByteArray> m_pkgMoleData;
    QMap<QString, QByteArray> m_pkgExternalData;
    QSet<QString> m_pkgOpenedFileIds;
};
