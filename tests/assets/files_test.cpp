// Everything that the game opens by name is shipped.
#include <gtest/gtest.h>

#include <filesystem>

#include "base/json.h"
#include "base/resources.h"

#include "project_paths.h"

namespace zrv {
namespace {

TEST(Files, AreAllShipped) {
  const Resources files = shipped_resources();
  for (const char* path : {"Art/Block01/BroxBlock.scn",
                           "Art/Brands/brand_ui_logos.png",
                           "Art/FX/glow.png",
                           "Art/FX/muzzle_side_1.png",
                           "Art/FX/muzzle_star_2.png",
                           "Art/FX/ping_ring.png",
                           "Art/FX/smoke_puff.png",
                           "Art/Props/PH4/Barrel_01/Barrel_01.gltf",
                           "Art/Props/street_lamp_01.glb",
                           "Art/Props/tree_small_02.glb",
                           "Art/Vehicles/Camaro/67camaro.fbx",
                           "Art/Vehicles/Camaro/Blue.png",
                           "Art/Vehicles/Camaro/Red.png",
                           "Notices/DEPENDENCIES.txt",
                           "Notices/THIRD-PARTY-NOTICES.txt",
                           "UI/Brand/brand-emblem.png",
                           "UI/Fonts/Anton-Regular.ttf",
                           "UI/Fonts/NotoSans-Bold.ttf",
                           "UI/Fonts/NotoSans.ttf",
                           "UI/Fonts/NotoSansSymbols.ttf",
                           "UI/Fonts/NotoSansSymbols2.ttf",
                           "UI/Fonts/OFL.txt",
                           "UI/Fonts/Symbols-OFL.txt",
                           "UI/menu-backdrop.jpg"})
    EXPECT_TRUE(files.exists(path)) << path;
  for (const char* path :
       {"Content/brand-placements.json", "Content/changelog.json", "Content/client-config.json",
        "Content/cosmetics.json", "Content/demo-client-config.json", "Content/demo-narrator-lines.json",
        "Content/narrator-lines.json", "Content/version.json"})
    EXPECT_TRUE(files.read_json(path)) << path;
}

// Phones download all of it.
// A map is loaded alone; all others share what is left.
TEST(Files, StaySmall) {
  std::uintmax_t shared = 0;
  for (const auto& entry :
       std::filesystem::recursive_directory_iterator(std::string(ZRV_BUILD_DIR) + "/resources")) {
    if (!entry.is_regular_file()) continue;
    if (entry.path().string().find("/Art/Maps/") == std::string::npos)
      shared += entry.file_size();
    else
      EXPECT_LT(entry.file_size(), 7u << 20) << entry.path();
  }
  EXPECT_LT(shared, 25u << 20);
}

}  // namespace
}  // namespace zrv
