// The sound of the page, for the class.

#include "websharewidget.h"

#include "common/textid.h"
#include "WebShare/browserbar.h"
#include "WebShare/websharesender.h"

#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/stylesheetfactory.h>
#include <LinkEngine/model.h>
#include <LinkEngine/otherdevicehardwaremgrimplement.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QCheckBox>

void WebShareWidget::addShareSoundBox()
{
    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    m_shareSoundBox = new QCheckBox(trId("ID_kvomirror_ShareSound"), m_bar);
    m_shareSoundBox->setObjectName(QStringLiteral("shareSoundBox"));
    m_shareSoundBox->setStyleSheet(m_widgetMgr->isEClassroomMode() ? styles->eClassroomCheckBoxStyleSheet()
                                                                   : styles->checkBoxStyleSheet());
    m_shareSoundBox->setChecked(m_isShareAudio);
    m_bar->insertBeforeFind(m_shareSoundBox);
    m_bar->setWanted(m_shareSoundBox, m_webShowType != Titled && !isLocal());
    // clicked comes from the user's press and not from setChecked, so code that changes the box
    // has to call onAudioShare or updateShareAudio itself.
    connect(m_shareSoundBox, &QCheckBox::clicked, this, &WebShareWidget::onAudioShare);
    updateShareAudio();

    connect(OtherDeviceHardwareMgrImplement::getInstance(),
        &OtherDeviceHardwareMgrImplement::signalCurrentMicDeviceClientChange, this,
        &WebShareWidget::onMicDeviceClientChange);
    // The signal above tells of changes only, so the present device is asked for once here.
    if (const QPointer<Model> model = Model::getInstance())
        onMicDeviceClientChange(
            Model::getLocalUserId(), model->getCurrentMicDeviceClientID(Model::getLocalUserId()));
}

void WebShareWidget::onAudioShare()
{
    // First the box's state goes into m_isShareAudio, then the status is sent, which carries that
    // field. The other way round the class would get the old value.
    updateShareAudio();
    sendStatus();
}

void WebShareWidget::updateShareAudio()
{
    // The box is the source of the state: the field, the audio flag of the browser and the sharing
    // under this window's file id all follow it.
    m_isShareAudio = m_shareSoundBox->isChecked();
    ShareAudioInfo sound(fileId());
    m_sender->webView()->SetAudioFlag(m_isShareAudio ? QCefWebPage::SharedAudio : 0);
    if (m_isShareAudio)
        sound.startShareAudio();
    else
        sound.stopShareAudio();
}

void WebShareWidget::onBackInClass()
{
    // Applies the box's state again after the break. The box is built together with the browser,
    // so m_sender also tells that there is one.
    if (m_sender)
        updateShareAudio();
    BrowserWindowBase::onBackInClass();
}

// Sound goes out from the device that has the user's microphone.
void WebShareWidget::onMicDeviceClientChange(quint64 userId, uchar clientId)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || userId != Model::getLocalUserId() || !m_sender)
        return;
    const bool isHere = clientId == model->getClientID();
    // When the microphone moves to another device of the user, sharing stops here and the class is
    // told. When it comes back, the box can be used again but stays unchecked until the user
    // presses it.
    if (!isHere && m_shareSoundBox->isChecked()) {
        m_shareSoundBox->setChecked(false);
        onAudioShare();
    }
    m_shareSoundBox->setEnabled(isHere);
}
