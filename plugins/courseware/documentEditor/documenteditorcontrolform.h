#pragma once

#include "codeEditor/editorcontrolbar.h"

// The bar under an online document. The page saves by itself: the save button is for services where it
// doesn't.
class DocumentEditorControlForm final : public EditorControlBar
{
    Q_OBJECT

public:
    explicit DocumentEditorControlForm(QWidget *parent);

public slots:
    void setSaveButtonEnabled(bool done);
};
