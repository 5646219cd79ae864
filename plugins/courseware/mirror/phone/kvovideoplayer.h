#pragma once

#include <QImage>
#include <QLabel>
#include <QScrollArea>

#include <memory>

class QStackedLayout;
class ScreenShareCapture;

// Shows the pictures of a phone, and the class what it shows. A guide stands in their place until there is
// one.
class KvoVideoPlayer final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoVideoPlayer(QWidget *parent);

    void setImage(const QImage &image); // null: the guide
    void setGuideWidget(QWidget *widget);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void fitPicture();

    QStackedLayout *const m_pages;
    QScrollArea m_scrollArea;
    QLabel m_label; // the class sees it
    QWidget *m_guideWidget = nullptr;
    std::shared_ptr<ScreenShareCapture> m_capture;
    QImage m_image;
};
