#include <browser/browsertest.h>

#include <excel/excelwebview.h>

#include <KvoBase/kvosettings.h>

#include <QSignalSpy>
#include <QUrlQuery>

namespace {

const QString PagePath = QStringLiteral("client/eda/h5excel/index.html");

} // namespace

// The view of a spreadsheet with pages that do as a bad or slow service would.
class TestSheetPage : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void pageGetsTheAddressOfTheFile_data();
    void pageGetsTheAddressOfTheFile();
    void statusesWaitForThePage();

private:
    TestPages m_pages;
};

void TestSheetPage::initTestCase()
{
    KvoSettings::instance()->setSetting(QStringLiteral("Server/Web"), m_pages->address(), false);
    // Keeps what it is told in "got".
    m_pages.add(PagePath, R"(<script>
        window.got = [];
        nativeBridge.signalSetHtmlStatus.connect(status => got.push(status));
        nativeBridge.onSendStatus('too early');
    </script>)");
}

void TestSheetPage::pageGetsTheAddressOfTheFile_data()
{
    QTest::addColumn<QString>("file");
    QTest::newRow("plain") << "/files/a.xlsx/index.html";
    QTest::newRow("encoded marks") << "http://host:8080/C%23%20and%20100%25%3F/index.html";
    QTest::newRow("plus and item") << "/files/a+b&bgColor=000000/index.html";
}

void TestSheetPage::pageGetsTheAddressOfTheFile()
{
    QFETCH(QString, file);
    QCefWebView view;
    const QUrl url = ExcelWebview::pageUrl(m_pages->address(), file, QColor(0xfa, 0xfa, 0xfa));
    QVERIFY(show(view, url));
    QCOMPARE(valueOf(view, "new URLSearchParams(location.search).get('bgColor')").toString(), "fafafa");
    // In an address the page may find it with blanks for %20, which is the same file.
    QCOMPARE(valueOf(view, "new URL(new URLSearchParams(location.search).get('excelUrl'), location).href")
                 .toString(),
        url.resolved(QUrl(file)).toString(QUrl::FullyEncoded));
}

void TestSheetPage::statusesWaitForThePage()
{
    ExcelWebview view;
    view.resize(400, 300);
    view.show();
    QSignalSpy ready(&view, &ExcelWebview::ready);
    QSignalSpy changed(&view, &ExcelWebview::statusChanged);
    QSignalSpy loaded(view.page(), &QCefWebPage::loadFinished);
    view.loadExcel("/a.xlsx", Qt::white);
    view.setStatus("first");
    const QString awkward = QStringLiteral("'\"\\\r\n\u2028\u2029</script>\t\u00e4");
    view.setStatus(awkward);
    view.setStatus(QString());
    QVERIFY(loaded.wait(Patience));
    const auto got = [&view] { return valueOf(view, "got").toStringList(); };
    QVERIFY(got().isEmpty() && ready.isEmpty() && changed.isEmpty());

    // Calls with too few, too many and wrong values harm nobody.
    for (const char *call : {"onSendStatus()", "onSendStatus({})", "onSendStatus(1, 2, 3)",
             "loadHtmlFinished('a', [])", "noSuchThing()", "deleteLater()"})
        valueOf(view, QStringLiteral("try { nativeBridge.%1 } catch (error) { } 1").arg(call));
    valueOf(view, "nativeBridge.loadHtmlFinished(); 1");
    QVERIFY(!ready.isEmpty());
    QCOMPARE(got().last(), awkward);

    changed.clear();
    valueOf(view, "nativeBridge.onSendStatus('mine'); 1");
    QCOMPARE(changed.size(), 1);
    QCOMPARE(changed.first().first().toString(), "mine");
    view.setStatus("theirs");
    QCOMPARE(got().last(), "theirs");

    // A page that was loaded anew gets the newest one.
    loaded.clear();
    view.reload();
    QVERIFY(loaded.wait(Patience));
    valueOf(view, "nativeBridge.loadHtmlFinished(); 1");
    QCOMPARE(got(), QStringList{"theirs"});

    // Some report also what they have just been told.
    valueOf(view, "nativeBridge.signalSetHtmlStatus.connect(status => nativeBridge.onSendStatus(status)); 1");
    view.setEnabled(false);
    const int told = got().size();
    for (int i = 0; i < 5; ++i)
        QCOMPARE(got().size(), told);
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestSheetPage>(argc, argv);
}

#include "tst_sheetpage.moc"
