/*
 * Shows the web page that an edu file describes, with a find button and, if the file wants it,
 * navigation. A file opened here and the first status received from another member both end in
 * createEdurl, which parses the content, sets title, area and buttons and then loads the page. The
 * parsed configuration later decides in setAuthority who may use the page. The find button exists
 * only after the content was accepted, so whatever can run earlier has to check for it.
 */
#include "edurlwidget.h"

#include "common/pagespinner.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewarefiledetail/filedetail.h"
#include "openingarea.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QHBoxLayout>
#include <QToolButton>

namespace {

constexpr QSize ClassroomFindSize(36, 36);
constexpr int NavigationSpacing = 10;

// The variable is there for the side effect of its initialiser, which makes the window type known
// when the module is loaded. The window starts with an empty key.
const bool registered = WindowFactory::add(SharingWidget::Edurl, {"KVO", WindowKind::Document},
    [](const WindowFactory::Received &window) { return new EdurlWidget(FileKey(), window.parent()); });

} // namespace

EdurlWidget::EdurlWidget(FileKey key, QWidget *parent)
    : EduPageWindow(Edurl, key, parent)
{
    qInfo() << "Edu: construct edu widget";
    shadeFloatingTitle();
    connect(this, &SharingWidget::dragWidgetRaised, m_webView->webPage(), &QCefWebPage::updateFindPosition);
    connect(m_webView, &KvoWebView::titleChanged, this, &EdurlWidget::onWebTitleChanged);
    connect(m_webView->webPage(), &QCefWebPage::loadFinished, this,
        [](bool ok) { qInfo() << "Edu: page loaded" << ok; });
}

EdurlWidget::~EdurlWidget()
{
    qInfo() << "Edu: destruct edu widget";
}

// --- Opening

void EdurlWidget::createEdurl(
    const QString &fileId, const QString &fileName, const QRect &rect, const QString &content)
{
    setFileId(fileId);
    setFilename(fileName);
    const EduPageVisit visit = EduPageVisit::current(m_openerUid);
    // Content that can't be parsed or has no sizes is refused before a button is made or a page is
    // loaded.
    if (!m_config.validateJson(content, visit) || !m_config.hasSizes()) {
        // The window can be destroyed while the message box is open. The guarded pointer is null
        // then, and nothing more is done with the object.
        const QPointer<EdurlWidget> self(this);
        if (isMyOpen())
            ThemeMessageBox<1>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
                trId("ID_edurlwidget_ParseContentError"));
        if (self)
            emit widgetClose(this);
        return;
    }
    m_eduContent = m_config.text();

    // Only a null title counts as missing. One that is empty but not null is kept, and
    // onWebTitleChanged then shows the title of the page alone.
    m_eduTitle = m_config.title().isNull() ? fileName : m_config.title();
    // The base class is named explicitly because the override in this class only stores the name
    // and wouldn't change the title.
    if (m_config.title().isNull())
        SharingWidget::setFilename(fileName);
    else
        showTitle(m_eduTitle);

    QRect area = rect;
    // QSize counts as valid from 0 upwards, so only a negative side, as in QRect(corner, QSize()),
    // brings in the size from the file. With a size of 600x400 and a corner at x 900 the window
    // then opens at x 680.
    if (!rect.size().isValid()) {
        area = openingArea(rect.topLeft(), m_config.windowSize());
        setOriginalSize(area.size());
    }
    setArea(area);
    setWidgetMinimumSize(m_config.smallestWindowSize());

    // Has to come first, since both kinds of bar take the finished find button.
    createFindButton();
    if (m_config.showsNavigation())
        initNavigationBar();
    else
        initToolButtons();

    // The address is built for the visit of this member, while the shared m_eduContent holds the
    // text of the file.
    const QUrl page = m_config.urlFor(visit);
    qInfo() << "Edu: load" << m_eduTitle << withoutQueries(page.toString());
    m_webView->load(page, QString());
    spinUntilLoaded(m_webView);
    m_widgetMgr->showWidgetOnCreate(this);
    if (isMyOpen())
        qInfo() << "Edu: send open edu mole";
}

bool EdurlWidget::readTail(StatusReader &status, const Received &received)
{
    // Reads the one text that writeTail of the base class wrote. When reading fails, the content
    // so far stays and nothing is opened.
    const QString content = status.text();
    if (!status.ok())
        return false;
    m_eduContent = content; // an open window keeps its page
    if (received.isFirst)
        createEdurl(fileId(), filename(), area(), content);
    return true;
}

// --- Buttons

void EdurlWidget::createFindButton()
{
    m_findBtn = createButton(QStringLiteral("findBtn"), {"find_normal", "find_hover", "find_disabled"});
    if (m_widgetMgr->isEClassroomMode())
        m_findBtn->setFixedSize(ClassroomFindSize);
    connect(m_findBtn, &QToolButton::clicked, m_webView->webPage(), &QCefWebPage::triggerFind);
}

void EdurlWidget::initToolButtons()
{
    placeBeforeWindowButtons({m_findBtn, createReloadButton(), createSeparator()});
}

// At the left end of the bar, in front of the title.
void EdurlWidget::initNavigationBar()
{
    const QVector<QWidget *> controls{createActionButton(QStringLiteral("m_backBtn"), QCefWebPage::Back,
                                          {"back", "back_click", "back_disable"}),
        createActionButton(QStringLiteral("m_forwardBtn"), QCefWebPage::Forward,
            {"forward", "forward_click", "forward_disable"}),
        createSeparator(), m_findBtn, createReloadButton()};

    // Outside the electronic classroom the controls move into the existing title bar. Inserting at
    // 0, 1, 2 and so on pushes what was there to the right.
    if (!m_widgetMgr->isEClassroomMode()) {
        auto *bar = qobject_cast<QHBoxLayout *>(m_titleBar->layout());
        bar->setSpacing(NavigationSpacing);
        for (int i = 0; i < controls.size(); ++i)
            bar->insertWidget(i, controls[i]);
        return;
    }
    // In the electronic classroom a separate bar is built and handed to the frame. The title label
    // moves into it and takes the width that is left.
    auto *bar = new QHBoxLayout;
    bar->setContentsMargins(0, 0, 0, 0);
    bar->setSpacing(NavigationSpacing);
    bar->addSpacing(6); // stays when the window fills the classroom
    for (QWidget *control : controls)
        bar->addWidget(control);
    bar->addWidget(m_titleLabel, 1);
    m_titleLabel->show();
    takeBarIntoFrame(bar);
    m_controlMaximizedMargins = {20, 0, 20, 0};
}

// Below its button, or above the bar in the frame.
QPoint EdurlWidget::findBarPosition(const QSize &bar) const
{
    const QWidget *page = m_webView->renderPage();
    const auto inPage
        = [page](const QWidget *widget) { return page->mapFromGlobal(widget->mapToGlobal(QPoint(0, 0))); };
    // All places are in coordinates of the rendered page. With the button at x 500 and a find bar
    // 300 wide, x is 238 in a usual window and 246 in the frame. With the button at x 100 the
    // result would be negative, so the bar starts at 0.
    const int button = inPage(m_findBtn).x();
    if (m_widgetMgr->isEClassroomMode() && m_controlWidget)
        return {qMax(0, button - bar.width() + 46), inPage(m_controlWidget).y() - bar.height()};
    return {qMax(0, button - bar.width() + 38), 5};
}

// What others have written on theirs isn't known here.
bool EdurlWidget::hasUnkeptWork() const
{
    // Asks only when each member has a page of his own and more than one person is online. Without
    // a model there is nothing to ask about.
    const QPointer<Model> model = Model::getInstance();
    return hasPageForEach() && model && model->getOnlinePersons().size() > 1;
}

// --- Title and authority

void EdurlWidget::setFilename(QString name)
{
    m_filename = name;
}

// The page shows well enough what it is.
void EdurlWidget::showTitle(const QString &title)
{
    setTitleText(title);
    m_floatingTitleLabel->clear();
}

void EdurlWidget::onWebTitleChanged(const QString &title)
{
    // A page called "Algebra" in a file titled "Maths" gives "Algebra [Maths]". The argument is
    // filled into the suffix only, so a "%1" in the title of the page stays as it is.
    showTitle(m_eduTitle.isEmpty() ? title : title + QStringLiteral(" [%1]").arg(m_eduTitle));
}

void EdurlWidget::setAuthority(bool authority)
{
    SharingWidget::setAuthority(authority);
    const auto model = Model::getInstance();
    // A page for authorized members follows the authority. Any other page is open to everybody who
    // isn't like an auditor, and to nobody while there is no model.
    const bool mayUse = m_config.isForAuthorized() ? authority : model && !model->isAuditorLike(0);
    setUsable(mayUse);
    if (!m_findBtn)
        return;
    // Finding needs the authority even where the page itself is open to everybody.
    m_findBtn->setEnabled(mayUse && authority);
    // The page gets a function instead of a fixed point, because the place depends on the width of
    // the find bar and on where the button is at that moment.
    m_webView->webPage()->setAllowFind(authority, [this](const QSize &bar) { return findBarPosition(bar); });
}
