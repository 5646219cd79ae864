#pragma once

#include "livescreen/websharesenderbase.h"
#include "studyactivitysharereceiver.h"

class PageMask;

// The same for who leads the activity: the class may watch his page. While he writes on pictures that the
// page has given to an editor, a mask lies over it.
class StudyActivityShareSender final
    : public StudyActivityShareReceiver
    , public WebShareSenderBase
{
    Q_OBJECT

public:
    explicit StudyActivityShareSender(StudyActivityShareWidget *window);

    void refresh() override;

    void setMaskVisible(bool visible);
    bool isMaskVisible() const;
    void raiseMask(); // over the board

signals:
    void signalMaskClicked();

protected:
    void initShareType() override;

private:
    PageMask *const m_mask;
};
