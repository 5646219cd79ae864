#pragma once

#include "pdfformbase/pdfformbase.h"

#include <memory>

class DocumentEditorForm;
namespace Ui {
class PdfForm;
}

// Shows a document outside a class, above a bar with page buttons, page field, fit buttons and the button of
// the side panel. What has been converted meanwhile takes the document's place.
class PdfForm final : public PdfFormBase
{
    Q_OBJECT

public:
    explicit PdfForm(QWidget *parent);
    ~PdfForm() override;

    void useLightTheme(bool light) override;
    QWidget *bottomWidget() const;
    void setBottomWidgetVisible(bool visible);

    // The online document that the cloud has made of it. fileId: by which the cloud is asked what the user
    // may do with it.
    void setEdocFileUrl(const QUrl &url, const QString &fileId);
    DocumentEditorForm *onlineDocument() const { return m_onlineDocument; } // null before

    // --- For printing what is on show

    bool isLoaded() const;
    int totalPage() const;
    QUrl url() const; // empty: only the cloud can print it

public slots:
    void showErrorMsg(int errorCode, const QString &errorString) override;
    void onPrevPageClicked() override; // on the first page: to its top

signals:
    void signalPdfStatus(bool isReadable); // each time the document has been opened or has failed
    void signalNotSupportFitPage();

protected:
    void setCurrentPageText(int page, int count) override;
    void clickPrevious() override;
    void clickNext() override;
    void setControlEnabled(bool enabled) override;
    QSize viewportSize() const override;
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void setPageIndicatorVisible(bool visible);
    void onCurrentPageFinishEdit();
    void onFitPageClicked();
    void fit(int mode); // 0 width, 1 page

    const std::unique_ptr<Ui::PdfForm> ui;
    DocumentEditorForm *m_onlineDocument = nullptr;
};
