#include "clouddiskpanel.h"

#include "filelist.h"
#include "shellstyle.h"

#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QToolButton>
#include <QVBoxLayout>

#include <map>
#include <utility>

namespace {

// The user may be about to press on one, which the class sees then: those that are listed stay where they
// are, and new ones come last.
QJsonArray inPlace(const QJsonArray &files, const QJsonArray &listed)
{
    const auto idOf = [](const QJsonValue &file) { return file[QStringLiteral("userFileId")].toDouble(); };
    std::map<double, int> rows;
    for (const QJsonValue &file : listed)
        rows.emplace(idOf(file), int(rows.size()));
    std::map<int, QJsonValue> placed;
    for (const QJsonValue &file : files)
        placed[rows.emplace(idOf(file), int(rows.size())).first->second] = file;
    QJsonArray all;
    for (const auto &[row, file] : placed)
        all.append(file);
    return all;
}

} // namespace

CloudDiskPanel::CloudDiskPanel(QWidget *parent)
    : QWidget(parent)
    , m_list(new FileList)
    , m_empty(new QLabel(qtTrId("ID_Desktop_FilesUnknown")))
    , m_open(new QPushButton(qtTrId("ID_Desktop_OpenInClass")))
    , m_openExtended(new QPushButton(qtTrId("ID_Desktop_OpenExtended")))
{
    setObjectName(QStringLiteral("cloudDisk"));
    ShellStyle::apply(this);
    setFixedWidth(336);

    auto *title = new QLabel(qtTrId("ID_Desktop_CloudDisk"));
    title->setObjectName(QStringLiteral("panelTitle"));
    auto *header = new QHBoxLayout;
    header->addWidget(title);
    header->addStretch();
    QToolButton *close = ShellStyle::addButton(header, QStringLiteral("close"), qtTrId("ID_Desktop_Close"));

    m_empty->setAlignment(Qt::AlignCenter);
    m_empty->setWordWrap(true);
    m_open->setObjectName(QStringLiteral("primaryButton"));
    for (QPushButton *button : {m_open, m_openExtended})
        button->setAutoDefault(true); // Return presses the one that has the focus

    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(8);
    buttons->addWidget(m_openExtended, 1);
    buttons->addWidget(m_open, 1);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 12, 16, 16);
    layout->setSpacing(12);
    layout->addLayout(header);
    layout->addWidget(m_list, 1);
    layout->addWidget(m_empty, 1);
    layout->addLayout(buttons);

    connect(close, &QToolButton::clicked, this, &CloudDiskPanel::closeRequested);
    connect(m_list, &FileList::itemActivated, this, [this] { open(false); }); // double click or Return
    connect(m_open, &QPushButton::clicked, this, [this] { open(false); });
    connect(m_openExtended, &QPushButton::clicked, this, [this] { open(true); });
    showFiles();
}

void CloudDiskPanel::setFiles(const QJsonArray &files)
{
    const bool isOpening = std::exchange(m_isOpening, false); // nobody can have aimed yet
    m_files = isVisible() && !isOpening ? inPlace(files, m_files) : files;
    m_empty->setText(qtTrId("ID_Desktop_NoFiles"));
    if (isVisible()) // large disks take long, and change whenever somebody opens a file
        showFiles();
}

void CloudDiskPanel::showFiles()
{
    m_list->setFiles(m_files);
    m_list->setVisible(!m_files.isEmpty());
    m_empty->setVisible(m_files.isEmpty());
    m_open->setEnabled(!m_files.isEmpty());
    m_openExtended->setEnabled(!m_files.isEmpty());
}

void CloudDiskPanel::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    showFiles();
    m_list->setFocus();
    m_isOpening = true;
    emit opened();
}

void CloudDiskPanel::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        emit closeRequested();
    // The others stay here too: behind it lie windows that scroll.
}

// Tab stays here: what is typed for the list would land in the class.
bool CloudDiskPanel::focusNextPrevChild(bool next)
{
    QWidget *const ends[] = {m_list, m_open};
    if (!ends[next]->hasFocus())
        return QWidget::focusNextPrevChild(next);
    ends[!next]->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}

void CloudDiskPanel::setExtendedScreenOffered(bool offered)
{
    m_openExtended->setVisible(offered);
}

void CloudDiskPanel::open(bool extendedScreen)
{
    if (m_list->currentRow() >= 0)
        emit openRequested(m_list->currentRow(), extendedScreen);
}
