#pragma once

#include <QObject>

class QWidget;
class SharingWidgetMgr;

// Says at a grey button who may press it, when the mouse rests there or has tried.
class DisabledButtonTips final : public QObject
{
    Q_OBJECT

public:
    explicit DisabledButtonTips(SharingWidgetMgr *manager);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    const char *reason(const QWidget *button) const; // the id of its text; null: it is another one

    SharingWidgetMgr *const m_manager;
};
