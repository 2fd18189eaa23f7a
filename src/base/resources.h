// Shipped content, found by logical path ("Content/bots.json") in one or more folders.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace zrv {

class Resources {
 public:
  // The first folder that has a file wins.
  explicit Resources(std::vector<std::filesystem::path> roots) : roots_(std::move(roots)) {}

  // Where the file lies. Absolute paths and ".." are refused. Models are asked for by the names of
  // their sources, X.fbx, X.scn and X.gltf, and are shipped as X.glb.
  std::optional<std::filesystem::path> find(std::string_view logical) const;
  bool exists(std::string_view logical) const { return find(logical).has_value(); }
  // Text or bytes.
  std::optional<std::string> read(std::string_view logical) const;
  std::optional<Json> read_json(std::string_view logical) const;
  // Every file below a folder ("Art/FX"), in alphabetical order.
  std::vector<std::string> list(std::string_view folder) const;
  // The name under which a file is shipped.
  static std::string shipped_name(std::string_view logical);

 private:
  std::vector<std::filesystem::path> roots_;
};

// $ZRV_RESOURCES (folders joined by ":") when set, else the folders that the build was told.
Resources shipped_resources();

}  // namespace zrv
