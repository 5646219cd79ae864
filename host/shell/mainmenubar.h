#pragma once

#include <QLabel>
#include <QTimer>
#include <QWidget>

class ElidedLabel;
class QToolButton;

// The bar along the top of the classroom.
class MainMenuBar final : public QWidget
{
    Q_OBJECT

public:
    static constexpr int Height = 48;

    explicit MainMenuBar(QWidget *parent = nullptr);

    void setClass(const QString &name, bool teacher);
    void setCloudDiskAvailable(bool available);
    void setCloudDiskOpen(bool open);
    void setExtendedScreenOpen(bool open);

signals:
    void toolsRequested(const QPoint &globalPos); // below its button
    void cloudDiskToggled(bool open);
    void extendedScreenToggled(bool open);
    void seatsToggled(bool visible); // only by teachers: the shared windows move with the seats, for all
    void studentRequested();
    void filesRequested(); // those outside the class
    void leaveRequested();

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void showElapsed();
    void nameButtons(); // where there is room for it

    ElidedLabel *m_name;
    QLabel *m_elapsed;
    QToolButton *m_tools;
    QToolButton *m_cloudDisk;
    QToolButton *m_extendedScreen;
    QToolButton *m_seats;
    QToolButton *m_student;
    QTimer m_clock;
};
