#include <KvoBase/rc4.h>

#include <QFile>
#include <QSettings>

// encipher SECRETS OUTPUT INPUT…: the inputs one after the other, enciphered as the client's players of older
// slide decks are. Their key has three zero bytes at its end.
int main(int argc, char *argv[])
{
    if (argc < 4)
        return 2;
    const QSettings secrets(QFile::decodeName(argv[1]), QSettings::IniFormat);
    QByteArray text;
    for (int i = 3; i < argc; ++i) {
        QFile input(QFile::decodeName(argv[i]));
        if (!input.open(QIODevice::ReadOnly))
            return 1;
        text += input.readAll();
    }
    Rc4 cipher;
    cipher.setKey(secrets.value(QStringLiteral("Slides/PlayerKey")).toByteArray() + QByteArray(3, '\0'));
    QFile output(QFile::decodeName(argv[2]));
    return output.open(QIODevice::WriteOnly) && output.write(cipher.crypt(text)) == text.size() ? 0 : 1;
}
