#pragma once

#include "slideformbase.h"

#include <memory>

namespace Ui {
class PPTForm;
}

// A slide deck outside a class, above a bar with slide list, notes, page buttons and counter. Slide list and
// notes are the player's own.
class PPTForm final : public SlideFormBase
{
    Q_OBJECT

public:
    PPTForm(QWidget *parent, int kind);
    ~PPTForm() override;

    void setFileKey(const FileKey &key) override;
    void setPptType(int kind) override;
    // url: the whole address. fileId: by which the cloud is asked what the user may do with an online
    // document.
    void setFileData(const QString &url, int pageCount, const QString &fileId);

    bool isPptReady() const;
    int totalPage() const { return pageCount(); }
    void setEdit(bool edit); // of an online document: the user writes, and doesn't play

    QWidget *controlBar() const;
    QMargins controlBarMargins() const;
    void setControlBarVisible(bool visible);
    void hidePreviewAndNotes();
    void updateNoteNeedToShow(bool) override { }

public slots:
    void onUpdateTotalPage(int totalPage); // the user adds slides, or removes some

signals:
    void signalPlayVideo(const QString &videoJson);
    void signalUpdateBtnStatus(int status);

protected:
    void updatePageLabel(int current, int total) override;
    void setControlsEnabled(bool enabled) override;
    void clickPrevious() override;
    void clickNext() override;
    void clickPlay() override;
    void keyReleaseEvent(QKeyEvent *event) override;

private:
    void showAnimationState(bool running);

    const std::unique_ptr<Ui::PPTForm> ui;
};
