/*
 * Handles the upload of one file to the cloud, as a new file or in place of an existing one. The
 * setFromData() calls fix course, source and school and have to come before the add call, which
 * copies them. Both add calls wrap their request in a function for upload(), which runs it on a
 * disk thread, keeps the returned task id for the cancel button and turns the result into one of
 * two signals.
 */
#include "savetoclouddiskwidget.h"

#include "plaincaption.h"

#include <KvoBase/diskthread.h>

#include <async/qtfuture.h>
#include <QFileInfo>
#include <QGridLayout>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QtConcurrent>
#include <QToolButton>

SaveToCloudDiskWidget::SaveToCloudDiskWidget(QWidget *parent)
    : QWidget(parent)
    , m_label(new QLabel(this))
    , m_progress(new QProgressBar(this))
    , m_cancel(new QToolButton(this))
{
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral(
        "SaveToCloudDiskWidget {background: #2C323E; border: 1px solid #454D5D; border-radius: 8px;}"
        "QLabel {color: #E8EAF0; font-size: 13px;}"
        "QProgressBar {border: none; border-radius: 2px; background: #1E222B;}"
        "QProgressBar::chunk {border-radius: 2px; background: #30BA78;}"
        "QToolButton {border: none; border-radius: 3px; image: url(:/widgets/images/close_dark.svg);}"
        "QToolButton:hover {background: #454D5D;}"));
    setFixedSize(260, 72);
    m_label->setTextFormat(Qt::PlainText); // the file may have its name from anybody
    m_progress->setTextVisible(false);
    m_progress->setFixedHeight(4);
    m_cancel->setFixedSize(20, 20);
    m_cancel->setToolTip(qtTrId("ID_Cancel"));
    connect(m_cancel, &QToolButton::clicked, this,
        [this] { FileUploadManager::instance()->cancelUpload(m_taskId); });
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(16, 10, 12, 14);
    layout->addWidget(m_label, 0, 0);
    layout->addWidget(m_cancel, 0, 1);
    layout->addWidget(m_progress, 1, 0, 1, 2);
    hide();
}

void SaveToCloudDiskWidget::setFromData(bool isClassFile, quint64 courseId)
{
    // Set to 0 for other files, so that the course of an earlier call does not stick.
    m_courseId = isClassFile ? courseId : 0;
}

void SaveToCloudDiskWidget::setFromData(
    int sourceKind, quint64, quint64, bool toOrganisation, quint64 schoolId)
{
    m_sourceKind = sourceKind;
    // The 0 also decides the request later: addUploadAsEditItem() takes the organisation's one
    // only for a school other than 0.
    m_schoolId = toOrganisation ? schoolId : 0;
}

void SaveToCloudDiskWidget::addUploadItem(const QString &path, quint64 folderId,
    const QSharedPointer<CloudUploadPathPrefixPod> &prefix, bool, const QString &name)
{
    const QString fileName = name.isEmpty() ? QFileInfo(path).fileName() : name;
    // The upload can outlast the panel, and progress that arrives after its end is dropped.
    // Multiplying before dividing matters, as sent / total would stay 0 until the end: 50 of 200
    // gives 25. A total of 0 is skipped, since it cannot be divided by.
    const auto onProgress = [panel = QPointer<SaveToCloudDiskWidget>(this)](quint64 sent, quint64 total) {
        if (panel && total > 0)
            panel->m_progress->setValue(int(sent * 100 / total));
    };
    // The function runs on another thread, so it takes copies of the members and does not reach
    // into the panel.
    upload(
        fileName, [=, schoolId = m_schoolId, courseId = m_courseId, origin = m_origin](const Ended &ended) {
            QString taskId;
            FileUploadManager::instance()->requestUploadFile(
                taskId, path, fileName, folderId, schoolId, prefix,
                [ended](const QString &, int networkError, int errorNo, quint64 fileId,
                    const QString &savedName,
                    const QString &) { ended(networkError, errorNo, fileId, savedName); },
                onProgress, courseId, {}, origin);
            return taskId;
        });
}

void SaveToCloudDiskWidget::addUploadAsEditItem(const QString &path, quint64 fileId, quint64 folderId)
{
    // Both requests take the same arguments, so a member pointer lets one call below serve either.
    const auto request = m_schoolId == 0 ? &FileUploadManager::requestEditFileOnline
                                         : &FileUploadManager::requestOrgEditFileOnline;
    const QString fileName = QFileInfo(path).fileName();
    const auto send
        = [=, sourceKind = m_sourceKind, schoolId = m_schoolId, courseId = m_courseId](const Ended &ended) {
              QString taskId;
              (FileUploadManager::instance()->*request)(taskId, fileId, courseId, path, sourceKind, folderId,
                  schoolId,
                  [=](const QString &, int networkError, int errorNo, const QString &) {
                      // This answer brings no file id, so the id of the replaced file is passed
                      // on, with the name from the local path.
                      ended(networkError, errorNo, fileId, fileName);
                  },
                  {}); // he wants it replaced, whatever it holds
              return taskId;
          };
    upload(fileName, send);
}

void SaveToCloudDiskWidget::upload(
    const QString &fileName, const std::function<QString(const Ended &ended)> &send)
{
    m_label->setText(fontMetrics().elidedText(fileName, Qt::ElideMiddle, 200));
    m_progress->setValue(0);
    // Centred in the parent, which must exist: in a parent 1000 wide, the panel's 260 put it at x
    // = 370. It does not follow when the parent is resized later.
    move((parentWidget()->width() - width()) / 2, (parentWidget()->height() - height()) / 2);

    // There is no task to cancel until send() has returned its id; onSent enables the button
    // again.
    m_cancel->setEnabled(false);
    const Ended ended = [panel = QPointer<SaveToCloudDiskWidget>(this)](
                            int networkError, int errorNo, quint64 fileId, const QString &savedName) {
        // Once the panel is deleted, neither of the signals is emitted.
        if (!panel)
            return;
        panel->hide();
        // All three must hold. An errorNo of 1, not 0, counts as success, and a missing file id is
        // a failure even then.
        const bool isSaved = networkError == 0 && errorNo == 1 && fileId != 0;
        // Stays true after one success, even if a later upload fails.
        panel->m_hasSaved |= isSaved;
        if (isSaved)
            emit panel->saveToCloudDiskSucess(fileId, nameWithoutEnding(savedName));
        else
            emit panel->saveToCloudDiskFailed();
    };
    const auto onSent = [this](const QString &taskId) {
        m_taskId = taskId;
        m_cancel->setEnabled(true);
    };
    // Starting the request on a disk thread keeps its file work off the GUI thread. What send()
    // returns is only the task id; the result of the upload comes separately through ended.
    KvoFuture::observe(QtConcurrent::run(anyDiskThread(), [send, ended] {
        return send(ended);
    })).subscribe(this, onSent, [] {});
}
