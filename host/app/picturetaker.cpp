/*
 * A timer drives everything here: each tick first waits for enough members and a list of files,
 * then opens the files once, and from then on compares the screen with that of the tick before.
 * When enough ticks in a row looked alike, the screen is saved and the program ends with 0. If
 * that takes too long, whatever the screen shows is saved all the same, and the exit code is 1.
 */
#include "picturetaker.h"

#include <shell/classroomwindow.h>

#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QGuiApplication>
#include <QJsonObject>
#include <QPixmap>
#include <QScreen>

namespace {

constexpr int Interval = 500; // ms
// 60 ticks of 500 ms are 30 seconds; the tick after them is the late one.
constexpr int MostTicks = 60;
constexpr int RestingTicks = 9; // so long that a note has gone

// Nearly: the clocks of the windows go on, and icons get their picture later.
bool isAlike(const QImage &one, const QImage &other)
{
    constexpr int Difference = 24; // of 255 greys
    constexpr int MostPixels = 4;
    // Also the case at the first look, when the earlier picture is still null: the count of
    // resting ticks then starts at 0.
    if (one.size() != other.size())
        return false;
    int different = 0;
    for (int y = 0; y < one.height(); ++y) {
        for (int x = 0; x < one.width(); ++x) {
            // Adds 1 for a pixel whose grey differs by more than 24: 100 against 124 still counts
            // as alike, 100 against 125 doesn't.
            different += qAbs(one.constScanLine(y)[x] - other.constScanLine(y)[x]) > Difference;
        }
    }
    return different <= MostPixels;
}

} // namespace

PictureTaker::PictureTaker(ClassroomWindow &window, const QString &path, int members)
    : m_window(window)
    , m_path(path)
    , m_members(members)
{
    startTimer(Interval);
}

void PictureTaker::timerEvent(QTimerEvent *)
{
    const bool isLate = ++m_ticks > MostTicks;
    if (!m_isOpened && !isLate) {
        if (int(Model::getInstance()->getOnlinePersons().size()) >= m_members && !m_window.files().isEmpty())
            openFiles();
        return;
    }

    const QPixmap screen = QGuiApplication::primaryScreen()->grabWindow(0);
    if (!isAtRest(screen) && !isLate)
        return;
    const bool isSaved = screen.save(m_path);
    if (!isSaved)
        qCritical("The picture %s cannot be written", qPrintable(m_path));
    QCoreApplication::exit(isSaved && !isLate ? 0 : 1);
}

void PictureTaker::openFiles()
{
    // Set even if no file matches below, so that the next tick goes on to watch the screen.
    m_isOpened = true;
    const QJsonArray &files = m_window.files();
    for (const char *suffix : {".png", ".pdf"}) {
        const auto file = std::find_if(files.begin(), files.end(), [suffix](const QJsonValue &file) {
            return file[QStringLiteral("fileName")].toString().endsWith(QLatin1String(suffix));
        });
        if (file != files.end())
            m_window.courseware().open({*file}, 0, CoursewareHost::InClass);
    }
}

bool PictureTaker::isAtRest(const QPixmap &screen)
{
    const QImage coarse = screen.scaled(96, 60, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                              .toImage()
                              .convertToFormat(QImage::Format_Grayscale8);
    // Compared with the last tick, not with a fixed picture: one change starts the count again,
    // and 9 alike in a row take 4.5 seconds.
    m_restingTicks = isAlike(coarse, m_coarseScreen) ? m_restingTicks + 1 : 0;
    m_coarseScreen = coarse;
    return m_restingTicks >= RestingTicks;
}
