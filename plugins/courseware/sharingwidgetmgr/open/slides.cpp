// Slide decks, in class and on extended screens.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "ppt/deckaddress.h"
#include "ppt/h5pptextendwidget.h"
#include "ppt/h5pptshowwidget.h"
#include "ppt/pptnotewidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"

#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

#include <optional>

namespace {

void openDeck(const ResolvedFile &file, const QString &url, const QSize &size, int totalPage, PlayerKind kind,
    const QString &fileKeys = QString(""), int createEppt = 0)
{
    if (file.key.isExpansionScreen)
        file.manager()->createH5PptExtendWidget(
            file.key, file.id, file.name, url, size, totalPage, kind, fileKeys, createEppt);
    else
        file.manager()->createH5PptWidget(
            file.key, file.id, file.name, url, size, totalPage, kind, fileKeys, createEppt);
    file.restoreFromPackage();
}

const bool opensPlainDecks = FileOpeners::add(&CoursewareFileDetail::signalH5pptFile,
    [](const ResolvedFile &file, const QString &url, const QSize &size, int totalPage) {
        openDeck(file, url, size, totalPage, PlainDeck);
    });
const bool opensV10Decks = FileOpeners::add(&CoursewareFileDetail::signalH5pptV10File,
    [](const ResolvedFile &file, const QString &url, const QSize &size, int totalPage) {
        openDeck(file, url, size, totalPage, DeckV10);
    });
const bool opensIpptDecks = FileOpeners::add(&CoursewareFileDetail::signalH5IpptFile,
    [](const ResolvedFile &file, const QString &url, const QSize &size, int totalPage,
        const QString &version) { openDeck(file, ipptAddress(url, version), size, totalPage, IpptDeck); });
const bool opensEpptDecks = FileOpeners::add(&CoursewareFileDetail::signalH5EpptFile,
    [](const ResolvedFile &file, const QString &url, const QSize &size, const QString &fileKeys) {
        openDeck(file, epptAddress(url, file.key), size, 0, EpptDeck, fileKeys, file.key.createEppt);
    });

void trackPpt(const QString &fileId, int version)
{
    constexpr int Opened = 2;
    const auto model = Model::getInstance();
    KvoUtils::sendKvoPptTrack(fileId.section(QLatin1Char('-'), 0, 0).toULongLong(), version, Opened, true,
        model ? model->getCourseId() : 0, model ? model->getClassroomId() : 0);
}

struct Deck
{
    QString fileId;
    QString name;
    QSize size;
    int pageCount;
    std::optional<QString> url = {}; // none: the window asks the cloud for it
    QString fileKeys = {};
    bool isNew = false; // an online document, made a moment ago

    WindowOpener::Open openingIn(SlideWindowBase *window) const
    {
        window->setCreatedEppt(isNew);
        return [=, deck = *this](const QRect &area) {
            if (deck.url)
                window->createH5Ppt(deck.fileId, deck.name, *deck.url, area, deck.pageCount, deck.fileKeys);
            else
                window->createH5Ppt(deck.fileId, deck.name, area, deck.pageCount);
        };
    }

    void tellOpened(SlideWindowBase *window, int kind) const
    {
        if (url && kind == EpptDeck)
            window->sendNewFeatureNotice();
        trackPpt(fileId, kind);
    }
};

void openInClass(WindowOpener &opener, const FileKey &key, int kind, const Deck &deck)
{
    if (!opener.canOpenNew(deck.fileId))
        return;
    auto *window = new H5PptWidget(key, opener.manager(), kind);
    opener.bindSharingWidgetSignal(window);
    if (opener.openNewWindow(window, {deck.size}, deck.openingIn(window)))
        deck.tellOpened(window, kind);
}

void openExtended(WindowOpener &opener, const FileKey &key, int kind, const Deck &deck)
{
    if (!opener.canOpenExtended(deck.fileId))
        return;
    auto *window = new H5PptExtendWidget(key, nullptr, kind);
    if (!opener.openNewExtendedWindow(window, {deck.size}, deck.openingIn(window)))
        return;
    deck.tellOpened(window, kind);
    opener.manager()->manageExtendedPptWidget(window);
}

} // namespace

void SharingWidgetMgr::createH5PptWidget(
    FileKey fileKey, QString fileId, QString filename, QSize pptSize, int totalPage, int version)
{
    openInClass(m_opener, fileKey, version, {fileId, filename, pptSize, totalPage});
}

void SharingWidgetMgr::createH5PptWidget(FileKey fileKey, QString fileId, QString filename, QString url,
    QSize pptSize, int totalPage, int version, QString fileKeys, int createEppt)
{
    openInClass(
        m_opener, fileKey, version, {fileId, filename, pptSize, totalPage, url, fileKeys, createEppt == 1});
}

void SharingWidgetMgr::createPptV10Widget(
    FileKey fileKey, QString fileId, QString filename, QSize pptSize, int totalPage)
{
    createH5PptWidget(fileKey, fileId, filename, pptSize, totalPage, DeckV10);
}

void SharingWidgetMgr::createPptV10Widget(
    FileKey fileKey, QString fileId, QString filename, QString url, QSize pptSize, int totalPage)
{
    createH5PptWidget(fileKey, fileId, filename, url, pptSize, totalPage, DeckV10);
}

void SharingWidgetMgr::createIpptWidget(
    FileKey fileKey, QString fileId, QString filename, QSize pptSize, int totalPage)
{
    createH5PptWidget(fileKey, fileId, filename, pptSize, totalPage, IpptDeck);
}

// --- Speaker notes

void SharingWidgetMgr::showPptWidgetNoteInfo(H5PptWidget *pptWidget, bool needMove, QPoint pos)
{
    PptNoteWidget::showFor(pptWidget, parentWidget(), needMove, pos);
}

void SharingWidgetMgr::hidePptWidgetNoteInfo(H5PptWidget *pptWidget)
{
    PptNoteWidget::hideFor(pptWidget);
}

// --- On extended screens

void SharingWidgetMgr::createH5PptExtendWidget(const FileKey &fileKey, const QString &fileId,
    const QString &filename, const QSize &pptSize, int totalPage, int version)
{
    openExtended(m_opener, fileKey, version, {fileId, filename, pptSize, totalPage});
}

void SharingWidgetMgr::createH5PptExtendWidget(const FileKey &fileKey, const QString &fileId,
    const QString &filename, QString url, const QSize &pptSize, int totalPage, int version,
    const QString &fileKeys, int createEppt)
{
    openExtended(
        m_opener, fileKey, version, {fileId, filename, pptSize, totalPage, url, fileKeys, createEppt == 1});
}

void SharingWidgetMgr::createPptV10ExtendWidget(const FileKey &fileKey, const QString &fileId,
    const QString &filename, const QString &url, const QSize &pptSize, int totalPage)
{
    createH5PptExtendWidget(fileKey, fileId, filename, url, pptSize, totalPage, DeckV10);
}

void SharingWidgetMgr::manageExtendedPptWidget(H5PptExtendWidget *window)
{
    window->handToClient();
}
