#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

// Stands in place of content that can't be shown and says why.
class ErrorWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit ErrorWidget(QWidget *parent = nullptr);

    void setErrorHint(const QString &text); // plain text
    void setErrorHintWithAutoReload(const QString &text); // with a button to load the content again
    void setTheme(int theme); // 0 dark, 1 light

signals:
    void signalReloadClicked();

private:
    QLabel *m_hint;
    QPushButton *m_reload;
};
