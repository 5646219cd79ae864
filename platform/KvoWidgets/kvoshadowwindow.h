#pragma once

#include <QMargins>
#include <QVBoxLayout>
#include <QWidget>

// Paints the soft shadow of a window into its margins.
class ShadowWindowContainer final : public QWidget
{
    Q_OBJECT

public:
    ShadowWindowContainer(QWidget *window, const QMargins &shadow, int);

    QWidget *contentWidget() const { return m_content; }

    // Whether the desktop lets shine through what lies below a window: else a shadow is a black frame. Asks
    // the desktop each time.
    static bool areWindowsBlended();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    QWidget *m_content;
    const bool m_isBlended;
};

// A window without a frame of the system, with a shadow of its own. What it shows goes into contentLayout().
template <class Base>
class KvoShadowWindow : public Base
{
public:
    KvoShadowWindow(QWidget *parent, const QMargins &shadow, int look)
        : Base(parent)
        , m_container(new ShadowWindowContainer(this, shadow, look))
    {
        auto *layout = new QVBoxLayout(this);
        layout->setSpacing(0);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_container);
        this->setAttribute(Qt::WA_TranslucentBackground);
        this->setContentsMargins(0, 0, 0, 0);
    }

    QWidget *contentWidget() const { return m_container->contentWidget(); }
    QBoxLayout *contentLayout() const { return static_cast<QBoxLayout *>(contentWidget()->layout()); }

private:
    ShadowWindowContainer *m_container;
};
