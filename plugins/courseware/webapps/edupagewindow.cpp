/*
 * Builds a window around one web view and makes the tool buttons that act on its page. A button
 * made from a web action is kept in a list, and whether it can be pressed follows from two things
 * together: the usable flag of the window and the state of the action itself. A subclass creates
 * its buttons, puts them into the bar and calls setUsable when the rights of the member change.
 */
#include "edupagewindow.h"

#include "common/statusbytes.h"
#include "pagefailures.h"
#include "sharingwidget/sharingwidgettool.h"

#include <QAction>
#include <QFrame>
#include <QHBoxLayout>
#include <QToolButton>

namespace {

constexpr QSize ButtonSize(24, 24);
constexpr QSize SeparatorSize(1, 12);

} // namespace

EduPageWindow::EduPageWindow(WidgetType type, FileKey key, QWidget *parent)
    : PageWindow(type, key, parent)
    , m_webView(new KvoWebView(this))
{
    setFocusPolicy(Qt::ClickFocus);
    // From here on the base class passes the focus to the web view, follows its load results and
    // sets its zoom.
    setPage(m_webView);
    m_webView->setObjectName(QStringLiteral("m_webView"));
    m_webView->setAcceptDrops(true);

    QCefWebPage *page = m_webView->webPage();
    page->setOpenLinkPolicy(QCefWebPage::OpenInSameView);
    page->setErrorPageEnabled(true);
    page->setUrlVisibleInErrorPage(true);
    page->setJavaScriptOutputEnabled(true);
    reportPageFailures(m_webView, this);

    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_webView);
}

void EduPageWindow::writeTail(StatusWriter &status)
{
    status.text(m_eduContent);
}

// --- Buttons

QToolButton *EduPageWindow::createButton(const QString &name, const Look &look)
{
    // Gives only the braces of a style rule, so a selector has to stand in front: "reload" becomes
    // the block with the picture reload.svg. The style sheet below therefore ends its fixed part
    // with a bare "QToolButton".
    const auto picture = [](const char *name) {
        return QStringLiteral("{image:url(:/WebShareWidget/images/WebShareWidget/%1.svg);}")
            .arg(QLatin1String(name));
    };
    auto *button = new QToolButton(this);
    button->setObjectName(name);
    button->setFocusPolicy(Qt::ClickFocus);
    button->setFixedSize(ButtonSize);
    button->setStyleSheet(
        QStringLiteral(
            "QToolButton{border: none; background: transparent;}QToolButton::menu-indicator {image:none;}"
            "QToolButton")
        + picture(look.normal) + QStringLiteral("QToolButton:hover") + picture(look.hover)
        + QStringLiteral("QToolButton:disabled") + picture(look.disabled));
    return button;
}

QToolButton *EduPageWindow::createActionButton(const QString &name, int webAction, const Look &look)
{
    QToolButton *button = createButton(name, look);
    // The action is attached but not made the default action, so the button keeps its own
    // pictures. adjustNavigateBtnState finds it again as the first action of the button.
    QAction *action = m_webView->webPage()->action(webAction);
    button->addAction(action);
    connect(button, &QToolButton::clicked, action, &QAction::trigger);
    connect(action, &QAction::changed, this, &EduPageWindow::adjustNavigateBtnState);
    m_actionButtons.append(button);
    // The changed signal tells only of later changes, so the state at the start is taken over
    // here.
    adjustNavigateBtnState();
    return button;
}

QToolButton *EduPageWindow::createReloadButton()
{
    return createActionButton(
        QStringLiteral("m_reloadBtn"), QCefWebPage::Reload, {"reload", "reload_hover", "reload_disable"});
}

QWidget *EduPageWindow::createSeparator()
{
    auto *line = new QFrame(this);
    line->setFixedSize(SeparatorSize);
    line->setStyleSheet(QStringLiteral("border:none; background: #26FFFFFF;"));
    return line;
}

void EduPageWindow::placeBeforeWindowButtons(const QVector<QWidget *> &controls)
{
    QWidget *bar = m_widgetTool ? m_widgetTool : m_titleBar;
    auto *layout = qobject_cast<QHBoxLayout *>(bar->layout());
    // In the tool of the frame the controls go to the front, in the title bar directly before the
    // minimize button. Counting the place up keeps them in the order of the list.
    int place = m_widgetTool ? 0 : layout->indexOf(m_minimizeButton);
    for (QWidget *control : controls)
        layout->insertWidget(place++, control);
}

void EduPageWindow::setUsable(bool usable)
{
    m_isUsable = usable;
    // Goes through the base class, which keeps a page enabled whose last load failed, even when
    // usable is false.
    setPageEnabled(usable);
    adjustNavigateBtnState();
    if (!usable)
        return;
    // The window's own buttons know who may press them.
    m_titleBar->setEnabled(true);
    if (m_widgetTool)
        m_widgetTool->setEnabled(true);
}

void EduPageWindow::adjustNavigateBtnState()
{
    // Relies on createActionButton, which attaches the action before it puts the button into this
    // list. Buttons from createButton alone aren't in it, so their owner has to enable and disable
    // them.
    for (QToolButton *button : qAsConst(m_actionButtons))
        button->setEnabled(m_isUsable && button->actions().constFirst()->isEnabled());
}
