// A street scene while it is put together: triangles gather by node and look, so that the finished scene
// has few parts.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "assets/lib/model.h"
#include "assets/lib/shapes.h"
#include "assets/street/reflection.h"

namespace zrv::assets {

// Every surface of the street; each costs draw calls in every node that has it. The first two take their
// colour from the vertices.
enum class Look {
  plain,    // plaster, paint, plastic, wood; worn a little
  metal,    // and all that shines: car paint, panes
  neon,     // a sign that flickers
  asphalt,  // textured from here on, a picture each
  paving,
  brick,
  concrete,
  tar,       // roofs
  terrazzo,  // polished floors under a roof
  boards,
  murals,
  rooms,   // lit windows
  towers,  // houses far away
  spray,   // falling water; one sees through it
  count,
  // Plain light: swatches in the picture of the lit windows.
  warm = count,
  white,
  amber,
  red,
  pink,
  cyan,
  green,
  milk,    // frosted panes with a light behind them
  violet,  // the same at the edge of a light box
  moon,    // a globe of glass, and the seas on it
  sea,
  end
};

class Scene {
 public:
  Scene();

  // Shades the mesh and puts it where it belongs. Textured looks repeat by metres unless `own_uv` is set.
  void add(const std::string& node, Look look, Mesh mesh, const glm::mat4& at = glm::mat4(1),
           bool own_uv = false);
  // Adds a mesh that has its normals already.
  void add_shaded(const std::string& node, Look look, const Mesh& mesh, const glm::mat4& at = glm::mat4(1),
                  bool own_uv = false);
  void keep_dry(glm::vec2 low, glm::vec2 high) { reflection_.keep_dry(low, high); }
  // A solid that wet ground mirrors; what shines there comes by itself.
  void reflect(glm::vec3 size, const glm::mat4& at) { reflection_.add_solid(size, at); }
  void lamp(std::string name, Light light, glm::vec3 at, glm::quat turn = {1, 0, 0, 0});
  // Light that only the ground gets: what falls out of windows.
  void spill(Light light, glm::vec3 at);
  // The lamps that the game does not add up for the ground, since they never change: all but those whose
  // names begin with "Neon", and what was spilt.
  std::vector<Node> baked_lamps() const;

  // A node of its own with its place, for what the game looks up. `wear` covers all its surfaces.
  void add_single(std::string name, std::vector<Mesh> surfaces, Look wear, glm::vec3 at);

  // Adds a picture that covers the ground between `corner` and `corner + size`, for the game to read and take
  // out.
  void add_ground_picture(std::string name, Image image, float energy, glm::vec2 corner, glm::vec2 size);

  Model finished() &&;

 private:
  void darken_feet();
  void leave_unused_pictures();
  void add_reflection();

  Model model_;
  std::vector<Node> spilt_;
  std::map<std::string, std::map<Look, Mesh>> parts_;
  Reflection reflection_;
};

glm::vec4 tint(std::uint32_t rgb, float shade = 1);  // a vertex colour
// A vertex colour for what is thinner than a pixel when it is far away. The game draws it at least as wide as
// one. Not for metal: a highlight on so little would flash.
glm::vec4 thin(std::uint32_t rgb);
glm::mat4 moved_to(glm::vec3 at, float yaw = 0);

}  // namespace zrv::assets
