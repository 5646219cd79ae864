#pragma once

#include <QWidget>

class QHBoxLayout;

// The members of the class, side by side. The teacher lets students operate the courseware here.
class SeatStrip final : public QWidget
{
    Q_OBJECT

public:
    static constexpr int Height = 106;

    explicit SeatStrip(QWidget *parent = nullptr);

    void refresh(); // from the class that the user is in

private:
    QHBoxLayout *m_seats;
};
