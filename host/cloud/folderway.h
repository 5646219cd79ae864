#pragma once

#include <QJsonArray>

// The steps that lead to a folder, from its disk on, as CloudApi::Breadcrumb answers them. disks: as
// CloudApi::Folders does. A disk itself is the folder 0 of its school. Empty: there is no such folder.
QJsonArray wayToFolder(const QJsonArray &disks, quint64 folderId, quint64 schoolId = 0);
