#pragma once

#include "cloudmessages.h"

#include <QThreadPool>

#include <chrono>
#include <future>
#include <memory>

// For what takes long: others get their answers meanwhile. The work is done on one of these threads. Of its
// result the answer is made on the server's own thread.
template <typename Work, typename Answer>
CloudAnswer besideOthers(QThreadPool *threads, Work work, Answer answer)
{
    using Result = std::invoke_result_t<Work>;
    const auto task = std::make_shared<std::packaged_task<Result()>>(std::move(work));
    const auto result = std::make_shared<std::future<Result>>(task->get_future());
    threads->start([task] { (*task)(); });
    CloudAnswer later;
    later.later = [result, answer = std::move(answer)]() -> std::optional<CloudAnswer> {
        const bool isReady = result->wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        return isReady ? std::optional(answer(result->get())) : std::nullopt;
    };
    return later;
}
