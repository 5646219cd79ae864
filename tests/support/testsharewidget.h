#pragma once

#include "sharingwidget/sharingwidget.h"

class QLabel;

// The simplest shared window: a page number, which follows the other members. It enters itself as every kind
// of window does.
class TestShareWidget final : public SharingWidget
{
    Q_OBJECT

public:
    static constexpr auto Type = Excel;

    TestShareWidget(const FileKey &key, QWidget *parent, WidgetType type = Type);

    // As the client opens a window of his own: the others see it too. An empty area: the first free place.
    static TestShareWidget *open(SharingWidgetMgr *manager, const QString &fileId, const QString &fileName,
        const QRect &area = QRect(), WidgetType type = Type);

    int page() const { return m_page; }
    void turnTo(int page); // by the member at this window

    void setMaximum(bool maximum) override;
    QByteArray saveStatusToByteArray(MOLE::MoleType type) override;
    using SharingWidget::restoreStatusFromByteArray;
    bool restoreStatusFromByteArray(QByteArray &data, quint64 sourceUid, MOLE::MoleType type) override;

    // What the manager asked of the window, in order.
    QStringList requests;
    bool isSupportPageOperation(int &pageCount) override;
    bool isSupportPreview() override { return true; }
    void onShowPreview(bool show) override { requests.append(show ? "preview" : "no preview"); }
    void onTurnToPage(int page) override { turnTo(page); }
    void onPenPageUpButtonClicked() override { requests.append("up"); }
    void onPenPageUpButtonDblClicked() override { requests.append("up twice"); }
    void onPenPageDownButtonClicked() override { requests.append("down"); }
    void onPenPageDownButtonDblClicked() override { requests.append("down twice"); }
    void onWatchedKeysPressed(QKeyEvent *event) override;

private:
    void showPage(int page);

    QLabel *m_label;
    int m_page = -1;
};
