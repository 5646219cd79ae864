#pragma once

#include <QDialog>
#include <QPointer>

class PlaceKeeper;
class QLabel;
class QVBoxLayout;

// A dialog without the system's frame: the client's own title with a close button, and the content below. It
// is as large as its content.
class TitledDialog : public QDialog
{
    Q_OBJECT

public:
    enum Theme {
        Classroom = 0, // dark
        Light = 1,
    };

    int exec() override;
    void setTitleText(const QString &title);

protected:
    TitledDialog(QWidget *parent, Theme theme, const QString &title, Qt::WindowFlags flags = {});

    void setContent(QLayout *content);
    virtual void closePressed() { reject(); }

    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void changeEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QLabel *m_title;
    QVBoxLayout *m_layout;
    QPointer<PlaceKeeper> m_placeKeeper;
    bool m_isBlocked = false; // by a dialog that was opened later
};
