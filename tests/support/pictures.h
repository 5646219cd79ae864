#pragma once

#include <QGuiApplication>
#include <QPixmap>
#include <QScreen>
#include <QTest>
#include <QWidget>

// For who wants to see what a test has shown: pictures go into the folder that QUARNEL_PICTURES names, if it
// does.
namespace Pictures {

// Where this one belongs; empty: nobody wants it.
inline QString path(const QString &name)
{
    const QString folder = qEnvironmentVariable("QUARNEL_PICTURES");
    return folder.isEmpty() ? QString() : folder + QLatin1Char('/') + name + QLatin1String(".png");
}

inline void save(QWidget *window, const QString &name)
{
    const QString file = path(name);
    if (!file.isEmpty())
        window->grab().save(file);
}

inline void saveScreen(const QString &name)
{
    const QString file = path(name);
    if (file.isEmpty())
        return;
    QTest::qWait(600); // pages paint themselves in their own time
    QGuiApplication::primaryScreen()->grabWindow(0).save(file);
}

} // namespace Pictures
