#pragma once

#include <QByteArrayList>
#include <QSharedPointer>
#include <QUrl>

// What a file of the cloud holds, in a short name: the same at the client and in the cloud.
QByteArray contentVersion(const QByteArray &content);

// What a window's changes of such a file are based on: its version as it was loaded, or saved last. After an
// upload whose answer was lost it is one of several. Empty: not known.
using BaseVersions = QSharedPointer<QByteArrayList>;
BaseVersions baseOf(const QByteArray &content);

// An address may say which version is meant. The cloud gives that one, if it has kept it; CurrentVersion
// keeps what the file holds now. An empty version leaves nothing of that in the address.
constexpr char CurrentVersion[] = "now";
constexpr char VersionItem[] = "contentVersion"; // of its query
QUrl withVersion(QUrl address, const QByteArray &version);
QByteArray versionIn(const QUrl &address);

// "plan (Mia Berg).txt": the name of what a user has made of a file that stays as it is.
QString nameOfOwnVersion(const QString &fileName, const QString &userName);

// Changes that wait on this computer say in the name of their file what they are based on.
QString withBase(const QString &fileName, const BaseVersions &base);
BaseVersions baseIn(const QString &path);
