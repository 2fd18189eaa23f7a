#include "assets/heroes/fabric.h"

#include <glm/common.hpp>
#include <glm/exponential.hpp>

#include "assets/lib/image.h"
#include "assets/people/weights.h"

namespace zrv::assets {

void wear(Vertex& v, const Fabric& fabric, float light) {
  v.colour = glm::vec4(glm::sqrt(glm::min(to_linear(hex(fabric.colour)) * light, 1.0f)), 1);
  v.uv = {fabric.rough, fabric.dye};
}

void forge(Mesh& onto, const Mesh& part, const glm::mat4& at, const Fabric& fabric,
           const std::string& carrier, float crease) {
  Mesh made = shaded(placed(part, at), crease);
  for (Vertex& v : made.vertices) wear(v, fabric), hang(v, carrier);
  append(onto, made);
}

}  // namespace zrv::assets
