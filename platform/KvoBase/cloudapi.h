#pragma once

// The cloud service's paths behind the client's named requests; client and server share them. Each takes a
// form and answers {"error_info": {"errno": 1}, "data": {…}}, where errno 1 is success. "UID" is the
// signed-in user; the paths for clients without one do without it.
namespace CloudApi {

// userFileId, ownerUid → data: see FileDetail
inline constexpr char SharedFileDetail[] = "cloudspace/api/share/fileinfo/get";
inline constexpr char SharedFileDetailWithoutLogin[] = "cloudspace/api/open/share/fileinfo/get";

// userFileId, ownerUid, isClassFile, courseId, sourceKind, classroom, classroomId → data:
//   path             prefix of the paths of all converted outputs
//   file             the file's record as JSON text: its type and outputs
//   ownerUid
//   moderationState  1: the file failed moderation, moderationReplace is shown in its place
inline constexpr char FileDetail[] = "clouddisk/api/fileinfo/get";
inline constexpr char FileDetailWithoutLogin[] = "clouddisk/api/open/fileinfo/get";
// The same of other files. appType 1 or classroom, and what names the file:
inline constexpr char MavoDeskFileDetail[] = "clouddisk/api/mavodesk/getFileInfo"; // fileId
inline constexpr char AppendixFileDetail[] = "cloudspace/api/appendix/getFileInfo"; // originId
inline constexpr char OrganisationFileDetail[] = "cloudspace/api/organization/fileinfo/get"; // orgFileId, sid
inline constexpr char ConvertedFileDetail[] = "clouddisk/api/getFileInfo"; // userFileId

// userFileId, ownerUid → data: path, without the server
inline constexpr char SharedFileDownload[] = "cloudspace/api/share/download";
// userFileId, ownerUid, isClassFile, courseId → data: path, without the server
inline constexpr char FileDownload[] = "clouddisk/api/download";
// fileId → data: filePath, without the server
inline constexpr char MavoDeskDownload[] = "clouddisk/api/mavodesk/download";
// originId → data: filePath, without the server
inline constexpr char AppendixDownload[] = "cloudspace/api/appendix/downloadSourceFile";
// fileId → data: source, without the server
inline constexpr char HomeworkDownload[] = "lms/app/file/getDownInfo";
// fileIds (one of them), sid → data: an array, its last path is the file's, without the server
inline constexpr char OrganisationDownload[] = "cloudspace/api/organization/download";
// publicKey, fileUrl → data: token and auth, with which an encrypted film plays
inline constexpr char FilmAccess[] = "cloudspace/api/vodcloud/getM3u8Token";

// tag, parameters (JSON) → data: tag, pageUrl without the server: the page behind a QR code
inline constexpr char QrCodePage[] = "clouddisk/api/qrcode/page";
// url, without the server → data: url, a short one that leads there
inline constexpr char ShortAddress[] = "clouddisk/api/qrcode/short";
// requestUUid → data: tag, appendix and photoData (JSON), what a phone has sent for that request
inline constexpr char FromPhone[] = "clouddisk/api/qrcode/received";

// UID, docName, folderId → data: userFileId, fileId, fileKey and filePath of the new document
inline constexpr char OnlineDocCreate[] = "clouddisk/api/onlinedoc/create";
// fileKey → data: the user's permission, "write" or "read", and what the document is
inline constexpr char OnlineDocPermission[] = "cloudspace/api/onlinedoc/permission/get";
// Who may follow the link of a document. fileId, isClassFile, courseId, publicType (see
// KvoDocumentShareWidget)
inline constexpr char OnlineDocAccess[] = "cloudspace/api/onlinedoc/access/set";

// shared, userFileId, sourceKind, referenceType, isClassFile, startFolderId, sid, type, auth
inline constexpr char AddRecentOpen[] = "clouddisk/api/user/addRecentOpen";

// → data: the disks that the user may save to, each with name, orgDiskId (0: his own), sid and its folders;
// these have folderId, name and folders again. The disk itself is a folder without folderId.
inline constexpr char Folders[] = "clouddisk/api/folder/list";
// A folder of the user's own disk: what a teacher saves there is for the class.
inline constexpr int HomeworkFolder = 13;

// Copy a file into a folder of the user's disk. folderId, and:
// courseId, fileIds (one of them)
inline constexpr char SaveClassFile[] = "clouddisk/api/course/saveToMine";
// userFileId, ownerUid → data: fileId, of the copy
inline constexpr char SaveSharedFile[] = "cloudspace/api/share/save";
// fileId, folderId; in the address: action saveCloudFile
inline constexpr char SaveHomeworkFile[] = "api/homework.cloud.api.php";
// originId
inline constexpr char SaveAppendixFile[] = "cloudspace/api/appendix/saveFile";
// fileIdStr, sid, isNew → data: userFileId, of the copy
inline constexpr char SaveAuthorisedFile[] = "clouddisk/api/saveAuthFile";
// orgFileIds (one of them), sid, organizationDiskId, destFolderId
inline constexpr char CopyOrganisationFile[] = "cloudspace/api/organization/copy";
// Into a folder of a school's disk (sid), as JSON. shareId, shareUid or originId, fileName → data: fileId
inline constexpr char SaveSharedFileToOrganisation[] = "cloudspace/api/organization/saveSharedFile";
inline constexpr char SaveFileToOrganisation[] = "cloudspace/api/organization/saveBaseFile";

// Make a deck or a Word file one that is edited online. userFileId, or orgFileId and sid → data: the new file
inline constexpr char ConvertDeck[] = "cloudspace/api/eppt/convert";
inline constexpr char ConvertWordFile[] = "cloudspace/api/edoc/convert";
inline constexpr char ConvertOrganisationDeck[] = "cloudspace/api/organization/eppt/convert";
inline constexpr char ConvertOrganisationWordFile[] = "cloudspace/api/organization/edoc/convert";
// Asks for a PDF file to print, and how far it is. originId → data: printStatus: 2 ready, 3 failed; path
inline constexpr char PrintableFile[] = "cloudspace/api/print/file";
inline constexpr char PrintableFileState[] = "cloudspace/api/print/getFile";
// edaId, checkSum → success when that web application may be opened
inline constexpr char WebAppCheck[] = "clouddisk/api/checkEdaLegal";

// What becomes of a file that the service converts. filesIdStr (one id), appType → data: a list of one, with
// transitionState: 2 converted, 3 failed
inline constexpr char FileStates[] = "clouddisk/api/getFilesTransitionState";

// The way to a folder. folderId (and sid, the school) → data: an array from the disk itself on, each with
// folderId and folderName
inline constexpr char Breadcrumb[] = "cloudspace/api/user/breadcrumb";
inline constexpr char OrganisationBreadcrumb[] = "cloudspace/api/organization/breadcrumb";
// Whether a name is taken. folderId, sid, courseId, fileName → data: userFileId, 0 when it is free
inline constexpr char FindFile[] = "clouddisk/api/file/find";

// → data: the user's chats, each with id, type and name
inline constexpr char Chats[] = "im/api/chat/list";
// Hands a file on. operation: the call of ShareToChatTool, whose values follow; chats (a JSON array of id and
// type)
inline constexpr char ShareToChats[] = "im/api/chat/share";

// → data: the switches of KvoSettings::getBackgroundConfig()
inline constexpr char Configuration[] = "clouddisk/api/client/configuration";

// --- Uploads: the file is the body, the fields stand in the address. All name the file in "fileName".

// A new file of the user's cloud disk, of a school's (sid) or of a class (courseId). folderId, pathPrefix
// → data: userFileId
inline constexpr char UploadFile[] = "clouddisk/api/file/upload";
// Takes the place of a file, which keeps its id. userFileId, courseId, sourceKind, folderId, sid
inline constexpr char EditFile[] = "clouddisk/api/file/edit";
inline constexpr char EditOrganisationFile[] = "cloudspace/api/organization/file/edit";
// → data: path, without the server
inline constexpr char UploadBlackboardPicture[] = "clouddisk/api/blackboard/upload";
// purpose → data: file_id, file_name
inline constexpr char UploadHomeworkFile[] = "lms/app/file/upload";
// purpose, pathPrefix → data: imageUrl, without the server
inline constexpr char UploadExamPicture[] = "lms/app/exam/picture/upload";

// fileIds (a JSON array of texts), SID → data: an array with a record for each file that is found
inline constexpr char HomeworkFilesInfo[] = "lms/app/file/getFilesInfo";

} // namespace CloudApi
