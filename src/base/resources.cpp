#include "base/resources.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <system_error>

#include "base/files.h"
#include "base/json.h"

namespace zrv {

namespace fs = std::filesystem;

namespace {

bool stays_inside(const fs::path& logical) {
  if (logical.empty() || logical.is_absolute()) return false;
  for (const fs::path& step : logical) {
    if (step == "..") return false;
  }
  return true;
}

}  // namespace

std::optional<fs::path> Resources::find(std::string_view logical) const {
  if (logical.find('\0') != std::string_view::npos) return std::nullopt;
  const fs::path name(shipped_name(logical));
  if (!stays_inside(name)) return std::nullopt;
  // Most pictures are shipped in a smaller form.
  fs::path small = name;
  if (name.extension() == ".png" || name.extension() == ".jpg") small.replace_extension(".webp");
  for (const fs::path& root : roots_)
    for (const fs::path& file : {root / small, root / name}) {
      std::error_code error;
      if (fs::is_regular_file(file, error)) return file;
    }
  return std::nullopt;
}

std::optional<std::string> Resources::read(std::string_view logical) const {
  const auto path = find(logical);
  if (!path) return std::nullopt;
  return read_file(*path);
}

std::optional<Json> Resources::read_json(std::string_view logical) const {
  const auto text = read(logical);
  if (!text) return std::nullopt;
  return parse_json(*text);
}

std::string Resources::shipped_name(std::string_view logical) {
  for (const std::string_view source : {".fbx", ".scn", ".gltf"})
    if (logical.ends_with(source))
      return std::string(logical.substr(0, logical.size() - source.size())) + ".glb";
  return std::string(logical);
}

std::vector<std::string> Resources::list(std::string_view folder) const {
  std::set<std::string> names;
  if (!stays_inside(fs::path(folder))) return {};
  for (const fs::path& root : roots_) {
    std::error_code error;
    for (fs::recursive_directory_iterator at(root / folder, error), end; !error && at != end;
         at.increment(error))
      if (at->is_regular_file(error)) names.insert(at->path().lexically_relative(root).generic_string());
  }
  return {names.begin(), names.end()};
}

Resources shipped_resources() {
  const char* set = std::getenv("ZRV_RESOURCES");
  std::string_view rest = set && *set ? set : ZRV_RESOURCE_ROOTS;
  std::vector<fs::path> roots;
  while (!rest.empty()) {
    const std::size_t end = std::min(rest.find(':'), rest.size());
    if (end > 0) roots.emplace_back(rest.substr(0, end));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return Resources(std::move(roots));
}

}  // namespace zrv
