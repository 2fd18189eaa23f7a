#include "base/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <system_error>
#include <utility>

namespace zrv {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view TEMPORARY = ".tmp";

class OpenFile {
 public:
  OpenFile(const fs::path& path, int flags, Access access = Access::owner)
      : handle_(::open(path.c_str(), flags | O_CLOEXEC, access == Access::owner ? 0600 : 0666)) {}
  ~OpenFile() { close(); }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool is_open() const { return handle_ >= 0; }
  bool flush() { return ::fsync(handle_) == 0; }
  bool close() { return handle_ < 0 || ::close(std::exchange(handle_, -1)) == 0; }

  bool write(std::string_view rest) {
    while (!rest.empty()) {
      const ssize_t done = ::write(handle_, rest.data(), rest.size());
      if (done < 0 && errno == EINTR) continue;
      if (done <= 0) return false;
      rest.remove_prefix(static_cast<std::size_t>(done));
    }
    return true;
  }

  // Reads until nothing comes any more: the size that the system tells is wrong for devices and growing
  // files.
  std::optional<std::string> read(std::size_t max_size) {
    std::string content;
    char block[65536];
    for (;;) {
      const ssize_t got = ::read(handle_, block, sizeof block);
      if (got < 0 && errno == EINTR) continue;
      if (got < 0) return std::nullopt;
      if (got == 0) return content;
      if (static_cast<std::size_t>(got) > max_size - content.size()) return std::nullopt;
      content.append(block, static_cast<std::size_t>(got));
    }
  }

 private:
  int handle_;
};

fs::path folder_of(const fs::path& path) {
  return path.has_parent_path() ? path.parent_path() : fs::path(".");
}

bool write_flushed(const fs::path& path, std::string_view content, Access access) {
  OpenFile file(path, O_WRONLY | O_CREAT | O_TRUNC, access);
  return file.is_open() && file.write(content) && file.flush() && file.close();
}

}  // namespace

std::optional<std::string> read_file(const fs::path& path, std::size_t max_size) {
  OpenFile file(path, O_RDONLY);
  if (!file.is_open()) return std::nullopt;
  return file.read(max_size);
}

bool write_file(const fs::path& path, std::string_view content, Access access) {
  if (!make_folders(folder_of(path), access)) return false;
  // Two programs that save at the same time must not share the temporary file.
  fs::path temporary = path;
  temporary += "." + std::to_string(::getpid()) + std::string(TEMPORARY);
  if (!write_flushed(temporary, content, access) || ::rename(temporary.c_str(), path.c_str()) != 0) {
    ::unlink(temporary.c_str());
    return false;
  }
  // The new name itself must survive a power cut; some file systems can't flush folders.
  OpenFile folder(folder_of(path), O_RDONLY | O_DIRECTORY);
  if (folder.is_open()) folder.flush();
  return true;
}

bool make_folders(const fs::path& path, Access access) {
  std::error_code error;
  if (path.empty() || fs::is_directory(path, error)) return true;
  if (!make_folders(path.parent_path(), access)) return false;
  return ::mkdir(path.c_str(), access == Access::owner ? 0700 : 0777) == 0 || errno == EEXIST;
}

std::optional<fs::path> find_program(std::string_view name) {
  const char* path = std::getenv("PATH");
  std::string_view folders = path ? path : "";
  while (!folders.empty()) {
    const std::size_t end = std::min(folders.find(':'), folders.size());
    const fs::path file = fs::path(folders.substr(0, end)) / name;
    if (end > 0 && access(file.c_str(), X_OK) == 0) return file;
    folders.remove_prefix(std::min(end + 1, folders.size()));
  }
  return std::nullopt;
}

fs::path user_data_folder() {
  const auto variable = [](const char* name) {
    const char* value = std::getenv(name);
    return fs::path(value ? value : "");
  };
  if (const fs::path own = variable("ZRV_USER_DATA"); !own.empty()) return own;
  if (const fs::path data = variable("XDG_DATA_HOME"); data.is_absolute()) return data / "zorvane";
  return variable("HOME") / ".local/share/zorvane";
}

bool Files::exists(std::string_view name) const {
  std::error_code error;
  return fs::exists(path(name), error);
}

bool Files::remove(std::string_view name) {
  std::error_code error;
  fs::remove(path(name), error);
  return !error;
}

std::vector<std::string> Files::list(std::string_view sub_folder) const {
  std::vector<std::string> names;
  std::error_code error;
  for (fs::directory_iterator at(path(sub_folder), error), end; !error && at != end; at.increment(error)) {
    std::error_code ignored;
    std::string name = at->path().filename();
    if (at->is_regular_file(ignored) && !name.ends_with(TEMPORARY)) names.push_back(std::move(name));
  }
  std::sort(names.begin(), names.end());
  return names;
}

}  // namespace zrv
