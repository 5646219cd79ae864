/*
 * A shared window for tests that shows a page number on a coloured label under a whiteboard.
 * enterKind() makes it known to the factory, the file types and the openers. A window opened here
 * gets its id, name and area first and then tells the others by sendStatus(). Theirs comes from
 * the factory and is filled by readTail(), which reads the one number that writeTail() wrote.
 */
#include "testsharewidget.h"

#include "common/filetypes.h"
#include "common/statusbytes.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoPainterBase/kvopainter.h>

#include <QKeyEvent>
#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr int PageCount = 5;
constexpr QSize OpeningSize(400, 300); // reference units

void openExtended(const ResolvedFile &file)
{
    if (!file.opener.canOpenExtended(file.id))
        return;
    auto *window = new TestShareWidget(file.key, nullptr);
    const bool isOpen = file.opener.openNewExtendedWindow(window, {OpeningSize}, [&](const QRect &area) {
        window->setFileId(file.id);
        window->setFilename(file.name);
        window->setArea(area);
        window->regWhiteBoard();
    });
    // Handed over only when it has really opened, with its id, name and area set by the callback
    // above.
    if (isOpen)
        window->handToClient();
}

} // namespace

std::function<void()> TestShareWidget::whileOpening;

void TestShareWidget::enterKind()
{
    // Ordinary windows get the manager as their parent. Extended ones are made from a key and have
    // none.
    WindowFactory::add(Type, {"pages", WindowKind::Paged},
        [](const WindowFactory::Received &window) { return new TestShareWidget(FileKey(), window.manager); });
    WindowFactory::addExtended(
        Type, ListData::Spreadsheet, [](const FileKey &key) { return new TestShareWidget(key, nullptr); });
    FileTypes::add(QStringLiteral("pages"), FileTypes::Spreadsheet);
    FileOpeners::addType(QStringLiteral("kvo-pages"), {QStringLiteral("PAGES")},
        [](const ResolvedFile &file, const QString &) {
            if (file.key.isExpansionScreen)
                openExtended(file);
            else if (file.opener.canOpenNew(file.id))
                open(file.manager(), file.id, file.name);
        });
}

TestShareWidget::TestShareWidget(const FileKey &key, QWidget *parent, WidgetType type)
    : SharingWidget(type, key, parent, false)
    , m_label(new QLabel(this))
{
    m_label->setAlignment(Qt::AlignCenter);
    m_label->setAutoFillBackground(true);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_label, 1);
    setWindowMargin(QMargins(0, m_titleBarHeight, 0, 0));
    // m_page starts at -1, so page 0 counts as a change and the label gets its first text.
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
    window->setOriginalSize(OpeningSize);
    // Without an area it takes the manager's next place, 400 by 300 units large.
    window->setArea(area.isNull() ? QRect(manager->getWidgetInitPos(), OpeningSize) : area);
    window->regWhiteBoard();
    manager->showWidgetOnCreate(window);
    window->setAuthority(true);
    // Last, so that the status carries the id, name and area set above.
    window->sendStatus();
    return window;
}

void TestShareWidget::handToClient()
{
    m_widgetMgr->manageExtendedWindow(this);
    emit manager()->extendExcelCreat(this, m_label, filename());
}

void TestShareWidget::showPage(int page)
{
    if (page == m_page)
        return;
    m_page = page;
    m_label->setText(QStringLiteral("page %1").arg(page + 1));
    m_label->setPalette(QPalette(Qt::black, colorOf(page)));
}

QColor TestShareWidget::colorOf(int page)
{
    // Six hues, 60 degrees apart: page 1 has 60, page 5 has 300, and page 6 begins again with 0.
    return QColor::fromHsv(page % 6 * 60, 90, 220);
}

// Tells the others. readTail() calls showPage() instead, so a page that was received isn't sent
// back.
void TestShareWidget::turnTo(int page)
{
    showPage(page);
    sendStatus();
}

void TestShareWidget::writeTail(StatusWriter &status)
{
    status.int32(m_page);
}

bool TestShareWidget::readTail(StatusReader &status, const Received &received)
{
    const int page = status.int32();
    // A status that is too short changes nothing in the window.
    if (!status.ok())
        return false;
    if (received.isFirst && whileOpening) {
        // The test's function may close or delete this window. The pointer is asked before any
        // member is touched, and the status still counts as read.
        const QPointer<TestShareWidget> guard(this);
        whileOpening();
        if (!guard || hasClosed())
            return true;
    }
    showPage(page);
    // Later statuses only turn the page. Registering and showing happen once, and an extended
    // window isn't shown here.
    if (received.isFirst) {
        regWhiteBoard();
        if (!isExpansionScreen())
            m_widgetMgr->showWidgetOnCreate(this);
    }
    return true;
}

bool TestShareWidget::isSupportPageOperation(int &pageCount)
{
    pageCount = PageCount;
    return hasPages;
}

void TestShareWidget::onWatchedKeysPressed(QKeyEvent *event)
{
    requests.append(QKeySequence(event->key()).toString());
    event->accept();
}
