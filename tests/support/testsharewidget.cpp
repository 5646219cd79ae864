#include "testsharewidget.h"

#include "common/statusbytes.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoPainterBase/kvopainter.h>

#include <QKeyEvent>
#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr int PageCount = 5;

const bool registered = WindowFactory::add(TestShareWidget::Type, [](const WindowFactory::Received &window) {
    return new TestShareWidget(FileKey(), window.manager);
}) && WindowFactory::add(SharingWidget::Video, [](const WindowFactory::Received &window) {
    return new TestShareWidget(FileKey(), window.manager, SharingWidget::Video);
}) && WindowFactory::addExtended(TestShareWidget::Type, ListData::Spreadsheet, [](const FileKey &key) {
    return new TestShareWidget(key, nullptr);
});

} // namespace

TestShareWidget::TestShareWidget(const FileKey &key, QWidget *parent, WidgetType type)
    : SharingWidget(type, key, parent, false)
    , m_label(new QLabel(this))
{
    m_label->setAlignment(Qt::AlignCenter);
    m_label->setAutoFillBackground(true);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_label, 1);
    setWindowMargin(QMargins(0, m_titleBarHeight, 0, 0));
    showPage(0);
    createWhiteBoard(m_label);
    auto *overLabel = new QVBoxLayout(m_label);
    overLabel->setContentsMargins(0, 0, 0, 0);
    overLabel->addWidget(getWhiteBoard());
}

TestShareWidget *TestShareWidget::open(SharingWidgetMgr *manager, const QString &fileId,
    const QString &fileName, const QRect &area, WidgetType type)
{
    auto *window = new TestShareWidget(FileKey(), manager, type);
    manager->setNewWidgetBasicInfo(window);
    window->setFileId(fileId);
    window->setFilename(fileName);
    window->setOriginalSize(QSize(400, 300));
    window->setArea(area.isNull() ? QRect(manager->getWidgetInitPos(), QSize(400, 300)) : area);
    window->regWhiteBoard();
    manager->showWidgetOnCreate(window);
    window->setAuthority(true);
    window->sendSharingInfo(MOLE::Palette, false, false, false);
    return window;
}

void TestShareWidget::showPage(int page)
{
    if (page == m_page)
        return;
    m_page = page;
    m_label->setText(QStringLiteral("page %1").arg(page + 1));
    m_label->setPalette(QPalette(Qt::black, QColor::fromHsv(page * 60 % 360, 90, 220)));
}

void TestShareWidget::turnTo(int page)
{
    showPage(page);
    sendSharingInfo(MOLE::Palette, false, false, false);
}

void TestShareWidget::setMaximum(bool maximum)
{
    setWindowMargin(QMargins(0, m_titleBarHeight, 0, 0));
    SharingWidget::setMaximum(maximum);
}

QByteArray TestShareWidget::saveStatusToByteArray(MOLE::MoleType type)
{
    return SharingWidget::saveStatusToByteArray(type) + StatusWriter().int32(m_page).data();
}

bool TestShareWidget::restoreStatusFromByteArray(QByteArray &data, quint64 sourceUid, MOLE::MoleType type)
{
    const bool isNew = fileId().isEmpty();
    SharingWidget::restoreStatusFromByteArray(data, sourceUid, type);
    if (type != MOLE::Palette)
        return true;

    StatusReader status(data);
    const int page = status.int32();
    if (status.ok())
        showPage(page);
    if (isNew) {
        regWhiteBoard();
        if (!isExpansionScreen())
            m_widgetMgr->showWidgetOnCreate(this);
    }
    return true;
}

bool TestShareWidget::isSupportPageOperation(int &pageCount)
{
    pageCount = PageCount;
    return true;
}

void TestShareWidget::onWatchedKeysPressed(QKeyEvent *event)
{
    requests.append(QKeySequence(event->key()).toString());
    event->accept();
}
