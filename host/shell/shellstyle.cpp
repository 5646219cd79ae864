#include "shellstyle.h"

#include <QApplication>
#include <QFile>
#include <QLayout>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleOption>
#include <QTextDocument>
#include <QToolButton>
#include <QToolTip>

namespace {

// Tool tips look alike on the client's panels and on shared windows, whose style sheets say nothing of them.
class ClientStyle final : public QProxyStyle
{
public:
    ClientStyle()
        : QProxyStyle(QStringLiteral("fusion"))
    { }

    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
        const QWidget *widget) const override
    {
        if (element != PE_PanelTipLabel) {
            QProxyStyle::drawPrimitive(element, option, painter, widget);
            return;
        }
        painter->fillRect(option->rect, QColor(0x454D5D));
        painter->fillRect(option->rect.adjusted(1, 1, -1, -1), option->palette.toolTipBase());
    }

    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
        QStyleHintReturn *returnData) const override
    {
        // The system's would look foreign.
        return hint == SH_DialogButtonBox_ButtonsHaveIcons
            ? 0
            : QProxyStyle::styleHint(hint, option, widget, returnData);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override
    {
        return metric == PM_ToolTipLabelFrameWidth ? 5 : QProxyStyle::pixelMetric(metric, option, widget);
    }
};

} // namespace

void ShellStyle::apply(QApplication &application)
{
    QApplication::setStyle(new ClientStyle);
    QApplication::setWindowIcon(icon(QStringLiteral("logo")));

    QFont font(QStringLiteral("Inter"));
    font.setPixelSize(13);
    application.setFont(font);

    const QColor text(0xE8EAF0), dimmed(0x6B7486), accent(0x3F7CFF);
    QPalette palette;
    palette.setColor(QPalette::Window, 0x20242E);
    palette.setColor(QPalette::Base, 0x181B22);
    palette.setColor(QPalette::AlternateBase, 0x20242E);
    palette.setColor(QPalette::Button, 0x2C323E);
    palette.setColor(QPalette::ToolTipBase, 0x2C323E);
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::Link, accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    for (const auto role :
        {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
        palette.setColor(role, text);
        palette.setColor(QPalette::Disabled, role, dimmed);
    }
    palette.setColor(QPalette::PlaceholderText, dimmed);
    application.setPalette(palette);
    QToolTip::setPalette(palette);
    QToolTip::setFont(font);
}

void ShellStyle::apply(QWidget *panel)
{
    QFile file(QStringLiteral(":/desktop/desktop.qss"));
    if (file.open(QIODevice::ReadOnly))
        panel->setStyleSheet(QString::fromUtf8(file.readAll()));
    panel->setAttribute(Qt::WA_StyledBackground);
}

QIcon ShellStyle::icon(const QString &name)
{
    return QIcon(QStringLiteral(":/desktop/images/%1.svg").arg(name));
}

QToolButton *ShellStyle::addButton(QLayout *layout, const QString &iconName, const QString &toolTip)
{
    QToolButton *button = addButton(layout, icon(iconName), toolTip);
    button->setObjectName(iconName + QStringLiteral("Button"));
    return button;
}

QToolButton *ShellStyle::addButton(QLayout *layout, const QIcon &icon, const QString &toolTip)
{
    auto *button = new QToolButton;
    button->setIcon(icon);
    button->setToolTip(toolTip);
    button->setAccessibleName(toolTip);
    button->setFocusPolicy(Qt::NoFocus); // keys belong to the shared windows
    layout->addWidget(button);
    return button;
}

QString ShellStyle::plainToolTip(const QString &text)
{
    constexpr int LongestLine = 80;
    return Qt::convertFromPlainText(
        text, text.size() > LongestLine ? Qt::WhiteSpaceNormal : Qt::WhiteSpaceNoWrap);
}
