// What wet ground mirrors of a scene. It shows little more than colours and lights, so boxes stand for
// solids, in one surface that nobody else sees.
#pragma once

#include <span>
#include <vector>

#include "assets/lib/mesh.h"

namespace zrv::assets {

class Reflection {
 public:
  // Says that no puddles lie between these corners of the ground plan: nothing is mirrored that shines there.
  void keep_dry(glm::vec2 low, glm::vec2 high) { dry_.emplace_back(low, high); }
  // Windows and lamps shine as their places in the picture of lit windows do.
  void add_window(const Mesh& pane);
  void add_light(const Mesh& lamp, glm::vec2 uv, const glm::mat4& at);
  void add_solid(glm::vec3 size, const glm::mat4& at);

  struct Painted {
    const Mesh* mesh;
    glm::vec3 colour;  // of its picture, all in all
  };
  // Solids take their colours from what is seen of them. `dark` is a place in the picture without light.
  Mesh finished(std::span<const Painted> seen, glm::vec2 dark) const;

 private:
  struct Solid {
    glm::vec3 size;
    glm::mat4 at;
  };
  bool is_dry(const Mesh& mesh) const;

  std::vector<glm::vec4> dry_;
  Mesh lights_;
  std::vector<Solid> solids_;
};

}  // namespace zrv::assets
