#include "tools/map_tool/gun_power.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "project_paths.h"
#include "sim/map/maps.h"

namespace zrv::map_tool {
namespace {

// Places whose guns were tried in forty matches each, with a player at them.
TEST(GunPower, TellsWhoseHandsMakeAGunTooStrong) {
  const Resources resources{{ZRV_SOURCE_DIR "/assets"}};
  const ZrvMaps maps(resources);
  const ZrvArena arena(*maps.load_map(ZrvMaps::DEFAULT));
  const struct {
    const char* name;
    HeavySpots::Mounted gun;
    bool red, blue;
  } places[] = {{"across the street, towards red's start", {{-24.5, 0, 0}, 0.0}, false, true},
                {"towards red's own wall", {{-24.5, 0, 0}, PI / 2}, false, true},
                {"towards red's market", {{-24.5, 0, 0}, PI}, true, false},
                {"down the whole street", {{-22.5, 0, 0}, -PI / 2}, true, false},
                {"at the corner of the crossing", {{-9, 0, -6}, -PI / 4}, false, false}};
  for (const auto& place : places) {
    EXPECT_EQ(gun_power(arena, place.gun, Team::red) > TOO_STRONG, place.red) << place.name;
    EXPECT_EQ(gun_power(arena, place.gun, Team::blue) > TOO_STRONG, place.blue) << place.name;
  }
}

}  // namespace
}  // namespace zrv::map_tool
