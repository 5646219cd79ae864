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

// userFileId, ownerUid → data: path, without the server
inline constexpr char SharedFileDownload[] = "cloudspace/api/share/download";
// userFileId, ownerUid, isClassFile, courseId → data: path, without the server
inline constexpr char FileDownload[] = "clouddisk/api/download";

// fileKey → data: the user's permission
inline constexpr char OnlineDocPermission[] = "cloudspace/api/onlinedoc/permission/get";

// shared, userFileId, sourceKind, referenceType, isClassFile, startFolderId, sid, type, auth
inline constexpr char AddRecentOpen[] = "clouddisk/api/user/addRecentOpen";

// → data: the switches of KvoSettings::getBackgroundConfig()
inline constexpr char Configuration[] = "clouddisk/api/client/configuration";

} // namespace CloudApi
