/*
 * Shows the eraser types as a column of checkable buttons in an exclusive group. The button ids
 * are the type values themselves, so a click is stored in the settings and emitted without
 * translation, and rememberedType() reads the same key back.
 */
#include "rubberselectwidgetnormal.h"

#include <KvoBase/kvosettings.h>
#include <KvoPainter/boardtoolbase.h>

#include <QButtonGroup>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

const QString TypeKey = QStringLiteral("rubberSize");

} // namespace

int RubberSelectWidgetNormal::rememberedType()
{
    // The stored number comes back without a range check; the constructor brings it into range.
    return KvoSettings::instance()->getSetting(TypeKey, BoardToolType::Small).toInt();
}

RubberSelectWidgetNormal::RubberSelectWidgetNormal(int type, QWidget *parent)
    : ToolPopup(parent)
    , m_types(new QButtonGroup(this))
{
    using namespace BoardToolType;
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(2);
    // Indexed by the type value, so the order must follow the enumeration.
    const QString names[]
        = {qtTrId("ID_EdbEditorPreview_EraseStrokes"), qtTrId("ID_EdbEditorPreview_EraserSmall"),
            qtTrId("ID_EdbEditorPreview_EraserMedium"), qtTrId("ID_EdbEditorPreview_EraserLarge")};
    for (int each = WholeStroke; each <= Large; ++each) {
        auto *button = new QToolButton(this);
        button->setText(names[each]);
        button->setCheckable(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        button->setStyleSheet(QStringLiteral(
            "QToolButton{border:none;border-radius:4px;background:transparent;color:#F5F5F5;font-size:12px;"
            "padding:7px 12px;}QToolButton:hover{background:#404040;}"
            "QToolButton:checked{background:#404040;color:#30BA78;}"));
        m_types->addButton(button, each);
        layout->addWidget(button);
    }
    // An unknown type takes the nearest end of the range, since button() would return null for it.
    m_types->button(qBound<int>(WholeStroke, type, Large))->setChecked(true);
    adjustSize();

    // idClicked comes from clicks, not from the setChecked() above, so opening the popup stores
    // nothing. A click on the button that is already checked emits again.
    connect(m_types, &QButtonGroup::idClicked, this, [this](int chosen) {
        KvoSettings::instance()->setSetting(TypeKey, chosen, true);
        emit rubberChanged(chosen);
    });
}

int RubberSelectWidgetNormal::getRubberType() const
{
    return m_types->checkedId();
}
