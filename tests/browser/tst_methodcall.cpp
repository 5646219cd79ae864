/*
 * Checks how a method name and a JSON array become a call of a slot on a QObject. The slots of
 * Target leave a mark in a string that names the slot or its converted argument. Rows give the
 * method, the arguments and the expected mark, and one test function sends each row through
 * MethodCall::find() and run(). An empty mark means that the call has to be refused.
 */
#include <BrowserControl/methodcall.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QTest>

class Target : public QObject
{
    Q_OBJECT

public slots:
    void text(const QString &value) { got = "text:" + value; }
    void number(int value) { got = "int:" + QString::number(value); }
    void big(quint64 value) { got = "big:" + QString::number(value); }
    void flag(bool value) { got = value ? "true" : "false"; }
    void object(const QJsonObject &value) { got = "object:" + QString::number(value.size()); }
    void any(const QVariant &value) { got = QString("any:") + value.typeName(); }
    void send(const QString &text, bool back = false) { got = text + (back ? "+" : "-"); }
    QString answer() { return "yes"; }

protected slots:
    void hidden() { got = "hidden"; }

signals:
    void said();

public:
    QString got;
};

class TestMethodCall : public QObject
{
    Q_OBJECT

private slots:
    void takesWhatFits_data();
    void takesWhatFits();
    void answers();
};

void TestMethodCall::takesWhatFits_data()
{
    QTest::addColumn<QString>("method");
    QTest::addColumn<QJsonArray>("values");
    QTest::addColumn<QString>("got"); // empty: not called

    const auto row = [](const char *method, const QJsonArray &values, const char *got) {
        QTest::addRow("%s%s", method, QJsonDocument(values).toJson(QJsonDocument::Compact).constData())
            << method << values << got;
    };
    row("text", {"a"}, "text:a");
    row("text", {12}, "text:12");
    row("text", {true}, "text:true");
    row("text", {QJsonValue()}, "text:");
    row("text", {QJsonObject()}, "");
    row("text", {}, "");
    row("text", {"a", "left over"}, "text:a");
    row("number", {3.9}, "int:3");
    row("number", {-3.9}, "int:-3");
    row("number", {"12"}, "int:12");
    row("number", {"twelve"}, "");
    // One more than the largest int: refused, not wrapped round to a negative number.
    row("number", {2147483648.0}, "");
    row("number", {1e300}, "");
    row("number", {QJsonObject{}}, "");
    // This is 2^53 - 1, up to which a double holds each whole number exactly, so no digit may
    // change on the way.
    row("big", {9007199254740991.0}, "big:9007199254740991");
    row("big", {-1}, "");
    row("flag", {true}, "true");
    row("flag", {0}, "false");
    row("object", {QJsonObject{{"a", 1}}}, "object:1");
    row("object", {"{}"}, "");
    row("any", {"a"}, "any:QString");
    row("send", {"a"}, "a-");
    row("send", {"a", true}, "a+");
    // The text "b" turns into true for the bool, which gives the plus sign; "c" is left over and
    // dropped.
    row("send", {"a", "b", "c"}, "a+");
    // From here on nothing is called: a protected slot, a signal, a slot that QObject brings
    // itself, and a name that doesn't exist.
    row("hidden", {}, "");
    row("said", {}, "");
    row("deleteLater", {}, "");
    row("missing", {}, "");
}

void TestMethodCall::takesWhatFits()
{
    QFETCH(QString, method);
    QFETCH(QJsonArray, values);
    QFETCH(QString, got);
    // An expected message that doesn't come fails the test, so a refusal has to be logged with
    // class and method.
    if (got.isEmpty())
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("^A page calls Target::" + method));

    Target target;
    MethodCall call = MethodCall::find(&target, method, values);
    QCOMPARE(call.isValid(), !got.isEmpty());
    QVERIFY(call.run().isUndefined());
    QCOMPARE(target.got, got);
}

void TestMethodCall::answers()
{
    Target target;
    QCOMPARE(MethodCall::find(&target, "answer", {}).run(), QJsonValue("yes"));
}

QTEST_GUILESS_MAIN(TestMethodCall)

#include "tst_methodcall.moc"
