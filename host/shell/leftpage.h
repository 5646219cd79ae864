#pragma once

#include <QWidget>

// What the window shows while the user is in no class.
class LeftPage final : public QWidget
{
    Q_OBJECT

public:
    LeftPage(const QString &className, QWidget *parent);

signals:
    void joinRequested();
    void filesRequested();
};
