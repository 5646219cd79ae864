#pragma once

#include "common/edupageconfig.h"
#include "edupagewindow.h"

// The web page that an edu file names. The others build its address from the same file, each with what the
// page may know of him.
class EdurlWidget final : public EduPageWindow
{
    Q_OBJECT

public:
    EdurlWidget(FileKey key, QWidget *parent);
    ~EdurlWidget() override;

    // A rectangle without a size gets that of the file. A file that makes no sense: says so, and the window
    // is gone when this returns.
    void createEdurl(
        const QString &fileId, const QString &fileName, const QRect &rect, const QString &content);

    bool beginsAtLeft() const override { return true; }
    void setFilename(QString name) override; // the title stays that of the page
    void setAuthority(bool authority) override;

protected:
    bool hasPageForEach() const override { return !m_config.isForAuthorized(); }
    bool hasUnkeptWork() const override;
    bool readTail(StatusReader &status, const Received &received) override;

private:
    void initToolButtons();
    void initNavigationBar();
    void createFindButton();
    QPoint findBarPosition(const QSize &bar) const;
    void showTitle(const QString &title);
    void onWebTitleChanged(const QString &title);

    EduPageConfig m_config;
    QString m_eduTitle;
    QToolButton *m_findBtn = nullptr;
};
