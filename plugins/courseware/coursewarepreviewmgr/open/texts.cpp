// Code, texts and HTML files, games and links.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "codeEditor/codeeditorform.h"
#include "common/filetypes.h"
#include "common/gamesaver.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/webserver.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"

#include <QFileInfo>
#include <QPointer>

void CoursewarePreviewMgr::openText(const FileKey &fileKey, const QString &url, int codeType)
{
    auto *window = createPreviewWidget(fileKey);
    window->setContentWidget(window->createCodeEditorForm(url, codeType));
    showPreviewCentered(window);
}

void CoursewarePreviewMgr::openTextFile(FileKey fileKey, QString textFileUrl)
{
    openText(fileKey, textFileUrl,
        FileTypes::isHtml(fileKey.fileName) ? CodeEditorForm::Html : CodeEditorForm::Text);
}

void CoursewarePreviewMgr::openEgameFile(FileKey fileKey, QString egameFileUrl)
{
    openText(fileKey, egameFileUrl, CodeEditorForm::Game);
}

void CoursewarePreviewMgr::openEdlinkFile(FileKey fileKey, QString textFileUrl)
{
    openText(fileKey, textFileUrl, CodeEditorForm::Link);
}

QWidget *CoursewarePreviewWidget::createCodeEditorForm(QString url, int codeType)
{
    m_fileTypeName = QStringLiteral("文本文档");
    const auto mode = CodeEditorForm::Mode(codeType);
    FileKey key = m_fileKey;
    if (key.fileName.isEmpty())
        key.fileName = m_fileName;
    auto *form = new CodeEditorForm(mode, key, this);
    m_codeEditorForm = form;
    connect(form, &CodeEditorForm::signalCloseWidget, this, &QWidget::close);
    setDblClickTargetForFullScreen(form->controlBar());
    m_form.questionBeforeCopying
        = [form] { return form->isUnsaved() ? trId("ID_codeeditor_CopyWithoutUnsaved") : QString(); };
    m_form.holdsEntries = [form] { return form->holdsEntries(); };

    if (mode == CodeEditorForm::Html) {
        connect(form, &CodeEditorForm::signalLoadFinished, this, [this] { updateEditButton(true); });
        connect(form, &CodeEditorForm::langChangeNotify, this, [this](const QString &name) {
            setEditButtonVisible(name.compare(QLatin1String("html"), Qt::CaseInsensitive) == 0);
        });
        setEditButtonVisible(true);
        updateEditButton(false);
    }
    if (GameSaver *saver = form->gameSaver()) {
        m_suffix = QStringLiteral("egame");
        setCanShare(m_canShare);
        m_form.isChanged = [saver] { return saver->isChanged(); };
        m_form.save = [saver] { saver->save(); };
        m_form.giveUp = [saver] { saver->giveUp(); };
        m_form.placeFloating = [saver] { saver->placeSaveTip(); };
        connect(saver, &GameSaver::saved, this, &CoursewarePreviewWidget::onSaved);
        connect(saver, &GameSaver::renamed, this, &CoursewarePreviewWidget::setFileName);
    }
    setPrintButtonVisible(false);

    const QString suffix = QFileInfo(m_fileName).suffix();
    form->setFileSuffix(suffix.isEmpty() ? QFileInfo(url).suffix() : suffix);
    form->download(QUrl(onWebServer(url)));
    return form;
}

void CoursewarePreviewWidget::onEdit()
{
    const bool toSource = !m_codeEditorForm->showsSource();
    const QPointer<CoursewarePreviewWidget> self = this;
    const bool isPageLeft = !toSource || !m_codeEditorForm->holdsEntries()
        || ThemeMessageBox<1>::acceptsLoss(this, trId("ID_codeeditor_SourceLosesEntries"));
    if (!isPageLeft || !self)
        return;
    if (toSource)
        m_codeEditorForm->showSource();
    else
        m_codeEditorForm->showPreview();
    updateEditButton(false);
    trackCloudFileOperation(
        toSource ? QStringLiteral("html代码") : QStringLiteral("html预览"), QStringLiteral("html"), false);
}
