/*
 * Collects a name and a destination for a file; nothing is written here. Changes of name, choice
 * or folder end in update(), which brings the buttons in line, and save() accepts the dialog, at
 * once or after a question. The caller then reads the type, the name, and the local path or the
 * cloud folder's id. Both folders are kept side by side, so switching the choice loses neither.
 */
#include "savefiledialog.h"

#include "stylesheetfactory.h"

#include <KvoBase/kvosettings.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCommon/cloudfolderselectwidget.h>
#include <KvoUtils/kvoutils.h>

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

SaveFileDialog::SaveFileDialog(QWidget *parent, int)
    : TitledDialog(parent, Classroom, qtTrId("ID_SavetoDrive"))
    , m_name(new QLineEdit(this))
    , m_suffix(new QLabel(this))
    , m_toCloud(new QRadioButton(qtTrId("ID_SaveFile_ToCloud"), this))
    , m_toFolder(new QRadioButton(qtTrId("ID_SaveFile_ToFolder"), this))
    , m_folderButton(new QPushButton(this))
    , m_saveButton(new QPushButton(qtTrId("ID_SaveFile_Save"), this))
    , m_folder(KvoSettings::instance()->getSaveAsFilesPath())
    , m_cloudPath(qtTrId("ID_CloudDisk_My"))
{
    m_name->setMinimumWidth(360);
    m_name->setObjectName(QStringLiteral("fileName"));
    m_toCloud->setObjectName(QStringLiteral("toCloud"));
    m_toFolder->setObjectName(QStringLiteral("toFolder"));
    for (QRadioButton *choice : {m_toCloud, m_toFolder})
        choice->setStyleSheet(StyleSheetFactory::classroomStyleSheetInstance()->radioButtonStyleSheet());
    // Set before the connections are made; the constructor calls update() itself at its end.
    m_toCloud->setChecked(true);
    m_folderButton->setObjectName(QStringLiteral("chooseFolder"));
    m_folderButton->setFocusPolicy(Qt::TabFocus); // who has pressed it goes on with the name
    m_saveButton->setDefault(true);
    auto *cancel = new QPushButton(qtTrId("ID_SaveFile_Cancel"), this);

    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(8);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(m_saveButton);
    auto *layout = new QGridLayout;
    layout->setContentsMargins(24, 12, 24, 20);
    layout->setHorizontalSpacing(8);
    layout->setVerticalSpacing(14);
    layout->addWidget(m_name, 0, 0);
    layout->addWidget(m_suffix, 0, 1);
    layout->addWidget(m_toCloud, 1, 0, 1, 2, Qt::AlignLeft);
    layout->addWidget(m_toFolder, 2, 0, 1, 2, Qt::AlignLeft);
    layout->addWidget(m_folderButton, 3, 0, 1, 2);
    layout->addLayout(buttons, 4, 0, 1, 2);
    setContent(layout);

    connect(m_name, &QLineEdit::textChanged, this, &SaveFileDialog::update);
    // One of the two radio buttons is enough: they exclude each other, so a change of either
    // toggles this one.
    connect(m_toFolder, &QRadioButton::toggled, this, &SaveFileDialog::update);
    connect(m_folderButton, &QPushButton::clicked, this, &SaveFileDialog::chooseFolder);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_saveButton, &QPushButton::clicked, this, &SaveFileDialog::save);
    update();
}

QString SaveFileDialog::withoutSuffix(const QString &text, const QString &suffix)
{
    const QString name = text.trimmed();
    // The name must be longer than the suffix, so that something is left: with ".pdf", "Notes.PDF"
    // becomes "Notes", but ".pdf" alone stays. An empty suffix takes nothing off.
    const bool hasSuffix = name.size() > suffix.size() && name.endsWith(suffix, Qt::CaseInsensitive);
    return hasSuffix ? name.chopped(suffix.size()) : name;
}

void SaveFileDialog::setOriginalFileName(const QString &name)
{
    const QFileInfo file(KvoUtils::toPathEscaped(name));
    // Only the last ending becomes the fixed suffix: "a.tar.gz" gives ".gz" here and "a.tar" as
    // the name to edit. A name without an ending leaves the label empty.
    m_suffix->setText(file.suffix().isEmpty() ? QString() : QLatin1Char('.') + file.suffix());
    m_name->setText(file.completeBaseName());
    m_name->selectAll();
}

void SaveFileDialog::setCloudFolder(quint64 id, const QString &path)
{
    // Id and path belong together, so without a path the id is not taken over either.
    if (path.isEmpty())
        return;
    m_cloudFolder = id;
    m_cloudPath = path;
    update();
}

SaveFileDialog::SaveType SaveFileDialog::saveType() const
{
    return m_toFolder->isChecked() ? Local : CloudDisk;
}

QString SaveFileDialog::getSaveFileName() const
{
    const QString suffix = m_suffix->text();
    // Taking off a typed suffix before adding the fixed one keeps it from doubling: beside ".pdf",
    // both "Notes" and "Notes.pdf" give "Notes.pdf".
    return KvoUtils::toPathEscaped(withoutSuffix(m_name->text(), suffix) + suffix);
}

QString SaveFileDialog::getLocalSavePath() const
{
    return QDir(m_folder).filePath(getSaveFileName());
}

void SaveFileDialog::chooseFolder()
{
    m_name->setFocus(Qt::TabFocusReason); // for the next Return, or another name
    // One button serves both destinations, and the radio choice decides which chooser opens.
    if (saveType() == CloudDisk) {
        CloudFolderSelectWidget::choose(this, 0, CloudFolderSelectWidget::OwnDisk,
            [this](quint64 folderId, const QString &path) { setCloudFolder(folderId, path); });
        return;
    }
    auto *dialog = new QFileDialog(this, qtTrId("ID_ModifyPath"), m_folder);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::Directory);
    dialog->setOption(QFileDialog::ShowDirsOnly);
    // A cancelled dialog selects nothing, so the folder stays as it was.
    connect(dialog, &QFileDialog::fileSelected, this, [this](const QString &folder) {
        m_folder = folder;
        update();
    });
    dialog->open();
}

void SaveFileDialog::save()
{
    // The path is put together anew at this point, so the check sees the latest name and folder.
    // For the cloud, no check for an existing file is made here.
    if (saveType() == CloudDisk || !QFileInfo::exists(getLocalSavePath())) {
        accept();
        return;
    }
    auto *box = new KvoMessageBox(this, Classroom, KvoUtils::getMessageBoxTitle(QMessageBox::Question),
        qtTrId("ID_ReplaceFile").arg(getSaveFileName()), QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    box->setAttribute(Qt::WA_DeleteOnClose);
    // open() returns at once, so this dialog stays up behind the box until the answer arrives.
    // Only Yes accepts it; No leads back to the name.
    connect(box, &KvoMessageBox::buttonClicked, this, [this](QMessageBox::StandardButton answer) {
        if (answer == QMessageBox::Yes) {
            accept();
            return;
        }
        m_name->setFocus(); // for another name
        m_name->selectAll();
    });
    box->open();
}

// Hides QWidget::update(): it refreshes the controls and is no request to repaint. As the class
// has just this one of its own, the connects above can name it without a cast.
void SaveFileDialog::update()
{
    // A name of nothing but spaces counts as empty, because withoutSuffix() trims it later.
    m_saveButton->setEnabled(!m_name->text().trimmed().isEmpty());
    const QString &folder = saveType() == CloudDisk ? m_cloudPath : m_folder;
    // Cut in the middle, so that the start of the path and its last folder stay readable within
    // 340 pixels.
    m_folderButton->setText(fontMetrics().elidedText(folder, Qt::ElideMiddle, 340));
}
