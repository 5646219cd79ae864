/*
 * Builds the bar below the board, and keeps its background button and its page field in step with
 * the view. initBackgroundBar() has to run before everything else here, since the slots use the
 * widgets that it creates. The colour box holds the chosen colour, from which the button and the
 * view are painted. showPageLimit() sets m_pageLimit, by which typed page numbers are bounded; it
 * depends on whether the board is being edited.
 */
#include "edbeditorpreview.h"

#include "common/textid.h"
#include "toolpopups.h"

#include <KvoPainter/kvoxpainter.h>
#include <KvoUtils/doubleclicks.h>
#include <KvoWidgets/backgroundcolorbox.h>

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include <cmath>

namespace {

QPushButton *newButton(QWidget *parent, const char *name, const QString &text, const QString &style)
{
    auto *button = new QPushButton(text, parent);
    button->setObjectName(QString::fromLatin1(name));
    button->setFixedHeight(24);
    button->setStyleSheet(style);
    return button;
}

QString greenStyle(const QString &more)
{
    // The additions go into the normal state only. The other states replace just the background,
    // so padding and corners stay the same in all of them.
    return QStringLiteral("QPushButton{background: #009265; border: none; color: #FFFFFF; font-size: 12px;%1}"
                          "QPushButton:hover{background: #0C8962;}QPushButton:pressed{background: #00835A;}"
                          "QPushButton:disabled{background: #A6ACBB;}")
        .arg(more);
}

} // namespace

void EdbEditorPreview::initBackgroundBar()
{
    m_toolButtonGroup = new QButtonGroup(this);
    m_popups = new ToolPopups(this);

    m_bottomBar->setFixedHeight(48);
    m_bottomBar->setStyleSheet(QStringLiteral("QWidget{background-color: #FFFFFF; color: #333;}"));

    auto *title = new QLabel(trId("ID_Background"), m_bottomBar);
    title->setStyleSheet(QStringLiteral("color:#232323;"));
    m_backColorBtn = newButton(m_bottomBar, "m_backColorBtn", {},
        QStringLiteral(
            "QPushButton{border:1px solid #D3D3D3; border-radius:9px; background-color:#252525;}"));
    // Replaces the height that newButton() has set. With sides of 18 the radius of 9 makes the
    // button a circle.
    m_backColorBtn->setFixedSize(18, 18);
    m_backColorBtn->setToolTip(trId("ID_EdbEditorPreview_BackgroundColor"));
    connect(m_backColorBtn, &QPushButton::clicked, this, &EdbEditorPreview::backgroundColorBtnSlot);

    m_backColorBox = new BackgroundColorBox(this);
    m_backColorBox->setColor(1);
    // A click on the button and a new choice in the box end in the same slot, which takes the
    // colour from the box and needs nothing from the signal.
    connect(
        m_backColorBox, &BackgroundColorBox::colorChanged, this, &EdbEditorPreview::backgroundColorBtnSlot);
    // The place is worked out when it is asked for, in this window's coordinates. The box is
    // centred 75 to the right of the button's centre, and its lower edge lies half a bar's height
    // above it. With the button's centre at (80, 600), a bar of 48 and a box of 200 x 100, its
    // corner is at (80 + 75 - 100, 600 - 24 - 100) = (55, 476).
    m_popups->add({m_backColorBtn, m_backColorBox, [this] {
                       const QPoint button = m_backColorBtn->mapTo(this, m_backColorBtn->rect().center());
                       const QSize box = m_backColorBox->size();
                       return QPoint(button.x() + 75 - box.width() / 2,
                           button.y() - m_bottomBar->height() / 2 - box.height());
                   }});

    auto *layout = new QHBoxLayout(m_bottomBar);
    layout->setContentsMargins(20, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(title);
    layout->addSpacing(14);
    layout->addWidget(m_backColorBtn);
    // Takes the spare width, so that title and colour stay on the left and everything added later
    // on the right.
    layout->addStretch();
    addEditButtons(layout);
    addPageField(layout);
}

void EdbEditorPreview::addEditButtons(QBoxLayout *layout)
{
    m_EditCancelBtn = newButton(m_bottomBar, "m_EditCancelBtn", trId("ID_Cancel"),
        QStringLiteral(
            "QPushButton{background: #F7F7F7; border: 1px solid #DEDEDE; border-radius: 4px; "
            "color: #232323; font-size: 12px;}QPushButton:hover{background: #F6F6F6;}"
            "QPushButton:pressed{background: #F7F7F7;}QPushButton:disabled{background: #F7F7F7;}"));
    m_EditCancelBtn->setFixedWidth(60);
    connect(m_EditCancelBtn, &QPushButton::clicked, this, &EdbEditorPreview::EditCancelSaveSlot);

    // The frame has the buttons' green and its own round corners, so that both buttons and the
    // line between them look like one.
    m_saveBtnFrame = new QWidget(m_bottomBar);
    m_saveBtnFrame->setFixedHeight(24);
    m_saveBtnFrame->setStyleSheet(QStringLiteral(
        "QWidget{background:#009265;border-radius:3px;}QWidget:disabled{background:#A6ACBB;}"));

    // Without a text here, as the button is "Edit" at one time and "Save" at another.
    m_EditSaveBtn = newButton(m_saveBtnFrame, "m_EditSaveBtn", {},
        greenStyle(QStringLiteral("padding-left:20px;padding-right:20px;border-radius:3px;")));
    connect(m_EditSaveBtn, &QPushButton::clicked, this, &EdbEditorPreview::EditSaveSlot);
    ignoreDoubleClicks(m_EditSaveBtn); // on "Edit": "Save" is there by then
    m_saveSeparator = new QLabel(m_saveBtnFrame);
    m_saveSeparator->setFixedSize(1, 16);
    m_saveSeparator->setStyleSheet(
        QStringLiteral("QLabel{background:#29A37D;}QLabel:disabled{background:#C3C8D4;}"));
    m_EditSaveAsBtn = newButton(m_saveBtnFrame, "m_EditSaveAsBtn", QStringLiteral("..."),
        greenStyle(QStringLiteral("text-align:center; border-top-right-radius:4px;"
                                  "border-bottom-right-radius:4px;")));
    m_EditSaveAsBtn->setFixedWidth(20);
    connect(m_EditSaveAsBtn, &QPushButton::clicked, this, &EdbEditorPreview::EditSaveAsSlot);

    auto *saving = new QHBoxLayout(m_saveBtnFrame);
    saving->setContentsMargins(0, 0, 0, 0);
    saving->setSpacing(0);
    saving->addWidget(m_EditSaveBtn);
    saving->addWidget(m_saveSeparator);
    saving->addWidget(m_EditSaveAsBtn);

    layout->addWidget(m_EditCancelBtn);
    layout->addSpacing(10);
    layout->addWidget(m_saveBtnFrame);
    layout->addSpacing(20);
    // This window sees the events of these two before the buttons themselves do.
    for (QWidget *watched : {m_EditSaveBtn, m_EditCancelBtn})
        watched->installEventFilter(this);
}

void EdbEditorPreview::addPageField(QBoxLayout *layout)
{
    m_gotoPage = new QLineEdit(QStringLiteral("1"), m_bottomBar);
    m_gotoPage->setObjectName(QStringLiteral("m_gotoPage"));
    // Only a click puts the cursor here; the Tab key passes it by.
    m_gotoPage->setFocusPolicy(Qt::ClickFocus);
    m_gotoPage->setStyleSheet(
        QStringLiteral("QLineEdit{background-color: #FFFFFF; color: #232323; border: 1px solid #D3D3D3; "
                       "border-radius: 3px; font-size: 14px;}"));
    m_gotoPage->setAlignment(Qt::AlignCenter);
    m_gotoPage->setFixedSize(38, 22);
    // It belongs to the field and goes with it. Its upper end is set again by showPageLimit().
    m_pageValidator = new QIntValidator(1, MostPages, m_gotoPage);
    m_gotoPage->setValidator(m_pageValidator);
    m_gotoPage->installEventFilter(this);

    totalPageLabel = new QLabel(m_bottomBar);
    totalPageLabel->setObjectName(QStringLiteral("totalPageLabel"));
    totalPageLabel->setStyleSheet(
        QStringLiteral("QLabel{background-color: #FFFFFF; color: #232323; font-size: 14px;}"));

    layout->addWidget(m_gotoPage);
    layout->addWidget(totalPageLabel);
    layout->addSpacing(20);
}

// --- Background

void EdbEditorPreview::backgroundColorBtnSlot()
{
    // QColor(QRgb) ignores the alpha part, so the colour is opaque, and name() gives it in a form
    // that the style sheet understands.
    const QColor color(QRgb(m_backColorBox->getSelectedColor()));
    m_backColorBtn->setStyleSheet(
        QStringLiteral("QPushButton{border:1px solid #A6ACBB; border-radius:9px; background-color:%1;}")
            .arg(color.name()));
    m_edbView->setBackgroundBrush(color);
}

// Of the board that was loaded.
void EdbEditorPreview::showBackgroundColor()
{
    // The box has to know the colour first, because the slot reads it from there. The slot then
    // gives the view the same brush colour again.
    m_backColorBox->setSelectedColor(m_edbView->backgroundBrush().color());
    backgroundColorBtnSlot();
}

// --- Pages. They are counted from 1 here, and from 0 in the view.

void EdbEditorPreview::showPageLimit()
{
    // While viewing, the limit is the number of pages that the board has. Editing raises it to
    // MostPages, so that the user can go on to pages that don't exist yet; a board with more pages
    // than that keeps its own number.
    m_pageLimit = m_edbView->pageCount();
    if (m_isEditing)
        m_pageLimit = qMax(m_pageLimit, MostPages);
    m_edbView->setPageLimit(m_pageLimit);
    totalPageLabel->setText(QStringLiteral("   /   %1").arg(m_pageLimit));
    // The top isn't lowered to the limit while viewing: a number that is too large can still be
    // typed, and onPageNumChanged() brings it down.
    m_pageValidator->setTop(qMax(m_pageLimit, MostPages));
}

void EdbEditorPreview::onPageNumChanged()
{
    // toInt() gives 0 for an empty field, which becomes page 1. With a limit of 5, "9" becomes 5,
    // and the view goes to its page 4.
    const int page = qBound(1, m_gotoPage->text().toInt(), m_pageLimit);
    // Written back, as the number may have been bounded.
    m_gotoPage->setText(QString::number(page));
    m_edbView->gotoPage(page - 1);
}

void EdbEditorPreview::leftSwitchBtnSlot()
{
    m_edbView->previousPage();
}

void EdbEditorPreview::rightSwitchBtnSlot()
{
    m_edbView->nextPage();
}

void EdbEditorPreview::edbPageNumModifiedSlot(double page)
{
    // The position is rounded to tenths before the fraction is cut off. For 1.96 that is
    // round(29.6) / 10 = 3.0, shown as 3; for 1.9 it is 2.9, shown as 2.
    const int shown = int(std::round((page + 1) * 10) / 10); // nearly there counts
    m_gotoPage->setText(QString::number(qBound(1, shown, qMax(m_pageLimit, MostPages))));
}
