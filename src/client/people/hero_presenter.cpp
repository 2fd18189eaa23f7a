/*
 * Shows summoned heroes and their attacks. on_frame() drives the figures: it takes the states from
 * the match, has spawn() build a view for a new id, lets update() move, animate and announce him,
 * and drops the views of those whose time is up. Attacks take another path, from confirmed events
 * through present() to show_attack(), which looks into the views only to find where the weapon
 * ends. Sweeps and attacks are children of the presenter, not of a hero, and free themselves when
 * their tween is over.
 */
#include "client/people/hero_presenter.h"

#include <algorithm>
#include <cmath>

#include "client/menu/colors.h"
#include "client/quality/frame_profile.h"
#include "client/settings/live_presentation.h"
#include "engine/scene/shapes.h"
#include "engine/scene/tween.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr std::size_t MOST_EFFECTS = 16;

// What a hero does at a moment of the match, counted in ticks.
const char* role_of(const HeroSummonState& state, double tick) {
  constexpr double ENTERS = 30.0, LEAVES = 20.0, ATTACKS = 12.0;  // ticks
  constexpr double STANDING = 0.3;                                // m/s
  // The order decides: entering goes before leaving, and both before an attack. With start 100 and
  // end 700 he enters until tick 130 and leaves after 680. An attack tick of 0 counts as none.
  if (tick - state.start < ENTERS) return "enter";
  if (state.end - tick < LEAVES) return "exit";
  if (state.attack > 0 && tick - state.attack < ATTACKS) return "attack";
  return glm::length(state.v) > STANDING ? "run" : "idle";
}

// Where his weapon points; nowhere while he just carries it. He comes with it raised.
std::optional<Vec3f> weapon_target(const HeroSummonState& state, std::string_view role, const Transform& at) {
  // A place in his own space, up and to the side, so it turns along with him while he enters.
  if (role == "enter") return at.point({6.0f, 8.0f, 0.0f});
  return role == "attack" ? std::optional(Vec3f(state.aim)) : std::nullopt;
}

MeshPtr ring_mesh() {
  return torus_mesh(0.65f, 0.74f, 24, 8);
}

// What an attack looks like, from its beginning to its end.
struct Attack {
  MeshPtr mesh;
  Transform at;
  double seconds = 0.28;
  float alpha = 1.0f;
};

Attack bolt(const Vec3f& from, const Vec3f& to) {
  // A target 11 m away is reached in 0.5 s. Below 1.76 m the shortest time holds, so the bolt can
  // be seen at all; beyond 35.2 m the longest does, and it flies faster.
  constexpr double SPEED = 22.0, SHORTEST = 0.08, LONGEST = 1.6;  // m/s, seconds
  return {.mesh = sphere_mesh(0.13f, 0.26f, 12, 6),
          .at = Transform(from),
          .seconds = std::clamp(glm::distance(from, to) / SPEED, SHORTEST, LONGEST)};
}

Attack blast(const Vec3f& at, double radius) {
  constexpr double WIDEST = 1.2;
  // Only the picture is limited: an ability with a radius of 3 is still drawn as a sphere of 1.2.
  const auto size = static_cast<float>(std::min(radius, WIDEST));
  return {.mesh = sphere_mesh(size, 2.0f * size, 24, 12), .at = Transform(at), .alpha = 0.35f};
}

// Bright at its edge, and so clear before the eye that whoever was struck is still seen.
MaterialPtr shock_wave(const Color& color) {
  // All waves share this one shader. It scales alpha by 0.25 where the surface faces the eye and
  // by up to 2.35 at the rim.
  static const auto SHADER = std::make_shared<const Shader>(Shader{"shock wave", R"(
void shade(inout Surface s) {
  float rim = 1.0 - abs(dot(s.normal, view));
  s.alpha *= 0.25 + 2.1 * rim * rim;
})"});
  MaterialPtr made = ZrvHeroPresenter::glow(color);
  made->shader = SHADER;
  return made;
}

// A ray that is thinner at its end.
Attack beam(const Vec3f& from, const Vec3f& to) {
  constexpr Vec3f UPRIGHT(0, 1, 0);
  const Vec3f way = to - from;
  // Never zero, since the way is divided by it.
  const float length = std::max(0.01f, glm::length(way));
  // Straight up or down there is no single axis to turn about, and the cylinder already stands
  // along the way. Otherwise the mesh, one unit high, is stretched to the length and turned about
  // its middle.
  const bool upright = glm::length(glm::cross(UPRIGHT, way / length)) <= 0.001f;
  return {.mesh = cylinder_mesh(0.035f, 0.055f, 1.0f, 8),
          .at = {(from + to) * 0.5f, upright ? NO_ROTATION : Quat(UPRIGHT, way / length), {1, length, 1}}};
}

}  // namespace

ZrvHeroPresenter::ZrvHeroPresenter(const Services& services, PlayedMatch& played)
    : Node3D("Heroes"),
      services_(services),
      played_(played),
      catalog_(played.match().content.heroes),
      visuals_(catalog_, services.assets, services.sounds) {
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) { present(event); });
  add_samples();
}

// One of everything that may be shown, so that the device is ready for it before the match begins.
void ZrvHeroPresenter::add_samples() {
  auto& samples = add<Node3D>("Samples");
  samples.hide();
  for (const HeroEntry& hero : catalog_.entries())
    if (HeroVisuals::Visual visual = visuals_.visual(hero.id)) samples.adopt(std::move(visual.node));
  samples.add<MeshNode>("Glow", ring_mesh(), glow({}));
  samples.add<MeshNode>("ShockWave", ring_mesh(), shock_wave({}));
}

MaterialPtr ZrvHeroPresenter::glow(const Color& color) {
  MaterialPtr made = plain_material(color);
  made->lit = false;
  // Blended, because sweep() and show_attack() fade it through the node's transparency.
  made->blend = Material::Blend::alpha;
  made->emission = color;
  made->emission_energy = 1.2f;
  return made;
}

void ZrvHeroPresenter::on_frame(double seconds) {
  const auto measured = services_.profile.measure("heroes");
  const ZrvMatch& match = played_.match();
  const double tick = smooth_tick_.frame(match.tick, seconds);

  std::vector<HeroSummonState> live = match.hero_sim.states();
  // Judged by the smoothed tick, the same one that the figures are drawn at.
  std::erase_if(live, [&](const HeroSummonState& state) { return tick >= state.end; });
  for (const HeroSummonState& state : live) {
    // A new id gets an empty view here. If there is no visual for the hero, root stays null and
    // spawn() is tried again in the next frame.
    View& view = views_[state.id];
    if (!view.root) view = spawn(state);
    if (view.root) update(state, view, tick, seconds);
  }
  std::erase_if(views_, [&](const auto& entry) {
    if (std::ranges::any_of(live, [&](const auto& state) { return state.id == entry.first; })) return false;
    if (Node3D* root = entry.second.root) {
      // Has to come before the root is freed, as the sweep takes its place and colour from the
      // view. One who was never shown gets none.
      if (root->shown()) sweep(entry.second);
      root->free_later();
    }
    return true;
  });
}

ZrvHeroPresenter::View ZrvHeroPresenter::spawn(const HeroSummonState& state) {
  HeroVisuals::Visual visual = visuals_.visual(state.hero);
  if (!visual) return {};
  const Color color = ZrvHudWidgets::team_color(state.team);
  Node3D& root = add<Node3D>("Hero_" + std::to_string(state.id));
  root.set_position(Vec3f(state.p));
  root.cull_radius = 5.0f;  // of the tag, which is wide
  root.adopt(std::move(visual.node));

  const auto legs = std::make_shared<HeroLegs>(visual.player->clip(visual.package->animations.at("run")));
  auto* skeleton = root.find<Skeleton>("Skeleton3D");
  // The legs go in before the aim: they turn hips, spine and chest, which carry the hand that
  // HeroAim measures from.
  skeleton->add_modifier(legs);
  const auto aim = std::make_shared<HeroAim>();
  skeleton->add_modifier(aim);

  auto& ring = root.add<MeshNode>("Ring", ring_mesh(), glow(color));
  ring.set_position({0.0f, 0.08f, 0.0f});
  ring.cast_shadow = false;

  auto& tag = root.add<Text3D>("Tag");
  tag.set_position({0.0f, 2.7f, 0.0f});
  tag.font.size = 40.0f;
  tag.outline.width = 10.0f;
  tag.color = color;

  const VoiceSettings how{.volume_db = -3.0f, .place = SoundPlace{.unit_size = 12.0f, .max_distance = 55.0f}};
  auto& audio = root.add<SoundPlayer3D>("Announcement", services_.mixer, std::move(visual.audio), how);
  // In the order of View's members; `announced` is left false, so update() will announce him.
  return {&root, visual.player, skeleton, legs, aim, visual.package, &tag, &ring, &audio};
}

void ZrvHeroPresenter::update(const HeroSummonState& state, View& view, double tick, double seconds) {
  constexpr double FOLLOWS = 22.0, TURNS = 16.0;  // parts a second
  constexpr double LATEST = 15.0;                 // ticks after which nobody is announced any more
  // The drawn tick runs a little before or behind the match's, and his velocity bridges the gap,
  // for a tenth of a second at most: half a metre at 5 m/s.
  const double ahead = std::clamp((tick - played_.match().tick) * ZrvRules::TICK_SECONDS, -0.1, 0.1);
  // The share of the gap closed in this frame: at 60 frames a second FOLLOWS gives 22 / 60 = 0.37.
  // The limit of 1 keeps a long frame from overshooting.
  const auto part = [&](double rate) { return static_cast<float>(std::clamp(rate * seconds, 0.0, 1.0)); };
  Transform& at = view.root->transform;
  at.origin = glm::mix(at.origin, Vec3f(state.p + state.v * ahead), part(FOLLOWS));
  at.basis = glm::mat3_cast(
      glm::slerp(at.rotation(), glm::angleAxis(static_cast<float>(state.yaw), Vec3f(0, 1, 0)), part(TURNS)));

  const double age = tick - state.start;
  // Before his start he is hidden but still updated, so he stands in the right place when he
  // appears.
  view.root->show(age >= 0.0);
  // The hero's velocity as he sees it; he looks along -z.
  const Vec3f way = glm::transpose(at.basis) * Vec3f(state.v);
  // HeroLegs wants x to his left and z ahead, so both signs turn: (1, 0, -3) in his space becomes
  // (-1, 3), forwards and a little to the right.
  view.legs->follow({-way.x, -way.z}, seconds);
  const char* role = role_of(state, tick);
  view.aim->follow(weapon_target(state, role, at), seconds);
  const std::string& clip = view.package->animations.at(role);
  if (view.player->current() != clip) view.player->play(clip, 0.12f);
  // Arms and legs share one clock, which goes by the distance run and not by seconds.
  if (role == std::string_view("run")) view.player->seek(view.legs->time());
  if (!view.player->playing()) view.skeleton->update();  // the arms are done, the legs go on
  write_tag(state, view, state.end - tick);
  const bool still = services_.presentation.ui().reduced_motion;
  // Swells and shrinks by 8 percent, about once in 39 ticks (2 pi / 0.16).
  view.ring->set_scale(still ? 1.0f : 1.0f + 0.08f * static_cast<float>(std::sin(0.16 * tick)));
  // The age is asked first, so the mark isn't set before he has started. It is set even when he is
  // too late: one first seen at age 40 stays silent for good.
  if (age >= 0.0 && !std::exchange(view.announced, true) && age <= LATEST) {
    sweep(view);
    view.audio->play();
  }
}

// The light at his feet brings him and takes him away.
void ZrvHeroPresenter::sweep(const View& view) {
  constexpr double SECONDS = 0.4;
  constexpr float HIGH = 2.4f;
  if (services_.presentation.ui().reduced_motion) return;
  auto& ring = add<MeshNode>("Sweep", ring_mesh(), glow(view.tag->color));
  ring.cast_shadow = false;
  // The place is copied, because the hero's root may be gone while the ring still rises. The ring
  // itself may be held by reference, as the tween is its child.
  const auto step = [&ring, from = view.root->transform.origin](float part) {
    // Quick at first, then slower: at half the time it is at 0.75 * 2.4 = 1.8 m and a quarter
    // transparent.
    ring.set_position(from + Vec3f(0.0f, HIGH * part * (2.0f - part), 0.0f));
    ring.transparency = part * part;
  };
  ring.add<Tween>(SECONDS, step, [&ring] { ring.free_later(); });
}

void ZrvHeroPresenter::write_tag(const HeroSummonState& state, View& view, double left) const {
  const ZrvMatch& match = played_.match();
  const ZrvActor* owner = match.get_actor(state.owner);
  const ZrvActor* fighter = played_.fighter();
  // If either the owner or the fighter is missing, he is labelled as an enemy's.
  const bool ours = owner && fighter && ZrvMatch::allied(*owner, *fighter, match.mode);
  const auto& texts = services_.texts;
  // Rounded up, so 2.1 s reads as 3 and 0 appears only when no time is left.
  view.tag->text =
      texts.message("{side} {name} · {whose} · {seconds}s",
                    {{"side", state.team == Team::red ? "■" : "▲"},
                     {"name", catalog_.entry(state.hero)->name},
                     {"whose", texts.message(ours ? "YOUR HERO" : "ENEMY HERO")},
                     {"seconds", std::max(0, static_cast<int>(std::ceil(left * ZrvRules::TICK_SECONDS)))}});
}

void ZrvHeroPresenter::present(const ConfirmedEvent& event) {
  const auto* attack = event.as<HeroEvent>();
  // Availability is checked before the ability is dereferenced below.
  if (!attack || !catalog_.available(attack->hero) || played_.long_over(event.tick)) return;
  show_attack(*attack, *catalog_.ability(attack->hero));
}

// The match shoots from his middle; what is seen of it begins where the end of his weapon is about to be.
Vec3f ZrvHeroPresenter::muzzle_of(const HeroEvent& event) const {
  constexpr float HIGH = 1.68f, ARM = 0.6f, WEAPON = 0.7f;
  const auto view = views_.find(event.summon);
  // Without a figure to measure from, the match's own origin has to do.
  if (view == views_.end() || !view->second.root) return Vec3f(event.origin);
  const auto towards = [](const Vec3f& from, const Vec3f& to, float reach) {
    // A share of the way, at most half, so arm and weapon never reach past a near target: an arm
    // of 0.6 covers 0.15 of 4 m, but 0.5 of 0.8 m. The inner max also prevents a division by zero.
    return glm::mix(from, to, std::min(0.5f, reach / std::max(reach, glm::distance(from, to))));
  };
  const Vec3f shoulder = view->second.root->transform.origin + Vec3f(0, HIGH, 0), target(event.impact);
  // First the arm, level from the shoulder, then the weapon from the hand towards the target
  // itself, up or down.
  return towards(towards(shoulder, {target.x, shoulder.y, target.z}, ARM), target, WEAPON);
}

void ZrvHeroPresenter::show_attack(const HeroEvent& event, const HeroAbility& ability) {
  // Effects that have freed themselves leave empty references. With those gone first, the count
  // holds only living ones and front() can be used.
  std::erase_if(effects_, [](const auto& effect) { return !effect; });
  if (effects_.size() >= MOST_EFFECTS) {
    effects_.front()->free_later();
    effects_.pop_front();
  }
  const Vec3f from = muzzle_of(event), to(event.impact);
  const bool flies = event.style == AttackStyle::bolt, bursts = event.style == AttackStyle::blast;
  const Attack attack = flies ? bolt(from, to) : bursts ? blast(to, ability.radius) : beam(from, to);
  const Color color = color_from(ability.color).value_or(Color());
  auto& effect = add<MeshNode>("Attack", attack.mesh, bursts ? shock_wave(color) : glow(color));
  effect.transform = attack.at;
  effect.cast_shadow = false;
  effects_.emplace_back(effect);
  // A bolt moves and keeps its look; the others stay and fade. A blast with alpha 0.35 begins at
  // transparency 0.65, is at 0.825 halfway and ends at 1.
  const auto step = [&effect, from, to, flies, alpha = attack.alpha](float part) {
    if (flies)
      effect.set_position(glm::mix(from, to, part));
    else
      effect.transparency = 1.0f - alpha * (1.0f - part);
  };
  effect.add<Tween>(attack.seconds, step, [&effect] { effect.free_later(); });
}

}  // namespace zrv
