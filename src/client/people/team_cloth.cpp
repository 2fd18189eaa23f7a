#include "client/people/team_cloth.h"

#include <numbers>
#include <string>

#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {

Color team_color(Team team) {
  return team == Team::red ? Color::hex(0xed4054) : Color::hex(0x3b9eff);
}

void add_team_cloth(Skeleton& skeleton, Team team, std::string_view base) {
  auto cloth = plain_material(team_color(team), 0.0f, 0.85f);
  cloth->emission = cloth->color;
  cloth->emission_energy = 0.16f;
  cloth->faces = Material::Faces::both;
  const MaterialPtr trim = plain_material(Color::hex(0xe8edf2), 0.0f, 0.9f);
  const auto piece = [&](const std::string& bone, const std::string& name, MeshPtr mesh, MaterialPtr worn,
                         const Transform& at) {
    auto& made =
        skeleton.add<Socket>(name + "Socket", bone).add<MeshNode>(name, std::move(mesh), std::move(worn));
    made.transform = at;
    made.tags.set("team_attachment");
  };
  piece("Head", "TeamClothFace", cylinder_mesh(0.085f, 0.105f, 0.11f, 14, false), cloth,
        Transform({0, 0.035f, 0.02f}));
  piece("Head", "TeamClothKnot", prism_mesh({0.17f, 0.12f, 0.02f}), cloth,
        {turn(0, std::numbers::pi_v<float>), {0, -0.04f, 0.1f}});
  // Leans into the pocket with its upper end, or it would hover behind the hips.
  piece("Hips", "TeamClothPocket", quad_mesh({0.09f, 0.2f}), cloth, {turn(0, 0.4f), {0.11f, -0.17f, -0.12f}});
  const float radius = base.starts_with("Female_") ? 0.057f : 0.066f;
  for (const std::string side : {"Left", "Right"}) {
    const int lower = skeleton.bone(side + "LowerArm");
    if (lower < 0 || skeleton.bone(side + "UpperArm") < 0) continue;
    const Vec3f along = skeleton.bones().list[static_cast<std::size_t>(lower)].rest.position;
    if (glm::length(along) < 0.01f) continue;
    const Transform band(along * 0.42f, glm::quat(Vec3f(0, 1, 0), glm::normalize(along)));
    piece(side + "UpperArm", "TeamCuffTrim" + side, cylinder_mesh(radius, radius, 0.12f, 12, false), trim,
          band);
    piece(side + "UpperArm", "TeamArmband" + side,
          cylinder_mesh(radius + 0.002f, radius + 0.002f, 0.09f, 12, false), cloth, band);
  }
}

}  // namespace zrv
