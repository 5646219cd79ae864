/*
 * Checks a layer over QFuture in which a subscriber gives one function for the result and one for
 * the cancellation. Both are called from the event loop of the context's thread, even if the
 * future had ended before the subscription. The subscription has a future of its own: a
 * cancellation of the observed future ends it, and canceling it reaches back to the observed one
 * if that is still open. A combination joins several futures into one, and its mode decides
 * whether the first cancellation ends it or all members are waited for.
 */
#include <async/qtfuture.h>

#include <atomic>
#include <optional>
#include <thread>

#include <QTest>

using namespace KvoFuture;

// Lets the mode travel through the QVariant of a test data column.
Q_DECLARE_METATYPE(CombinatorMode)

class TestQtFuture : public QObject
{
    Q_OBJECT

private slots:
    void handsTheResultOver();
    void comesHomeToTheContextsThread();
    void cancelsBothWays_data();
    void cancelsBothWays();
    void ignoresACancellationAfterTheResult();
    void leavesAGoneContextAlone_data();
    void leavesAGoneContextAlone();
    void outlivesAContextThatDiesInItsCallback();
    void keepsWhatACallbackThrows();
    void combinesResults();
    void combinesCancellations_data();
    void combinesCancellations();
    void cancelsTheMembersOfACombination();
};

// On return the calls have been made, but what they queued for this thread has not been delivered.
static void onAnotherThread(const std::function<void()> &work)
{
    std::thread(work).join();
}

// Counts the calls of both callbacks.
struct Calls
{
    // Plain numbers will do: the contexts used with this live on the thread that reads them.
    int completed = 0;
    int canceled = 0;

    template <typename T>
    QFuture<void> follow(const Observable<T> &observable, QObject *context = QCoreApplication::instance())
    {
        // The functions keep a pointer to this object, so it must stay in place until nothing more
        // can be delivered.
        return observable
            .subscribe(
                context, [this] { ++completed; }, [this] { ++canceled; })
            .future();
    }
};

void TestQtFuture::handsTheResultOver()
{
    // Its use count tells at the end whether the subscriptions have released their functions.
    const auto held = std::make_shared<int>();
    QStringList seen;
    const auto upload = deferred<QString>();
    const auto note = [&seen, held](const QString &url) { seen += url; };
    const QFuture<void> waiting = upload.subscribe(note).future();
    QVERIFY(upload.future().isRunning());

    onAnotherThread([&] { upload.complete("first"); });
    // The first result counts, so this one is ignored and "second" never appears.
    upload.complete("second");
    // The result is there already, yet this function has to wait for the event loop like the
    // other.
    const QFuture<void> late = observe(upload.future()).subscribe(note).future();
    QVERIFY(seen.isEmpty()); // never before the event loop runs

    QTRY_VERIFY(waiting.isFinished() && late.isFinished());
    QCOMPARE(seen, QStringList({"first", "first"}));
    QVERIFY(!waiting.isCanceled() && !late.isCanceled());
    // One reference is held itself, the other is in note, which lives as long as this test.
    QCOMPARE(held.use_count(), 2L); // the callbacks are gone
}

void TestQtFuture::comesHomeToTheContextsThread()
{
    QThread thread;
    thread.start();
    QObject abroad;
    abroad.moveToThread(&thread);
    std::atomic<QThread *> ranAbroad = nullptr;
    std::atomic<QThread *> ranHere = nullptr;
    const auto source = deferred<int>();

    source.subscribe(
        &abroad, [&](int) { ranAbroad = QThread::currentThread(); }, [] {});
    onAnotherThread([&] {
        // No context is given, and subscribe() is called on a foreign thread; the function must
        // run on the main thread all the same.
        source.subscribe([&](int) { ranHere = QThread::currentThread(); });
        source.complete(1);
    });

    QTRY_COMPARE(ranHere.load(), QThread::currentThread());
    QTRY_COMPARE(ranAbroad.load(), &thread);
    thread.quit();
    // The thread has to be over before the objects it uses go out of scope.
    thread.wait();
}

// In the row "late result" the source has its value, but the subscriber has not been told yet. The
// returned future can still be canceled then, the source cannot.
void TestQtFuture::cancelsBothWays_data()
{
    QTest::addColumn<QString>("cause");
    QTest::newRow("the observed future is canceled") << "source";
    QTest::newRow("the returned future is canceled") << "result";
    QTest::newRow("the returned future is canceled too late for the source") << "late result";
    QTest::newRow("nobody is left to complete it") << "dropped";
}

void TestQtFuture::cancelsBothWays()
{
    QFETCH(QString, cause);
    // Optional, so that the row "dropped" can destroy it early. The namespace is needed because
    // the variable hides the function of the same name from its own initializer.
    std::optional<Deferred<int>> deferred = KvoFuture::deferred<int>();
    QFuture<int> source = deferred->future();
    Calls calls;
    QFuture<void> result = calls.follow(*deferred);

    if (cause == "source")
        source.cancel();
    if (cause == "late result")
        deferred->complete(1);
    // True for "result" and for "late result". In the latter the value has been set just above,
    // and no event loop has run since.
    if (cause.endsWith("result"))
        result.cancel();
    // Dropping it abroad makes the cancellation travel between threads as well.
    if (cause == "dropped")
        onAnotherThread([&] { deferred.reset(); });

    QTRY_VERIFY(result.isFinished());
    QVERIFY(result.isCanceled());
    // The cancellation reaches the source unless that has its result, which it then keeps.
    QTRY_COMPARE(source.isCanceled(), cause != "late result");
    QTRY_COMPARE(calls.canceled, 1);
    // Holds for the late row too: the cancellation overtakes a result that was still to be
    // delivered.
    QCOMPARE(calls.completed, 0);
}

void TestQtFuture::ignoresACancellationAfterTheResult()
{
    const auto source = deferred<int>();
    const auto openDialog = [&] {
        // The result is being delivered at this moment, so the cancellation comes too late.
        // Turning the event loop inside the function gives a notice of it the chance to arrive
        // before the function has returned.
        source.future().cancel();
        QCoreApplication::processEvents(); // as an event loop in the callback does
    };
    const QFuture<void> result = source.subscribe(openDialog, [] { QFAIL("canceled"); }).future();
    source.complete(1);
    QTRY_VERIFY(result.isFinished());
    QVERIFY(!result.isCanceled());
}

void TestQtFuture::leavesAGoneContextAlone_data()
{
    QTest::addColumn<bool>("hasEnded");
    QTest::addColumn<bool>("isCanceled");
    QTest::newRow("dies while the work goes on") << false << false;
    QTest::newRow("dies while the result is under way") << true << false;
    QTest::newRow("dies while the cancellation is under way") << true << true;
}

void TestQtFuture::leavesAGoneContextAlone()
{
    QFETCH(bool, hasEnded);
    QFETCH(bool, isCanceled);
    auto context = std::make_unique<QObject>();
    const auto source = deferred<int>();
    Calls calls;
    const QFuture<void> result = calls.follow(source, context.get());

    if (isCanceled)
        source.future().cancel();
    else if (hasEnded)
        source.complete(1);
    // In the last two rows the end is already queued for this context; in the first one the source
    // is still open.
    context.reset();
    // Ends the work of the first row when its context is gone. In the other rows the source has
    // ended and this changes nothing.
    source.complete(1);

    QCoreApplication::processEvents();
    QCOMPARE(calls.completed + calls.canceled, 0);
    // Neither function is called, but whoever waits for the returned future must not wait for
    // ever: it ends as canceled, even where the source had a value.
    QVERIFY(result.isCanceled() && result.isFinished());
}

void TestQtFuture::outlivesAContextThatDiesInItsCallback()
{
    // A raw pointer, as the function deletes the object itself. Whatever follows the call, such as
    // finishing the returned future, must do without the context.
    auto context = new QObject;
    const auto source = deferred<int>();
    const QFuture<void> result = source
                                     .subscribe(
                                         context, [=] { delete context; }, [] { QFAIL("canceled"); })
                                     .future();
    source.complete(1);
    QTRY_VERIFY(result.isFinished());
}

void TestQtFuture::keepsWhatACallbackThrows()
{
    const auto source = deferred<int>();
    int canceled = 0;
    // The function that throws has been called for a result, yet the other one is called after it,
    // because the subscription ends as canceled.
    QFuture<void> result
        = source.subscribe([] { throw std::runtime_error("unreadable"); }, [&] { ++canceled; }).future();
    source.complete(1);

    QTRY_COMPARE(canceled, 1);
    // An exception that is no QException comes out of a QFuture as QUnhandledException.
    QVERIFY_EXCEPTION_THROWN(result.waitForFinished(), QUnhandledException);
    // The failure is the subscriber's own; the source and its other observers keep the result.
    QVERIFY(!source.future().isCanceled());
}

void TestQtFuture::combinesResults()
{
    const auto number = deferred<int>();
    const auto text = deferred<QString>();
    Calls calls;
    QFuture<void> combined;
    {
        // Gone at the end of this block, while both members are open. The combination must go on
        // without it.
        const Combinator combinator = combine().combine(number.future()).combine(text.future());
        combined = combinator.future();
        calls.follow(combinator);
    }

    text.complete("one");
    QCoreApplication::processEvents();
    // One of two results is not enough.
    QCOMPARE(calls.completed, 0);
    number.complete(1);
    QTRY_COMPARE(calls.completed, 1);
    QVERIFY(!combined.isCanceled());
    // Progress counts the members that have ended, here 2 of 2.
    QCOMPARE(combined.progressValue(), 2);
    QCOMPARE(combined.progressMaximum(), 2);
}

// Failing fast ends the combination with the first cancellation, but the other member is canceled
// only if the combinator is still held. With all settled the combination waits for the other
// member and leaves it alone.
void TestQtFuture::combinesCancellations_data()
{
    QTest::addColumn<CombinatorMode>("mode");
    QTest::addColumn<bool>("isHeld");
    QTest::addColumn<bool>("endsAtOnce");
    QTest::addColumn<bool>("cancelsTheOther");
    QTest::newRow("fail fast") << FailFast << true << true << true;
    QTest::newRow("fail fast, combinator gone") << FailFast << false << true << false;
    QTest::newRow("all settled") << AllSettled << true << false << false;
}

void TestQtFuture::combinesCancellations()
{
    QFETCH(CombinatorMode, mode);
    QFETCH(bool, isHeld);
    QFETCH(bool, endsAtOnce);
    QFETCH(bool, cancelsTheOther);
    const auto first = deferred<int>();
    const auto second = deferred<int>();
    std::optional<Combinator> combinator = combine(mode).combine(first.future()).combine(second.future());
    Calls calls;
    const QFuture<void> result = calls.follow(*combinator);
    if (!isHeld)
        combinator.reset();

    first.future().cancel();
    if (endsAtOnce)
        QTRY_COMPARE(calls.canceled, 1);
    QCoreApplication::processEvents();
    QCOMPARE(second.future().isCanceled(), cancelsTheOther);
    QCOMPARE(result.isFinished(), endsAtOnce);

    // With all settled this is the end the combination waits for; it is canceled nevertheless,
    // because the first member was. In the first row this member is canceled already and the value
    // is ignored.
    second.complete(1);
    QTRY_VERIFY(result.isFinished());
    QCOMPARE(calls.canceled, 1);
    QCOMPARE(calls.completed, 0);
}

void TestQtFuture::cancelsTheMembersOfACombination()
{
    const auto done = deferred<int>();
    const auto pending = deferred<int>();
    Calls calls;
    QFuture<void> result = calls.follow(combine().combine(done.future()).combine(pending.future()));
    done.complete(1);
    QCoreApplication::processEvents();

    // The combinator was a temporary and is gone, but a cancellation from this side still reaches
    // the member that is open. The one with a result keeps it.
    result.cancel();
    QTRY_VERIFY(pending.future().isCanceled());
    QVERIFY(!done.future().isCanceled());
    QCOMPARE(calls.canceled, 1);
}

QTEST_GUILESS_MAIN(TestQtFuture)
#include "tst_qtfuture.moc"
