/*
 * Collects the edited pictures of one exam by question and hands them out as a JSON report, which
 * empties the collection.
 */
#include "examuploadobject.h"

#include <QJsonArray>

#include <algorithm>

void ExamUploadObject::changeExamImageItem(int examId, int questionId, const ImageInfo &info)
{
    // With pictures of exam 5 still held, one of exam 6 drops them: a report names a single exam.
    if (examId != m_examId)
        m_questions.clear();
    m_examId = examId;

    const auto isQuestion = [&](const QuestionList &question) { return question.questionId == questionId; };
    auto question = std::find_if(m_questions.begin(), m_questions.end(), isQuestion);
    // insert() returns an iterator to the new entry. The old one is no longer valid once the list
    // has changed, and the code below needs the question.
    if (question == m_questions.end())
        question = m_questions.insert(question, QuestionList{questionId, {}});

    const auto isImage = [&](const ImageInfo &known) { return known.index == info.index; };
    const auto image = std::find_if(question->imgList.begin(), question->imgList.end(), isImage);
    // The index identifies a picture within its question: a second one with index 2 takes the
    // place of the first, and the order stays that of first arrival.
    if (image == question->imgList.end())
        question->imgList.append(info);
    else
        *image = info;
}

QJsonObject ExamUploadObject::getCommitExamEditImgsInfo()
{
    QJsonArray questions;
    for (const QuestionList &question : qAsConst(m_questions)) {
        QJsonArray images;
        for (const ImageInfo &image : question.imgList) {
            images.append(QJsonObject{{QStringLiteral("imgUrl"), image.imgUrl},
                {QStringLiteral("status"), image.status}, {QStringLiteral("index"), image.index},
                {QStringLiteral("imageKey"), image.imageKey}});
        }
        questions.append(QJsonObject{
            {QStringLiteral("questionId"), question.questionId}, {QStringLiteral("imgList"), images}});
    }
    // The exam's id stays. A second call would report it with an empty questionList, so
    // isValidCommitExamEditImgsInfo() is to be asked first.
    m_questions.clear();
    return {{QStringLiteral("examId"), m_examId}, {QStringLiteral("longTerm"), false},
        {QStringLiteral("questionList"), questions}};
}
