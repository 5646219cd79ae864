#include <support/member/membercommand.h>
#include <support/member/pagecommands.h>

#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <EdbEditorPreview/edbeditorpreview.h>
#include <sharingwidget/sharingwidget.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>
#include <shell/filelist.h>
#include <shell/fileplaces.h>
#include <shell/fileswindow.h>

#include <BrowserControl/qcefwebview.h>
#include <ExtensionHost/extension.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainterBase/kvopainter.h>

#include <QApplication>
#include <QJsonArray>
#include <QMouseEvent>
#include <QPointer>
#include <QPushButton>
#include <QTest>

namespace {

using namespace BoardToolType;
using KvoPainterBase::KvoPainter;

// What he has open outside the class; null while that isn't there.
template <class Window>
Window *windowOutside()
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (window->isVisible() && qobject_cast<Window *>(window))
            return qobject_cast<Window *>(window);
    }
    return nullptr;
}

template <class Window, class Part>
Part *partOutside()
{
    const Window *window = windowOutside<Window>();
    return window ? window->template findChild<Part *>() : nullptr;
}

// Of the "window", null while it has none; without it the class's own. "outside": in the board editor.
KvoPainter *boardOf(const QJsonObject &arguments)
{
    if (arguments.value("outside").toBool())
        return partOutside<EdbEditorPreview, KvoPainter>();
    if (!arguments.contains("window"))
        return Member::widget({{"widget", "classBoard"}})->findChild<KvoPainter *>();
    const SharingWidget *window = Member::sharedWindow(arguments);
    KvoPainter *board = window->getWhiteBoard(); // exam pictures offer theirs to nobody
    return board ? board : window->findChild<KvoPainter *>();
}

// Each colour and each text.
QJsonArray contentOf(KvoPainter *board)
{
    QJsonArray content;
    if (!board)
        return content;
    for (const auto &[id, item] : board->snapshot().items) {
        if (item.isText() && item.isErased())
            continue;
        content.append(item.text.isEmpty() ? QColor(item.color).name() : item.text);
    }
    return content;
}

// Also on what other windows cover. "place": [x, y], parts of the board.
void drag(const QPointer<KvoPainter> &board, const QJsonObject &arguments, const QPoint &way = {})
{
    const QJsonArray place = arguments.value("place").toArray();
    const QSize size = board ? board->viewport()->size() : QSize();
    const QPoint start(
        int(place.at(0).toDouble() * size.width()), int(place.at(1).toDouble() * size.height()));
    const auto send = [&](QEvent::Type type, const QPoint &point, Qt::MouseButton button) {
        if (!board || !board->isEnabled())
            return; // another one may have closed it
        QMouseEvent event(type, point, board->viewport()->mapToGlobal(point), button,
            type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
        QCoreApplication::sendEvent(board->viewport(), &event);
    };
    send(QEvent::MouseButtonPress, start, Qt::LeftButton);
    send(QEvent::MouseMove, start + way / 2, Qt::NoButton);
    send(QEvent::MouseMove, start + way, Qt::NoButton);
    send(QEvent::MouseButtonRelease, start + way, Qt::LeftButton);
}

// A line in this "colour". Whether the board has it.
const MemberCommand drawLine("drawLine", [](const QJsonObject &arguments) {
    const QPointer<KvoPainter> board = boardOf(arguments);
    const QColor colour(arguments.value("colour").toString());
    const BoardToolPen pen(FreeHand, 4, colour, Solid);
    BoardTools::instance()->setCurrentTool(pen);
    if (board)
        board->setBoardTool(pen); // also over a page to press on, and outside the class
    drag(board, arguments, {60, 20});
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    return contentOf(board).contains(colour.name());
});

// What drawLine has left at this "place".
const MemberCommand rubOut("rubOut", [](const QJsonObject &arguments) {
    BoardTools::instance()->setCurrentTool(BoardToolEraser(WholeStroke));
    drag(boardOf(arguments), arguments, {60, 20});
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    return QJsonValue();
});

// Stays open until the member does something else. Whether the board took it.
const MemberCommand leaveText("leaveText", [](const QJsonObject &arguments) {
    const QPointer<KvoPainter> board = boardOf(arguments);
    const BoardToolText tool(24, Qt::black);
    BoardTools::instance()->setCurrentTool(tool);
    if (board)
        board->setBoardTool(tool);
    drag(board, arguments);
    if (!board || board->keyBlockCount() == 0)
        return false;
    QTest::keyClicks(board, arguments.value("text").toString());
    return true;
});

const MemberCommand boardContent(
    "boardContent", [](const QJsonObject &arguments) { return contentOf(boardOf(arguments)); });

// The "file" of the cloud disk, or without it a new board, outside the class.
const MemberCommand openOutside("openOutside", [](const QJsonObject &arguments) {
    ClassroomWindow &window = Member::client().window();
    auto *manager = Extension::instance()->getObject<ICoursewareMgr>();
    if (!arguments.contains("file")) {
        manager->openEdbEditor(false, 0, 0, FileKey::OwnDisk, 0, 0);
        return QJsonValue();
    }
    const quint64 courseId = Member::client().options().session.courseId;
    const QJsonArray files = window.files();
    for (int i = 0; i < files.size(); ++i) {
        if (files.at(i)["fileName"] == arguments.value("file"))
            FilePlace::all(true).first().open(*manager, {files, i, 0, courseId, &window});
    }
    return QJsonValue(!files.isEmpty()); // else the cloud is still being asked
});

// The "file" under "Homework" in "My files", a copy that "isHandedIn" or the task. False: there is none yet.
const MemberCommand openHandedIn("openHandedIn", [](const QJsonObject &arguments) {
    emit Member::client().window().filesRequested();
    const auto *files = windowOutside<FilesWindow>();
    auto *places = files->findChild<QListWidget *>(QStringLiteral("places"));
    const QVector<FilePlace> all = FilePlace::all(true);
    for (int i = 0; i < all.size(); ++i) {
        if (all.at(i).id == QLatin1String(FilePlace::Homework))
            places->setCurrentRow(i);
    }
    auto *list = files->findChild<FileList *>();
    const QString start = arguments.value("file").toString() + QLatin1Char('\n');
    for (QListWidgetItem *item : list->findItems(start, Qt::MatchStartsWith)) {
        if (item->text().contains(qtTrId("ID_Desktop_IsHandedIn")) != arguments.value("isHandedIn").toBool())
            continue;
        emit list->itemActivated(item);
        return true;
    }
    return false;
});

// Names in the open list of "My files".
const MemberCommand listedOutside("listedOutside", [](const QJsonObject &) {
    QJsonArray names;
    const auto *files = windowOutside<FilesWindow>();
    for (int row = 0; files && row < files->findChild<FileList *>()->count(); ++row)
        names.append(files->findChild<FileList *>()->item(row)->text().section('\n', 0, 0));
    return names;
});

// The board that he looks at. False: it can't be written on yet.
const MemberCommand editOutside("editOutside", [](const QJsonObject &) {
    const auto *editor = windowOutside<EdbEditorPreview>();
    if (!editor)
        return false;
    auto *edit = editor->findChild<QPushButton *>(QStringLiteral("m_EditSaveBtn"));
    const bool isEditing = editor->findChild<QPushButton *>(QStringLiteral("m_EditCancelBtn"))->isVisible();
    if (!isEditing && edit->isEnabled())
        edit->click();
    return isEditing;
});

// As by its button: asks whether to save, in a modal box.
const MemberCommand closeOutside("closeOutside", [](const QJsonObject &) {
    if (auto *editor = windowOutside<EdbEditorPreview>())
        editor->close();
    else if (auto *preview = windowOutside<CoursewarePreviewWidget>())
        QMetaObject::invokeMethod(preview, "on_btn_close_clicked");
    return QJsonValue();
});

const MemberCommand isOpenOutside("isOpenOutside", [](const QJsonObject &) {
    return windowOutside<EdbEditorPreview>() || windowOutside<CoursewarePreviewWidget>();
});

const MemberCommand scriptOutside("scriptOutside", [](const QJsonObject &arguments) {
    auto *page = partOutside<CoursewarePreviewWidget, QCefWebView>();
    return page ? QJsonValue::fromVariant(Member::valueInPage(page, arguments.value("script").toString()))
                : QJsonValue();
});

} // namespace
