// Edu files: each names a web page and the size of its window.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/edupageconfig.h"
#include "common/pagespinner.h"
#include "common/textid.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"

#include <KvoWidgets/errorwidget.h>
#include <KvoWidgets/kvowebview.h>

// Shows the web page that an edu file names. The manager passes the text of the file to the
// window, which reads page address and window size from it and fills itself with a web view, or
// with an error if no page is named.
void CoursewarePreviewMgr::openEduFile(FileKey fileKey, QString textFileUrl)
{
    auto *window = createPreviewWidget(fileKey);
    window->setPrintButtonVisible(false);
    window->setContentWidget(window->createEduFrom(textFileUrl)); // the file itself, no address
    showPreviewCentered(window);
}

QWidget *CoursewarePreviewWidget::createEduFrom(QString content)
{
    m_fileTypeName = QStringLiteral("edu");
    EduPageConfig config;
    const bool namesPage = config.validateJson(content);
    // Both sizes are applied before the result is looked at, so the error is shown in a window
    // sized by the config too.
    setMinimumSize(config.smallestWindowSize());
    resizeWithinScreen(config.size());
    if (!namesPage) {
        auto *error = new ErrorWidget(this);
        error->setTheme(1);
        error->setErrorHint(trId("ID_coursewarepreview_NoPage"));
        return error;
    }

    auto *view = new KvoWebView(this);
    view->load(config.url(), QString());
    spinUntilLoaded(view);
    return view;
}
