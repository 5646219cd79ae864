#include "documenteditorform.h"

#include "common/notbuilt.h"

DocumentEditorForm::DocumentEditorForm(QWidget *parent)
    : StyledWidget(parent)
{ }

DocumentEditorForm::~DocumentEditorForm() = default;

void DocumentEditorForm::setFileLocation(const QUrl &, const QString &)
{
    notBuilt("DocumentEditorForm::setFileLocation");
}

void DocumentEditorForm::setUserFileId(quint64) { }
