// Hero packages: a figure, an announcement, and a manifest with the digests of both.
#include <cmath>
#include <future>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/groups.h"
#include "assets/heroes/announcements.h"
#include "assets/heroes/costumes.h"
#include "assets/lib/shapes.h"
#include "assets/people/people.h"
#include "assets/people/skeleton.h"
#include "assets/sound/loudness.h"
#include "assets/sound/ogg.h"
#include "base/hash.h"
#include "base/json.h"

namespace zrv::assets {
namespace {

struct Hero {
  std::string_view id;
  Build build;
  std::vector<Piece> (*costume)(const Build& build);
  float reach;  // metres from the wrist to the middle of the weapon's head, which the game adds
  Samples (*announcement)();
};

// clang-format off
constexpr Hero HEROES[] = {
    {"ashline",    {.woman = true, .girth = 1.02f, .shoulders = 1.04f}, ashline_costume,    0.32f, ashline_call},
    {"brickline",  {.girth = 1.15f, .shoulders = 1.08f},                brickline_costume,  0.30f, brickline_call},
    {"mural",      {.girth = 1.04f, .shoulders = 1.04f},                mural_costume,      0.23f, mural_call},
    {"nightshift", {.girth = 1.02f, .shoulders = 1.06f},                nightshift_costume, 0.28f, nightshift_call},
    {"switchyard", {.girth = 1.08f, .shoulders = 1.06f},                switchyard_costume, 0.32f, switchyard_call},
    {"undertow",   {.girth = 1.12f, .shoulders = 1.06f},                undertow_costume,   0.30f, undertow_call},
};
constexpr std::string_view ROLES[] = {"idle", "run", "attack", "enter", "exit"};
constexpr struct { std::string_view ours, theirs; } BONE_NAMES[] = {
    {"Hips", "pelvis"}, {"Spine", "spine_01"}, {"Chest", "spine_02"}, {"UpperChest", "spine_03"}, {"Neck", "neck_01"}, {"Head", "head"},
    {"Shoulder", "clavicle"}, {"UpperArm", "upperarm"}, {"LowerArm", "lowerarm"}, {"Hand", "hand"},
    {"UpperLeg", "thigh"}, {"LowerLeg", "calf"}, {"Foot", "foot"}, {"Toes", "ball"},
    {"IndexProximal", "index_01"}, {"IndexIntermediate", "index_02"}, {"IndexDistal", "index_03"},
    {"MiddleProximal", "middle_01"}, {"MiddleIntermediate", "middle_02"}, {"MiddleDistal", "middle_03"},
    {"RingProximal", "ring_01"}, {"RingIntermediate", "ring_02"}, {"RingDistal", "ring_03"},
    {"LittleProximal", "pinky_01"}, {"LittleIntermediate", "pinky_02"}, {"LittleDistal", "pinky_03"},
    {"ThumbMetacarpal", "thumb_01"}, {"ThumbProximal", "thumb_02"}, {"ThumbDistal", "thumb_03"},
};
// clang-format on

std::string hero_bone(std::string_view name) {
  std::string side;
  for (const auto& [prefix, suffix] : {std::pair{"Left", "_l"}, {"Right", "_r"}})
    if (name.starts_with(prefix)) side = suffix, name.remove_prefix(std::string_view(prefix).size());
  for (const auto& [ours, theirs] : BONE_NAMES)
    if (name == ours) return std::string(theirs) + side;
  return std::string(name);
}

// White is the hero's colour, grey is a darker one.
Person person_of(const Hero& hero) {
  //                      top       dark      light     inner     bottom    dark      light     shoe
  return {.name = std::string(hero.id),
          .build = hero.build,
          .face = {.skin = 0x4a4a4a},
          .colours = {0xdcdcdc, 0x8a8a8a, 0xffffff, 0x343434, 0xa8a8a8, 0x707070, 0xdcdcdc, 0x404040,
                      // light  sole      lace      metal     accent
                      0x606060, 0x262626, 0x707070, 0x767676, 0x343434},
          .dress = hero.costume,
          .hair = [](const Field&) { return std::vector<Piece>(); }};
}

constexpr int FINGER_BONES = 15;              // of each hand; they follow it in the list
const glm::vec3 FIST(-0.790f, 1.418f, 0.0f);  // where the right hand holds its weapon

// The game hangs the weapon's head across the hand's x axis: that one leads along the haft to where the head
// belongs, and the head points where the hand does.
void aim_weapon(Model& model, const Hero& hero) {
  const int hand = model.find("RightHand");
  const Bone& old = bones()[static_cast<std::size_t>(bone("RightHand"))];
  const glm::vec3 to = FIST - old.at;
  const float along = std::sqrt(hero.reach * hero.reach - glm::dot(to, to));
  const glm::vec3 x = (to + glm::vec3(0, 0, along)) / hero.reach;
  const glm::vec3 z = glm::normalize(glm::cross(x, glm::vec3(-1, 0, 0)));
  const glm::quat frame = glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
  const glm::quat change = glm::inverse(frame) * old.frame;
  for (Node& node : model.nodes)
    if (node.parent == hand) node.at = change * node.at, node.turn = change * node.turn;
  model.nodes[static_cast<std::size_t>(hand)].turn *= glm::inverse(change);
}

// From the fist to the weapon's head.
Mesh haft(const Hero& hero) {
  const std::array path{FIST - glm::vec3(0, 0, 0.13f), FIST, FIST + glm::vec3(0, 0, hero.reach)};
  Mesh mesh = shaded(pipe(path, 0.017f, 8), 0.9f);
  append(mesh,
         shaded(placed(ball({0.028f, 0.028f, 0.024f}, 8, 5), glm::translate(glm::mat4(1), path[0])), 2));
  for (Vertex& v : mesh.vertices) {
    v.colour = glm::vec4(glm::vec3(0.04f), 1);
    v.joints = {static_cast<std::uint8_t>(bone("RightHand"))}, v.weights = {1, 0, 0, 0};
  }
  return mesh;
}

// Fists stay closed whatever the fingers do.
void clench(Vertex& v) {
  for (std::uint8_t& joint : v.joints)
    for (const int hand : {bone("LeftHand"), bone("RightHand")})
      if (joint > hand && joint <= hand + FINGER_BONES) joint = static_cast<std::uint8_t>(hand);
}

// Somebody larger than life on the heroes' rig, without pictures: what is darker is so by its corners.
Model hero_model(const Hero& hero) {
  constexpr float SIZE = 1.14f;
  Model model = model_of(person_of(hero));
  const Image tones = std::move(model.images[0]);
  Mesh suit = std::move(model.nodes.back().surfaces[0].mesh);
  for (Vertex& v : suit.vertices) {
    const glm::ivec2 texel(v.uv * glm::vec2(tones.width, tones.height));
    v.colour = glm::vec4(to_linear(glm::vec3(tones.get(texel.x, texel.y))), 1);
    v.uv = glm::vec2(0);
    clench(v);
  }
  append(suit, haft(hero));
  aim_weapon(model, hero);
  model.images.clear();
  model.materials = {Material{.name = std::string(hero.id)}};
  model.nodes.back().name = "Body";
  model.nodes.back().surfaces.clear();
  // Fighters look along -z. The rig's node goes in front, so all others move up by one.
  const Node rig{.name = "BlockRunnerRig", .turn = {0, 0, 1, 0}, .scale = glm::vec3(SIZE)};
  model.nodes.back().surfaces.push_back(
      {.mesh = placed(welded(suit), glm::mat4_cast(rig.turn) * glm::scale(glm::mat4(1), rig.scale))});
  model.nodes.insert(model.nodes.begin(), rig);
  for (Node& node : model.nodes) {
    if (node.parent >= 0 || node.name == "GeneralSkeleton") ++node.parent;
    node.name = node.name == "GeneralSkeleton" ? "Skeleton3D" : hero_bone(node.name);
  }
  for (int& joint : model.skins[0].joints) ++joint;
  return model;
}

std::string_view text_of(const Bytes& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

struct Package {
  Bytes scene, announcement;
};

Package packed(const Hero& hero) {
  const Samples sound = levelled(hero.announcement(), -16);
  return {glb(hero_model(hero)), ogg(std::array{sound}, 0.4)};
}

std::string manifest(const std::string& folder, const Package& package) {
  Json json{{"permission_record", "Made for Zorvane by its own asset tool."},
            {"source_url", "tools/assets/heroes"}};
  json["files"] = {
      {{"path", folder + "hero.glb"}, {"sha256", sha256_hex(text_of(package.scene))}},
      {{"path", folder + "announcement.ogg"}, {"sha256", sha256_hex(text_of(package.announcement))}}};
  json["animation_player"] = "Model/AnimationPlayer";
  // The movements that all people share; the game fits them to the rig.
  for (const std::string_view role : ROLES)
    json["animations"][std::string(role)] = "zrv/" + std::string(role);
  return json.dump(2) + "\n";
}

}  // namespace

namespace {

void make_heroes(Output& out) {
  std::vector<std::future<Package>> jobs;
  for (const Hero& hero : HEROES) jobs.push_back(std::async(std::launch::async, packed, std::cref(hero)));
  for (std::size_t i = 0; i < jobs.size(); ++i) {
    const std::string folder = "Art/Heroes/" + std::string(HEROES[i].id) + "/";
    const Package package = jobs[i].get();
    out.write(folder + "hero.glb", package.scene);
    out.write(folder + "announcement.ogg", package.announcement);
    out.write(folder + "manifest.json", manifest(folder, package));
  }
}

}  // namespace

void make_figures(Output& out) {
  make_people(out);
  make_heroes(out);
}

}  // namespace zrv::assets
