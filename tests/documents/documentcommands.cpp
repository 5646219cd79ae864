/*
 * Adds commands by which a test looks into and works a document window of the member that gets
 * them. Each command is an object at namespace scope, so it is set up as the program starts, and
 * it pairs a name with a function from JSON arguments to a JSON answer. The functions look the
 * window up anew from their arguments and keep nothing about it. Names and argument keys must
 * agree with the callers, such as Reader in tst_documents.cpp.
 */
#include <support/member/membercommand.h>

#include <common/statusbytes.h>
#include <pdf/pdfformbase/pdfformbase.h>
#include <pdf/pdfstatustail.h>
#include <sharingwidget/sharingwidget.h>

#include <ExtensionHost/extension.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/balloontipinroom.h>
#include <mole/windowhead.h>

#include <QApplication>
#include <QJsonArray>
#include <QKeyEvent>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>
#include <QWheelEvent>

namespace {

PdfFormBase *form(const QJsonObject &arguments)
{
    return Member::partOfWindow<PdfFormBase>(arguments);
}

// Where the document is read: its pages, the place that the class shares, and whether its board is empty.
const MemberCommand document("document", [](const QJsonObject &arguments) {
    const QPair<int, int> place = form(arguments)->currentPdfStatus();
    // "place" holds the page, counted from 0, and the position within it; Reader reads them by
    // index.
    return QJsonObject{
        {QStringLiteral("pages"), form(arguments)->pageCount()},
        {QStringLiteral("ready"), form(arguments)->isScrollRangeReady()},
        {QStringLiteral("place"), QJsonArray{place.first, place.second}},
        {QStringLiteral("boardEmpty"), Member::sharedWindow(arguments)->getWhiteBoard()->isBoardEmpty()},
    };
});

const MemberCommand scrollDocument("scrollDocument", [](const QJsonObject &arguments) {
    auto *area = form(arguments)->findChild<QScrollArea *>(QStringLiteral("scrollArea"));
    // A scroll bar cuts a value to its range, so "ready" has to be true before this, or the place
    // reached would be another one.
    area->verticalScrollBar()->setValue(arguments.value(QStringLiteral("value")).toInt());
    return QJsonValue();
});

QWidget *viewport(const QJsonObject &arguments)
{
    return form(arguments)->findChild<QScrollArea *>(QStringLiteral("scrollArea"))->viewport();
}

BalloonTipInRoom *tipOver(const QJsonObject &arguments)
{
    return Member::sharedWindow(arguments)->findChild<BalloonTipInRoom *>();
}

// Both answer the tip that comes over the document then.
const MemberCommand scrollByFinger("scrollByFinger", [](const QJsonObject &arguments) {
    static QTouchDevice *const screen = QTest::createTouchDevice();
    // An old tip would be taken for the answer to this movement. Where no new one comes, the
    // answer is an empty string.
    delete tipOver(arguments);
    const QWidget *page = viewport(arguments);
    QWindow *window = page->window()->windowHandle();
    const QPoint from = page->mapTo(page->window(), page->rect().center());
    const QPoint to = from - QPoint(0, 60);
    // Each temporary sends its event when it is destroyed at the end of its statement, so the
    // finger goes down, 60 pixels upwards and off, in this order.
    QTest::touchEvent(window, screen).press(0, from, window);
    QTest::touchEvent(window, screen).move(0, to, window);
    QTest::touchEvent(window, screen).release(0, to, window);
    return QJsonValue(tipOver(arguments) ? tipOver(arguments)->text() : QString());
});

const MemberCommand turnWheel("turnWheel", [](const QJsonObject &arguments) {
    delete tipOver(arguments);
    QWidget *page = viewport(arguments);
    const QPoint at = page->rect().center();
    // One notch downwards: angles are given in eighths of a degree, and 120 of them are 15
    // degrees.
    QWheelEvent wheel(at, page->mapToGlobal(at), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&wheel); // only such ones go on to the window
    qApp->notify(page, &wheel);
    return QJsonValue(tipOver(arguments) ? tipOver(arguments)->text() : QString());
});

// Of those that the client watches, such as "Right".
const MemberCommand documentKey("documentKey", [](const QJsonObject &arguments) {
    // Meant for plain keys: for a combination key[0] would hold the modifiers too, while the event
    // says that there are none.
    const QKeySequence key(arguments.value(QStringLiteral("key")).toString());
    QKeyEvent event(QEvent::KeyPress, key[0], Qt::NoModifier);
    Member::sharedWindow(arguments)->onWatchedKeysPressed(&event);
    return QJsonValue();
});

// As the client does from beside its extended screen.
const MemberCommand extendedDocument("extendedDocument", [](const QJsonObject &arguments) {
    auto *manager = Extension::instance()->getObject<IPptMgr>();
    emit manager->extendPdfFreeRead(
        Member::sharedWindow(arguments), arguments.value(QStringLiteral("freeRead")).toBool());
    return QJsonValue();
});

// Tells the others that this document is read at "page", whether it has one or not.
const MemberCommand sendPlace("sendPlace", [](const QJsonObject &arguments) {
    SharingWidget *window = Member::sharedWindow(arguments);
    // Takes the window's own status apart, changes the place alone and puts it together again
    // behind the unchanged head, so what the others get differs from a usual message in nothing
    // else.
    const QByteArray status = window->saveStatusToByteArray(MOLE::Palette);
    const int headSize = MOLE::WindowHead(status).size;
    StatusReader reader(status.mid(headSize));
    PdfStatusTail tail;
    tail.read(reader, true);
    tail.place = {arguments.value(QStringLiteral("page")).toInt(), 100};

    MOLE::SharingMsg message;
    message.moleName = window->getMoleName(MOLE::Palette);
    StatusWriter writer;
    tail.write(writer, true);
    message.data = status.left(headSize) + writer.data();
    emit window->sendSharingMsg(message);
    return QJsonValue();
});

} // namespace
