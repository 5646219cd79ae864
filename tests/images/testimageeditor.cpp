/*
 * Implements an image editor for tests that loads from plain files and saves to them. Each picture
 * is a record in m_shareArray: "path" leads to the picture, and "board" to its strokes once an
 * upload has written them. Loading and saving are overrides that report through callbacks, so the
 * caller goes on only when these run.
 */
#include "testimageeditor.h"

#include <sharingwidgetmgr/newwindow.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <sharingwidgetmgr/windowfactory.h>

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardsnapshot.h>

bool TestImageEditor::refusesToSave = false;

void TestImageEditor::enterKind()
{
    WindowFactory::add(
        Type, [](const WindowFactory::Received &window) { return new TestImageEditor(window.manager); });
}

TestImageEditor::TestImageEditor(QWidget *parent)
    : ImageEditorFrame(Type, parent)
{ }

void TestImageEditor::open(const QJsonArray &pictures)
{
    // The window is set up only while it has no id; otherwise a call just swaps the list in the
    // window that is there.
    if (fileId().isEmpty()) {
        m_widgetMgr->setNewWidgetBasicInfo(this);
        setOriginalSize({600, 360});
        openWindow(QStringLiteral("editor"), QStringLiteral("Pictures"),
            {m_widgetMgr->getWidgetInitPos(), QSize(600, 360)}, 600);
        setAuthority(true);
    }
    startList(0, true);
    m_shareArray = pictures;
    finishList();
}

void TestImageEditor::downloadFileResource(std::function<void()> then)
{
    Picture picture;
    picture.path = currentRecord().value(QStringLiteral("path")).toString();
    picture.boardPath = currentRecord().value(QStringLiteral("board")).toString();
    showPicture(picture, [this, picture, then](ShowResult result) {
        if (result == Shown)
            then();
        // A damaged board gets a second try with the picture locked, after which then() runs
        // whatever the result. After other failures then() isn't called.
        if (result != DamagedBoard)
            return;
        Picture locked = picture;
        locked.isLocked = true;
        showPicture(locked, [then](ShowResult) { then(); });
    });
}

void TestImageEditor::uploadFileResource(std::function<void(bool isSaved)> finished)
{
    // Board and index are taken now, because the saving runs in a later turn of the event loop,
    // when another picture may be the current one.
    const BoardSnapshot board = imageViewer()->getPainter()->snapshot();
    const int index = m_currentImageIndex;
    QTimer::singleShot(0, this, [=] {
        if (refusesToSave) {
            emit signalError(QStringLiteral("The disk is full"));
            finished(false);
            return;
        }
        QJsonObject record = m_shareArray.at(index).toObject();
        const QString path = record.value(QStringLiteral("path")).toString();
        record.insert(QStringLiteral("board"), path + QStringLiteral(".edb"));
        record.insert(QStringLiteral("export"), path + QStringLiteral(".export.png"));
        const bool isSaved = board.saveBoardFile(path + QStringLiteral(".edb"))
            && board.exportImage(path + QStringLiteral(".export.png"));
        // The record is replaced before finished() runs, so that the callback already finds the
        // new paths.
        m_shareArray.replace(index, record);
        finished(isSaved);
    });
}
