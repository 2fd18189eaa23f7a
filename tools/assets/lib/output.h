// The folder that one run of the tool fills.
#pragma once

#include <filesystem>
#include <string_view>

#include "assets/lib/glb.h"

namespace zrv::assets {

// Paths are below the resource folder: "Art/Weapons/rifle.glb".
class Output {
 public:
  explicit Output(std::filesystem::path root) : root_(std::move(root)) {}

  void write(std::string_view path, std::string_view text);
  void write(std::string_view path, const Bytes& bytes);
  void write(std::string_view path, const Model& model) { write(path, glb(model)); }

  const std::filesystem::path& root() const { return root_; }
  // Whatever went wrong is told on stderr by whoever notices.
  void fail() { failed_ = true; }
  bool failed() const { return failed_; }

 private:
  std::filesystem::path root_;
  bool failed_ = false;
};

}  // namespace zrv::assets
