#include "client/people/hero_cloth.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

// A back with one strand of cloth, a metre long, and a shin before it that can kick.
class Cloth : public testing::Test {
 protected:
  Cloth() {
    auto bones = std::make_shared<Bones>();
    const auto add = [&](const char* name, int parent, const Vec3f& at) {
      return bones->add(name, parent, BonePose(Transform(at)));
    };
    const int back = add("spine_03", -1, {0, 1.4f, 0});
    add("cloth_0_1", add("cloth_0_0", back, {0, 0, -0.15f}), {0, -0.5f, 0});
    add("foot_l", add("calf_l", -1, {0, 0.6f, 0}), {0, -0.5f, 0});
    body = &tree.root().add<Skeleton>("Body", bones);
    body->add<HeroCloth>(*bones);
    run(1.0f);
  }
  void run(float seconds, float speed = 0.0f, int rate = 60) {
    for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(rate)); ++i) {
      body->transform.origin.z += speed / static_cast<float>(rate);
      tree.frame(1.0 / rate);
    }
  }
  const Transform& link(const char* name) const { return body->global_pose(body->bone(name)); }
  // From its top, in the body's space.
  Vec3f end() const { return link("cloth_0_1").point({0, -0.5f, 0}) - link("cloth_0_0").origin; }

  SceneTree tree;
  Skeleton* body = nullptr;
};

TEST_F(Cloth, HangsDownAndSwingsAfterWhoRuns) {
  EXPECT_LT(end().y, -0.95f);
  for (const int rate : {30, 60, 144}) {
    run(2.0f, 4.8f, rate);
    EXPECT_LT(end().z, -0.1f) << rate << " frames a second";
    EXPECT_NEAR(glm::distance(link("cloth_0_0").origin, link("cloth_0_1").origin), 0.5f, 0.01f)
        << "torn at " << rate << " frames a second";
    run(3.0f, 0.0f, rate);
    EXPECT_LT(end().y, -0.95f) << rate << " frames a second";
  }
}

TEST_F(Cloth, IsNotFlungByALeap) {
  body->transform.origin.x += 40.0f;
  run(0.1f);
  EXPECT_LT(end().y, -0.95f);
}

TEST_F(Cloth, LetsNoLegThrough) {
  body->set_animated(body->bone("calf_l"), BonePose({{0, 0.6f, 0}, glm::angleAxis(1.2f, Vec3f(1, 0, 0))}));
  run(0.5f);
  const float heel = link("foot_l").origin.z;
  ASSERT_LT(heel, -0.4f);
  EXPECT_LT(end().z - 0.15f, heel);
}

}  // namespace
}  // namespace zrv
