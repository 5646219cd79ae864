/*
 * Member commands for a shared spreadsheet: reading a cell out of its page, pressing the pen's
 * page button on its window, and switching free reading on or off.
 */
#include <support/member/membercommand.h>
#include <support/member/pagecommands.h>

#include <excel/excelwebview.h>
#include <sharingwidget/sharingwidget.h>

#include <ExtensionHost/extension.h>
#include <KvoUtils/ipptmgr.h>

namespace {

// What the "cell" shows, or the selected one; null while there is no sheet.
const MemberCommand sheet("sheet", [](const QJsonObject &arguments) {
    const auto *view = qobject_cast<ExcelWebview *>(Member::webView(arguments));
    // Null also stands for a page that isn't ready, so a test can ask until it gets a text.
    if (!view || !view->isReady())
        return QJsonValue();
    // Without a "cell" the quotes stay empty, which is false in JavaScript, so the selected cell
    // is read.
    return QJsonValue::fromVariant(Member::valueInPage(Member::webView(arguments),
        QStringLiteral("sheet.elements['%1' || sheet.selected].textContent")
            .arg(arguments.value(QStringLiteral("cell")).toString())));
});

// With "twice" only the double click is sent, with no single one before it.
const MemberCommand penOnSheet("penOnSheet", [](const QJsonObject &arguments) {
    SharingWidget *window = Member::sharedWindow(arguments);
    if (arguments.value(QStringLiteral("twice")).toBool())
        window->onPenPageDownButtonDblClicked();
    else
        window->onPenPageDownButtonClicked();
    return QJsonValue();
});

// As the client does from beside its extended screen.
const MemberCommand readSheetFreely("readSheetFreely", [](const QJsonObject &arguments) {
    emit Extension::instance()->getObject<IPptMgr>()->extendExcelFreeRead(
        Member::sharedWindow(arguments), arguments.value(QStringLiteral("free")).toBool());
    return QJsonValue();
});

} // namespace
