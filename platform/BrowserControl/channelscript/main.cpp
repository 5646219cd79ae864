#include <QDir>
#include <QFile>
#include <QtGlobal>

#include <QWebChannel>

// Writes the page's half of Qt's web channel, which lies inside its library, to the file that is named.
int main(int argc, char *argv[])
{
    const QWebChannel channel; // else the library isn't linked
    QFile script(QDir(QStringLiteral(":/qtwebchannel")).filePath(QStringLiteral("qwebchannel.js")));
    if (argc != 2)
        return 2;
    QFile::remove(QFile::decodeName(argv[1]));
    return script.copy(QFile::decodeName(argv[1])) ? 0 : 1;
}
