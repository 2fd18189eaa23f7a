// Draws what others see of a fighter, a row for each thing he does and a column for each moment:
//   zrv_bodies SHEET.png [low|medium] [FIRST_ROW LAST_ROW]
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string_view>

#include "base/files.h"
#include "client/play/match_view.h"
#include "client/quality/quality_profiles.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/text/fonts.h"
#include "engine/window/window.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr int WIDTH = 320, HEIGHT = 300, COLUMNS = 6;
const Vec3 PLACE(-25.0, 0.0, 0.0);

struct Row {
  Model gun;
  Vec3 way{0.0};      // m/s: x to his right, z behind him
  float from = 0.6f;  // radians from which he is seen, 0: from ahead
  std::function<void(ZrvActor&, int tick, int column)> act = {};
  float apart = 0.1f;  // seconds from column to column
  float off = 3.2f;    // metres
};

void take(ZrvActor& actor, Model model) {
  actor.weapon = ZrvRules::weapon(ZrvRules::row(model).slot, model);
}

// Gives him one look after the other: each hair style, each body.
void style(ZrvActor& actor, int number) {
  constexpr std::array SKINS{"#f1c27d", "#8d5524", "#4a2c1d"};
  const auto pick = [number](const auto& list) {
    return std::string(list[static_cast<std::size_t>(number) % list.size()]);
  };
  actor.set_avatar({.base = pick(ZrvRules::AVATAR_BASES),
                    .skin = pick(SKINS),
                    .hair = "#2b1d14",
                    .hair_style = pick(ZrvRules::HAIR_STYLES),
                    .facial_hair = pick(ZrvRules::FACIAL_HAIR),
                    .top = "#ffc845",
                    .bottom = "#1f2a44",
                    .accessory = pick(ZrvRules::ACCESSORIES)});
}

// Puts on one of the catalogue's characters or outfits.
void put_on(ZrvActor& actor, const std::string& kind, int number) {
  static const ZrvCosmetics CATALOGUE{shipped_resources()};
  const auto all = CATALOGUE.of_kind(kind);
  actor.set_look_cosmetics({{kind, all[static_cast<std::size_t>(number) % all.size()]->id}});
}

const std::vector<Row>& rows() {
  static const std::vector<Row> ROWS{
      {.gun = Model::r_m4,
       .from = 0.0f,
       .act = [](ZrvActor& a, int, int column) { a.yaw = column * PI / 3; },
       .apart = 0.3f,
       .off = 2.4f},
      {.gun = Model::r_m4, .from = 0.5f, .act = [](ZrvActor& a, int, int) { a.yaw += 0.1; }, .apart = 0.1f},
      {.gun = Model::r_m4,
       .from = -1.5f,
       .act = [](ZrvActor& a, int, int column) { take(a, static_cast<Model>(3 + column)); },
       .apart = 0.4f},
      {.gun = Model::r_m4,
       .from = 1.2f,
       .act = [](ZrvActor& a, int,
                 int column) { take(a, static_cast<Model>(column < 3 ? column : std::min(column + 6, 10))); },
       .apart = 0.4f},
      {.gun = Model::r_m4, .way = {0, 0, -7}, .from = 0.9f},
      {.gun = Model::r_m4, .way = {4.5, 0, 0}, .from = 0.3f},
      {.gun = Model::r_m4, .way = {0, 0, 4}, .from = 1.3f},
      {.gun = Model::r_m4, .way = {-3, 0, -3}, .from = 0.3f},
      {.gun = Model::r_m4,
       .from = 0.8f,
       .act = [](ZrvActor& a, int, int column) { a.shot_sequence = column; },
       .apart = 0.05f},
      {.gun = Model::r_m4,
       .from = 0.6f,
       .act = [](ZrvActor& a, int tick, int) { a.weapon.reload_until_tick = tick + 2; },
       .apart = 0.3f},
      {.gun = Model::p_auto,
       .from = 0.6f,
       .act = [](ZrvActor& a, int tick, int) { a.dual_until = tick + 2; },
       .apart = 0.2f},
      {.gun = Model::r_m4,
       .from = 0.9f,
       .act = [](ZrvActor& a, int tick, int column) { a.cook_tick = column < 3 ? tick : -1; }},
      {.gun = Model::r_m4, .from = 0.6f, .act = [](ZrvActor& a, int, int) { a.crouched = true; }},
      {.gun = Model::r_m4,
       .from = 0.9f,
       .act = [](ZrvActor& a, int, int column) { a.health = column > 0 ? 0 : 100; },
       .apart = 0.25f,
       .off = 4.0f},
      {.gun = Model::r_m4,
       .from = 0.9f,
       .act = [](ZrvActor& a, int, int column) { a.pitch = column * 0.5 - 1.25; },
       .apart = 0.3f},
      {.gun = Model::p_9mm,
       .from = 0.9f,
       .act = [](ZrvActor& a, int, int column) { a.pitch = column * 0.5 - 1.25; },
       .apart = 0.3f},
      {.gun = Model::r_m4, .from = 0.5f, .act = [](ZrvActor& a, int, int column) { style(a, column); }},
      {.gun = Model::r_m4,
       .from = 0.5f,
       .act = [](ZrvActor& a, int, int column) { put_on(a, "character", column); }},
      {.gun = Model::r_m4,
       .from = 2.6f,
       .act = [](ZrvActor& a, int, int column) { put_on(a, "outfit", column); }},
  };
  return ROWS;
}

int run(const char* file, QualityTier tier, std::size_t first, std::size_t last) {
  const auto window = Window::open({.kind = Window::Kind::offscreen, .width = WIDTH, .height = HEIGHT});
  if (!window) return 1;
  GlTextures textures;
  const Resources resources = shipped_resources();
  const Fonts fonts(resources);
  Renderer renderer(textures, &fonts);
  const Content content(resources);
  Assets assets(resources);
  Image sheet(WIDTH * COLUMNS, HEIGHT * static_cast<int>(last - first + 1));
  for (std::size_t r = first; r <= last; ++r) {
    const Row& row = rows()[r];
    ZrvMatch match(content, {.mode = Mode::tdm});
    const Team team = r % 2 ? Team::blue : Team::red;
    for (std::size_t i = 0; i < r / 2 % 4; ++i)  // each number has another body
      match.remove_actor(match.spawn_human("other", team)->actor_id);
    ZrvActor& actor = *match.spawn_human("fighter", team);
    take(actor, row.gun);
    actor.yaw = 0.0;
    SceneTree tree;
    Whereabouts whereabouts(match);
    auto& view = tree.root().add<MatchView>(match, whereabouts, assets);
    auto& camera = view.add<Camera>("Camera");
    camera.make_current();
    camera.fov = 45.0f;
    ZrvQualityProfiles().apply(view, tier);
    Vec3 feet = PLACE - row.way * 0.8;
    const auto step = [&](int column) {
      feet += row.way * ZrvRules::TICK_SECONDS;
      actor.place(feet, row.way, true);
      ++match.tick;
      if (row.act) row.act(actor, match.tick, column);
      whereabouts.tick();
      whereabouts.frame(ZrvRules::TICK_SECONDS, 1.0);
      const Vec3f at(feet + Vec3(0, 1.05, 0));
      const Vec3f away(std::sin(row.from) * row.off, 0.35f, -std::cos(row.from) * row.off);
      camera.transform = Transform::looking(at + away, at);
      tree.frame(ZrvRules::TICK_SECONDS);
      tree.free_marked();
    };
    for (int i = 0; i < 20; ++i) step(0);
    for (int column = 0; column < COLUMNS; ++column) {
      const int ticks = std::max(1, static_cast<int>(row.apart / ZrvRules::TICK_SECONDS + 0.5));
      for (int i = 0; i < ticks; ++i) step(column);
      renderer.draw(tree.root(), window->size(), match.tick / 30.0);
      const Image shot = window->picture().resized(WIDTH, HEIGHT);
      for (int y = 0; y < HEIGHT; ++y)
        std::copy_n(shot.at(0, y), static_cast<std::size_t>(WIDTH) * 4,
                    sheet.at(column * WIDTH, static_cast<int>(r - first) * HEIGHT + y));
    }
  }
  const std::vector<std::uint8_t> png = encode_png(sheet);
  return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()}) ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  if (count < 2) return std::puts("zrv_bodies SHEET.png [low|medium] [FIRST_ROW LAST_ROW]"), 2;
  const bool low = count > 2 && std::string_view(words[2]) == "low";
  const std::size_t end = zrv::rows().size() - 1;
  const std::size_t first = count > 4 ? std::min(std::strtoul(words[3], nullptr, 10), end) : 0;
  const std::size_t last = count > 4 ? std::clamp(std::strtoul(words[4], nullptr, 10), first, end) : end;
  return zrv::run(words[1], low ? zrv::QualityTier::low : zrv::QualityTier::medium, first, last);
}
