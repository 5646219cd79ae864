#pragma once

#include <KvoWidgets/kvoshadowwindow.h>

#include <QPointer>

#include <memory>

class H5PptWidget;
namespace Ui {
class PptNoteWidget;
}

// A small window of the user's own with the speaker note of the slide that a slide window shows. The next one
// opens where the user has left the last.
class PptNoteWidget final : public KvoShadowWindow<QWidget>
{
    Q_OBJECT

public:
    // The one window for all decks. pos: of its corner on the screen, when it has to move.
    static void showFor(H5PptWidget *pptWidget, QWidget *parent, bool needMove, const QPoint &pos);
    static void hideFor(const H5PptWidget *pptWidget); // when it shows that deck's notes

    explicit PptNoteWidget(QWidget *parent);
    ~PptNoteWidget() override;

    void setPptWidget(H5PptWidget *pptWidget); // also to show its next slide
    H5PptWidget *pptWidget() const { return m_pptWidget; }

protected:
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void placeOnScreen();
    void setNoteInfo(const QString &title, const QString &note, int currentPage, int pageCount);
    void updateTitle();

    const std::unique_ptr<Ui::PptNoteWidget> ui;
    QPointer<H5PptWidget> m_pptWidget;
    QString m_title;
};
