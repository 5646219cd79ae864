#pragma once

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include <QDebug>

// For the client: a fixed number of threads that work off one queue in order.
//
//     TP::TaskPool pool(2);
//     std::future<bool> saved = pool.commit(saveFile, path, bytes);
//     if (!saved.get()) // waits, and rethrows what saveFile() threw
//         …
//
// Nothing comes back to the GUI thread by itself, and waiting there blocks it.
namespace TP {

class TaskPool final
{
public:
    // At least one thread, whatever the size.
    explicit TaskPool(unsigned short size)
        : TaskPool()
    {
        const int count = std::max<int>(size, 1);
        for (int i = 0; i < count; ++i)
            m_threads.emplace_back(&TaskPool::work, this);
    }

    // Waits for the tasks that run. The futures of those that no thread has taken report a broken promise.
    // No task may destroy its own pool.
    ~TaskPool()
    {
        {
            // Without the lock, a thread that has just found nothing to do would sleep through the wake-up.
            const std::lock_guard lock(m_mutex);
            m_stopped = true;
        }
        m_wakeUp.notify_all();
        for (std::thread &thread : m_threads)
            thread.join();
    }

    TaskPool(const TaskPool &) = delete;
    TaskPool &operator=(const TaskPool &) = delete;

    // Queues f with copies of the arguments. Any thread may call it, also a task of this pool; once the pool
    // is being destroyed the task is not run and its future reports a broken promise.
    template <typename F, typename... Args>
    auto commit(F &&f, Args &&...args)
    {
        using Result = std::invoke_result_t<std::decay_t<F>, std::decay_t<Args>...>;

        const auto task = std::make_shared<std::packaged_task<Result()>>(
            [f = std::decay_t<F>(std::forward<F>(f)),
                args = std::tuple<std::decay_t<Args>...>(std::forward<Args>(args)...)]() mutable {
                return std::apply(std::move(f), std::move(args));
            });
        std::future<Result> result = task->get_future();

        if (m_stopped) {
            qInfo("task pool is stoped");
            return result;
        }
        {
            const std::lock_guard lock(m_mutex);
            m_tasks.emplace_back([task] { (*task)(); });
        }
        m_wakeUp.notify_one();
        return result;
    }

private:
    TaskPool() = default; // a complete object: should a thread fail to start, the destructor joins the others

    void work()
    {
        while (!m_stopped) {
            std::function<void()> task;
            {
                std::unique_lock lock(m_mutex);
                m_wakeUp.wait(lock, [this] { return m_stopped || !m_tasks.empty(); });
                if (m_tasks.empty())
                    return;
                task = std::move(m_tasks.front());
                m_tasks.pop_front();
            }
            task();
        }
    }

    std::mutex m_mutex; // guards the queue
    std::condition_variable m_wakeUp;
    std::deque<std::function<void()>> m_tasks;
    std::vector<std::thread> m_threads;
    std::atomic<bool> m_stopped = false;
};

} // namespace TP
