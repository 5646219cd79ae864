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
    bool needsAuthority(const QWidget *button) const;

    SharingWidgetMgr *const m_manager;
};
