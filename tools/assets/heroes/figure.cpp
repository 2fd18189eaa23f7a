#include "assets/heroes/figure.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <iterator>

#include "assets/lib/shapes.h"
#include "assets/people/people.h"
#include "assets/people/shade.h"

namespace zrv::assets {
namespace {

constexpr float SIZE = 1.14f;
const glm::vec3 FIST(-0.790f, 1.418f, 0.0f);                     // where the right hand holds its weapon
const glm::vec3 HAFT = glm::normalize(glm::vec3(-0.35f, 0, 1));  // which leads away from there

// clang-format off
constexpr struct { std::string_view ours, theirs; } BONE_NAMES[] = {
    {"Hips", "pelvis"}, {"Spine", "spine_01"}, {"Chest", "spine_02"}, {"UpperChest", "spine_03"}, {"Neck", "neck_01"}, {"Head", "head"},
    {"Shoulder", "clavicle"}, {"UpperArm", "upperarm"}, {"LowerArm", "lowerarm"}, {"Hand", "hand"},
    {"UpperLeg", "thigh"}, {"LowerLeg", "calf"}, {"Foot", "foot"}, {"Toes", "ball"},
};
// clang-format on

// Fingers have none: heroes' fists stay closed.
std::string name_on_rig(std::string_view name) {
  std::string side;
  for (const auto& [prefix, suffix] : {std::pair{"Left", "_l"}, {"Right", "_r"}})
    if (name.starts_with(prefix)) side = suffix, name.remove_prefix(std::string_view(prefix).size());
  for (const auto& [ours, theirs] : BONE_NAMES)
    if (name == ours) return std::string(theirs) + side;
  return name.starts_with("cloth") ? std::string(name) : "";
}

// The game hangs the weapon's head across the hand's x axis: that one leads from the wrist along the haft to
// where the head belongs, and the head points where the hand does.
glm::mat3 hand_frame(float reach) {
  const glm::vec3 to = FIST - bones()[static_cast<std::size_t>(bone("RightHand"))].at;
  const float aside = glm::dot(to, HAFT),
              along = std::sqrt(reach * reach - glm::dot(to, to) + aside * aside) - aside;
  const glm::vec3 x = (to + HAFT * along) / reach;
  const glm::vec3 z = glm::normalize(glm::cross(x, glm::vec3(-1, 0, 0)));
  return {x, glm::cross(z, x), z};
}

// From the fist to the weapon's head.
Mesh haft(float reach) {
  constexpr Fabric GRIP{0x24211f, LEATHER};
  const Path path{FIST - HAFT * 0.13f, FIST, FIST + HAFT * reach};
  Mesh out;
  const Forge hand{out, "RightHand"};
  hand.put(pipe(path, 0.017f, 8), GRIP, glm::vec3(0), 0.9f);
  hand.put(ball({0.028f, 0.028f, 0.024f}, 8, 5), GRIP, path[0], 2);
  return out;
}

// The suit's corners name a tone, and how much light reaches them.
Mesh sewn_suit(const Figure& figure) {
  const Person person{.name = std::string(figure.name),
                      .build = figure.build,
                      .face = {},
                      .colours = {0xffffff},
                      .dress = figure.costume,
                      .hair = [](const Field&) { return std::vector<Piece>(); }};
  Mesh suit = std::move(model_of(person).nodes.back().surfaces[0].mesh);
  for (Vertex& v : suit.vertices) {
    const auto tone = static_cast<std::size_t>(v.uv.y * 16);
    wear(v, figure.wardrobe[tone], light_of((v.uv.x - 0.03f) / 0.94f));
  }
  return suit;
}

// Nodes for the bones, and a skin over them. Gives the skin's joint for each bone.
std::vector<std::uint8_t> add_rig(Model& model, const std::vector<Bone>& list) {
  // Fighters look along -z.
  const int rig = model.add(Node{.name = "BlockRunnerRig", .turn = {0, 0, 1, 0}, .scale = glm::vec3(SIZE)}),
            skeleton = model.add(Node{.name = "Skeleton3D", .parent = rig});
  Skin skin{.name = "Skeleton3D"};
  std::vector<int> nodes;
  std::vector<std::uint8_t> joints;
  for (const Bone& b : list) {
    const std::string name = name_on_rig(b.name);
    const auto parent = static_cast<std::size_t>(std::max(b.parent, 0));
    if (name.empty()) {
      nodes.push_back(nodes[parent]), joints.push_back(joints[parent]);
      continue;
    }
    const Bone above = b.parent < 0 ? Bone() : list[parent];
    const glm::quat back = glm::inverse(above.frame);
    nodes.push_back(model.add(Node{.name = name,
                                   .parent = b.parent < 0 ? skeleton : nodes[parent],
                                   .at = back * (b.at - above.at),
                                   .turn = glm::normalize(back * b.frame)}));
    joints.push_back(static_cast<std::uint8_t>(skin.joints.size()));
    skin.joints.push_back(nodes.back());
  }
  model.skins.push_back(std::move(skin));
  return joints;
}

}  // namespace

Model model_of(const Figure& figure) {
  const glm::mat3 hand = hand_frame(figure.reach);
  std::vector<Bone> list = bones();
  Bone& right = list[static_cast<std::size_t>(bone("RightHand"))];
  right.frame = glm::quat_cast(hand);
  const glm::mat4 weapon = glm::translate(glm::mat4(1), right.at + hand[0] * figure.reach) * glm::mat4(hand);
  if (figure.drape) std::ranges::move(strands(figure.drape()), std::back_inserter(list));

  Mesh suit = sewn_suit(figure);
  append(suit, haft(figure.reach));
  append(suit, figure.gear(glm::rotate(weapon, -glm::half_pi<float>(), {0, 0, 1})));
  Model model;
  model.small_vertices = true;
  const std::vector<std::uint8_t> joints = add_rig(model, list);
  for (Vertex& v : suit.vertices)
    for (std::uint8_t& joint : v.joints) joint = joints[joint];
  const glm::mat4 out = global_of(model, 0);
  const int material = model.add(Material{.name = std::string(figure.name)});
  model.add(Node{.name = "Body", .surfaces = {{placed(welded(suit), out), material}}, .skin = 0});
  return model;
}

}  // namespace zrv::assets
