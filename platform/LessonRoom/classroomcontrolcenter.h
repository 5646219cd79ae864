#pragma once

#include <QObject>

// Tells the client's dock which windows of the class are on screen.
class ClassroomControlCenter final : public QObject
{
    Q_OBJECT

public:
    static ClassroomControlCenter *instance();

signals:
    // Emitted by the windows themselves.
    void signalDockItemStatusChange(QString dockItemId, bool visible);

private:
    ClassroomControlCenter() = default;
};
