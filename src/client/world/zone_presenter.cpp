/*
 * Shows the state of three zones with a disc, a ring, a title and a beam each. The constructor
 * makes the nodes once, place() moves and names them for the current map, and paint() derives
 * colours and ring height from the match on each frame. No zone's state is kept here, only the
 * map's id and the clock of the pulse, so the view follows the match by itself.
 */
#include "client/world/zone_presenter.h"

#include <cmath>

#include "client/menu/colors.h"
#include "client/quality/frame_profile.h"
#include "engine/scene/shapes.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr Color WHITE{}, BLACK{0.0f, 0.0f, 0.0f};
constexpr float RADIUS = 4.0f;
constexpr float FAR = 200.0f;  // metres; a distance of their own, or weak devices would lose the signs first

MaterialPtr ground_material() {
  MaterialPtr made = plain_material(WHITE);
  made->lit = false;
  made->blend = Material::Blend::alpha;
  return made;
}

// A flat strip that fades towards its edges and both ends by the colours of its corners.
MeshPtr beam_mesh() {
  constexpr float HALF_WIDTH = 0.45f;
  struct Level {
    float height, light;
  };
  // Light is the alpha on the middle line: none at 4.2, half at 7, none again at 22; the outer
  // corners have none. Two spans with two sides of two triangles make 8 triangles.
  constexpr std::array<Level, 3> LEVELS{{{4.2f, 0.0f}, {7.0f, 0.5f}, {22.0f, 0.0f}}};
  Surface beam;
  for (std::size_t k = 1; k < LEVELS.size(); ++k)
    for (const float side : {-HALF_WIDTH, HALF_WIDTH}) {
      const Level &low = LEVELS[k - 1], &high = LEVELS[k];
      const auto corner = [](float x, const Level& level, float light) {
        return Vertex{.position = {x, level.height, 0.0f}, .color = {1.0f, 1.0f, 1.0f, light}};
      };
      const Vertex middle = corner(0.0f, low, low.light), top = corner(0.0f, high, high.light);
      beam.add_triangle(middle, corner(side, low, 0.0f), corner(side, high, 0.0f));
      beam.add_triangle(middle, corner(side, high, 0.0f), top);
    }
  return std::make_shared<Mesh>(std::move(beam));
}

MaterialPtr beam_material() {
  MaterialPtr made = glow_material(WHITE);
  made->facing = Material::Facing::camera_upright;
  return made;
}

}  // namespace

ZrvZonePresenter::ZrvZonePresenter(const Services& services, const ZrvMatch& match)
    : Node3D("ZoneView"),
      services_(services),
      match_(match),
      discs_(add<Instances>("Discs", cylinder_mesh(RADIUS, RADIUS, 0.02f, 48), ground_material())),
      beams_(add<Instances>("Beams", beam_mesh(), beam_material())) {
  // place() writes instances by index and goes through the pointers in marks_, so both have to be
  // ready before it. It runs in modes without zones too, where the node is only hidden.
  discs_.instances.resize(marks_.size());
  discs_.cast_shadow = beams_.cast_shadow = false;
  beams_.draw_distance = FAR;
  beams_.instances.resize(marks_.size());
  show(ZrvModes::has_zones(match.mode));
  for (Marks& marks : marks_) marks = add_marks();
  place();
}

ZrvZonePresenter::Marks ZrvZonePresenter::add_marks() {
  // Each ring has a material of its own because paint() sets its emission; a shared one would give
  // all three rings the colour of the last zone painted.
  auto& ring = add<MeshNode>("Ring", torus_mesh(RADIUS - 0.14f, RADIUS, 64, 6), plain_material(BLACK));
  ring.cast_shadow = false;
  auto& title = add<Text3D>("Title");
  title.font = {.face = Face::display, .size = 72.0f};
  title.pixel_size = 0.012f;
  title.outline.width = 16.0f;
  title.whole_from = 18.0f;
  title.draw_distance = FAR;
  return {&ring, &title};
}

void ZrvZonePresenter::place() {
  const ZrvMapData& map = match_.arena.map();
  map_ = map.id;
  for (std::size_t i = 0; i < marks_.size(); ++i) {
    const Vec3f centre(map.zones[i].at);
    discs_.instances[i].transform.origin = centre + Vec3f(0.0f, 0.03f, 0.0f);
    marks_[i].ring->set_position(centre + Vec3f(0.0f, 0.05f, 0.0f));
    marks_[i].title->set_position(centre + Vec3f(0.0f, 3.4f, 0.0f));
    beams_.instances[i].transform.origin = centre;
    marks_[i].title->text = map.zone_title(static_cast<int>(i));
  }
}

Color ZrvZonePresenter::owner_color(Team side) {
  return side == Team::none ? Color{0.95f, 0.95f, 0.9f} : ZrvHudWidgets::team_color(side);
}

void ZrvZonePresenter::paint(std::size_t index, float pulse) {
  const Marks& marks = marks_[index];
  const ZoneState& zone = match_.zones[index];
  const bool busy = zone.contested || zone.capture_ticks > 0;
  // A zone at rest shows its owner's colour steadily; a busy one swings towards the taker's, or
  // towards white when no team is taking it.
  const float swing = busy ? pulse : 0.0f;
  const Color taker = zone.capturing_team == Team::none ? WHITE : owner_color(zone.capturing_team);
  const Color color = mix(owner_color(zone.owner), taker, swing);
  // The alpha runs from 0.1 for a neutral zone at rest to 0.1 + 0.12 + 0.08 = 0.3 for a held one
  // at the height of the pulse.
  discs_.instances[index].color =
      color.alpha(0.1f + (zone.owner == Team::none ? 0.0f : 0.12f) + 0.08f * swing);
  Material& ring = *marks.ring->material;
  ring.emission = color;
  ring.emission_energy = 2.0f + 2.0f * swing;
  beams_.instances[index].color = color.alpha(zone.owner == Team::none ? 0.4f : 1.0f);
  marks.title->color = mix(color, WHITE, 0.2f);
  // Only the ring's height grows, from 1 to 7 times: half the ticks give 4. Its radius stays that
  // of the disc.
  const float taken = static_cast<float>(zone.capture_ticks) / ZrvRules::CAPTURE_TICKS;
  marks.ring->set_scale({1.0f, 1.0f + 6.0f * taken, 1.0f});
}

void ZrvZonePresenter::on_frame(double seconds) {
  const auto measured = services_.profile.measure("zones");
  if (map_ != match_.map_id) place();
  time_ += seconds;
  // Swings between 0 and 1 and repeats after 2 pi * 0.16, about one second.
  const auto pulse = static_cast<float>(0.5 + 0.5 * std::sin(time_ / 0.16));
  for (std::size_t i = 0; i < marks_.size(); ++i) paint(i, pulse);
}

}  // namespace zrv
