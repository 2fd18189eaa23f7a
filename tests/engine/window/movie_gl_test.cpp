#include "engine/window/movie.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/main_loop.h"
#include "engine/window/window.h"

#include "project_paths.h"

namespace zrv {
namespace {

TEST(Movie, KeepsOnePictureForEachTick) {
  const auto window = Window::open({.kind = Window::Kind::offscreen, .width = 16, .height = 8});
  ASSERT_TRUE(window);
  Files folder(std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / "movie");
  for (const std::string& old : folder.list()) folder.remove(old);
  Movie movie(folder.path(""));
  MainLoop loop(movie.clock());
  const Connection draw = loop.draw.connect([&] { EXPECT_TRUE(movie.keep(*window)); });
  for (int i = 0; i < 30; ++i) loop.turn();
  EXPECT_EQ(loop.ticks(), 29) << "the first frame shows the start";
  EXPECT_EQ(ZrvClock(loop).ms(), 1000);
  const std::vector<std::string> files = folder.list();
  ASSERT_EQ(files.size(), 30u);
  EXPECT_EQ(files.back(), "frame-00030.png");
}

}  // namespace
}  // namespace zrv
