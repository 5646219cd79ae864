#pragma once

#include "textid.h"

#include <KvoBasicWidgets/kvomessagebox.h>

#include <QDebug>

#include <algorithm>

// All questions, warnings and notices of the plugin. Theme 0 in class, 1 in previews and editors.
//
// information(), question() and warning() serve other events while the box is open: afterwards the caller's
// own window may be gone.
template <int N>
class ThemeMessageBox final : public KvoMessageBox
{
public:
    ThemeMessageBox(QWidget *parent, const QString &title, const QString &text, StandardButtons buttons,
        StandardButton defaultButton, const QSharedPointer<CustomMessageBoxPod> &content = {})
        : KvoMessageBox(
            parent, static_cast<KvoMessageBox::Theme>(N), title, text, buttons, defaultButton, content)
    {
        qInfo() << "message box:" << title << text;
    }

    // Not yet shown; deletes itself when it closes.
    static ThemeMessageBox *create(QWidget *parent, const QString &title, const QString &text,
        StandardButtons buttons, StandardButton defaultButton,
        const QSharedPointer<CustomMessageBoxPod> &content = {})
    {
        auto *box = new ThemeMessageBox(parent, title, text, buttons, defaultButton, content);
        box->setAttribute(Qt::WA_DeleteOnClose);
        return box;
    }

    static StandardButton information(QWidget *parent, const QString &title, const QString &text,
        StandardButtons buttons = QMessageBox::Ok, StandardButton defaultButton = QMessageBox::NoButton)
    {
        return run("information", parent, title, text, buttons, defaultButton);
    }

    static StandardButton question(QWidget *parent, const QString &title, const QString &text,
        StandardButtons buttons = QMessageBox::Yes | QMessageBox::No,
        StandardButton defaultButton = QMessageBox::Yes)
    {
        return run("question", parent, title, text, buttons, defaultButton);
    }

    // Whether the user goes on although something is lost. Enter keeps it.
    static bool acceptsLoss(QWidget *parent, const QString &question)
    {
        return ThemeMessageBox::question(
                   parent, trId("ID_Question"), question, QMessageBox::Yes | QMessageBox::No, QMessageBox::No)
            == QMessageBox::Yes;
    }

    // Whether to go on with work that was left unsaved. Yes; No keeps it until it is asked about again;
    // Discard deletes it.
    static StandardButton offerUnsaved(QWidget *parent, const QString &title, const QString &text,
        StandardButton defaultButton = QMessageBox::Yes)
    {
        auto *box = create(
            parent, title, text, QMessageBox::Yes | QMessageBox::No | QMessageBox::Discard, defaultButton);
        box->button(QMessageBox::Discard)->setText(trId("ID_UnsavedWork_Delete"));
        return StandardButton(box->exec());
    }

    static StandardButton warning(QWidget *parent, const QString &title, const QString &text,
        StandardButtons buttons = QMessageBox::Ok, StandardButton defaultButton = QMessageBox::NoButton)
    {
        return run("warning", parent, title, text, buttons, defaultButton);
    }

    // Spoken commands still reach a window then, but mouse and keyboard don't.
    static bool isOpenFor(const QWidget *window)
    {
        const auto boxes = window->findChildren<KvoMessageBox *>(QString(), Qt::FindDirectChildrenOnly);
        return std::any_of(boxes.begin(), boxes.end(), [](const QWidget *box) { return box->isVisible(); });
    }

private:
    static StandardButton run(const char *kind, QWidget *parent, const QString &title, const QString &text,
        StandardButtons buttons, StandardButton defaultButton)
    {
        auto *box = create(parent, title, text, buttons, defaultButton);
        qInfo() << kind << "asks:" << title << text;
        const auto answer = StandardButton(box->exec());
        qInfo() << kind << "answered:" << title << text;
        return answer;
    }
};
