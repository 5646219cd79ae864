#pragma once

#include <QEvent>
#include <QObject>

#include <functional>

// Tells of the events of one type that pass a test. They go on to the watched object. Install it where
// needed.
class CommonEventFilter final : public QObject
{
    Q_OBJECT

public:
    CommonEventFilter(QObject *parent, QEvent::Type type, std::function<bool(QEvent *)> accepts);

signals:
    void eventTriggred(QObject *watched);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    const QEvent::Type m_type;
    const std::function<bool(QEvent *)> m_accepts;
};
