// The HUD in every state of a match, over a painted street.
#include <cmath>
#include <functional>
#include <utility>

#include "client/hud/match_hud.h"
#include "client/input/input_router.h"
#include "client/menu/colors.h"
#include "sim/content.h"
#include "sim/match/match.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

// Bright sky, pale walls, dark ground: what a HUD has to be read against.
void paint_street(Canvas& canvas, const Vec2f& size) {
  const float horizon = 0.46f * size.y;
  canvas.rect({{0.0f, 0.0f}, {size.x, horizon}}, Color::hex(0x8fa9bf));
  canvas.rect({{0.0f, horizon}, {size.x, size.y - horizon}}, Color::hex(0x3b3d40));
  constexpr std::uint32_t WALLS[] = {0x9c7a62, 0xc9bda8, 0x6a7480, 0x8b5c4a, 0xd8cfc0, 0x77695a};
  const float wide = size.x / 6.0f;
  for (int i = 0; i < 6; ++i) {
    const float x = static_cast<float>(i) * wide,
                high = (0.2f + 0.07f * static_cast<float>(i * 5 % 4)) * size.y;
    canvas.rect({{x, horizon - high}, {wide, high + 0.04f * size.y}}, Color::hex(WALLS[i]));
    for (float y = horizon - high + 12.0f; y < horizon - 30.0f; y += 44.0f)
      for (float at = x + 14.0f; at < x + wide - 24.0f; at += 38.0f)
        canvas.rect({{at, y}, {20.0f, 28.0f}}, Color::hex(i % 2 == 0 ? 0x2b3440 : 0xffe2a0));
  }
  const std::array road{Vec2f(0.48f, 0.5f), Vec2f(0.52f, 0.5f), Vec2f(0.62f, 1.0f), Vec2f(0.38f, 1.0f)};
  canvas.polygon(std::array{road[0] * size, road[1] * size, road[2] * size, road[3] * size},
                 Color::hex(0x54565a));
}

// A match that stands still, with the player in the middle of it.
class Scene : public Node {
 public:
  using Change = std::function<void(Scene&)>;

  // `before` makes the state; `now` is what happened just before the picture.
  Scene(const GallerySet& set, Mode mode, const Change& before, Change now)
      : Node("Match"),
        content_(set.services.files),
        match(content_, {.mode = mode}),
        router(
            input_, [] { return true; }, set.ui.device().handheld),
        now_(std::move(now)) {
    for (int i = 0; i < 8; ++i) {
      ZrvActor& one = *match.spawn_human("fighter-" + std::to_string(i), i % 2 == 0 ? Team::red : Team::blue);
      const double turn = 2.4 * i;
      one.place({(4.0 + 2.5 * i) * std::sin(turn), 0.0, (4.0 + 2.5 * i) * std::cos(turn)});
    }
    match.phase = Phase::active;
    match.tick = 3000;
    match.active_ticks = 2400;
    match.red_score = 84;
    match.blue_score = 71;
    match.zones[0] = {.owner = Team::red};
    match.zones[1] = {.owner = Team::blue, .capturing_team = Team::red, .capture_ticks = 40};
    player().armor = 50;
    player().loadout.armor = Armor::armor_light;
    router.set_view(0.6, 0.0);
    hud = &set.ui.add<ZrvMatchHud>(set.services, router, true);
    hud->bind(match, &player());
    before(*this);
  }

  ZrvActor& player() { return *match.actors.front(); }
  ZrvActor& enemy(int number) { return *match.actors[static_cast<std::size_t>(2 * number - 1)]; }

  // Hits the player as if from there, in his own view: 0 ahead, growing to the left.
  void hit(double angle) {
    const Vec3 eye = player().position();
    hud->hit_from(eye + forward(router.yaw() + angle) * 9.0, eye);
  }

  void lose(int health) {
    player().health -= health;
    hud->bind(match, &player());
  }

 protected:
  void on_tick() override {
    if (++ticks_ == PICTURE) now_(*this);
    hud->bind(match, &player());
  }

 private:
  static constexpr int PICTURE = 29;  // of the thirty that a page runs for

  Content content_;
  InputState input_;

 public:
  ZrvMatch match;
  ZrvInputRouter router;
  ZrvMatchHud* hud = nullptr;

 private:
  Change now_;
  int ticks_ = 0;
};

void tell_news(Scene& scene) {
  using Kill = FeedEntry::Kill;
  scene.hud->feed({Kill{"Marlo", Team::blue, "Big Tone", Team::red, Cause::close, "", ""}});
  scene.hud->feed({Kill{"You", Team::red, "Quince", Team::blue, Cause::rifle, "RUN", "Stay down."}, true});
  scene.hud->feed({FeedEntry::Call{CallIn::snitch, "Marlo", Team::blue}});
}

void fight(Scene& scene) {
  scene.player().weapon.ammo = 6;
  scene.player().streak = 4;
  scene.player().shoes_until = scene.match.tick + 200;
}

void full_fight(Scene& scene) {
  tell_news(scene);
  scene.lose(38);
  scene.hud->hit_confirmed();
  scene.hud->note_enemy_fire(scene.enemy(1).actor_id);
  scene.hit(2.4);
  scene.hud->announce("THEY GOT THE CORNER. TAKE IT BACK.", 2.2);
}

void nearly_dead(Scene& scene) {
  scene.player().health = 14;
  scene.player().armor = 0;
  scene.player().medkits = 1;
}

void shot_from_both_sides(Scene& scene) {
  scene.lose(6);
  scene.lose(5);
  scene.hit(1.2);
  scene.hit(-0.9);
}

void dead(Scene& scene) {
  scene.player().health = 0;
  scene.player().death_tick = scene.match.tick - 40;
}

void launcher(Scene& scene) {
  ZrvActor& player = scene.player();
  player.special = ZrvRules::weapon(Slot::special);
  player.select_weapon(SPECIAL_SLOT, scene.match.tick);
}

void overheated(Scene& scene) {
  scene.player().mounted = 0;
  scene.match.combat.turrets.front().heat = ZrvHeavy::MOUNTED.overheat;
  scene.match.combat.turrets.front().locked = true;
}

void all_calls(Scene& scene) {
  scene.player().streak = 11;
  scene.player().hero_id = "mural";
}

void call_cards(Scene& scene) {
  ZrvMatch& match = scene.match;
  match.snitch_until = {{match.side(scene.enemy(1)), match.tick + 400}};
  match.drivebys = {{.team = Team::red, .side = match.side(scene.player()), .end_tick = match.tick + 300},
                    {.team = Team::blue, .side = match.side(scene.enemy(1)), .end_tick = match.tick + 500}};
}

void lesson(Scene& scene) {
  scene.hud->set_practice_state({.active = true, .done = 2});
}

void nothing(Scene&) {}

GalleryPage page(const char* name, Scene::Change before, Scene::Change now = nothing,
                 Mode mode = Mode::turf) {
  return {std::string("hud_") + name, [=](const GallerySet& set) {
            auto& street = set.ui.add<Control>("Backdrop");
            street.fill_parent();
            street.filter = Filter::ignore;
            street.paint = [&street](Canvas& canvas) { paint_street(canvas, street.size()); };
            set.scene.add<Scene>(set, mode, before, now);
          }};
}

}  // namespace

GalleryPages hud_pages() {
  return {
      page("quiet", nothing),
      page("fight", fight, full_fight),
      page("nearly_dead", nearly_dead, shot_from_both_sides),
      page("dead", dead, tell_news),
      page("launcher", launcher, [](Scene& scene) { scene.hud->hit_confirmed(true); }),
      page("two_guns", [](Scene& scene) { scene.player().begin_dual(scene.match.tick); }),
      page("overheated", overheated),
      page("reload", [](Scene& scene) { scene.player().weapon.reload_until_tick = scene.match.tick + 20; }),
      page("grenade", [](Scene& scene) { scene.player().cook_tick = scene.match.tick - 62; }),
      page("armor_breaks", nothing, [](Scene& scene) { scene.player().armor = 0; }),
      page("calls_ready", all_calls),
      page("call_cards", call_cards),
      page("free_for_all", fight, full_fight, Mode::ffa),
      page("lesson", lesson),
      page("banner", call_cards,
           [](Scene& scene) {
             scene.hud->show_banner("SOMEBODY SNITCHED · YOU'RE ON THEIR MAP", Color::hex(0xff7a1a));
             scene.hud->announce("COMPANY ON THE BLOCK, AND THEY DIDN'T BRING SNACKS.", 2.2);
           }),
  };
}

}  // namespace zrv
