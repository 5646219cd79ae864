#include <support/member/membercommand.h>

#include <common/statusbytes.h>
#include <pdf/pdfformbase/pdfformbase.h>
#include <pdf/pdfstatustail.h>
#include <sharingwidget/sharingwidget.h>

#include <ExtensionHost/extension.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/balloontipinroom.h>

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
    return QJsonObject{
        {QStringLiteral("pages"), form(arguments)->pageCount()},
        {QStringLiteral("ready"), form(arguments)->isScrollRangeReady()},
        {QStringLiteral("place"), QJsonArray{place.first, place.second}},
        {QStringLiteral("boardEmpty"), Member::sharedWindow(arguments)->getWhiteBoard()->isBoardEmpty()},
    };
});

const MemberCommand scrollDocument("scrollDocument", [](const QJsonObject &arguments) {
    auto *area = form(arguments)->findChild<QScrollArea *>(QStringLiteral("scrollArea"));
    area->verticalScrollBar()->setValue(arguments.value(QStringLiteral("value")).toInt());
    return QJsonValue();
});

// Answers the tip that stands over the document then.
const MemberCommand turnWheel("turnWheel", [](const QJsonObject &arguments) {
    QWidget *page = form(arguments)->findChild<QScrollArea *>(QStringLiteral("scrollArea"))->viewport();
    const QPoint at = page->rect().center();
    QWheelEvent wheel(at, page->mapToGlobal(at), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&wheel); // only such ones go on to the window
    qApp->notify(page, &wheel);
    const auto *tip = Member::sharedWindow(arguments)->findChild<BalloonTipInRoom *>();
    return QJsonValue(tip ? tip->text() : QString());
});

// Of those that the client watches, such as "Right".
const MemberCommand documentKey("documentKey", [](const QJsonObject &arguments) {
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
    const QByteArray status = window->saveStatusToByteArray(MOLE::Palette);
    StatusReader reader(status);
    for (int number = 0; number < 8; ++number)
        reader.int32();
    reader.text();
    reader.text();
    reader.uint64();
    const int headSize = status.size() - reader.rest().size();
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
