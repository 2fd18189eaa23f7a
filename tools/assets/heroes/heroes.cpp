// Hero packages: a figure with the five movements of its roles, an announcement, and a manifest with the
// digests of both.
#include <future>

#include "assets/clips/clips.h"
#include "assets/groups.h"
#include "assets/heroes/announcements.h"
#include "assets/people/people.h"
#include "assets/sound/loudness.h"
#include "assets/sound/ogg.h"
#include "base/hash.h"
#include "base/json.h"

namespace zrv::assets {
namespace {

struct Hero {
  std::string_view id;
  std::string_view body;  // whose figure it is
  Samples (*announcement)();
};

// clang-format off
constexpr Hero HEROES[] = {
    {"ashline",    "Female_Adult_01", ashline_call},
    {"brickline",  "Male_Adult_10",   brickline_call},
    {"mural",      "Male_Adult_04",   mural_call},
    {"nightshift", "Male_Adult_09",   nightshift_call},
    {"switchyard", "Male_Adult_12",   switchyard_call},
    {"undertow",   "Male_Adult_18",   undertow_call},
};
constexpr struct { std::string_view role, clip; } ROLES[] = {
    {"idle",   "Idle"},
    {"run",    "Jog_Fwd"},
    {"attack", "Pistol_Shoot"},
    {"enter",  "Cheer"},
    {"exit",   "Hit_Knockback"},
};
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

// A person with the bones of the heroes' rig, in one plain colour: the game paints heroes.
Model hero_model(const Hero& hero) {
  Model model = model_named(hero.body);
  model.images.clear();
  for (Material& m : model.materials) m = {.name = m.name};
  // The rig's node goes in front, so all others move up by one.
  model.nodes.insert(model.nodes.begin(), Node{.name = "BlockRunnerRig"});
  for (Node& node : model.nodes) {
    if (node.parent >= 0 || node.name == "GeneralSkeleton") ++node.parent;
    node.name = node.name == "GeneralSkeleton" ? "Skeleton3D" : hero_bone(node.name);
  }
  model.nodes.back().name = "Body";
  for (int& joint : model.skins[0].joints) ++joint;
  for (const auto& [role, clip] : ROLES) {
    Clip movement = clip_model(*std::ranges::find(movements(), clip, &Movement::name)).clips[0];
    movement.name = "zrv/" + std::string(role);
    for (Track& track : movement.tracks) ++track.node;
    model.clips.push_back(std::move(movement));
  }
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
  for (const auto& entry : ROLES)
    json["animations"][std::string(entry.role)] = "zrv/" + std::string(entry.role);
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
