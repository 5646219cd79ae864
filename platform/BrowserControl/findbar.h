#pragma once

#include <QFrame>

class QLabel;
class QLineEdit;
class QToolButton;

// Searches a page's text.
class FindBar final : public QFrame
{
    Q_OBJECT

public:
    explicit FindBar(QWidget *parent);

    void open(); // with the last text selected
    void close();
    void setMatches(int count);
    void setDark(bool dark);

signals:
    void searched(const QString &text, bool backwards); // empty: the search has ended

protected:
    void keyPressEvent(QKeyEvent *event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void search(bool backwards);

    QLineEdit *m_text;
    QLabel *m_matches;
};
