// Hero packages: a figure, an announcement, and a manifest with the digests of both.
#include <future>

#include "assets/groups.h"
#include "assets/heroes/announcements.h"
#include "assets/heroes/costumes.h"
#include "assets/heroes/figure.h"
#include "assets/heroes/wardrobes.h"
#include "assets/lib/glb.h"
#include "assets/sound/loudness.h"
#include "assets/sound/ogg.h"
#include "base/hash.h"
#include "base/json.h"

namespace zrv::assets {
namespace {

struct Hero {
  Figure figure;
  Samples (*announcement)();
};

// clang-format off
//   name          build                                                wardrobe    costume             gear             reach  drape         announcement
constexpr Hero HEROES[] = {
    {{"ashline",    {.woman = true, .girth = 1.02f, .shoulders = 1.04f}, ASHLINE,    ashline_costume,    ashline_gear,    0.32f, ashline_cape},    ashline_call},
    {{"brickline",  {.girth = 1.15f, .shoulders = 1.08f},                BRICKLINE,  brickline_costume,  brickline_gear,  0.30f, brickline_apron}, brickline_call},
    {{"mural",      {.girth = 1.04f, .shoulders = 1.04f},                MURAL,      mural_costume,      mural_gear,      0.23f, nullptr},         mural_call},
    {{"nightshift", {.girth = 1.02f, .shoulders = 1.06f},                NIGHTSHIFT, nightshift_costume, nightshift_gear, 0.28f, nightshift_coat}, nightshift_call},
    {{"switchyard", {.girth = 1.08f, .shoulders = 1.06f},                SWITCHYARD, switchyard_costume, switchyard_gear, 0.32f, nullptr},         switchyard_call},
    {{"undertow",   {.girth = 1.12f, .shoulders = 1.06f},                UNDERTOW,   undertow_costume,   undertow_gear,   0.30f, nullptr},         undertow_call},
};
// clang-format on
constexpr std::string_view ROLES[] = {"idle", "run", "attack", "enter", "exit"};

std::string_view text_of(const Bytes& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

struct Package {
  Bytes scene, announcement;
};

Package packed(const Hero& hero) {
  const Samples sound = levelled(hero.announcement(), -16);
  return {glb(model_of(hero.figure)), ogg(std::array{sound}, 0.4)};
}

std::string manifest(const std::string& folder, const Package& package) {
  Json json{{"permission_record", "Made for Zorvane by its own asset tool."},
            {"source_url", "tools/assets/heroes"}};
  json["files"] = {
      {{"path", folder + "hero.glb"}, {"sha256", sha256_hex(text_of(package.scene))}},
      {{"path", folder + "announcement.ogg"}, {"sha256", sha256_hex(text_of(package.announcement))}}};
  json["animation_player"] = "Model/AnimationPlayer";
  // The movements that all people share; the game fits them to the rig.
  for (const std::string_view role : ROLES)
    json["animations"][std::string(role)] = "zrv/" + std::string(role);
  return json.dump(2) + "\n";
}

}  // namespace

void make_heroes(Output& out) {
  std::vector<std::future<Package>> jobs;
  for (const Hero& hero : HEROES) jobs.push_back(std::async(std::launch::async, packed, std::cref(hero)));
  for (std::size_t i = 0; i < jobs.size(); ++i) {
    const std::string folder = "Art/Heroes/" + std::string(HEROES[i].figure.name) + "/";
    const Package package = jobs[i].get();
    out.write(folder + "hero.glb", package.scene);
    out.write(folder + "announcement.ogg", package.announcement);
    out.write(folder + "manifest.json", manifest(folder, package));
  }
}

}  // namespace zrv::assets
