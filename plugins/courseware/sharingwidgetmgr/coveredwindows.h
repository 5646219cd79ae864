#pragma once

#include <QObject>

class QWidget;
class SharingWidget;

// Spares the painting of windows that lie whole behind others. Qt paints every window under a change, however
// many there are: with its shadow none of them is opaque as a whole, though its frame is.
class CoveredWindows final : public QObject
{
public:
    using QObject::QObject;

    void watch(SharingWidget *window);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    static void maskCovered(const QWidget *classroom);
};
