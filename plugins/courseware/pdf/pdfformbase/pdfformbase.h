#pragma once

#include "common/styledwidget.h"
#include "pdf/temporaryfileex.h"

#include <KvoPainterBase/kvopainter.h>

#include <QPointer>
#include <QTimer>
#include <QUrl>

#include <memory>

class ErrorWidget;
class FileDownloader;
class PdfSidePanel;
class QLabel;
class QScrollArea;
class QScrollBar;
class QSlider;
class QStackedWidget;
class QVBoxLayout;
class SequentialPageWidget;

// Base of the forms that show a document: it fetches and opens the file, keeps the place in it, turns pages
// by key, pen and swipe, and fits the pages. A form adds its bars.
//
// Its constructor builds the designer form and then calls setUp().
//
// A place in the document that holds for every member, whatever the size of the view, is a pair: a page,
// counted from 0, and the whole page units from the top of the view down to that page's bottom edge. (-1, -1)
// is no place.
class PdfFormBase : public StyledWidget
{
    Q_OBJECT

public:
    // --- Document

    void setPdfLocation(const QUrl &url);
    void setFileType(const QString &type) { m_fileType = type; } // for usage events
    void setUserFileId(quint64 id) { m_userFileId = id; } // for usage events
    void setFromClassroom(bool fromClassroom) { m_fromClassroom = fromClassroom; } // for usage events
    void setDownloadLimit(qint64 bytesPerSecond) { m_downloadLimit = bytesPerSecond; } // 0: none
    void setCacheEnable(bool on) { m_cacheEnable = on; } // a document opened again may not be fetched again
    // Where the document opens. Nobody sees an earlier page.
    void setInitialPage(int page) { m_initialPage = qMax(0, page); }
    int pageCount() const { return m_pageCount; }
    SequentialPageWidget *pageWidget() const { return m_pageWidget; }
    QStackedWidget *stackedWidget() const { return m_parts.stack; }

    // --- Place

    bool isScrollRangeReady() const { return m_scrollRangeReady; }
    QPair<int, int> currentPdfStatus() const;
    void scrollPdfTo(int page, int originOffset); // as another member sent it; reports nothing back
    QPair<int, int> convertScrollAreaPos(int pos) const; // page, and units from its top

    // --- Look

    virtual void useLightTheme(bool light);
    bool isFitPageSupported() const;
    void setSyncScrollAllowed(bool allowed) { m_syncScrollAllowed = allowed; }
    bool isSyncScrollAvailable() const; // allowed, and not switched off by the user

    // --- Board over the pages

    void setWhiteboard(KvoPainterBase::KvoPainter *board);
    QSizeF whiteboardLogicSize(int width) const; // of all pages at that width
    void setBoardMode(int mode);

public slots:
    virtual void setAuthority(bool authority);
    void setCurrentPage(int page, bool ajustScrollArea = false);
    void setScrollBarOffset(double offset);
    void setRatio(double ratio); // the classroom's scale
    void clearCacheLater();
    virtual void showErrorMsg(int errorCode, const QString &errorString);

    virtual void onPrevPageClicked();
    void onNextPageClicked();
    void onHomeClicked();
    void onEndClicked();
    void fakePrevClick() { clickPrevious(); }
    void fakeNextClick() { clickNext(); }
    void onWatchedKeysPressed(QKeyEvent *event);
    // For the client: a step of the wheel, and fingers that have moved by so many pixels.
    void fakeScrollUp();
    void fakeScrollDown();
    void onGestureVerticalScrolled(int delta);

signals:
    void signalPdfReady();
    void signalIndigestible(); // the document takes too much; the form says so
    void signalScrollRangeReady(); // from now on the view can be scrolled; once
    void signalPdfScrollChanged(int page, int offset); // the user's scrolling has come to rest at this place
    void signalScrollBarValueChanged(int pos);
    void trackOperator(const QString &operation);

protected:
    // What the designer forms have in common, by its names there.
    struct Parts
    {
        template <class Form>
        explicit Parts(const Form &form)
            : stack(form.stackedWidget)
            , downloadPage(form.page_download)
            , documentPage(form.page_pdf)
            , errorPage(form.page_error)
            , progress(form.horizontalSlider)
            , speedTitle(form.label)
            , speed(form.label_speed)
            , sizeTitle(form.label_3)
            , size(form.label_fileSize)
            , scrollArea(form.scrollArea)
            , scrollAreaLayout(form.verticalLayoutPdf)
        { }
        Parts() = default;

        QStackedWidget *stack = nullptr;
        QWidget *downloadPage = nullptr;
        QWidget *documentPage = nullptr;
        ErrorWidget *errorPage = nullptr;
        QSlider *progress = nullptr;
        QLabel *speedTitle = nullptr;
        QLabel *speed = nullptr;
        QLabel *sizeTitle = nullptr;
        QLabel *size = nullptr;
        QScrollArea *scrollArea = nullptr;
        QVBoxLayout *scrollAreaLayout = nullptr;
    };

    explicit PdfFormBase(QWidget *parent);
    void setUp(const Parts &parts);

    // --- What the forms do each in their own way

    virtual void setCurrentPageText(int page, int count) = 0; // from 1
    virtual void clickPrevious() = 0; // as if the user had pressed the form's button
    virtual void clickNext() = 0;
    virtual void setControlEnabled(bool enabled); // the scroll area's; the view does not move by it
    virtual QSize viewportSize() const { return size(); } // room for a whole page

    void setFitMode(int mode);
    void recaculateHeight();
    void dropDocument(); // also one that is on its way
    QUrl location() const { return m_location; }
    void takeKeys(); // else the window passes them on
    void slideSidePanel(bool show, bool fromRight = false);
    PdfSidePanel *sidePanel() const { return m_sidePanel; }
    QScrollArea *scrollArea() const { return m_parts.scrollArea; }
    int currentPage() const { return m_currentPage; }
    bool hasPages() const { return m_pageCount > 0; }
    int extraHeight() const;

    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QDebug log(const char *operation) const; // a line that starts with the form and its operation

    void setUpPages();
    void setUpScrolling();
    void setUpGestures();

    void startDownload(const QUrl &url);
    void download();
    void setDownloadProgress(qlonglong received, qlonglong total);
    void setDownloadSpeed(qlonglong bytes, qlonglong ms);
    void setFileSize(qlonglong fileSize);
    void placePercent();
    void onFileDownloaded();
    void load(const QString &file);
    void onFirstPageReady();
    void onPdfReady();
    void onParsePdfFinished();
    void setPageCount(int count);
    void retryLoading();

    QScrollBar *scrollBar() const;
    void convertPdfStatus(const QPair<int, int> &place); // tells the others: page, and units from its top
    void onPageScrolled();
    void correctBaseLine();
    void endLineFrom(int position);
    void endText();
    void onScrollBarRangeChanged();
    void onScrollBarValueChanged(int pos);
    void showVisibleRect();

    void turnPage(int page, const QString &operation);
    void turnBySwipe(int distance);
    void sendWheelStep(int angle);
    void updateScrollerGrab();

    Parts m_parts;
    PdfSidePanel *m_sidePanel;
    SequentialPageWidget *m_pageWidget;
    QLabel *m_percentLabel = nullptr; // over the progress slider

    QUrl m_location;
    QString m_fileType;
    quint64 m_userFileId = 0;
    bool m_fromClassroom = true;
    int m_initialPage = 0;
    qint64 m_downloadLimit = 0;
    bool m_cacheEnable = false;
    QPointer<FileDownloader> m_downloader;
    std::shared_ptr<TemporaryFileEx> m_tempFile; // the document, once it has come
    QString m_file;

    bool m_authority = true;
    int m_pageCount = 0; // of the document on screen; 0: there is none
    int m_currentPage = 0;
    bool m_scrollRangeReady = false;
    double m_originOffsetFromTop = 0.0; // of the view below the current page's top edge, in page units
    double m_scrollBarOffset = 0.0; // last set by the form or taken from the user
    QTimer m_pageScrollTimer;
    QPair<int, int> m_placeOfClass; // as another member sent it last
    bool m_isBackAtText = false; // this member writes on where the class has turned the page

    int m_fitMode = 0; // 0 width, 1 page
    double m_ratio = 1.0;
    int m_scrollBarReserve = 9;
    bool m_syncScrollAllowed = false;

    QPointer<KvoPainterBase::KvoPainter> m_board;
    int m_boardMode = 0;
    bool m_quietTurn = false; // by key or swipe, which are reported otherwise or not at all
};
