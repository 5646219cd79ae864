#pragma once

#include <imagewindows/imageeditorframe.h>

// The least editor: its pictures lie on the disk, and it saves them there.
class TestImageEditor final : public ImageEditorFrame
{
    Q_OBJECT

public:
    static constexpr auto Type = WidgetType(32); // no real kind's

    explicit TestImageEditor(QWidget *parent);

    static void enterKind();

    // pictures: {"path", "whiteBoardMole"}
    void open(const QJsonArray &pictures);
    QJsonArray pictures() const
    {
        return m_shareArray;
    } // with the "board" and the "export" of each saved one
    int current() const { return m_currentImageIndex; }
    bool isChanged() const { return isImageContentChange(); }

    static bool refusesToSave;

protected:
    void downloadFileResource(std::function<void()> then) override;
    void uploadFileResource(std::function<void(bool isSaved)> finished) override;
    QStringList identifyingKeys() const override { return {QStringLiteral("whiteBoardMole")}; }
    QString entrancePage() const override { return QStringLiteral("test"); }
};
