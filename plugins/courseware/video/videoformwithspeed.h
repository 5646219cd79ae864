#pragma once

#include "videoform.h"

// With a list of speeds, for homework.
class VideoFormWithSpeed final : public VideoForm
{
    Q_OBJECT

public:
    explicit VideoFormWithSpeed(QWidget *parent);
};
