#include "client/quality/web_visual_assets.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"
#include "engine/sound/sound.h"
#include "tests/client/services.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

class VisualAssetsTest : public testing::Test {
 protected:
  VisualAssetsTest() {
    tree.follow(services.loop);
    progress = assets.progress_changed.connect([this](double fraction) { told.push_back(fraction); });
  }

  template <class T>
  void run(const Task<T>& task) {
    while (!task.done()) services.loop.turn();
  }

  TestServices services;
  SceneTree tree;
  ZrvVisualAssets& assets = tree.root().add<ZrvVisualAssets>(services.all, nullptr, Environment{});
  std::vector<double> told;
  Connection progress;
};

TEST_F(VisualAssetsTest, GetsReadyOnceForEachTier) {
  EXPECT_FALSE(assets.is_prepared(QualityTier::low));
  Task<Result<>> first = assets.prepare({}, QualityTier::low);
  Task<Result<>> second = assets.prepare({}, QualityTier::low);
  run(second);
  ASSERT_TRUE(first.done());
  EXPECT_TRUE(first.take());
  EXPECT_TRUE(second.take());
  EXPECT_TRUE(assets.is_prepared(QualityTier::low));
  EXPECT_FALSE(assets.is_prepared(QualityTier::medium));
  EXPECT_TRUE(std::ranges::is_sorted(told));
  EXPECT_EQ(std::ranges::count(told, 0.5), 1);
  EXPECT_NEAR(*std::ranges::upper_bound(told, 0.5), 0.5 + 1.0 / 46.0, 1e-9);
  EXPECT_DOUBLE_EQ(told.back(), 1.0);
  EXPECT_TRUE(assets.children().empty()) << "what was drawn is gone";
}

TEST_F(VisualAssetsTest, GivesUpWhenAskedAndGoesOnLater) {
  bool cancelled = false;
  Task<Result<>> left = assets.prepare([&] { return cancelled; }, QualityTier::medium);
  services.loop.turn();
  cancelled = true;
  run(left);
  EXPECT_EQ(left.take().code(), "preparation_cancelled");
  Task<Result<>> again = assets.prepare({}, QualityTier::medium);
  run(again);
  EXPECT_TRUE(again.take());
}

TEST_F(VisualAssetsTest, WaitsForNobodyLongerThanHalfAMinute) {
  Task<Result<>> task = assets.prepare({}, QualityTier::low);
  while (!task.done()) {
    services.clock.advance_ms(200);
    services.loop.turn();
  }
  EXPECT_EQ(task.take().code(), "preparation_timeout");
  EXPECT_FALSE(assets.is_prepared(QualityTier::low));
}

TEST_F(VisualAssetsTest, GoesOnInAPageThatNobodySawForAMinute) {
  Task<Result<>> task = assets.prepare({}, QualityTier::low);
  services.clock.advance_ms(60'000);
  run(task);
  EXPECT_TRUE(task.take());
}

TEST_F(VisualAssetsTest, BrowsersReadBetweenFrames) {
  auto& web = tree.root().add<ZrvWebVisualAssets>(services.all, nullptr, Environment{});
  const Connection web_progress = web.progress_changed.connect([this](double part) { told.push_back(part); });
  const std::string street = "Art/Maps/docks/docks.scn";
  EXPECT_FALSE(web.at_hand(street));
  Task<Result<>> task = web.prepare({}, QualityTier::low);
  run(task);
  EXPECT_TRUE(task.take());
  EXPECT_TRUE(web.is_prepared(QualityTier::low));
  EXPECT_TRUE(std::ranges::is_sorted(told));
  EXPECT_DOUBLE_EQ(told.back(), 1.0);
  run(web.wait_for(street, [] { return false; }));
  EXPECT_TRUE(web.at_hand(street));
}

TEST(VisualAssets, SaysWhenTheStreetIsMissing) {
  const ResourceFolder empty;
  TestServices services;
  Assets nothing(empty.resources());
  Sounds silence(empty.resources());
  Services around{services.loop,    services.clock,  empty.resources(), services.user_files,  nothing,
                  silence,          services.mixer,  shared_fonts(),    services.features,    services.texts,
                  services.version, services.brands, services.profile,  services.presentation};
  SceneTree tree;
  auto& native = tree.root().add<ZrvVisualAssets>(around, nullptr, Environment{});
  auto& web = tree.root().add<ZrvWebVisualAssets>(around, nullptr, Environment{});
  for (ZrvVisualAssets* assets : {&native, static_cast<ZrvVisualAssets*>(&web)}) {
    Task<Result<>> task = assets->prepare({}, QualityTier::low);
    while (!task.done()) services.loop.turn();
    EXPECT_EQ(task.take().code(), "asset_unavailable");
  }
}

}  // namespace
}  // namespace zrv
