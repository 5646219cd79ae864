#pragma once

#include <QObject>
#include <QSet>

#include <functional>

// Hands the events of some types to a function before the watched object gets them. Installs itself.
class CustomedEventFilter final : public QObject
{
public:
    using Handler = std::function<bool(QObject *watched, QEvent *event)>; // true: the event ends here

    CustomedEventFilter(QObject *watched, Handler handler, QSet<int> types, QObject *parent);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    const Handler m_handler;
    const QSet<int> m_types;
};
