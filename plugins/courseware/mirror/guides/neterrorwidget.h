#pragma once

#include <QWidget>

class QLabel;

// Says that the network doesn't work. Lies over what waits for it.
class NetErrorWidget final : public QWidget
{
    Q_OBJECT

public:
    NetErrorWidget(float ratio, QWidget *parent);

    void setRatio(float ratio); // after the size

private:
    QLabel *m_iconLabel;
    QLabel *m_textLabel;
};
