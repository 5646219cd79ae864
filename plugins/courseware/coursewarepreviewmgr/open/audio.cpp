// Sound.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/webserver.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "video/audioform.h"

// Plays an audio file in a preview window. The manager creates the window, has it build the player
// form from the address, and shows it centred once the content is in place.
void CoursewarePreviewMgr::openAudioFile(FileKey fileKey, QString fileUrl)
{
    auto *window = createPreviewWidget(fileKey);
    window->setContentWidget(window->createAudioForm(fileUrl));
    showPreviewCentered(window);
}

QWidget *CoursewarePreviewWidget::createAudioForm(QString url)
{
    m_fileTypeName = QStringLiteral("音频");
    auto *form = new AudioForm(this);
    m_form.pause = [form] { form->pause(); };
    setDblClickTargetForFullScreen(form->outputWidget());
    // The lower bound grows with the form: a minimum size hint of 320 x 150 gives 320 x 170.
    resizeToContent({490, 316}, QSize(300, 170).expandedTo(form->minimumSizeHint()));
    setPrintButtonVisible(false);

    form->setUserFileId(m_fileKey.userFileId);
    form->setUrl(onWebServer(url));
    // Keys without preview params start with the form's own default position.
    if (m_fileKey.previewParams)
        form->setStartPosition(m_fileKey.previewParams->startPosition);
    return form;
}
