#pragma once

#include <QPointer>
#include <QWidget>

#include <memory>

namespace Ui {
class SharingWidgetTool;
}

// The buttons of a window in the electronic classroom. They only report clicks; the list of open windows is
// the one thing that they show themselves.
class SharingWidgetTool final : public QWidget
{
    Q_OBJECT

public:
    explicit SharingWidgetTool(QWidget *parent);
    ~SharingWidgetTool() override;

    void setMaximised(bool maximised); // all windows fill the classroom
    void setPopupWidget(QWidget *popup) { m_popupWidget = popup; } // the list, owned by the caller
    void setListButtonAllowed(bool allowed);
    void setMinMaxVisible(bool visible);
    void setToolEnabled(bool enabled); // its own buttons also one by one: a window may add some for everybody
    void setCloseEnabled(bool enabled);
    void setMinMaxEnabled(bool enabled);
    bool setAvStyle(bool on); // wider spacing; answers whether the windows are maximised. For the client

signals:
    void minClicked();
    void fullClicked();
    void closeClicked();

protected:
    void hideEvent(QHideEvent *event) override;

private:
    void showPopup();

    const std::unique_ptr<Ui::SharingWidgetTool> ui;
    QPointer<QWidget> m_popupWidget;
    bool m_maximised = false;
    bool m_listButtonAllowed = true;
};
