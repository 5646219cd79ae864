/*
 * Plays a casting device for the tests: paint() gives its client a picture of two halves, and
 * cast() asks for admission with a code and waits for the answer.
 */
#pragma once

#include <caster/castclient.h>

#include <QImage>
#include <QPainter>
#include <QSignalSpy>
#include <QTest>

// A device that casts a screen of two colours, one beside the other.
class CastingScreen final
{
public:
    CastingScreen(const QString &name, const QColor &left, const QColor &right = Qt::white, int type = 0)
        : m_name(name)
        , m_type(type)
    {
        // The spies of the tests can only keep arguments of these types once they are registered.
        qRegisterMetaType<CastInput>("CastInput");
        qRegisterMetaType<CastSocket::Kind>("CastSocket::Kind");
        paint(left, right);
    }

    void paint(const QColor &left, const QColor &right = Qt::white)
    {
        // The border is at 640, so 25 and 75 percent lie in the middle of each half.
        QImage picture(1280, 720, QImage::Format_RGB32);
        picture.fill(right);
        QPainter(&picture).fillRect(0, 0, 640, 720, left);
        client.show(picture);
    }

    // False: it was refused.
    bool cast(const QString &code, const QString &address = {})
    {
        // Made before casting, so that no answer is missed. No answer at all also counts as false.
        QSignalSpy accepted(&client, &CastClient::accepted), refused(&client, &CastClient::refused);
        client.cast(address, {code, m_name, m_type});
        return waitUntil([&] { return accepted.count() + refused.count() > 0; }) && refused.isEmpty();
    }

    CastClient client;

private:
    const QString m_name;
    const int m_type;
};
