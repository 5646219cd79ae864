#pragma once

#include "sharingwidget/sharingwidget.h"

class QLabel;
class SharingWidgetMgr;

// The simplest shared window: a page number, which follows the other members.
class TestShareWidget final : public SharingWidget
{
    Q_OBJECT

public:
    static constexpr auto Type = WidgetType(1000); // no real kind's

    // Once, by programs that receive such windows: the kind enters itself as every other does.
    static void enterKind();

    TestShareWidget(const FileKey &key, QWidget *parent, WidgetType type = Type);

    // As the client opens a window of his own: the others see it too. An empty area: the first free place.
    static TestShareWidget *open(SharingWidgetMgr *manager, const QString &fileId, const QString &fileName,
        const QRect &area = QRect(), WidgetType type = Type);

    void handToClient() override; // on an extended screen, also when the teacher's line is back

    int page() const { return m_page; }
    static QColor colorOf(int page);
    void turnTo(int page); // by the member at this window
    void showPage(int page); // here only

    // Runs when another member's first status opens a window, before it shows.
    static std::function<void()> whileOpening;

    // What the manager asked of the window, in order.
    QStringList requests;
    bool hasPages = true;
    bool isSupportPageOperation(int &pageCount) override;
    bool isSupportPreview() override { return true; }
    void onShowPreview(bool show) override { requests.append(show ? "preview" : "no preview"); }
    void onTurnToPage(int page) override { turnTo(page); }
    void onPenPageUpButtonClicked() override { requests.append("up"); }
    void onPenPageUpButtonDblClicked() override { requests.append("up twice"); }
    void onPenPageDownButtonClicked() override { requests.append("down"); }
    void onPenPageDownButtonDblClicked() override { requests.append("down twice"); }
    void onWatchedKeysPressed(QKeyEvent *event) override;

protected:
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

private:
    QLabel *m_label;
    int m_page = -1;
};
