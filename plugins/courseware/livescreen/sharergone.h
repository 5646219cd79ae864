#pragma once

#include <QFrame>

#include <functional>

class QPushButton;

// Says over a live picture that whoever shows it isn't in the class, and lets others go on in his place.
class SharerGone final : public QFrame
{
    Q_OBJECT

public:
    explicit SharerGone(QWidget *picture); // lies beside it, over all that lies on it

    void watch(quint64 uid, uchar clientId); // uid 0: nobody
    void offerToGoOn(const std::function<bool()> &mayGoOn, const std::function<void()> &goOn);

signals:
    void left();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void follow();

    QWidget *const m_picture;
    QPushButton *const m_goOn;
    std::function<bool()> m_mayGoOn;
    quint64 m_uid = 0;
    uchar m_clientId = 0;
};
