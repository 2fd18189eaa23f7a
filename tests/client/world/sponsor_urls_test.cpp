#include "client/world/sponsor_urls.h"

#include <gtest/gtest.h>

#include "engine/scene/text3d.h"
#include "tests/client/sponsors.h"

namespace zrv {
namespace {

class SponsorUrlsTest : public testing::Test {
 protected:
  std::vector<Text3D*> labels() const { return urls.all<Text3D>(); }

  SponsoredServices services;
  ZrvSponsorUrls urls{services.all};
  ZrvMapData map;
};

TEST_F(SponsorUrlsTest, StandOnTheLowerEdgeOfTheirBoards) {
  map.brands = {{.brand = "kites", .at = {10, 2, 5}, .size = {2, 10}, .yaw = 90},
                {.brand = "nobody", .at = {0, 0, 0}, .size = {3, 2}},
                {.brand = "tea", .at = {0, 0, 0}, .size = {30, 2}, .flat = true}};
  urls.setup(map);
  ASSERT_EQ(labels().size(), 2u) << "unknown brands have no address";
  const Text3D& narrow = *labels()[0];
  EXPECT_EQ(narrow.text, "kites.example");
  EXPECT_LT(glm::distance(narrow.transform.origin, Vec3f(10.09f, -1.8f, 5)), 1e-3f);
  EXPECT_NEAR(services.all.fonts.width(narrow.font, narrow.text) * narrow.pixel_size, 1.72f, 0.01f);
  const Text3D& flat = *labels()[1];
  EXPECT_EQ(flat.text, "tea.example/cup");
  EXPECT_NEAR(flat.pixel_size * 58, 0.3f, 1e-4f);
  EXPECT_GT(flat.transform.basis[2].y, 0.99f) << "read from above";
}

TEST_F(SponsorUrlsTest, AreNeverTooManyAndGoWithTheirMap) {
  map.brands.assign(200, {.brand = "kites", .size = {3, 2}});
  urls.setup(map);
  EXPECT_EQ(labels().size(), ZrvSponsorUrls::MAX_PLACEMENTS);
  EXPECT_EQ(labels().back()->name(), "SponsorUrl191");
  urls.setup({});
  EXPECT_TRUE(labels().empty());
}

}  // namespace
}  // namespace zrv
