#pragma once

#include <QObject>

#include <memory>
#include <vector>

class QCefWebView;

// What is typed into a page that can't take it yet. Who opens a new file writes at once, and the browser may
// still be starting then.
class EarlyKeys final : public QObject
{
    Q_OBJECT

public:
    template <class View, class Signal>
    static void keepUntil(View *view, Signal takesText)
    {
        auto *keys = new EarlyKeys(view);
        connect(view, takesText, keys, &EarlyKeys::passOn);
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    explicit EarlyKeys(QCefWebView *view);

    void passOn(); // and ends

    QCefWebView *const m_view;
    std::vector<std::unique_ptr<QEvent>> m_keys;
};
