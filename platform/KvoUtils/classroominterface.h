#pragma once

#include <QMap>
#include <QRect>
#include <QWidget>

class MainMenuBar;

// What only one part of the classroom uses at a time.
enum class PublicResource {
    ScreenProjection = 0,
};
enum class ResourceOwnerType {
    CastingWindow = 2,
};

// The client's classroom area: the widget in which shared windows live, and what surrounds it.
class ClassroomInterface : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    // Where windows may be, in the coordinates of their parent.
    virtual QRect boundingRect() const = 0;
    virtual bool isSeatAreaVisible() const = 0;
    virtual MainMenuBar *mainMenuBar() const = 0;

    // The restore button shows only with circle bar and region B, and never while a screen is shared.
    virtual bool circleBarShown() const = 0;
    virtual bool regionBVisible() const = 0;
    virtual bool isScreenSharing() const = 0;

    // False: another owner has it.
    bool lockResource(PublicResource resource, ResourceOwnerType owner)
    {
        if (!m_owners.contains(resource))
            m_owners.insert(resource, owner);
        return m_owners.value(resource) == owner;
    }
    bool unLockResource(PublicResource resource, ResourceOwnerType owner)
    {
        return m_owners.value(resource) == owner && m_owners.remove(resource) > 0;
    }

signals:
    void regionBStateChanged(bool visible);
    void screenshareStateChanged(bool sharing);
    void resized();

private:
    QMap<PublicResource, ResourceOwnerType> m_owners;
};
