// A street scene while it is put together: triangles gather by node and look, so that the finished scene
// has few parts.
#pragma once

#include <map>
#include <string>

#include "assets/lib/model.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {

// Every surface of the street. Plain ones take their colour from the vertices.
enum class Look {
  plain,  // plaster, paint, plastic
  wood,
  metal,
  wet,  // smooth and shiny: car paint, glazed tiles
  glass,
  milk,     // frosted panes, dimly lit
  asphalt,  // textured from here on, a picture each
  brick,
  concrete,
  tar,  // roofs
  brands,
  murals,
  rooms,   // lit windows
  towers,  // houses far away
  warm,    // glowing from here on
  white,
  amber,
  red,
  pink,
  cyan,
  green,
  count
};

class Scene {
 public:
  Scene();

  // Shades the mesh and puts it where it belongs. Textured looks repeat by metres unless `own_uv` is set.
  void add(const std::string& node, Look look, Mesh mesh, const glm::mat4& at = glm::mat4(1),
           bool own_uv = false);
  void lamp(std::string name, Light light, glm::vec3 at, glm::quat turn = {1, 0, 0, 0});

  // A node of its own with its place, for what the game looks up. `wear` covers all its surfaces.
  void add_single(std::string name, std::vector<Mesh> surfaces, Look wear, glm::vec3 at);

  Model finished() &&;

 private:
  Model model_;
  std::map<std::string, std::map<Look, Mesh>> parts_;
};

glm::vec4 tint(std::uint32_t rgb, float shade = 1);  // a vertex colour
glm::mat4 moved_to(glm::vec3 at, float yaw = 0);

}  // namespace zrv::assets
