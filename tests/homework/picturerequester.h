#pragma once

#include <sharingwidget/sharingwidget.h>
#include <support/testsharewidget.h>

#include <KvoHomework/examimageeditorpod.h>

#include <QVBoxLayout>

// Stands for a page of the learning management system that has pictures edited. The others don't see it.
class PictureRequester final : public SharingWidget
{
    Q_OBJECT

public:
    explicit PictureRequester(QWidget *parent)
        : SharingWidget(TestShareWidget::Type, FileKey(), parent, false)
    {
        m_sharingEnabled = false;
        m_containerLayout->addWidget(m_titleBar);
    }

    void enableMasKShow(bool enable, QSharedPointer<OpaqueCommonPod>) override { isMasked = enable; }
    bool refreshHomeworkImageArray(QJsonArray images, QSharedPointer<OpaqueCommonPod>) override
    {
        homework = images;
        return true;
    }
    bool refreshImageArray(QJsonObject images, QSharedPointer<OpaqueCommonPod>) override
    {
        exam = images;
        return true;
    }

    // What came back last, also when the page has closed since.
    inline static QJsonArray homework;
    inline static QJsonObject exam;
    inline static bool isMasked = false; // while its pictures are edited

signals:
    void askForHomework(QJsonArray list, int index, bool isEnableEdit, bool, QSharedPointer<OpaqueCommonPod>);
    void askForExam(QString exam, bool isEdit);
    void askForExamByPod(QSharedPointer<ExamImageEditorPod> pod);
};
