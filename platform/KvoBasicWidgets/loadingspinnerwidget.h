#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QTimer>
#include <QWidget>

// A turning ring of lines, with a text below it. Hidden until it starts.
class LoadingSpinnerWidget final : public QWidget
{
    Q_OBJECT

public:
    // centreOnParent: it covers the parent and turns in its middle, else it stands in a layout of the
    // caller's. disableParent: then the parent takes neither mouse nor keys while it turns.
    explicit LoadingSpinnerWidget(QWidget *parent, bool centreOnParent = true, bool disableParent = true);

    // Pixels.
    void setInnerRadius(int radius);
    void setLineLength(int length);
    void setLineWidth(int width);
    void setBorderRaius(double radius); // of the lines' ends
    void setColor(const QColor &color); // of lines and text
    void setOpacity(double opacity); // of what covers the parent
    void setText(const QString &text, bool = false);

    void start();
    void stop();
    bool isSpinning() const { return m_timer.isActive(); }

    QSize sizeHint() const override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    int radius() const { return m_innerRadius + m_lineLength; }
    void reshape();
    void rest();

    const bool m_coversParent;
    const bool m_disablesParent;
    int m_innerRadius = 10;
    int m_lineLength = 10;
    int m_lineWidth = 3;
    double m_borderRadius = 1.5;
    double m_opacity = 0.0;
    QColor m_color = Qt::white;
    QString m_text;
    int m_step = 0;
    QElapsedTimer m_sinceStep; // until that step shows
    QTimer m_timer;
    QPointer<QWidget> m_focusBefore;
};
