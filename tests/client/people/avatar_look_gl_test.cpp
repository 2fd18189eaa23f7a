#include "client/people/avatar_look.h"

#include "client/weapons/weapon_visuals.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/stage.h"
#include "project_paths.h"
#include "tests/engine/render/gl_fixture.h"

namespace zrv {
namespace {

struct Body {
  Body(Stage& stage, Assets& assets, const std::string& base)
      : model(
            stage.adopt(assets.model("Art/Characters/Rocketbox/" + base + "/" + base + ".fbx")->instance())),
        skeleton(*model.find<Skeleton>("GeneralSkeleton")) {}

  void wear(const WornLook& look) { ZrvAvatarLook::apply(model, &skeleton, look); }
  std::size_t sockets() const { return skeleton.all<Socket>().size(); }
  MaterialPtr worn(std::string_view ending) const {
    for (const MeshNode* mesh : model.all<MeshNode>())
      for (std::size_t i = 0; i < mesh->mesh->surfaces.size(); ++i)
        if (mesh->mesh->surfaces[i].material->name.ends_with(ending)) return mesh->active_material(i);
    return nullptr;
  }

  Node3D& model;
  Skeleton& skeleton;
};

class AvatarLook : public GlTest {
 protected:
  AvatarLook() : GlTest(400, 400) { stage.environment->ambient_energy = 2.0f; }

  // The colour where the camera sees that point of a body at rest.
  Color seen(const Image& picture, const Vec3f& at) const {
    const Vec4f clip = camera.projection() * camera.view() * Vec4f(at, 1.0f);
    return picture.color(static_cast<int>((clip.x / clip.w * 0.5f + 0.5f) * 400.0f),
                         static_cast<int>((0.5f - clip.y / clip.w * 0.5f) * 400.0f));
  }
  char strongest(const Image& picture, const Vec3f& at) const {
    const Color c = seen(picture, at);
    return c.g > c.r && c.g > c.b ? 'g' : c.b > c.r ? 'b' : 'r';
  }

  Resources resources = shipped_resources();
  Assets assets{resources};
  const WornLook green{Avatar{.base = "Male_Adult_06",
                              .skin = "#00ff00",
                              .hair = "#000000",
                              .hair_style = "short",
                              .facial_hair = "none",
                              .top = "#0000ff",
                              .bottom = "#ff0000",
                              .accessory = "none"}};
};

// Skin is told from cloth by the stock pictures, on every body; a fault there paints hands like shirts.
TEST_F(AvatarLook, PaintsSkinTopAndTrousersApart) {
  camera.transform = Transform::looking({0, 1.0f, 4}, {0, 1.0f, 0});
  camera.fov = 30.0f;
  for (const std::string_view base : ZrvRules::AVATAR_BASES) {
    Body body(stage, assets, std::string(base));
    body.wear(green);
    const Image picture = draw("look-" + std::string(base));
    EXPECT_EQ(strongest(picture, {0.76f, 1.43f, 0.0f}), 'g') << base << ", skin";
    EXPECT_EQ(strongest(picture, {0.09f, 1.25f, 0.1f}), 'b') << base << ", top";
    EXPECT_EQ(strongest(picture, {0.09f, 0.65f, 0.06f}), 'r') << base << ", trousers";
    body.model.free_now();
  }
}

TEST_F(AvatarLook, FacesKeepTheColourOfHairToTheirBrows) {
  camera.transform = Transform::looking({0, 1.68f, 1}, {0, 1.68f, 0});
  camera.fov = 15.0f;
  WornLook look = green;
  look.hair = "#ff0000";
  look.skin = "#006000";
  for (const std::string_view base : ZrvRules::AVATAR_BASES) {
    Body body(stage, assets, std::string(base));
    body.wear(look);
    const Image picture = draw("face-" + std::string(base));
    EXPECT_EQ(strongest(picture, {0.024f, 1.7125f, 0.085f}), 'r') << base << ", brow";
    for (const float height : {1.685f, 1.675f, 1.665f, 1.617f})
      EXPECT_LT(seen(picture, {0.0f, height, 0.095f}).r, 0.08f) << base << " at " << height;
    body.model.free_now();
  }
}

TEST_F(AvatarLook, AnotherLookStartsFromTheBodyAsItCame) {
  Body body(stage, assets, "Male_Adult_06");
  auto& gun = body.skeleton.adopt(ZrvWeaponVisuals::instantiate(assets, Slot::rifle));
  const MaterialPtr steel = gun.all<MeshNode>()[0]->active_material(0);
  const std::size_t sockets = body.sockets();
  const MaterialPtr hair = body.worn("_opacity");

  WornLook look = green;
  look.hair_style = "dreads_long";
  look.accessory = "chain";
  look.extra = "crown";
  for (int i = 0; i < 2; ++i) body.wear(look);
  EXPECT_EQ(body.sockets(), sockets + 2) << "one at the head, one at the neck";
  EXPECT_TRUE(body.worn("_opacity")->see_through()) << "the body's own hair would stick out";

  body.wear(green);
  EXPECT_EQ(body.sockets(), sockets);
  EXPECT_FALSE(body.worn("_opacity")->see_through());
  EXPECT_EQ(body.worn("_opacity")->texture, hair->texture);
  EXPECT_EQ(gun.all<MeshNode>()[0]->active_material(0), steel);

  WornLook broken = green;
  broken.skin = "green";
  const MaterialPtr before = body.worn("_body");
  body.wear(broken);
  EXPECT_EQ(body.worn("_body"), before);
}

}  // namespace
}  // namespace zrv
