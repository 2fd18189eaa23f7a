#include "client/world/menu_backdrop.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/resources/assets.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

TEST(MenuBackdrop, WandersWithoutEverShowingAnEdge) {
  const Resources files = shipped_resources();
  Assets assets(files);
  Screen screen{{1000, 500}};
  auto& backdrop = screen.ui.add<ZrvMenuBackdrop>(assets);
  screen.ui.layout();
  const auto street = [&] { return backdrop.find<Control>("Street")->screen_rect(); };
  EXPECT_NEAR(street().left(), -30.0f, 0.1f);
  EXPECT_NEAR(street().top(), -15.0f, 0.1f);
  EXPECT_NEAR(street().size.x, 1060.0f, 0.1f);
  for (int second = 0; second < 200; ++second) {
    const Rect before = street();
    screen.frame(1.0);
    EXPECT_NE(street(), before);
    EXPECT_EQ(street().meet({{0.0f, 0.0f}, {1000.0f, 500.0f}}).size, Vec2f(1000.0f, 500.0f)) << second;
  }
}

TEST(MenuBackdrop, TakesItsPictureWithIt) {
  const Resources files = shipped_resources();
  std::weak_ptr<Texture> picture;
  Screen screen{{1000, 500}};
  auto assets = std::make_unique<Assets>(files);
  picture = assets->texture("UI/menu-backdrop.jpg");
  auto& backdrop = screen.ui.add<ZrvMenuBackdrop>(*assets);
  EXPECT_FALSE(picture.expired());
  backdrop.free_now();
  EXPECT_TRUE(picture.expired());
  screen.ui.add<ZrvMenuBackdrop>(*assets);
  assets.reset();  // the menus may go last
}

}  // namespace
}  // namespace zrv
