#pragma once

#include <QTimer>
#include <QWidget>

#include <memory>

class LoadingSpinnerWidget;
class QProgressBar;
class QPushButton;
class ScaledPicture;
namespace Ui {
class ImagePreview;
}

// Shows pictures outside a class, one after the other. The caller has their list: the window says where the
// user turns to, and keeps the last picture with its name until the next one is loaded.
class ImagePreview final : public QWidget
{
    Q_OBJECT

public:
    explicit ImagePreview(QWidget *parent = nullptr);
    ~ImagePreview() override;

    struct Download
    {
        QPushButton *button;
        QPushButton *menuButton;
        QProgressBar *progress;
    };
    Download download() const; // its caller downloads the file

    void setPageValue(int size, int index);
    void setPrintBtnIsVisible(bool visible);

    void startLoading(); // shows that one has to wait, if it takes a while
    void stopLoading();
    // Ends the loading. A null picture: there is none, only its name. canOperate: the user may share it.
    void load(const ScaledPicture &picture, bool canOperate, const QString &name);

signals:
    void changeImage(int page);
    void signalShareFile();

protected:
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void changeEvent(QEvent *event) override;

private:
    void setUpFrame();
    void setUpTools();
    void updateTools(double scale);
    void showWhole(); // small pictures keep their size
    void toggleSize();
    void toggleMaximized();
    void print();

    const std::unique_ptr<Ui::ImagePreview> ui;
    LoadingSpinnerWidget *m_spinner;
    QTimer m_spinnerDelay;
    int m_index = 0;
};
