#pragma once

#include "editorcontrolbar.h"

class ComboBoxInRoom;

// The bar under a code editor: also the language.
class CodeEditorControlForm final : public EditorControlBar
{
    Q_OBJECT

public:
    explicit CodeEditorControlForm(QWidget *parent);

    void initLanguageList(const QStringList &list);
    void fitLanguage(); // when other controls in its row have come or gone: it shows where there is room
    bool isSaveButtonAvailable() const; // it shows, and nothing is being saved

public slots:
    void setLanguage(const QString &name); // without a signal
    void setSaveButtonStatus(bool done);
    void setAuthority(bool authority) override;

signals:
    void signalLanguageClicked(const QString &name);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    ComboBoxInRoom *m_language;
};
