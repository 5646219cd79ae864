#pragma once

#include <QWidget>

class QLayout;

// How to cast from an Apple device with nothing but the device.
class AppleGuidePage final : public QWidget
{
    Q_OBJECT

public:
    explicit AppleGuidePage(QWidget *parent);

private:
    QLayout *pictures(const QString &receiver);
    QWidget *steps(const QString &receiver);
};
