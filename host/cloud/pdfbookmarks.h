#pragma once

#include <QStringList>

// Gives a PDF file of QPdfWriter, which has no bookmarks, one for each page. Plain ASCII titles.
bool addBookmarks(const QString &path, const QStringList &titles);
