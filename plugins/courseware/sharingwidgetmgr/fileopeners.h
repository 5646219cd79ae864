#pragma once

#include "coursewarefiledetail/coursewarefiledetail.h"
#include "filekey.h"
#include "sharingwidgetmgr.h"

#include <QPointer>

#include <functional>

// A file whose resolver has found how the class can see it.
struct ResolvedFile
{
    WindowOpener &opener;
    FileKey key;
    QString id; // for its window
    QString name;

    SharingWidgetMgr *manager() const { return opener.manager(); }
    void restoreFromPackage() const { opener.restoreFromPackage(key, id); }
};

// What opens which files. Each kind enters itself, in its own source, for an answer of the resolver:
//
//     const bool opensFiles = FileOpeners::add(&CoursewareFileDetail::signalExcelFile,
//         [](const ResolvedFile &file, const QString &url) {
//             file.manager()->createExcelWidget(file.key, file.id, file.name, url);
//             file.restoreFromPackage();
//         });
class FileOpeners final
{
public:
    template <class... Values, class Open>
    static bool add(void (CoursewareFileDetail::*signal)(FileKey, Values...), Open open)
    {
        return enter([signal, open](CoursewareFileDetail *resolver, const ResolvedFile &asked) {
            // Opening may ask the user something, and the class may end meanwhile, its resolvers with it.
            QObject::connect(resolver, signal, asked.manager(),
                [resolver = QPointer<QObject>(resolver), asked, open](
                    const FileKey &key, const Values &...values) {
                    asked.opener.fileOpens(resolver);
                    open(ResolvedFile{asked.opener, key, asked.id, asked.name}, values...);
                    if (resolver)
                        resolver->deleteLater();
                });
        });
    }

    // For a type of files that the resolver has no signal of its own for. outputs: the conversions that the
    // class can be shown, the best first; url leads to one of them.
    static bool addType(const QString &fileType, const QStringList &outputs,
        const std::function<void(const ResolvedFile &, const QString &url)> &open);

    // The resolver's answer opens the file. Each is for one file, and goes after it.
    static void connectAll(CoursewareFileDetail *resolver, const ResolvedFile &asked);

private:
    using Connect = std::function<void(CoursewareFileDetail *, const ResolvedFile &)>;
    static bool enter(Connect connect);
};
