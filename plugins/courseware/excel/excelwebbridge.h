#pragma once

#include <KvoWidgets/kvowebbridge.h>

class ExcelWebview;

// What the page of a spreadsheet knows as "nativeBridge". Its slots are the page's to call.
class ExcelWebBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    explicit ExcelWebBridge(ExcelWebview *view);

public slots:
    void loadHtmlFinished();
    void onSendStatus(const QString &status);

signals:
    void signalSetHtmlStatus(const QString &status); // for the page to apply

private:
    ExcelWebview *const m_view;
};
