#pragma once

#include "slidewindowbase/slidewindowbase.h"

class H5PptExtendContentForm;

// The same on an extended screen of the classroom, driven by the client. Students follow it, unless they are
// let to read freely.
class H5PptExtendWidget final : public SlideWindowBase
{
    Q_OBJECT
    Q_PROPERTY(bool followed READ isFollowed)

public:
    H5PptExtendWidget(FileKey key, QWidget *parent, int playerKind);

    // --- For the client

    void goForward();
    void goBackward();
    void setFreeRead(bool free);
    void setAudioEnabled(bool on);

    void setAuthority(bool authority) override;
    QPixmap captureContent() override;
    void handToClient() override;

protected:
    bool isFollowed() const override { return !m_freeRead; }
    void openBoard(const FileKey &key) override;
    void showOpened(bool byAddress) override;
    void writeLast(StatusWriter &status) const override;
    void readLast(StatusReader &status) override;
    bool hasRestarted(const SlideStatus &before, const SlideStatus &now) const override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    H5PptExtendContentForm *m_form;
    bool m_freeRead = false;
};
