#pragma once

#include <QWidget>

class QLabel;

// What the window shows while the user is in no class.
class LeftPage final : public QWidget
{
    Q_OBJECT

public:
    explicit LeftPage(QWidget *parent = nullptr);

    void setClassName(const QString &name);

signals:
    void joinRequested();

private:
    QLabel *m_text;
};
