#include "client/people/original_hero_look.h"

#include <algorithm>
#include <array>
#include <memory>
#include <numbers>
#include <optional>
#include <string>

#include "base/log.h"
#include "client/people/hero_cloth.h"
#include "client/people/hero_suit.h"
#include "engine/anim/player.h"
#include "engine/anim/retarget.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv::OriginalHeroLook {
namespace {

constexpr const char* MODEL_PATH = "Model";
constexpr const char* SKELETON_PATH = "BlockRunnerRig/Skeleton3D";
constexpr const char* SOURCE_RIG_PATH = "Art/Animations/UAL2.glb";
constexpr const char* CLIP_DIR = "Art/Animations/Clips/";

struct RoleClip {
  const char* role;
  const char* clip;
};
constexpr std::array<RoleClip, 5> ROLE_CLIPS{{{"idle", "Idle"},
                                              {"run", "Jog_Fwd"},
                                              {"attack", "Pistol_Shoot"},
                                              {"enter", "Cheer"},
                                              {"exit", "Hit_Knockback"}}};

struct Look {
  enum class Head { none, grip, box, sphere };

  std::string_view hero;
  std::uint32_t body, accent;
  Head head;
  Vec3f head_scale;
  float offset;  // of the weapon along the hand's x
};
// clang-format off
constexpr std::array<Look, 6> LOOKS{{
    // hero         body      accent    head                head_scale           offset
    {"brickline",  0xdf5c24, 0xffd166, Look::Head::grip,   {1.5f, 0.22f, 1.5f}, 0.3f},
    {"nightshift", 0x273d70, 0x77e4e8, Look::Head::box,    {2.0f, 0.7f, 0.65f}, 0.28f},
    {"mural",      0xb52e81, 0xf8df61, Look::Head::sphere, {0.8f, 1.8f, 0.8f},  0.23f},
    {"switchyard", 0x267c50, 0xb8ff67, Look::Head::sphere, {0.7f, 1.4f, 0.7f},  0.32f},
    {"undertow",   0x148b9e, 0xb9f4ff, Look::Head::grip,   {1.4f, 0.55f, 1.4f}, 0.3f},
    {"ashline",    0xa6432e, 0xffc35c, Look::Head::box,    {1.8f, 1.8f, 1.1f},  0.32f},
}};
constexpr Look PLAIN{"", 0x546070, 0xffffff, Look::Head::none, {1.0f, 1.0f, 1.0f}, 0.0f};

struct BoneName {
  std::string_view ours, theirs;
};
constexpr std::array<BoneName, 6> TRUNK{{
    {"Hips", "pelvis"}, {"Spine", "spine_01"}, {"Chest", "spine_02"}, {"UpperChest", "spine_03"},
    {"Neck", "neck_01"}, {"Head", "head"},
}};
constexpr std::array<BoneName, 23> SIDES{{
    {"Shoulder", "clavicle"}, {"UpperArm", "upperarm"}, {"LowerArm", "lowerarm"}, {"Hand", "hand"},
    {"UpperLeg", "thigh"}, {"LowerLeg", "calf"}, {"Foot", "foot"}, {"Toes", "ball"},
    {"IndexProximal", "index_01"}, {"IndexIntermediate", "index_02"}, {"IndexDistal", "index_03"},
    {"MiddleProximal", "middle_01"}, {"MiddleIntermediate", "middle_02"}, {"MiddleDistal", "middle_03"},
    {"LittleProximal", "pinky_01"}, {"LittleIntermediate", "pinky_02"}, {"LittleDistal", "pinky_03"},
    {"RingProximal", "ring_01"}, {"RingIntermediate", "ring_02"}, {"RingDistal", "ring_03"},
    {"ThumbMetacarpal", "thumb_01"}, {"ThumbProximal", "thumb_02"}, {"ThumbDistal", "thumb_03"},
}};
// clang-format on

const Look& look_of(std::string_view hero) {
  const auto at = std::ranges::find(LOOKS, hero, &Look::hero);
  return at == LOOKS.end() ? PLAIN : *at;
}

template <class Names>
std::string theirs(const Names& names, std::string_view ours) {
  const auto at = std::ranges::find(names, ours, &BoneName::ours);
  return at == names.end() ? std::string() : std::string(at->theirs);
}

void paint(const Node3D& model, const Look& look, Assets& assets) {
  const MaterialPtr suit = hero_suit(Color::hex(look.body), assets);
  for (MeshNode* mesh : model.all<MeshNode>())
    if (mesh->mesh) mesh->material = suit;
}

void add_weapon(Skeleton& skeleton, const Look& look) {
  constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;
  const MaterialPtr accent = plain_material(Color::hex(look.accent), 0.32f, 0.45f),
                    dark = plain_material(Color::hex(0x202530), 0.52f);
  auto& prop = skeleton.add<Socket>("SignatureWeapon", "hand_r").add<Node3D>("Prop");
  prop.transform = {turn(0.0f, 0.0f, QUARTER), {look.offset, 0.0f, 0.0f}};
  const MeshPtr grip = cylinder_mesh(0.045f, 0.055f, 0.62f);
  prop.add<MeshNode>("Grip", grip, dark);
  if (look.head == Look::Head::none) return;
  const MeshPtr head = look.head == Look::Head::grip  ? grip
                       : look.head == Look::Head::box ? box_mesh({0.16f, 0.12f, 0.13f})
                                                      : sphere_mesh(0.09f, 0.18f);
  prop.add<MeshNode>("SignatureHead", head, accent).set_scale(look.head_scale);
}

void add_movements(Node3D& model, const Skeleton& skeleton, Assets& assets) {
  const ModelPtr source = assets.model(SOURCE_RIG_PATH);
  if (!source)
    return log_error(std::string("Original hero source animation rig is missing: ") + SOURCE_RIG_PATH);
  const auto* rig = source->root().find<Skeleton>("GeneralSkeleton");
  if (!rig)
    return log_error(std::string("Original hero source animation rig has no GeneralSkeleton: ") +
                     SOURCE_RIG_PATH);
  auto clips = std::make_shared<ClipLibrary>();
  for (const RoleClip& role : ROLE_CLIPS) {
    const std::string path = std::string(CLIP_DIR) + role.clip + ".glb";
    const ModelPtr file = assets.model(path);
    if (!file || file->clips().empty())
      log_error("Original hero animation clip is missing: " + path);
    else
      clips->emplace(role.role, retarget(*file->clips()[0], rig->bones(), skeleton.bones(), SKELETON_PATH,
                                         [](const std::string& bone) { return hero_bone(bone); }));
  }
  auto& player = model.add<AnimationPlayer>();
  player.add_library("zrv", std::move(clips));
  player.play("zrv/idle");
}

}  // namespace

std::string hero_bone(std::string_view name) {
  for (const auto& [side, ending] : {std::pair<std::string_view, const char*>{"Left", "_l"}, {"Right", "_r"}})
    if (name.starts_with(side)) {
      const std::string part = theirs(SIDES, name.substr(side.size()));
      return part.empty() ? part : part + ending;
    }
  return theirs(TRUNK, name);
}

void set_up(Node3D& scene, std::string_view hero_id, Assets& assets) {
  auto* model = scene.at<Node3D>(MODEL_PATH);
  if (!model) return log_error("Original hero is missing its imported Model node: " + std::string(hero_id));
  auto* skeleton = model->at<Skeleton>(SKELETON_PATH);
  if (!skeleton)
    return log_error("Original hero is missing its expected CC0 skeleton: " + std::string(hero_id));
  const Look& look = look_of(hero_id);
  paint(*model, look, assets);
  add_weapon(*skeleton, look);
  add_movements(*model, *skeleton, assets);
  if (skeleton->bone("cloth_0_0") >= 0) skeleton->add<HeroCloth>(skeleton->bones());
}

}  // namespace zrv::OriginalHeroLook
