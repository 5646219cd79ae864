/*
 * Offers a fixed row of swatches, of which at most one is checked, and keeps the current choice as
 * plain RGB.
 */
#include "backgroundcolorbox.h"

#include "colorswatch.h"

#include <QButtonGroup>
#include <QHBoxLayout>

namespace {

constexpr QRgb Colors[] = {0xFFFFFF, 0x252525, 0x1D4B3A, 0x1F3A5F, 0xF4EFDD, 0xDDEBDD};

}

BackgroundColorBox::BackgroundColorBox(QWidget *parent)
    : ToolPopup(parent)
    , m_colors(new QButtonGroup(this))
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(4);
    for (QRgb color : Colors) {
        auto *swatch = new ColorSwatch(QColor(color), this);
        // Its id is the number of buttons so far, hence its index in Colors.
        m_colors->addButton(swatch, m_colors->buttons().size());
        layout->addWidget(swatch);
    }
    setColor(0);
    adjustSize();

    connect(m_colors, &QButtonGroup::idClicked, this, [this](int index) {
        m_color = Colors[index];
        emit colorChanged(getSelectedColor());
    });
}

void BackgroundColorBox::setColor(int index)
{
    setSelectedColor(QColor(Colors[index]));
}

// Emits no colorChanged(); only a click does.
void BackgroundColorBox::setSelectedColor(const QColor &color)
{
    m_color = color.rgb() & RGB_MASK;
    // An exclusive group won't uncheck its last checked button, so a color outside the box could
    // not clear the choice.
    m_colors->setExclusive(false);
    for (QAbstractButton *swatch : m_colors->buttons())
        swatch->setChecked((static_cast<ColorSwatch *>(swatch)->color().rgb() & RGB_MASK) == m_color);
    m_colors->setExclusive(true);
}
