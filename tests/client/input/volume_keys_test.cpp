#include "client/input/volume_keys.h"

#include <functional>
#include <utility>
#include <vector>

#include <gmock/gmock.h>

#include "base/features.h"
#include "base/files.h"
#include "base/log.h"
#include "base/main_loop.h"
#include "client/device/platform.h"
#include "tests/base/temporary_folder.h"
#include "tests/client/input/player.h"

namespace zrv {
namespace {

struct VolumeKeysTest : testing::Test {
  VolumeKeys make() {
    return {files, player.router, loop, Features{}, [this](bool on) { told.push_back(on); }};
  }

  TemporaryFolder folder;
  Files files{folder.path()};
  ManualClock clock;
  MainLoop loop{clock};
  TestPlayer player{true};
  std::vector<bool> told;  // to the platform
  VolumeKeys keys = make();
};

TEST_F(VolumeKeysTest, AreTakenOnlyWhileTheyPlay) {
  bool in_match = true;
  const std::pair<const char*, std::function<void(bool)>> conditions[] = {
      {"match", [&](bool on) { in_match = on; }},
      {"menu closed", [&](bool on) { player.router.set_enabled(on); }},
      {"wanted", [&](bool on) { keys.set_volume_buttons(on); }},
  };
  keys.update_volume_capture(in_match);
  for (const auto& [name, set] : conditions) {
    keys.on_volume_key(VolumeKey::up, true);
    EXPECT_TRUE(player.next().fire);
    told.clear();
    for (const bool on : {false, false, true, true}) {
      set(on);
      keys.update_volume_capture(in_match);
    }
    EXPECT_THAT(told, testing::ElementsAre(false, true)) << name;
    EXPECT_FALSE(player.next().fire) << name << ": the key was let go unheard";
  }
}

TEST_F(VolumeKeysTest, ThePlatformIsHeardOnceItIsLinked) {
  struct Phone : ZrvPlatform {
    bool has_native_method(std::string_view) const override { return true; }
  } phone;
  const LogCapture log;
  VolumeKeys traced(files, player.router, loop, {.debug = true}, [](bool) {});
  traced.link(phone);
  EXPECT_THAT(log.diagnostics(),
              testing::ElementsAre(R"({"zrv_stage":"volume_capture_link","error":0,"has_signal":true})"));
  phone.volume_key.emit("up", true);
  EXPECT_TRUE(player.next().fire);
}

TEST_F(VolumeKeysTest, TheChoiceIsKept) {
  EXPECT_TRUE(keys.volume_buttons_enabled());
  EXPECT_TRUE(keys.set_volume_buttons(false));
  EXPECT_FALSE(make().volume_buttons_enabled());
}

}  // namespace
}  // namespace zrv
