#include "injectedscripts.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/rc4.h>

#include <QCoreApplication>
#include <QDebug>
#include <QFile>

namespace {

constexpr int KeyPadding = 3; // zero bytes behind the text

QString decipher(const QString &path)
{
    const QByteArray key
        = KvoSettings::instance()->getSetting(QStringLiteral("Slides/PlayerKey"), QString()).toByteArray();
    if (key.isEmpty()) {
        qWarning() << "Slides can't be played: there is no key for their player";
        return QString();
    }
    Rc4 cipher;
    cipher.setKey(key + QByteArray(KeyPadding, '\0'));
    return QString::fromUtf8(cipher.cryptFile(path));
}

// Once it is there, it is kept for all views.
template <class Read>
const QString &kept(QString &text, Read read)
{
    if (text.isEmpty())
        text = read();
    return text;
}

} // namespace

QString InjectedScripts::loadPlayerResource(int kind)
{
    static QString first, later;
    return kind == 0 ? kept(first, [] { return decipher(QStringLiteral(":/h5player.crypt")); })
                     : kept(later, [] { return decipher(QStringLiteral(":/h5player_v10.crypt")); });
}

QString InjectedScripts::webChannelScript()
{
    static QString library;
    return kept(library, [] {
        QFile file(QCoreApplication::applicationDirPath() + QStringLiteral("/html/js/qwebchannel.js"));
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    });
}

QString InjectedScripts::binding(bool reportsDocument)
{
    return QStringLiteral(
        "(function(){console.log('start webchannel');"
        "new QWebChannel(qt.webChannelTransport, function(channel){console.log('new webchannel success');"
        "window.myHtmlPpt = channel.objects.myHtmlPpt;window.widget = channel.objects.widget;%1;});})()")
        .arg(reportsDocument ? QStringLiteral("window.myHtmlPpt.loadHtmlFinished();") : QString());
}
