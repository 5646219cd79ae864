/*
 * Gives the editor bar its text for synchronous scrolling and hides the save button; enabling that
 * button doesn't show it.
 */
#include "documenteditorcontrolform.h"

#include "common/textid.h"

#include <QPushButton>

DocumentEditorControlForm::DocumentEditorControlForm(QWidget *parent)
    : EditorControlBar(trId("ID_Syncscroll"), parent)
{
    setSaveButtonVisible(false);
}

void DocumentEditorControlForm::setSaveButtonEnabled(bool done)
{
    m_saveButton->setEnabled(done);
}
