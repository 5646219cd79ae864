#pragma once

#include <QJsonObject>
#include <QList>
#include <QMetaType>
#include <QString>

// One picture of an exam on its way back to the cloud.
struct ImageInfo
{
    enum Status { Saved = 1, Uploaded, Failed };

    QString imgUrl; // the file on this computer, then the address on the server
    int status = 0;
    int index = 0; // in the list of its question
    QString imageKey;
};

struct QuestionList
{
    int questionId = 0;
    QList<ImageInfo> imgList;
};

Q_DECLARE_METATYPE(ImageInfo)

// The pictures of one exam that an editor has uploaded and not yet reported to the page that asked for them.
class ExamUploadObject final
{
public:
    // In place of the same picture's earlier one. Another exam starts afresh.
    void changeExamImageItem(int examId, int questionId, const ImageInfo &info);

    bool isValidCommitExamEditImgsInfo() const { return !m_questions.isEmpty(); }
    // Hands the report out, once:
    // {"examId", "longTerm", "questionList": [{"questionId",
    //     "imgList": [{"imgUrl", "status", "index", "imageKey"}]}]}
    QJsonObject getCommitExamEditImgsInfo();

private:
    int m_examId = 0;
    QList<QuestionList> m_questions;
};
