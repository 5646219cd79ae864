#pragma once

#include "codeEditor/editorcontrolbar.h"

// The bar under an online document. Here the page saves by itself: the save button, and what enables it, is
// for clients where it doesn't.
class DocumentEditorControlForm final : public EditorControlBar
{
    Q_OBJECT

public:
    explicit DocumentEditorControlForm(QWidget *parent);

public slots:
    void setSaveButtonEnabled(bool done); // for the client
};
