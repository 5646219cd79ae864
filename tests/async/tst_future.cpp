/*
 * Checks promises and futures whose functions are bound to a QObject. A function given to then()
 * runs on the spot if the result is there or comes on the context's own thread; otherwise it is
 * queued for that thread's event loop. A context that is gone takes its functions with it, an
 * error skips the functions that want a value and reaches the end of the chain, and a timeout runs
 * the other way, from the last future to the first. The helpers settle a promise from a foreign
 * thread and look at how a future has ended without waiting for it.
 */
#include <async/future.h>

#include <thread>

#include <QTest>
#include <QThread>

using namespace kvo_async;

class TestFuture : public QObject
{
    Q_OBJECT

private slots:
    void runsAtOnceOnTheSameThread();
    void comesHomeFromAnotherThread();
    void goesToTheContextsThread();
    void dropsWhatAGoneContextWaitedFor_data();
    void dropsWhatAGoneContextWaitedFor();
    void survivesContextsThatDieMeanwhile();
    void losesNoResultThatArrivesMeanwhile();
    void passesErrorsOn();
    void takesOneResult();
    void sharesAValue();
    void passesTimeoutsBack();
};

// Joins before it returns: the work is over by then, and only what it queued for other threads is
// still to come. The tests use that gap to check that nothing has run yet.
static void onAnotherThread(const std::function<void()> &work)
{
    std::thread(work).join();
}

// How the future has ended; nothing while it is pending.
static std::optional<Try<void>> outcome(const Future<void> &future)
{
    // The function stays attached if the future is pending, longer than this call lasts. It
    // therefore shares the ownership of the optional instead of pointing into this stack frame.
    // What is returned is a copy, empty unless attach() has called back at once.
    const auto ended = std::make_shared<std::optional<Try<void>>>();
    internal::State<void> next;
    future.state()->attach([ended](Try<void> &&result) { *ended = std::move(result); }, next);
    return *ended;
}

// An exception_ptr can only be read by throwing it again. Expects a failed result that holds
// something derived from std::exception; anything else leaves through the catch.
static std::string message(const Try<void> &failed)
{
    try {
        std::rethrow_exception(failed.exception());
    } catch (const std::exception &error) {
        return error.what();
    }
}

// Here and below, functions that settle their own promise again would hang if they ran under its lock.
void TestFuture::runsAtOnceOnTheSameThread()
{
    QObject context;
    QStringList seen;
    const Promise<QString> promise;
    const Future<void> next = promise.getFuture().then(&context, [&](const QString &text) {
        // The promise has its value already, so this one is dropped and "again" never appears in
        // seen.
        promise.setValue(QStringLiteral("again"));
        seen += text;
    });
    QVERIFY(seen.isEmpty());
    // The context lives on this thread, so the function has run when setValue() returns, without
    // an event loop.
    promise.setValue(QStringLiteral("waited for"));
    QCOMPARE(seen, QStringList("waited for"));

    // The copy shares the state of next, which has ended by now, so this function runs inside
    // then().
    Future<void>(next).then(&context, [&] { seen += QStringLiteral("already there"); });
    QCOMPARE(seen, QStringList({"waited for", "already there"}));
}

void TestFuture::comesHomeFromAnotherThread()
{
    // Notes the thread on which the function's data is released: it may hold what belongs to the GUI.
    struct Witness
    {
        // Points to a variable outside, so that the note remains when the witness is gone.
        QThread **released;
        ~Witness() { *released = QThread::currentThread(); }
    };
    QThread *released = nullptr;
    QThread *ran = nullptr;
    QObject context;
    Promise<QString> promise;
    promise.getFuture().then(
        &context, [&ran, witness = std::make_shared<Witness>(Witness{&released})](QString text) {
            QCOMPARE(text, QStringLiteral("result"));
            ran = QThread::currentThread();
        });
    // The temporary Witness from which the shared one was copied has died by now and left its note
    // here. Cleared, so that only the end of the shared one counts.
    released = nullptr;

    onAnotherThread([promise = std::exchange(promise, {})] { promise.setValue(QStringLiteral("result")); });
    // The value is set, as the other thread has been joined, but the function waits for the event
    // loop that the next line turns.
    QVERIFY(!ran);
    QTRY_COMPARE(ran, QThread::currentThread());
    QCOMPARE(released, QThread::currentThread());
}

void TestFuture::goesToTheContextsThread()
{
    QThread thread;
    QObject context;
    // This thread has not been started, so what is queued for the context stays there until
    // start() below. That makes the check before it reliable.
    context.moveToThread(&thread);
    // Written over there and polled from here, hence atomic. One function is added before its
    // result is set, the other one after.
    std::atomic<QThread *> early = nullptr;
    std::atomic<QThread *> late = nullptr;

    const Promise<int> waiting;
    waiting.getFuture().then(&context, [&](int) { early = QThread::currentThread(); });
    waiting.setValue(1);
    const Promise<int> settled;
    settled.setValue(1);
    settled.getFuture().then(&context, [&](int) { late = QThread::currentThread(); });
    QVERIFY(!early && !late);

    thread.start();
    QTRY_COMPARE(early.load(), &thread);
    QTRY_COMPARE(late.load(), &thread);
    thread.quit();
    // The context is destroyed at the end of this scope; no function may still be running in it
    // then.
    thread.wait();
}

// Each row names the moment at which the context dies: before then() is called, between then() and
// the result, or when the result is queued but not yet delivered.
void TestFuture::dropsWhatAGoneContextWaitedFor_data()
{
    QTest::addColumn<QString>("dies");
    QTest::newRow("never there") << "never there";
    QTest::newRow("before the result") << "before the result";
    QTest::newRow("before the delivery") << "before the delivery";
}

void TestFuture::dropsWhatAGoneContextWaitedFor()
{
    QFETCH(QString, dies);
    auto context = dies == "never there" ? nullptr : std::make_unique<QObject>();
    // The function holds a second reference. A count of 1 at the end proves that it was released
    // with all it had captured, although it never ran.
    const auto held = std::make_shared<int>();
    Promise<int> promise;
    const Future<void> next
        = promise.getFuture().then(context.get(), [held](int) { QFAIL("ran without its context"); });

    if (dies == "before the result")
        context.reset();
    // From this thread the function would run at once. Coming from another one the value is
    // queued, which leaves the last row its gap.
    onAnotherThread([&] { promise.setValue(1); });
    context.reset();

    QCoreApplication::processEvents();
    // The future stays pending: a context that is gone yields neither a value nor an error.
    QVERIFY(!outcome(next));
    QCOMPARE(held.use_count(), 1);
}

// For the address sanitizer above all: results are under way on another thread while their context dies here.
void TestFuture::survivesContextsThatDieMeanwhile()
{
    for (int i = 0; i < 500; ++i) {
        auto context = std::make_unique<QObject>();
        std::vector<Promise<int>> promises(100);
        for (const Promise<int> &promise : promises)
            promise.getFuture().then(context.get(), [](int) { QFAIL("ran without its context"); });

        std::atomic<bool> arriving = false;
        std::thread producer([&] {
            for (const Promise<int> &promise : promises) {
                promise.setValue(1);
                arriving = true;
            }
        });
        // Waits for the first value only, so that the context dies while the others of the hundred
        // are being set.
        while (!arriving)
            std::this_thread::yield();
        context.reset();
        producer.join();
    }
    QCoreApplication::processEvents();
}

void TestFuture::losesNoResultThatArrivesMeanwhile()
{
    QObject context;
    int seen = 0;
    for (int i = 0; i < 2000; ++i) {
        const Promise<int> promise;
        Future<int> future = promise.getFuture();
        std::thread producer([&] { promise.setValue(1); });
        // Races with setValue(). Either the value is there first and then() finds it, or the
        // function is there first and the producer has to queue it.
        future.then(&context, [&](int value) { seen += value; });
        producer.join();
    }
    // Queued functions need the event loop, so the sum is polled. One lost result would leave it
    // at 1999.
    QTRY_COMPARE(seen, 2000);
}

void TestFuture::passesErrorsOn()
{
    QObject context;
    const Promise<int> promise;
    const Future<void> next
        = promise.getFuture().then(&context, [](int) { QFAIL("ran without a value"); }).then(&context, [] {
              QFAIL("ran after an error");
          });
    // Both functions want a value, so they are skipped and the error reaches next unchanged.
    promise.setException(std::make_exception_ptr(std::runtime_error("offline")));
    QCOMPARE(message(*outcome(next)), std::string("offline"));

    const Promise<int> healthy;
    // What a function throws becomes the error of the future that then() has returned.
    const Future<void> broken
        = healthy.getFuture().then(&context, [](int) { throw std::runtime_error("unreadable"); });
    healthy.setValue(1);
    QCOMPARE(message(*outcome(broken)), std::string("unreadable"));
}

void TestFuture::takesOneResult()
{
    QObject context;
    QVector<int> seen;
    const Promise<int> promise;
    Future<int> future = promise.getFuture();
    // A Promise gives its future away once; asking again throws.
    QVERIFY_EXCEPTION_THROWN(promise.getFuture(), std::runtime_error);

    promise.setValue(1);
    // The first value counts. This one and the 3 set inside the function are dropped without an
    // error.
    promise.setValue(2);
    future.then(&context, [&](int value) {
        promise.setValue(3);
        seen += value;
    });
    QCOMPARE(seen, QVector<int>({1}));

    QVERIFY_EXCEPTION_THROWN(Try<int>(1).exception(), std::runtime_error);
    QVERIFY_EXCEPTION_THROWN(Try<int>().value(), Try<int>::UninitializedTry);
}

void TestFuture::sharesAValue()
{
    QObject context;
    QStringList seen;
    SharedPromise<QString> promise;
    // Makes a function that notes its value under a name. The name is copied, because the function
    // outlives the call that made it.
    const auto note
        = [&](const QString &name) { return [&seen, name](const QString &value) { seen += name + value; }; };
    promise.getFuture().then(&context, [&](const QString &value) {
        seen += "first " + value;
        promise.getFuture().then(&context, note("inner "));
    });
    promise.getFuture().then(&context, note("second "));
    QVERIFY(seen.isEmpty());

    promise.setValue("x");
    promise.getFuture().then(&context, note("late "));
    // The inner function is added while the first one runs. The value is there by then, so it runs
    // on the spot and overtakes the second, which was added long before.
    QCOMPARE(seen, QStringList({"first x", "inner x", "second x", "late x"}));
    // A second value throws here, while a plain Promise ignores it.
    QVERIFY_EXCEPTION_THROWN(promise.setValue("y"), std::runtime_error);
}

void TestFuture::passesTimeoutsBack()
{
    QObject context;
    int ran = 0;
    int timedOut = 0;
    const Promise<int> promise;
    Future<int> first = promise.getFuture();
    Future<void> second = first.then(&context, [&](int) { ++ran; });
    Future<void> last = second.then(&context, [&] { ++ran; });

    const auto onTimeout = [&] {
        ++timedOut;
        promise.setValue(1); // too late
    };
    // Starts at the end of the chain and must reach the state that the promise settles: otherwise
    // the value set in onTimeout would still run the functions, and ran would not be 0.
    last.state()->timeOut(onTimeout);
    // The chain has ended, so onTimeout is not called again.
    last.state()->timeOut(onTimeout);
    QCOMPARE(timedOut, 1);
    QCOMPARE(ran, 0);
    // A future that has timed out takes no more functions.
    QVERIFY_EXCEPTION_THROWN(last.then(&context, [] {}), std::runtime_error);
}

QTEST_GUILESS_MAIN(TestFuture)
#include "tst_future.moc"
