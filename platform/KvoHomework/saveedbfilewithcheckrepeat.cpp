/*
 * Builds the dialog's rows, takes the caller's suggestions, and accepts only after the cloud has
 * been asked about the name. Saving runs checkName(), which locks the fields and sends the name
 * with folder, school and course; the answer either accepts the dialog or leads to askToReplace().
 * After that the getters tell what was chosen, and m_replacedFile tells a new file from a
 * replacement. The two choices exist only if the constructor was told so, and their button ids are
 * the values of FileType and ImageCompressLevel.
 */
#include "saveedbfilewithcheckrepeat.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCommon/cloudfolderselectwidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/plaintooltip.h>
#include <KvoWidgets/savefiledialog.h>
#include <KvoWidgets/savetoclouddiskwidget.h>

#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>

namespace {

// The name field has this width, and the folder's path is shortened to fit it together with its
// button, see showFolder().
constexpr int FieldWidth = 340;
constexpr int LongestName = 200;

// Indexed by FileType, so the order has to stay board, picture, document.
const QString Suffixes[]{QStringLiteral(".edb"), QStringLiteral(".png"), QStringLiteral(".pdf")};

// The client's own indicators are made for dark windows.
const QString Style
    = QStringLiteral("QRadioButton {color: #222222; font-size: 13px; spacing: 6px;}"
                     "QRadioButton::indicator {width: 12px; height: 12px; background: #FFFFFF;"
                     " border: 1px solid #999999; border-radius: 7px;}"
                     "QRadioButton::indicator:checked {width: 6px; height: 6px;"
                     " border: 4px solid #2D7FF0;}"
                     "QLabel {font-size: 13px;} QLabel#rowTitle {color: #666666;}");

} // namespace

SaveEdbFileWithCheckRepeat::SaveEdbFileWithCheckRepeat(
    QWidget *parent, bool hasImages, int, bool saveAs, int diskMode)
    : TitledDialog(parent, Light, qtTrId("ID_SavetoDrive"))
    , m_diskMode(diskMode)
    , m_fields(new QWidget(this))
    , m_rows(new QGridLayout(m_fields))
    , m_name(new QLineEdit(this))
    , m_folder(new QLabel(this))
    , m_folderButton(new QPushButton(qtTrId("ID_SaveBoard_ChooseFolder"), this))
    , m_save(new QPushButton(qtTrId("ID_SAVE"), this))
{
    m_fields->setStyleSheet(Style);
    m_name->setObjectName(QStringLiteral("fileName"));
    m_name->setFixedWidth(FieldWidth);
    m_name->setMaxLength(LongestName);
    // The validator filters what is typed or pasted. setText() goes past it, which is why
    // setOriginalFileName() replaces the same characters itself.
    m_name->setValidator(
        new QRegularExpressionValidator(QRegularExpression(QStringLiteral(R"([^/\\:*?"<>|]*)")), m_name));
    m_folder->setObjectName(QStringLiteral("folder"));
    // A folder's name may look like markup; as plain text it is shown letter by letter.
    m_folder->setTextFormat(Qt::PlainText);
    m_folderButton->setObjectName(QStringLiteral("chooseFolder"));
    m_folderButton->setFocusPolicy(Qt::TabFocus); // who has pressed it goes on with the name
    m_save->setObjectName(QStringLiteral("save"));
    m_save->setDefault(true);
    auto *cancel = new QPushButton(qtTrId("ID_Cancel"), this);
    cancel->setObjectName(QStringLiteral("cancel"));

    auto *folder = new QWidget(this);
    auto *folderLayout = new QHBoxLayout(folder);
    folderLayout->setContentsMargins(0, 0, 0, 0);
    folderLayout->addWidget(m_folder, 1);
    folderLayout->addWidget(m_folderButton);

    m_rows->setContentsMargins(0, 0, 0, 0);
    m_rows->setHorizontalSpacing(16);
    m_rows->setVerticalSpacing(16);
    addRow("ID_SaveBoard_Name", m_name);
    addRow("ID_SaveBoard_Folder", folder);
    // The options follow FileType. Without saveAs the group stays null, and
    // getCloudeSaveFileType() answers Board.
    if (saveAs)
        m_fileType = addChoice("ID_SaveBoard_Type",
            {qtTrId("ID_SaveBoard_AsBoard"), qtTrId("ID_SaveBoard_AsPicture"), qtTrId("ID_SaveBoard_AsPdf")});
    // In the order of ImageCompressLevel, not of the board's image modes: the first option is
    // AsShown, which is mode 1.
    if (hasImages)
        m_imageSize = addChoice("ID_SaveBoard_Pictures",
            {qtTrId("ID_SaveBoard_PicturesAsShown"), qtTrId("ID_SaveBoard_PicturesUnscaled"),
                qtTrId("ID_SaveBoard_PicturesLarger")});

    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(8);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(m_save);
    auto *content = new QVBoxLayout;
    content->setContentsMargins(24, 16, 24, 20);
    content->setSpacing(24);
    content->addWidget(m_fields);
    content->addLayout(buttons);
    setContent(content);

    // A name of nothing but spaces counts as none. This also has to run once by hand below,
    // because a new field is empty without having emitted anything.
    const auto update = [this] { m_save->setEnabled(!m_name->text().trimmed().isEmpty()); };
    connect(m_name, &QLineEdit::textChanged, this, update);
    connect(m_folderButton, &QPushButton::clicked, this, &SaveEdbFileWithCheckRepeat::chooseFolder);
    connect(m_save, &QPushButton::clicked, this, &SaveEdbFileWithCheckRepeat::checkName);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    update();
}

void SaveEdbFileWithCheckRepeat::addRow(const char *titleId, QWidget *content)
{
    auto *title = new QLabel(this);
    title->setObjectName(QStringLiteral("rowTitle"));
    title->setText(qtTrId(titleId));
    // rowCount() lies behind the rows in use, so they appear in the order in which they are added.
    const int row = m_rows->rowCount();
    m_rows->addWidget(title, row, 0);
    m_rows->addWidget(content, row, 1);
}

// The first one is chosen.
QButtonGroup *SaveEdbFileWithCheckRepeat::addChoice(const char *titleId, const QStringList &options)
{
    auto *row = new QWidget(this);
    auto *group = new QButtonGroup(row);
    auto *layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(16);
    // The ids count up from 0, so the getters can cast checkedId() straight to their enum.
    for (int id = 0; id < options.size(); ++id) {
        auto *button = new QRadioButton(options.at(id), row);
        group->addButton(button, id);
        layout->addWidget(button);
    }
    layout->addStretch();
    group->button(0)->setChecked(true);
    addRow(titleId, row);
    return group;
}

// --- What is offered

SaveEdbFileWithCheckRepeat::ImageCompressLevel SaveEdbFileWithCheckRepeat::levelOf(int imageMode)
{
    // Modes 0 and 2 have levels of their own; any other number, be it 1 or 7, gives AsShown.
    return imageMode == 0 ? Unscaled : imageMode == 2 ? LargerThanShown : AsShown;
}

int SaveEdbFileWithCheckRepeat::imageModeOf(ImageCompressLevel level)
{
    // Undoes levelOf() for modes 0 to 2: mode 0 gives level 1, and level 1 gives mode 0 again.
    return level == Unscaled ? 0 : level == AsShown ? 1 : 2;
}

void SaveEdbFileWithCheckRepeat::setFromData(bool isClassFile, quint64 courseId, int, int)
{
    // For anything but a class file the course is dropped, and checkName() sends 0.
    m_courseId = isClassFile ? courseId : 0;
    m_folderButton->setVisible(!isClassFile); // there is one folder
}

void SaveEdbFileWithCheckRepeat::setOriginalFileName(const QString &name)
{
    static const QRegularExpression forbidden(QStringLiteral(R"([/\\:*?"<>|])"));
    // For example "a/b:c" becomes "a_b_c". Setting the text also updates the save button.
    m_name->setText(QString(name).replace(forbidden, QStringLiteral("_")));
    m_name->selectAll();
}

void SaveEdbFileWithCheckRepeat::setCloudDiskSaveFolderInfo(
    quint64 folderId, int isOnOrganisationDisk, quint64 sid, const QString &folderName)
{
    // A copy of a task may be its solution.
    const auto *uploads = parent() ? parent()->findChild<SaveToCloudDiskWidget *>() : nullptr;
    // Holds only when saving as, on the user's own disk, for the homework folder, and if an upload
    // widget under the same parent has saved something. The copy then goes to folder 0, and of a
    // path "A/B" only "A" is shown.
    const bool isCopyOfTask = m_fileType && !isOnOrganisationDisk && folderId == CloudApi::HomeworkFolder
        && uploads && uploads->hasSaved();
    m_folderId = isCopyOfTask ? 0 : folderId;
    m_schoolId = isOnOrganisationDisk ? sid : 0;
    showFolder(isCopyOfTask ? folderName.section(QLatin1Char('/'), 0, 0) : folderName);
}

void SaveEdbFileWithCheckRepeat::showFolder(const QString &path)
{
    m_folderName = path;
    // What the button leaves of the width: if it takes 100 pixels, 340 - 100 - 12 = 228. Cutting
    // the middle keeps the start of the path and the folder itself readable, while m_folderName
    // and the tooltip have all of it.
    const int room = FieldWidth - m_folderButton->sizeHint().width() - 12;
    m_folder->setText(m_folder->fontMetrics().elidedText(path, Qt::ElideMiddle, room));
    m_folder->setToolTip(plainToolTip(path));
}

void SaveEdbFileWithCheckRepeat::setDefaultCompressLevel(ImageCompressLevel level)
{
    // A board without pictures has no such choice, and the level is ignored.
    if (m_imageSize)
        m_imageSize->button(level)->setChecked(true);
}

// --- What is chosen

QString SaveEdbFileWithCheckRepeat::getSaveFileName() const
{
    // The suffix is that of the type chosen now, because checkName() appends the same one again.
    return SaveFileDialog::withoutSuffix(m_name->text(), Suffixes[getCloudeSaveFileType()]);
}

SaveEdbFileWithCheckRepeat::FileType SaveEdbFileWithCheckRepeat::getCloudeSaveFileType() const
{
    return m_fileType ? FileType(m_fileType->checkedId()) : Board;
}

SaveEdbFileWithCheckRepeat::ImageCompressLevel SaveEdbFileWithCheckRepeat::getImageCompressLevel() const
{
    // Without pictures the answer is Unscaled, although AsShown is the first option where there is
    // a choice.
    return m_imageSize ? ImageCompressLevel(m_imageSize->checkedId()) : Unscaled;
}

void SaveEdbFileWithCheckRepeat::chooseFolder()
{
    m_name->setFocus(Qt::TabFocusReason); // for the next Return, or another name
    CloudFolderSelectWidget::choose(
        this, m_schoolId, m_diskMode, [this](quint64 folderId, const QString &path) {
            // Only the folder changes; the disk stays the one that m_schoolId names.
            m_folderId = folderId;
            showFolder(path);
        });
}

// Asks the cloud for a file of this name and returns at once; the rest happens in onAnswer. Fields
// and save button are disabled until then, so that name, type and folder are still those that were
// asked about when the dialog is accepted.
void SaveEdbFileWithCheckRepeat::checkName()
{
    const QString fileName = getSaveFileName() + Suffixes[getCloudeSaveFileType()];
    const auto onAnswer = [=](const QSharedPointer<ResponsePod> &response) {
        m_fields->setEnabled(true);
        m_save->setEnabled(true);
        const QJsonObject found = response->getDataJsonObject();
        // By way of a variant the id may be a number or a text. A missing or unreadable one
        // becomes 0, like that of a free name.
        const quint64 fileId = found.value(QLatin1String("userFileId")).toVariant().toULongLong();
        if (fileId == 0) // or the cloud can't be asked: the upload will tell
            accept();
        else // it may have another name there than the user gave it
            askToReplace(fileId, found.value(QLatin1String("fileName")).toString(fileName));
    };
    setFocus(); // else "Cancel" gets it, and a second Return presses that
    m_fields->setEnabled(false);
    m_save->setEnabled(false);
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId()},
            {QStringLiteral("folderId"), m_folderId}, {QStringLiteral("sid"), m_schoolId},
            {QStringLiteral("courseId"), m_courseId}, {QStringLiteral("fileName"), fileName}},
        onAnswer, QLatin1String(CloudApi::FindFile), QSharedPointer<CommonPostParamPod>::create(0, this),
        nullptr);
}

void SaveEdbFileWithCheckRepeat::askToReplace(quint64 fileId, const QString &fileName)
{
    auto *box = new KvoMessageBox(this, Light, KvoUtils::getMessageBoxTitle(QMessageBox::Question),
        qtTrId("ID_ReplaceFile").arg(fileName), QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    box->setAttribute(Qt::WA_DeleteOnClose);
    connect(box, &KvoMessageBox::buttonClicked, this, [=](QMessageBox::StandardButton answer) {
        // Any answer but Yes leaves the dialog open and m_replacedFile as it was, so the next save
        // asks the cloud again.
        if (answer != QMessageBox::Yes) { // he types another name
            m_name->setFocus();
            m_name->selectAll();
            return;
        }
        // Set before accept(), because whoever is told of that may ask getUploadAsType() right
        // away.
        m_replacedFile = fileId;
        accept();
    });
    box->open();
}
