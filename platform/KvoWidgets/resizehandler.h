#pragma once

#include <QMargins>
#include <QObject>
#include <QPointer>
#include <QRect>
#include <QWidget>

// Lets the user resize a widget by the band around its content. The widget still gets every event.
class ResizeHandler final : public QObject
{
    Q_OBJECT

public:
    explicit ResizeHandler(QObject *parent);

    void setTargetWidget(QWidget *target, const QMargins &band);
    // In the coordinates of the target's parent.
    void setAllowedRect(const QRect &rect) { m_allowedRect = rect; }
    void setEnabled(bool enabled);
    bool isEnabled() const { return m_enabled; }

signals:
    void resolutionChanged(QRect newRect, QRect oldRect); // once, when the button was released

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    Qt::Edges edgesAt(const QPoint &pos) const;
    void resizeTo(const QPoint &globalPos);
    void finish();

    QWidget *m_target = nullptr;
    QMargins m_band;
    QRect m_allowedRect;
    bool m_enabled = true;
    Qt::Edges m_edges; // under the mouse while it resizes
    QPoint m_pressPos; // global
    QRect m_startGeometry;
};
