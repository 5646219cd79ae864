/*
 * Declares a media form for a sound opened by its address, with one label serving as both picture
 * and error display.
 */
#pragma once

#include "mediaformbase.h"

class QLabel;

// Sound outside a class.
class AudioForm final : public MediaFormBase
{
    Q_OBJECT

public:
    explicit AudioForm(QWidget *parent);

    void setUrl(const QString &url);
    QWidget *outputWidget() const;

private:
    QWidget *makeSpeedBox();
    void showState(emPlayState state) override;
    void showError() override;

    QLabel *m_picture;
};
