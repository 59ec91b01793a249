#pragma once

#include <cstdint>
#include <string>

namespace platform {

constexpr int kMaxPath = 260;

/// The absolute form of a path. Answers its length; when it does not fit, the size needed, with nothing
/// written; 0 on failure (an empty text, or more than 260 characters: 206).
int full_path(const char* path, char* out, int capacity);

bool current_folder(char* out, int capacity);
bool set_current_folder(const char* path);

enum DriveType : uint32_t { kDriveUnknown = 1, kDriveRemovable = 2, kDriveFixed = 3, kDriveNetwork = 4 };
uint32_t drive_type(const char* root);
int drives(char* out, int capacity);       // "C:\" NUL ... NUL NUL; answers the length without the last NUL
uint32_t volume_serial(const char* root);  // the same as that of the files on it

constexpr uint32_t kFolderUserData = 0x1A, kFolderCommonData = 0x23, kFolderPrograms = 0x26,
                   kFolderCommonPrograms = 0x2B;
bool special_folder(uint32_t number, char* out, int capacity);  // without a final "\"; false: none
bool system_folder(char* out, int capacity);                    // where profile files without a path lie

// --- inside the layer only: between engine paths and the machine's own ---

/// The machine's path (UTF-8) of an engine path. Existing names are found in any case; a last name that does
/// not exist is taken as written. False with 3 (folder on the way missing, unknown drive) or 206.
bool machine_path(const char* path, std::string& out);
/// The engine path of a machine path, through the deepest mapped drive or share.
std::string engine_path(const std::string& path);
/// The folder that holds all that the layer keeps (KOVALIN_HOME), made when missing; machine path.
std::string home_folder();

}  // namespace platform
