#pragma once

#include <QImage>
#include <QWidget>

#include <atomic>
#include <memory>
#include <vector>

struct mpv_handle;
struct mpv_render_context;

// Shows the picture of a player. The player draws into memory at the widget's size, so other widgets can lie
// over it.
class VideoSurface final : public QWidget
{
    Q_OBJECT

public:
    explicit VideoSurface(QWidget *parent = nullptr);
    ~VideoSurface() override;

    // Before the player loads its file.
    void attach(const std::shared_ptr<mpv_handle> &player);
    void detach();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    struct Free
    {
        std::shared_ptr<mpv_handle> player; // which ends after it

        void operator()(mpv_render_context *context) const;
    };

    void onUpdate();
    void draw();

    std::atomic_bool m_isUpdateDue = false;
    std::unique_ptr<mpv_render_context, Free> m_context;
    std::vector<uchar> m_memory;
    QImage m_picture; // in m_memory
    bool m_hasPicture = false;
    bool m_isStale = false; // a picture came while nobody could see it, or the size has changed
};
