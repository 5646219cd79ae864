/*
 * Shows the share window with a picture of the board and passes the board on to a chat. The window
 * opens at once, while the picture is painted from a snapshot on the writing threads and comes
 * later. Before sharing, the user is asked if the file lacks changes that the board shows.
 */
#include "edbeditorpreview.h"

#include "common/thememessagebox.h"
#include "kvosharewidget.h"

#include <async/qtfuture.h>
#include <KvoCommon/sharetochattool.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoWidgets/backgroundcolorbox.h>

#include <QDebug>
#include <QtConcurrent>

#include <memory>

void EdbEditorPreview::shareBtnSlot()
{
    trackUse(QStringLiteral("转发"));
    qInfo() << "CloudFileOperation EDB Share:" << m_fileName << KvoEngine::CoreEngine::instance()->nickname();

    m_shareWidget = new KvoShareWidget(this);
    m_shareWidget->setWindowModality(Qt::ApplicationModal);
    connect(m_shareWidget, &KvoShareWidget::signalClosed, m_shareWidget, &QObject::deleteLater);
    connect(m_shareWidget, &KvoShareWidget::signalShareToZembra, this, &EdbEditorPreview::shareToChat);
    m_shareWidget->show();

    constexpr int Width = 795; // pixels
    // The user may close the window before the images have come, so the guarded pointer is checked
    // before a snapshot is taken.
    m_edbView->onceImagesCame([this, popup = m_shareWidget] {
        if (!popup)
            return;
        const auto board = std::make_shared<const BoardSnapshot>(m_edbView->snapshot());
        // The colour is read from its widget here, on the calling thread, and goes along as a
        // copy. The worker paints a QImage, because a QPixmap belongs to the GUI thread and is
        // made only in the subscriber.
        KvoFuture::observe(
            QtConcurrent::run( // painting has the common threads for itself
                m_writer.get(), [board, color = backgroundColor()] { return board->toImage(color, Width); }))
            .subscribe(
                popup, [popup](const QImage &board) { popup->setPixMap(QPixmap::fromImage(board)); }, [] {});
    });
}

void EdbEditorPreview::shareToChat()
{
    if (!takesFileAsItIs(m_shareWidget))
        return;
    if (m_isNewBoard)
        ShareToChatTool::instance()->shareCloudFile(m_fileKey.userFileId, m_shareWidget,
            m_fileKey.isClassFile, m_fileKey.courseId, false, {}, false, 0);
    else
        emit signalShareFile(m_shareWidget.data());
}

// After "Cancel" somebody else's board still shows changes that never get into its file.
bool EdbEditorPreview::takesFileAsItIs(QWidget *window)
{
    const BoardLeaving::Board board = leavingBoard();
    // Changes not yet uploaded matter only for somebody else's board; for the user's own board
    // they raise no question unless it is also modified.
    if (!board.isModified && !(board.isOthers && board.hasUnuploadedChanges))
        return true;
    const QPointer<EdbEditorPreview> self(this);
    // `self` is read after the answer, since the editor may be destroyed while the question is
    // open. The result is false then, and shareToChat() returns without touching a member.
    return ThemeMessageBox<1>::acceptsLoss(window, trId("ID_EdbEditorPreview_FileWithoutChanges")) && self;
}

QColor EdbEditorPreview::backgroundColor() const
{
    // This constructor of QColor ignores the alpha part, so the picture gets an opaque background.
    return QColor(QRgb(m_backColorBox->getSelectedColor()));
}
