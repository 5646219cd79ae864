#pragma once

#include "coursewarefiledetail/m3u8info.h"
#include "mediaformbase.h"

class QLabel;
class VideoArea;

// A video outside a class. A click on its picture stops it and lets it go on.
class VideoForm : public MediaFormBase
{
    Q_OBJECT

public:
    explicit VideoForm(QWidget *parent);

    // previewImageUrl: shown while it doesn't play; may be empty. m3u8Info: of an encrypted stream, which is
    // played in place of videoUrl; without a fileUrl there is none.
    void setUrl(const QString &videoUrl, const QString &previewImageUrl, const M3u8Info &m3u8Info);
    void setVideoSize(const QSize &size);

    QMargins contentMargins() const; // around the picture
    QWidget *outputWidget() const;

private:
    void showState(emPlayState state) override;
    void showError() override;

    VideoArea *m_area;
    QLabel *m_playIcon;
};
