#include "referencearea.h"
#include "sharingwidgetmgr.h"

void SharingWidgetMgr::onParentSizeChanged(const QRect &classroom)
{
    m_classroomRect = classroom;
    emit scaleRatioChanged(scaleRatio());
}

ReferenceArea SharingWidgetMgr::referenceArea() const
{
    return ReferenceArea(m_classroomRect, seatAreaVisible());
}

double SharingWidgetMgr::scaleRatio() const
{
    return referenceArea().scale();
}

QPoint SharingWidgetMgr::to1280(const QPoint &local) const
{
    return referenceArea().toReference(local);
}

QRect SharingWidgetMgr::to1280(const QRect &local) const
{
    return referenceArea().toReference(local);
}

QPoint SharingWidgetMgr::toReal(const QPoint &reference) const
{
    return referenceArea().toLocal(reference);
}

QRect SharingWidgetMgr::toReal(const QRect &reference) const
{
    return referenceArea().toLocal(reference);
}

bool SharingWidgetMgr::seatAreaVisible() const
{
    return m_classroom && m_classroom->isSeatAreaVisible();
}
