#pragma once

#include <QUrl>

// The file of a web game. It says where the game's page was left.
struct GameFile
{
    static GameFile read(const QByteArray &bytes); // older files hold the address alone
    QByteArray toBytes() const;

    QString name;
    QString image; // address of its cover
    QUrl page; // empty: the file names no web page
};
