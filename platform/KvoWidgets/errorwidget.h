#pragma once

#include <QWidget>

class QLabel;

// Stands in place of content that can't be shown, says why, and offers to load it again.
class ErrorWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit ErrorWidget(QWidget *parent = nullptr);

    void setErrorHintWithAutoReload(const QString &text); // plain text
    void setTheme(int theme); // 0 dark, 1 light

signals:
    void signalReloadClicked();

private:
    QLabel *m_hint;
};
