// Pictures of an exam, for the teacher to write on.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/textid.h"
#include "ExamImageEditor/examimageeditorwidget.h"

#include <KvoBase/opaquecommonpod.h>

#include <QDebug>
#include <QJsonDocument>
#include <QScreen>

// Opens an editor for exam pictures described by a JSON object. The editor is set up, sized to the
// screen and filled, then its committed changes are passed on through the manager's own signal.
// Text that is no JSON object is only logged.
void CoursewarePreviewMgr::openExamImageEditor(QString json, bool, QWidget *)
{
    if (!QJsonDocument::fromJson(json.toUtf8()).isObject()) {
        qInfo() << "parse json error!";
        return;
    }
    // One editor at a time: while it is there, a further call changes nothing and its pictures are
    // not loaded.
    if (m_examImagesPreview)
        return;

    constexpr QSize OpeningSize(960, 680);
    m_examImagesPreview = new ExamImageEditorWidget(false, nullptr, {});
    m_examImagesPreview->setAttribute(Qt::WA_DeleteOnClose);
    m_examImagesPreview->applyFileInfoAndShow(QStringLiteral("ExamImage-preview"),
        trId("ID_buttonaddimage_Image"), QRect(QPoint(), OpeningSize), true);
    // No classroom gives it a place: its room is the screen.
    const QRect screen = m_examImagesPreview->screen()->availableGeometry();
    m_examImagesPreview->setValidArea(screen);
    m_examImagesPreview->setMaximum(false);
    // With 1280 x 640 available, the window becomes 960 x 640.
    m_examImagesPreview->resize(OpeningSize.boundedTo(screen.size()));
    m_examImagesPreview->reloadImages(json, true, false);
    connect(m_examImagesPreview, &ExamImageEditorWidget::signalCommitExamEditImgsInfo, this,
        [this](const QJsonObject &report) { emit signalCommitExamEditImgs(report); });
    // Its own close signal has to end in QWidget::close, since that is what makes WA_DeleteOnClose
    // destroy it.
    connect(m_examImagesPreview, &SharingWidget::widgetClose, m_examImagesPreview, &QWidget::close);
    closeWithParent(m_examImagesPreview);
    showPreviewCentered(m_examImagesPreview);
    m_examImagesPreview->raise();
}
