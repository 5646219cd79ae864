/*
 * Turns the error of a QFileDevice into a sentence for the user, looked up with trId() on each
 * call so that it follows the installed language.
 */
#include "writeerrortext.h"

#include "textid.h"

QString writeErrorText(QFileDevice::FileError error)
{
    // There is no default label, so a compiler can point out an enumerator that has no case here.
    switch (error) {
    // Success has a text of its own as well, so callers must look at the error code, not at the
    // text, to learn whether something failed.
    case QFileDevice::NoError:
        return trId("ID_codeeditor_NoErrorOccurred");
    case QFileDevice::ReadError:
        return trId("ID_codeeditor_AnErrorOccurredWhenReading");
    case QFileDevice::WriteError:
        return trId("ID_codeeditor_AnErrorOccurredWhenWriting");
    case QFileDevice::FatalError:
        return trId("ID_codeeditor_AFatalErrorOccurred");
    case QFileDevice::ResourceError:
        return trId("ID_codeeditor_OutOfResources");
    case QFileDevice::OpenError:
        return trId("ID_codeeditor_FileCouldNotBeOpened");
    case QFileDevice::AbortError:
        return trId("ID_codeeditor_OperationWasAborted");
    case QFileDevice::TimeOutError:
        return trId("ID_timeoutoccurred");
    case QFileDevice::UnspecifiedError:
        return trId("ID_codeeditor_UnspecifiedErrorOccurred");
    case QFileDevice::RemoveError:
        return trId("ID_codeeditor_FileCouldNotBeRemoved");
    case QFileDevice::RenameError:
        return trId("ID_codeeditor_FileCouldNotBeRenamed");
    case QFileDevice::PositionError:
        return trId("ID_codeeditor_PositionInFileCouldNotBeChanged");
    case QFileDevice::ResizeError:
        return trId("ID_codeeditor_FileCouldNotBeResized");
    case QFileDevice::PermissionsError:
        return trId("ID_codeeditor_FileCouldNotBeAccessed");
    case QFileDevice::CopyError:
        return trId("ID_codeeditor_FileCouldNotbeCopied");
    }
    // Reached by a value that none of the cases names, such as a number cast to the enum.
    return trId("ID_codeeditor_UnknownErrorWhenSaveFile");
}
