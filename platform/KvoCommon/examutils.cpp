/*
 * Passes every call on to PictureFiles, so that exam pictures follow its rules for folders and
 * names; adjustExamImage() leaves its suffix unused.
 */
#include "examutils.h"

#include "picturefiles.h"

QString ExamUtils::getExamFilesDir()
{
    return PictureFiles::filesDir();
}

QString ExamUtils::getExamTempFilesDir()
{
    return PictureFiles::tempFilesDir();
}

QString ExamUtils::getFileName(const QString &address)
{
    return PictureFiles::fileName(address);
}

QString ExamUtils::getFileSuffix(const QString &path)
{
    return PictureFiles::fileSuffix(path);
}

QPixmap ExamUtils::adjustExamImage(QImageReader &reader, const QString &)
{
    return PictureFiles::exported(reader);
}
