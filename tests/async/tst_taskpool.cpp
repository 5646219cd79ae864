/*
 * Checks a pool of threads whose commit() takes a function with its arguments and returns a
 * std::future for what it returns or throws. Tasks start in the order in which they were
 * committed, as many at a time as there are threads. A pool that is destroyed does not run what is
 * still waiting: those futures end with a broken promise, so nobody waits for them for ever.
 */
#include <async/taskpool.h>

#include <QTest>

class TestTaskPool : public QObject
{
    Q_OBJECT

private slots:
    void runsInOrder();
    void runsAsManyAsItHasThreads();
    void keepsWhatATaskThrows();
    void endsWhileBusy();
    void endsWhileIdle();
};

// True if the promise was given up without a result. Takes the result out of the future, so it can
// be asked once; what a task itself has thrown passes through, unless it is a future_error.
static bool isBroken(std::future<void> &future)
{
    try {
        future.get();
    } catch (const std::future_error &error) {
        return error.code() == std::future_errc::broken_promise;
    }
    return false;
}

void TestTaskPool::runsInOrder()
{
    TP::TaskPool pool(0); // one thread all the same
    std::vector<int> order; // only ever touched by that thread
    const auto add = [&](int number) {
        order.push_back(number);
        // The thread's id as the result shows that the same thread ran all three.
        return std::this_thread::get_id();
    };

    auto first = pool.commit(add, 1);
    auto second = pool.commit(add, 2);
    auto third = pool.commit(add, 3);
    const std::thread::id id = first.get();

    QCOMPARE(second.get(), id);
    QCOMPARE(third.get(), id);
    // May be read here because get() has waited for each of the three tasks.
    QCOMPARE(order, std::vector<int>({1, 2, 3}));
}

void TestTaskPool::runsAsManyAsItHasThreads()
{
    // A task that tells when it has started and then blocks its thread until it is let through.
    struct Gate
    {
        std::promise<void> entered;
        std::promise<void> opened;

        void pass()
        {
            entered.set_value();
            opened.get_future().wait();
        }
    };
    // Declared before the pool, as the tasks use them by pointer until the pool is gone.
    Gate gates[3];
    TP::TaskPool pool(2);
    for (Gate &gate : gates)
        pool.commit(&Gate::pass, &gate);

    gates[0].entered.get_future().wait();
    gates[1].entered.get_future().wait();
    auto third = gates[2].entered.get_future();
    // Both threads stand at their gates, so the third task cannot have started.
    QCOMPARE(third.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);

    gates[1].opened.set_value();
    third.wait();
    // Each gate has to be opened, or its task would block a thread for good.
    gates[0].opened.set_value();
    gates[2].opened.set_value();
}

void TestTaskPool::keepsWhatATaskThrows()
{
    TP::TaskPool pool(1);
    auto failing = pool.commit([] { throw std::runtime_error("no such file"); });
    auto next = pool.commit([](QString text) { return text.size(); }, QStringLiteral("four"));

    QVERIFY_EXCEPTION_THROWN(failing.get(), std::runtime_error);
    // The pool has one thread, so this also shows that the thread has survived the exception
    // before it.
    QCOMPARE(next.get(), 4);
}

// The task that runs sees the pool being destroyed around it, and commits to the very pool that runs it.
void TestTaskPool::endsWhileBusy()
{
    // The text must match to the letter, and the test fails if the message does not come.
    QTest::ignoreMessage(QtInfoMsg, "task pool is stoped");
    std::vector<std::future<void>> refused;
    {
        std::promise<void> started;
        TP::TaskPool pool(1);
        pool.commit([&] {
            started.set_value();
            do {
                // While the pool is alive, its only thread is busy here and the new task has to
                // wait, so its future is not ready after 1 ms. Once the pool is being destroyed,
                // the future of a commit is ready at once, and that ends the loop.
                refused.push_back(pool.commit([] { QFAIL("ran in a pool that was being destroyed"); }));
            } while (refused.back().wait_for(std::chrono::milliseconds(1)) != std::future_status::ready);
        });
        // Otherwise the pool might be destroyed before the task has begun, and the task would be
        // dropped itself.
        started.get_future().wait();
    }
    // The pool and its thread are gone, so the list can be read. It holds tasks that were waiting
    // as well as the one that was refused.
    QVERIFY(std::all_of(refused.begin(), refused.end(), isBroken));
}

// A thread that misses the wake-up hangs this test.
void TestTaskPool::endsWhileIdle()
{
    for (int i = 0; i < 10000; ++i)
        TP::TaskPool pool(2);
}

QTEST_GUILESS_MAIN(TestTaskPool)
#include "tst_taskpool.moc"
