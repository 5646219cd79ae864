#pragma once

#include "pagewindow.h"

class KvoWebView;
class QHBoxLayout;

// A window with a web page that every member uses for himself, and buttons for it in the window's bar.
class EduPageWindow : public PageWindow
{
    Q_OBJECT

protected:
    EduPageWindow(WidgetType type, FileKey key, QWidget *parent);

    // What the buttons show: names of pictures.
    struct Look
    {
        const char *normal, *hover, *disabled;
    };
    QToolButton *createButton(const QString &name, const Look &look);
    QToolButton *createActionButton(const QString &name, int webAction, const Look &look);
    QToolButton *createReloadButton();
    QWidget *createSeparator();
    void placeBeforeWindowButtons(const QVector<QWidget *> &controls);

    void setUsable(bool usable); // page and buttons

    void writeTail(StatusWriter &status) override;

    KvoWebView *const m_webView;
    QString m_eduContent; // tells the others which page

private:
    void adjustNavigateBtnState();

    QVector<QToolButton *> m_actionButtons;
    bool m_isUsable = true;
};
