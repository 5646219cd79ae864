#pragma once

#include <QByteArray>
#include <QtGlobal>

// Members that start while this exists meet over lines of their own. By seat, "150,400:125,20::5000" is the
// delay each way in ms, up to half more at random; after a colon the bytes that pass in a ms, and after
// another one for how many ms the line stands still, every 12 s or half of the time. When a line breaks, all
// is lost that was on its way.
class SlowLines final
{
public:
    explicit SlowLines(const QByteArray &lines)
    {
        qputenv("QUARNEL_RELAY", SLOW_RELAY);
        qputenv("QUARNEL_LINES", lines);
    }
    ~SlowLines()
    {
        qunsetenv("QUARNEL_RELAY");
        qunsetenv("QUARNEL_LINES");
    }
    Q_DISABLE_COPY(SlowLines)
};
