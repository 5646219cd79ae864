#pragma once

#include <QDeadlineTimer>
#include <QTimer>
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
    // With a button to load the content again, for who may use it.
    void setErrorHintWithReload(const QString &text);
    // The content also asks to be loaded by itself while this shows, less and less often.
    void setErrorHintWithAutoReload(const QString &text);
    void setTheme(int theme); // 0 dark, 1 light

signals:
    void signalReloadClicked(); // or it is time

protected:
    void changeEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void setError(const QString &text, bool canReload);

    QLabel *m_picture;
    QLabel *m_hint;
    QPushButton *m_reload;
    bool m_canReload = false;
    QTimer m_nextTry;
    int m_pauseMs = 0;
    QDeadlineTimer m_sameTrouble;
};
