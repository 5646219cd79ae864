/*
 * Keeps one shared spreadsheet alike for the members of a class. openExcel() names the window and
 * loads the page, whose reports arrive in onSendStatus() or onLastWords(). The newest text stays
 * in m_status and travels in the tail that writeTail() writes and readTail() reads on the other
 * side, which hands it to the view there. Subclasses decide how an opened window shows, whether
 * the others follow, and what else the tail holds.
 */
#include "excelwindowbase.h"

#include "common/pagespinner.h"
#include "common/scrollpage.h"
#include "common/statusbytes.h"
#include "excelform.h"
#include "excelwebview.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr int SmallestWidth = 456; // reference units
constexpr int ThumbnailDelayMs = 2000;
constexpr QColor Background(0x32, 0x32, 0x38);

} // namespace

ExcelWindowBase::ExcelWindowBase(const FileKey &key, QWidget *parent, ExcelForm *form)
    : PageWindow(Excel, key, parent)
    , m_form(form)
{
    setFocusPolicy(Qt::ClickFocus);
    setPage(webView());
    if (m_widgetMgr->isEClassroomMode())
        shadeFloatingTitle();

    form->setFromClassroom(true);
    form->setUserFileId(key.userFileId);
    connect(webView(), &ExcelWebview::statusChanged, this, &ExcelWindowBase::onSendStatus);
    connect(webView(), &ExcelWebview::lastWords, this, &ExcelWindowBase::onLastWords);
    connect(webView(), &ExcelWebview::ready, this, [this] { loadFileFinished(true, ThumbnailDelayMs); });
}

ExcelWebview *ExcelWindowBase::webView() const
{
    return m_form->webView();
}

void ExcelWindowBase::openExcel(
    const QString &fileId, const QString &fileName, const QString &excelUrl, const QRect &area)
{
    setFileId(fileId);
    setFilename(fileName);
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    m_excelUrl = excelUrl;
    webView()->loadExcel(excelUrl, Background);
    spinUntilReady(webView(), &ExcelWebview::ready);
    showOpened();
}

// --- Following

void ExcelWindowBase::onSendStatus(const QString &status)
{
    // Two members who may both edit must not send each other the same sheet for ever.
    if (status == m_status)
        return;
    if (!isExpansionScreen() && !isHeard() && !lacksAuthority()) {
        onLastWords(status); // his line is gone
        return;
    }
    // Kept even when the others don't follow, so that a status written later still has it.
    m_status = status;
    if (isFollowed())
        sendStatus();
}

void ExcelWindowBase::onLastWords(const QString &status)
{
    if (status == m_status)
        return;
    m_status = status;
    sendLastWords(MOLE::Palette);
}

bool ExcelWindowBase::hasUnkeptWork() const
{
    // Text that is empty or no JSON object gives an empty object here, and so counts as no work.
    const QJsonObject status = QJsonDocument::fromJson(m_status.toUtf8()).object();
    return !status.value(QLatin1String("changes")).toObject().isEmpty();
}

void ExcelWindowBase::writeTail(StatusWriter &status)
{
    // The order is a contract: readTail() and mergeTail() read the address first and the page's
    // text second, and additions of a subclass follow.
    status.text(m_excelUrl).text(m_status);
    writeLast(status);
}

bool ExcelWindowBase::readTail(StatusReader &status, const Received &received)
{
    const QString excelUrl = status.text();
    const QString now = status.text();
    if (!status.ok())
        return false;
    // Only replaced once both texts were read well, so a broken status leaves the window as it
    // was. The old text is still needed below, to tell a restart and to win back unsent work.
    const QString before = std::exchange(m_status, now);
    m_excelUrl = excelUrl;
    readLast(status);

    if (received.isFirst || hasRestarted(before, now)) {
        openExcel(fileId(), filename(), excelUrl, area());
    } else if (now.isEmpty() && !before.isEmpty() && (isAheadOfClass() || !lacksAuthority())) {
        // With "A" here and an empty text from the class, "A" stays and is sent, rather than the
        // sheet being emptied.
        m_status = before; // written while the line was gone: the class has nothing yet
        sendStatus();
    }
    // Has to follow openExcel(), because loadExcel() clears the cached status. On a page that is
    // still loading it waits until that is ready.
    webView()->setStatus(m_status);
    return true;
}

void ExcelWindowBase::mergeTail(StatusReader &status)
{
    const QString excelUrl = status.text();
    const QString theirs = status.text();
    // A text about another file would put foreign changes into this sheet. m_status isn't touched
    // here: it changes when the page reports the merged result.
    if (status.ok() && excelUrl == m_excelUrl)
        webView()->merge(theirs);
}

// --- Pen

void ExcelWindowBase::onPenPageUpButtonClicked()
{
    scrollPage(webView()->page(), 1);
}

void ExcelWindowBase::onPenPageUpButtonDblClicked()
{
    webView()->page()->fakePageUp();
}

void ExcelWindowBase::onPenPageDownButtonClicked()
{
    scrollPage(webView()->page(), -1);
}

void ExcelWindowBase::onPenPageDownButtonDblClicked()
{
    webView()->page()->fakePageDown();
}

QPixmap ExcelWindowBase::captureContent()
{
    return webView()->grab();
}
