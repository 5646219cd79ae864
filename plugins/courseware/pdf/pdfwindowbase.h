#pragma once

#include "pdfstatustail.h"
#include "sharingwidget/sharingwidget.h"

#include <optional>

class PdfFormBase;

// A document that the class reads together: the member who has the authority scrolls, and the others follow
// him, unless he lets them read on their own. Base of the windows in class and on extended screens, which
// differ in their forms and in what surrounds them.
class PdfWindowBase : public SharingWidget
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(592, 352); // of the content, in reference units

    void openPdf(const QString &fileId, const QString &fileName, const QRect &area, const QString &url);

    QString contentAddress() const override { return m_pdfStatus.address; }
    void setAuthority(bool authority) override;
    void closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context) override;

    bool mayTurnPages() override;
    void onPenPageUpButtonClicked() override;
    void onPenPageUpButtonDblClicked() override;
    void onPenPageDownButtonClicked() override;
    void onPenPageDownButtonDblClicked() override;
    QMap<QString, QVariant> trackInfo() override;

public slots:
    void onSyncScrollStatusChanged(bool isSyncScroll);
    void setFreeRead(bool free) { onSyncScrollStatusChanged(!free); }
    void trackOperation(const QString &operation);

protected:
    // context: its first value is true when the document was opened over another page. It then stays local.
    PdfWindowBase(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);
    // Builds the board over the form's pages and listens to the form. Once, by the constructor.
    void setUpForm(PdfFormBase *form);

    virtual void onPdfReady();
    virtual void showOpened() = 0;
    virtual void showReadMode(quint8 mode) = 0;
    // free: the class doesn't scroll together. Only then may one who follows scroll and turn pages himself.
    virtual void setFreeReading(bool free, bool follows) = 0;
    static bool isReadModeShared();
    bool isSyncScroll() const { return m_pdfStatus.syncScroll; }
    quint8 readMode() const { return m_pdfStatus.readMode; } // 0 fit width, 1 fit page
    void setReadMode(quint8 mode) { m_pdfStatus.readMode = mode; }
    void applyReadMode(); // to the form, unless the document can't show it
    bool isReadModeGiven() const { return m_isReadModeGiven; } // by the class, or a lesson package
    static quint8 lastReadMode(); // that the user has chosen, in whichever document
    static void keepReadMode(quint8 mode);

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    bool readsTailOfMoves() const override { return true; }
    bool isSameTail(const QByteArray &tail, const QByteArray &other) const override;
    void wheelEvent(QWheelEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void updateSyncScrollState();
    void explainFollowing();
    void onScrollReady();
    void onPdfScrolled(int page, int offsetToBottom);
    void scrollToStatus();
    void load();
    void fitBoard();

    PdfFormBase *m_form = nullptr;
    QPair<int, int> m_start = {-1, -1}; // what a status without a place means
    PdfStatusTail m_pdfStatus;
    bool m_isReadModeGiven = false;
    QTimer *m_resizeTimer;
    std::optional<QPoint> m_fingerStart; // of a finger on pages that it doesn't scroll
};
