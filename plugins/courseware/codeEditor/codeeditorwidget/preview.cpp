// An HTML file as the page that it is.

#include "codeeditorwidget.h"

#include "codeEditor/codeeditorcontrolform.h"
#include "codeEditor/codepreviews.h"
#include "codeEditor/fileconversion.h"
#include "common/filetypes.h"
#include "common/textid.h"
#include "common/webserver.h"

#include <KvoBase/webproxyerror.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <KvoWidgets/textwebview.h>
#include <LinkEngine/model.h>

#include <QHBoxLayout>
#include <QLabel>
#include <QToolButton>

namespace {

constexpr int ButtonSize = 24;

// Fills one rule for each state of the button. The normal picture takes no state and holds until
// another rule applies: a hover name of classroomE_preview_hover gives "QToolButton:hover {image:
// url(.../classroomE_preview_hover.svg);}". Hover and disabled weigh the same in a style sheet, so
// the disabled rule has to stay last to win where both hold.
QString buttonStyle(const QString &hover, const QString &disabled)
{
    const auto picture = [](const char *state, const QString &name) {
        return QStringLiteral(
            "QToolButton%1 {image: url(:/CodeEditorWidget/images/CodeEditorWidget/%2.svg);}")
            .arg(QLatin1String(state), name);
    };
    return QStringLiteral("QToolButton {background: transparent; border: none;}")
        + picture("", QStringLiteral("classroom_preview_normal")) + picture(":hover", hover)
        + picture(":disabled", disabled);
}

} // namespace

// Beside the window's buttons, or after the controls in the frame of an electronic classroom.
void CodeEditorWidget::createPreviewControls()
{
    // Just the hover and disabled pictures differ between the two places. The normal one is
    // shared.
    const QString room = m_controlWidget ? QStringLiteral("classroomE") : QStringLiteral("classroom");
    m_convertingLabel = new QLabel(trId("ID_Online_Converting"), this);
    m_convertingLabel->setStyleSheet(QStringLiteral("color: rgba(255,255,255,0.6); font-size: 12px;"));
    m_convertingLabel->hide();
    m_previewButton = new QToolButton(this);
    m_previewButton->setObjectName(QStringLiteral("previewButton"));
    m_previewButton->setToolTip(trId("ID_codeeditor_Preview"));
    m_previewButton->setFixedSize(ButtonSize, ButtonSize);
    m_previewButton->setStyleSheet(
        buttonStyle(room + QStringLiteral("_preview_hover"), room + QStringLiteral("_preview_disable")));
    m_separator = new QLabel(this);
    m_separator->setFixedSize(1, m_controlWidget ? 18 : 10);
    m_separator->setStyleSheet(QStringLiteral("background: rgba(255,255,255,0.16);"));

    // Whichever widget is taken must have its QHBoxLayout by now. In the control frame the three
    // go to the end. In the title bar they take the places 2, 3 and 4, which moves what stood
    // there to the right.
    auto *bar
        = qobject_cast<QHBoxLayout *>(m_controlWidget ? m_controlWidget->layout() : m_titleBar->layout());
    int place = m_controlWidget ? bar->count() : 2;
    for (QWidget *control : std::initializer_list<QWidget *>{m_convertingLabel, m_previewButton, m_separator})
        bar->insertWidget(place++, control);

    connect(m_previewButton, &QToolButton::clicked, this, &CodeEditorWidget::onPreviewBtnClicked);
    connect(m_conversion, &FileConversion::progressed, this, [this](int percent) {
        m_convertingLabel->setText(trId("ID_Online_Converting") + QStringLiteral(": %1%").arg(percent));
    });
    connect(m_conversion, &FileConversion::failed, this,
        [this] { m_convertingLabel->setText(trId("ID_kvoconvertepptwidget_ConvertFail")); });
    connect(m_conversion, &FileConversion::finished, this, &CodeEditorWidget::onConverted);
    connect(m_conversion, &FileConversion::notFound, this, [this](int networkError, int errorNo) {
        showConversion(false);
        SimpleMessagePopup::popupSimpleMessage(
            filename() + WebProxyError::convertGetTransFilesError(networkError, errorNo, {}), this, 0);
    });
}

void CodeEditorWidget::updatePreviewButton()
{
    // No language counts as HTML, so that the button doesn't depend on one having been chosen.
    // With index.html set to another language, the button and its separator go, though the name
    // still fits.
    const QString language = m_webView->currentLanguage();
    const bool isPage
        = language.isEmpty() || language.compare(QLatin1String("html"), Qt::CaseInsensitive) == 0;
    const bool isShown = isPrivileged() && isPage && FileTypes::isHtml(filename());
    m_previewButton->setVisible(isShown);
    m_separator->setVisible(isShown);
    m_controlForm->fitLanguage();
}

// What is on the screen now: saved where that may be done, else from a copy on this computer. Nobody has
// asked to save what others have written.
void CodeEditorWidget::onPreviewBtnClicked()
{
    withText([this](const QString &text) {
        // An address is there only once a conversion of this user's own file has finished. Without
        // one, even unchanged text is shown from a local copy.
        const bool isUnchanged = m_work->file.isUnchanged(text);
        if (isUnchanged && !m_work->address.isEmpty()) {
            emit signalPreviewHtml(onWebServer(m_work->address));
            return;
        }
        // Nothing is shown yet: for a file of the cloud, saveEditedFile notes the wish and
        // onConverted opens the page when the conversion is done.
        if (!isUnchanged && !m_work->file.isOthersToo && m_controlForm->isSaveButtonAvailable()) {
            save(text, PreviewButton);
            return;
        }
        // The signal carries a string, so the URL goes fully encoded: a space in the file name
        // travels as %20.
        const QUrl copy = CodePreviews::write(filename(), text);
        if (copy.isEmpty())
            showInformation(trId("ID_SAVEFAILED"));
        else
            emit signalPreviewHtml(copy.toString(QUrl::FullyEncoded));
    });
}

// Label and button take turns: while a conversion runs, no further preview can be asked for.
void CodeEditorWidget::showConversion(bool isRunning)
{
    m_convertingLabel->setVisible(isRunning);
    m_previewButton->setEnabled(!isRunning);
    m_controlForm->fitLanguage();
}

void CodeEditorWidget::onConverted(const QString &path)
{
    showConversion(false);
    // For somebody else's file, the upload made a copy of this member's own. Its address must not
    // become that of the class's file.
    if (m_work->file.belongsTo(Model::getLocalUserId()))
        m_work->address = path;
    // The wish is used up here, or a later plain save would open the page too. The path comes from
    // the argument, as the address may not have been set.
    if (std::exchange(m_previewsConverted, false))
        emit signalPreviewHtml(onWebServer(path));
}
