#pragma once

#include <QObject>
#include <QSet>

// Qt PDF renders one page at a time in the whole process. Page views say here that they want a page;
// thumbnails wait until none does.
class RenderPriority final : public QObject
{
    Q_OBJECT

public:
    static RenderPriority *instance();

    void setPageWanted(const QObject *view, bool wanted);
    bool isPageWanted() const { return !m_views.isEmpty(); }

signals:
    void noPageWanted();

private:
    QSet<const QObject *> m_views;
};
