#pragma once

#include <KvoBase/opaquecommonpod.h>

// What a page of the learning management system asks for when it wants pictures of an exam edited.
class ExamImageEditorPod final
{
public:
    QString examJson;
    bool isEdit = false;
    QSharedPointer<OpaqueCommonPod> context; // may be null; its first value comes back with the pictures
};

Q_DECLARE_METATYPE(QSharedPointer<ExamImageEditorPod>)
