#pragma once

#include <QtConcurrent>

#include <vector>

// Does the work on every item, on as many threads as are free, and waits for that alone. QtConcurrent's own
// also waits for what the pool was given before, in the pool itself perhaps for ever.
template <class Items, class Work>
void doForAll(Items &items, const Work &work)
{
    std::vector<QFuture<void>> all;
    for (auto &item : items)
        all.push_back(QtConcurrent::run([&] { work(item); }));
    for (QFuture<void> &one : all)
        one.waitForFinished(); // here, when no thread has begun with it
}
