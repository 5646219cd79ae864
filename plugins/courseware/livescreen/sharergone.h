#pragma once

#include <QFrame>

#include <functional>

class QLabel;
class QPushButton;

// Says over a live picture that whoever shows it isn't in the class, or may not go on, and lets others do so.
class SharerGone final : public QFrame
{
    Q_OBJECT

public:
    explicit SharerGone(QWidget *picture); // lies beside it, over all that lies on it

    void watch(quint64 uid, uchar clientId); // uid 0: nobody
    // needsAuthority: without it, whoever shows the picture only watches, too.
    void offerToGoOn(
        const std::function<bool()> &mayGoOn, const std::function<void()> &goOn, bool needsAuthority);

signals:
    void left();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void follow();
    bool isStuck() const; // nobody can go on, but this member may take over

    QWidget *const m_picture;
    QLabel *const m_text;
    QPushButton *const m_goOn;
    std::function<bool()> m_mayGoOn;
    bool m_needsAuthority = false;
    quint64 m_uid = 0;
    uchar m_clientId = 0;
};
