// Pictures of models for people who judge them: a small renderer without a window or a driver.
#pragma once

#include <optional>

#include "assets/lib/pose.h"
#include "assets/people/look.h"

namespace zrv::assets {

struct Camera {
  glm::vec3 eye{0, 1.2f, 4}, target{0, 0.95f, 0};
  float height = 2.1f;  // metres seen at the target, top to bottom
  bool flat = false;    // without perspective: true sizes
};

class Picture {
 public:
  Picture(int width, int height, glm::vec3 background);

  // Collects what the next `take` shows.
  void add(const Model& model, const Pose& pose, const glm::mat4& at = glm::mat4(1),
           const Look* look = nullptr);
  // Draws all that was added into a part of the picture, with shadows on it and on the ground at y = 0.
  void take(const Camera& camera, int x, int y, int width, int height, bool ground = true);

  Image image() const;

 private:
  struct Item {
    Mesh mesh;
    Material material;
    const Image* albedo;
    std::vector<Vertex> rest{};  // with a look: where the vertices were before the pose
    Look look{};
    glm::vec3 stock_skin{0};
  };

  // The colour of a place on a triangle before light falls on it; nothing where the texture is cut out.
  static std::optional<glm::vec3> colour_of(const Item& item, std::size_t triangle, glm::vec3 share);

  int width_, height_;  // in samples: four for each pixel of the image
  std::vector<glm::vec3> pixels_;
  std::vector<Item> items_;
};

}  // namespace zrv::assets
