#include "assets/heroes/fabric.h"

#include <glm/common.hpp>
#include <glm/exponential.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/suit.h"
#include "assets/lib/image.h"
#include "assets/lib/shapes.h"
#include "assets/people/weights.h"

namespace zrv::assets {

void wear(Vertex& v, const Fabric& fabric, float light) {
  v.colour = glm::vec4(glm::sqrt(glm::min(to_linear(hex(fabric.colour)) * light, 1.0f)), 1);
  v.uv = {fabric.rough, fabric.dye};
}

void Forge::put(const Mesh& part, const Fabric& fabric, const glm::mat4& at, float crease) const {
  constexpr float NO_EDGES = 4;  // lights have no shade
  Mesh made = shaded(placed(part, around * at), fabric.rough == LIGHT ? NO_EDGES : crease);
  for (Vertex& v : made.vertices) {
    wear(v, fabric);
    carrier.empty() ? bind(v) : hang(v, carrier);
  }
  append(onto, made);
}

void Forge::put(const Mesh& part, const Fabric& fabric, const glm::vec3& at, float crease) const {
  put(part, fabric, glm::translate(glm::mat4(1), at), crease);
}

void draw(Mesh& onto, const Field& mask, std::initializer_list<glm::vec2> way, float wide,
          const Fabric& fabric) {
  Path path;
  for (const glm::vec2 p : way) path.push_back(on_front(mask, p));
  Forge{onto, "Head"}.put(pipe(path, wide, 4), fabric);
}

}  // namespace zrv::assets
