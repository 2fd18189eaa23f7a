#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "base/json.h"
#include "base/resources.h"
#include "engine/anim/player.h"
#include "engine/anim/skeleton.h"
#include "engine/resources/model.h"
#include "engine/scene/mesh_node.h"
#include "sim/heroes/catalog.h"
#include "sim/rules/avatar.h"
#include "sim/rules/cosmetics.h"

namespace zrv {
namespace {

ModelPtr model(const std::string& path) {
  const auto file = shipped_resources().read(path);
  ModelPtr read = file ? read_model(*file, path) : nullptr;
  EXPECT_TRUE(read) << path;
  return read ? read
              : std::make_shared<ModelPtr::element_type>(std::make_unique<Node3D>(), std::vector<ClipPtr>());
}

struct Shape {
  Box3 box;
  std::size_t triangles = 0;
  std::set<std::string> materials;
};

// Everything drawn, at rest. Complains about numbers that no renderer could use.
Shape shape_of(const Node3D& root) {
  Shape shape;
  for (const MeshNode* node : root.all<MeshNode>()) {
    shape.triangles += node->mesh->triangle_count();
    for (const Surface& surface : node->mesh->surfaces) {
      shape.materials.insert(surface.material->name);
      bool sound = true;
      for (const Vertex& v : surface.vertices) {
        shape.box.add(v.position);
        sound = sound && std::isfinite(glm::dot(v.position, v.normal) + v.uv.x + v.uv.y) &&
                std::abs(glm::length(v.normal) - 1) < 0.01f;
      }
      for (const SkinWeights& s : surface.skin) {
        const float sum = s.weights[0] + s.weights[1] + s.weights[2] + s.weights[3];
        sound = sound && std::abs(sum - 1) < 0.001f;
      }
      EXPECT_TRUE(sound) << node->name() << " " << surface.material->name;
      EXPECT_TRUE(!node->mesh->skin || surface.skin.size() == surface.vertices.size()) << node->name();
    }
  }
  return shape;
}

std::string body_path(std::string_view base) {
  return "Art/Characters/Rocketbox/" + std::string(base) + "/" + std::string(base) + ".fbx";
}

TEST(Models, EveryBodyStandsOnTheSharedSkeleton) {
  std::vector<std::string> paths{"Art/Characters/block_runner_red.glb",
                                 "Art/Characters/block_runner_blue.glb"};
  for (const std::string_view base : ZrvRules::AVATAR_BASES) paths.push_back(body_path(base));
  for (const std::string& path : paths) {
    SCOPED_TRACE(path);
    const ModelPtr body = model(path);
    const auto* skeleton = body->root().find<Skeleton>("GeneralSkeleton");
    ASSERT_TRUE(skeleton);
    EXPECT_EQ(skeleton->bones().list.size(), 52u);
    // Trunk and hands point where things that hang on them expect it.
    const auto rest = [&](std::string_view bone) {
      return skeleton->bones().list[static_cast<std::size_t>(skeleton->bone(bone))].global_rest;
    };
    EXPECT_NEAR(rest("Head").origin.y, 1.59f, 0.001f);
    EXPECT_NEAR(rest("Head").basis[1].y, 1, 0.001f);
    EXPECT_NEAR(rest("LeftHand").basis[1].x, 1, 0.001f);
    EXPECT_NEAR(rest("RightHand").basis[1].x, -1, 0.001f);
    EXPECT_NEAR(rest("RightHand").basis[2].y, -1, 0.001f);

    const Shape shape = shape_of(body->root());
    EXPECT_NEAR(shape.box.low.y, 0, 0.006f);
    EXPECT_GT(shape.box.high.y, 1.80f);
    EXPECT_LT(shape.box.high.y, 1.90f);
    EXPECT_GT(shape.triangles, 5000u);
    EXPECT_LE(shape.triangles, 7000u);
    int head = 0, hair = 0, cloth = 0;
    for (const std::string& name : shape.materials)
      ++(name.ends_with("_head") ? head : name.ends_with("_opacity") ? hair : cloth);
    EXPECT_EQ(std::tuple(head, hair, cloth), std::tuple(2, 1, 1)) << "a head is a face and a skull";
  }
}

// Magazines, muzzles and casings are placed by these sizes.
TEST(Models, GunsReachExactlyAsFarAsTheirParts) {
  const struct {
    const char* file;
    float front, rear, bottom, top;  // 0: free
  } guns[] = {{"UGP/Pistol_1.fbx", 0.148f, 0.052f, 0.064f, 0.071f},
              {"UGP/Pistol_2.fbx", 0.199f, 0.071f, 0.086f, 0.079f},
              {"UGP/SubmachineGun_1.fbx", 0.259f, 0.081f, 0.121f, 0.079f},
              {"UGP/AssaultRifle_2.fbx", 0.609f, 0.271f, 0.158f, 0.102f},
              {"UGP/AssaultRifle_1.fbx", 0.607f, 0.233f, 0.154f, 0.096f},
              {"UGP/AssaultRifle_4.fbx", 0.654f, 0.296f, 0.167f, 0.104f},
              {"UGP/Shotgun_SawedOff.fbx", 0.42f, 0.18f, 0, 0},
              {"UGP/Shotgun_1.fbx", 0.68f, 0.32f, 0, 0},
              {"UGP/Shotgun_ShortStock.fbx", 0.62f, 0.28f, 0, 0}};
  for (const auto& gun : guns) {
    SCOPED_TRACE(gun.file);
    const Shape shape = shape_of(model(std::string("Art/Weapons/") + gun.file)->root());
    EXPECT_NEAR(shape.box.high.x, gun.front, 0.002f);
    EXPECT_NEAR(shape.box.low.x, -gun.rear, 0.002f);
    if (gun.bottom > 0) {
      EXPECT_NEAR(shape.box.low.y, -gun.bottom, 0.002f);
    }
    if (gun.top > 0) {
      EXPECT_NEAR(shape.box.high.y, gun.top, 0.002f);
    }
    EXPECT_LT(shape.triangles, 6000u);  // as their owner sees them, from closest by
    EXPECT_TRUE(std::ranges::any_of(
        shape.materials, [](const std::string& name) { return name.find("metal") != std::string::npos; }));
  }
  for (const char* plain : {"sidearm", "rifle", "close"}) {
    const Shape shape = shape_of(model(std::string("Art/Weapons/") + plain + ".glb")->root());
    EXPECT_GT(-shape.box.low.z, shape.box.high.z) << plain << " should point along -z";
  }
}

// Clips played as the game plays them.
class Actor {
 public:
  explicit Actor(const std::string& clip)
      : body_(model(body_path("Male_Adult_06"))->instance()),
        skeleton_(*body_->find<Skeleton>("GeneralSkeleton")) {
    const ModelPtr source = model("Art/Animations/Clips/" + clip + ".glb");
    auto library = std::make_shared<ClipLibrary>();
    for (const ClipPtr& c : source->clips()) library->emplace(c->name, c);
    clip_ = library->contains(clip) ? library->at(clip) : nullptr;
    player_.add_library("", library);
    EXPECT_TRUE(player_.play(clip)) << clip;
  }
  const Clip& clip() const { return *clip_; }
  Vec3f at(float seconds, std::string_view bone) {
    player_.seek(seconds);
    skeleton_.update();
    return skeleton_.global_pose(skeleton_.bone(bone)).origin;
  }

 private:
  std::unique_ptr<Node3D> body_;
  Skeleton& skeleton_;
  AnimationPlayer& player_ = body_->add<AnimationPlayer>();
  ClipPtr clip_;
};

TEST(Clips, LastAsLongAsTheGameCounts) {
  const struct {
    const char* name;
    float seconds;
    bool loop;
  } clips[] = {{"Idle", 3, true},
               {"Pistol_Idle", 3, true},
               {"Crouch_Idle", 3, true},
               {"Walk", 1, true},
               {"Jog_Fwd", 0.625f, true},
               {"Sprint", 0.507f, true},
               {"Crouch_Fwd", 0.8f, true},
               {"Pistol_Aim_Neutral", 2, true},
               {"Pistol_Shoot", 0.35f, false},
               {"Hit_Chest", 0.45f, false},
               {"Pistol_Reload", 2, false},
               {"OverhandThrow", 1, false},
               {"Death01", 1.6f, false},
               {"Idle_TalkingPhone", 3, true},
               {"Phone_Text", 3, true},
               {"Phone_Talk", 3, true},
               {"Cheer", 1, true},
               {"Hit_Knockback", 0.7f, false},
               {"Driving", 2, true},
               {"Idle_FoldArms", 4, true},
               {"Idle_Talking", 4, true},
               {"Dance", 4, true},
               {"Jump", 0.9f, false}};
  for (const auto& expected : clips) {
    SCOPED_TRACE(expected.name);
    Actor actor(expected.name);
    EXPECT_NEAR(actor.clip().length, expected.seconds, 0.001f);
    EXPECT_EQ(actor.clip().loop, expected.loop);
    EXPECT_EQ(actor.clip().tracks.size(), 53u);
    float jump = 0;
    for (const Clip::Track& track : actor.clip().tracks)
      if (track.kind == Clip::Track::Kind::rotation)
        jump = std::max(jump, 1 - std::abs(glm::dot(track.keys.front(), track.keys.back())));
    if (expected.loop) {
      EXPECT_LT(jump, 1e-4f) << "the end must run into the beginning";
    }
    // Nobody sinks into the street.
    for (int i = 0; i <= 12; ++i)
      for (const char* bone : {"LeftFoot", "RightFoot", "LeftToes", "RightToes", "Hips"})
        EXPECT_GT(actor.at(actor.clip().length * 0.999f * static_cast<float>(i) / 12, bone).y, 0.055f)
            << bone << " at key " << i;
  }
}

// Guns continue the forearm, so in the aim pose it has to be level and point ahead.
TEST(Clips, AimingForearmPointsAtTheCrosshair) {
  Actor actor("Pistol_Aim_Neutral");
  for (const float at : {0.0f, 0.5f, 1.0f, 1.5f}) {
    const Vec3f forearm = glm::normalize(actor.at(at, "RightHand") - actor.at(at, "RightLowerArm"));
    EXPECT_NEAR(forearm.y, 0, 0.02f);
    EXPECT_NEAR(std::atan2(forearm.x, forearm.z), 0.14f, 0.03f);
  }
}

TEST(Clips, FeetStandStillOnTheStreet) {
  const struct {
    const char* name;
    float speed, from, to;  // metres a second; phases between which the left foot carries
  } gaits[] = {{"Walk", 1.6f, 0.08f, 0.35f},
               {"Jog_Fwd", 4.8f, 0.07f, 0.16f},
               {"Sprint", 7.5f, 0.06f, 0.14f},
               {"Crouch_Fwd", 2.75f, 0.08f, 0.22f}};
  for (const auto& gait : gaits) {
    SCOPED_TRACE(gait.name);
    Actor actor(gait.name);
    EXPECT_GT(actor.at(0, "LeftFoot").z, actor.at(0, "RightFoot").z + 0.3f)
        << "the left foot comes down first";
    const float length = actor.clip().length;
    const float way = actor.at(gait.from * length, "LeftFoot").z - actor.at(gait.to * length, "LeftFoot").z;
    EXPECT_NEAR(way / ((gait.to - gait.from) * length), gait.speed, gait.speed * 0.05f);
  }
}

TEST(Heroes, PackagesAreWhole) {
  const Resources files = shipped_resources();
  const ZrvHeroCatalog catalogue(files);
  for (const std::string_view id : ZrvHeroCatalog::ORIGINAL_IDS) {
    SCOPED_TRACE(id);
    EXPECT_TRUE(catalogue.available(id));
    ASSERT_TRUE(catalogue.ability(id));
    const ModelPtr figure = model(catalogue.entry(id)->scene);
    const auto* skeleton = figure->root().at<Skeleton>("BlockRunnerRig/Skeleton3D");
    ASSERT_TRUE(skeleton);
    EXPECT_GE(skeleton->bone("hand_r"), 0);
    EXPECT_GT(shape_of(figure->root()).triangles, 5000u);
    std::set<float> fabrics;
    for (const MeshNode* node : figure->root().all<MeshNode>())
      for (const Surface& surface : node->mesh->surfaces)
        for (const Vertex& v : surface.vertices) fabrics.insert(v.uv.x);
    EXPECT_GE(fabrics.size(), 3u) << "all of one stuff, like a doll";
  }
}

TEST(Cosmetics, SkinsAndCharactersCanBeDrawn) {
  const Resources files = shipped_resources();
  const auto catalogue = files.read_json("Content/cosmetics-catalog.json");
  ASSERT_TRUE(catalogue);
  EXPECT_EQ(ZrvCosmetics(files).items().size(), (*catalogue)["items"].size()) << "some item has no slot";
  const std::set<std::string> finishes{"matte", "satin", "glossy", "metallic", "chrome"};
  for (const Json& item : (*catalogue)["items"]) {
    const std::string id = item["id"];
    SCOPED_TRACE(id);
    if (item.contains("character")) {
      EXPECT_TRUE(ZrvRules::avatar_valid(item["character"]));
    }
    if (!item.contains("skin")) continue;
    const Json& skin = item["skin"];
    for (const std::string& set : {skin.value("set", "silver"), skin.value("wear_set", "scratched")})
      for (const char* map : {"albedo", "normal", "orm"})
        EXPECT_TRUE(files.exists("Art/Skins/" + set + "_" + map + ".png")) << set;
    bool offered = false;
    for (const Json& finish : skin["finishes"]) {
      EXPECT_TRUE(finishes.contains(finish.get<std::string>()));
      offered = offered || finish == skin["default_finish"];
    }
    EXPECT_TRUE(offered) << "the stock finish can be chosen by name too";
  }
}

}  // namespace
}  // namespace zrv
