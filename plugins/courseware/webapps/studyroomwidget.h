#pragma once

#include "edupagewindow.h"

// The room for studying alone: a page of the web client. Nobody else sees this window.
class StudyRoomWidget final : public EduPageWindow
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(600, 400); // of the content, in reference units
    static const QString FileId; // there is one

    explicit StudyRoomWidget(QWidget *parent);
    ~StudyRoomWidget() override;

    void open(const QRect &area);

    void setAuthority(bool authority) override;

protected:
    bool readTail(StatusReader &status, const Received &received) override;
};
