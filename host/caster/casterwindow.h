/*
 * Declares the window that holds a client, the form's fields and the sources of picture and sound.
 * The fields are owned by the window as its children, the page by m_page.
 */
#pragma once

#include "castclient.h"
#include "tune.h"

#include <QTimer>
#include <QWidget>

#include <memory>

class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class SamplePage;

// Where the user says to which class he casts, and what.
class CasterWindow final : public QWidget
{
    Q_OBJECT

public:
    struct Wishes
    {
        QString address;
        QString code;
        QString name;
        int type = 0; // KvoAirPlayerSenderConnectionInfo::type
        bool castsScreen = false; // else a sample page
        bool hasSound = false;
    };

    explicit CasterWindow(const Wishes &wishes);
    // Defined where SamplePage is complete, which unique_ptr needs to delete it.
    ~CasterWindow() override;

    void cast();

private:
    void onRefused(CastSocket::Kind reason);
    void onInput(const CastInput &input);
    void setCasting(bool casting);
    void capture();

    CastClient m_client;
    QLineEdit *m_code;
    QLineEdit *m_address;
    QLineEdit *m_name;
    QComboBox *m_type;
    QComboBox *m_content;
    QCheckBox *m_sound;
    QPushButton *m_button;
    QLabel *m_state;
    std::unique_ptr<SamplePage> m_page;
    QTimer m_captureTimer;
    // The picture given to the client last; null after each change of shown.
    QImage m_last;
    Tune m_tune;
    QTimer m_soundTimer;
};
