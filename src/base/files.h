// Files that the program keeps for its user, and the plain reading and writing beneath them.
#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zrv {

// Nothing when the file can't be read or is longer than max_size bytes.
std::optional<std::string> read_file(const std::filesystem::path& path,
                                     std::size_t max_size = std::size_t{1} << 30);

// Who may read what is written; `owner` also closes the folders that are made.
enum class Access { everybody, owner };

// Replaces the file in one step: after a crash or a full disk the old or the new content is there,
// whole. Missing folders are made.
bool write_file(const std::filesystem::path& path, std::string_view content,
                Access access = Access::everybody);

bool make_folders(const std::filesystem::path& path, Access access = Access::everybody);

// What $PATH finds under that name; nothing when no such program is installed.
std::optional<std::filesystem::path> find_program(std::string_view name);

// $ZRV_USER_DATA when set, else the desktop's data folder, "zorvane" in it.
std::filesystem::path user_data_folder();

// One folder with everything in it, readable by its owner only. Names are relative to it and may
// name sub-folders.
class Files {
 public:
  explicit Files(std::filesystem::path folder) : folder_(std::move(folder)) {}

  std::filesystem::path path(std::string_view name) const { return folder_ / name; }
  bool exists(std::string_view name) const;
  std::optional<std::string> read(std::string_view name, std::size_t max_size = std::size_t{1} << 30) const {
    return read_file(path(name), max_size);
  }
  bool write(std::string_view name, std::string_view content) {
    return write_file(path(name), content, Access::owner);
  }
  // True when the file is gone, also when it never was there.
  bool remove(std::string_view name);
  // Names of the files (not folders) directly in the sub-folder, ascending; "" is the folder itself.
  std::vector<std::string> list(std::string_view sub_folder = "") const;

 private:
  std::filesystem::path folder_;
};

}  // namespace zrv
