#pragma once

#include <QSize>
#include <QString>

#include <optional>

// A video in a slide, as the deck's page names it.
struct DeckVideo
{
    static std::optional<DeckVideo> read(const QString &json);

    QString name;
    QString path; // on the web server
    QString thumbnailPath;
    QSize size;
};
