/*
 * Shows a column of buttons in the top right corner of a viewer, one for each attached file up to
 * a limit, and reports the id of the file that is clicked. Setting the files rebuilds the buttons
 * and places the column again, as does each resizing of the viewer. A separate check turns the
 * service's record of a file into the reason why it can't be opened.
 */
#include "attachedfiles.h"

#include "common/textid.h"
#include "homeworkrecord.h"

#include <KvoBase/webproxyerror.h>
#include <KvoWidgets/plaincaption.h>
#include <KvoWidgets/plaintooltip.h>

#include <QEvent>
#include <QNetworkReply>
#include <QToolButton>
#include <QVBoxLayout>

using HomeworkRecord::text;

namespace {

constexpr int MostFiles = 8; // there is no room for more
constexpr int WidestName = 160; // pixels
constexpr int Gap = 8;

// The order counts: these values, 0 to 4, are compared with the number in "transition_state".
enum Conversion { Waiting, Converting, Converted, Failed, Outdated };

} // namespace

AttachedFiles::AttachedFiles(QWidget *viewer)
    : QWidget(viewer)
{
    setObjectName(QStringLiteral("homeworkFiles"));
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(Gap / 2);
    setStyleSheet(QStringLiteral("QToolButton {background: #3A4150; color: #E6E6E6; border: none;"
                                 " border-radius: 4px; padding: 4px 8px; font-size: 12px;}"
                                 "QToolButton:hover {background: #4C5568;}"));
    viewer->installEventFilter(this);
    hide();
}

void AttachedFiles::setFiles(const QJsonArray &files)
{
    qDeleteAll(findChildren<QToolButton *>());
    // Of ten files the first eight get a button, the others none.
    for (int i = 0; i < qMin(files.size(), MostFiles); ++i) {
        const QJsonObject file = files.at(i).toObject();
        const QString name = text(file, "fileName");
        auto *button = new QToolButton(this);
        button->setObjectName(QStringLiteral("homeworkFile"));
        // Applies the style sheet's font first; otherwise the name would be measured and shortened
        // with another one.
        button->ensurePolished();
        button->setText(plainCaption(button->fontMetrics().elidedText(name, Qt::ElideMiddle, WidestName)));
        button->setToolTip(plainToolTip(name));
        button->setFocusPolicy(Qt::NoFocus);
        layout()->addWidget(button);
        layout()->setAlignment(button, Qt::AlignRight);
        button->show(); // else it only counts for the size later
        connect(button, &QToolButton::clicked, this,
            [this, id = text(file, "fileId")] { emit signalRequestHomeworkFile(id); });
    }
    setVisible(!files.isEmpty());
    moveToCorner();
}

void AttachedFiles::moveToCorner()
{
    // The size comes first, because the position depends on the width: 150 pixels wide in a viewer
    // of 800, the column starts at 800 - 150 - 8 = 642.
    resize(sizeHint());
    move(parentWidget()->width() - width() - Gap, Gap);
    raise();
}

bool AttachedFiles::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        moveToCorner();
    return QWidget::eventFilter(watched, event);
}

QString AttachedFiles::whyNotOpen(const QJsonObject &file)
{
    // The order gives priority: a blocked file is reported as blocked even if it is converted.
    if (file.isEmpty())
        return WebProxyError::networkErrorToString(QNetworkReply::ContentNotFoundError, {});
    if (text(file, "moderation_state") == QLatin1String("1"))
        return WebProxyError::convertUploadHomeworkFileError(0, HomeworkRecord::BlockedError, QString());
    // A missing or unreadable state becomes 0 and so counts as waiting. Numbers outside the enum
    // end as failed.
    switch (text(file, "transition_state").toInt()) {
    case Converted:
        return QString();
    case Waiting:
        return trId("ID_FileConvert_waiting");
    case Converting:
        return trId("ID_FileConvert_ing");
    case Outdated:
        return trId("ID_FileConvert_NeedConvertAgain");
    default:
        return trId("ID_FileConvert_Failed");
    }
}
