// Printing: documents as they are, all else as the PDF file that the cloud makes of it.

#include "coursewarepreviewwidget.h"

#include "common/statepoll.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewarefiledetail/filedetail.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvotrack.h>
#include <KvoBase/responsepod.h>
#include <KvoCommon/kvoprintwidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvoconvertepptwidget.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QDebug>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QPushButton>

namespace {

// onPrint() turns away forms with more pages than this: 100 still print, 101 don't. A form that
// keeps the default totalPage() reports 0 and passes.
constexpr int MostPages = 100;
constexpr int PollMs = 1000;

} // namespace

void CoursewarePreviewWidget::showHint(const char *text, const char *button, const QString &more)
{
    // An empty more leaves a space at the end of the text, which trimmed() takes off. The box is
    // opened without waiting for the answer, so the caller goes on at once.
    auto *box = ThemeMessageBox<1>::create(this, trId("ID_MessageBox_Hint"),
        (trId(text) + QLatin1Char(' ') + more).trimmed(), QMessageBox::Ok, QMessageBox::Ok);
    box->button(QMessageBox::Ok)->setText(trId(button));
    box->open();
}

void CoursewarePreviewWidget::onPrint()
{
    if (m_convertEpptWidget)
        showHint("ID_File_Conversion_In_Progress");
    else if (!m_form.isLoaded())
        showHint("ID_File_Loading");
    else if (m_form.totalPage() > MostPages)
        showHint("ID_Print_File_Overrun");
    else if (takesFileAsItIs())
        print();
}

void CoursewarePreviewWidget::print()
{
    qInfo() << "onPrint----------------->";
    trackCloudFileOperation(QStringLiteral("打印"), m_fileTypeName, false);

    // The dialog owns the print widget and deletes itself on closing, so both go together.
    // Whatever runs later has to test m_printWidget before using it.
    auto *dialog = new KvoCustomNormalDialog(2, this);
    m_printWidget = new KvoPrintWidget(dialog);
    m_printWidget->setDocumentName(QFileInfo(KvoUtils::toPathEscaped(m_fileName)).completeBaseName());
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setTitleText(trId("ID_MessageBox_Hint"));
    dialog->setCenterWidget(m_printWidget, true);
    dialog->setSendCloseStatus(true);

    QElapsedTimer clock;
    clock.start();
    // Success, cancelling, closing and errors all end here. The polling stops, m_printWidget is
    // cleared so that onPrintableFile() drops answers that are still under way, and the dialog
    // closes. The copied clock keeps its start time; the division gives whole seconds, so 3900 ms
    // are tracked as 3.
    const auto end = [this, dialog, clock](bool isPrinted) {
        closeFilesTransitionStateTimer();
        m_printWidget.clear(); // it still gets answers until it goes
        trackPrint(isPrinted, clock.elapsed() / 1000);
        dialog->reject();
    };
    connect(m_printWidget, &KvoPrintWidget::signalSucessPrint, this, [this, end] {
        if (!m_printWidget)
            return; // the user has closed it in this moment
        // Has to be read before end(), which clears m_printWidget.
        const QString text = m_printWidget->successText(m_fileName);
        end(true);
        SimpleMessagePopup::popupSimpleMessage(text, this);
    });
    connect(m_printWidget, &KvoPrintWidget::signalCancelPrint, this, [end] { end(false); });
    connect(dialog, &KvoCustomNormalDialog::closeBtnClicked, this, [end] { end(false); });
    connect(m_printWidget, &KvoPrintWidget::signalErrorPrint, this, [this, end] {
        if (!m_printWidget)
            return; // the user has closed it in this moment
        // As above, the reason is fetched while m_printWidget is still set; the hint appears once
        // the dialog has been dismissed.
        const QString problem = m_printWidget->problem();
        end(false);
        showHint("ID_PrintDevice_Error", "ID_Ok", problem);
    });

    // A form with an address of its own prints straight from it. Otherwise the cloud is asked for
    // a file, and startPrint() follows later from onPrintableFile(), when the answer says that it
    // is ready.
    const QUrl document = m_form.printUrl();
    if (document.isEmpty())
        requestPrintableFile();
    else
        m_printWidget->startPrint(document);
    m_printWidget->startPrintTimer();
    dialog->open(); // other windows can be used, and print as well
}

void CoursewarePreviewWidget::stopPrintTimer()
{
    if (m_printWidget)
        m_printWidget->stopPrintTimer();
}

// Asks for the file once, and starts polling only if that first answer is not final. Both kinds of
// request carry the same parameters, collected once here, and both hand their answers to
// onPrintableFile().
void CoursewarePreviewWidget::requestPrintableFile()
{
    auto *engine = KvoEngine::CoreEngine::instance();
    const QMap<QString, QVariant> params{
        {QStringLiteral("originId"), m_fileKey.sourceId},
        {QStringLiteral("UID"), engine->userId()},
        {QStringLiteral("timeStamp"), QString::number(engine->timestamp())},
    };
    // goOn is what happens while the file isn't ready: after the first answer it creates the poll,
    // after later ones it tells that poll to go on.
    const auto ask = [this, params](const char *path, QObject *guard, const std::function<void()> &goOn) {
        KvoHttpManager::noSetHeaderCommonPost(
            params, [this, goOn](const auto &response) { onPrintableFile(*response, goOn); },
            QLatin1String(path), QSharedPointer<CommonPostParamPod>::create(0, guard), nullptr);
    };
    ask(CloudApi::PrintableFile, m_printWidget, [this, ask] {
        m_statePoll = new StatePoll(
            PollMs,
            [ask](StatePoll *poll) { ask(CloudApi::PrintableFileState, poll, [poll] { poll->goOn(); }); },
            this);
    });
}

void CoursewarePreviewWidget::onPrintableFile(const ResponsePod &response, const std::function<void()> &goOn)
{
    // Null once the dialog has ended: the answer comes too late, and neither printing nor polling
    // goes on.
    if (!m_printWidget)
        return;

    // Every other value means that the cloud is still at work. A missing printStatus reads as 0
    // and so counts as not ready, unless the answer itself is an error, which is turned into
    // Failed below.
    enum State { Ready = 2, Failed = 3 };
    const QJsonObject data = response.getDataJsonObject();
    int state = data.value(QStringLiteral("printStatus")).toInt();
    if (!response.isOk() || response.pareseErrorNo() != 1) {
        qInfo() << "/cloudspace/api/print/file : error" << response.pareseErrorNo() << response.isOk()
                << withoutQueries(response.text());
        state = Failed;
    }
    if (state != Ready && state != Failed) {
        goOn();
        return;
    }

    // Both final states stop the polling before the print widget is told. After a failure the
    // dialog stays open and shows it.
    closeFilesTransitionStateTimer();
    if (state == Failed) {
        m_printWidget->setPrintFailed();
        return;
    }
    const QString path = data.value(QStringLiteral("path")).toString();
    qInfo() << "path----->" << withoutQueries(path);
    m_printWidget->startPrint(
        KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->fileHost(), path}));
}

void CoursewarePreviewWidget::closeFilesTransitionStateTimer()
{
    qInfo() << "closeFilesTransitionStateTimer" << m_statePoll.data() << this;
    // m_statePoll becomes null when its object is deleted, so end() can call this again after
    // onPrintableFile() has done so; deleting null does nothing.
    delete m_statePoll;
}

// seconds runs from the opening of the dialog to its end. It therefore includes the time the user
// spends in the dialog, not just the conversion.
void CoursewarePreviewWidget::trackPrint(bool isPrinted, qint64 seconds) const
{
    KvoTrack::instance()->track(QStringLiteral("Print"),
        {
            {QStringLiteral("file_id"), m_fileKey.sourceId},
            {QStringLiteral("file_type"), m_fileTypeName},
            {QStringLiteral("print_sucess"), isPrinted},
            {QStringLiteral("print_turn_type"),
                isPrinted ? QStringLiteral("进入打印") : QStringLiteral("打印关闭")},
            {QStringLiteral("print_conversion_duration"), seconds},
        });
}
