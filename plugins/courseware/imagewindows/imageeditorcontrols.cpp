// The buttons over a picture, and what is reported of them.

#include "imageeditorbase.h"

#include "common/textid.h"

#include <KvoBase/kvotrack.h>
#include <KvoCommon/imageviewer.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>
#include <LinkEngine/newfeature.h>

#include <QPushButton>
#include <QTimer>
#include <QToolButton>

#include <utility>

namespace {

// Handles what the buttons over a picture do: turning it, fitting and zooming, the usage events
// for these, and the mark of a new feature. A click on the turn button goes through
// rotateBtnSlot(), which reports it, checks that no marks stand in the way, then turns the
// picture, shares that and updates the save button. pauseButtons() keeps quick second clicks out,
// and track() adds the page and the class to an event before it leaves.
constexpr int ClickPauseMs = 1000;
const QString FeatureKey = QStringLiteral("openEdbPic");

} // namespace

void ImageEditorBase::rotateBtnSlot()
{
    const KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (!getAuthority() || !board || m_current == Current::Awaited)
        return;
    // Reported before the checks, so a turn that is then refused counts as a click too.
    onOperation(Turn);
    const auto mustLeaveMarks = [this, board] {
        const bool isMarked = board->hasStayingMarks();
        if (isMarked)
            showTip(trId("ID_ImageEditor_MarksStay"));
        return isMarked;
    };
    // Others go on writing while he is asked.
    if (mustLeaveMarks() || !mayClearToTurn() || m_current == Current::Awaited || mustLeaveMarks())
        return;

    pauseButtons({toolBar()->rotateBtn});
    turnPicture();
    syncShareInfo(false);
    updateSaveBtnState();
}

// The board tells all members of it, and they turn the picture.
void ImageEditorBase::turnWithBoard(bool)
{
    // A quarter turn that stays below 360: 90 becomes 180, and 270 becomes 360 % 360, which is 0.
    imageViewer()->getPainter()->turnPicture((imageViewer()->getImageRotate() + 90) % 360);
}

void ImageEditorBase::pauseButtons(const QList<QWidget *> &buttons)
{
    for (QWidget *button : buttons)
        button->setEnabled(false);
    // With the window as context the timer does nothing once the window is gone. Authority is read
    // when the pause ends, as it may have changed by then.
    QTimer::singleShot(ClickPauseMs, this, [this, buttons] {
        for (QWidget *button : buttons)
            button->setEnabled(getAuthority());
        // The loop goes by authority alone. At the first picture, for one, the left button has to
        // go off again.
        updateSwitchBtnState();
    });
}

void ImageEditorBase::onOperation(Operation operation)
{
    static const QMap<Operation, QString> names{{Fit, QStringLiteral("自适应图片大小")},
        {OriginalSize, QStringLiteral("实际图片大小")}, {ZoomIn, QStringLiteral("放大")},
        {ZoomOut, QStringLiteral("缩小")}, {Turn, QStringLiteral("旋转")}};
    if (names.contains(operation)) {
        QMap<QString, QVariant> params = trackIds();
        params.insert(QStringLiteral("tool_name"), names.value(operation));
        params.insert(QStringLiteral("select_method"), QStringLiteral("主动选择"));
        track(QStringLiteral("ClickEditingPicturesPageToolBtn"), params);
    }
    if (operation == Fit || operation == OriginalSize) {
        pauseButtons({toolBar()->adaptBtn, toolBar()->restoreBtn});
        tipAtFitButtons(operation == Fit ? "ID_Image_ShowOriginalSize" : "ID_Image_ShowEindowSize");
    }
}

// --- Usage events and the mark of a new feature

void ImageEditorBase::track(const QString &event, QMap<QString, QVariant> params) const
{
    params.insert(QStringLiteral("entrance_page"), entrancePage());
    params.insert(QStringLiteral("is_from_classroom"), true);
    // Without a model the event still goes out, but lacks the school, the class and the role.
    if (const QPointer<Model> model = Model::getInstance()) {
        QMap<QString, QVariant> lesson;
        model->getCommonTrackParams(lesson);
        params.insert(QStringLiteral("school_id"), lesson.value(QStringLiteral("school_id")));
        params.insert(QStringLiteral("class_id"), lesson.value(QStringLiteral("lesson_id")));
        params.insert(QStringLiteral("class_role"), lesson.value(QStringLiteral("user_type")));
    }
    KvoTrack::instance()->track(event, params);
}

void ImageEditorBase::sendNewFeatureNotice()
{
    // The flag lets one notice out until clearNewFeatureNotice() resets it, however often this is
    // called.
    if (!std::exchange(m_hasNotice, true))
        NewFeature::getInstance()->sendNewFeatureNotice(FeatureKey);
}

void ImageEditorBase::clearNewFeatureNotice()
{
    if (std::exchange(m_hasNotice, false))
        NewFeature::getInstance()->clearNewFeatureNotice(FeatureKey);
}
