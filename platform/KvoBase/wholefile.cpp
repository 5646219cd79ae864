#include "wholefile.h"

#include <QFile>
#include <QSaveFile>

bool WholeFile::commit(QSaveFile &file)
{
    return file.flush() && file.commit();
}

bool WholeFile::write(const QString &path, const QByteArray &bytes, QString *error)
{
    QSaveFile file(path);
    const bool isWritten
        = file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && commit(file);
    if (!isWritten && error)
        *error = file.errorString();
    return isWritten;
}

QByteArray WholeFile::read(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
