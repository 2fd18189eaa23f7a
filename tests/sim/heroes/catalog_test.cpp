#include <functional>

#include <gtest/gtest.h>

#include "base/hash.h"
#include "base/json.h"
#include "sim/heroes/catalog.h"
#include "tests/sim/heroes/glb.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

constexpr const char* SCENE = "Art/Heroes/mural/hero.glb";
constexpr const char* SOUND = "Art/Heroes/mural/announcement.ogg";
constexpr const char* MANIFEST = "Art/Heroes/mural/manifest.json";

// A hero that passes; each test spoils one thing.
struct Package {
  Json catalogue =
      *parse_json(R"({"heroes":[{"id":"mural","name":"Mural","ability":"paint","package_ready":true,
      "assets":{"scene":"Art/Heroes/mural/hero.glb","announcement":"Art/Heroes/mural/announcement.ogg",
                "manifest":"Art/Heroes/mural/manifest.json"}}],
    "abilities":{"paint":{"kind":"blast","range":18,"speed":4.6,"interval_ticks":45,"damage":32,"radius":3}}})");
  Json model = *parse_json(R"({"nodes":[{"name":"hip"},{"mesh":0,"skin":0}],"skins":[{"joints":[0]}],
    "animations":[{"name":"i"},{"name":"r"},{"name":"a"},{"name":"n"},{"name":"x"}]})");
  std::string sound = "a voice";
  Json manifest = *parse_json(R"({"permission_record":"ours","source_url":"here","files":[
      {"path":"Art/Heroes/mural/hero.glb"},{"path":"Art/Heroes/mural/announcement.ogg"}],
    "animation_player":"Player","animations":{"idle":"i","run":"r","attack":"a","enter":"n","exit":"x"}})");
  std::function<void(Package&)> after_digests = [](Package&) {};

  bool available() {
    ResourceFolder content;
    std::string scene = glb(model);
    Json& files = manifest["files"];
    if (files.size() > 0) files[0]["sha256"] = sha256_hex(scene);
    if (files.size() > 1) files[1]["sha256"] = sha256_hex(sound);
    after_digests(*this);
    content.write("Content/heroes.json", catalogue.dump());
    content.write(SCENE, scene);
    content.write(SOUND, sound);
    content.write(MANIFEST, manifest.dump());
    return ZrvHeroCatalog(content.resources()).available("mural");
  }
};

TEST(HeroCatalogue, OffersHeroesWithWholePackages) {
  EXPECT_TRUE(Package{}.available());
}

// Those the game gives to every hero; no model brings them along.
TEST(HeroCatalogue, KnowsTheMovementsThatAllShare) {
  Package package;
  package.model.erase("animations");
  for (const char* role : {"idle", "run", "attack", "enter", "exit"})
    package.manifest["animations"][role] = std::string("zrv/") + role;
  EXPECT_TRUE(package.available());
  package.manifest["animations"]["exit"] = "zrv/fly";
  EXPECT_FALSE(package.available());
}

TEST(HeroCatalogue, RefusesBrokenPackages) {
  using P = Package;
  const struct {
    const char* name;
    void (*spoil)(P&);
  } cases[] = {
      {"not_ready", [](P& p) { p.catalogue["heroes"][0]["package_ready"] = false; }},
      {"unknown_attack", [](P& p) { p.catalogue["abilities"]["paint"]["kind"] = "spray"; }},
      {"scene_elsewhere", [](P& p) { p.catalogue["heroes"][0]["assets"]["scene"] = "Art/hero.glb"; }},
      {"scene_outside",
       [](P& p) { p.catalogue["heroes"][0]["assets"]["scene"] = "Art/Heroes/../Heroes/mural/hero.glb"; }},
      {"no_permission", [](P& p) { p.manifest["permission_record"] = ""; }},
      {"no_files", [](P& p) { p.manifest["files"] = nullptr; }},
      {"sound_not_listed", [](P& p) { p.manifest["files"].erase(1); }},
      {"short_digest",
       [](P& p) { p.after_digests = [](P& q) { q.manifest["files"][0]["sha256"] = std::string(63, 'a'); }; }},
      {"sound_changed", [](P& p) { p.after_digests = [](P& q) { q.sound += "!"; }; }},
      {"file_missing",
       [](P& p) { p.manifest["files"].push_back({{"path", "Art/x.png"}, {"sha256", sha256_hex("")}}); }},
      {"no_player", [](P& p) { p.manifest.erase("animation_player"); }},
      {"role_missing", [](P& p) { p.manifest["animations"].erase("exit"); }},
      {"clip_missing", [](P& p) { p.model["animations"].erase(4); }},
      {"no_skin", [](P& p) { p.model["nodes"][1].erase("skin"); }},
      {"no_bones", [](P& p) { p.model["skins"] = Json::array(); }},
  };
  for (const auto& row : cases) {
    Package package;
    row.spoil(package);
    EXPECT_FALSE(package.available()) << row.name;
  }
}

TEST(HeroCatalogue, KnowsItsHeroesWithoutTheirPackages) {
  ResourceFolder content;
  Package package;
  package.catalogue["heroes"].push_back({{"id", "mural"}, {"name", "Second"}, {"ability", "none"}});
  content.write("Content/heroes.json", package.catalogue.dump());
  const ZrvHeroCatalog catalogue(content.resources());
  EXPECT_TRUE(catalogue.known("mural"));
  EXPECT_FALSE(catalogue.known("ashline"));
  EXPECT_EQ(catalogue.entry("mural")->name, "Second");
  EXPECT_EQ(catalogue.ability("mural"), nullptr);
  EXPECT_FALSE(catalogue.available("mural"));
}

TEST(HeroCatalogue, ShippedHeroesHaveAbilities) {
  const Resources resources = shipped_resources();
  const ZrvHeroCatalog catalogue(resources);
  for (const std::string_view id : ZrvHeroCatalog::ORIGINAL_IDS)
    EXPECT_NE(catalogue.ability(id), nullptr) << id;
}

TEST(HeroCatalogue, IsEmptyWithoutItsFile) {
  const ResourceFolder content;
  EXPECT_TRUE(ZrvHeroCatalog(content.resources()).entries().empty());
}

}  // namespace
}  // namespace zrv
