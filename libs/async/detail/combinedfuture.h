#pragma once

#include "deferredfuture.h"
#include "watch.h"

#include <algorithm>
#include <vector>

#include <QCoreApplication>

namespace KvoFuture::Private {

// One future that settles with its members. Any thread may call its public operations; all else happens on
// the GUI thread. Members that are pending keep it alive.
class CombinedFuture final : public std::enable_shared_from_this<CombinedFuture>
{
public:
    // What it returns is counted apart from the references of the members: while the callers hold a copy, a
    // member that is canceled takes the others with it.
    static std::shared_ptr<CombinedFuture> create(bool settleAll)
    {
        const std::shared_ptr<CombinedFuture> combined(new CombinedFuture(settleAll));
        const auto canceled = [weak = std::weak_ptr(combined)] {
            const auto self = weak.lock();
            if (self && !self->m_result.isFinished()) // canceled from outside, not by a member
                self->cancelUnfinished();
        };
        watch(combined->future(), QCoreApplication::instance(), Reports{[] {}, canceled});

        const auto owner = std::make_shared<std::shared_ptr<CombinedFuture>>(combined);
        combined->m_owner = owner;
        return {owner, combined.get()};
    }

    QFuture<void> future() { return m_result.future(); }

    void addFuture(const QFuture<void> &future)
    {
        QMetaObject::invokeMethod(
            QCoreApplication::instance(), [self = shared_from_this(), future] { self->track(future); });
    }

private:
    struct Member
    {
        QFuture<void> future;
        bool settled = false;

        int maximum() const { return std::max(future.progressMaximum(), 1); }
        int value() const { return settled ? maximum() : future.progressValue(); }
    };

    explicit CombinedFuture(bool settleAll)
        : m_settleAll(settleAll)
    { }

    void track(const QFuture<void> &future)
    {
        if (m_result.isFinished())
            return;
        const size_t index = m_members.size();
        m_members.push_back({future});
        updateProgress();
        const auto self = shared_from_this();
        watch(future, QCoreApplication::instance(),
            Reports{[=] { self->settle(index); },
                [=] {
                    self->m_anyCanceled = true;
                    self->settle(index);
                },
                [=] { self->updateProgress(); }});
    }

    void settle(size_t index)
    {
        m_members[index].settled = true;
        updateProgress();
        if (m_result.isFinished())
            return;

        const bool allSettled
            = std::all_of(m_members.begin(), m_members.end(), [](const Member &m) { return m.settled; });
        if (m_anyCanceled && (allSettled || !m_settleAll)) {
            m_result.cancel();
            if (!m_owner.expired())
                cancelUnfinished();
        } else if (allSettled) {
            m_result.complete();
        }
    }

    void cancelUnfinished()
    {
        for (Member &member : m_members) {
            if (member.future.isRunning())
                member.future.cancel();
        }
    }

    void updateProgress()
    {
        int maximum = 0;
        int value = 0;
        for (const Member &member : m_members) {
            maximum += member.maximum();
            value += member.value();
        }
        m_result.setProgress(0, maximum, value);
    }

    DeferredFuture<void> m_result;
    std::vector<Member> m_members;
    const bool m_settleAll;
    bool m_anyCanceled = false;
    std::weak_ptr<void> m_owner;
};

} // namespace KvoFuture::Private
