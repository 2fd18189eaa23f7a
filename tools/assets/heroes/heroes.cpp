// Hero packages: a figure, an announcement, and a manifest with the digests of both.
#include <cmath>
#include <future>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/groups.h"
#include "assets/heroes/announcements.h"
#include "assets/heroes/costumes.h"
#include "assets/heroes/wardrobes.h"
#include "assets/lib/shapes.h"
#include "assets/people/people.h"
#include "assets/people/shade.h"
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
  const Wardrobe& wardrobe;
  Mesh (*gear)(const glm::mat4& hand) = nullptr;
};

// clang-format off
constexpr Hero HEROES[] = {
    {"ashline",    {.woman = true, .girth = 1.02f, .shoulders = 1.04f}, ashline_costume,    0.32f, ashline_call, ASHLINE, ashline_gear},
    {"brickline",  {.girth = 1.15f, .shoulders = 1.08f},                brickline_costume,  0.30f, brickline_call, BRICKLINE, brickline_gear},
    {"mural",      {.girth = 1.04f, .shoulders = 1.04f},                mural_costume,      0.23f, mural_call, MURAL},
    {"nightshift", {.girth = 1.02f, .shoulders = 1.06f},                nightshift_costume, 0.28f, nightshift_call, NIGHTSHIFT},
    {"switchyard", {.girth = 1.08f, .shoulders = 1.06f},                switchyard_costume, 0.32f, switchyard_call, SWITCHYARD},
    {"undertow",   {.girth = 1.12f, .shoulders = 1.06f},                undertow_costume,   0.30f, undertow_call, UNDERTOW},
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

Person person_of(const Hero& hero) {
  return {.name = std::string(hero.id),
          .build = hero.build,
          .face = {},
          .colours = {0xffffff},
          .dress = hero.costume,
          .hair = [](const Field&) { return std::vector<Piece>(); }};
}

constexpr int FINGER_BONES = 15;              // of each hand; they follow it in the list
const glm::vec3 FIST(-0.790f, 1.418f, 0.0f);  // where the right hand holds its weapon

// The game hangs the weapon's head across the hand's x axis: that one leads along the haft to where the head
// belongs, and the head points where the hand does.
glm::mat3 hand_frame(const Hero& hero) {
  const glm::vec3 to = FIST - bones()[static_cast<std::size_t>(bone("RightHand"))].at;
  const float along = std::sqrt(hero.reach * hero.reach - glm::dot(to, to));
  const glm::vec3 x = (to + glm::vec3(0, 0, along)) / hero.reach;
  const glm::vec3 z = glm::normalize(glm::cross(x, glm::vec3(-1, 0, 0)));
  return {x, glm::cross(z, x), z};
}

void aim_weapon(Model& model, const Hero& hero) {
  const int hand = model.find("RightHand");
  const Bone& old = bones()[static_cast<std::size_t>(bone("RightHand"))];
  const glm::quat frame = glm::quat_cast(hand_frame(hero));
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
    wear(v, {0x24211f, LEATHER});
    v.joints = {static_cast<std::uint8_t>(bone("RightHand"))}, v.weights = {1, 0, 0, 0};
  }
  return mesh;
}

// Which of a body's tones a corner has, and how much light reaches it there.
std::pair<std::size_t, float> tone_at(glm::vec2 uv) {
  return {static_cast<std::size_t>(uv.y * 16), light_of((uv.x - 0.03f) / 0.94f)};
}

// Fists stay closed whatever the fingers do.
void clench(Vertex& v) {
  for (std::uint8_t& joint : v.joints)
    for (const int hand : {bone("LeftHand"), bone("RightHand")})
      if (joint > hand && joint <= hand + FINGER_BONES) joint = static_cast<std::uint8_t>(hand);
}

// Somebody larger than life on the heroes' rig, without pictures: his corners say what he is made of.
Model hero_model(const Hero& hero) {
  constexpr float SIZE = 1.14f;
  Model model = model_of(person_of(hero));
  Mesh suit = std::move(model.nodes.back().surfaces[0].mesh);
  for (Vertex& v : suit.vertices) {
    const auto [tone, open] = tone_at(v.uv);
    wear(v, hero.wardrobe[tone], open);
    clench(v);
  }
  append(suit, haft(hero));
  if (hero.gear) {
    const glm::mat3 frame = hand_frame(hero);
    const glm::vec3 wrist = bones()[static_cast<std::size_t>(bone("RightHand"))].at;
    append(suit, hero.gear(glm::translate(glm::mat4(1), wrist + frame[0] * hero.reach) * glm::mat4(frame)));
  }
  aim_weapon(model, hero);
  model.images.clear();
  model.small_vertices = true;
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

}  // namespace zrv::assets
