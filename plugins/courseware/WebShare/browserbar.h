#pragma once

#include <QPointer>
#include <QVector>
#include <QWidget>

#include <array>

class KvoWebView;
class QHBoxLayout;
class QPushButton;
class WebShareSearchLineEdit;

// The buttons of a shared browser and its address line. Where they have no room beside each other, the least
// needed ones are left out.
class BrowserBar final : public QWidget
{
    Q_OBJECT

public:
    enum Button { Back, Forward, Reload, Stop, QrCode, Home, Find };

    // isLarge: for the big touch screens of the electronic classroom.
    BrowserBar(WebShareSearchLineEdit *addressLine, bool isLarge, QWidget *parent);

    QPushButton *button(Button button) const { return m_buttons[button]; }
    WebShareSearchLineEdit *addressLine() const { return m_addressLine; }
    void prepend(QWidget *widget);
    void append(QWidget *widget, int spacing = 0); // at its end
    void insertBeforeFind(QWidget *widget); // less needed than the others but those for finding
    void setMostNeeded(const QWidget *control);
    void keepTogether(const QWidget *control, QWidget *other); // neither is shown alone
    void setWanted(const QWidget *control, bool isWanted); // in place of setVisible()

    void setPage(KvoWebView *page); // that the buttons move
    void setLoading(bool loading); // there is something to stop, else to load again
    void applyAddressBarVisibility(bool visible); // with the buttons that lead elsewhere
    void applyEgameTitleBar(); // without anything that leads elsewhere
    void showOnlyNavigation(); // for who works on a page that he was given
    void updateNavigation();
    void setPageShown(bool isShown); // else what leads elsewhere would do so out of sight
    void setBookmark(bool isShown, bool isMarked);

protected:
    bool event(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    struct Control
    {
        QWidget *widget;
        bool isWanted;
        QWidget *other = nullptr; // shown with it
    };

    Control takeControl(const QWidget *widget);
    void fit();

    const bool m_isLarge;
    std::array<QPushButton *, Find + 1> m_buttons;
    WebShareSearchLineEdit *const m_addressLine;
    QHBoxLayout *const m_layout;
    QVector<Control> m_controls; // the most needed first
    bool m_isGame = false;
    bool m_isPageShown = true;
    QPointer<KvoWebView> m_page;
};
