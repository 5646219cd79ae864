#pragma once

#include <QImage>
#include <QObject>

class ClassroomWindow;

// Takes a picture of a class at work: once everybody is there it opens a picture and a document, and when the
// screen is at rest it saves what it shows and ends the program.
class PictureTaker final : public QObject
{
public:
    PictureTaker(ClassroomWindow &window, const QString &path, int members);

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    void openFiles();
    bool isAtRest(const QPixmap &screen);

    ClassroomWindow &m_window;
    const QString m_path;
    const int m_members;
    QImage m_coarseScreen; // as it was before
    bool m_isOpened = false;
    int m_ticks = 0;
    int m_restingTicks = 0;
};
