/*
 * Dresses a fighter in his team's colour: a bandana, a strip at the hips and a band with a pale
 * trim on each upper arm. make_bandana cuts one mesh from a head at rest; add_team_cloth hangs it
 * on the head bone and fits the bands to the clothes of the given model. Each piece sits in a
 * socket on its bone; the strip is also turned anew when the skeleton reports an update.
 */
#include "client/people/team_cloth.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "client/people/body_surfaces.h"
#include "client/people/worn_pieces.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {

Color team_color(Team team) {
  return team == Team::red ? Color::hex(0xed4054) : Color::hex(0x3b9eff);
}

namespace {

// How thick the bandana is: from the nose down to the throat, and around the neck to a knot at the nape. A
// head's bone is at its lower end.
float cloth_over(const Vec3f& p) {
  constexpr float THICK = 0.007f, LOWEST = -0.055f;
  // 0 ahead of z = 0.02 and 1 behind z = -0.04, so the cloth narrows from 12.5 cm at the face
  // (0.07 to -0.055) to 4.8 cm at the nape (0.028 to -0.02).
  const float back = std::clamp((0.02f - p.z) / 0.06f, 0.0f, 1.0f);
  const float upper = std::lerp(0.07f, 0.028f, back), lower = std::lerp(LOWEST, -0.02f, back);
  // It hangs from the nose like a tent, over lips, chins and beards.
  const float tent = 0.112f - 14.0f * p.x * p.x - p.z;
  // Fills the gap between skin and tent, 12 mm for x = 0 and z = 0.1, but by no more than 22 mm;
  // the second factor fades it out from z = 0.06 to 0.02.
  const float loose = std::clamp(tent, THICK, 0.022f) * std::clamp((p.z - 0.02f) / 0.04f, 0.0f, 1.0f);
  // The distances to both edges thin the cloth out to 0 there and go below 0 beyond them, which is
  // where layer_over cuts it off.
  return std::min({upper - p.y, p.y - lower, std::max(THICK + 0.004f * back, loose)});
}

// Takes a ring of radius 1 and length 1 around the sleeve, over the middle of the upper arm.
Transform around_sleeve(const Surface& clothes, const Transform& arm, const Vec3f& along) {
  constexpr float PLACE = 0.42f, HALF = 0.07f, WIDEST = 0.14f, OVER = 0.003f;
  const Transform band(along * PLACE, Quat(Vec3f(0, 1, 0), glm::normalize(along)));
  const Transform to_band = (arm * band).inverse();
  // Starts inside out, so that the first vertex sets both bounds.
  Vec3f low(WIDEST), high(-WIDEST);
  for (const Vertex& v : clothes.vertices) {
    const Vec3f p = to_band.point(v.position);
    if (std::abs(p.y) > HALF || std::hypot(p.x, p.z) > WIDEST) continue;
    low = glm::min(low, p);
    high = glm::max(high, p);
  }
  // A sleeve from x = -0.05 to 0.07 gets a ring centred on 0.01 with a radius of 0.063. y is left
  // out, so the band keeps its place along the arm and its length.
  const Vec3f middle = (low + high) * 0.5f, half = (high - low) * 0.5f + OVER;
  return band * Transform(Vec3f(middle.x, 0, middle.z), NO_ROTATION, Vec3f(half.x, 1, half.z));
}

// A strip that hangs from its upper edge, which is in the pocket.
MeshPtr make_strip() {
  constexpr float HALF = 0.045f, LENGTH = 0.2f, INSIDE = 0.035f;
  constexpr int ROWS = 4;
  Surface strip;
  const auto corner = [&](float side, int row) {
    const float down = static_cast<float>(row) / ROWS, in = 1.0f - down;
    // The cube bends mostly the top inwards: 35 mm at the upper edge, about 15 mm one row down, 4
    // mm at half length, 0 at the end.
    return Vertex{.position = {side * HALF, -LENGTH * down, INSIDE * in * in * in}};
  };
  for (int row = 0; row < ROWS; ++row) {
    strip.add_triangle(corner(1, row), corner(-1, row), corner(-1, row + 1));
    strip.add_triangle(corner(1, row), corner(-1, row + 1), corner(1, row + 1));
  }
  strip.make_normals();
  return std::make_shared<Mesh>(std::move(strip));
}

const MeshPtr& hanging_strip() {
  static const MeshPtr STRIP = make_strip();
  return STRIP;
}

// Hangs the strip on the hips, where the thigh below it pushes it back.
void hang_cloth(Skeleton& skeleton, const MaterialPtr& cloth) {
  const int hips = skeleton.bone("Hips"), thigh = skeleton.bone("LeftUpperLeg"),
            knee = skeleton.bone("LeftLowerLeg");
  auto& strip = skeleton.add<Socket>("TeamClothPocketSocket", "Hips")
                    .add<MeshNode>("TeamClothPocket", hanging_strip(), cloth);
  strip.set_position({0.11f, -0.07f, -0.125f});
  strip.tags.set("team_attachment");
  // Without these bones the strip still hangs there, but doesn't swing.
  if (hips < 0 || thigh < 0 || knee < 0) return;
  strip.hear(skeleton.updated, [&skeleton, &strip, hips, thigh, knee] {
    const Vec3f leg = skeleton.global_pose(knee).origin - skeleton.global_pose(thigh).origin;
    // In the hips' space a turn of the whole body doesn't count as a swing of the leg. A leg
    // straight down gives an angle of 0, one that points back, as (0, -0.9, -0.4), about 0.42; one
    // that goes forward gives less than 0 and leaves the strip at 0.08.
    const Vec3f down = skeleton.global_pose(hips).inverse().direction(leg);
    strip.set_rotation(0.0f, std::max(0.08f, std::atan2(-down.z, -down.y)));
  });
}

}  // namespace

// The bandana is cut on the widest of all heads.
MeshPtr make_bandana(Assets& assets) {
  const ModelPtr widest = assets.model("Art/Characters/Rocketbox/Male_Adult_10/Male_Adult_10.fbx");
  const auto* skeleton = widest ? widest->root().find<Skeleton>("GeneralSkeleton") : nullptr;
  if (!skeleton) return nullptr;
  Surface head;
  const int bone = std::max(skeleton->bone("Head"), 0);
  head.append(shape_of(body_surfaces(widest->root()), BodyPart::head),
              skeleton->bones().list[static_cast<std::size_t>(bone)].global_rest.inverse());
  Surface cloth = layer_over(head, cloth_over);
  // Its end hangs down in front, folded in the middle.
  const auto corner = [](float x, float y, float z) { return Vertex{.position = {x, y, z}}; };
  // The fold starts at z = 0.112, where the tent of cloth_over ends for x = 0; change the two
  // together.
  const Vertex fold = corner(0, 0.0f, 0.112f), tip = corner(0, -0.095f, 0.082f);
  Surface end;
  end.add_triangle(corner(0.045f, 0.0f, 0.076f), fold, tip);
  end.add_triangle(fold, corner(-0.045f, 0.0f, 0.076f), tip);
  end.make_normals();
  cloth.append(end);
  auto bandana = std::make_shared<Mesh>(std::move(cloth));
  bandana->settle();
  return bandana;
}

void add_team_cloth(const Node3D& model, Skeleton& skeleton, const MeshPtr& bandana, Team team) {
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
  piece("Head", "TeamClothFace", bandana, cloth, {});
  hang_cloth(skeleton, cloth);
  const Surface clothes = shape_of(body_surfaces(model), BodyPart::body);
  for (const std::string side : {"Left", "Right"}) {
    const int upper = skeleton.bone(side + "UpperArm"), lower = skeleton.bone(side + "LowerArm");
    if (lower < 0 || upper < 0) continue;
    const std::vector<Bones::Bone>& bones = skeleton.bones().list;
    const Vec3f along = bones[static_cast<std::size_t>(lower)].rest.position;
    // Too short to give the direction that around_sleeve normalizes.
    if (glm::length(along) < 0.01f) continue;
    const Transform band = around_sleeve(clothes, bones[static_cast<std::size_t>(upper)].global_rest, along);
    // The trim is 0.12 long against 0.09 and so shows 15 mm at both ends of the armband, which is
    // 3% wider and covers it in between.
    piece(side + "UpperArm", "TeamCuffTrim" + side, cylinder_mesh(1.0f, 1.0f, 0.12f, 16, false), trim, band);
    piece(side + "UpperArm", "TeamArmband" + side, cylinder_mesh(1.03f, 1.03f, 0.09f, 16, false), cloth,
          band);
  }
}

}  // namespace zrv
