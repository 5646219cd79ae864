#pragma once

#include "webapps/pagewindow.h"

class ExcelForm;
class ExcelWebview;

// A spreadsheet that a class shares. The page of each member tells what changed in it as a text, which the
// window sends with its status and gives to the pages of the others.
class ExcelWindowBase : public PageWindow
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(592, 336); // reference units

    void openExcel(
        const QString &fileId, const QString &fileName, const QString &excelUrl, const QRect &area);
    ExcelWebview *webView() const;

    bool beginsAtLeft() const override { return true; }
    void onPenPageUpButtonClicked() override;
    void onPenPageUpButtonDblClicked() override;
    void onPenPageDownButtonClicked() override;
    void onPenPageDownButtonDblClicked() override;
    QPixmap captureContent() override;

protected:
    ExcelWindowBase(const FileKey &key, QWidget *parent, ExcelForm *form);

    ExcelForm *form() const { return m_form; }
    virtual void showOpened() = 0;
    virtual bool isFollowed() const { return true; } // the others' sheets do as this one does

    bool hasUnkeptWork() const override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    void mergeTail(StatusReader &status) override;
    virtual void writeLast(StatusWriter &) const { }
    virtual void readLast(StatusReader &) { }
    // Whether an open sheet begins anew.
    virtual bool hasRestarted(const QString & /*before*/, const QString & /*now*/) const { return false; }

private:
    void onSendStatus(const QString &status);
    void onLastWords(const QString &status);

    ExcelForm *const m_form;
    QString m_excelUrl;
    QString m_status; // of the page
};
