/*
 * Runs the uploads of a picture one after the other. save() begins one, or notes that another is
 * wanted; whoever uploads answers through end(), which chooses between a second upload, a retry by
 * the timer and the function that waits. m_isSaving holds from upload() until end(), so without
 * that answer nothing would be saved any more.
 */
#include "picturesaver.h"

#include "common/textid.h"

#include <KvoWidgets/balloontipinroom.h>

#include <utility>

static constexpr int AgainMs = 5000;

PictureSaver::PictureSaver(QWidget *window, std::function<bool()> hasChanges, std::function<void()> upload)
    : m_window(window)
    , m_hasChanges(std::move(hasChanges))
    , m_upload(std::move(upload))
{
    m_again.setSingleShot(true);
    m_again.setInterval(AgainMs);
    QObject::connect(&m_again, &QTimer::timeout, &m_again, [this] { this->upload(); });
}

PictureSaver::~PictureSaver() = default;

void PictureSaver::save(std::function<void()> then)
{
    if (then)
        m_then = std::move(then);
    m_savesAgain = m_isSaving;
    m_mayRepeat = true;
    if (!m_isSaving)
        upload();
}

void PictureSaver::upload()
{
    m_isSaving = true;
    m_again.stop();
    m_upload();
}

bool PictureSaver::end(bool isSaved)
{
    m_isSaving = false;
    m_wasRefused = !isSaved;
    // The exchange stands first, so the flag is cleared even when m_then is set.
    const bool isAskedForAll = std::exchange(m_savesAgain, false) || m_then;
    if (!isSaved && m_insists) {
        // m_then stays for the try that succeeds.
        m_again.start();
        tellThatItWaits();
    } else if (!isSaved) {
        m_then = nullptr;
        return false;
    } else if (isAskedForAll && m_hasChanges() && std::exchange(m_mayRepeat, false)) {
        // m_mayRepeat is spent now: if strokes go on, the next end() runs m_then instead, unless
        // save() was called meanwhile.
        upload();
    } else if (m_then) {
        // Emptied before it runs, so the function may itself call save() with another one.
        std::exchange(m_then, nullptr)();
    }
    return true;
}

bool PictureSaver::isWaiting() const
{
    return m_notice;
}

void PictureSaver::tellThatItWaits()
{
    if (m_notice)
        return;
    m_notice = new BalloonTipInRoom(m_window);
    m_notice->disableAutoHide();
    m_notice->setObjectName(QStringLiteral("waitsForCloud"));
    m_notice->setTopmost();
    m_notice->setText(trId("ID_ImageEditor_TryingAgain"), Qt::PlainText);
    m_notice->show();
}

void PictureSaver::reset()
{
    m_then = nullptr;
    m_insists = false;
    m_again.stop();
    delete m_notice;
}
