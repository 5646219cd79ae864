/*
 * Opens the page for studying alone from the web server in a window with sharing switched off. Its
 * user may close it whatever authority he has in the class.
 */
#include "studyroomwidget.h"

#include "common/pagespinner.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/webserver.h"
#include "common/windowids.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QToolButton>

namespace {

constexpr int ThumbnailDelay = 1000; // ms; the page has painted itself by then

// Registers the type without a function that would make a window from a received status.
const bool registered = WindowFactory::add(
    SharingWidget::StudyRoom, {"unknow", WindowKind::ShowsItsName | WindowKind::SwitchesClass}, nullptr);

} // namespace

const QString StudyRoomWidget::FileId = WindowIds::StudyRoom;

StudyRoomWidget::StudyRoomWidget(QWidget *parent)
    : EduPageWindow(StudyRoom, FileKey(), parent)
{
    qInfo() << "studyroom: construct studyroom widget";
    m_sharingEnabled = false;
    placeBeforeWindowButtons({createReloadButton(), createSeparator()});
    if (m_controlWidget)
        takeTitleIntoFrame();
}

StudyRoomWidget::~StudyRoomWidget()
{
    qInfo() << "studyroom: destruct studyroom widget";
}

void StudyRoomWidget::open(const QRect &area)
{
    setFileId(FileId);
    setFilename(trId("ID_SelfStudyRoom"));
    setArea(area);
    generateMinSize(OpeningSize.width(), 0);
    m_webView->load(QUrl(onWebServer(QStringLiteral("/client/basic/studyroom/"))), QString());
    spinUntilLoaded(m_webView);
    // Reloads end here too, and so do failed loads, with ok false.
    connect(m_webView->webPage(), &QCefWebPage::loadFinished, this,
        [this](bool ok) { loadFileFinished(ok, ThumbnailDelay); });
    m_widgetMgr->showWidgetOnCreate(this);
}

bool StudyRoomWidget::readTail(StatusReader &status, const Received &)
{
    // Takes the text that writeTail of the base class wrote. A status that can't be read leaves
    // the content unchanged.
    const QString content = status.text();
    if (status.ok())
        m_eduContent = content;
    return status.ok();
}

void StudyRoomWidget::setAuthority(bool)
{
    // The argument is ignored on purpose. Closing and using are separate here: somebody like an
    // auditor keeps the window's authority, but page and reload button are disabled for him, as
    // they are while there is no model.
    SharingWidget::setAuthority(true); // nobody else could close it
    const auto model = Model::getInstance();
    setUsable(model && !model->isAuditorLike(0));
}
