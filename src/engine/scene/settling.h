// Mesh::settle() bit by bit, for programs that have no thread for it.
#pragma once

#include <cstddef>
#include <vector>

#include "engine/scene/mesh.h"

namespace zrv {

class Settling {
 public:
  // The mesh outlives it.
  explicit Settling(Mesh& mesh) : mesh_(mesh) {}

  // Goes on for some milliseconds; false when nothing is left.
  bool go_on();

 private:
  void add_to_shadow(const Surface& surface);
  void finish_shadow();

  Mesh& mesh_;
  std::size_t step_ = 0;
  Surface solid_;  // what throws shadows, without holes
  std::vector<Surface> holed_;
};

}  // namespace zrv
