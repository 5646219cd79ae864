#pragma once

#include <QString>
#include <QUrl>

// Pages that somebody looks at before they are saved. Their folder is emptied when it has grown large.
namespace CodePreviews {

// Empty when it can't be written.
QUrl write(const QString &fileName, const QString &text);

qint64 folderSize(const QString &path);
bool deleteFolderContents(const QString &path); // the folder stays. False: something else did too

} // namespace CodePreviews
