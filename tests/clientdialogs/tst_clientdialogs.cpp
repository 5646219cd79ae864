/*
 * Drives the client's dialogs for saving, sharing, printing and choosing folders with key presses
 * and clicks, then checks what reached a test cloud, the local disk or the dialog itself.
 * initTestCase() signs in the user and gives the cloud its sample folders, and the tests after it
 * build on both. The printing tests load a document with fetch(), choose a target file with
 * print(), and where the result matters comparePages() renders original and copy page by page.
 * Many checks wait with QTRY macros, because answers and window changes arrive through the event
 * loop.
 */
#include "pdf/documents.h"
#include "support/fulldisk.h"
#include "support/pictures.h"
#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include <cloud/coursewarefolder.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoBase/kvosettings.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/programlock.h>
#include <KvoBase/wholefile.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCommon/cloudfolderselectwidget.h>
#include <KvoCommon/kvodocumentsharewidget.h>
#include <KvoCommon/kvoprintwidget.h>
#include <KvoCommon/printjob.h>
#include <KvoCommon/sharetochattool.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoHomework/saveedbfilewithcheckrepeat.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <KvoWidgets/savefiledialog.h>
#include <shell/diskuploads.h>
#include <shell/shellstyle.h>

#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPdfDocument>
#include <QPushButton>
#include <QRadioButton>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTest>
#include <QTreeWidget>

namespace {

// fetch() asks the cloud for this name, and prints() opens the same name on the disk to compare
// with, so both places must hold the same document.
const QString Document = "Rivers.pdf";
constexpr quint64 User = 9007199254740993; // one more than a floating-point number can tell apart

// Draws a page at one pixel a point, on white paper. A rendered page is transparent where nothing
// is written, and qGray() ignores transparency, so without the paper the empty parts would count
// as black.
QImage pageOf(QPdfDocument &document, int page)
{
    const QImage drawn = document.render(page, document.pageSize(page).toSize());
    QImage paper(drawn.size(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    // The painter is a temporary and ends with this statement, so the paper is no longer being
    // painted on when it is returned.
    QPainter(&paper).drawImage(0, 0, drawn);
    return paper;
}

// Of two pictures, in shades of 256 on average.
double difference(const QImage &one, const QImage &other)
{
    // The area of the first picture is walked, so the second must be at least as large;
    // comparePages() compares the page sizes before. Empty pictures would give 0 / 0, which isn't
    // below any limit and so fails the check.
    const QRect area = one.rect();
    double sum = 0;
    for (int y = 0; y < area.height(); ++y) {
        for (int x = 0; x < area.width(); ++x)
            sum += qAbs(qGray(one.pixel(x, y)) - qGray(other.pixel(x, y)));
    }
    return sum / (area.width() * area.height());
}

// A failed check in here returns from this function but not from the test that called it. Both
// callers therefore have it as their last statement.
void comparePages(const QString &document, const QString &printed)
{
    QPdfDocument original;
    QPdfDocument copy;
    QCOMPARE(original.load(document), QPdfDocument::NoError);
    QCOMPARE(copy.load(printed), QPdfDocument::NoError);
    // Compared before the loop, so that each page number exists in both documents.
    QCOMPARE(copy.pageCount(), original.pageCount());
    for (int page = 0; page < copy.pageCount(); ++page) {
        // Rounded to whole points: a width of 595.28 in one document and 595 in the other counts
        // as equal.
        const QSize size = original.pageSize(page).toSize();
        QCOMPARE(copy.pageSize(page).toSize(), size);
        // The limit leaves room for differences in smoothing and fonts. A pixel that is black in
        // one picture and white in the other adds 255, so about 2 in 100 such pixels reach it:
        // 0.02 * 255 = 5.1.
        QVERIFY(difference(pageOf(original, page), pageOf(copy, page)) < 5);
    }
}

} // namespace

// The panels of the client that let its user choose where a file goes.
class TestClientDialogs : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs initTestCase() first and then the slots in the order they are declared here. A
    // slot whose name ends in _data supplies the rows for the one named like it.
    void initTestCase();
    void jsonKeepsAllDigits();
    void keepsTheKeys();
    void showsAllOfAQuestion();
    void offersFolders_data();
    void offersFolders();
    void returnPressesTheButtonWithTheKeys();
    void secondReturnDoesNotCancelSaving();
    void newFileGoesWhereTheUserSays();
    void newFileReachesTheCloudDisk();
    void newFileWaitsForItsDisk();
    void saysWhenFoldersDontCome();
    void sharesWithChosenChats();
    void sharesDocuments();
    void prints();
    void keepsThePlaceInThePrintedFilesName();
    void secondReturnDoesNotCancelPrinting();
    void printsPagesOfAllSizes();
    void printsTextsAsLargeAsLetters();
    void cannotPrint_data();
    void cannotPrint();
    void fullDiskLeavesNothing();
    void stopsAtAPageWithoutEnd();

private:
    void fetch(KvoPrintWidget *panel);
    void print(KvoPrintWidget *panel, const QString &path);

    // One cloud serves the whole run and keeps the requests of earlier tests. A test that compares
    // their number with a plain 1 or 2 counts on no earlier test having sent that kind; others
    // take the number beforehand.
    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestClientDialogs::initTestCase()
{
    installHostTexts();
    ShellStyle::apply(*qApp);
    // The tests look for the line edit inside the file dialog, which works with Qt's own dialog
    // but not with one of the desktop.
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    // newFileWaitsForItsDisk() signs in others for a while and has to come back to this user.
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
    m_cloud->setHandler(m_folder);
}

// Compares the bytes that were sent rather than parsed values, as a parser that reads numbers as
// floating point could hide the very loss that is looked for.
void TestClientDialogs::jsonKeepsAllDigits()
{
    bool isAnswered = false;
    KvoNetworkUtil::instance()
        .getPostByJsonTask(m_cloud.address() + "/any",
            {{"id", User}, {"largest", ~0ULL}, {"none", qint64(-1)}, {"name", "\"a\"\n"}, {"is", true}})
        ->run(this, [&](const auto &) { isAnswered = true; });
    QTRY_VERIFY(isAnswered);
    // Without a request, value(0) gives an empty one, and the comparisons below fail instead of
    // reading past the end.
    const CloudRequest request = m_cloud->requests("any").value(0);
    QCOMPARE(request.headers.value("content-type"), QByteArray("application/json"));
    // The keys come sorted, not in the order given above. As a floating-point number the id would
    // end in 992, and as a signed one the largest number, 2^64 - 1, would become -1.
    const QByteArray sent
        = R"({"id":9007199254740993,"is":true,"largest":18446744073709551615,"name":"\"a\"\n","none":-1})";
    QCOMPARE(request.body, sent);
}

// Somebody presses on the window that the dialog blocks, then Escape. A busy desktop may miss a request.
void TestClientDialogs::keepsTheKeys()
{
    QWidget blocked, free;
    blocked.show();
    free.show();
    // With this parent and open(), the dialog blocks one window and leaves the other usable, so
    // the keys can be moved away from the dialog.
    KvoCustomNormalDialog dialog(0, &blocked);
    dialog.open();
    QVERIFY(QTest::qWaitForWindowExposed(&dialog));
    // The macro evaluates the whole expression again on each try, so the request to activate is
    // repeated until the desktop follows it.
    QTRY_VERIFY((free.activateWindow(), free.isActiveWindow()));

    // Sends the event by hand, since a desktop need not activate a window that is blocked. The
    // dialog is expected to fetch the keys when its blocked window gets this.
    const auto press = [&blocked] {
        QEvent activated(QEvent::WindowActivate);
        QCoreApplication::sendEvent(&blocked, &activated);
    };
    QTRY_VERIFY((press(), dialog.isActiveWindow()));

    QDialog later(&blocked); // blocks both, and has the keys
    later.open();
    QTRY_VERIFY((later.activateWindow(), later.isActiveWindow()));
    press();
    // What is checked is that nothing happens, so a wrong activation gets time to show itself
    // first.
    QTest::qWait(50);
    QVERIFY(later.isActiveWindow());
    // Once the later dialog has gone, the same press must work again. This shows that it was the
    // later dialog that held the first one back.
    later.close();
    QTRY_VERIFY((press(), dialog.isActiveWindow()));
}

// Also above a field that is wider than a text alone would be.
void TestClientDialogs::showsAllOfAQuestion()
{
    // At nine characters a word, the texts are 36, 81 and 270 characters long, so both short
    // questions and ones that need several lines are measured.
    for (const int words : {4, 9, 30}) {
        const auto content = QSharedPointer<CustomMessageBoxPod>::create();
        content->widget = new QLineEdit;
        content->widget->setMinimumWidth(480);
        KvoMessageBox box(nullptr, KvoMessageBox::Classroom, "Question", QString("somebody ").repeated(words),
            QMessageBox::Ok | QMessageBox::Cancel, QMessageBox::Ok, content);
        box.show();
        QVERIFY(QTest::qWaitForWindowExposed(&box));
        Pictures::saveScreen(QString("question of %1 words").arg(words));
        QCOMPARE(WidgetAudit::faults(&box), QStringList());
    }
}

// The column "folder" is the item to look for in the tree, and "info" is what folderInfo() must
// return once it is chosen. An empty "info" means that the folder must not be offered at all.
void TestClientDialogs::offersFolders_data()
{
    QTest::addColumn<quint64>("school");
    QTest::addColumn<int>("mode");
    QTest::addColumn<QString>("folder");
    QTest::addColumn<QString>("info");

    QTest::newRow("own") << 0ULL << 1 << "Plates and volcanoes"
                         << R"({"folderId":"12","orgDiskId":"0","sid":"0"})";
    QTest::newRow("own disk itself") << 0ULL << 3 << "My cloud disk"
                                     << R"({"folderId":"0","orgDiskId":"0","sid":"0"})";
    QTest::newRow("school") << 1ULL << 3 << "To work with"
                            << R"({"folderId":"21","orgDiskId":"1","sid":"1"})";
    // Differs from the row above in the mode alone: with 3 the school's folder is offered, with 1
    // it is not.
    QTest::newRow("only the own") << 1ULL << 1 << "To work with"
                                  << "";
    QTest::newRow("another school") << 2ULL << 3 << "To work with"
                                    << "";
}

void TestClientDialogs::offersFolders()
{
    QFETCH(quint64, school);
    QFETCH(int, mode);
    QFETCH(QString, folder);
    QFETCH(QString, info);

    KvoCustomNormalDialog dialog(1, nullptr);
    dialog.setTitleText("My cloud disk");
    auto *picker = new CloudFolderSelectWidget(0, &dialog, 0, school, mode);
    dialog.setCenterWidget(picker, true);
    dialog.show();
    auto *tree = picker->findChild<QTreeWidget *>();
    // The tree must be there before it is searched, or the rows that expect no folder would pass
    // without having looked at anything.
    QTRY_VERIFY(tree->isVisible());
    Pictures::save(&dialog, QString("dialog folders %1").arg(mode));
    QCOMPARE(WidgetAudit::faults(&dialog), QStringList());

    const auto found = tree->findItems(folder, Qt::MatchExactly | Qt::MatchRecursive);
    // Both ways round: a folder that is expected must be found, and one that isn't expected must
    // be missing.
    QCOMPARE(found.isEmpty(), info.isEmpty());
    if (found.isEmpty())
        return;
    tree->setCurrentItem(found.first());
    const QSignalSpy ok(picker, &CloudFolderSelectWidget::signalOk);
    // The key goes to the dialog around the picker, so this also checks that the dialog hands
    // Return on to the picker's button, and just once.
    QTest::keyClick(&dialog, Qt::Key_Return);
    QCOMPARE(ok.count(), 1);
    QCOMPARE(picker->folderInfo(), info);
}

// Return must press the button that has the focus, not the one that saves. The second half goes
// through the whole saving dialog by keyboard, without a click.
void TestClientDialogs::returnPressesTheButtonWithTheKeys()
{
    SaveEdbFileWithCheckRepeat board(nullptr, false, 0, false, 1);
    board.show();
    board.findChild<QPushButton *>("cancel")->setFocus();
    const QSignalSpy left(&board, &QDialog::rejected);
    // Had Return saved instead of pressing the focused button, the dialog wouldn't have been
    // rejected.
    QTest::keyClick(board.focusWidget(), Qt::Key_Return);
    QCOMPARE(left.size(), 1);

    SaveFileDialog file(nullptr, 1);
    file.setOriginalFileName("Notes.txt");
    file.show();
    QVERIFY(QTest::qWaitForWindowActive(&file));
    auto *chooseFolder = file.findChild<QPushButton *>("chooseFolder");
    chooseFolder->setFocus();
    QTest::keyClick(chooseFolder, Qt::Key_Return);
    auto *folders = file.findChild<QTreeWidget *>();
    QVERIFY(folders);
    // Nothing here sets this focus: the folder tree has to take it when it opens, or the next keys
    // would go elsewhere.
    QTRY_VERIFY(folders->hasFocus());
    QTest::keyClick(folders, Qt::Key_Down);
    QTest::keyClick(folders, Qt::Key_Return);
    QCOMPARE(chooseFolder->text(), QString("My cloud disk/Earth science"));
    QTest::keyClicks(file.focusWidget(), "My plan"); // a blank would press a button
    // The keys went to whatever had the focus, so this shows that it moved on to the name once a
    // folder was chosen. It also shows that nothing of the proposed "Notes" was left beside the
    // typed text.
    QCOMPARE(file.findChild<QLineEdit *>("fileName")->text(), QString("My plan"));
    QTest::keyClick(file.focusWidget(), Qt::Key_Return);
    QCOMPARE(file.result(), int(QDialog::Accepted));
}

// The cloud is asked first whether it has such a file.
void TestClientDialogs::secondReturnDoesNotCancelSaving()
{
    SaveEdbFileWithCheckRepeat board(nullptr, false, 0, false, 1);
    board.setOriginalFileName("Rivers");
    board.show();
    board.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&board));
    board.findChild<QPushButton *>("save")->setFocus();
    // The keys go to the window and land on the widget that has the focus at that moment. If the
    // focus slipped to the cancel button while the cloud is being asked, the second Return would
    // reject the dialog.
    for (int i = 0; i < 2; ++i)
        QTest::keyClick(board.windowHandle(), Qt::Key_Return);
    QTRY_VERIFY(!board.isVisible());
    QCOMPARE(board.result(), int(QDialog::Accepted));
}

void TestClientDialogs::newFileGoesWhereTheUserSays()
{
    const QTemporaryDir folder;
    // An empty file in the way: the name typed below leads to the same path, so saving has to ask
    // before it replaces this one.
    QFile other(folder.filePath("Notes.txt"));
    QVERIFY(other.open(QIODevice::WriteOnly));
    KvoSettings::instance()->setSaveAsFilesPath(folder.path());
    SaveFileDialog dialog(nullptr, 1);
    dialog.setOriginalFileName("Other.txt");
    dialog.open();
    dialog.findChild<QLineEdit *>("fileName")->setText("Notes.TXT"); // the suffix stands beside it

    dialog.findChild<QPushButton *>("chooseFolder")->click();
    auto *folders = dialog.findChild<QTreeWidget *>();
    QTRY_VERIFY(folders->isVisible());
    // Finds "Plates and volcanoes", which offersFolders_data() lists with the id 12, hence the
    // number expected below.
    folders->setCurrentItem(folders->findItems("Plates", Qt::MatchStartsWith | Qt::MatchRecursive).first());
    Pictures::saveScreen("dialog save in the cloud");
    QTest::keyClick(folders->window(), Qt::Key_Return);
    QCOMPARE(dialog.getCloudDiskSaveFolderId(), 12ULL);
    QTRY_VERIFY(!dialog.findChild<KvoCustomNormalDialog *>());

    // The same button now opens a file dialog instead of the cloud's folders.
    dialog.findChild<QRadioButton *>("toFolder")->click();
    dialog.findChild<QPushButton *>("chooseFolder")->click();
    Pictures::saveScreen("dialog save in a folder");
    auto *files = dialog.findChild<QFileDialog *>();
    files->findChild<QLineEdit *>()->setText(folder.path());
    // accept() is protected in QFileDialog, so it is called by its name.
    QMetaObject::invokeMethod(files, "accept");
    // The typed "Notes.TXT" loses its own suffix and gets the one of the original "Other.txt":
    // "Notes" + ".txt" is the file made above.
    QCOMPARE(dialog.getLocalSavePath(), other.fileName());
    QTRY_VERIFY(!dialog.findChild<QFileDialog *>());

    // Another file isn't replaced unasked.
    for (const QMessageBox::StandardButton answer : {QMessageBox::No, QMessageBox::Yes}) {
        // After "No" the dialog stays open with its choices, so the second round can press Return
        // again and get the same question. After "Yes" it is accepted.
        QTest::keyClick(&dialog, Qt::Key_Return);
        QTRY_VERIFY(dialog.findChild<KvoMessageBox *>());
        Pictures::saveScreen("dialog replace a file");
        dialog.findChild<KvoMessageBox *>()->button(answer)->click();
        // The old question must be gone, or the next round would find it and press its button
        // instead of a new one's.
        QTRY_VERIFY(!dialog.findChild<KvoMessageBox *>());
        QCOMPARE(dialog.result() == QDialog::Accepted, answer == QMessageBox::Yes);
    }
}

// Its window has gone with the only text, also of one that a disk would hide: the cloud names it so that it
// is seen.
void TestClientDialogs::newFileReachesTheCloudDisk()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(".env.txt");
    QVERIFY(WholeFile::write(path, "port = 8280"));
    // Has to exist before the signal is emitted, as it is what takes up the file.
    const DiskUploads uploads;
    const QSignalSpy told(&uploads, &DiskUploads::notice);
    emit KvoEngine::CoreEngine::instance()->signalSaveToCloudDisk(path, 0);
    QTRY_COMPARE(told.size(), 1);
    // The leading dot gets an underscore before it, so ".env.txt" becomes "_.env.txt", and the
    // notice tells the name under which the user will find the file.
    QCOMPARE(told[0][0].toString(), qtTrId("ID_Desktop_SavedToCloudDisk").arg("_.env.txt"));
    QVERIFY(m_cloud->requests(CloudApi::UploadFile).last().body.contains("port = 8280"));
    const QDir waiting(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/to-cloud-disk");
    QTRY_COMPARE(waiting.entryList(QDir::Files), QStringList()); // else it goes there again

    // Nothing is promised that a full disk can't keep.
    m_cloud->setAnswers(CloudApi::UploadFile, {CloudAnswer::notKept()});
    // Made after the file itself was written, so what fails is keeping a copy for later. With the
    // cloud refusing too, the notice must say that the file is saved nowhere, and gives its own
    // name without the underscore.
    const FullDisk disk(10);
    emit KvoEngine::CoreEngine::instance()->signalSaveToCloudDisk(path, 0);
    QTRY_COMPARE(told.size(), 2);
    QCOMPARE(told[1][0].toString(), qtTrId("ID_Desktop_NotSavedAnywhere").arg(".env.txt"));
}

// The next program may have another disk, or user.
void TestClientDialogs::newFileWaitsForItsDisk()
{
    const auto signIn = [](quint64 user, const QString &disk) {
        KvoEngine::CoreEngine::instance()->signIn({user, "Clara Weiss", {}, disk});
    };
    // Each upload is refused as not kept, so the file goes on waiting and the second round below
    // has something to send.
    m_cloud->setAnswers(CloudApi::UploadFile, {CloudAnswer::notKept()});
    const int before = m_cloud->requests(CloudApi::UploadFile).size();
    const auto sent = [&] { return m_cloud->requests(CloudApi::UploadFile).size() - before; };
    signIn(User, "/7b");
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    // The owner is asked after signing in with the disk, as the name of a waiting file begins with
    // it. The text beside it, ending in ".json", holds the name and the origin that the upload
    // must carry.
    const QString waiting = data.filePath("to-cloud-disk/" + OwnFiles::owner() + "-1");
    QVERIFY(data.mkpath("to-cloud-disk") && WholeFile::write(waiting, "plan")
        && WholeFile::write(waiting + ".json", R"({"name": "plan.txt", "madeOf": "7"})"));

    // First the right user with another disk, then another user with the right disk. Neither may
    // send the file, so one match out of two isn't enough.
    for (const auto &[user, disk] : QVector<QPair<quint64, QString>>{{User, {}}, {User + 1, "/7b"}}) {
        signIn(user, disk);
        const DiskUploads uploads;
        // Time for a wrong upload to arrive, before it is checked that there was none.
        QTest::qWait(200);
        QCOMPARE(sent(), 0);
    }
    signIn(User, "/7b");
    QSet<QByteArray> ids;
    for (int program = 1; program <= 2; ++program) { // it may have arrived before the first one ended
        // Tries the lock until nobody else has it. The temporary ends with this statement, before
        // the next DiskUploads is made and needs the file.
        QTRY_VERIFY(ProgramLock(waiting + ".lock").isHeld());
        const DiskUploads uploads;
        QTRY_COMPARE(sent(), program);
        const CloudRequest upload = m_cloud->requests(CloudApi::UploadFile).last();
        QCOMPARE(upload.fields.value("fileName") + ' ' + upload.fields.value("madeOf"), "plan.txt 7");
        // Both rounds must send the same key, so that a cloud that did get the first upload can
        // recognise the second as a repetition. The set therefore ends up with one entry.
        ids += upload.headers.value("idempotency-key");
    }
    QCOMPARE(ids.size(), 1);
    // Back to the user without a disk of their own, as the tests that follow expect.
    signIn(User, {});
}

void TestClientDialogs::saysWhenFoldersDontCome()
{
    m_cloud->setAnswers(CloudApi::Folders, {CloudAnswer::failure(100)});
    CloudFolderSelectWidget picker(0, nullptr, 0, 0, 3);
    picker.show();
    const auto *ok = picker.findChildren<QPushButton *>().first();
    QTRY_VERIFY(!m_cloud->requests(CloudApi::Folders).isEmpty());
    // The request has gone out but its answer takes a while; the button is to be looked at after
    // the failure, not before it.
    QTest::qWait(100);
    Pictures::save(&picker, "dialog no folders");
    QVERIFY(!ok->isEnabled());
    QCOMPARE(picker.folderInfo(), QString("{}"));
}

void TestClientDialogs::sharesWithChosenChats()
{
    QWidget window;
    window.resize(800, 500);
    window.show();
    ShareToChatTool::instance()->shareCloudFile(User, &window, true, 5, false, {}, true, 2);
    auto *dialog = window.findChild<KvoCustomNormalDialog *>();
    QVERIFY(dialog);
    auto *list = dialog->findChild<QTreeWidget *>();
    QTRY_VERIFY(list->isVisible());
    // Plain clicks without a modifier key: the second must add its chat to the first, not replace
    // it. visualItemRect() is in coordinates of the viewport, so the clicks go there too.
    for (int row : {0, 1}) {
        const QRect place = list->visualItemRect(list->topLevelItem(row));
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place.center());
    }
    Pictures::save(dialog, "dialog chats");
    QCOMPARE(WidgetAudit::faults(dialog), QStringList());
    QTest::keyClick(dialog, Qt::Key_Return);
    QTRY_COMPARE(m_cloud->requests(CloudApi::ShareToChats).size(), 1);
    const auto sent = m_cloud->requests(CloudApi::ShareToChats).first().fields;
    QCOMPARE(sent.value("operation"), QString("shareCloudFile"));
    // Sent as text, so that no digit of the large number is lost.
    QCOMPARE(sent.value("fileId"), QString::number(User));
    const QString chats = R"([{"id":"1","type":0},{"id":"1001","type":1}])";
    QCOMPARE(sent.value("chats"), chats);
    QTRY_VERIFY(!window.findChild<KvoCustomNormalDialog *>());
}

void TestClientDialogs::sharesDocuments()
{
    const QJsonObject readers{{"publicType", KvoDocumentShareWidget::Readers}};
    // The first answer is for the question who has access, the second refuses the change made
    // further down.
    m_cloud->setAnswers(CloudApi::OnlineDocAccess, {CloudAnswer::success(readers), CloudAnswer::notFound()});
    KvoDocumentShareWidget panel(5, User, false, nullptr);
    panel.setFromData(true, 9);
    panel.setUrl("https://docs.example/document/5");
    panel.show();
    auto *list = panel.findChild<QTreeWidget *>();
    QTRY_VERIFY(list->isVisible());
    Pictures::save(&panel, "dialog document");
    QCOMPARE(WidgetAudit::faults(&panel), QStringList());

    QTRY_COMPARE(panel.getPublicType(), int(KvoDocumentShareWidget::Readers)); // what holds
    auto *access = panel.findChild<QComboBox *>();
    access->setCurrentIndex(access->findData(KvoDocumentShareWidget::Editors));
    // Qt emits this signal when a user picks an entry, not when code sets the index, so it is
    // emitted by hand.
    emit access->activated(access->currentIndex());
    // One request that asked for the access and one that tried to change it.
    QTRY_COMPARE(m_cloud->requests(CloudApi::OnlineDocAccess).size(), 2);
    QCOMPARE(m_cloud->requests(CloudApi::OnlineDocAccess).last().fields.value("publicType"), QString("2"));
    QTRY_COMPARE(panel.getPublicType(), int(KvoDocumentShareWidget::Readers)); // it was refused

    QSignalSpy closed(&panel, &KvoDocumentShareWidget::signalClosed);
    QTest::keyClick(&panel, Qt::Key_Escape);
    QCOMPARE(closed.count(), 1);
}

// Brings the panel to where it can print. Its last button, which starts printing, shows once the
// document has arrived. The panel must be visible already, since isVisible() is false for children
// of a hidden window.
void TestClientDialogs::fetch(KvoPrintWidget *panel)
{
    panel->startPrint(QUrl(m_cloud.address() + "/courseware/" + Document));
    QTRY_VERIFY(panel->findChildren<QPushButton *>().last()->isVisible());
}

// Presses the print button and answers the file dialog with the path. Needs fetch() before it. The
// click has to return while the dialog is still open, or there would be no modal widget to find.
void TestClientDialogs::print(KvoPrintWidget *panel, const QString &path)
{
    panel->findChildren<QPushButton *>().last()->click();
    auto *files = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
    QVERIFY(files);
    files->findChild<QLineEdit *>()->setText(path);
    QMetaObject::invokeMethod(files, "accept");
}

void TestClientDialogs::prints()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("printed.pdf");
    KvoCustomNormalDialog dialog(2, nullptr);
    auto *panel = new KvoPrintWidget(&dialog);
    dialog.setCenterWidget(panel);
    dialog.show();
    // Shows the panel as it looks before there is a document, for the first picture.
    panel->startPrintTimer();
    Pictures::save(&dialog, "dialog preparing to print");
    fetch(panel);
    Pictures::save(&dialog, "dialog print");
    QCOMPARE(WidgetAudit::faults(&dialog), QStringList());
    QSignalSpy printed(panel, &KvoPrintWidget::signalSucessPrint);
    print(panel, path);
    QVERIFY(printed.wait(Patience));

    comparePages(QCoreApplication::applicationDirPath() + "/../courseware/" + Document, path);
}

// Somebody adds to the proposed name, and looks into another window first.
void TestClientDialogs::keepsThePlaceInThePrintedFilesName()
{
    KvoPrintWidget panel(nullptr);
    panel.show();
    fetch(&panel);
    panel.findChildren<QPushButton *>().last()->click();
    auto *files = QApplication::activeModalWidget();
    QVERIFY(files);
    auto *name = files->findChild<QLineEdit *>();
    QVERIFY(QTest::qWaitForWindowActive(files));
    // Waits until the proposed name is selected as a whole. Moving the cursor earlier would be
    // undone by that selection.
    QTRY_COMPARE(name->selectedText(), name->text());
    name->setCursorPosition(0);
    QWidget other;
    // Takes the keys to another window and back. Returning must not select the name anew, or the
    // next letter typed would replace all of it.
    for (QWidget *window : {&other, files}) {
        window->show();
        window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(window));
    }
    QTRY_VERIFY(name->hasFocus());
    QCOMPARE(name->selectedText(), QString());
}

void TestClientDialogs::secondReturnDoesNotCancelPrinting()
{
    KvoCustomNormalDialog dialog(2, nullptr);
    auto *panel = new KvoPrintWidget(&dialog);
    dialog.setCenterWidget(panel);
    dialog.show();
    fetch(panel);
    auto *printers = panel->findChild<QComboBox *>();
    // An invented printer is put first and chosen, so that Return starts to print instead of
    // opening a file dialog.
    printers->insertItem(0, "Staff room");
    printers->setCurrentIndex(0);
    const QSignalSpy cancelled(panel, &KvoPrintWidget::signalCancelPrint);
    dialog.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&dialog));
    for (int i = 0; i < 2; ++i)
        QTest::keyClick(dialog.windowHandle(), Qt::Key_Return);
    // The list of printers hides when printing starts, so the first Return did its work and the
    // second found nothing to cancel.
    QVERIFY(!printers->isVisible()); // it prints
    QCOMPARE(cancelled.size(), 0);
}

void TestClientDialogs::printsPagesOfAllSizes()
{
    const QTemporaryDir folder;
    const QString document = folder.filePath("document.pdf"), path = folder.filePath("printed.pdf");
    // In the order below, the pages turn from tall to wide and back, and also repeat both kinds,
    // so a size kept from the page before would be noticed.
    const QSize tall(300, 400), wide(400, 300);
    QVERIFY(WholeFile::write(document, TestDocument{{tall, tall, wide, tall, wide, wide}}.toPdf()));
    // The job starts by itself. The signal is watched right away, before the event loop gets to
    // run.
    const PrintJob job(document, QString(), path, nullptr);
    QSignalSpy finished(&job, &PrintJob::finished);
    QVERIFY(finished.wait(Patience));
    comparePages(document, path);
}

// The program's font is measured in pixels, and so were the letters: nobody could read them.
void TestClientDialogs::printsTextsAsLargeAsLetters()
{
    const QFont before = QApplication::font();
    QFont small = before;
    // At 1200 dots an inch, for example, 13 pixels are 13 / 1200 * 25.4 = 0.28 mm.
    small.setPixelSize(13);
    QApplication::setFont(small);
    // Puts the font back even when a check returns early, as the later tests use the same
    // application.
    const auto restore = qScopeGuard([&before] { QApplication::setFont(before); });
    const QTemporaryDir folder;
    const QString document = folder.filePath("document.txt"), path = folder.filePath("printed.pdf");
    QVERIFY(WholeFile::write(document, QByteArray("Rain ").repeated(40)));
    const PrintJob job(document, QString(), path, nullptr);
    QSignalSpy finished(&job, &PrintJob::finished);
    QVERIFY(finished.wait(Patience));

    QPdfDocument printed;
    QCOMPARE(printed.load(path), QPdfDocument::NoError);
    const QImage page = printed.render(0, QSize(210, 297)); // one pixel a millimetre
    // Looks for ink in the top 60 mm of a column. Transparent pixels have a grey value of 0 and
    // would pass for black, hence the look at alpha.
    const auto isWritten = [&page](int x) {
        for (int y = 0; y < 60; ++y) {
            if (qGray(page.pixel(x, y)) < 250 && qAlpha(page.pixel(x, y)) > 0)
                return true;
        }
        return false;
    };
    // The text is one line of 200 characters. At 0.28 mm for each it would end about 55 mm from
    // the margin, so ink at 100 mm means larger letters.
    QVERIFY(isWritten(100));
}

void TestClientDialogs::cannotPrint_data()
{
    QTest::addColumn<QString>("address");
    QTest::newRow("nothing there") << "/courseware/none.pdf";
    QTest::newRow("no PDF file") << "/im/api/chat/list";
}

// Both rows must end with the message of failure and without a button to print, as there is
// nothing that could be printed.
void TestClientDialogs::cannotPrint()
{
    QFETCH(QString, address);
    KvoPrintWidget panel(nullptr);
    panel.show();
    panel.startPrint(QUrl(m_cloud.address() + address));
    const auto *text = panel.findChild<QLabel *>();
    QTRY_COMPARE(text->text(), qtTrId("ID_PrintPanel_Failed"));
    QVERIFY(!panel.findChildren<QPushButton *>().last()->isVisible());
}

void TestClientDialogs::fullDiskLeavesNothing()
{
    const QTemporaryDir folder;
    KvoPrintWidget panel(nullptr);
    panel.show();
    fetch(&panel);
    // The disk fills up after the document was fetched, so it is the printing that fails and not
    // the download.
    const FullDisk disk(1000);
    QSignalSpy failed(&panel, &KvoPrintWidget::signalErrorPrint);
    print(&panel, folder.filePath("printed.pdf"));
    // QSignalSpy::wait() waits for a further signal and would miss one that has already come, so
    // the list is checked instead.
    QTRY_VERIFY(!failed.isEmpty()); // perhaps already while the dialog closes
    QVERIFY(QDir(folder.path()).isEmpty());
}

void TestClientDialogs::stopsAtAPageWithoutEnd()
{
    TestDocument document{{{600, 800}}};
    document.endlessFirstPage = true;
    CloudAnswer answer;
    answer.body = document.toPdf();
    // Takes the place of the usual document under the address that fetch() uses. This test is
    // declared last, so no other one gets the endless page.
    m_cloud->setAnswers("courseware/" + Document, {answer});
    const QTemporaryDir folder;
    KvoPrintWidget panel(nullptr);
    panel.show();
    fetch(&panel);
    print(&panel, folder.filePath("printed.pdf"));
    // Lets the job get into the page, so that it is stopped in the middle of drawing.
    QTest::qWait(500);
    const QDeadlineTimer soon(10000);
    // The first button cancels. The click must return in time, and with the unfinished file
    // already removed, as the folder is checked without waiting.
    panel.findChildren<QPushButton *>().first()->click();
    QVERIFY(!soon.hasExpired());
    QVERIFY(QDir(folder.path()).isEmpty());
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestClientDialogs test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_clientdialogs.moc"
